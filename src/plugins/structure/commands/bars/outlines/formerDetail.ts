import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { bboxContain, centerPos, expandBbox, isPointInBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { boxAlong, columnOutline } from '../../columns/columnTest.ts'
import { straightEdges } from '../../dimensions/hoops.ts'
import { byAxes, pointInto, WORLD } from '../../../shared/ownAxes.ts'
import type { Drawn } from '../../../shared/drawn.ts'
import { barCenter, isDetail } from '../rebar.ts'

/** Between an outline and its ties when nobody says more. */
const COVER = 50
/** From an outline to the farthest of its dimension lines. */
const BESIDE = 1000

/** What an earlier run has drawn in an outline and beside it. The outline may have been larger then. */
export function formerDetail(outline: DbEntity, cover = COVER): DbEntity[] {
  const { items = [], points = [] } = columnOutline(outline) ?? {}
  if (points.length < 3) return []
  // Along its own sides: dimensions of a turned column stand within its upright box.
  const [own] = byAxes(straightEdges(items))
  const boxOf = (entity: DbEntity) => boxAlong(own?.axes, entity)
  const drawn = entitiesHere(outline.drawing, expandBbox(outline.bbox(), BESIDE)).filter(
    (entity) => isDetail(entity) && !entity.locked,
  )
  const structures = drawn.filter(isDbPolyline)
  const within = structures.filter((entity) => isPointInPoly(centerPos(entity.bbox()), points))
  const ties = within.map((entity) => expandBbox(boxOf(entity), cover))
  const whole = expandBbox(mergeBboxArray([boxOf(outline), ...ties]), 1)
  const isIn = (point: Point | undefined) => point && isPointInBbox(whole, pointInto(own?.axes ?? WORLD, point))
  const isMeasured = ({ attrs: { linePoint1, linePoint2, dimLinePoint } }: DbEntity) =>
    // The neighbour's dimensions lie over this one.
    isIn(linePoint1) && isIn(linePoint2) && !isIn(dimLinePoint)
  return drawn.filter((entity) =>
    isDbPolyline(entity) ? ties.some((tie) => bboxContain(tie, boxOf(entity))) : isMeasured(entity),
  )
}

const measured = ['linePoint1', 'linePoint2', 'dimLinePoint'] as const

/**
 * A detail in an outline that no earlier run can take away: its ties and bars, which lie on these layers, and the
 * dimensions that would lie under the new ones. Bars alone are none.
 */
export function foreignDetail(
  outline: DbEntity,
  layers: ReadonlySet<string>,
  dimensions: readonly Drawn[],
): DbEntity[] {
  const { points = [] } = columnOutline(outline) ?? {}
  // What the user has added to an earlier detail stays.
  if (points.length < 3 || formerDetail(outline).length) return []
  const box = expandBbox(outline.bbox(), 1)
  const isRepeated = ({ attrs }: DbEntity) =>
    dimensions.some((one) => measured.every((key) => attrs[key] && samePoint(attrs[key], one[key])))
  const found = entitiesHere(outline.drawing, expandBbox(box, BESIDE)).filter((entity) => {
    if (!isDbPolyline(entity)) return isRepeated(entity)
    const places = [centerPos(entity.bbox()), ...entity.dataArray().map(({ startPoint }) => startPoint)]
    const isInside = bboxContain(box, entity.bbox()) && places.some((place) => isPointInPoly(place, points))
    return isInside && layers.has(entity.layer?.name ?? '')
  })
  const hasTie = found.some((entity) => isDbPolyline(entity) && !barCenter({ dataArray: entity.dataArray() }))
  return hasTie ? found : []
}
