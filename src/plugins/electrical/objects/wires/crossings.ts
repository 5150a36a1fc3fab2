import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { bboxToRect, expandBbox } from '#geometry/base/bboxMath.ts'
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

export const besideWire = (wire: DbPlaneWiring, transaction: BatchRequestTransaction, reach = REACH): DbEntity[] =>
  entitiesNear(expandBbox(wire.bbox(), reach), wire.parentId, transaction)

/** Those that may be cut for it, or cut it. Most in the box of a long one lie far from it. */
export const wiresBeside = (
  wire: DbPlaneWiring,
  transaction: BatchRequestTransaction,
  reach = REACH,
): DbPlaneWiring[] =>
  besideWire(wire, transaction, reach).filter(
    (other): other is DbPlaneWiring =>
      isDbPlaneWiring(other) &&
      other !== wire &&
      !other.locked &&
      wire.toGeo().isIntersectedWith(bboxToRect(expandBbox(other.bbox(), reach))),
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
