import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { arcCircle, isInArcRange } from '#geometry/arc/arcMath.ts'
import type { ArcRecord, CircleRecord, LineRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { copyPoint, distance, pointTowards } from '#geometry/base/vec.ts'
import { nearestOnSegment } from '#geometry/line/lineMath.ts'
import { itemArc, nearestOnItem } from '#geometry/polyline/segments.ts'
import type { ViewHost } from '../framework/host.ts'
import { getNearModels } from '../snap/candidates.ts'

const { Arc, Circle, Line } = ObjectNameEnum

export type CurveRecord =
  | (LineRecord & { typeName: typeof Line })
  | (ArcRecord & { typeName: typeof Arc })
  | (CircleRecord & { typeName: typeof Circle })
export type CurveType = CurveRecord['typeName']

/** A line, arc or circle under the pointer; of outlines it is the segment there. */
export interface PickedCurve {
  /** The entity of the drawing; inside a block that is the block. */
  entity: DbEntity
  curve: CurveRecord
  /** Where it was touched. */
  point: Point
}

const outlines: ReadonlySet<string> = new Set([
  Line,
  Arc,
  ObjectNameEnum.Polyline,
  ObjectNameEnum.PolylinePlus,
  ObjectNameEnum.Polygon,
  ObjectNameEnum.Rect,
])

const recordOf = (item: PolylineItem): CurveRecord =>
  item.type === 'arc'
    ? { typeName: Arc, ...itemArc(item) }
    : { typeName: Line, x1: item.startPoint.x, y1: item.startPoint.y, x2: item.endPoint.x, y2: item.endPoint.y }

function curveAt(part: DbEntity, pos: Point): CurveRecord | undefined {
  if (part.typeName === Circle) {
    const { cx, cy, radius } = part.attrs
    return { typeName: Circle, cx, cy, radius }
  }
  if (!outlines.has(part.typeName)) return undefined
  const items = [part.toPolylineItem() ?? []].flat() as PolylineItem[]
  let best: { item: PolylineItem; away: number } | undefined
  for (const item of items) {
    const { distance: away } = nearestOnItem(item, pos)
    if (!best || away < best.away) best = { item, away }
  }
  return best && recordOf(best.item)
}

/** Of the pick box: nobody aims at one of two that are closer to each other. */
const TOGETHER = 0.01

const isNoCurve = (entity: DbEntity) => entity.isDimension || entity.isText || entity.typeName === ObjectNameEnum.Hatch

/**
 * The curve of these types that is nearest to a place, and the topmost of those that lie on each other. Dimensions and the
 * like are passed over, and blocks looked into: the two faces of a wall in an attached plan are parts of one of them.
 */
export function pickCurve(
  view: ViewHost,
  pos: Point,
  types: readonly CurveType[] = [Line, Arc, Circle],
): PickedCurve | undefined {
  const reach = (view.getSelectRect(pos).width / 2) * Math.SQRT2
  const util = view.getSelectUtil().setRequireEditable(false)
  const hits = util.getEntitiesByPos(pos, undefined, [], isNoCurve)
  let best: { picked: PickedCurve; away: number } | undefined
  for (const { model: entity, targets, touched } of getNearModels(hits, pos, reach))
    for (const part of touched ? targets : []) {
      const curve = curveAt(part, pos)
      if (!curve || !types.includes(curve.typeName)) continue
      const point = nearestOn(curve, pos)
      const away = distance(point, pos)
      if (!best || away < best.away - reach * TOGETHER) best = { picked: { entity, curve, point }, away }
    }
  return best?.picked
}

export function nearestOn(curve: CurveRecord, pos: Point): Point {
  if (curve.typeName === Line) return nearestOnSegment({ x: curve.x1, y: curve.y1 }, { x: curve.x2, y: curve.y2 }, pos)
  const { cx, cy, radius } = curve.typeName === Arc ? arcCircle(curve) : curve
  const onCircle = pointTowards({ x: cx, y: cy }, pos, radius)
  if (curve.typeName === Circle || isInArcRange(curve, onCircle)) return onCircle
  return copyPoint(distance(pos, curve.start) < distance(pos, curve.end) ? curve.start : curve.end)
}

/** Of the pick box: farther off another curve may be nearer. */
const ON_IT = 0.25

/** Picks at every move of the pointer, and looks again only when it has left the curve that it was on. */
export class CurvePicker {
  private last?: { picked: PickedCurve; types?: readonly CurveType[]; attrs: unknown }

  constructor(private readonly view: ViewHost) {}

  /** As long as it is the same curve, the answer has the same record of it. */
  pick(pos: Point, types?: readonly CurveType[]): PickedCurve | undefined {
    const { last, view } = this
    if (last && last.types === types && last.attrs === last.picked.entity.attrs && !last.picked.entity.isDestroyed()) {
      const point = nearestOn(last.picked.curve, pos)
      if (distance(point, pos) <= (view.getSelectRect(pos).width / 2) * ON_IT) return { ...last.picked, point }
    }
    const picked = pickCurve(view, pos, types)
    this.last = picked && { picked, types, attrs: picked.entity.attrs }
    return picked
  }
}
