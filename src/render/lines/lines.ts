import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, dot, leftNormal, length, sub, unit } from '#geometry/base/vec.ts'
import type { Run } from '../clip.ts'
import { type MeshKind, ON_FALLING, ON_PIXEL, ON_RISING, type Shape } from '../meshes/mesh.ts'

/** Offsets of wide lines: this many steps are half the width of the piece. */
const OFFSET_STEPS = 8192
/** Turns sharper than this (the cosine) are rounded: their tips would lie far away. */
const SHARPEST_MITRE = -0.5
const ROUND_STEPS = 12
/** Level lines next to much shorter segments keep to whole pixels; among segments like themselves they are a curve. */
const MUCH_SHORTER = 0.25
const CORNER_COS = 0.87

/** Two signed steps in one word. */
export const packOffset = (x: number, y: number): number =>
  (Math.round(x * OFFSET_STEPS) & 0xffff) | (Math.round(y * OFFSET_STEPS) << 16)

const isLevel = (dx: number, dy: number) => Math.abs(dx) <= 1e-7 * Math.abs(dy) || Math.abs(dy) <= 1e-7 * Math.abs(dx)

/** Whether points can be drawn as a line. */
export function checkPointCorrect(points: readonly Point[]): boolean {
  for (const { x, y } of points) if (!Number.isFinite(x + y)) return false
  return points.length > 1
}

/** Pairs of neighbours: they draw that many points as one run. */
export const getIndexByPosLength = (count: number): number[] =>
  Array.from({ length: 2 * Math.max(0, count - 1) }, (_, i) => (i + 1) >> 1)

/** Two triangles for each segment that has four vertices: both sides of its beginning, then of its end. */
export const getMeshLineIndices = (positions: ArrayLike<number>): number[] =>
  Array.from({ length: Math.floor(positions.length / 8) }, (_, i) => 4 * i).flatMap((v) => [
    v,
    v + 1,
    v + 2,
    v + 2,
    v + 1,
    v + 3,
  ])

/** Smaller ones would make a long spike. */
const LEAST_FACTOR = 0.02

/** Where the sides of a wide line meet behind a segment: along the normal, half the width divided by the factor away. */
export function countLineConnectPoint(
  direction: Point,
  endPoint: Point,
  nextPoint: Point,
): { normal: Point; factor: number } {
  const sum = add(direction, unit(sub(nextPoint, endPoint)))
  const normal = leftNormal(length(sum) > 0 ? unit(sum) : direction)
  const factor = dot(normal, leftNormal(direction))
  return { normal, factor: factor < LEAST_FACTOR ? 1 : factor }
}

const diagonalFlag = (dx: number, dy: number): number =>
  Math.abs(Math.abs(dx) - Math.abs(dy)) > 1e-7 * Math.abs(dx) ? 0 : dx > 0 === dy > 0 ? ON_RISING : ON_FALLING

/** Whether the line turns, or becomes much longer, from one segment to a neighbour. */
function isCorner(xy: ArrayLike<number>, segment: number, neighbour: number): boolean {
  const dx = xy[2 * segment + 2] - xy[2 * segment]
  const dy = xy[2 * segment + 3] - xy[2 * segment + 1]
  const ex = xy[2 * neighbour + 2] - xy[2 * neighbour]
  const ey = xy[2 * neighbour + 3] - xy[2 * neighbour + 1]
  const l = Math.sqrt(dx * dx + dy * dy)
  const m = Math.sqrt(ex * ex + ey * ey)
  const cos = (dx * ex + dy * ey) / (l * m)
  return m < MUCH_SHORTER * l || !(cos < 0.99999 && cos > CORNER_COS)
}

/**
 * Marks which points end a level line or one at 45° that must be crisp. A curve moved that way would get dents. Works on
 * bare numbers: it looks at every point of a drawing.
 */
function pixelFlags(xy: ArrayLike<number>, first: number, last: number, flags: Int32Array): void {
  const isClosed = last - first > 2 && xy[2 * first] === xy[2 * last] && xy[2 * first + 1] === xy[2 * last + 1]
  for (let i = first; i < last; i++) {
    const dx = xy[2 * i + 2] - xy[2 * i]
    const dy = xy[2 * i + 3] - xy[2 * i + 1]
    const flag = isLevel(dx, dy) ? ON_PIXEL : diagonalFlag(dx, dy)
    if (!flag) continue
    const before = i > first ? i - 1 : isClosed ? last - 1 : -1
    const behind = i + 1 < last ? i + 1 : isClosed ? first : -1
    if ((before >= 0 && !isCorner(xy, i, before)) || (behind >= 0 && !isCorner(xy, i, behind))) continue
    flags[i] |= flag
    flags[i + 1] |= flag
  }
}

export const lineShader = (isWide: boolean, isDashed: boolean): MeshKind =>
  isDashed ? (isWide ? 'wideDash' : 'dash') : isWide ? 'wide' : 'line'

/** Lines one pixel wide. `pattern` is the word of the dash pattern. */
export function addThinRun(shape: Shape, { points, way }: Run, pattern = 0): void {
  const { extras, vertexCount: first } = shape
  addPlainRun(shape, points)
  if (!way) return
  for (let i = 0; i < points.length; i++) {
    shape.extraFloats[(first + i) * extras] = way[i]
    shape.extra[(first + i) * extras + 1] = pattern
  }
}

/** The same without a pattern: nearly everything in a drawing, so nothing is made for it on the way. */
export function addPlainRun(shape: Shape, points: readonly Point[], matrix?: Readonly<MatrixRecord>): void {
  const first = shape.vertexCount
  for (let i = 0; i < points.length; i++) {
    const { x, y } = points[i]
    if (matrix) {
      const { a, b, c, d, tx, ty } = matrix
      shape.vertex(a * x + c * y + tx, b * x + d * y + ty)
    } else shape.vertex(x, y)
    if (i) shape.line(first + i - 1, first + i)
  }
  pixelFlags(shape.xy, first, shape.vertexCount - 1, shape.flags)
}

/** Lines whose width is that of their piece, in pixels. */
export function addWideRun(shape: Shape, run: Run, pattern = 0): void {
  const { points, way } = withoutRepeats(run)
  if (points.length < 2) return
  const last = points.length - 1
  const flags = new Int32Array(points.length)
  pixelFlags(
    points.flatMap(({ x, y }) => [x, y]),
    0,
    last,
    flags,
  )
  const closed = last > 2 && points[0].x === points[last].x && points[0].y === points[last].y
  const directions = points.slice(1).map((p, i) => {
    const l = Math.hypot(p.x - points[i].x, p.y - points[i].y)
    return { x: (p.x - points[i].x) / l, y: (p.y - points[i].y) / l }
  })
  // A pair of vertices on either side of the line; `forward` moves both along it.
  const pair = (i: number, nx: number, ny: number, fx = 0, fy = 0) => {
    let v = 0
    for (const side of [1, -1]) {
      v = shape.vertex(points[i].x, points[i].y, flags[i])
      const at = v * shape.extras
      const offset = packOffset(side * nx + fx, side * ny + fy)
      if (way) {
        shape.extraFloats[at] = way[i]
        shape.extra[at + 1] = pattern
        shape.extra[at + 2] = offset
      } else shape.extra[at] = offset
    }
    return v - 1
  }
  const cut = (i: number, d: Point) => pair(i, -d.y, d.x)
  const join = (from: number, to: number) => {
    shape.triangle(from, from + 1, to)
    shape.triangle(to, from + 1, to + 1)
  }
  // Square ends close the corner that two separate lines make.
  const end = (i: number, d: Point, sign: number) => {
    if (sign < 0 ? run.cutStart : run.cutEnd) return cut(i, d)
    const square = pair(i, -d.y, d.x, sign * d.x, sign * d.y)
    if (!way) return square
    // It is part of the last dash or gap, which stays in its place.
    const edge = cut(i, d)
    join(square, edge)
    return edge
  }
  const joint = (i: number, d: Point, next: Point) => {
    const { normal, factor } = countLineConnectPoint(d, points[i], next)
    return pair(i, normal.x / factor, normal.y / factor)
  }
  const disc = (i: number) => {
    const first = shape.vertexCount
    for (let k = 0; k < ROUND_STEPS; k += 2) {
      const angle = (Math.PI * k) / ROUND_STEPS
      pair(i, Math.cos(angle), Math.sin(angle))
    }
    // Each pair lies across the disc: one half of it first, then the other.
    const rim = (k: number) => first + (k < ROUND_STEPS / 2 ? 2 * k : 2 * k - ROUND_STEPS + 1)
    for (let k = 1; k + 1 < ROUND_STEPS; k++) shape.triangle(rim(0), rim(k), rim(k + 1))
  }
  const bends = (d: Point, e: Point) => d.x * e.x + d.y * e.y > SHARPEST_MITRE
  const around = closed && bends(directions[last - 1], directions[0])
  if (closed && !around) disc(0)
  let from = around
    ? joint(0, directions[last - 1], points[1])
    : closed
      ? cut(0, directions[0])
      : end(0, directions[0], -1)
  for (let i = 1; i <= last; i++) {
    const d = directions[i - 1]
    const e = i < last ? directions[i] : around ? directions[0] : undefined
    const mitre = e !== undefined && bends(d, e)
    const to = mitre ? joint(i, d, points[i < last ? i + 1 : 1]) : i < last || closed ? cut(i, d) : end(i, d, 1)
    join(from, to)
    from = to
    if (mitre || i === last) continue
    disc(i)
    from = cut(i, directions[i])
  }
}

function withoutRepeats(run: Run): Run {
  const { points, way } = run
  const keep = (i: number) => i === 0 || points[i].x !== points[i - 1].x || points[i].y !== points[i - 1].y
  if (points.every((_, i) => keep(i))) return run
  return { ...run, points: points.filter((_, i) => keep(i)), way: way?.filter((_, i) => keep(i)) }
}

/** Joins runs that meet end to end, so that a closed outline becomes one run. */
export function joinRuns(runs: readonly Point[][]): Point[][] {
  const same = (a: Point, b: Point) => Math.abs(a.x - b.x) <= 1e-6 && Math.abs(a.y - b.y) <= 1e-6
  const chains: Point[][] = []
  let chain: Point[] | undefined
  let own = false
  for (const run of runs) {
    if (!run.length) continue
    const last = chain?.at(-1)
    const forward = last && same(last, run[0])
    const backward = !forward && last && same(last, run[run.length - 1])
    if (!chain || !(forward || backward)) {
      chain = run
      own = false
      chains.push(chain)
      continue
    }
    // The callers' points are never changed.
    if (!own) {
      chain = [...chain]
      chains[chains.length - 1] = chain
      own = true
    }
    if (forward) for (let i = 1; i < run.length; i++) chain.push(run[i])
    else for (let i = run.length - 2; i >= 0; i--) chain.push(run[i])
  }
  return chains
}
