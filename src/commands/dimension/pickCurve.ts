import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ArcRecord, CircleRecord, LineRecord, Point, PolylineItem } from '#geometry/base/types.ts'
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

/** The topmost curve of these types at a place. Dimensions are passed over, and blocks looked into. */
export function pickCurve(
  view: ViewHost,
  pos: Point,
  types: readonly CurveType[] = [Line, Arc, Circle],
): PickedCurve | undefined {
  const reach = (view.getSelectRect(pos).width / 2) * Math.SQRT2
  const util = view.getSelectUtil().setRequireEditable(false)
  const hits = util.getEntitiesByPos(pos, undefined, [], (entity) => entity.isDimension)
  for (const { model: entity, targets, touched } of getNearModels(hits, pos, reach))
    for (const part of targets) {
      const curve = touched && curveAt(part, pos)
      if (curve && types.includes(curve.typeName)) return { entity, curve, point: touched.snapPos }
    }
  return undefined
}
