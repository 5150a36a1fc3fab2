/*
 * Edits a single record that holds the chosen type and model, the table of cables with their
 * counts, and the last result. The dialog keeps it in state; `CableTable` only draws it and
 * reports counts back through `onCount`. Another type or model brings other cables through
 * `showCables`, while the sizing itself waits for the calculate button. Then either the result
 * rows or the refusal tell how it went.
 */
import { useState } from 'react'
import { defaultParams } from '#common/program/paramFields.ts'
import { shownName } from '#common/storedNames.ts'
import { WholeNumberField } from '#ui/fields/NumberFields.tsx'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { Refusal, Results } from '../Results.tsx'
import { calculateTypeEnum, coreGroups, DLDL_cableModelEnum } from './cableTables.ts'
import {
  type BridgeCalculation,
  handleCalculate,
  handleClearData,
  headerMethod,
  showCables,
  TOO_LARGE,
  traySizingFields,
} from './traySizing.ts'

const name = (field: string) => `archElectrical.bridge.calculate.${field}`

function opened(): BridgeCalculation {
  const record = defaultParams(traySizingFields)
  // The defaults go through the same step as a later change of type or model, so the table is set
  // up before the first render.
  showCables(record)
  return record
}

interface TableProps {
  record: BridgeCalculation
  /**
   * The row counts from 0, but the column from 1, as in the names of the row's fields.
   */
  onCount(row: number, column: number, count: number): void
}

/** Each cable has its size, and beside it how many of it there are. */
function CableTable({ record, onCount }: TableProps) {
  const text = useText()
  const { calculateType, cableModel, cableData, tableLabel } = record
  const isPower = calculateType === calculateTypeEnum.DLDL
  // The upper header line; `labelAt` gives the lower one. Both are asked only for cells that
  // `headerMethod` gives a rowspan.
  const groupAt = (columnIndex: number): string => {
    if (!columnIndex) return text(name('section'))
    if (cableModel === DLDL_cableModelEnum.B) return text(name('cores'), { count: coreGroups[columnIndex - 1] })
    return text(name(isPower ? 'together' : 'coreCount'))
  }
  const labelAt = (columnIndex: number): string => {
    if (!columnIndex) return text('word.type')
    // Odd columns hold sizes and even ones counts: column 3 takes `tableLabel[1]`, and column 4 is
    // its count.
    return columnIndex % 2 ? tableLabel[(columnIndex - 1) / 2] : text('word.count')
  }
  // One column for the names and two for each label, so three labels make columns 0 to 6.
  const columns = Array.from({ length: 2 * tableLabel.length + 1 }, (_, i) => i)
  return (
    <div className="calculator-table">
      <table>
        <thead>
          {[groupAt, labelAt].map((content, rowIndex) => (
            <tr key={content.name}>
              {columns.map((columnIndex) => {
                const { rowspan, colspan } = headerMethod({ rowIndex, columnIndex }, record)
                // A cell without a rowspan is covered by a neighbour's span; drawing it too would
                // push the rest of the line aside.
                if (!rowspan) return null
                return (
                  <th key={columnIndex} rowSpan={rowspan} colSpan={colspan}>
                    {content(columnIndex)}
                  </th>
                )
              })}
            </tr>
          ))}
        </thead>
        <tbody>
          {cableData.map((row, i) => (
            <tr key={row.CSR}>
              <th>{shownName(row.CSR)}</th>
              {tableLabel.flatMap((label, column) => {
                // The fields of a row are numbered from 1: the first label reads `area1` or
                // `diameter1`, `model1` and `number1`.
                const k = column + 1
                const size = row[`area${k}`] ?? row[`diameter${k}`]
                const model = row[`model${k}`]
                // A '-' is still shown as the size, but gets no field for a count.
                const isThere = size !== undefined && size !== '-'
                return [
                  <td key={`size${k}`}>{model ? `${model} (${size})` : size}</td>,
                  <td key={`count${k}`}>
                    {isThere && (
                      <WholeNumberField
                        label={`${shownName(row.CSR)} ${model ?? label} ${text('word.count')}`}
                        field={{ min: 0 }}
                        value={row[`number${k}`] as number | undefined}
                        onChange={(count) => onCount(i, k, count)}
                      />
                    )}
                  </td>,
                ]
              })}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

/** Proposes the smallest tray for the cables that are to lie in it. */
export default function BridgeCalculateDialog({ dialog }: DialogContentProps) {
  const text = useText()
  // Passed uncalled, so that React builds the record only once, on mounting.
  const [record, setRecord] = useState(opened)
  const edit = (recipe: (next: BridgeCalculation) => void) => {
    // The copy is shallow: a recipe may set fields of `next`, but has to replace nested values, as
    // `count` does with `cableData`, or it would alter the state on show. Each edit starts from
    // the record of the current render, so changes that belong together go into one recipe.
    const next = { ...record }
    recipe(next)
    setRecord(next)
  }
  const change = (changes: Partial<BridgeCalculation>) =>
    edit((next) => {
      // A refusal was about the old values, so it goes with the first change of a parameter.
      Object.assign(next, changes, { unfit: undefined })
      // Comes after the assignment, because `showCables` gets only the record and has to find the
      // new choice in it.
      if (changes.calculateType || changes.cableModel) showCables(next)
    })
  const count = (row: number, column: number, number: number) =>
    edit((next) => {
      // A count of 0 is stored as undefined, which empties the field. Column 2 of row 0 writes
      // `number2` there, and the other rows stay the same objects.
      next.cableData = next.cableData.map((one, i) =>
        i === row ? { ...one, [`number${column}`]: number || undefined } : one,
      )
    })
  const { calculateResult: result, unfit } = record
  return (
    <DialogFrame
      dialog={dialog}
      name="bridge-calculate"
      header={{ titleIntlId: 'cmd.bridgeCalculate' }}
      footer={[
        { mode: 'clear', intlId: 'electrical.calculators.clear', handle: () => edit(handleClearData) },
        { mode: 'cancel', intlId: 'palette.close' },
        {
          mode: 'calculate',
          intlId: 'electrical.calculators.calculate',
          type: 'primary',
          // Runs on the copy that `edit` makes, so the result and `unfit` show up with the next
          // render.
          handle: () => edit(handleCalculate),
        },
      ]}
      width={record.cableModel === DLDL_cableModelEnum.B || !record.cableModel ? 1120 : 720}
    >
      <div className="calculator-columns">
        <ParamFields fields={traySizingFields} values={record} onChange={change} />
        <div>
          <Results
            rows={[
              [name('totalNumber'), result.totalNumber],
              [name('totalWidth'), `${result.totalWidth} ${shownName('mm')}`],
              [name('totalArea'), `${result.totalArea} ${shownName('mm²')}`],
              [name('calculateArea'), `${result.calculateArea} ${shownName('mm²')}`],
              [
                name('spec'),
                result.spec === TOO_LARGE ? text(TOO_LARGE) : result.spec || '–',
                result.spec === TOO_LARGE,
              ],
            ]}
          />
          <Refusal label={unfit && name(unfit)} />
        </div>
      </div>
      <CableTable record={record} onCount={count} />
    </DialogFrame>
  )
}
