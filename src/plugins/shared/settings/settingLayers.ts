import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { getLayerId, type LayerTransaction } from '#database/layers/layers.ts'

/** A layer as the setting of a discipline has it. */
export interface SettingLayer {
  layerName: string
  color: string
  lineType: string
  /** Millimetres; negative numbers are those of layers, such as "by default". Without it a layer keeps its own. */
  lineWeight?: number
}

/** Layers store hundredths of a millimetre. */
const weightOf = (lineWeight?: number): number | undefined =>
  lineWeight && lineWeight > 0 ? Math.round(lineWeight * 100) : lineWeight

/** The drawing's layer for such a record; it is made in the transaction when it is missing. */
export const pipelineLayerId = (
  { layerName, color, lineType, lineWeight }: SettingLayer,
  transaction: LayerTransaction,
): string | undefined =>
  getLayerId(transaction.drawing, { name: layerName, color, lineType, lineWeight: weightOf(lineWeight) }, transaction)

/** Gives the drawing's layers the look that the setting has for them. It makes none. */
export function asyncToDrawingLayer(records: readonly SettingLayer[], transaction: BatchRequestTransaction): void {
  const byName = new Map(records.map((record) => [record.layerName, record]))
  for (const layer of transaction.drawing.drawingLayers) {
    const record = byName.get(layer.name)
    if (!record) continue
    const {
      color,
      lineType,
      lineWeight = layer.attrs.lineWeight,
    } = { ...record, lineWeight: weightOf(record.lineWeight) }
    const look = { color, lineType, lineWeight }
    layer.updateAttrs((draft) => void Object.assign(draft, look))
    if (layer.isChanged) transaction.updateLayer(layer)
  }
}

/** What a preview lies on: the drawing may not have the layer yet. */
export function previewLayerId(
  { layerName: name, color, lineType, lineWeight }: SettingLayer,
  drawing: DbDrawing,
): string {
  const known = [...drawing.layers, ...drawing.layerMap.values()].find((layer) => layer.name === name)
  if (known) return known.selId
  const layer = drawing.createLayer({ name, color, lineType, lineWeight: weightOf(lineWeight) })
  drawing.layerMap.set(layer.selId, layer)
  return layer.selId
}
