import { Vector3 } from 'three'
import { Ax3 } from '../math/ax3.ts'
import { Trsf } from '../math/trsf.ts'
import { axesOf } from '../space/planes.ts'
import { between, buildVector3, type Coords, midpoint } from '../space/vectors.ts'
import { Circle3d, type TopoCurve3d } from './curves.ts'
import { type Family, kind, Model, READER, REFERENCE_READER } from './record.ts'
import type { TEdge } from './shapes.ts'

const ORIGIN: Readonly<Coords> = Object.freeze({ x: 0, y: 0, z: 0 })
const UP: Readonly<Coords> = Object.freeze({ x: 0, y: 0, z: 1 })

/** A derivative of an order beyond those that a surface has. */
const NOTHING = () => new Vector3()

type Edges = readonly TEdge[]

/** Surfaces have a place and three axes, and know where a point on them looks. */
export class TopoCurvedSurface extends kind(Model, 'surface', {
  loc: READER<Coords>('loc', ORIGIN),
  vDir: READER<Coords>('vDir', UP),
  vxDir: READER<Coords | undefined>('vxDir'),
  vyDir: READER<Coords | undefined>('vyDir'),
}) {
  override get family(): Family {
    return 'surface'
  }

  location(): Vector3 {
    return buildVector3(this.loc())
  }

  /** The axis or normal. Reversed, it and the x direction turn round, so that the frame stays right-handed. */
  direction(reversed = false): Vector3 {
    return buildVector3(this.vDir())
      .normalize()
      .multiplyScalar(reversed ? -1 : 1)
  }

  xDirection(reversed = false): Vector3 {
    return this.yDirection(reversed).cross(this.direction(reversed)).normalize()
  }

  yDirection(_reversed = false): Vector3 {
    return axesOf({ vDir: this.vDir(), vxDir: this.vxDir(), vyDir: this.vyDir() })[1]
  }

  /** The middle of a face that these edges bound, if the surface has one. */
  getCenter(_edges: Edges): Coords | undefined {
    return undefined
  }

  /** The side to which the surface looks at one of its points; nothing when it has no formula for that. */
  normalAt(_point: Coords): Vector3 | undefined {
    return undefined
  }

  /** Whether it is flat, or a part of something flat. */
  isFlat(): boolean {
    return false
  }
}

export class Plane extends kind(TopoCurvedSurface, 'plane', {}) {
  override normalAt(): Vector3 {
    return this.direction()
  }

  override isFlat(): boolean {
    return true
  }

  d1(u: number, v: number, point: Coords, d1u: Coords, d1v: Coords): void {
    const [x, y] = [this.xDirection(), this.yDirection()]
    write(point, this.location().addScaledVector(x, u).addScaledVector(y, v))
    write(d1u, x)
    write(d1v, y)
  }

  dN(nu: number, nv: number): Vector3 {
    if (nu < 0 || nv < 0 || nu + nv < 1) console.error('Nu < 0 || Nv < 0 || Nu + Nv < 1')
    if (nu === 1 && nv === 0) return this.xDirection()
    return nu === 0 && nv === 1 ? this.yDirection() : NOTHING()
  }

  /** A point's coordinates within the plane. */
  planeParameters(point: Coords): { x: number; y: number } {
    const within = new Trsf()
    within.setTransformation(new Ax3(this.loc(), this.vDir(), this.xDirection(), this.yDirection()))
    const { x, y } = within.transforms(point.x, point.y, point.z)
    return { x, y }
  }

  /** The normal on the outer side of a face whose outline runs along these edges, seen with the face on the left. */
  getOutNormal(edges: Edges, orients: readonly string[]): Vector3 {
    const outline = edges.flatMap((edge, i) => {
      const points = edge.points()
      return orients[i] === '-' ? points.toReversed() : points
    })
    const area = new Vector3()
    for (const [i, point] of outline.entries()) {
      area.add(between(outline[0], point).cross(between(outline[0], outline[(i + 1) % outline.length])))
    }
    return area.normalize()
  }

  getPosNormal(position: Coords, edges: Edges, orients: readonly string[]): Vector3 {
    const { x, y } = this.planeParameters(position)
    const [point, d1u, d1v] = [new Vector3(), new Vector3(), new Vector3()]
    this.d1(x, y, point, d1u, d1v)
    const normal = d1v.cross(d1u).normalize()
    return normal.dot(this.getOutNormal(edges, orients)) < 0 ? normal.negate() : normal
  }
}

const write = (target: Coords, { x, y, z }: Coords) => Object.assign(target, { x, y, z })

const circlesOf = (edges: Edges) =>
  edges.flatMap((edge) => {
    const curve = edge.get3DEdge()?.curve3d.getBasicCurve()
    return curve instanceof Circle3d ? [{ edge, curve }] : []
  })

/** Cylinders, cones and whatever else is round about its axis. */
abstract class RoundSurface extends TopoCurvedSurface {
  /** How the normal at a point stands, away from the axis and along it; `radius` and `height` are the point's own. */
  protected abstract slope(radius: number, height: number): [out: number, up: number]

  override normalAt(point: Coords): Vector3 {
    const offset = between(this.loc(), point)
    const axis = this.direction()
    const height = offset.dot(axis)
    const out = offset.addScaledVector(axis, -height)
    const radius = out.length()
    const [away, up] = this.slope(radius, height)
    return out.normalize().multiplyScalar(away).addScaledVector(axis, up).normalize()
  }
}

export class CylindricalSurface extends kind(RoundSurface, 'cylindricalSurface', {
  radius: READER<number>('radius', 0),
}) {
  protected slope(): [number, number] {
    return [1, 0]
  }

  /** Halfway between the two circles that lie farthest apart. */
  override getCenter(edges: Edges): Coords {
    const centers = circlesOf(edges).map(({ curve }) => curve.center())
    let best: { span: number; middle: Coords } | undefined
    for (const [i, a] of centers.entries()) {
      for (const b of centers.slice(i + 1)) {
        const span = a.distanceTo(b)
        if (!best || span >= best.span) best = { span, middle: midpoint(a, b) }
      }
    }
    return best?.middle ?? this.location()
  }

  /** The derivative of any order: around, `nu` times, and along the axis, `nv` times. */
  dN(u: number, _v: number, nu: number, nv: number): Vector3 {
    if (nu + nv < 1 || nu < 0 || nv < 0) console.error('Nu + Nv < 1 || Nu < 0 || Nv <0')
    if (nv === 1 && nu === 0) return this.direction()
    if (nv !== 0) return NOTHING()
    // Each derivative of a circle is the one before, a quarter turn on.
    const angle = u + (nu % 4) * (Math.PI / 2)
    return this.xDirection()
      .multiplyScalar(this.radius() * Math.cos(angle))
      .addScaledVector(this.yDirection(), this.radius() * Math.sin(angle))
  }

  d0(u: number, v: number, point: Coords): void {
    write(point, this.dN(u, v, 4, 0).addScaledVector(this.direction(), v).add(this.location()))
  }

  d1(u: number, v: number, point: Coords, d1u: Coords, d1v: Coords): void {
    this.d0(u, v, point)
    write(d1u, this.dN(u, v, 1, 0))
    write(d1v, this.direction())
  }

  d2(u: number, v: number, point: Coords, d1u: Coords, d1v: Coords, d2u: Coords, d2v: Coords, d2uv: Coords): void {
    this.d1(u, v, point, d1u, d1v)
    write(d2u, this.dN(u, v, 2, 0))
    for (const none of [d2v, d2uv]) write(none, ORIGIN)
  }

  d3(
    u: number,
    v: number,
    point: Coords,
    d1u: Coords,
    d1v: Coords,
    d2u: Coords,
    d2v: Coords,
    d2uv: Coords,
    d3u: Coords,
    d3v: Coords,
    d3uv: Coords,
    d3uvv: Coords,
  ): void {
    this.d2(u, v, point, d1u, d1v, d2u, d2v, d2uv)
    write(d3u, this.dN(u, v, 3, 0))
    for (const none of [d3v, d3uv, d3uvv]) write(none, ORIGIN)
  }
}

/** Widens along its axis; `radius` is that at its location. */
export class ConicalSurface extends kind(RoundSurface, 'conicalSurface', {
  radius: READER<number>('radius', 0),
  semiAngle: READER<number>('semiAngle', 0),
}) {
  protected slope(): [number, number] {
    return [Math.cos(this.semiAngle()), -Math.sin(this.semiAngle())]
  }

  private apexOf(circle: Circle3d): Vector3 {
    const height = circle.radius() === 0 ? 0 : circle.radius() / Math.tan(this.semiAngle())
    return circle.center().addScaledVector(this.direction(), -height)
  }

  /** The rims that bound a face of the cone: one, when it ends in its tip. */
  private rims(edges: Edges): Circle3d[] {
    const [first, second] = circlesOf(edges)
    if (!first) return []
    return second && second.edge.id !== first.edge.id ? [first.curve, second.curve] : [first.curve]
  }

  override getCenter(edges: Edges): Coords {
    const [first, second] = this.rims(edges)
    if (!first) {
      console.warn('锥面的轮廓是spline')
      return this.location()
    }
    return midpoint(second ? second.center() : this.apexOf(first), first.center())
  }

  getTopPt(edges: Edges): Vector3 | undefined {
    const [first, second] = this.rims(edges)
    return second ? first.center() : first && this.apexOf(first)
  }

  getBottomRadius(edges: Edges): number {
    const circles = circlesOf(edges)
    return circles.length > 1 ? Math.max(...circles.map(({ curve }) => curve.radius())) : this.radius()
  }
}

export class SphericalSurface extends kind(RoundSurface, 'sphericalSurface', {
  radius: READER<number>('radius', 0),
}) {
  protected slope(radius: number, height: number): [number, number] {
    return [radius, height]
  }

  override getCenter(): Coords {
    return this.location()
  }
}

export class ToroidalSurface extends kind(RoundSurface, 'toroidalSurface', {
  majorRadius: READER<number>('majorRadius', 0),
  minorRadius: READER<number>('minorRadius', 0),
}) {
  protected slope(radius: number, height: number): [number, number] {
    return [radius - this.majorRadius(), height]
  }

  override getCenter(): Coords {
    return this.location()
  }
}

/** A curve that is turned about an axis. */
export class RevolutionSurface extends kind(TopoCurvedSurface, 'revolutionSurface', {
  vDir: READER<Coords>('direction', UP),
  smooth: READER<boolean>('smooth'),
  basisCurve: REFERENCE_READER<TopoCurve3d>('basisCurve'),
}) {
  override xDirection(reversed = false): Vector3 {
    const axis = this.direction(reversed)
    const seed = Math.abs(axis.z) > 0.9999 ? new Vector3(1, 0, 0) : new Vector3(0, 0, 1)
    return seed.addScaledVector(axis, -seed.dot(axis)).normalize()
  }

  override yDirection(reversed = false): Vector3 {
    return this.direction(reversed).cross(this.xDirection(reversed)).normalize()
  }
}

/** A curve that is moved along a direction. */
export class LinearExtrusionSurface extends kind(TopoCurvedSurface, 'linearExtrusionSurface', {
  basisCurve: REFERENCE_READER<TopoCurve3d>('basisCurve'),
}) {}

/** Surfaces over a grid of poles lie where their poles are and have the axes of the model. */
abstract class PoleSurface extends kind(TopoCurvedSurface, 'poleSurface', {
  vDir: (): Coords => UP,
  vxDir: (): Coords => ({ x: 1, y: 0, z: 0 }),
  vyDir: (): Coords => ({ x: 0, y: 1, z: 0 }),
  uRational: READER<boolean>('uRational'),
  vRational: READER<boolean>('vRational'),
  uDegree: READER<number>('uDegree'),
  vDegree: READER<number>('vDegree'),
  poles: READER<Coords[][]>('poles', []),
  weights: READER<number[][]>('weights', []),
}) {
  override location(): Vector3 {
    return buildVector3(this.poles()[0]?.[0] ?? ORIGIN)
  }

  planeParameters({ x, y }: Coords): { x: number; y: number } {
    return { x, y }
  }
}

export class BezierSurface extends kind(PoleSurface, 'bezierSurface', {}) {}

export class BSplineSurface extends kind(PoleSurface, 'bSplineSurface', {
  uPeriodic: READER<boolean>('uPeriodic'),
  vPeriodic: READER<boolean>('vPeriodic'),
  uKnots: READER<number[]>('uKnots', []),
  vKnots: READER<number[]>('vKnots', []),
  uMults: READER<number[]>('uMults', []),
  vMults: READER<number[]>('vMults', []),
}) {}

/** Surfaces that are made from another one, and stand as that one does. */
abstract class DerivedSurface extends kind(TopoCurvedSurface, 'derivedSurface', {
  basisSurface: REFERENCE_READER<TopoCurvedSurface>('basisSurface'),
  basisCurve: REFERENCE_READER<TopoCurvedSurface>('basisSurface'),
}) {
  /** What is answered when the basis is missing. */
  protected abstract fallback(): [loc: Vector3, x: Vector3, y: Vector3, z: Vector3]

  override location(): Vector3 {
    return this.basisSurface()?.location() ?? this.fallback()[0]
  }

  override xDirection(reversed = false): Vector3 {
    return this.basisSurface()?.xDirection(reversed) ?? this.fallback()[1]
  }

  override yDirection(reversed = false): Vector3 {
    return this.basisSurface()?.yDirection(reversed) ?? this.fallback()[2]
  }

  override direction(reversed = false): Vector3 {
    return this.basisSurface()?.direction(reversed) ?? this.fallback()[3]
  }

  override normalAt(point: Coords): Vector3 | undefined {
    return this.basisSurface()?.normalAt(point)
  }

  override isFlat(): boolean {
    return this.basisSurface()?.isFlat() ?? false
  }
}

export class OffsetSurface extends kind(DerivedSurface, 'offsetSurface', {
  distance: READER<number>('distance', 0),
}) {
  protected fallback(): [Vector3, Vector3, Vector3, Vector3] {
    return [NOTHING(), NOTHING(), NOTHING(), NOTHING()]
  }

  planeParameters({ x, y }: Coords): { x: number; y: number } {
    return { x, y }
  }
}

export class RectangularTrimmedSurface extends kind(DerivedSurface, 'rectangularTrimmedSurface', {
  uMin: READER<number>('uMin'),
  uMax: READER<number>('uMax'),
  vMin: READER<number>('vMin'),
  vMax: READER<number>('vMax'),
}) {
  protected fallback(): [Vector3, Vector3, Vector3, Vector3] {
    return [NOTHING(), new Vector3(1, 0, 0), new Vector3(0, 1, 0), new Vector3(0, 0, 1)]
  }

  override getCenter(): undefined {
    console.warn(this.typeName)
  }
}
