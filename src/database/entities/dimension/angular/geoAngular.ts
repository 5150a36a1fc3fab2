import { arcBetween, arcSweep } from '#geometry/arc/arcMath.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, sub } from '#geometry/base/vec.ts'
import { direction, distanceToSegment, linesCrossing } from '#geometry/line/lineMath.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { arcThrough } from '../arcPieces.ts'
import { DimensionTypeEnum } from '../formatting.ts'
import { GeoArcDimension } from '../geoArc.ts'
import type { ExtensionLine } from '../geoTwoPoint.ts'
import type { AngularAttrs, ArcDimensionAttrs, PointAngularAttrs } from '../record.ts'

/** Points this near to a measured line are on it. */
const ON_LINE = 1e-4

abstract class GeoAngle<A extends ArcDimensionAttrs> extends GeoArcDimension<A> {
  override readonly type = DimensionTypeEnum.Angular

  /** Degrees. */
  getMeasurement(): number {
    return toDegree(arcSweep(this.dimArc))
  }
}

type Line = readonly [start: Point, end: Point]

/** Measures one of the four angles between two lines: that in which the arc point lies. */
export class GeoAngularDimension extends GeoAngle<AngularAttrs> {
  private get lines(): [Line, Line] {
    const { lineStart1, lineEnd1, lineStart2, lineEnd2 } = this.attrs
    return [
      [lineStart1, lineEnd1],
      [lineStart2, lineEnd2],
    ]
  }

  getCenterPoint(): Point {
    const [first, second] = this.lines
    const crossing = linesCrossing(...first, ...second)
    if (crossing) return crossing
    const { minX, minY, maxX, maxY } = getBboxFromPoints([...first, ...second])
    return { x: (minX + maxX) / 2, y: (minY + maxY) / 2 }
  }

  /** Of each line the end that is farther from the vertex. */
  getLineEndPoints(): [Point, Point] {
    const { centerPoint } = this
    const [first, second] = this.lines.map(([start, end]) =>
      distance(centerPoint, end) - distance(centerPoint, start) >= DEFAULT_TOL ? end : start,
    )
    return [first, second]
  }
  get lineEndPoints(): [Point, Point] {
    return this.getLineEndPoints()
  }

  /** On the lines, or beyond the vertex when the arc lies there. */
  protected override getDimLinePoints(): [Point, Point] {
    const { centerPoint } = this
    const towards = sub(this.attrs.arcPoint, centerPoint)
    const [u, v] = this.lineEndPoints.map((end) => direction(centerPoint, end))
    const turn = cross(u, v)
    const radius = Math.hypot(towards.x, towards.y)
    if (Math.abs(turn) < DEFAULT_TOL) return super.getDimLinePoints()
    const [onU, onV] = [cross(towards, v) / turn, cross(u, towards) / turn]
    return [along(centerPoint, u, onU < 0 ? -radius : radius), along(centerPoint, v, onV < 0 ? -radius : radius)]
  }
  protected getDimArc(): ArcRecord {
    const { centerPoint } = this
    const [start, end] = this.dimLinePoints
    return arcBetween(centerPoint, start, end, cross(sub(start, centerPoint), sub(end, centerPoint)) < 0)
  }

  /** From the nearer end of the line; from the vertex where the line lies on its other side. */
  override getExtendLinePoints(): ExtensionLine[] {
    const { centerPoint } = this
    return this.lines.map(([start, end], i) => {
      const onArc = this.dimLinePoints[i]
      const near = distance(end, onArc) < distance(start, onArc) ? end : start
      const isBehind = dot(sub(near, centerPoint), sub(onArc, centerPoint)) < 0
      return { start: isBehind ? centerPoint : near, end: onArc }
    })
  }
  override isHideExtendLine(index: number, start: Point, end: Point): boolean {
    const [a, b] = this.lines[index ? 1 : 0]
    return super.isHideExtendLine(index, start, end) || [start, end].every((p) => distanceToSegment(a, b, p) < ON_LINE)
  }
}

/** Measures the angle at a vertex, also one of more than half a turn. */
export class GeoPointAngularDimension extends GeoAngle<PointAngularAttrs> {
  getCenterPoint(): Point {
    return this.attrs.centerPoint
  }
  get lineEndPoints(): [Point, Point] {
    return [this.attrs.linePoint1, this.attrs.linePoint2]
  }
  protected getDimArc(): ArcRecord {
    return arcThrough(this.centerPoint, ...this.dimLinePoints, this.attrs.arcPoint)
  }
}
