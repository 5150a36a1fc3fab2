import { ObjectNameEnum } from '#common/objectTypes.ts'
import { ANGLE_TOL } from '#common/numbers/tolerance.ts'
import { toRadian } from '../base/angle.ts'
import { getBboxFromPoints } from '../base/bboxMath.ts'
import {
  type EntityDescription,
  type FilletArguments,
  type FilletResult,
  type GeoCurve,
  GeoType,
  type OnCurveOptions,
} from '../curve/curve.ts'
import type { Shape } from '../fillet/corner.ts'
import { emptyFillet, type FilletCurve, joinCurves } from '../fillet/result.ts'
import { rayPiece } from '../intersect/meet.ts'
import { GeoLine, lineEntity, shapeToSegment } from './line.ts'
import { slopeLine } from './lineMath.ts'
import { asSpans, type Mark, remains } from '../curve/remains.ts'
import type { Bbox, Point, RayRecord, SnapResult } from '../base/types.ts'
import { UnboundedLine } from './unboundedLine.ts'
import { along, cross, distance, dot, negate, samePoint, sub, unit } from '../base/vec.ts'

/** A half-line from its base point. */
export class GeoRay extends UnboundedLine {
  override get geoType() {
    return GeoType.Ray
  }

  get piece() {
    return rayPiece(this)
  }

  static endPoint({ basePoint, unitDir }: RayRecord): Point {
    return along(basePoint, unitDir, 10)
  }

  static gripPoint({ basePoint, unitDir }: RayRecord): Point {
    return along(basePoint, unitDir, 1000)
  }

  get endPoint(): Point {
    return GeoRay.endPoint(this)
  }

  get gripPoint(): Point {
    return GeoRay.gripPoint(this)
  }

  /** The unit direction between two points; exact for nearly axis-parallel ones. */
  static getToPointVector(p1: Point, p2: Point): Point {
    const { k } = slopeLine(p1, p2)
    if (k === Infinity) return { x: 0, y: p2.y > p1.y ? 1 : -1 }
    if (k === 0) return { x: p2.x > p1.x ? 1 : -1, y: 0 }
    return unit(sub(p2, p1))
  }

  getBbox(): Bbox {
    return getBboxFromPoints([this.basePoint, this.endPoint])
  }

  /** By direction: `tol` is an angle in degrees. */
  isPtOn(point: Point | null | undefined, { tol = ANGLE_TOL, extend = false }: OnCurveOptions = {}): boolean {
    if (!point) return false
    if (samePoint(point, this.basePoint)) return true
    const towards = sub(point, this.basePoint)
    const ahead = dot(this.unitDir, towards)
    const away = Math.abs(cross(this.unitDir, towards))
    return Math.atan2(away, extend ? Math.abs(ahead) : ahead) <= toRadian(tol)
  }

  getNearest(pt: Point): SnapResult {
    const snapPos = along(this.basePoint, this.unitDir, Math.max(0, this.getParam(pt)))
    return { snapPos, minDist: distance(snapPos, pt) }
  }

  /** To the left for a positive distance. */
  getOffsetCurves(d: number): GeoRay {
    return new GeoRay(this.getPos(d), this.unitDir)
  }

  getOffsetPlusOrMinus(point: Point): boolean {
    return this.isLeft(point)
  }

  /**
   * The piece to cut away: two points for a stretch, one from which on everything goes; nothing when a crossing was
   * picked itself.
   */
  getTrimTwoPoints(pos: Point, cuts: readonly Point[], quickMode = false): Point[] | undefined {
    if (cuts.some((cut) => samePoint(cut, pos))) return undefined
    if (!cuts.length && !quickMode) return []
    const picked = distance(pos, this.basePoint)
    let last = this.basePoint
    for (const cut of cuts.toSorted((a, b) => distance(a, this.basePoint) - distance(b, this.basePoint))) {
      if (distance(cut, this.basePoint) > picked) return [last, cut]
      last = cut
    }
    return [last]
  }

  getTrimResult(pieces: readonly (Point | readonly Point[])[]): EntityDescription[] {
    const mark = (point: Point): Mark => ({ at: distance(point, this.basePoint), point })
    const removed = asSpans(pieces).map(([a, b]): [Mark, Mark] => [mark(a), b ? mark(b) : FAR])
    return remains(mark(this.basePoint), FAR, removed).map(([from, to]) =>
      to === FAR ? rayEntity(from.point, this.unitDir) : lineEntity(from.point, to.point),
    )
  }

  override getCurveChamferResult(...fillet: FilletArguments): FilletResult {
    return joinUnbounded(this, ...fillet)
  }

  /** The part inside the visible box. */
  rayToLineByBbox(box?: Bbox | null): GeoLine | undefined {
    const points = box ? this.crossingsOf(box) : []
    if (points.length === 1) return new GeoLine(this.basePoint, points[0])
    return points.length === 2 ? new GeoLine(points[0], points[1]) : undefined
  }
}

/** The end that a ray never reaches. */
const FAR: Mark = { at: Infinity, point: { x: Infinity, y: Infinity } }

export const rayEntity = ({ x, y }: Point, unitDir: Point): EntityDescription => ({
  type: ObjectNameEnum.Ray,
  attrs: { unitDir: { x: unitDir.x, y: unitDir.y }, basePoint: { x, y } },
})

/** What is left of an endless line is a segment, or a ray from the corner. */
function shapeToGeo(shape: Shape): GeoCurve {
  if ('radius' in shape || (shape.start && shape.end)) return shapeToSegment(shape)
  return shape.start ? new GeoRay(shape.start, shape.v) : new GeoRay(shape.end!, negate(shape.v))
}

/** The fillet or chamfer of a ray or construction line with another line, an arc or a circle. */
export function joinUnbounded(
  line: UnboundedLine,
  ...[curve, linePos, pos, radius, options]: FilletArguments
): FilletResult {
  const kinds: GeoType[] = [GeoType.Line, GeoType.Ray, GeoType.XLine, GeoType.Arc, GeoType.Circle]
  if (!kinds.includes(curve.geoType)) return emptyFillet()
  return joinCurves(line, curve as FilletCurve, linePos, pos, radius, options, shapeToGeo)
}
