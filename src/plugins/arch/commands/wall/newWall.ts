/*
 * Adds one wall to a transaction that the caller has opened and has to commit, and returns what
 * newEntity gives. The parameters choose the layer: CURTWALL for a curtain wall, else WALL_LINE,
 * with WALL_HATCH for the hatch in both cases.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { EditorHost } from '#commands/framework/host.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { GeoWall } from '../../objects/wall/geoWall.ts'
import type { WallParams } from '../../objects/wall/wallProps.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import type { LayerOf } from '../shared/archCmd.ts'

/** On the layer of its material. */
export function newWall(
  { drawing, editor }: { drawing: DbDrawing; editor: EditorHost },
  transaction: BatchRequestTransaction,
  wall: WallParams,
  layerOf: LayerOf,
) {
  const { WALL_LINE, WALL_HATCH, CURTWALL } = LayerTranslateKeyEnum
  // hatchLayerId and drawingRatio follow the spread, so they override whatever the given wall
  // carries.
  return transaction.newEntity(ArchObjectNameEnum.Wall, {
    ...newEntityAttrs(drawing),
    layerId: layerOf(GeoWall.isGrassCurtainWall(wall) ? CURTWALL : WALL_LINE),
    position: { x: 0, y: 0 },
    customedProps: { ...wall, hatchLayerId: layerOf(WALL_HATCH), drawingRatio: editor.systemSetting.globalScale },
  })
}
