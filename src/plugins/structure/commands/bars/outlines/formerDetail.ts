import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { bboxContain, centerPos, expandBbox, isPointInBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { columnOutline } from '../../columns/columnTest.ts'
import { isDetail } from '../rebar.ts'

/** Between an outline and its ties when nobody says more. */
const COVER = 50
/** From an outline to the farthest of its dimension lines. */
const BESIDE = 1000

/** What an earlier run has drawn in an outline and beside it. The outline may have been larger then. */
export function formerDetail(outline: DbEntity, cover = COVER): DbEntity[] {
  const { points = [] } = columnOutline(outline) ?? {}
  if (points.length < 3) return []
  const drawn = entitiesHere(outline.drawing, expandBbox(outline.bbox(), BESIDE)).filter(
    (entity) => isDetail(entity) && !entity.locked,
  )
  const structures = drawn.filter(isDbPolyline)
  const within = structures.filter((entity) => isPointInPoly(centerPos(entity.bbox()), points))
  const ties = within.map((entity) => expandBbox(entity.bbox(), cover))
  const whole = expandBbox(mergeBboxArray([outline.bbox(), ...ties]), 1)
  const isMeasured = ({ attrs: { linePoint1, linePoint2, dimLinePoint } }: DbEntity) =>
    [linePoint1, linePoint2].every((point: Point | undefined) => point && isPointInBbox(whole, point)) &&
    // The neighbour's dimensions lie over this one.
    !isPointInBbox(whole, dimLinePoint)
  return drawn.filter((entity) =>
    isDbPolyline(entity) ? ties.some((tie) => bboxContain(tie, entity.bbox())) : isMeasured(entity),
  )
}
