import type { Point } from '#geometry/base/types.ts'
import { add, cross, lerp, mul, samePoint, sub } from '#geometry/base/vec.ts'
import { crossings } from '../cut.ts'
import { cutOutline } from './outline.ts'
import { stepCorners } from './profile.ts'
import { armrestEdges, postsToArmrest, type Segment } from './rail.ts'
import { type FlightProps, isCutFlight, RailingType, riseOf } from './sectionProps.ts'

/** An armrest that reaches farther has pieces over the landings. */
export const ARM_EXTEND_DIST = 0

export type RailParams = Pick<FlightProps, 'railing' | 'armrestExtensionDistance'>

/** What a flight hides of those behind it. */
const shapeOf = (flight: FlightProps): Point[] => {
  if (!isCutFlight(flight)) return stepCorners(flight)
  const outline = cutOutline(flight)
  return [...outline, outline[0]]
}
const meetings = ([start, end]: Segment, path: readonly Point[]): Point[] =>
  crossings(start, end, path).map((t) => lerp(start, end, t))

/** The next flight that stands in front of a seen one. */
const inFront = (flights: readonly FlightProps[], i: number): FlightProps | undefined =>
  isCutFlight(flights[i]) ? undefined : flights[i + 1]

/** Where two lines would meet. */
function corner([a, b]: Segment, [c, d]: Segment): Point | undefined {
  const [first, second] = [sub(b, a), sub(d, c)]
  const area = cross(first, second)
  return Math.abs(area) < 1e-9 ? undefined : add(a, mul(first, cross(sub(c, a), second) / area))
}

/** Every list has a list for each flight, in the order in which they are climbed. */
export const RailingUtil = {
  /** Foot and head of the posts, as if every flight stood alone. */
  getOriginRailings({ railing }: RailParams, flights: readonly FlightProps[]): Segment[][] {
    return railing === RailingType.RAILING ? flights.map(postsToArmrest) : []
  },

  /**
   * The edges of the armrests, the lower one first. Those of neighbours run on until they meet. From the second flight on
   * the pieces that reach over the landing come first.
   */
  getOriginArmrests(params: RailParams, flights: readonly FlightProps[]): Segment[][] {
    const { railing = RailingType.NONE, armrestExtensionDistance: reach = 0 } = params
    if (railing === RailingType.NONE) return []
    const edges = flights.map((flight) => armrestEdges({ ...flight, railing }))
    const pieces: Segment[][] = flights.map(() => [])
    for (const [i, own] of edges.entries()) {
      if (!i) continue
      for (const [k, edge] of own.entries()) {
        const before = edges[i - 1][k]
        const meeting = corner(before, edge)
        if (!meeting) continue
        edges[i - 1][k] = [before[0], meeting]
        own[k] = [meeting, edge[1]]
        if (reach > ARM_EXTEND_DIST)
          pieces[i].push([meeting, { x: meeting.x + riseOf(flights[i - 1]) * reach, y: meeting.y }])
      }
    }
    return edges.map((own, i) => [...pieces[i], ...own])
  },

  /**
   * Posts of a seen flight end at the next one, and go on above it. They begin at the armrest of the flight before it.
   * What comes out above the next flight follows after the others.
   */
  getRailings(params: RailParams, flights: readonly FlightProps[]): Segment[][] {
    const armrests = RailingUtil.getOriginArmrests(params, flights)
    return RailingUtil.getOriginRailings(params, flights).map((origin, i) => {
      if (isCutFlight(flights[i])) return origin
      const next = inFront(flights, i)
      const shape = next ? shapeOf(next) : []
      const above: Segment[] = []
      const posts = origin.map(([foot, head]): Segment => {
        const [first, second, third] = meetings([foot, head], shape)
        if (second && !third && !samePoint(second, head)) above.push([second, head])
        return [foot, first ?? head]
      })
      for (const edge of armrests[i]) {
        const [, second] = meetings(edge, shape)
        if (second) above.push([second, edge[1]])
      }
      const upper = i > 0 && armrests[i - 1].at(-1)
      const begun = posts.map(([foot, head]): Segment => [(upper && meetings([foot, head], upper)[0]) || foot, head])
      return [...begun, ...above]
    })
  },

  /** As many as without breaks, in the same order. */
  getArmrests(params: RailParams, flights: readonly FlightProps[]): Segment[][] {
    return RailingUtil.getOriginArmrests(params, flights).map((edges, i) => {
      const next = inFront(flights, i)
      return next ? edges.map((edge): Segment => [edge[0], meetings(edge, shapeOf(next))[0] ?? edge[1]]) : edges
    })
  },

  /** Lines that were made of the posts and then of the armrests. Pieces over the landings count as posts. */
  splitRailingsAndArms<L>(
    { railing, armrestExtensionDistance: reach = 0 }: RailParams,
    lines: readonly L[],
    railPoints: readonly Segment[][],
    armsPoints: readonly Segment[][],
  ): { railings: L[]; armrests: L[] } {
    const count = railPoints.flat().length
    const [railings, armrests] = [lines.slice(0, count), lines.slice(count)]
    if (!(reach > ARM_EXTEND_DIST) || !armsPoints.length) return { railings, armrests }
    const pieces = railing === RailingType.RAILING ? 2 : 1
    let at = armsPoints[0].length
    for (const own of armsPoints.slice(1)) {
      railings.push(...armrests.splice(at, pieces))
      at += own.length - pieces
    }
    return { railings, armrests }
  },
} as const
