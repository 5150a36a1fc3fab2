/*
 * Puts simple curves behind one interface, so that code working on boundaries can ask for points,
 * parameters and parts without knowing the kind of curve. A compound curve first goes through
 * `simpleCurves`, and each piece then through `trackOf`, which picks the track. Parameters mean
 * something else on each: a ratio from 0 to 1 on a line, the angle turned in radians on round
 * curves, the curve's own parameter on a spline. Circles, ellipses and their arcs share one track
 * and leave the formulas to a shape object. Parameters of one track therefore mean nothing on
 * another.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { directionAngle, sweepBetween, TWO_PI } from '../base/angle.ts'
import { GeoArc } from '../arc/arc.ts'
import { arcBetween, arcCircle, arcSweep, reverseArc } from '../arc/arcMath.ts'
import { GeoBbox } from '../base/bbox.ts'
import { GeoCircle } from '../arc/circle.ts'
import { type GeoCurve, GeoType } from '../curve/curve.ts'
import { toPoint } from '../curve/curveUtil.ts'
import { GeoEllipse } from '../ellipse/ellipse.ts'
import { GeoEllipseArc } from '../ellipse/ellipseArc.ts'
import { arcAngles, arcEllipse, ellipseArcBetween } from '../ellipse/ellipseArcMath.ts'
import { eccentricAngle, ellipsePoint } from '../ellipse/ellipseMath.ts'
import { GeoLine } from '../line/line.ts'
import { footRatio } from '../line/lineMath.ts'
import { GeoPolyline } from '../polyline/polyline.ts'
import { GeoSpline } from '../spline/spline.ts'
import { partBetween } from '../spline/splineTrim.ts'
import type { CircleRecord, EllipseRecord, Point } from '../base/types.ts'
import { lerp, polar } from '../base/vec.ts'

/** What boundaries are made of once polylines and rectangles are taken apart. */
export type SimpleCurve = GeoLine | GeoArc | GeoCircle | GeoEllipse | GeoEllipseArc | GeoSpline

/**
 * The keys also decide what counts as simple, because `isSimple` looks a type up here. A new entry
 * needs a matching branch in `trackOf` and in `reversed`.
 */
const kinds = {
  [GeoType.Line]: ObjectNameEnum.Line,
  [GeoType.Arc]: ObjectNameEnum.Arc,
  [GeoType.Circle]: ObjectNameEnum.Circle,
  [GeoType.Ellipse]: ObjectNameEnum.Ellipse,
  [GeoType.EllipseArc]: ObjectNameEnum.EllipseArc,
  [GeoType.Spline]: ObjectNameEnum.Spline,
} as const
export type EdgeKind = (typeof kinds)[keyof typeof kinds]

export const isSimple = (geo: GeoCurve): geo is SimpleCurve => geo.geoType in kinds
/**
 * The cast holds for curves that have passed `isSimple`; for others the lookup would give
 * undefined.
 */
export const kindOf = (geo: SimpleCurve): EdgeKind => kinds[geo.geoType as keyof typeof kinds]

/** Whether the curve has no ends. */
export const isRing = (geo: SimpleCurve): boolean => geo instanceof GeoCircle || geo instanceof GeoEllipse

/** A curve that may bound a region, with the entity that it comes from. */
export interface CurveRecord<G extends GeoCurve = GeoCurve> {
  id: string
  geo: G
}

/** A curve in simple ones: polylines and rectangles in their segments. Lines without an end give none. */
export function simpleCurves(geo: GeoCurve): SimpleCurve[] {
  const pieces: GeoCurve[] = geo instanceof GeoPolyline || geo instanceof GeoBbox ? geo.toSegments() : [geo]
  // Kinds without an entry in `kinds` drop out silently, so the result may be empty.
  return pieces.filter(isSimple)
}

/** A curve as a way: its parameter grows from its start to its end. */
export interface Track {
  readonly from: number
  readonly to: number
  pointAt(t: number): Point
  /** Of a point on the curve or on its extension, where it lies outside the range. */
  paramOf(p: Point): number
  part(from: number, to: number): SimpleCurve
  /** The whole circle or ellipse that the curve belongs to. */
  ring?(): SimpleCurve
}

/**
 * The order of the tests matters: after the first four only the two kinds of arcs are left, which
 * have `start`, `end` and `isSweep`.
 */
export function trackOf(geo: SimpleCurve): Track {
  if (geo instanceof GeoLine) return new LineTrack(geo.p1, geo.p2)
  if (geo instanceof GeoSpline) return new SplineTrack(geo)
  if (geo instanceof GeoCircle) return new RoundTrack(new CircleShape(geo), 0, TWO_PI, false)
  if (geo instanceof GeoEllipse) return new RoundTrack(new EllipseShape(geo), 0, TWO_PI, false)
  const { start, end, isSweep } = geo
  if (geo instanceof GeoArc) {
    const shape = new CircleShape(arcCircle(geo))
    // The track starts at the angle of the arc's start and is as long as its sweep. The exact ends
    // go along, since points computed from angles would be off by rounding.
    return new RoundTrack(shape, shape.angleOf(start), arcSweep(geo), isSweep, [start, end])
  }
  const ellipse = arcEllipse(geo)
  const [from, to] = arcAngles(geo, ellipse)
  // A clockwise arc may have its second angle below the first. The length is taken without its
  // sign, as `isSweep` already carries the direction.
  return new RoundTrack(new EllipseShape(ellipse), from, Math.abs(to - from), isSweep, [start, end])
}

class LineTrack implements Track {
  readonly from = 0
  readonly to = 1

  constructor(
    private readonly start: Point,
    private readonly end: Point,
  ) {}

  pointAt(t: number): Point {
    // At 1 the given end itself is returned, so that no rounding of the interpolation parts it
    // from a neighbour that shares the point.
    return t === 1 ? this.end : lerp(this.start, this.end, t)
  }
  paramOf(p: Point): number {
    return footRatio(this.start, this.end, p)
  }
  part(from: number, to: number): SimpleCurve {
    return new GeoLine(this.pointAt(from), this.pointAt(to))
  }
}

class SplineTrack implements Track {
  readonly from: number
  readonly to: number

  constructor(private readonly spline: GeoSpline) {
    this.from = spline.nurbsCurve.start
    this.to = spline.nurbsCurve.end
  }

  pointAt(u: number): Point {
    return toPoint(this.spline.nurbsCurve.pointAt(u))
  }
  paramOf({ x, y }: Point): number {
    return this.spline.nurbsCurve.closestParam([x, y])
  }
  part(from: number, to: number): SimpleCurve {
    // The full range gives back the very same spline object, not a copy, and so keeps what a
    // rebuild from control points would lose, such as its type.
    if (from === this.from && to === this.to) return this.spline
    const { controlPoints, degree, knots, weights } = partBetween(this.spline.nurbsCurve, from, to, false)
    return new GeoSpline('controlPoint', controlPoints.map(toPoint), degree, knots, weights)
  }
}

/** A circle or an ellipse by the angle that it is drawn with. */
interface RoundShape {
  ring(): SimpleCurve
  angleOf(p: Point): number
  pointAt(angle: number): Point
  /**
   * The two points alone leave two possible arcs; `clockwise` chooses between them.
   */
  between(start: Point, end: Point, clockwise: boolean): SimpleCurve
}

class CircleShape implements RoundShape {
  private readonly center: Point

  constructor(private readonly circle: CircleRecord) {
    this.center = { x: circle.cx, y: circle.cy }
  }

  ring(): SimpleCurve {
    return new GeoCircle(this.circle.cx, this.circle.cy, this.circle.radius)
  }
  angleOf(p: Point): number {
    return directionAngle(this.center, p)
  }
  pointAt(angle: number): Point {
    return polar(this.center, this.circle.radius, angle)
  }
  between(start: Point, end: Point, clockwise: boolean): SimpleCurve {
    return GeoArc.toGeo(arcBetween(this.center, start, end, clockwise))
  }
}

class EllipseShape implements RoundShape {
  constructor(private readonly ellipse: EllipseRecord) {}

  ring(): SimpleCurve {
    const { cx, cy, rx, ry, angle } = this.ellipse
    return new GeoEllipse(cx, cy, rx, ry, angle)
  }
  angleOf(p: Point): number {
    return eccentricAngle(this.ellipse, p)
  }
  pointAt(u: number): Point {
    return ellipsePoint(this.ellipse, u)
  }
  between(from: Point, to: Point, clockwise: boolean): SimpleCurve {
    const { start, end, rx, ry, isLargeArc, angle } = ellipseArcBetween(this.ellipse, from, to, clockwise)
    return new GeoEllipseArc(start, end, rx, ry, isLargeArc, clockwise, angle)
  }
}

/** Along a circle or an ellipse by the angle turned. */
class RoundTrack implements Track {
  readonly from = 0

  constructor(
    private readonly shape: RoundShape,
    private readonly start: number,
    readonly to: number,
    private readonly clockwise: boolean,
    private readonly ends?: [Point, Point],
  ) {}

  pointAt(t: number): Point {
    // Compares exactly, so only the range's own limits yield the stored ends. A parameter a
    // rounding error away is computed from the angle.
    if (this.ends && (t === 0 || t === this.to)) return this.ends[t === 0 ? 0 : 1]
    return this.shape.pointAt(this.start + (this.clockwise ? -t : t))
  }
  /**
   * The part of the circle outside an arc is halved between its two ends. For a quarter arc `to`
   * is π/2 and the limit 5π/4: a point at 3π/2 becomes -π/2, just before the start, while one at π
   * stays π, beyond the end.
   */
  paramOf(p: Point): number {
    const t = sweepBetween(this.start, this.shape.angleOf(p), this.clockwise)
    // Nearer to the start from behind than to the end from ahead.
    return t > (this.to + TWO_PI) / 2 ? t - TWO_PI : t
  }
  part(from: number, to: number): SimpleCurve {
    // Passing on the direction keeps the part running the same way as the whole, provided that
    // `from` lies before `to`.
    return this.shape.between(this.pointAt(from), this.pointAt(to), this.clockwise)
  }
  ring(): SimpleCurve {
    return this.shape.ring()
  }
}

/**
 * Halfway by parameter, which on a spline need not be halfway by length. On a full circle it is
 * the point at the angle π.
 */
export function middleOf(geo: SimpleCurve): Point {
  const track = trackOf(geo)
  return track.pointAt((track.from + track.to) / 2)
}

/** The same curve run backwards. */
export function reversed(geo: SimpleCurve): SimpleCurve {
  if (geo instanceof GeoLine) return new GeoLine(geo.p2, geo.p1)
  if (geo instanceof GeoArc) return GeoArc.toGeo(reverseArc(geo))
  if (geo instanceof GeoEllipseArc) {
    const { start, end, rx, ry, isLargeArc, isSweep, angle } = geo
    return new GeoEllipseArc(end, start, rx, ry, isLargeArc, !isSweep, angle)
  }
  // Circles and ellipses have no ends to swap and come back as the same object.
  if (!(geo instanceof GeoSpline)) return geo
  const { controlPoints, degree, knots, weights, start, end } = geo.nurbsCurve
  // Mirroring about the middle of the range makes the knots fall, and reversing makes them rise
  // again. Over 0 to 5, inner knots 1 and 2 become 4 and 3, then 3 and 4.
  const mirrored = knots.map((u) => start + end - u).reverse()
  // Each weight belongs to the control point at its place, so both lists turn together. The
  // weights are copied first because `reverse` works in place and would alter the source curve.
  return new GeoSpline('controlPoint', controlPoints.map(toPoint).reverse(), degree, mirrored, [...weights].reverse())
}
