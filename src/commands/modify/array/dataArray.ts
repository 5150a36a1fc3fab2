/*
 * Makes the data that an array repeats out of the selected entities. It works on copies, so the
 * sources stay where they are, and each copy is paired with its source by index to look up the
 * layer.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { writeArrayData } from '#database/entities/array/arrayData.ts'
import { recordOf } from '#database/entities/array/sources.ts'
import { ConnectRelationshipUtil } from '#database/entities/block/connectedCopies.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { negate } from '#geometry/base/vec.ts'

const WHITE = '#FFFFFF'

/** The sources as an array keeps them: seen from its base, and from its axes, which are turned by `rotate` degrees. */
export function getDataArrayFromModels(models: readonly DbEntity[], base: Point, drawing: DbDrawing, rotate = 0) {
  const { entities: copies } = new ConnectRelationshipUtil(drawing).copyEntities(models)
  const active = drawing.currentLayer?.selId
  return writeArrayData(
    copies.map((copy, i) => {
      // Moved before it is turned, so that the base is the point that stays fixed.
      copy.translate?.(negate(base))
      if (rotate) copy.rotate?.(-toRadian(rotate))
      const { typeName, attrs } = recordOf(copy)
      const layer = models[i].layer?.attrs
      // Sources on layer 0 or on a white layer go to the current layer, if there is one; the
      // others keep their own.
      const isPlain = layer?.name === '0' || layer?.color?.toUpperCase() === WHITE
      return { typeName, attrs: isPlain && active ? { ...attrs, layerId: active } : attrs }
    }),
  )
}
