/*
 * Works out points, tangents, parameters and ends on 3D curves. Subclasses supply at(),
 * parameterOf() and, where 0 to 1 doesn't suit, domain(); the base class builds startEnd(),
 * curveCenter() and the end tangents on these, so at() and parameterOf() have to stay inverse to
 * one another. Conics reduce the work to two coordinates along their axes, splines hand it to a
 * NURBS curve, and derived curves pass it on to the curve they are made from. Angles are in
 * radians.
 */
import { Vector3 } from 'three'
import { NurbsCurve } from '#common/nurbs/curve.ts'
import { pointObjToPointArray } from '#common/nurbs/data.ts'
import { axesOf } from '../space/planes.ts'
import { buildNurbsSpline3D } from '../space/splines.ts'
import { between, buildVector3, type Coords, isPointCoin } from '../space/vectors.ts'
import { type Family, kind, Model, READER, REFERENCE_READER } from './record.ts'

export interface Ends {
  start: Vector3
  end: Vector3
}

export interface CurvePlace {
  point: Vector3
  /** Derivative by the parameter. */
  tangent: Vector3
}

const TURN = 2 * Math.PI
const ORIGIN: Readonly<Coords> = Object.freeze({ x: 0, y: 0, z: 0 })
const UP: Readonly<Coords> = Object.freeze({ x: 0, y: 0, z: 1 })

/** Curves in the parameters of a surface are only kept, nothing is asked of them. */
export class TopoCurve2d extends Model {
  override get family(): Family {
    return 'curve2d'
  }
}

export class TopoCurve3d extends kind(Model, 'curve3d', {
  loc: READER<Coords>('loc', ORIGIN),
  vDir: READER<Coords>('vDir'),
  vxDir: READER<Coords | undefined>('vxDir'),
  vyDir: READER<Coords | undefined>('vyDir'),
}) {
  override get family(): Family {
    return 'curve3d'
  }

  location(): Coords {
    return this.loc()
  }

  /** A curve whose basis is missing stays at its location. */
  at(_parameter: number): CurvePlace {
    return { point: buildVector3(this.loc()), tangent: new Vector3() }
  }

  /** The parameter of a point that lies on the curve. */
  parameterOf(_point: Coords): number {
    return this.domain()[0]
  }

  /** Where the curve begins and ends when nobody says which part of it is meant. */
  domain(): [start: number, end: number] {
    return [0, 1]
  }

  getBasicCurve(): TopoCurve3d {
    return this
  }

  /** The ends of a stretch of the curve; nothing when it is closed. */
  startEnd(start = this.domain()[0], end = this.domain()[1]): Ends | undefined {
    // A full circle from 0 to 2π meets itself and yields nothing, while its half from 0 to π
    // yields two ends a diameter apart.
    const ends = { start: this.at(start).point, end: this.at(end).point }
    return isPointCoin(ends.start, ends.end, 1e-6) ? undefined : ends
  }

  /** The point that stands for a stretch of the curve. */
  curveCenter(start = this.domain()[0], end = this.domain()[1]): Vector3 {
    return this.at((start + end) / 2).point
  }

  getStartTangent(parameter = this.domain()[0]): Vector3 {
    return this.at(parameter).tangent
  }

  getEndTangent(parameter = this.domain()[1]): Vector3 {
    return this.at(parameter).tangent
  }
}

export class Line3d extends kind(TopoCurve3d, 'line3d', {}) {
  override at(parameter: number): CurvePlace {
    const tangent = buildVector3(this.vDir())
    return { point: buildVector3(this.loc()).addScaledVector(tangent, parameter), tangent }
  }

  override parameterOf(point: Coords): number {
    const direction = buildVector3(this.vDir())
    // vDir needn't have length 1, and dividing by its squared length undoes its scale. From the
    // origin with vDir (2, 0, 0), the point (6, 0, 0) gives 12 / 4 = 3, which at() turns back into
    // 6.
    return between(this.loc(), point).dot(direction) / direction.lengthSq()
  }
}

/** Curves that are measured along two axes from a centre or an apex. */
abstract class Conic extends TopoCurve3d {
  /** Coordinates along the two axes, and their derivatives. */
  protected abstract flat(parameter: number): [x: number, y: number, dx: number, dy: number]

  protected axes(): [x: Vector3, y: Vector3] {
    // A missing vDir counts as the z axis. Because at() scales the first vector in place, an
    // override must return vectors that nobody else holds.
    const [x, y] = axesOf({ vDir: this.vDir() ?? UP, vxDir: this.vxDir(), vyDir: this.vyDir() })
    return [x, y]
  }

  /** A point's coordinates along the axes. */
  protected measure(point: Coords): [x: number, y: number] {
    const offset = between(this.loc(), point)
    const [x, y] = this.axes()
    return [offset.dot(x), offset.dot(y)]
  }

  center(): Vector3 {
    return buildVector3(this.loc())
  }

  override at(parameter: number): CurvePlace {
    const [x, y] = this.axes()
    const [px, py, dx, dy] = this.flat(parameter)
    // The point has to be worked out before the tangent, since multiplyScalar() changes x itself.
    return {
      point: this.center().addScaledVector(x, px).addScaledVector(y, py),
      tangent: x.multiplyScalar(dx).addScaledVector(y, dy),
    }
  }

  /**
   * The stretch plays no part: an arc is represented by its centre too, which needn't lie on the
   * curve.
   */
  override curveCenter(): Vector3 {
    return this.center()
  }
}

type Flat = [x: number, y: number, dx: number, dy: number]

export class Circle3d extends kind(Conic, 'circle3d', {
  radius: READER<number>('radius', 0),
}) {
  protected flat(angle: number): Flat {
    const [cos, sin] = [this.radius() * Math.cos(angle), this.radius() * Math.sin(angle)]
    return [cos, sin, -sin, cos]
  }

  override parameterOf(point: Coords): number {
    const [x, y] = this.measure(point)
    // atan2 answers between -π and π although the domain runs from 0 to 2π, so a point at three
    // quarters of the turn comes back as -π/2.
    return Math.atan2(y, x)
  }

  override domain(): [number, number] {
    return [0, TURN]
  }
}

export class Ellipse3d extends kind(Conic, 'ellipse3d', {
  rx: READER<number>('rx', 0),
  ry: READER<number>('ry', 0),
}) {
  /** The longer axis comes first: angles are measured from it. */
  protected override axes(): [Vector3, Vector3] {
    const [x, y] = super.axes()
    // This order has to match radii(), which puts the larger radius first. With equal radii the
    // second axis leads.
    return this.rx() > this.ry() ? [x, y] : [y, x]
  }

  private radii(): [major: number, minor: number] {
    return [Math.max(this.rx(), this.ry()), Math.min(this.rx(), this.ry())]
  }

  protected flat(angle: number): Flat {
    const [major, minor] = this.radii()
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
    return [major * cos, minor * sin, -major * sin, minor * cos]
  }

  override parameterOf(point: Coords): number {
    const [major, minor] = this.radii()
    const [x, y] = this.measure(point)
    // Weighting each coordinate by the other radius turns the ellipse back into a circle. With
    // radii 2 and 1, the angle π/4 gives about (1.414, 0.707); both arguments become 1.414, hence
    // π/4 again.
    return Math.atan2(y * major, x * minor)
  }

  override domain(): [number, number] {
    return [0, TURN]
  }
}

export class Hyperbola3d extends kind(Conic, 'hyperbola3d', {
  majorRadius: READER<number>('majorRadius', 0),
  minorRadius: READER<number>('minorRadius', 0),
}) {
  protected flat(t: number): Flat {
    const [a, b] = [this.majorRadius(), this.minorRadius()]
    return [a * Math.cosh(t), b * Math.sinh(t), a * Math.sinh(t), b * Math.cosh(t)]
  }

  override parameterOf(point: Coords): number {
    return Math.asinh(this.measure(point)[1] / this.minorRadius())
  }

  /**
   * An untrimmed hyperbola runs on without end, so it names no ends even for a given stretch. A
   * trimmed one can have them, because TrimmedCurve3d inherits the base method.
   */
  override startEnd(): undefined {}
}

export class Parabola3d extends kind(Conic, 'parabola3d', {
  focal: READER<number>('focal', 0),
}) {
  protected flat(t: number): Flat {
    const reach = 4 * this.focal()
    // The parameter is the coordinate along the second axis: with focal 1, t = 2 gives the point
    // (1, 2) and the derivative (1, 1).
    return [t ** 2 / reach, t, (2 * t) / reach, 1]
  }

  override parameterOf(point: Coords): number {
    return this.measure(point)[1]
  }

  override startEnd(): undefined {}
}

abstract class SplineCurve3d extends kind(TopoCurve3d, 'spline3d', {
  poles: READER<Coords[]>('poles', []),
  weights: READER<number[]>('weights', []),
  degree: READER<number>('degree'),
}) {
  /** The curve that is evaluated; kept once it is made. */
  curve?: NurbsCurve

  protected abstract nurbs(): NurbsCurve

  override at(parameter: number): CurvePlace {
    const nurbs = this.nurbs()
    const { first } = nurbs.derivativesAt(parameter)
    return { point: new Vector3(...nurbs.pointAt(parameter)), tangent: new Vector3(...first) }
  }

  override parameterOf({ x, y, z }: Coords): number {
    return this.nurbs().closestParam([x, y, z])
  }

  override domain(): [number, number] {
    const { start, end } = this.nurbs()
    return [start, end]
  }

  /** The curve's points at its knots; a closed curve has the one where it closes only once. */
  getKnotsPoints(): Vector3[] {
    const nurbs = this.nurbs()
    // The Set drops repeated knots, so 0, 0, 1, 2, 2 yields three points; if the curve closes, the
    // first goes and two remain.
    const points = [...new Set(nurbs.knots)].map((knot) => new Vector3(...nurbs.pointAt(knot)))
    return isPointCoin(points[0], points[points.length - 1]) ? points.slice(1) : points
  }
}

export class BSplineCurve3d extends kind(SplineCurve3d, 'bSplineCurve3d', {
  knots: READER<number[]>('knots', []),
  mults: READER<number[]>('mults', []),
}) {
  protected nurbs(): NurbsCurve {
    return buildNurbsSpline3D(this)
  }
}

export class BezierCurve3d extends kind(SplineCurve3d, 'bezierCurve3d', {}) {
  protected nurbs(): NurbsCurve {
    // Poles or weights that change later don't reach a curve already made.
    if (!this.curve) {
      const controlPoints = pointObjToPointArray(this.poles())
      // The degree follows from the number of poles, not from the degree attribute. Four poles
      // give degree 3 and the knots 0, 0, 0, 0, 1, 1, 1, 1, which make the curve begin and end at
      // its outer poles.
      const degree = controlPoints.length - 1
      const knots = [0, 1].flatMap((knot) => Array<number>(degree + 1).fill(knot))
      this.curve = new NurbsCurve({ degree, knots, controlPoints, weights: this.weights() })
    }
    return this.curve
  }
}

/** Curves that are made from another one. */
abstract class DerivedCurve3d extends kind(TopoCurve3d, 'derivedCurve3d', {
  basisCurve: REFERENCE_READER<TopoCurve3d>('basisCurve'),
}) {
  override getBasicCurve(): TopoCurve3d {
    // Goes down through several derivations to a curve that has no basis of its own; where the
    // basis is missing, the derived curve itself is the answer.
    return this.basisCurve()?.getBasicCurve() ?? this
  }

  override at(parameter: number): CurvePlace {
    return this.basisCurve()?.at(parameter) ?? super.at(parameter)
  }

  override parameterOf(point: Coords): number {
    return this.basisCurve()?.parameterOf(point) ?? super.parameterOf(point)
  }

  override domain(): [number, number] {
    return this.basisCurve()?.domain() ?? super.domain()
  }
}

export class TrimmedCurve3d extends kind(DerivedCurve3d, 'trimmedCurve3d', {}) {
  override domain(): [number, number] {
    const [start, end] = super.domain()
    return [this.getAttrsValue('min', start), this.getAttrsValue('max', end)]
  }

  override curveCenter(start = this.domain()[0], end = this.domain()[1]): Vector3 {
    // Asking the basis lets an arc cut from a circle be represented by the circle's centre. A line
    // trimmed to 2 and 6 gives its point at 4.
    return this.basisCurve()?.curveCenter(start, end) ?? super.curveCenter(start, end)
  }
}

/** Runs beside its basis, at a distance that is measured across `vDir`. */
export class OffsetCurve3d extends kind(DerivedCurve3d, 'offsetCurve3d', {
  distance: READER<number>('distance', 0),
}) {
  override at(parameter: number): CurvePlace {
    const { point, tangent } = super.at(parameter)
    // cross() writes into its vector, so a clone keeps the returned tangent intact. A tangent
    // along x with vDir along z moves the point towards negative y. Where the tangent has no
    // length, normalize() leaves a zero vector and the point stays.
    const aside = tangent.clone().cross(buildVector3(this.vDir() ?? UP))
    return { point: point.addScaledVector(aside.normalize(), this.distance()), tangent }
  }
}
