/*
 * Lists groups with their rooms and areas, and lets names and floor numbers be edited. The panel
 * holds just the list it was last given: edits, additions and the wish to show a row go out as
 * change events, and the table changes when the caller sends a new list through handle.update.
 * Focus inside a row that is not current asks for that row to be shown.
 */
import { Button, Input } from 'antd'
import { useEffect, useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import type { GroupList, GroupRequest, GroupRow } from '../../commands/spaces/groups/checkGroupCmd.ts'
import './areaTable.css'

interface Told {
  list: GroupList
}
type Inputs = DialogContentProps<Told & { title: string; handle?: { update?(told: Told): void } }>

/** Suites or floors with their areas. The one in the drawing that was clicked stands out, and the other way round. */
export default function GroupListPanel({ dialog, title, list, handle }: Inputs) {
  const text = useText()
  // The list prop is only the starting value; later lists come through the handle.
  const [{ rows, current, free }, setList] = useState(list)
  useEffect(() => {
    if (handle) handle.update = (told) => setList(told.list)
  }, [handle])
  const ask = (request: GroupRequest) => dialog.emit('change', request)
  // Sends the changed fields alone, with the id naming the row. The name field is sent on blur and
  // only if its text differs; it is keyed by name, so a new name from outside builds it afresh.
  const edit = (id: string, changes: Partial<GroupRow>) => ask({ subType: 'edit', id, changes })
  // One row with a floor number is enough to give the whole table its two floor columns. An empty
  // list has none and gets the narrow panel.
  const hasFloors = rows.some(({ floorNum }) => floorNum !== undefined)
  // The order has to match the cells of a row below; the footprint heading is appended last in the
  // head.
  const headings = ['arch.room.name', ...(hasFloors ? ['arch.floor.number'] : []), 'kind.room', 'arch.room.area']
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={hasFloors ? 480 : 380}>
      <table className="group-list">
        <thead>
          <tr>
            {[...headings, ...(hasFloors ? ['arch.floor.footprint'] : [])].map((id) => (
              <th key={id}>{text(id)}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(({ id, name, floorNum, rooms, area, footprint }) => (
            <tr key={id} aria-selected={id === current} onFocus={() => id !== current && ask({ subType: 'show', id })}>
              <td>
                <Input
                  key={name}
                  size="small"
                  aria-label={text('arch.room.name')}
                  defaultValue={name}
                  onPressEnter={(event) => event.currentTarget.blur()}
                  onBlur={({ target }) => target.value !== name && edit(id, { name: target.value })}
                />
              </td>
              {hasFloors && (
                <td>
                  <NumberInput
                    size="small"
                    precision={0}
                    aria-label={text('arch.floor.number')}
                    value={floorNum}
                    onChange={(next) => next !== null && edit(id, { floorNum: next })}
                  />
                </td>
              )}
              <td>{rooms}</td>
              <td>{area.toFixed(2)}</td>
              {hasFloors && <td>{footprint?.toFixed(2)}</td>}
            </tr>
          ))}
        </tbody>
      </table>
      <footer className="area-table-build">
        <Button disabled={!free} onClick={() => ask({ subType: 'add' })}>
          {text('arch.zone.addFree', { count: free })}
        </Button>
      </footer>
    </DraggablePanel>
  )
}
