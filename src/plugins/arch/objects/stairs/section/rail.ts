import type { Point } from '#geometry/base/types.ts'
import { lerp, midPoint, pointTowards } from '#geometry/base/vec.ts'
import { stepCorners, topOf, treadsOf } from './profile.ts'
import { type FlightProps, RailingType } from './sectionProps.ts'

/** Between the two posts on a tread. */
export const RAIL_DIST = 135

/** Foot and head of a post, or both ends of an edge. */
export type Segment = [Point, Point]

const raised = ({ x, y }: Point, by: number): Point => ({ x, y: y + by })

/** Two posts on every tread, from below; first the one at the nosing. */
export function railPosts(flight: FlightProps): Segment[] {
  const { armrestHeight = 0 } = flight
  return treadsOf(stepCorners(flight, { finished: true })).flatMap(([nosing, end]) => {
    const middle = midPoint(nosing, end)
    return [nosing, end].map((towards): Segment => {
      const foot = pointTowards(middle, towards, RAIL_DIST / 2)
      return [foot, raised(foot, armrestHeight)]
    })
  })
}

/** The lower edge over the nosings, and the upper one of a rail on posts. */
export function armrestEdges(flight: FlightProps): Segment[] {
  const { armrestHeight = 0, armrestThickness = 0, surfaceLayerThickness, railing } = flight
  const [, nosing] = stepCorners(flight, { finished: true })
  const ends = [nosing, raised(topOf(flight), surfaceLayerThickness)]
  const edge = (by: number) => ends.map((end) => raised(end, by)) as Segment
  const lower = edge(armrestHeight - armrestThickness)
  return railing === RailingType.RAILING ? [lower, edge(armrestHeight)] : [lower]
}

/** The posts end at the lower edge of the armrest. */
export function postsToArmrest(flight: FlightProps): Segment[] {
  const [[start, end]] = armrestEdges(flight)
  return railPosts(flight).map(([foot, head]): Segment => {
    if (Math.abs(end.x - start.x) < 1e-9) return [foot, head]
    const { y } = lerp(start, end, (foot.x - start.x) / (end.x - start.x))
    return [foot, { x: foot.x, y }]
  })
}
