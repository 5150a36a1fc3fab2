import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import type { End } from '#plugins/shared/joints/axis.ts'
import { endPoint, pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import type { JoinField } from '#plugins/shared/joints/links.ts'
import type { LineParams } from '#plugins/shared/lines/connectionLine.ts'
import { type Span, shownPieces } from '#plugins/shared/lines/gaps.ts'
import { along, distance, dot, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { type EndShape, endShape, type Leg } from '../../../arch/objects/wall/corners.ts'
import { type BeamLineType, type BeamType, BeamTypeEnum } from '../../names.ts'

export interface BeamProps extends LineParams, Partial<Record<JoinField, string | null>> {
  start: Point
  end: Point
  width: number
  type: BeamType
  beamLineType: BeamLineType
  /** Beams that pass over this one: neither parts the other. */
  shelterIds?: string[]
}

export type BeamSpan = Pick<BeamProps, 'start' | 'end' | 'width' | 'type'>

const isSecondary = ({ type }: BeamSpan) => type === BeamTypeEnum.Sec

/** Beams meet like walls: main ones as if they were of the stronger material. */
const legOf = (beam: BeamSpan, end: End): Leg => ({
  end,
  wall: {
    ...{ type: 'line', start: beam.start, end: beam.end, drawingRatio: 1, partnerIds: [] },
    ...{ leftWidth: beam.width / 2, rightWidth: beam.width / 2 },
    material: isSecondary(beam) ? BeamTypeEnum.Sec : BeamTypeEnum.Main,
  },
})

const meetingAt = (joint: Point, beams: readonly BeamSpan[]): BeamSpan[] =>
  beams.filter(({ start, end }) => samePoint(start, joint, JOINT) || samePoint(end, joint, JOINT))
const legsAt = (joint: Point, beams: readonly BeamSpan[]): Leg[] =>
  beams.flatMap((beam) =>
    (['start', 'end'] as const).filter((end) => samePoint(beam[end], joint, JOINT)).map((end) => legOf(beam, end)),
  )

/** Corners lie so near to their joint, in widths. */
const SPIKE = 1.2

/** Beams at a sharp angle would meet in a long spike outside: it is cut off square, and each draws its half of the cut. */
function blunted(shape: EndShape, beam: BeamSpan, end: End, others: readonly BeamSpan[]): EndShape {
  const joint = beam[end]
  const way = unit(sub(beam[end === 'start' ? 'end' : 'start'], joint))
  const reach = SPIKE * Math.max(beam.width, ...others.map(({ width }) => width))
  const next = { ...shape }
  for (const side of ['left', 'right'] as const) {
    const tip = shape[side]
    const out = unit(sub(tip, joint))
    const isOutside = dot(out, way) < 0
    if (!isOutside || distance(tip, joint) <= reach) continue
    const cut = along(joint, out, reach)
    next[side] = along(tip, way, dot(sub(cut, tip), out) / dot(way, out))
    next.lines = [...next.lines, [next[side], cut]]
  }
  return next
}

function shapeAt(beam: BeamSpan, end: End, others: readonly BeamSpan[]): EndShape {
  const legs = legsAt(beam[end], others)
  const mains = legs.filter(({ wall }) => wall.material === BeamTypeEnum.Main)
  // A secondary beam stops at a main one that runs through, also where another goes on behind it.
  const seen = isSecondary(beam) && mains.length > 1 ? mains : legs
  const shape = endShape(legOf(beam, end), seen)
  // What ends freely ends at a column or a wall, and has no edge there.
  if (!seen.length) return { ...shape, lines: [] }
  return shape.isOpen ? blunted(shape, beam, end, meetingAt(beam[end], others)) : shape
}

export interface BeamCorners {
  startLeft: Point
  startRight: Point
  endLeft: Point
  endRight: Point
}

export function cornersOf({ start, end, width }: Omit<BeamSpan, 'type'>): BeamCorners {
  const axis = new GeoLine(start, end)
  const [left, right] = [axis.getOffsetCurves(width / 2), axis.getOffsetCurves(-width / 2)]
  return { startLeft: left.start, startRight: right.start, endLeft: left.end, endRight: right.end }
}

/** Where an edge lies beneath a beam. */
function hiddenBy(over: BeamSpan, edge: GeoLine): Span[] {
  const { startLeft, startRight, endLeft, endRight } = cornersOf(over)
  const found = [new GeoLine(startLeft, endLeft), new GeoLine(startRight, endRight)]
    .flatMap((other) => other.intersectWith(edge))
    .map((point) => positionOn(edge, point) * edge.getLength())
  return found.length === 2 ? [[Math.min(...found), Math.max(...found)]] : []
}

/** Where a line lies within a column. */
function coveredBy(column: readonly Point[], line: GeoLine): Span[] {
  const length = line.getLength()
  const cuts = column
    .flatMap((corner, i) => new GeoLine(corner, column[(i + 1) % column.length]).intersectWith(line))
    .map((point) => positionOn(line, point) * length)
  const places = [0, ...cuts, length].sort((a, b) => a - b)
  return places.slice(1).flatMap((to, i): Span[] => {
    const from = places[i]
    const isCovered = to > from && pointInPolygon(pointOn(line, (from + to) / 2 / length), column)
    return isCovered ? [[from, to]] : []
  })
}

/** What lies beside a beam and hides a part of it. */
export interface BeamCover {
  /** Beams that pass over it. */
  above?: readonly BeamSpan[]
  /** Outlines. */
  columns?: readonly (readonly Point[])[]
}

/** The edges of a beam among those that meet it, without what lies beneath others or in columns. */
export function beamEdges(
  beam: BeamSpan,
  meeting: readonly BeamSpan[],
  { above = [], columns = [] }: BeamCover = {},
): [Point, Point][] {
  const [start, end] = [shapeAt(beam, 'start', meeting), shapeAt(beam, 'end', meeting)]
  // An edge along the face of a column that holds the beam is covered too.
  const inset = beam.width / 100
  const edges: [GeoLine, number][] = [
    [new GeoLine(start.left, end.left), -inset],
    [new GeoLine(start.right, end.right), inset],
  ]
  // Short ones at a sharp angle lie within each other there: their inner edges would cross behind the far end.
  const way = sub(beam.end, beam.start)
  const seen = edges.filter(([edge]) => dot(sub(edge.end, edge.start), way) > 0)
  const shown = seen.flatMap(([edge, inwards]) => {
    const inner = columns.length ? edge.getOffsetCurves(inwards) : edge
    const hidden = columns.flatMap((column) => {
      // It comes out of a round or a turned column somewhere else than the edge itself.
      const ends = coveredBy(column, edge).flat()
      const atEdge = (place: number) => {
        const away = (end: number) => Math.abs(end - place)
        const [nearest] = ends.toSorted((a, b) => away(a) - away(b))
        return away(nearest) < beam.width / 10 ? nearest : place
      }
      return coveredBy(column, inner).map(([from, to]): Span => [atEdge(from), atEdge(to)])
    })
    return shownPieces(edge, [...hidden, ...above.flatMap((over) => hiddenBy(over, edge))])
  })
  const across = [...start.lines, ...end.lines].flatMap(([from, to]) => {
    const line = new GeoLine(from, to)
    return shownPieces(
      line,
      columns.flatMap((column) => coveredBy(column, line)),
    )
  })
  const drawn = [...shown, ...across].filter((piece) => piece.getLength() > JOINT)
  return drawn.map((piece) => [endPoint(piece, 'start'), endPoint(piece, 'end')])
}
