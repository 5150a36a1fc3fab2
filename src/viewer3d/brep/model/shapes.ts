import { Box3, Vector3 } from 'three'
import { between, buildVector3, type Coords, isPointCoin, midpoint } from '../space/vectors.ts'
import { Line3d, type Ends, type TopoCurve3d } from './curves.ts'
import { ACCESSOR, type Family, kind, Model, READER, type RecordClass } from './record.ts'
import type { TFace } from './face.ts'

/** One description of an edge's course. */
export interface EdgeGeometry {
  curve3d?: string
  curve2d?: string
  curve2d1?: string
  surface?: string
  surface1?: string
  min?: number
  max?: number
}

/** The exact course of an edge: a stretch of a curve. */
export interface Edge3D extends Omit<EdgeGeometry, 'curve3d'> {
  curve3d: TopoCurve3d
  /** "line", "circle" … */
  type: string
  min: number
  max: number
}

export interface Extent {
  xMin: number
  yMin: number
  zMin: number
  xMax: number
  yMax: number
  zMax: number
}

/** Vertices, edges, faces … : each consists of others, or of a point. */
export class Shape extends kind(Model, 'shape', {
  /** By their identifiers; one that the description names but doesn't have is left empty. */
  subShapes: READER<(string | undefined)[]>('subShapes', []),
  subShapeOrients: READER<string[]>('subShapeOrients', []),
}) {
  declare readonly isGeoTopo?: boolean
  declare readonly isNonGeoTopo?: boolean
  declare readonly isTVertex?: boolean
  declare readonly isTFace?: boolean
  private below?: Shape[]

  override get family(): Family {
    return 'topo'
  }

  /** What it directly consists of. */
  members<T extends Shape = Shape>(): T[] {
    return this.subShapes().flatMap((id) => (id && this.store.get<T>(id)) || [])
  }

  /** Everything that it consists of, each shape once, in the order of the description. */
  recursiveTShapes(): Shape[] {
    if (!this.below) {
      const found = new Set<Shape>()
      const visit = (shape: Shape) => {
        for (const member of shape.members()) {
          if (found.has(member)) continue
          found.add(member)
          visit(member)
        }
      }
      visit(this)
      this.below = [...found]
    }
    return this.below
  }

  recursiveEntities(): Shape[] {
    return this.recursiveTShapes()
  }

  index(): number {
    return this.get('index')
  }

  /** The points by which its extent is known. */
  protected extentPoints(): readonly Coords[] {
    return this.recursiveTShapes().flatMap((shape) => (shape.isTFace || shape.isTVertex ? shape.extentPoints() : []))
  }

  bBox3(): Box3 {
    const box = new Box3()
    for (const point of this.extentPoints()) box.expandByPoint(point as Vector3)
    return box
  }

  bBox(): Extent {
    const { min, max } = this.bBox3()
    return { xMin: min.x, yMin: min.y, zMin: min.z, xMax: max.x, yMax: max.y, zMax: max.z }
  }
}

/** The parts of one kind, in the order of the description. */
export function getOf<T extends Shape>(shape: Shape, kind: RecordClass<T>): T[] {
  return shape.recursiveTShapes().filter((part) => part instanceof kind) as T[]
}

const numberOf = (value: unknown) => Number.parseFloat(String(value))

export class TVertex extends kind(Shape, 'tVertex', {
  isGeoTopo: true,
  isTVertex: true,
  tolerance: READER<number>('tolerance'),
  pnt: ACCESSOR<Coords>('pnt'),
}) {
  point(): Coords {
    const { x, y, z } = this.pnt()
    return { x: numberOf(x), y: numberOf(y), z: numberOf(z) }
  }

  position(): Coords {
    return this.point()
  }

  location(): Coords {
    return this.point()
  }

  protected override extentPoints(): readonly Coords[] {
    return [this.point()]
  }
}

export class TEdge extends kind(Shape, 'tEdge', {
  /** Its points along the way; a closed edge has the one where it closes only once. */
  points: READER<Vector3[]>('points', []),
}) {
  /** Null when there is none. */
  private course?: Edge3D | null

  /** Its descriptions, with the records that they name. */
  geometry(): (Omit<EdgeGeometry, 'curve3d'> & { curve3d?: TopoCurve3d })[] {
    return this.get<EdgeGeometry[]>('geometry', []).map((entry) => {
      const named = ['curve3d', 'curve2d', 'curve2d1', 'surface', 'surface1'] as const
      const records = named.flatMap((name) => (entry[name] ? [[name, this.store.get(entry[name])]] : []))
      return { ...entry, ...Object.fromEntries(records) }
    })
  }

  /** Nothing when the description lacks the curve, or has one that can't be evaluated. */
  get3DEdge(): Edge3D | undefined {
    if (this.course === undefined) {
      try {
        this.course = this.findCourse() ?? null
      } catch (error) {
        console.error(`The curve of edge ${this.id} is damaged`, error)
        this.course = null
      }
    }
    return this.course ?? undefined
  }

  private findCourse(): Edge3D | undefined {
    const found = this.geometry().find(({ curve3d }) => curve3d)
    const curve3d = found?.curve3d
    if (!curve3d) return undefined
    const [start, end] = curve3d.domain()
    const { min = start, max = end } = found
    // Whether it can be evaluated shows here, not to everyone who asks for a point of it.
    curve3d.at(min)
    return { ...found, curve3d, type: curve3d.typeName.replace('3d', ''), min, max }
  }

  vertices(): TVertex[] {
    return this.members<TVertex>()
  }

  /** Where it begins and ends; both are the same when it is closed. */
  ends(): Ends | undefined {
    const vertices = this.vertices()
    if (vertices.length && vertices.length === this.subShapes().length) {
      const start = buildVector3(vertices[0].point())
      return { start, end: buildVector3(vertices[vertices.length - 1].point()) }
    }
    const edge = this.get3DEdge()
    return edge && { start: edge.curve3d.at(edge.min).point, end: edge.curve3d.at(edge.max).point }
  }

  startEnd(): Ends | undefined {
    const ends = this.ends()
    return ends && !isPointCoin(ends.start, ends.end, 1e-6) ? ends : undefined
  }

  /** The point that stands for the edge: the centre of a circle, else its middle. */
  curveCenter(): Vector3 | undefined {
    const edge = this.get3DEdge()
    return edge ? edge.curve3d.curveCenter(edge.min, edge.max) : this.middle()
  }

  /** The point halfway along it. */
  middle(): Vector3 | undefined {
    const edge = this.get3DEdge()
    if (edge) return edge.curve3d.at((edge.min + edge.max) / 2).point
    const points = this.points()
    if (points.length > 2) return points[Math.floor(points.length / 2)].clone()
    const ends = this.ends()
    return ends && midpoint(ends.start, ends.end)
  }

  /** The direction from its first vertex to its last, at one of its points. */
  getTangentVec(point: Coords): Vector3 {
    const curve = this.get3DEdge()?.curve3d
    if (curve) return curve.at(curve.parameterOf(point)).tangent.normalize()
    const ends = this.ends()
    return ends ? between(ends.start, ends.end).normalize() : new Vector3()
  }

  /** Of a straight edge where it leads, of any other the normal or axis of its curve. */
  direction(): Vector3 {
    const curve = this.get3DEdge()?.curve3d.getBasicCurve()
    if (curve && !(curve instanceof Line3d) && curve.vDir()) return buildVector3(curve.vDir()).normalize()
    const ends = this.ends()
    return ends ? between(ends.start, ends.end).normalize() : new Vector3()
  }

  length(): number {
    const known = this.get<number>('length')
    if (known) return known
    const points = this.points()
    return points.slice(1).reduce((sum, point, i) => sum + point.distanceTo(points[i]), 0)
  }

  protected override extentPoints(): readonly Coords[] {
    return this.points().length ? this.points() : this.vertices().map((vertex) => vertex.point())
  }
}

export const TWire = kind(Shape, 'tWire', { isNonGeoTopo: true })
export type TWire = Shape

/** Shapes that hold faces. */
class Body extends Shape {
  getEdges(): TEdge[] {
    return getOf(this, TEdge)
  }

  getFaces(): TFace[] {
    return this.recursiveTShapes().filter((shape) => shape.isTFace) as TFace[]
  }
}

export class TShell extends kind(Body, 'tShell', { isNonGeoTopo: true }) {}

export class TSolid extends kind(Body, 'tSolid', {}) {
  /** Tells the largest solid, also before there are any triangles. */
  getSize(): number {
    const area = this.getFaces().reduce((sum, face) => sum + face.area(), 0)
    return area || this.getEdges().reduce((sum, edge) => sum + edge.length(), 0)
  }

  getCenter(): Vector3 {
    return this.bBox3().getCenter(new Vector3())
  }

  getAllPlane(): TFace[] {
    return this.getFaces().filter((face) => face.surfaceType() === 'plane')
  }

  getAllCylinder(): TFace[] {
    return this.getFaces().filter((face) => face.surfaceType() === 'cylindricalSurface')
  }
}

/** Shapes that hold solids. */
class Assembly extends Shape {
  getAllSolid(): TSolid[] {
    return getOf(this, TSolid)
  }

  getMaxSolid(): TSolid | undefined {
    let best: { solid: TSolid; size: number } | undefined
    for (const solid of this.getAllSolid()) {
      const size = solid.getSize()
      if (!best || size > best.size) best = { solid, size }
    }
    return best?.solid
  }

  getAllPlane(): TFace[] {
    return this.getAllSolid().flatMap((solid) => solid.getAllPlane())
  }

  getAllCylinder(): TFace[] {
    return this.getAllSolid().flatMap((solid) => solid.getAllCylinder())
  }
}

export class TCompSolid extends kind(Assembly, 'tCompSolid', { isNonGeoTopo: true }) {}
export class TCompound extends kind(Assembly, 'tCompound', { isNonGeoTopo: true }) {}
