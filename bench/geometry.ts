/*
 * Measures how many intersections and nearest-point searches the geometry classes manage in a
 * second, without a browser or server. `geometryBench` builds lists of random curves from a fixed
 * seed, so each run works on the same shapes, and `measure` goes through them again and again for
 * a set time. Building the curves happens before the clock starts.
 */
import { GeoArc } from '#geometry/arc/arc.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { GeoSpline } from '#geometry/spline/spline.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar } from '#geometry/base/vec.ts'

export interface Speed {
  name: string
  /** Millions a second. */
  perSecond: number
}

const COUNT = 1000
const WARM_UP = 100
const MEASURED = 500

/**
 * The seed must not be 0 or a multiple of the modulus, or it would stay at 0. From 42 the next
 * seed is 705,894, so `random(0, 10000)` gives about 3.29. The products stay far below 2^53 and
 * are therefore exact.
 */
function randoms(seed: number): (low: number, high: number) => number {
  return (low, high) => {
    seed = (seed * 16807) % 2147483647
    return low + (seed / 2147483647) * (high - low)
  }
}

const many = <T>(make: () => T): T[] => Array.from({ length: COUNT }, make)

/** Runs through the list until the time is up; the sum keeps the work from being left out as useless. */
function measure(name: string, work: (i: number) => number): Speed {
  let sum = 0
  const runFor = (milliseconds: number) => {
    const start = performance.now()
    let elapsed = 0
    let rounds = 0
    // The clock is read once in a round of 1000 calls, so that reading it hardly weighs on the
    // result.
    for (; elapsed < milliseconds; rounds++) {
      for (let i = 0; i < COUNT; i++) sum += work(i)
      elapsed = performance.now() - start
    }
    // Calls per millisecond divided by 1000 are millions a second: 5000 rounds in 500 ms give 10.
    return (rounds * COUNT) / elapsed / 1000
  }
  // The result is dropped; this run gives the engine time to optimise the code.
  runFor(WARM_UP)
  const perSecond = runFor(MEASURED)
  if (Number.isNaN(sum)) throw new Error(`${name} gave no numbers`)
  return { name, perSecond }
}

/** How fast curves the size of a building plan are met and snapped to, in millions a second. */
export function geometryBench(): Speed[] {
  const random = randoms(42)
  const point = (): Point => ({ x: random(0, 10000), y: random(0, 10000) })
  const line = () => new GeoLine(point(), point())
  const arc = () => {
    const [center, radius, from, sweep] = [point(), random(500, 5000), random(0, 6), random(0.5, 6)]
    // The sweep is between 0.5 and 6 radians, so less than a full turn, and above half a turn the
    // arc has to be marked as the large one.
    return new GeoArc(polar(center, radius, from), polar(center, radius, from + sweep), radius, sweep > Math.PI, false)
  }
  /** Ten fit points along a winding way. */
  const spline = () => {
    let [at, direction] = [point(), random(0, 6)]
    const way = Array.from({ length: 10 }, () => {
      direction += random(-1, 1)
      at = polar(at, 1000, direction)
      return at
    })
    return new GeoSpline('fitPoint', way, 3, [], [], false, 'Chord')
  }
  const [lines, otherLines, arcs, otherArcs] = [many(line), many(line), many(arc), many(arc)]
  const [splines, pointers] = [many(spline), many(point)]
  const crossings = (name: string, a: GeoCurve[], b: GeoCurve[]) =>
    measure(name, (i) => a[i].intersectWith(b[i]).length)
  return [
    crossings('crossings of line × line', lines, otherLines),
    crossings('crossings of line × arc', lines, arcs),
    crossings('crossings of arc × arc', arcs, otherArcs),
    measure('nearest point on a spline', (i) => splines[i].getNearest(pointers[i]).minDist),
  ]
}
