/*
 * Shows area lines, the formulas over them and an output table in three tabs, and sends requests
 * to the caller as change events of the dialog. One state object holds lines, formulas, cells and
 * selection; act lets an operation work on a deep copy and then puts the copy in its place. New
 * lines from the caller come in through handle.update, which replaces the state in the same
 * manner. Both ways start from the latest ref, so changes made before the next render build on one
 * another.
 */
import { Button, Checkbox, Tabs } from 'antd'
import { useEffect, useRef, useState } from 'react'
import { shownName } from '#common/storedNames.ts'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import type { AreaLinesShown, AreaTableRequest } from '../../commands/spaces/areaLines/archAreaTableJig.ts'
import {
  type AreaTableState,
  buildTable,
  calculateResults,
  handleAddAreaLineEvent,
  isLineUsed,
} from '../../commands/spaces/areaLines/areaFormulas.ts'
import { newCell } from '../../commands/spaces/areaLines/tableCells.ts'
import { AreaFormulaEditor } from './AreaFormulaEditor.tsx'
import { AreaTableCellEditor } from './AreaTableCellEditor.tsx'
import './areaTable.css'

interface Told {
  shown: AreaLinesShown
  /**
   * Left out, it counts as false, so an update without it brings a hidden panel back.
   */
  isHidden?: boolean
}
/**
 * The caller owns handle, and the panel puts its update function into it.
 */
type Inputs = DialogContentProps<Told & { title: string; handle?: { update?(told: Told): void } }>

/** Changes a copy of the panel's state, which then takes its place. */
export type Act = <R>(operation: (state: AreaTableState) => R) => R

/**
 * The formulas are cloned so that edits in the panel do not reach the objects of the caller. The
 * active tab is held within the new list: tab 4 with three entries becomes min(4, 2) = 2, and with
 * no entries min gives -1, which max lifts to 0.
 */
function takeOver({ areaLines, customFormulas }: AreaLinesShown, state: AreaTableState): void {
  handleAddAreaLineEvent(areaLines, state)
  state.customFormulas = structuredClone([...customFormulas])
  state.activeTab = Math.max(0, Math.min(state.activeTab, customFormulas.length - 1))
}

/** A row for each line and formula, below a heading. */
function firstTable(state: AreaTableState, headings: readonly string[]): void {
  const names = [...state.areaLineContainer, ...(state.customFormulas[state.activeTab]?.formulas ?? [])]
  // The first cell is plain text. The second is bound through formulaName and shows the same name
  // as its content in the editor.
  const bound = names.map(({ name }) => [
    { ...newCell(), content: name },
    { ...newCell(), content: name, formulaName: name },
  ])
  // The rows below have two cells, so two headings are needed for the columns to line up.
  state.tableProps = [headings.map((content) => ({ ...newCell(), content })), ...bound]
}

/** The area lines of a group, the formulas that put their areas together, and the table that shows the results. */
export default function AreaTablePanel({ dialog, title, shown, handle }: Inputs) {
  const text = useText()
  const { dialogs } = useKit()
  // Runs for the first render only. Later lines and formulas arrive through handle.update, not
  // through a changed shown.
  const [state, setState] = useState<AreaTableState>(() => {
    const first = { areaLineContainer: [], customFormulas: [], activeTab: 0, tableProps: [], selectedCells: [] }
    takeOver(shown, first)
    return first
  })
  const [areas, setAreas] = useState(shown.areas)
  const [isHidden, setHidden] = useState(false)
  const [tab, setTab] = useState('lines')
  // Can be ahead of the rendered state. If act started from state instead, two calls within one
  // event would both begin with the old values and the second would drop the work of the first.
  const latest = useRef(state)

  useEffect(() => {
    if (!handle) return
    handle.update = (told) => {
      // takeOver writes into what it is given, and the current object may still be the one on
      // screen.
      const next = structuredClone(latest.current)
      takeOver(told.shown, next)
      latest.current = next
      setState(next)
      setAreas(told.shown.areas)
      setHidden(told.isHidden ?? false)
    }
  }, [handle])

  const ask = (request: AreaTableRequest) => dialog.emit('change', request)
  const act: Act = (operation) => {
    const before = latest.current
    // This restricts the state to plain data, since structuredClone throws on functions.
    const next = structuredClone(before)
    const result = operation(next)
    latest.current = next
    setState(next)
    // Compared by content, because the clone makes new objects even when nothing changed.
    // Selecting a cell therefore saves nothing. Formulas that come in through handle.update bypass
    // act and are not sent back.
    if (JSON.stringify(next.customFormulas) !== JSON.stringify(before.customFormulas))
      ask({ subType: 'saveFormulas', customFormulas: next.customFormulas })
    return result
  }
  const refuse = () => dialogs.showDialog('alert-dialog', { message: text('arch.areaTable.calculate.deleteError') })
  // Stands after the hooks, which React needs in the same order on each render. The component
  // stays mounted while hidden, so its state is kept.
  if (isHidden) return null

  const lines = (
    <div className="area-lines">
      {state.areaLineContainer.map(({ name, isSelected }, i) => (
        <div key={name}>
          <Checkbox
            checked={isSelected}
            onChange={(event) => {
              const { checked } = event.target
              act((next) => {
                next.areaLineContainer[i].isSelected = checked
              })
            }}
          >
            {name}
          </Checkbox>
          <span>
            {(areas.get(name) ?? 0).toFixed(2)} {shownName('m²')}
          </span>
          <Button
            size="small"
            type="text"
            onClick={() => (isLineUsed(name, state) ? refuse() : ask({ subType: 'removeLine', name }))}
          >
            {text('word.delete')}
          </Button>
        </div>
      ))}
      {!state.areaLineContainer.length && <p>{text('arch.areaTable.noLines')}</p>}
      <footer>
        <Button onClick={() => ask({ subType: 'identifyRoom' })}>{text('arch.areaTable.identifyRoom')}</Button>
        <Button onClick={() => ask({ subType: 'identifyOutsideWall' })}>
          {text('arch.areaTable.identifyOutsideWall')}
        </Button>
      </footer>
    </div>
  )
  const results = calculateResults(areas, state)
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={460} saveOptions="areaTablePanel">
      <Tabs
        size="small"
        activeKey={tab}
        onChange={(key) => {
          setTab(key)
          const headings = ['arch.room.name', 'arch.room.area'].map((id) => text(id))
          // Only an empty table is filled, so edits survive a change of tabs. Lines added later do
          // not enter an existing table from here.
          if (key === 'table' && !state.tableProps.length) act((next) => firstTable(next, headings))
        }}
        items={[
          { key: 'lines', label: text('kind.areaLine'), children: lines },
          {
            key: 'formulas',
            label: text('arch.areaTable.formulas'),
            children: <AreaFormulaEditor state={state} results={results} act={act} refuse={refuse} />,
          },
          {
            key: 'table',
            label: text('arch.areaTable.outputTable'),
            children: (
              <>
                <AreaTableCellEditor state={state} act={act} />
                <footer className="area-table-build">
                  <Button
                    type="primary"
                    disabled={!state.tableProps.length}
                    onClick={() => ask({ subType: 'buildTable', ...buildTable(areas, state) })}
                  >
                    {text('arch.areaTable.place')}
                  </Button>
                </footer>
              </>
            ),
          },
        ]}
      />
    </DraggablePanel>
  )
}
