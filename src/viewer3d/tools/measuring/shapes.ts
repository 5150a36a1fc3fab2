import { BufferAttribute, BufferGeometry, Vector3 } from 'three'
import { MeshBVH } from 'three-mesh-bvh'
import { nearestOnSegment } from '../../brep/space/lines.ts'
import { nearestOnSurface, type Surface } from './surfaces.ts'

/** What a pick is for measuring: something that knows, exactly, which of its points is nearest to another one. */
interface Nearest {
  nearest(point: Vector3): Vector3
}

/** What has triangles, exact or not, by which two shapes find each other. */
interface Meshed extends Nearest {
  readonly mesh: MeshBVH
}

export class PointShape implements Nearest {
  readonly kind = 'point'
  constructor(readonly at: Vector3) {}

  nearest(): Vector3 {
    return this.at.clone()
  }
}

/** A straight edge, or a curve as a chain of points. */
export class ChainShape implements Meshed {
  readonly kind: 'segment' | 'chain'
  private triangles?: MeshBVH
  constructor(readonly points: readonly Vector3[]) {
    this.kind = points.length === 2 ? 'segment' : 'chain'
  }

  get mesh(): MeshBVH {
    return (this.triangles ??= meshOfCurve(this.points))
  }

  nearest(point: Vector3): Vector3 {
    const all = this.points.slice(1).map((end, i) => nearestOnSegment(point, this.points[i], end))
    return nearestOf(point, all)
  }
}

const TURN = 2 * Math.PI
const PIECES = 48

/** A circle, or the part of one that begins at `from` and goes round the axis. */
export class ArcShape implements Meshed {
  readonly kind = 'arc'
  private readonly beside: Vector3
  private triangles?: MeshBVH
  constructor(
    readonly center: Vector3,
    readonly axis: Vector3,
    /** Unit vector. */
    readonly from: Vector3,
    readonly radius: number,
    readonly angle = TURN,
  ) {
    this.beside = axis.clone().cross(from)
  }

  at(angle: number): Vector3 {
    return this.center
      .clone()
      .addScaledVector(this.from, this.radius * Math.cos(angle))
      .addScaledVector(this.beside, this.radius * Math.sin(angle))
  }

  get mesh(): MeshBVH {
    const points = Array.from({ length: PIECES + 1 }, (_, i) => this.at((i * this.angle) / PIECES))
    return (this.triangles ??= meshOfCurve(points))
  }

  nearest(point: Vector3): Vector3 {
    const offset = point.clone().sub(this.center)
    const angle = Math.atan2(offset.dot(this.beside), offset.dot(this.from))
    const turned = angle < 0 ? angle + TURN : angle
    if (turned <= this.angle) return this.at(turned)
    return nearestOf(point, [this.at(0), this.at(this.angle)])
  }
}

/** A face with its borders, or triangles of which nobody knows the surface. */
export class FaceShape implements Meshed {
  readonly kind = 'face'
  readonly mesh: MeshBVH
  /** How far the triangles lie off the surface. */
  private readonly slack: number
  constructor(
    /** In the coordinates of the world. */
    geometry: BufferGeometry,
    readonly surface?: Surface,
    private readonly borders: readonly Nearest[] = [],
  ) {
    this.mesh = treeOf(geometry)
    this.slack = surface ? slackOf(geometry, surface) : 0
  }

  nearest(point: Vector3): Vector3 {
    if (!this.surface) return this.onMesh(point)
    const found = nearestOnSurface(this.surface, point)
    if (this.onMesh(found).distanceTo(found) <= this.slack) return found
    const borders = this.borders.map((border) => border.nearest(point))
    return borders.length ? nearestOf(point, borders) : this.onMesh(point)
  }

  /** Whether it is the wall of a hole: it looks towards its axis. */
  get isHollow(): boolean {
    const { geometry } = this.mesh
    const points = geometry.getAttribute('position')
    const [a, b, c] = [0, 1, 2].map((i) => new Vector3().fromBufferAttribute(points, geometry.index?.getX(i) ?? i))
    const { at, axis } = this.surface ?? {}
    if (!at || !axis) return false
    const out = a.clone().sub(at)
    out.addScaledVector(axis, -out.dot(axis))
    return b.sub(a).cross(c.sub(a)).dot(out) < 0
  }

  private onMesh(point: Vector3): Vector3 {
    return this.mesh.closestPointToPoint(point)?.point ?? point.clone()
  }
}

/** A flat face, which counts as endless unless it is measured against one that leans. */
export class PlaneShape implements Nearest {
  readonly kind = 'plane'
  constructor(
    /** Where it was picked. */
    readonly at: Vector3,
    readonly normal: Vector3,
    readonly face?: FaceShape,
  ) {}

  heightOf(point: Vector3): number {
    return point.clone().sub(this.at).dot(this.normal)
  }

  nearest(point: Vector3): Vector3 {
    return point.clone().addScaledVector(this.normal, -this.heightOf(point))
  }
}

export type Shape = PointShape | ChainShape | ArcShape | FaceShape | PlaneShape
export type FiniteShape = ChainShape | ArcShape | FaceShape

/** The first of those that are equally near. */
function nearestOf(point: Vector3, points: readonly Vector3[]): Vector3 {
  let best = points[0]
  for (const other of points) if (other.distanceToSquared(point) < best.distanceToSquared(point)) best = other
  return best
}

/** Two geometries find each other quickly when both know their trees. */
const treeOf = (geometry: BufferGeometry): MeshBVH => (geometry.boundsTree = new MeshBVH(geometry))

/** Triangles can be measured against each other, so a curve becomes some, as thin as a hair. */
function meshOfCurve(points: readonly Vector3[]): MeshBVH {
  const corners: number[] = []
  for (const [i, end] of points.slice(1).entries()) {
    const along = end.clone().sub(points[i])
    const hair = new Vector3(0, 0, 1)
    if (Math.abs(along.z) > 0.9 * along.length()) hair.set(1, 0, 0)
    hair.cross(along).setLength(1e-4).add(end)
    corners.push(...points[i].toArray(), ...end.toArray(), ...hair.toArray())
  }
  return treeOf(new BufferGeometry().setAttribute('position', new BufferAttribute(new Float32Array(corners), 3)))
}

/** Rounded corners lie off the surface as well. */
const ROUNDED = 1e-3

function slackOf(geometry: BufferGeometry, surface: Surface): number {
  const points = geometry.getAttribute('position')
  const corners = [new Vector3(), new Vector3(), new Vector3()]
  const middle = new Vector3()
  let slack = ROUNDED
  const count = geometry.index?.count ?? points.count
  for (let i = 0; i < count; i += 3) {
    corners.forEach((corner, k) => {
      corner.fromBufferAttribute(points, geometry.index?.getX(i + k) ?? i + k)
    })
    corners.forEach((corner, k) => {
      middle.lerpVectors(corner, corners[(k + 1) % 3], 0.5)
      slack = Math.max(slack, 1.1 * nearestOnSurface(surface, middle).distanceTo(middle))
    })
  }
  return slack
}
