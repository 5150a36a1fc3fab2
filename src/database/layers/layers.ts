import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbExternalReferenceManager } from '#database/core/references/externalReferences.ts'
import { type DbLayer, getNewLayerAttrs, type LayerAttrs } from '#database/core/tables/layer.ts'

/** What is known of a layer that may have to be made; standards spell "lineweight". */
export type LayerValues = Partial<LayerAttrs> & { lineweight?: number }

/** The transaction of the objects that need the layer, so that both come and go in one step. */
export interface LayerTransaction {
  readonly drawing: DbDrawing
  newLayer(attrs: LayerAttrs): DbLayer | null
}

/** The record of a new layer. A colour, line type or weight without a value counts as not given. */
export const getLayerAttrs = (
  drawing: Pick<DbDrawing, 'layerParent'>,
  { color, lineType, lineWeight, lineweight, ...rest }: LayerValues,
): LayerAttrs =>
  getNewLayerAttrs(
    { ...rest, color: color || '7', lineType: lineType || 'Continuous', lineWeight: lineWeight || lineweight || -3 },
    drawing,
  )

export const findLayer = (drawing: DbDrawing, name: string | undefined): DbLayer | undefined =>
  drawing.layers.find((layer) => layer.name === name && !layer.isDestroyed())

/**
 * The identifier of the layer of a name. A drawing without it gets it in the transaction. An existing layer stays as it
 * is, whatever else is given.
 */
export function getLayerId(
  drawing: DbDrawing,
  layerAttrs: LayerValues,
  transaction: Pick<LayerTransaction, 'newLayer'>,
): string | undefined {
  const attrs = { ...layerAttrs, name: layerAttrs.name || 'layer', desc: layerAttrs.desc ?? '' }
  return (findLayer(drawing, attrs.name) ?? transaction.newLayer(getLayerAttrs(drawing, attrs)))?.selId
}

/** The same for the drawing of the transaction, with the name as it is given. */
export const upsertLayerByAttrs = (transaction: LayerTransaction, layerAttrs: LayerValues): string | undefined => {
  const { drawing } = transaction
  return (findLayer(drawing, layerAttrs.name) ?? transaction.newLayer(getLayerAttrs(drawing, layerAttrs)))?.selId
}

const managerOf = (drawing: DbDrawing): DbExternalReferenceManager | undefined =>
  drawing.externalReferenceManager as DbExternalReferenceManager | undefined

/**
 * Changes layers, also those of referenced drawings. The caller queues both lists: what changes in a referenced drawing
 * is stored with the references that show it, never in that drawing.
 */
export function updateLayers(
  layers: readonly DbLayer[],
  drawing: DbDrawing,
  newAttrs: Partial<LayerAttrs>,
): { layersToUpdate: DbLayer[]; entitiesToUpdate: DbEntity[] } {
  for (const layer of layers)
    layer.updateAttrs((draft) => {
      Object.assign(draft, newAttrs)
    })
  const referenced = managerOf(drawing)?.getAllrefDrawings()
  const isForeign = (layer: DbLayer) => referenced?.has(layer.attrs.parent_id ?? '') ?? false
  return {
    layersToUpdate: layers.filter((layer) => !isForeign(layer)),
    entitiesToUpdate: updateExternalLayers(layers.filter(isForeign), drawing),
  }
}

/** The references that keep the changes of these layers, which belong to the drawings that they show. */
export function updateExternalLayers(layers: readonly DbLayer[], drawing: DbDrawing): DbEntity[] {
  const manager = managerOf(drawing)
  if (!manager || !layers.length) return []
  const references = new Set<DbEntity>()
  const byOwner = new Map<DbDrawing, DbLayer[]>()
  for (const layer of layers) {
    for (const reference of manager.updateXrefsWhenLayerChanged(layer.attrs)) references.add(reference)
    // No commit of that drawing will settle the change.
    layer.setAttrsToOrigin()
    byOwner.set(layer.drawing, [...(byOwner.get(layer.drawing) ?? []), layer])
  }
  for (const [owner, changed] of byOwner) owner.updateLayer(changed)
  return [...references]
}
