/*
 * Counts what is selected in a drawing and shows the rows with a small picture of each symbol
 * before they are inserted. One PlaneStatistic record holds both the parameters and the rows. It
 * is filled from the defaults when the dialog opens; after that, edit passes a copy to the
 * functions of planeStatistic.ts and shows what they leave in it.
 */
import { useState } from 'react'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { defaultParams } from '#common/program/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { isDbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { Picture } from '#ui/libraries/Picture.tsx'
import '../calculators/calculators.css'
import {
  calculate,
  type PlaneStatistic,
  precisionChange,
  standardLayerChange,
  statisticFields,
} from './planeStatistic.ts'
import { type StatisticParam, type StatisticRow, statisticRows } from './statisticRows.ts'

interface Inputs {
  /** What is selected in it is counted. */
  drawing: DbDrawing
}

/**
 * Declaration merging: it adds a key to the shared interface for the type checker and does nothing
 * at run time.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    PLANE_STATISTIC: Inputs
  }
}

const SIZE = { width: 64, height: 64, background: '#000000' }

/**
 * A sample goes before a preview. It names an object in the drawing, and if that is no custom
 * block there is no picture, even when the row has a preview as well.
 */
function pictureOf(drawing: DbDrawing, { preview, sample }: StatisticRow): string | undefined {
  if (sample) {
    const shown = drawing.getObject(sample)
    return isDbCustomBlockEntity(shown) ? shown.toPreview(SIZE.width, SIZE.height) : undefined
  }
  if (!preview) return undefined
  // At the origin, unscaled and unturned; white, to stand out against the black of SIZE.
  const place = { position: { x: 0, y: 0 }, sx: 1, sy: 1, sz: 1, rotate: 0, color: '#ffffff' }
  // The first letter decides which kind of id it is: one that begins with "s" is passed as
  // symbolId, another as extractId.
  const block = preview.startsWith('s') ? { symbolId: preview } : { extractId: preview }
  return drawPreview(
    drawing,
    [drawing.createPreviewEntity(ObjectNameEnum.BlockReference, { ...place, ...block })],
    SIZE,
  )
}

const name = (field: string) => `archElectrical.statistic.${field}`

/** What will stand in the table. */
export default function PlaneStatisticDialog({ dialog, drawing }: DialogContentProps<Inputs>) {
  const text = useText()
  // Given as a function, so the selection is counted when the dialog mounts and not at each
  // render.
  const [record, setRecord] = useState<PlaneStatistic>(() => {
    const param = defaultParams(statisticFields)
    return { ...param, rows: statisticRows(drawing, param) }
  })
  const edit = (recipe: (next: PlaneStatistic) => void) => {
    // Only the outer object is copied. The rows are still those on display, so a recipe should put
    // a new list in place and not alter them.
    const next = { ...record }
    recipe(next)
    setRecord(next)
  }
  const change = (changes: Partial<StatisticParam>) =>
    edit((next) => {
      const { standardLayers, precision } = changes
      // Layers and precision have functions of their own, which get the bare value and the record.
      // The test is against undefined, so a precision of 0 still counts as a change. Other
      // parameters are merely stored, and the rows stay as they are until the calculate button is
      // used.
      if (standardLayers !== undefined) standardLayerChange(standardLayers, next)
      else if (precision !== undefined) precisionChange(precision, next)
      else Object.assign(next, changes)
    })
  // Rows are keyed by their number, which therefore has to be unique. A row with neither preview
  // nor sample gets an empty cell, and pictureOf is not called for it.
  return (
    <DialogFrame
      dialog={dialog}
      name="plane-statistic"
      header={{ titleIntlId: 'cmd.planeStatistic' }}
      footer={[
        { mode: 'calculate', intlId: 'electrical.calculators.calculate', handle: () => edit(calculate) },
        'cancel',
        { mode: 'confirm', intlId: name('insert') },
      ]}
      width={760}
      value={record.rows}
    >
      <ParamFields fields={statisticFields} values={record} onChange={change} />
      <div className="calculator-table">
        <table>
          <thead>
            <tr>
              {['no', 'symbol', 'name', 'specification', 'unit', 'num'].map((field) => (
                <th key={field}>{text(name(field))}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {record.rows.map((row) => (
              <tr key={row.no}>
                <td>{row.no}</td>
                <td>{(row.preview || row.sample) && <Picture draw={() => pictureOf(drawing, row)} />}</td>
                <td>{row.name}</td>
                <td>{row.specification}</td>
                <td>{row.unit}</td>
                <td>{row.num}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </DialogFrame>
  )
}
