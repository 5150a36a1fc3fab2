import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { bboxToRect, expandBbox, isPointInBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, PolylineItem } from '#geometry/base/types.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { type DbPlaneWiring, isDbPlaneWiring } from './planeWiring.ts'

const REACH = 1

/** What lies in a space, as it will be after the step. Sheets have no index. */
export function entitiesNear(
  box: Bbox,
  parentId: string | undefined,
  transaction: BatchRequestTransaction,
): DbEntity[] {
  const { drawing, updateItems } = transaction
  const found = transaction.searchEntities(box, parentId)
  if (!parentId || parentId === drawing.id) return found
  const stored = entitiesIn(drawing, parentId, box).filter((one) => !one.isDestroyed() && !updateItems.has(one.cid))
  return [...stored, ...found]
}

export const besideWire = (wire: DbPlaneWiring, transaction: BatchRequestTransaction): DbEntity[] =>
  entitiesNear(expandBbox(wire.bbox(), REACH), wire.parentId, transaction)

/** Whether a wire comes into a box: through its border, or wholly within it. */
const comesInto = (wire: DbPlaneWiring, box: Bbox): boolean =>
  isPointInBbox(box, wire.pieces[0].startPoint) || wire.toGeo().isIntersectedWith(bboxToRect(box))

/** Those that may cross it. Most in the box of a long one lie far from it. */
export const wiresBeside = (wire: DbPlaneWiring, transaction: BatchRequestTransaction): DbPlaneWiring[] =>
  besideWire(wire, transaction).filter(
    (other): other is DbPlaneWiring =>
      isDbPlaneWiring(other) && other !== wire && !other.locked && comesInto(wire, expandBbox(other.bbox(), REACH)),
  )

/**
 * Puts the parts of a wire in its place. The first one stays the wire; the others are new and look like it. A wire of
 * which nothing would be left stays whole.
 */
export function divideWire(
  wire: DbPlaneWiring,
  [first, ...rest]: PolylineItem[][],
  transaction: BatchRequestTransaction,
): DbPlaneWiring[] {
  if (!first) return [wire]
  wire.setPieces(first)
  transaction.updateEntity(wire)
  return [wire, ...rest.map((items) => transaction.newEntityByDbModel(wire.copyAlong(items)))]
}
