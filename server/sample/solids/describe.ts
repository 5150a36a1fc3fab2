/*
 * Turns designs made of bodies into a `SolidModel`: numbered shapes that refer to curves and
 * surfaces, and for each solid the lines and triangles to draw it. `describe` walks the tree of
 * parts with one `Writer`, which writes vertices before edges, edges before wires, and so on up to
 * the compound, since a shape names those below it by number. Within a solid, one `PointIndex`
 * decides which positions are equal, so neighbouring faces find their common edges. The generators
 * pause before each body; `atOnce` runs them through without stopping.
 */
import earcut from 'earcut'
import { Vector3, type Matrix4 } from 'three'
import type {
  Orient,
  Point3,
  ShapeItem,
  SolidDimension,
  SolidModel,
  SolidTriangulation,
  TopologyData,
  TriangulationData,
  TriangulationRun,
} from '#common/protocol/solids.ts'
import {
  TOLERANCE,
  areaOf,
  areaVector,
  flatNormal,
  lengthOf,
  piecesOf,
  place,
  pointAt,
  pointsOf,
  volumeOf,
  type Body,
  type Face,
  type Outline,
  type Stretch,
} from './build.ts'
import { normalAt, surfaceAt, type Surface } from './surfaces.ts'

/** A body of a model; `repeats` names another one that it equals, moved by `matrix`. */
export type Part =
  | { name: string; body: Body; color?: string }
  | { name: string; repeats: { name: string; body: Body; color?: string }; matrix: Matrix4 }
  | { name: string; parts: Part[] }

export interface Design {
  name: string
  parts: Part[]
  dimensions?: SolidDimension[]
}

/** Work that may be left off between its steps. */
export type Steps<T> = Generator<void, T>

/**
 * The pauses carry no value, so they are skipped and just the returned result is handed on; an
 * error thrown in a step reaches the caller.
 */
export function atOnce<T>(steps: Steps<T>): T {
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
  }
}

/** Gives points that are the same but for rounding one number and one position. */
class PointIndex {
  /**
   * The first point met stands for later ones within TOLERANCE. It is kept by reference, so a
   * caller must not change it afterwards.
   */
  readonly points: Vector3[] = []
  /**
   * Numbers of points by the cell, 0.001 wide on each axis, in which they lie.
   */
  private cells = new Map<string, number[]>()

  of(point: Vector3): number {
    const cell = (value: number) => Math.floor(value * 1e3)
    const around = (value: number) => {
      // A point near the border of a cell may have its equal in the next one, so up to two cells
      // an axis are searched, eight in all. That suffices as long as twice TOLERANCE is no more
      // than the width of a cell.
      const [low, high] = [cell(value - TOLERANCE), cell(value + TOLERANCE)]
      return low === high ? [low] : [low, high]
    }
    const rows = around(point.y)
    const layers = around(point.z)
    for (const x of around(point.x)) {
      for (const y of rows) {
        for (const z of layers) {
          const found = this.cells.get(`${x},${y},${z}`)?.find((i) => this.points[i].distanceTo(point) < TOLERANCE)
          if (found !== undefined) return found
        }
      }
    }
    // A new point is filed under its own cell alone; the search above is what looks across
    // borders.
    const key = `${cell(point.x)},${cell(point.y)},${cell(point.z)}`
    const number = this.points.push(point) - 1
    const others = this.cells.get(key)
    if (others) others.push(number)
    else this.cells.set(key, [number])
    return number
  }
}

/**
 * `places` is a factor, not a count of digits. Adding 0 turns -0 into 0: -1e-10 with 1e9 rounds to
 * -0 and comes out as 0.
 */
const round = (value: number, places: number) => Math.round(value * places) / places + 0

const position = ({ x, y, z }: Vector3): Point3 => ({ x: round(x, 1e9), y: round(y, 1e9), z: round(z, 1e9) })

/**
 * Parts of a unit vector are at most 1, so 1e15 keeps the scaled value below 2 ** 53, where whole
 * numbers are still exact.
 */
const direction = ({ x, y, z }: Vector3): Point3 => ({ x: round(x, 1e15), y: round(y, 1e15), z: round(z, 1e15) })

/**
 * The curve begins where the stretch does: a line has its origin in `from`, and the x axis of a
 * circle points there. This lets `edge` give its range as 0 up to the length or the angle of the
 * arc.
 */
function curveOf({ from, to, arc }: Stretch) {
  if (!arc) return { type: 'line3d', loc: position(from), vDir: direction(to.clone().sub(from).normalize()) }
  const x = from.clone().sub(arc.center).normalize()
  return {
    type: 'circle3d',
    loc: position(arc.center),
    vDir: direction(arc.axis),
    vxDir: direction(x),
    vyDir: direction(arc.axis.clone().cross(x)),
    radius: from.distanceTo(arc.center),
  }
}

function surfaceItem({ frame, ...surface }: Surface) {
  const { loc, x, y, z } = frame
  return { ...surface, loc: position(loc), vDir: direction(z), vxDir: direction(x), vyDir: direction(y) }
}

const outwards = ({ surface, reversed }: Face, point: Vector3) =>
  normalAt(surface, point).multiplyScalar(reversed ? -1 : 1)

/** The centroid of the outline of a flat face; arcs are counted as the triangle below them and the segment above it. */
function centroid(face: Face): Vector3 {
  const outline = face.outlines[0]
  const normal = flatNormal(face)
  const start = outline[0].from
  const sum = new Vector3()
  for (const { from, to, arc } of outline) {
    // Signed area of a triangle in a fan around `start`. Where the outline is concave some come
    // out negative and cancel what others count too much.
    const triangle = from.clone().sub(start).cross(to.clone().sub(start)).dot(normal) / 2
    // The centroid of a triangle is a third of the sum of its corners; here it is weighted by the
    // area.
    sum.addScaledVector(start.clone().add(from).add(to), triangle / 3)
    if (!arc) continue
    const radius = from.distanceTo(arc.center)
    // An arc that turns against the normal of the face bites into the outline, so its segment is
    // taken away.
    const turned = Math.sign(arc.axis.dot(normal))
    const segment = (radius ** 2 * (arc.angle - Math.sin(arc.angle))) / 2
    const middle = pointAt({ from, to, arc }, 0.5).sub(arc.center).normalize()
    // Area of the segment times the distance of its centroid from the center of the arc. For a
    // half circle of radius 3 it is 18, the area is about 14.14, and so the centroid lies about
    // 1.27 from the center.
    const moment = (2 / 3) * (radius * Math.sin(arc.angle / 2)) ** 3
    sum.addScaledVector(arc.center, turned * segment).addScaledVector(middle, turned * moment)
  }
  return sum.divideScalar(areaVector(outline).dot(normal) / 2)
}

function measuresOf(face: Face) {
  const { surface, span } = face
  const area = areaOf(face)
  const sizes = { area, totalArea: area }
  // Faces without a `span` are the flat ones, which `trianglesOf` fills from their outlines.
  if (!span) return { ...sizes, center: position(centroid(face)) }
  const { loc, z } = surface.frame
  if (surface.type !== 'cylindricalSurface' && surface.type !== 'conicalSurface')
    return { ...sizes, center: position(loc) }
  // On a cone the second parameter runs along the slope, so the cosine turns it into height on the
  // axis. With a half angle of 60° and a span from 0 to 10, the height is 5 and the center lies
  // 2.5 from `loc`.
  const rise = surface.type === 'conicalSurface' ? Math.cos(surface.semiAngle) : 1
  const center = loc.clone().addScaledVector(z, (rise * (span[2] + span[3])) / 2)
  return { ...sizes, center: position(center), height: rise * (span[3] - span[2]) }
}

/** Filling an outline passes over points that lie in line with others; the triangles beyond have corners there. */
function splitAtPoints([a, b, c]: number[], points: Vector3[]): number[] {
  // Each side in turn, with the corner opposite to it as `tip`.
  for (const [from, to, tip] of [
    [a, b, c],
    [b, c, a],
    [c, a, b],
  ]) {
    const length = points[from].distanceTo(points[to])
    const between = points.findIndex((point) => {
      const before = point.distanceTo(points[from])
      if (before < TOLERANCE || before > length) return false
      const after = point.distanceTo(points[to])
      // Both distances add up to the length just for points on the side; the slack is for
      // rounding. On a side of 10, a point 0.001 off its middle adds 2e-7, far more than the 1e-11
      // allowed.
      return after > TOLERANCE && before + after - length < 1e-12 * length
    })
    if (between < 0) continue
    // Both halves keep the turn of the triangle. Each is searched again, as more points may lie on
    // the same side or on another one.
    return [...splitAtPoints([from, between, tip], points), ...splitAtPoints([between, to, tip], points)]
  }
  return [a, b, c]
}

/** Points of a face with the normals there, and its triangles. */
function trianglesOf({ surface, reversed, outlines, span }: Face) {
  const points: Vector3[] = []
  const normals: Vector3[] = []
  const triangles: number[] = []
  if (span) {
    const [u0, u1, v0, v1] = span
    // Balls and rings also curve in the second direction; other surfaces with a span are straight
    // there, so one row of triangles is enough.
    const bent = surface.type === 'sphericalSurface' || surface.type === 'toroidalSurface'
    const across = piecesOf(u1 - u0)
    const along = bent ? piecesOf(v1 - v0) : 1
    for (let j = 0; j <= along; j++) {
      for (let i = 0; i <= across; i++) {
        const node = surfaceAt(surface, u0 + ((u1 - u0) * i) / across, v0 + ((v1 - v0) * j) / along)
        points.push(node.point)
        normals.push(node.normal)
      }
    }
    for (let j = 0; j < along; j++) {
      for (let i = 0; i < across; i++) {
        // A row has one node more than it has pieces. With 4 pieces across, `j` = 1 and `i` = 2
        // give `a` = 7 and `b` = 12, hence the triangles 7, 8, 13 and 7, 13, 12.
        const a = j * (across + 1) + i
        const b = a + across + 1
        triangles.push(a, a + 1, b + 1, a, b + 1, b)
      }
    }
  } else {
    const { loc, x, y, z } = surface.frame
    const holes: number[] = []
    for (const outline of outlines) {
      // earcut wants the number of the first point of each hole, not its place among the
      // coordinates. The first outline is the outer one and gets no entry.
      if (points.length) holes.push(points.length)
      // The last point of a stretch is the first of the next, so it is dropped here to avoid a
      // duplicate.
      for (const stretch of outline) points.push(...pointsOf(stretch).slice(0, -1))
    }
    // earcut works in two dimensions, so points are measured along the axes of the frame. Their
    // order stays, and its results are therefore also numbers into `points`.
    const flat = points.flatMap((p) => [p.clone().sub(loc).dot(x), p.clone().sub(loc).dot(y)])
    normals.push(...points.map(() => z.clone()))
    const filled = earcut(flat, holes)
    for (let i = 0; i < filled.length; i += 3) {
      const [a, b, c] = filled.slice(i, i + 3)
      // Triangles must turn counterclockwise about `z`, to match the normals; those that don't
      // have two corners swapped.
      const turned = points[b].clone().sub(points[a]).cross(points[c].clone().sub(points[a])).dot(z)
      triangles.push(...splitAtPoints(turned > 0 ? [a, b, c] : [a, c, b], points))
    }
  }
  if (reversed) {
    // Reversing the whole list also turns each triangle round: 0, 1, 2, 3, 4, 5 becomes 5, 4, 3,
    // 2, 1, 0. Turn and normals have to change together.
    triangles.reverse()
    for (const normal of normals) normal.negate()
  }
  return { points, normals, triangles }
}

/** Writes the description and the triangles of a model. */
class Writer {
  readonly topology: TopologyData = { curve2ds: [], curve3ds: [], surfaces: [], shapes: [] }
  readonly triangulations: Record<string, SolidTriangulation> = {}
  private counts: Record<string, number> = {}
  /**
   * Ids of the solids written so far, found by the body object itself and not by its shape.
   */
  private solids = new Map<Body, string>()

  /** The number of the new shape. */
  add(type: ShapeItem['type'], subShapes: number[], orients: Orient[], attributes: Partial<ShapeItem>): number {
    const index = this.topology.shapes.length
    // The index counts shapes of all types together, while the id counts within its type, so the
    // two numbers differ.
    const id = this.newId(type)
    const below = type === 'vertex' ? {} : { subShapes, subShapeOrients: orients }
    this.topology.shapes.push({ index, type, id, occId: id, ...below, ...attributes })
    return index
  }

  group(type: ShapeItem['type'], subShapes: number[], attributes: Partial<ShapeItem> = {}): number {
    return this.add(type, subShapes, Array(subShapes.length).fill('+'), attributes)
  }

  *part(part: Part): Steps<number> {
    if ('parts' in part) {
      const members: number[] = []
      // Members are written before their compound, in the order given; `yield*` passes their
      // pauses on to the caller.
      for (const one of part.parts) members.push(yield* this.part(one))
      return this.group('compound', members, { name: part.name })
    }
    yield
    if ('body' in part) return this.solid(part.name, part.body, part.color)
    const { body, color } = part.repeats
    const original = this.solids.get(body)
    if (!original) throw new Error(`${part.name} repeats a body that comes after it`)
    // A repeat still gets shapes, positions and measures of its own, taken from the moved body.
    const index = this.solid(part.name, place(body, part.matrix), color)
    // three.js stores a matrix column by column, so these four slices are its columns, with the
    // translation in the last.
    const matrix = [0, 4, 8, 12].map((i) => part.matrix.elements.slice(i, i + 4))
    const id = this.idOf(index)
    Object.assign(this.topology.shapes[index], { copyOf: original, matrix })
    const { edgeTriangulations, triangulations } = this.triangulations[original]
    // The runs keep the ids of the copy, but lines and triangles are those of the original, to be
    // moved by `matrix`. This needs the moved body to give edges and faces in the same order and
    // with the same counts.
    this.triangulations[id] = { ...this.triangulations[id], matrix, edgeTriangulations, triangulations }
    return index
  }

  private solid(name: string, body: Body, color?: string): number {
    const known = new PointIndex()
    const vertices = new Map<number, number>()
    const edges = new Map<string, { index: number; quarter: number; normal: Vector3; face: Face }>()
    const lines: TriangulationData = { points: [], triangles: [] }
    // Lines number their points apart from `known`, which also holds points that are on no line,
    // such as those used to compare edges.
    const lineNumbers = new Map<number, number>()
    const edgeRuns: TriangulationRun[] = []

    const vertex = (point: Vector3) => {
      const number = known.of(point)
      if (!vertices.has(number)) {
        const pnt = position(known.points[number])
        vertices.set(number, this.add('vertex', [], [], { pnt, tolerance: 1e-7 }))
      }
      return vertices.get(number)!
    }

    const linePoint = (point: Vector3) => {
      const number = known.of(point)
      if (!lineNumbers.has(number)) {
        const { x, y, z } = position(known.points[number])
        // `push` returns the new length, three entries a point: a length of 9 means point 2.
        lineNumbers.set(number, lines.points.push(x, y, z) / 3 - 1)
      }
      return lineNumbers.get(number)!
    }

    // Two faces share an edge when its middle and the points halfway to its ends are the same.
    const edge = (stretch: Stretch, face: Face): [index: number, orient: Orient] => {
      const [quarter, middle, last] = [0.25, 0.5, 0.75].map((share) => known.of(pointAt(stretch, share)))
      const normal = outwards(face, known.points[middle])
      // Sorting the outer two makes the key the same for both directions of a stretch.
      const key = [middle, Math.min(quarter, last), Math.max(quarter, last)].join()
      const shared = edges.get(key)
      if (shared) {
        // A face that meets an edge twice closes on itself there, as the side of a full cylinder
        // does. This is asked first because the normals would be equal as well.
        if (shared.face === face) this.topology.shapes[shared.index].isSewnEdge = true
        else if (shared.normal.distanceTo(normal) < TOLERANCE) this.topology.shapes[shared.index].isSmoothEdge = true
        // The quarter point tells the direction: a face that runs the other way finds the
        // remembered one at its far end.
        return [shared.index, shared.quarter === quarter ? '+' : '-']
      }
      const ends = [vertex(stretch.from), vertex(stretch.to)]
      const curve3d = this.topology.curve3ds.length
      this.topology.curve3ds.push({ index: curve3d, ...curveOf(stretch) })
      const length = lengthOf(stretch)
      const geometry = [{ curve3d, min: 0, max: stretch.arc?.angle ?? length }]
      const index = this.add('edge', ends, ['+', '-'], { geometry, length })
      edges.set(key, { index, quarter, normal, face })
      const points = pointsOf(stretch).map(linePoint)
      // Points 4, 5, 6 become the pairs 4, 5 and 5, 6. The run below counts these entries, not the
      // pieces.
      lines.triangles.push(...points.slice(1).flatMap((point, i) => [points[i], point]))
      edgeRuns.push({ id: this.idOf(index), count: 2 * (points.length - 1) })
      return [index, '+']
    }

    const wire = (outline: Outline, face: Face) => {
      const uses = outline.map((stretch) => edge(stretch, face))
      return this.add(
        'wire',
        uses.map(([index]) => index),
        uses.map(([, orient]) => orient),
        {},
      )
    }

    const mesh: Required<TriangulationData> = { points: [], triangles: [], normals: [] }
    const faceRuns: TriangulationRun[] = []
    const faces = body.map((face) => {
      const wires = face.outlines.map((outline) => wire(outline, face))
      const surface = this.topology.surfaces.length
      this.topology.surfaces.push({ index: surface, ...surfaceItem(face.surface) })
      const index = this.group('face', wires, {
        surface,
        orient: face.reversed ? '-' : '+',
        outerWire: this.idOf(wires[0]),
        normals: face.outlines.map((o) =>
          o.flatMap((s) => [s.from, pointAt(s, 0.5)].map((p) => direction(outwards(face, p)))),
        ),
        ...measuresOf(face),
      })
      const { points, normals, triangles } = trianglesOf(face)
      const numbers = points.map((point) => known.of(point))
      // Faces don't share mesh points, because each needs its own normals along a common edge. So
      // the corners of a face are shifted by the points already there.
      const first = mesh.points.length / 3
      for (const number of numbers) {
        // The position comes from `known` and not from the face, so that neighbours meet in
        // exactly the same numbers.
        const { x, y, z } = position(known.points[number])
        mesh.points.push(x, y, z)
      }
      mesh.normals.push(...normals.flatMap((normal) => Object.values(direction(normal))))
      let count = 0
      for (let i = 0; i < triangles.length; i += 3) {
        const corners = triangles.slice(i, i + 3)
        // At the tip of a cone and at the poles of a ball two corners are one.
        if (new Set(corners.map((corner) => numbers[corner])).size < 3) continue
        mesh.triangles.push(...corners.map((corner) => first + corner))
        // Dropped triangles must not count, or the runs of later faces would start at the wrong
        // place.
        count += 3
      }
      faceRuns.push({ id: this.idOf(index), count })
      return index
    })

    const shell = this.group('shell', faces)
    const index = this.group('solid', [shell], { name, volume: volumeOf(body), ...(color && { color }) })
    const id = this.idOf(index)
    // From here on, parts further along the walk can repeat this body.
    this.solids.set(body, id)
    this.triangulations[id] = {
      edges: edgeRuns,
      edgeTriangulations: [lines],
      faces: [faceRuns],
      triangulations: [mesh],
    }
    return index
  }

  private idOf(index: number) {
    return this.topology.shapes[index].id!
  }

  private newId(type: string) {
    this.counts[type] = (this.counts[type] ?? 0) + 1
    return `${type}${this.counts[type]}`
  }
}

/** A model of one or several bodies, as the server sends it: a step for each of them. */
export function* describe({ name, parts, dimensions }: Design): Steps<SolidModel> {
  const writer = new Writer()
  // The model itself is the outermost compound, and therefore the last shape in the list.
  yield* writer.part({ name, parts })
  const { topology, triangulations } = writer
  return { name, topology, triangulations, ...(dimensions && { dimensions }) }
}

export const solidModel = (name: string, parts: Part[]): SolidModel => atOnce(describe({ name, parts }))
