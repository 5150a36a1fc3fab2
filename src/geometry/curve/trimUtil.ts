import { chainSelfCrossings } from '../polyline/intersect.ts'
import { itemsThrough, vertices } from '../polyline/items.ts'
import { paramPoint, pointParam } from '../polyline/params.ts'
import { isOnSegment } from '../line/lineMath.ts'
import * as select from './select.ts'
import type { Point } from '../base/types.ts'

/** How far beside an outline the user may have pointed. */
const PICK_TOL = 0.1

/** Finds the two points between which a curve is trimmed. */
export class TrimUtil {
  static readonly getIntersectPointsInLine = select.getIntersectPointsInLine
  static readonly getMinLenIntersectPoint = select.getMinLenIntersectPoint
  static readonly getAnotherIntersect = select.getAnotherIntersect
  static readonly getRectPolygonIntersectPoint = select.getRectPolygonIntersectPoint
  static readonly isPointInClockSector = select.isPointInClockSector
  static readonly getTrimLineTwoPoints = select.getTrimLineTwoPoints
  static readonly getTrimPathTwoPoints = select.getTrimPathTwoPoints

  /** Within the edge that holds the pick point: crossings, the outline's own ones and the corners bound the stretch. */
  static getTrimPolygonTwoPoints(pick: Point, crossings: readonly Point[], corners: readonly Point[]): Point[] {
    const outline = itemsThrough(corners, true)
    const param = pointParam(outline, pick, undefined, PICK_TOL)
    if (param === undefined || Number.isInteger(param)) return []
    const start = paramPoint(outline, Math.floor(param))
    const end = paramPoint(outline, Math.ceil(param))
    const own = chainSelfCrossings(vertices(outline)).map(({ point }) => point)
    const candidates = [...crossings, ...own].filter((p) => isOnSegment(start, end, p))
    return select.getTrimLineTwoPoints(paramPoint(outline, param), [...candidates, start, end])
  }
}
