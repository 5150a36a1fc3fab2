import { ObjectNameEnum } from '#common/objectTypes.ts'
import { ANGLE_TOL } from '#common/numbers/tolerance.ts'
import { toRadian } from '../base/angle.ts'
import { getBboxFromPoints } from '../base/bboxMath.ts'
import { type EntityDescription, type FilletArguments, type FilletResult, GeoType } from '../curve/curve.ts'
import { xlinePiece } from '../intersect/meet.ts'
import { GeoLine, lineEntity } from './line.ts'
import { joinUnbounded, rayEntity } from './ray.ts'
import { asSpans, type Mark, remains } from '../curve/remains.ts'
import type { Bbox, Point, RayRecord, SnapResult } from '../base/types.ts'
import { UnboundedLine } from './unboundedLine.ts'
import { along, cross, distance, dot, negate, samePoint, sub } from '../base/vec.ts'

/** A cut from which everything goes: "+" in the direction of the line, "-" against it. */
export type SidedPoint = Point & { type?: '+' | '-' }

const pair = ({ basePoint, unitDir }: RayRecord, d: number): [Point, Point] => [
  along(basePoint, unitDir, d),
  along(basePoint, unitDir, -d),
]

/** A construction line, endless both ways. */
export class GeoXLine extends UnboundedLine {
  override get geoType() {
    return GeoType.XLine
  }

  get piece() {
    return xlinePiece(this)
  }

  static endPoints(record: RayRecord): [Point, Point] {
    return pair(record, 10)
  }

  static gripPoints(record: RayRecord): [Point, Point] {
    return pair(record, 1000)
  }

  get endPoints(): [Point, Point] {
    return GeoXLine.endPoints(this)
  }

  get gripPoints(): [Point, Point] {
    return GeoXLine.gripPoints(this)
  }

  getBbox(): Bbox {
    return getBboxFromPoints(pair(this, 5))
  }

  /** By direction from the base point. */
  isPtOn(point: Point | null | undefined): boolean {
    if (!point) return false
    if (samePoint(point, this.basePoint)) return true
    const towards = sub(point, this.basePoint)
    return (
      Math.atan2(Math.abs(cross(this.unitDir, towards)), Math.abs(dot(this.unitDir, towards))) <= toRadian(ANGLE_TOL)
    )
  }

  /** It doesn't look for splines; they find it. */
  override splineIntersection(): Point[] {
    return []
  }

  getNearest(pt: Point): SnapResult {
    const snapPos = along(this.basePoint, this.unitDir, this.getParam(pt))
    return { snapPos, minDist: distance(snapPos, pt) }
  }

  /** To the right for a positive distance, other than a ray. */
  getOffsetCurves(d: number): GeoXLine {
    return new GeoXLine(this.getPos(-d), this.unitDir)
  }

  getOffsetPlusOrMinus(point: Point): boolean {
    return !this.isLeft(point)
  }

  /** The piece to cut away: two points for a stretch, one with its side for everything from there on. */
  getTrimTwoPoints(pos: Point, cuts: readonly Point[], quickMode = false): SidedPoint[] | undefined {
    if (cuts.some((cut) => samePoint(cut, pos))) return undefined
    if (!cuts.length) return quickMode ? undefined : []
    const picked = this.getParam(pos)
    let last: Point | undefined
    for (const cut of cuts.toSorted((a, b) => this.getParam(a) - this.getParam(b))) {
      if (this.getParam(cut) > picked) return last ? [last, cut] : [{ ...cut, type: '-' }]
      last = cut
    }
    return [{ ...last!, type: '+' }]
  }

  getTrimResult(pieces: readonly (SidedPoint | readonly SidedPoint[])[]): EntityDescription[] {
    const mark = (point: Point): Mark => ({ at: this.getParam(point), point })
    const removed = asSpans(pieces).map(([a, b]: SidedPoint[]): [Mark, Mark] =>
      b ? [mark(a), mark(b)] : a.type === '-' ? [BEHIND, mark(a)] : [mark(a), AHEAD],
    )
    return remains(BEHIND, AHEAD, removed).map(([from, to]) => {
      if (from !== BEHIND && to !== AHEAD) return lineEntity(from.point, to.point)
      if (from !== BEHIND) return rayEntity(from.point, this.unitDir)
      if (to !== AHEAD) return rayEntity(to.point, negate(this.unitDir))
      return { type: ObjectNameEnum.XLine, attrs: { unitDir: { ...this.unitDir }, basePoint: { ...this.basePoint } } }
    })
  }

  /** Leaves a ray from the corner on the picked side. */
  override getCurveChamferResult(...fillet: FilletArguments): FilletResult {
    return joinUnbounded(this, ...fillet)
  }

  /** The part inside the visible box. */
  xlineToLineByBbox(box?: Bbox | null): GeoLine | undefined {
    const points = box ? this.crossingsOf(box) : []
    return points.length === 2 ? new GeoLine(points[0], points[1]) : undefined
  }
}

/** The ends that the line never reaches. */
const BEHIND: Mark = { at: -Infinity, point: { x: -Infinity, y: -Infinity } }
const AHEAD: Mark = { at: Infinity, point: { x: Infinity, y: Infinity } }
