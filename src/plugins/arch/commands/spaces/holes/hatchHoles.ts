import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbCurve, isDbCurve } from '#database/entities/base/curve.ts'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import { type LoopRecord, parseLoops, recordOf } from '#database/entities/hatch/loops.ts'
import type { Point } from '#geometry/base/types.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'

export const isHatch = (entity: DbEntity): entity is DbHatch => entity.typeName === ObjectNameEnum.Hatch

/** A closed polyline, a rectangle, a circle: whatever encloses something. */
export const isOutline = (entity: DbEntity): entity is DbCurve => isDbCurve(entity) && entity.closed()

/** Whether an outline lies in the filled part of a hatch, without touching its border. */
export const isWithin = (hatch: DbHatch, outline: DbCurve): boolean =>
  outline.getTessellationPoints().every((point) => hatch.checkGeometryContainPoint(point)) &&
  !hatch.intersectWith(outline).length

/** A hatch that follows its border follows that of the hole as well. */
export function addHole(hatch: DbHatch, outline: DbCurve): void {
  const { attrs } = hatch
  const { id: _id, cid: _cid, ...hole } = recordOf(outline)
  const pathGraphics = JSON.stringify([...(parseLoops(attrs.pathGraphics) ?? []), [hole as LoopRecord]])
  const assocIds = attrs.associative ? [...(attrs.assocIds ?? []), [outline.selId]] : attrs.assocIds
  hatch.replaceAttrs({ ...attrs, pathGraphics, assocIds })
}

/** The place among the loops of the smallest hole round a point. */
export function holeAt(hatch: DbHatch, point: Point): number | undefined {
  const loops = hatch.getNoSortHatchCons()
  const found = hatch
    .getGraphics()
    .flatMap(({ holes }) => holes)
    .filter((hole) => isPointInPoly(point, hatch.getBorderPoints(hole)))
    .sort((a, b) => hatch.getConsArea([a]) - hatch.getConsArea([b]))[0]
  const index = found ? loops.indexOf(found) : -1
  return index < 0 ? undefined : index
}

export function removeHole(hatch: DbHatch, index: number): void {
  const { attrs } = hatch
  const without = <T>(list: readonly T[] | undefined) => list?.filter((_, i) => i !== index)
  const pathGraphics = JSON.stringify(without(parseLoops(attrs.pathGraphics)))
  hatch.replaceAttrs({ ...attrs, pathGraphics, assocIds: without(attrs.assocIds) })
}
