import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import { widened } from '#database/entities/text/frame.ts'
import { createByCenterAndDistance, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, lerp, midPoint } from '#geometry/base/vec.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'

/** Finds room for the numbers beside the texts that they number. */

const USUAL_HEIGHT = 2.3
/** Numbers are a little larger than the dimensions around them. */
const GROWTH = 1.1
/** How far the centres of the first ring are from the text, in radii. */
const FIRST_RING = 1.4
/** Where even these are full, the number stands on something else rather than far away. */
const RINGS = 6

/** The most frequent height counts. */
export function balloonHeight(heights: readonly number[]): number {
  const counts = new Map<number, number>()
  let [best, most] = [USUAL_HEIGHT, 0]
  for (const height of heights.filter(Boolean)) {
    const count = (counts.get(height) ?? 0) + 1
    counts.set(height, count)
    if (count > most) [best, most] = [height, count]
  }
  return best * GROWTH
}

/** Centres on a ring around a text: first the middles of its sides, then along them from the middle outwards. */
function* centresOn(corners: readonly Point[], ring: number, radius: number): Generator<Point> {
  const [leftTop, leftBottom, rightBottom, rightTop] = widened(corners, (ring + FIRST_RING) * radius)
  const sides = [
    [rightBottom, rightTop],
    [leftBottom, leftTop],
    [leftBottom, rightBottom],
    [leftTop, rightTop],
  ]
  for (const [p, q] of sides) yield midPoint(p, q)
  for (const [p, q] of sides) {
    const n = distance(p, q) / radius + 1
    for (let f = n / 2 - 1; f >= 0; f--) yield lerp(p, q, f / n)
    for (let f = n / 2 + 1; f <= n; f++) yield lerp(p, q, f / n)
  }
}

interface Taken extends Indexed {
  corners?: readonly Point[]
  centre?: Point
}

class Room {
  private readonly index = new AreaIndex<Taken>()

  constructor(
    frames: Iterable<readonly Point[]>,
    private readonly radius: number,
  ) {
    for (const corners of frames) this.index.add({ corners }, getBboxFromPoints(corners))
  }
  private meets({ corners, centre }: Taken, p: Point): boolean {
    const { radius } = this
    if (centre) return distance(centre, p) < 2 * radius
    if (!corners?.length) return false
    return (
      pointInPolygon(p, corners) ||
      corners.some((corner, i) => distanceToSegment(corner, corners[(i + 1) % corners.length], p) < radius)
    )
  }
  isFree(p: Point): boolean {
    return !this.index.search(createByCenterAndDistance(p, this.radius)).some((taken) => this.meets(taken, p))
  }
  take(centre: Point): void {
    this.index.add({ centre }, createByCenterAndDistance(centre, this.radius))
  }
}

/** A centre for each of the wanted frames. `others` are texts to keep clear of. */
export function placeBalloons(
  wanted: readonly (readonly Point[])[],
  others: readonly (readonly Point[])[],
  radius: number,
): Point[] {
  const room = new Room([...wanted, ...others], radius)
  return wanted.map((corners) => {
    let centre: Point | undefined
    for (let ring = 0; ring < RINGS && !centre; ring++)
      for (const p of centresOn(corners, ring, radius))
        if (room.isFree(p)) {
          centre = p
          break
        }
    centre ??= centresOn(corners, 0, radius).next().value as Point
    room.take(centre)
    return centre
  })
}

export interface NumberedText {
  centre: Point
  number: string
}

/** The numbers that stand close enough to a text to mean it; each belongs to the nearest one. */
export function matchNumbers(
  frames: ReadonlyMap<string, readonly Point[]>,
  numbers: readonly NumberedText[],
  reach: number,
): ReadonlyMap<string, string> {
  const index = new AreaIndex<Indexed & { id: string; corners: readonly Point[] }>()
  for (const [id, corners] of frames) index.add({ id, corners }, getBboxFromPoints(corners))
  const gap = (corners: readonly Point[], p: Point) =>
    pointInPolygon(p, corners)
      ? 0
      : Math.min(...corners.map((corner, i) => distanceToSegment(corner, corners[(i + 1) % corners.length], p)))
  const pairs = numbers.flatMap(({ centre, number }, at) =>
    index
      .search(createByCenterAndDistance(centre, reach))
      .map(({ id, corners }) => ({ id, at, number, gap: gap(corners, centre) })),
  )
  const found = new Map<string, string>()
  const used = new Set<number>()
  for (const { id, at, number } of pairs.filter((pair) => pair.gap <= reach).sort((a, b) => a.gap - b.gap)) {
    if (found.has(id) || used.has(at)) continue
    found.set(id, number)
    used.add(at)
  }
  return found
}
