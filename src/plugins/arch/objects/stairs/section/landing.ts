import type { Point } from '#geometry/base/types.ts'
import { topOf } from './profile.ts'
import type { Segment } from './rail.ts'
import { type FlightProps, type PanelProps, riseOf, StaircaseConnectTypeEnum } from './sectionProps.ts'
import { beamOf, undersideOf } from './underside.ts'

const { LEFT_BOTTOM, RIGHT_BOTTOM, LEFT_TOP, RIGHT_TOP } = StaircaseConnectTypeEnum

/** What a landing draws: its four edges from the surface on clockwise, the beam below it, and its finish. */
export interface PanelDrawing {
  edges: [Segment, Segment, Segment, Segment]
  beam: Segment[]
  finish: Segment[]
}

export function panelCorners({ position: { x, y }, platformWidth, plateThickness }: PanelProps): Point[] {
  return [
    { x, y },
    { x: x + platformWidth, y },
    { x: x + platformWidth, y: y - plateThickness },
    { x, y: y - plateThickness },
  ]
}

/** Below the edge at the flight, from the edge inwards; not wider than the landing. */
function beamCorners(panel: PanelProps, flight: FlightProps | undefined): Point[] {
  const { stairConnectType, position, platformWidth, plateThickness } = panel
  const beam = flight && beamOf(flight)
  if (!beam || (stairConnectType !== LEFT_TOP && stairConnectType !== RIGHT_TOP)) return []
  const soffit = position.y - (topOf(flight).y - beam.foot.y)
  const width = Math.min(Math.abs(beam.back.x - beam.foot.x), platformWidth)
  const isLeft = stairConnectType === LEFT_TOP
  const edge = position.x + (isLeft ? platformWidth : 0)
  const inner = edge + (isLeft ? -width : width)
  return [
    { x: edge, y: soffit },
    { x: inner, y: soffit },
    { x: inner, y: position.y - plateThickness },
  ]
}

/** Clockwise from the left end of the surface, with the beam. */
export function panelOutline(panel: PanelProps, flight?: FlightProps): Point[] {
  const [first, second, third, fourth] = panelCorners(panel)
  const beam = beamCorners(panel, flight)
  if (!beam.length) return [first, second, third, fourth]
  return panel.stairConnectType === LEFT_TOP
    ? [first, second, ...beam, fourth]
    : [first, second, third, ...beam.toReversed()]
}

function edgesOf(panel: PanelProps, flight: FlightProps | undefined): Pick<PanelDrawing, 'edges' | 'beam'> {
  const [first, second, third, fourth] = panelCorners(panel)
  const edges: PanelDrawing['edges'] = [
    [first, second],
    [second, third],
    [third, fourth],
    [fourth, first],
  ]
  if (!flight || !panel.hasRelatedSectionStaircase) return { edges, beam: [] }
  const { stairConnectType: type } = panel
  const [edge, soffit, inner] = beamCorners(panel, flight)
  if (edge && type === LEFT_TOP) {
    edges[1] = [second, edge]
    edges[2] = [inner, fourth]
  } else if (edge) {
    edges[2] = [third, inner]
    edges[3] = [edge, first]
  }
  const beam: Segment[] = edge
    ? [
        [edge, soffit],
        [soffit, inner],
      ]
    : []
  // A flight that rises the other way passes the landing: its surface ends there.
  const isRising = riseOf(flight) === 1
  const underside = undersideOf(flight)
  const onSurface = underside.atLevel(first.y)
  if (type === LEFT_BOTTOM && !isRising) edges[0] = [first, flight.position]
  if (type === RIGHT_BOTTOM && isRising) edges[0] = [first, flight.position]
  if (type === LEFT_TOP && isRising) edges[0] = [first, onSurface]
  if (type === RIGHT_TOP && !isRising) {
    edges[0] = [onSurface, second]
    edges[3] = [onSurface, underside.atLevel(third.y)]
  }
  return { edges, beam }
}

const raised = ({ x, y }: Point, by: number): Point => ({ x, y: y + by })

/** Over the surface from its free end to the flight; above a flight it turns down the edge. */
function finishOf(panel: PanelProps, [start, end]: Segment): Segment[] {
  const { surfaceLayerThickness: t, plateThickness, stairConnectType: type } = panel
  if (!(t > 0) || !panel.hasRelatedSectionStaircase) return []
  const isLeft = type === LEFT_TOP || type === LEFT_BOTTOM
  const [free, near] = isLeft ? [start, end] : [end, start]
  const towards = isLeft ? t : -t
  const isTop = type === LEFT_TOP || type === RIGHT_TOP
  // The first riser of the flight has its own finish, which stands on the landing.
  const last = raised({ x: near.x + (isTop ? towards : -towards), y: near.y }, t)
  const over: Segment[] = [
    [free, raised(free, t)],
    [raised(free, t), last],
  ]
  return isTop ? [...over, [last, raised(last, -t - plateThickness)]] : over
}

export function drawPanel(panel: PanelProps, flight?: FlightProps): PanelDrawing {
  const { edges, beam } = edgesOf(panel, flight)
  return { edges, beam, finish: finishOf(panel, edges[0]) }
}
