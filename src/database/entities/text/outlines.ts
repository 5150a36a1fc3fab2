import type { Path } from 'opentype.js'
import { signedArea } from '#geometry/polygon/polygonMath.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import type { Point } from '#geometry/base/types.ts'

/** Outlines of glyphs as points, y up. */

/** An area: its outer ring and the rings cut out of it. */
export interface TextPolygon {
  points: Point[]
  children: Point[][]
}

/** Deviation of a cut curve, as a share of the size of the letter. */
const CURVE_TOLERANCE = 0.003
const MAX_PIECES = 12

type Curve = (t: number) => Point

/** The curve's points after its start. `bend` is how far its control points stand off the chord. */
function pointsAlong(curve: Curve, bend: number, size: number, fineness: number): Point[] {
  const wanted = Math.ceil(Math.sqrt(bend / (4 * CURVE_TOLERANCE * size)) * 2 ** fineness)
  const pieces = Math.min(Math.max(wanted, 1), MAX_PIECES * 2 ** fineness)
  return Array.from({ length: pieces }, (_, i) => curve((i + 1) / pieces))
}

/** The runs of a path. A closed one ends where it began. Each step of fineness halves the pieces of a curve. */
export function pathRuns(path: Pick<Path, 'commands'>, size: number, fineness = 0): Point[][] {
  const runs: Point[][] = []
  let run: Point[] = []
  const open = (x: number, y: number) => {
    run = [{ x, y: 0 - y }]
    runs.push(run)
  }
  for (const c of path.commands) {
    if (c.type === 'M') {
      open(c.x, c.y)
      continue
    }
    const a = run.at(-1)
    if (c.type === 'Z') {
      const first = run[0]
      if (a && (a.x !== first.x || a.y !== first.y)) run.push(first)
      continue
    }
    if (!a || (c.type === 'L' && !run.length)) {
      open(c.x, c.y)
      continue
    }
    const d = { x: c.x, y: 0 - c.y }
    if (c.type === 'L') run.push(d)
    if (c.type === 'Q') {
      const b = { x: c.x1, y: 0 - c.y1 }
      const curve: Curve = (t) => {
        const [p, q, r] = [(1 - t) ** 2, 2 * t * (1 - t), t * t]
        return { x: p * a.x + q * b.x + r * d.x, y: p * a.y + q * b.y + r * d.y }
      }
      run.push(...pointsAlong(curve, Math.hypot(a.x - 2 * b.x + d.x, a.y - 2 * b.y + d.y), size, fineness))
    }
    if (c.type === 'C') {
      const b1 = { x: c.x1, y: 0 - c.y1 }
      const b2 = { x: c.x2, y: 0 - c.y2 }
      const curve: Curve = (t) => {
        const [p, q, r, s] = [(1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t * t * (1 - t), t ** 3]
        return {
          x: p * a.x + q * b1.x + r * b2.x + s * d.x,
          y: p * a.y + q * b1.y + r * b2.y + s * d.y,
        }
      }
      const bend =
        Math.hypot(a.x - 2 * b1.x + b2.x, a.y - 2 * b1.y + b2.y) +
        Math.hypot(b1.x - 2 * b2.x + d.x, b1.y - 2 * b2.y + d.y)
      run.push(...pointsAlong(curve, 2 * bend, size, fineness))
    }
  }
  return runs.filter((points) => points.length > 1)
}

const same = (a: Point, b: Point) => a.x === b.x && a.y === b.y

/** Outlines close themselves, so stroke fonts run along each stroke and back; once is enough to draw it. */
export function withoutWayBack(run: Point[]): Point[] {
  const last = run.length - 1
  if (last < 2 || last % 2) return run
  for (let i = 0; i < last / 2; i++) if (!same(run[i], run[last - i])) return run
  return run.slice(0, last / 2 + 1)
}

const open = (ring: Point[]) => (ring.length > 1 && same(ring[0], ring.at(-1) as Point) ? ring.slice(0, -1) : ring)

/** Rings that run the other way round than the largest are holes in the smallest ring around them. */
export function toPolygons(runs: readonly Point[][]): TextPolygon[] {
  const rings = runs
    .map(open)
    .filter((points) => points.length > 2)
    .map((points) => ({ points, area: signedArea(points), children: [] as Point[][] }))
    .sort((a, b) => Math.abs(b.area) - Math.abs(a.area))
  const sign = Math.sign(rings[0]?.area ?? 1)
  const outer = rings.filter((ring) => Math.sign(ring.area) === sign)
  const alone: typeof rings = []
  for (const hole of rings) {
    if (Math.sign(hole.area) === sign) continue
    const around = outer.findLast(
      (ring) => Math.abs(ring.area) > Math.abs(hole.area) && pointInPolygon(hole.points[0], ring.points),
    )
    if (around) around.children.push(hole.points)
    else alone.push(hole)
  }
  return [...outer, ...alone].map(({ points, children }) => ({ points, children }))
}

/** One list of points, and the numbers at which the holes begin. */
export function polygonToHoleAndPoints({ points, children }: TextPolygon): { points: Point[]; holes: number[] } {
  const all = [...points]
  const holes: number[] = []
  for (const child of children) {
    holes.push(all.length)
    all.push(...child)
  }
  return { points: all, holes }
}
