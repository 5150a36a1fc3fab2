import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { arcBetween, arcCircle, arcLength, arcMiddle, arcSweep } from '#geometry/arc/arcMath.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { add, along, distance, mul, pointTowards, side, sub } from '#geometry/base/vec.ts'
import { lineMeetsCircle } from '#geometry/intersect/carriers.ts'
import { direction } from '#geometry/line/lineMath.ts'
import type { TextRun } from '../../text/delta.ts'
import { arcThrough } from '../arcPieces.ts'
import { DimensionTypeEnum } from '../formatting.ts'
import { GeoArcDimension } from '../geoArc.ts'
import type { PointAngularAttrs } from '../record.ts'

/** Degrees from which the extension lines come from the centre. Those of shorter arcs are parallel. */
const WIDE = 90

/** Measures the length of an arc, or of the rest of its circle when the dimension is placed there. */
export class GeoArcLengthDimension extends GeoArcDimension<PointAngularAttrs> {
  override readonly type = DimensionTypeEnum.ArcLength

  getCenterPoint(): Point {
    return this.attrs.centerPoint
  }
  get lineEndPoints(): [Point, Point] {
    return [this.attrs.linePoint1, this.attrs.linePoint2]
  }
  getMeasurement(): number {
    return arcLength(this.originArc)
  }

  // ----- what is measured -----

  isLargeArc(): boolean {
    return this.originArc.isLargeArc
  }
  get originArc(): ArcRecord {
    return this.once('originArc', () => arcThrough(this.centerPoint, ...this.lineEndPoints, this.attrs.arcPoint))
  }
  private get originArcAngle(): number {
    return toDegree(arcSweep(this.originArc))
  }
  /** From the centre through the middle of the arc. */
  private get outward(): Point {
    return direction(this.centerPoint, arcMiddle(this.originArc))
  }

  // ----- the dimension line -----

  /** Whether it is the measured arc moved inwards, which would be too short if it kept the centre. */
  get offsetEnabled(): boolean {
    const { centerPoint: center, originArc } = this
    return this.originArcAngle < WIDE && distance(center, this.attrs.arcPoint) < originArc.radius
  }
  /** By which the measured arc runs through the arc point. */
  get offsetPoint(): Point {
    return this.once('offsetPoint', () => {
      const { arcPoint } = this.attrs
      const { centerPoint: center, originArc, outward } = this
      const hit = this.onCircle(arcPoint, originArc)
      if (this.isInSweep(hit, originArc)) return sub(arcPoint, hit)
      return mul(outward, distance(center, arcPoint) - originArc.radius)
    })
  }

  /** Where the way outwards from a point inside the circle of an arc leaves it. */
  private onCircle(point: Point, arc: ArcRecord): Point {
    const { outward } = this
    return along(point, outward, Math.max(0, ...lineMeetsCircle(point, outward, arcCircle(arc), DEFAULT_TOL)))
  }

  protected getDimArc(): ArcRecord {
    const { originArc } = this
    const [start, end] = this.dimLinePoints
    if (this.offsetEnabled) return { ...originArc, start, end }
    return arcBetween(this.centerPoint, start, end, originArc.isSweep)
  }

  protected override getDimLinePoints(): [Point, Point] {
    const feet = this.lineEndPoints
    if (this.originArcAngle >= WIDE) return super.getDimLinePoints()
    if (this.offsetEnabled) return [add(feet[0], this.offsetPoint), add(feet[1], this.offsetPoint)]
    const radius = distance(this.centerPoint, this.attrs.arcPoint)
    const [start, end] = feet.map((foot) => pointTowards(this.centerPoint, foot, radius))
    const circle = arcBetween(this.centerPoint, start, end, this.originArc.isSweep)
    return [this.onCircle(feet[0], circle), this.onCircle(feet[1], circle)]
  }

  // ----- the text -----

  override getMeasureTextDeltas(isAlternate = false): TextRun[] {
    const runs = super.getMeasureTextDeltas(isAlternate)
    const { enable, placement } = this.alternateUnitStyle()
    return isAlternate && runs.length && enable && placement === 'below' ? [{ insert: '\n' }, ...runs] : runs
  }
}

/** Also on its edges. */
export function isPointInTriangle([a, b, c]: readonly [Point, Point, Point], pos: Point): boolean {
  const sides = [side(a, b, pos), side(b, c, pos), side(c, a, pos)]
  return sides.every((s) => s >= 0) || sides.every((s) => s <= 0)
}
