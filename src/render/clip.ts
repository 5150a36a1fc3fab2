import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { side, transform } from '#geometry/base/vec.ts'
import { meshKinds, type Shape } from './meshes/mesh.ts'
import { triangulate } from './meshes/triangulate.ts'

/** A region that content is cut to. Cutting once here is cheaper than a mask that is paid for in every frame. */
export interface Clip {
  /** Even-odd. */
  rings: Point[][]
  /** The same region in convex, counter-clockwise pieces. */
  parts: Point[][]
  bbox: Bbox
}

export function bboxOfPoints(points: Iterable<Point>): Bbox {
  const box = {
    minX: Number.POSITIVE_INFINITY,
    minY: Number.POSITIVE_INFINITY,
    maxX: Number.NEGATIVE_INFINITY,
    maxY: Number.NEGATIVE_INFINITY,
  }
  for (const { x, y } of points) {
    if (x < box.minX) box.minX = x
    if (x > box.maxX) box.maxX = x
    if (y < box.minY) box.minY = y
    if (y > box.maxY) box.maxY = y
  }
  return box
}

export const bboxUnion = (a: Readonly<Bbox>, b: Readonly<Bbox>): Bbox => ({
  minX: Math.min(a.minX, b.minX),
  minY: Math.min(a.minY, b.minY),
  maxX: Math.max(a.maxX, b.maxX),
  maxY: Math.max(a.maxY, b.maxY),
})

function area(ring: readonly Point[]): number {
  let sum = 0
  for (let i = 1; i + 1 < ring.length; i++) sum += side(ring[0], ring[i], ring[i + 1])
  return sum / 2
}

const counterClockwise = (ring: Point[]) => (area(ring) < 0 ? [...ring].reverse() : ring)

function isConvex(ring: readonly Point[]): boolean {
  // Short rings only: a longer one that turns one way all along may still go round twice.
  if (ring.length > 4) return false
  return ring.every((p, i) => side(p, ring[(i + 1) % ring.length], ring[(i + 2) % ring.length]) >= 0)
}

const open = (ring: readonly Point[]): Point[] => {
  const last = ring.at(-1)
  return last && ring.length > 1 && last.x === ring[0].x && last.y === ring[0].y ? ring.slice(0, -1) : [...ring]
}

/** Nothing for an outline without extent. */
export function makeClip(outline: readonly Point[], hole?: readonly Point[] | null): Clip | undefined {
  const ring = counterClockwise(open(outline))
  if (ring.length < 3) return undefined
  const bbox = bboxOfPoints(ring)
  const inner = hole && hole.length > 2 ? open(hole) : undefined
  if (!inner && isConvex(ring)) return { rings: [ring], parts: [ring], bbox }
  const points = inner ? [...ring, ...inner] : ring
  const corners = triangulate({ points, holes: inner && [ring.length] })
  const parts: Point[][] = []
  for (let i = 0; i < corners.length; i += 3)
    parts.push(counterClockwise([points[corners[i]], points[corners[i + 1]], points[corners[i + 2]]]))
  return { rings: inner ? [ring, inner] : [ring], parts, bbox }
}

export function transformClip(clip: Clip, matrix: MatrixRecord): Clip {
  const move = (ring: Point[]) => ring.map((p) => transform(p, matrix))
  const rings = clip.rings.map(move)
  return { rings, parts: clip.parts.map((part) => counterClockwise(move(part))), bbox: bboxOfPoints(rings[0]) }
}

export function isInside(p: Point, rings: readonly Point[][]): boolean {
  let inside = false
  for (const ring of rings) {
    for (let i = 0, j = ring.length - 1; i < ring.length; j = i++) {
      const a = ring[i]
      const b = ring[j]
      if (a.y > p.y !== b.y > p.y && p.x < ((b.x - a.x) * (p.y - a.y)) / (b.y - a.y) + a.x) inside = !inside
    }
  }
  return inside
}

/** Where the segment from a to b crosses the rings, as shares of its length in rising order. */
function crossings(a: Point, b: Point, rings: readonly Point[][]): number[] {
  const found: number[] = []
  const dx = b.x - a.x
  const dy = b.y - a.y
  for (const ring of rings) {
    for (let i = 0, j = ring.length - 1; i < ring.length; j = i++) {
      const p = ring[j]
      const q = ring[i]
      // On one of the sides strictly, so that a corner is crossed once or not at all.
      const p0 = dx * (p.y - a.y) - dy * (p.x - a.x) >= 0
      const q0 = dx * (q.y - a.y) - dy * (q.x - a.x) >= 0
      if (p0 === q0) continue
      const ex = q.x - p.x
      const ey = q.y - p.y
      const t = ((p.x - a.x) * ey - (p.y - a.y) * ex) / (dx * ey - dy * ex)
      if (t > 0 && t < 1) found.push(t)
    }
  }
  return found.sort((s, t) => s - t)
}

/** A connected run; `way` counts along it in patterns where it is dashed. */
export interface Run {
  points: readonly Point[]
  way?: readonly number[]
  /** Which ends are those of a longer line that was cut. */
  cutStart?: boolean
  cutEnd?: boolean
}

/** The parts of a run inside the region. */
export function clipRun(run: Run, clip: Clip): Run[] {
  const { points, way } = run
  const runs: Run[] = []
  let current: Point[] = []
  let ways: number[] = []
  let cutStart = run.cutStart
  const end = (cutEnd: boolean | undefined) => {
    if (current.length > 1) runs.push({ points: current, way: way && ways, cutStart, cutEnd })
    current = []
    ways = []
    cutStart = true
  }
  const push = (i: number, t: number) => {
    const a = points[i]
    const b = points[i + 1]
    current.push(t === 0 ? a : t === 1 ? b : { x: a.x + (b.x - a.x) * t, y: a.y + (b.y - a.y) * t })
    if (way) ways.push(way[i] + (way[i + 1] - way[i]) * t)
  }
  for (let i = 0; i + 1 < points.length; i++) {
    const a = points[i]
    const b = points[i + 1]
    const cuts = [0, ...crossings(a, b, clip.rings), 1]
    for (let k = 0; k + 1 < cuts.length; k++) {
      const middle = (cuts[k] + cuts[k + 1]) / 2
      if (!isInside({ x: a.x + (b.x - a.x) * middle, y: a.y + (b.y - a.y) * middle }, clip.rings)) {
        end(true)
        continue
      }
      if (!current.length) push(i, cuts[k])
      push(i, cuts[k + 1])
    }
  }
  end(run.cutEnd)
  return runs
}

/** The corners of one triangle while it is cut: x, y, then what changes evenly from corner to corner. */
type Corner = number[]

function cutCorners(corners: Corner[], a: Point, b: Point): Corner[] {
  const result: Corner[] = []
  const distance = (c: Corner) => (b.x - a.x) * (c[1] - a.y) - (b.y - a.y) * (c[0] - a.x)
  corners.forEach((corner, i) => {
    const next = corners[(i + 1) % corners.length]
    const d = distance(corner)
    const e = distance(next)
    if (d >= 0) result.push(corner)
    if (d >= 0 !== e >= 0) result.push(corner.map((value, k) => value + ((next[k] - value) * d) / (d - e)))
  })
  return result
}

/** Cuts the triangles of a shape to a region. `spare` takes the result and is answered; without a cut it is `shape`. */
export function clipTriangles(shape: Shape, clip: Clip, spare: Shape): Shape {
  if (clip.parts.length === 1 && clip.rings[0] === clip.parts[0] && holdsShape(clip.parts[0], shape)) return shape
  const { smooth } = meshKinds[shape.kind]
  const { extras } = shape
  spare.begin(shape.kind)
  for (let i = 0; i < shape.indexCount; i += 3) {
    const first = shape.indices[i]
    const triangle = [0, 1, 2].map((k) => {
      const v = shape.indices[i + k]
      return [shape.xy[2 * v], shape.xy[2 * v + 1], ...smooth.map((s) => shape.extraFloats[v * extras + s])]
    })
    const box = bboxOfPoints(triangle.map(([x, y]) => ({ x, y })))
    if (!boxesMeet(box, clip.bbox)) continue
    for (const part of clip.parts) {
      let corners: Corner[] = triangle
      for (let k = 0; k < part.length && corners.length; k++)
        corners = cutCorners(corners, part[k], part[(k + 1) % part.length])
      if (corners.length < 3) continue
      const base = spare.vertexCount
      for (const [x, y, ...values] of corners) {
        const v = spare.vertex(x, y, shape.flags[first])
        for (let k = 0; k < extras; k++) spare.extra[v * extras + k] = shape.extra[first * extras + k]
        smooth.forEach((s, k) => {
          spare.extraFloats[v * extras + s] = values[k]
        })
      }
      for (let k = 1; k + 1 < corners.length; k++) spare.triangle(base, base + k, base + k + 1)
    }
  }
  return spare
}

function holdsShape(convex: readonly Point[], shape: Shape): boolean {
  for (let v = 0; v < shape.vertexCount; v++) {
    const p = { x: shape.xy[2 * v], y: shape.xy[2 * v + 1] }
    if (!convex.every((a, i) => side(a, convex[(i + 1) % convex.length], p) >= 0)) return false
  }
  return true
}
