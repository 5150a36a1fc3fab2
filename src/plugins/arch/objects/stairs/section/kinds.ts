import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, lerp, midPoint, samePoint } from '#geometry/base/vec.ts'
import { nearestOnSegment } from '#geometry/line/lineMath.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { crossings } from '../cut.ts'
import { boardThickness, cutOutline, ownLanding } from './outline.ts'
import { finishOffset, stepCorners, topOf, treadsOf } from './profile.ts'
import type { Segment } from './rail.ts'
import { type FlightProps, isCutFlight, riseOf, StairKind } from './sectionProps.ts'
import { bareEnds, beamOf, slabEnds, slabThickness } from './underside.ts'

/** The flights that one is joined to; a seen one stands behind those that are cut. */
export interface Neighbours {
  below?: FlightProps
  above?: FlightProps
  /** Whether anything is joined to it, and whether something stands at its top. */
  isJoined?: boolean
  hasTop?: boolean
}

/** What a flight draws, in its own frame. */
export interface FlightDrawing {
  /** The outline of a cut flight, the steps of a seen one. */
  path: Point[]
  isClosed: boolean
  lines: Segment[]
  /** The finish of a cut flight, which has a layer of its own. */
  finish: Point[]
}

// ----- behind others -----

const closed = (ring: readonly Point[]) => [...ring, ring[0]]

function hides(ring: readonly Point[], point: Point): boolean {
  if (isPointInPoly(point, ring)) return true
  return ring.some((end, i) => {
    const start = ring.at(i - 1) as Point
    return distance(nearestOnSegment(start, end, point), point) < 1e-3
  })
}

/** The pieces of a line that stand before or beside the outlines. */
export function visiblePieces([start, end]: Segment, outlines: readonly (readonly Point[])[]): Segment[] {
  if (distance(start, end) < 1e-6) return []
  const met = outlines.flatMap((ring) => crossings(start, end, closed(ring))).sort((a, b) => a - b)
  const stops = [0, ...met, 1]
  return stops.slice(1).flatMap((to, i): Segment[] => {
    const piece: Segment = [lerp(start, end, stops[i]), lerp(start, end, to)]
    const isSeen = distance(...piece) > 1e-6 && !outlines.some((ring) => hides(ring, midPoint(...piece)))
    return isSeen ? [piece] : []
  })
}

/** The steps up to where they pass behind the flight above. */
export function visibleSteps(corners: readonly Point[], above?: FlightProps): Point[] {
  if (!above) return [...corners]
  const path = isCutFlight(above) ? closed(cutOutline(above)) : stepCorners(above, { finished: true })
  const met = corners
    .slice(1)
    .flatMap((end, i) => crossings(corners[i], end, path).map((t) => ({ i, point: lerp(corners[i], end, t) })))
  if (!met.length) return [...corners]
  const away = ({ point }: { point: Point }) => distance(point, above.position)
  const last = met.reduce((best, one) => (away(one) > away(best) + DEFAULT_TOL ? one : best))
  return [...corners.slice(0, last.i + 1), last.point]
}

// ----- what is seen below the steps -----

/** Closes the foot and the top of a flight with an L-shaped end. */
export function endLines(flight: FlightProps, [first, last]: Segment): [Segment, Segment] {
  const { plateThickness, stairThickness = 0 } = flight
  const beam = beamOf(flight)
  const below = last.y - plateThickness
  if (beam) {
    const [start] = bareEnds(flight)
    return [
      [first, start],
      [
        { x: beam.foot.x, y: last.y - (topOf(flight).y - beam.foot.y) },
        { x: last.x, y: below },
      ],
    ]
  }
  return [
    [first, { x: first.x, y: first.y - plateThickness }],
    [slabEnds(flight)[1], { x: last.x + riseOf(flight) * stairThickness, y: below }],
  ]
}

/** From below the foot round the thickened slab to the underside of the upper landing. */
export function deltaPath(flight: FlightProps): Point[] {
  const thickness = slabThickness(flight)
  const [start] = bareEnds(flight)
  const [lower, upper] = bareEnds(flight, thickness)
  const [[below], [, end]] = [slabEnds(flight), slabEnds(flight, thickness)]
  const hasBeam = Boolean(beamOf(flight))
  return [hasBeam ? start : { x: start.x, y: below.y }, lower, hasBeam ? upper : end, slabEnds(flight)[1]]
}

/** Its end at the top depends on what the flight is joined to. */
export function deltaUnderside(flight: FlightProps, { isJoined, hasTop }: Neighbours): Segment {
  const thickness = slabThickness(flight)
  const [lower, upper] = bareEnds(flight, thickness)
  const endsBare = isJoined && (!hasTop || beamOf(flight))
  return [lower, endsBare ? upper : slabEnds(flight, thickness)[1]]
}

/** Underside and back of every board. */
export function boardLines(flight: FlightProps): Segment[] {
  const board = boardThickness(flight)
  if (!board) return []
  return treadsOf(stepCorners(flight, { finished: !isCutFlight(flight) })).flatMap(([start, end]): Segment[] => {
    const [from, to] = [start, end].map(({ x, y }) => ({ x, y: y - board }))
    return [
      [from, to],
      [to, end],
    ]
  })
}

function sideLines(flight: FlightProps, neighbours: Neighbours): Segment[] {
  const top = topOf(flight)
  const [foot, head] = endLines(flight, [flight.position, top])
  if (flight.stairKind === StairKind.DELTA) {
    const [start, lower] = deltaPath(flight)
    const underside = deltaUnderside(flight, neighbours)
    // Up to the landing where it ends below it.
    const rest: Segment[] = samePoint(underside[1], head[0]) ? [] : [[underside[1], head[1]]]
    return [[flight.position, start], [start, lower], underside, ...rest]
  }
  const [low, high] = beamOf(flight) ? [foot[1], slabEnds(flight)[1]] : slabEnds(flight)
  return [foot, [foot[1], low], [low, high], head]
}

// ----- the whole -----

/** The finished surface of a cut flight and of its landings. */
function finishPath(flight: FlightProps): Point[] {
  if (!isCutFlight(flight) || !(flight.surfaceLayerThickness > 0)) return []
  const rise = riseOf(flight)
  const { x, y } = finishOffset(flight)
  const [foot, top] = [flight.position, topOf(flight)]
  const corners = stepCorners(flight, { finished: true })
  const outer = foot.x - rise * ownLanding(flight, 'foot')
  const far = top.x + rise * ownLanding(flight, 'top')
  const start = ownLanding(flight, 'foot')
    ? [
        { x: outer, y: foot.y },
        { x: outer, y: foot.y + y },
      ]
    : [{ x: foot.x + x, y: foot.y }]
  return [...start, ...corners, { x: far, y: top.y + y }, { x: far, y: top.y }]
}

export function drawFlight(flight: FlightProps, neighbours: Neighbours = {}): FlightDrawing {
  const boards = boardLines(flight)
  if (isCutFlight(flight))
    return { path: cutOutline(flight), isClosed: true, lines: boards, finish: finishPath(flight) }
  const cuts = [neighbours.below, neighbours.above].filter((one) => one !== undefined).filter(isCutFlight)
  const outlines = cuts.map(cutOutline)
  return {
    path: visibleSteps(stepCorners(flight, { finished: true }), neighbours.above),
    isClosed: false,
    lines: [...boards, ...sideLines(flight, neighbours)].flatMap((line) => visiblePieces(line, outlines)),
    finish: [],
  }
}
