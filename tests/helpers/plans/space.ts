/*
 * Works out which places among a set of convex outlines hang together, and how large an enclosed
 * space is. The constructor cuts the plane into columns at the x of corners and crossings, fills
 * each column with free strips from below to above, and joins strips of neighbouring columns that
 * touch. Joined strips form a tree through `space`, whose root stands for the whole space. Both
 * public questions find the strip around a point and go on to its root.
 */
import type { Point } from '#geometry/base/types.ts'

/** The free space among convex shapes, cut into upright strips. It shares nothing with the program that it checks. */

type Ring = readonly Point[]

/** Between two neighbouring places along x: free from one line up to another. */
interface Strip {
  from: number
  to: number
  /** At both sides. */
  low: [number, number]
  /**
   * In both pairs index 0 is the height at `from` and index 1 that at `to`.
   */
  high: [number, number]
  /**
   * Kept up to date at the root of a space alone, so go through rootOf before reading it.
   */
  isOutside: boolean
  space: Strip
}

const NOISE = 1e-4
/** Nobody sees a thinner gap. */
const GAP = 0.05
const FAR = 1e7

const edgesOf = (ring: Ring): [Point, Point][] => ring.map((point, i) => [point, ring[(i + 1) % ring.length]])
const heightAt = ([a, b]: [Point, Point], x: number): number => a.y + ((b.y - a.y) * (x - a.x)) / (b.x - a.x)

function crossingAt([a, b]: [Point, Point], [c, d]: [Point, Point]): number | undefined {
  const turn = (b.x - a.x) * (d.y - c.y) - (b.y - a.y) * (d.x - c.x)
  if (Math.abs(turn) < 1e-9) return undefined
  const s = ((c.x - a.x) * (d.y - c.y) - (c.y - a.y) * (d.x - c.x)) / turn
  const t = ((c.x - a.x) * (b.y - a.y) - (c.y - a.y) * (b.x - a.x)) / turn
  return s > 0 && s < 1 && t > 0 && t < 1 ? a.x + s * (b.x - a.x) : undefined
}

/** Where the strips begin and end: at every corner, and wherever two edges cross. */
function placesOf(rings: readonly Ring[]): number[] {
  const edges = rings.flatMap(edgesOf)
  // Where an upright and a level edge meet, x is already that of a corner, so crossings are sought
  // just for slanted ones.
  const slanted = edges.filter(([a, b]) => Math.abs(a.x - b.x) > NOISE && Math.abs(a.y - b.y) > NOISE)
  const crossings = slanted.flatMap((one) => edges.flatMap((other) => crossingAt(one, other) ?? []))
  const places = [...rings.flat().map(({ x }) => x), ...crossings].sort((a, b) => a - b)
  return places.filter((place, i) => !i || place - places[i - 1] > NOISE)
}

export class FreeSpace {
  private readonly strips: Strip[] = []

  constructor(rings: readonly Ring[]) {
    const places = placesOf(rings)
    let before: Strip[] = []
    places.slice(1).forEach((to, i) => {
      // Beyond the first and the last column there is no other that could join their strips to the
      // open, so these count as open themselves.
      const here = this.between(rings, places[i], to, i === 0 || i === places.length - 2)
      for (const one of here)
        for (const other of before)
          if (Math.min(one.high[0], other.high[1]) - Math.max(one.low[0], other.low[1]) > GAP) this.join(one, other)
      before = here
      this.strips.push(...here)
    })
  }

  private between(rings: readonly Ring[], from: number, to: number, isRim: boolean): Strip[] {
    const middle = (from + to) / 2
    const built = rings.flatMap((ring) => {
      const edges = edgesOf(ring).filter(
        ([a, b]) => Math.min(a.x, b.x) < middle && Math.max(a.x, b.x) > middle && Math.abs(a.x - b.x) > NOISE,
      )
      // An upright line through a convex outline cuts two edges; an outline that doesn't reach
      // this column has none.
      if (edges.length !== 2) return []
      const [low, high] = edges.sort((a, b) => heightAt(a, middle) - heightAt(b, middle))
      return [{ low, high, at: heightAt(low, middle) }]
    })
    const flat = (y: number): [Point, Point] => [
      { x: from, y },
      { x: to, y },
    ]
    const found: Strip[] = []
    let below = flat(-FAR)
    const add = (above: [Point, Point], isTop = false) => {
      if (heightAt(above, middle) - heightAt(below, middle) <= GAP) return
      const strip = {
        ...{ from, to, isOutside: isRim || isTop || !found.length },
        low: [heightAt(below, from), heightAt(below, to)] as [number, number],
        high: [heightAt(above, from), heightAt(above, to)] as [number, number],
      } as Strip
      strip.space = strip
      found.push(strip)
    }
    for (const { low, high } of built.sort((a, b) => a.at - b.at)) {
      add(low)
      // A shape from 0 to 10 may hold one from 2 to 5: `below` then stays at 10, or the part from
      // 5 on would count as free.
      if (heightAt(high, middle) > heightAt(below, middle)) below = high
    }
    add(flat(FAR), true)
    return found
  }

  private rootOf(strip: Strip): Strip {
    let root = strip
    while (root.space !== root) root = root.space
    strip.space = root
    return root
  }
  private join(one: Strip, other: Strip): void {
    const [a, b] = [this.rootOf(one), this.rootOf(other)]
    a.space = b
    b.isOutside ||= a.isOutside
  }

  /** The same for all points of one space; nothing in a wall. */
  spaceAround({ x, y }: Point): object | undefined {
    const own = this.strips.find(({ from, to, low, high }) => {
      const share = (x - from) / (to - from)
      const at = ([a, b]: [number, number]) => a + (b - a) * share
      return share >= 0 && share <= 1 && y > at(low) && y < at(high)
    })
    return own && this.rootOf(own)
  }

  /** Of the closed space in which a point lies. Nothing in a wall, and 0 where it is open. */
  areaAround(point: Point): number | undefined {
    const root = this.spaceAround(point) as Strip | undefined
    if (!root || root.isOutside) return root && 0
    // Each strip is a trapezium: 4000 wide, 3000 high at one side and 2000 at the other, it adds
    // 4000 * 5000 / 2 = 10000000.
    return this.strips
      .filter((strip) => this.rootOf(strip) === root)
      .reduce((sum, { from, to, low, high }) => sum + ((to - from) * (high[0] - low[0] + high[1] - low[1])) / 2, 0)
  }
}
