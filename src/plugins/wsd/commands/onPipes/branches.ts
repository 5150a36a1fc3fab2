import type { Point } from '#geometry/base/types.ts'
import { cross, distance, dot, sub } from '#geometry/base/vec.ts'
import { direction, footOnLine } from '#geometry/line/lineMath.ts'

/** A main pipe and what leads from it, square to it, to the places beside it. */
export interface Branched {
  branches: [Point, Point][]
  /** The ends of the main pipe, longer where a place lies beyond. */
  main: [Point, Point]
}

/** Places whose feet are closer share their branch. */
const TOGETHER = 1
/** On the pipe nothing has to lead there. */
const ON_PIPE = 1e-3

export function branchesTo(places: readonly Point[], [start, end]: readonly [Point, Point]): Branched {
  const way = direction(start, end)
  const seen = places
    .map((place) => {
      const foot = footOnLine(start, end, place)
      return {
        place,
        foot,
        at: dot(sub(foot, start), way),
        away: distance(place, foot),
        side: Math.sign(cross(way, sub(place, foot))),
      }
    })
    .sort((a, b) => a.at - b.at)
  const branches: { foot: Point; at: number; side: number; place: Point; away: number }[] = []
  for (const one of seen) {
    if (one.away <= ON_PIPE) continue
    const known = branches.findLast(({ at, side }) => side === one.side && one.at - at < TOGETHER)
    // The farthest one says how long the shared branch is.
    if (!known) branches.push({ ...one })
    else if (one.away > known.away) Object.assign(known, { place: one.place, away: one.away })
  }
  const [first, last] = [seen.at(0), seen.at(-1)]
  return {
    branches: branches.map(({ foot, place }) => [foot, place]),
    main: [first && first.at < 0 ? first.foot : start, last && last.at > distance(start, end) ? last.foot : end],
  }
}
