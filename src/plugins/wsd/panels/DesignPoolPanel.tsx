/*
 * Keeps a list of buildings with their tank volumes, together with the name of the chosen one, in
 * the values of a parameter panel. Adding and modifying open the ADD_POOL dialog and put its
 * answer through the functions of septicTank.ts, which return the new rows; deleting and
 * calculating do so directly. Rows and choice go back through the same change function that the
 * ordinary fields below the list use.
 */
import { Button } from 'antd'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import {
  addTank,
  calculateTanks,
  deleteTank,
  MERGED,
  modifyTank,
  type TankRow,
  type TankValues,
} from '../objects/devices/septicTank.ts'
import './panels.css'

/** The buildings that need a septic tank, one row each, and a row for all of them. The tank of the chosen row is placed. */
export default function DesignPoolPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  const [values, change] = useParams(inputs)
  const { dialog, title, fields } = inputs
  // Before the first building is added there may be no rows at all.
  const rows: readonly TankRow[] = values.rows ?? []
  const row = rows.find(({ buildingName }) => buildingName === values.chosen)
  // The row for all buildings can be chosen in the list but is none itself, so modifying and
  // deleting are disabled for it, as they are when no row matches the choice.
  const building = row?.buildingName === MERGED ? undefined : row

  // The answer is taken on confirm alone; any other event leaves the rows as they are.
  const ask = (currentRow: TankRow | undefined, take: (answer: TankValues) => void) =>
    dialogs.showDialog('ADD_POOL', { currentRow }, (event, answer) => {
      if (event === 'confirm') take(answer)
    })
  const add = () =>
    ask(undefined, (answer) => {
      const next = addTank(rows, answer)
      // The row for all buildings is expected to be last, so the new building is the one before
      // it: with A, B and the merged row, B becomes the chosen one.
      change({ rows: next, chosen: next.at(-2)?.buildingName })
    })
  // The name the row had when the dialog was opened tells modifyTank which row the answer belongs
  // to.
  const modify = ({ buildingName, ...own }: TankRow) =>
    ask({ buildingName, ...own }, (answer) => change({ rows: modifyTank(rows, buildingName, answer) }))
  const remove = ({ buildingName }: TankRow) => {
    const next = deleteTank(rows, buildingName)
    // The first building left becomes the chosen one. If the merged row has come first, no
    // building is left and the choice is cleared. This relies on deleteTank returning at least one
    // row.
    change({ rows: next, chosen: next[0].buildingName === MERGED ? '' : next[0].buildingName })
  }

  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={320} saveOptions="designPool">
      <div className="wsd-tanks" role="listbox" aria-label={text('wsd.pool.list')}>
        <div className="head" role="presentation">
          {['name', 'sewage', 'sludge', 'sum'].map((name) => (
            <span key={name}>{text(`wsd.pool.${name}`)}</span>
          ))}
        </div>
        {rows.map(({ buildingName, sewageVolume3, sludgeVolume3, totalVolume3 }) => (
          <button
            key={buildingName}
            type="button"
            role="option"
            aria-selected={buildingName === values.chosen}
            onClick={() => change({ chosen: buildingName })}
          >
            <span>{buildingName === MERGED ? text('wsd.pool.merged') : buildingName}</span>
            <span>{sewageVolume3}</span>
            <span>{sludgeVolume3}</span>
            <span>{totalVolume3}</span>
          </button>
        ))}
      </div>
      <div className="wsd-tank-buttons">
        <Button size="small" type="primary" onClick={add}>
          {text('wsd.pool.add')}
        </Button>
        <Button size="small" disabled={!building} onClick={() => building && modify(building)}>
          {text('wsd.pool.modify')}
        </Button>
        <Button size="small" disabled={!building} onClick={() => building && remove(building)}>
          {text('wsd.pool.delete')}
        </Button>
        <Button size="small" disabled={!rows.length} onClick={() => change({ rows: calculateTanks(rows) })}>
          {text('wsd.pool.calculate')}
        </Button>
      </div>
      <ParamFields fields={fields} values={values} onChange={change} />
    </DraggablePanel>
  )
}
