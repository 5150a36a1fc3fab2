import type { LineTypeRecord, PatternLine } from '#database/core/objects/renderer.ts'
import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { bboxOfPoints, isInside } from '../clip.ts'

/** An outer ring with its holes: points, and the numbers of those at which a hole begins. */
export interface Area {
  points: Point[]
  holes: number[]
}

/** Edges that are asked whether a ring lies in another. */
const MAX_WITNESSES = 9

const openRing = (ring: readonly Point[]): Point[] => {
  const last = ring.at(-1)
  return last && last.x === ring[0].x && last.y === ring[0].y ? ring.slice(0, -1) : [...ring]
}

/** Sorts loops into areas by how deep each lies in the others: odd ones are holes. */
export function areasOfLoops(loops: readonly Point[][]): Area[] {
  const rings = loops.map(openRing).filter((ring) => ring.length > 2)
  const boxes = rings.map(bboxOfPoints)
  // Rings don't cross but may touch, so that most edges have to agree.
  const holds = (outer: number, inner: number) => {
    if (outer === inner || !boxesMeet(boxes[outer], boxes[inner])) return false
    const ring = rings[inner]
    const step = Math.ceil(ring.length / MAX_WITNESSES)
    let votes = 0
    for (let i = 0; i < ring.length; i += step) {
      const next = ring[(i + 1) % ring.length]
      const middle = { x: (ring[i].x + next.x) / 2, y: (ring[i].y + next.y) / 2 }
      votes += isInside(middle, [rings[outer]]) ? 1 : -1
    }
    return votes > 0
  }
  const around = rings.map((_, i) => rings.flatMap((_, j) => (holds(j, i) ? [j] : [])))
  const areas = new Map<number, Area>()
  rings.forEach((ring, i) => {
    if (around[i].length % 2 === 0) areas.set(i, { points: [...ring], holes: [] })
  })
  rings.forEach((ring, i) => {
    if (around[i].length % 2 === 0) return
    const owner = around[i].find((j) => around[j].length === around[i].length - 1)
    const area = owner === undefined ? undefined : areas.get(owner)
    area?.holes.push(area.points.length)
    area?.points.push(...ring)
  })
  return [...areas.values()]
}

/** Lines without gaps that are closer than this, in pixels, run together. */
const READABLE_SPACING = 3
/** Dashes whose pattern is shorter than this, in pixels, may be drawn as a line without gaps; each takes two at least. */
const SHORTEST_PERIOD = 5
const SHORTEST_DASH = 2
/** A pattern covers no more than the even tint that takes its place. */
const MOST_COVERED = 0.5
const FINE_STEP = 1.05

const lengthOf = (dashes: readonly number[]): number => dashes.reduce((sum, dash) => sum + Math.abs(dash), 0)

/** The share of the area that the lines take when a pixel covers so many drawing units. */
function coverage(patterns: readonly PatternLine[], pixel: number): number {
  let share = 0
  for (const { offset, dashes } of patterns) {
    const period = lengthOf(dashes)
    const drawn = dashes.reduce((sum, dash) => sum + (dash < 0 ? 0 : Math.max(dash, SHORTEST_DASH * pixel)), 0)
    share += (pixel / Math.abs(offset.y)) * (period < SHORTEST_PERIOD * pixel ? 1 : drawn / period)
  }
  return share
}

/** The most drawing units that a pixel may cover for the pattern to be told from an even tint. */
export function longestPixel(patterns: readonly PatternLine[]): number {
  const families = patterns.filter(({ offset }) => offset.y)
  const limits = families.map(({ offset, dashes }) =>
    Math.max(Math.abs(offset.y) / READABLE_SPACING, lengthOf(dashes) / SHORTEST_PERIOD),
  )
  let pixel = Math.min(...limits)
  while (coverage(families, pixel) > MOST_COVERED) pixel /= FINE_STEP
  return pixel
}

/** The dashes of a family as those of a line. They stay where they are: the pattern is seen as a whole. */
export const buildLineType = ({ dashes }: Pick<PatternLine, 'dashes'>): LineTypeRecord => ({
  name: '',
  patternLength: lengthOf(dashes),
  shapeItems: dashes.map((dashLength) => ({ dashLength })),
  notExtend: true,
})

const cornersOf = ({ minX, minY, maxX, maxY }: Bbox): Point[] => [
  { x: minX, y: minY },
  { x: maxX, y: minY },
  { x: maxX, y: maxY },
  { x: minX, y: maxY },
]

/** The range of lines of a family that can meet a box. Line 0 runs through the base point. */
function linesAcross(family: PatternLine, box: Bbox): [first: number, last: number] {
  const { base, angle, offset } = family
  const heights = cornersOf(box).map(
    (p) => (Math.cos(angle) * (p.y - base.y) - Math.sin(angle) * (p.x - base.x)) / offset.y,
  )
  return [Math.ceil(Math.min(...heights)), Math.floor(Math.max(...heights))]
}

export function countPatternLines(patterns: readonly PatternLine[], box: Bbox): number {
  let count = 0
  for (const family of patterns) {
    if (!family.offset.y) continue
    const [first, last] = linesAcross(family, box)
    count += Math.max(0, last - first + 1)
  }
  return count
}

/**
 * The lines of one family inside the loops, as far as they cross the window. `emit` gets both ends and how far along the
 * line they are from where its dashes begin.
 */
export function hatchLines(
  family: PatternLine,
  loops: readonly Point[][],
  window: Bbox,
  emit: (from: Point, to: Point, wayFrom: number, wayTo: number) => void,
): void {
  const { base, angle, offset } = family
  // A family without spacing would have endlessly many lines in one place.
  if (!offset.y) return
  const cos = Math.cos(angle)
  const sin = Math.sin(angle)
  const [first, last] = linesAcross(family, window)
  if (last < first) return
  const along = (p: Point) => cos * (p.x - base.x) + sin * (p.y - base.y)
  const height = (p: Point) => (cos * (p.y - base.y) - sin * (p.x - base.x)) / offset.y
  const ends = cornersOf(window).map(along)
  const least = Math.min(...ends)
  const most = Math.max(...ends)
  const cuts: number[][] = Array.from({ length: last - first + 1 }, () => [])
  for (const ring of loops) {
    for (let i = 0, j = ring.length - 1; i < ring.length; j = i++) {
      const h0 = height(ring[j])
      const h1 = height(ring[i])
      if (h0 === h1) continue
      const t0 = along(ring[j])
      const t1 = along(ring[i])
      // Half open, so that a corner on a line is counted once or twice, as it crosses or touches.
      const from = Math.max(first, Math.ceil(Math.min(h0, h1)))
      const to = Math.min(last, Math.ceil(Math.max(h0, h1)) - 1)
      for (let n = from; n <= to; n++) cuts[n - first].push(t0 + ((t1 - t0) * (n - h0)) / (h1 - h0))
    }
  }
  cuts.forEach((list, i) => {
    const n = first + i
    const x = base.x - sin * offset.y * n
    const y = base.y + cos * offset.y * n
    list.sort((a, b) => a - b)
    for (let k = 0; k + 1 < list.length; k += 2) {
      const from = Math.max(list[k], least)
      const to = Math.min(list[k + 1], most)
      if (to <= from) continue
      const shift = offset.x * n
      emit({ x: x + cos * from, y: y + sin * from }, { x: x + cos * to, y: y + sin * to }, from - shift, to - shift)
    }
  })
}
