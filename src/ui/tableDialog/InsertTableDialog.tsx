/*
 * Lets the user set rows, columns, column width, row height and layer of a new table, starting
 * from the size of the last one. Rows and columns share one state together with their limits,
 * because raising one can lower what is left for the other. The frame gets the five values as one
 * object, without the limits.
 */
import { useState } from 'react'
import { lastTable } from '#commands/draw/table/insertTableJig.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { getStandardTextStyle } from '#database/core/tables/textStyles.ts'
import {
  getTableDefaultTemplate,
  TABLE_CELL_DEFAULT_PADDINGS,
  TABLE_CONTENT_DEFAULT_TEXT_HEIGHT,
} from '#database/entities/table/records.ts'
import LayerField from '../fields/LayerField.tsx'
import { LengthField, WholeNumberField } from '../fields/NumberFields.tsx'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { countsOf, type Dimension, setTableLimit } from './tableLimits.ts'

/** A row holds one line of text and the room around it. */
const minCellHeight = (drawing: DbDrawing): number =>
  (getStandardTextStyle(drawing)?.attrs.textSize || TABLE_CONTENT_DEFAULT_TEXT_HEIGHT) +
  2 * TABLE_CELL_DEFAULT_PADDINGS[0]

/** Asks how large a table shall be before it is placed. */
export default function InsertTableDialog({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  // A text size of 0 counts as none and falls back to the default height. Text 5 high with a
  // padding of 1 would give 5 + 2 * 1 = 7.
  const least = minCellHeight(drawing)
  const [counts, setCounts] = useState(() => countsOf(lastTable()))
  const [colWidth, setColWidth] = useState(() => lastTable().colWidth)
  // The last table may be lower than a line needs in the present text style, so its height is
  // raised to the least one.
  const [rowHeight, setRowHeight] = useState(() => Math.max(least, lastTable().rowHeight))
  const [layerId, setLayerId] = useState(drawing.currentLayer?.selId)
  const { rows, cols } = counts
  // Both number fields get their props here. No maximum is passed: too large a number is cut in
  // setTableLimit.
  const count = (mode: Dimension) => ({
    id: `table-${mode}`,
    value: counts[mode],
    field: { min: 1, empty: 1 },
    // Works on the latest counts, as the limit depends on the other dimension. From 4 rows and 10
    // columns, asking for 250 rows leaves at most 40 columns when 10,000 cells are allowed.
    onChange: (wanted: number) => setCounts((known) => setTableLimit(known, mode, wanted)),
  })
  const template = getTableDefaultTemplate()
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.insertTable' }}
      footer={['cancel', 'confirm']}
      width={320}
      value={{ rows, cols, colWidth, rowHeight, layerId }}
    >
      <div className="param-fields">
        <div>
          <label htmlFor="table-cols">{text('word.columns')}</label>
          <WholeNumberField {...count('cols')} />
        </div>
        <div>
          <label htmlFor="table-rows">{text('word.rows')}</label>
          <WholeNumberField {...count('rows')} />
        </div>
        <div>
          <label htmlFor="table-width">{text('cmd.table.colWidth')}</label>
          <LengthField
            id="table-width"
            value={colWidth}
            field={{ min: 1e-6, empty: template.colWidth }}
            onChange={setColWidth}
          />
        </div>
        <div>
          <label htmlFor="table-height">{text('cmd.table.rowHeight')}</label>
          <LengthField
            id="table-height"
            value={rowHeight}
            field={{ min: least, empty: Math.max(least, template.rowHeight) }}
            onChange={setRowHeight}
          />
        </div>
        <div>
          <label htmlFor="table-layer">{text('word.layer')}</label>
          <LayerField id="table-layer" value={layerId} onChange={setLayerId} />
        </div>
      </div>
    </DialogFrame>
  )
}
