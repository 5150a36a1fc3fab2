import { GeoArc } from '../arc/arc.ts'
import { GeoEllipseArc } from '../ellipse/ellipseArc.ts'
import { GeoLine } from '../line/line.ts'
import type { Point } from '../base/types.ts'
import { type EdgeKind, isSimple, kindOf, reversed, type SimpleCurve, trackOf } from './track.ts'

/** A place where curves end, meet or cross. */
export interface GraphPoint extends Point {
  id: number
  /** The edges that end here; one that begins and ends here is listed twice. */
  edges: number[]
  /** With which parameters splines pass, by the edge that each of them was at first. */
  splineInfo?: Map<number, number[]>
}

/** The piece of a curve between two such places. */
export interface GraphEdge {
  id: number
  start: GraphPoint
  end: GraphPoint
  typeName: EdgeKind
  /** The whole curve. */
  geo: SimpleCurve
  /** The piece itself. */
  splitgeo: SimpleCurve
  /** Where on the whole curve it starts and ends. */
  startU: number
  endU: number
  modelId: string
}

/** What is known of an edge before its piece is cut from the curve. */
type Span = Pick<GraphEdge, 'start' | 'end' | 'geo' | 'startU' | 'endU'>

/** The piece of the edge's curve between its ends. */
export function calHatchSplitEdge({ start, end, geo, startU, endU }: Span): SimpleCurve {
  if (geo instanceof GeoLine) return new GeoLine(start, end)
  const track = trackOf(geo)
  if (start === end && track.ring) return track.ring()
  return startU <= endU ? track.part(startU, endU) : reversed(track.part(endU, startU))
}

/** The same for an edge of which nobody knows where it comes from. */
export function edgeToGeo(edge: GraphEdge): SimpleCurve {
  if (!isSimple(edge.geo)) throw new Error('unexpected data')
  return calHatchSplitEdge(edge)
}

/** The same edge run backwards. */
export const changeEdgeStartAndEnd = (edge: GraphEdge): GraphEdge => ({
  ...edge,
  start: edge.end,
  end: edge.start,
  startU: edge.endU,
  endU: edge.startU,
  splitgeo: reversed(edge.splitgeo),
})

/** Cuts the piece anew after the ends have changed. What is left of an arc that now ends where it starts is a circle. */
export function shaped<T extends Span>(span: T): T & Pick<GraphEdge, 'splitgeo' | 'typeName'> {
  const splitgeo = calHatchSplitEdge(span)
  return Object.assign(span, { splitgeo, typeName: kindOf(splitgeo) })
}

/** Arcs without a direction run counter-clockwise: turned round, they have one. */
export function judgeEdges(edges: readonly GraphEdge[]): void {
  for (const edge of edges) {
    const { start, end, geo } = edge
    if (!(geo instanceof GeoArc || geo instanceof GeoEllipseArc) || typeof geo.isSweep === 'boolean') continue
    const back = reversed(geo)
    Object.assign(edge, { start: end, end: start, geo: back, splitgeo: back })
  }
}
