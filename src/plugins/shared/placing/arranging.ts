import { directionAngle, unitAt } from '#geometry/base/angle.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { add, along, distance, dot, rotateVector, sub, unit } from '#geometry/base/vec.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import { transformItems } from '#geometry/polyline/items.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { type Axis, isArc, pointOn, travelAt } from '../joints/axis.ts'

/** Where things stand that are placed in numbers: along lines and arcs, and in the rows and columns of a rectangle. */

/** More than this is a slip of the pointer or of a number. */
export const MOST_PLACES = 5000
/** What a length may be too short by, since one at a slant is never exact. */
const SLACK = 1e-6

const upTo = (count: number, place: (i: number) => number): number[] =>
  count >= 1 && count <= MOST_PLACES ? Array.from({ length: Math.floor(count) }, (_, i) => place(i)) : []

// ----- along a way -----

/**
 * Distances from the start of a way for a number of things. `margin` is what stays free at both ends, as a part of the
 * distance between two of them. A single one stands in the middle.
 */
export function placesByCount(way: number, count: number, margin = 0): number[] {
  if (!(way > 0)) return []
  const wanted = Math.floor(count)
  if (wanted === 1) return [way / 2]
  const step = way / (2 * margin + wanted - 1)
  return upTo(wanted, (i) => step * (i + margin))
}

/** At a fixed distance from each other, from the start on. Nothing on a way that is shorter than this distance. */
export function placesByInterval(way: number, interval: number, margin = 0): number[] {
  if (!(interval > 0) || way < interval - SLACK) return []
  return upTo(Math.ceil((way - SLACK) / interval), (i) => interval * (i + margin)).filter((at) => at <= way + SLACK)
}

export interface Place {
  point: Point
  /** The way on from there, of length 1. */
  travel: Point
}

const placeOn = (axis: Axis, position: number): Place => {
  const point = pointOn(axis, Math.min(position, 1))
  return { point, travel: travelAt(axis, point) }
}

/** The place at a distance from the start, measured along the line or arc. */
export const placeAt = (axis: Axis, from: number): Place => placeOn(axis, from / axis.getLength())

/** How much of an axis lies within a straight distance of its start; more than 1 when all of it does. */
function reached(axis: Axis, straight: number): number {
  if (!isArc(axis)) return straight / axis.getLength()
  const half = straight / 2 / axis.radius
  return half > 1 ? Infinity : (2 * Math.asin(half) * axis.radius) / axis.getLength()
}

/**
 * Places at a spacing along lines and arcs that go on in each other. The spacing goes on round their corners, and on arcs
 * it is the straight distance from one place to the next.
 */
export function placesAlong(run: readonly Axis[], spacing: number, isStartTaken = true): Place[] {
  if (!(spacing > 0)) return []
  const places: Place[] = []
  /** How far the first place on the next piece is from its start. */
  let ahead = isStartTaken ? spacing : 0
  for (const axis of run) {
    const way = axis.getLength()
    if (!(way > 0)) continue
    const step = reached(axis, spacing)
    const first = reached(axis, ahead)
    const count = Math.floor((1 + SLACK / way - first) / step) + 1
    if (!(count >= 1)) {
      ahead -= distance(axis.start, axis.end)
      continue
    }
    if (places.length + count > MOST_PLACES) return []
    for (let i = 0; i < count; i++) places.push(placeOn(axis, first + i * step))
    ahead = spacing - distance(places[places.length - 1].point, axis.end)
  }
  return places
}

// ----- in a rectangle -----

/** The first corner, the one beside it along the rows, the opposite one, and the one beside it across the rows. */
export type Corners = readonly [Point, Point, Point, Point]

/** The rectangle between two opposite corners whose rows run at an angle, in radians. */
export function turnedRectangle(from: Point, to: Point, angle: number): Corners {
  const rows = unitAt(angle)
  const beside = along(from, rows, dot(sub(to, from), rows))
  return [from, beside, to, add(from, sub(to, beside))]
}

/** The one of the four directions at right angles that is nearest to an axis, all in radians. */
export function squareTo(angle: number, axis: number): number {
  const quarter = Math.PI / 2
  const turns = Math.round((angle - axis) / quarter - 1e-9)
  return angle - turns * quarter
}

/**
 * The rectangle around an outline, along its longest straight side. Its rows run as nearly as that goes along the axis
 * of whoever asks.
 */
export function rectangleAround(outline: readonly PolylineItem[], axis = 0): Corners {
  // Of sides that are equally long the first one, however they are turned.
  const lengthOf = ({ startPoint, endPoint }: PolylineItem) => Math.round(distance(startPoint, endPoint))
  const [longest] = outline.filter(({ type }) => type === 'line').sort((a, b) => lengthOf(b) - lengthOf(a))
  const angle = longest ? squareTo(directionAngle(longest.startPoint, longest.endPoint), axis) : axis
  const turned = transformItems(outline, new Matrix().rotate(-angle))
  const { minX, minY, maxX, maxY } = new GeoPolyline(turned).getBbox()
  const corner = (x: number, y: number) => rotateVector({ x, y }, angle)
  return turnedRectangle(corner(minX, minY), corner(maxX, maxY), angle)
}

/** How things are spread over one side of a rectangle. */
export interface Spread {
  count: number
  spacing: number
  /** From the edge to the first one, and from the last one to the other edge. */
  edge: number
}

/** `margin` is what stays free at the edges, as a part of the spacing. */
export function spreadByCount(side: number, count: number, margin: number): Spread {
  const places = placesByCount(side, count, margin)
  return { count: places.length, spacing: places.length > 1 ? places[1] - places[0] : 0, edge: places[0] ?? 0 }
}

/** As many as fit, in the middle of the side; one always does. */
export function spreadByDistance(side: number, spacing: number, margin: number): Spread {
  if (!(spacing > 0) || !(side > 0)) return { count: 0, spacing: 0, edge: 0 }
  const count = Math.max(Math.floor((side + SLACK) / spacing - 2 * margin) + 1, 1)
  return { count, spacing: count > 1 ? spacing : 0, edge: (side - (count - 1) * spacing) / 2 }
}

/** Row after row: the one of a row and a column is number `row * columns + column`. */
export interface Grid {
  points: readonly Point[]
  rows: number
  columns: number
}

const EMPTY: Grid = { points: [], rows: 0, columns: 0 }

/** The rows run along the first side of the rectangle, and the first one begins at its first corner. */
export function gridIn([corner, beside, , across]: Corners, inRow: Spread, inColumn: Spread): Grid {
  const [rows, columns] = [inColumn.count, inRow.count]
  if (!(rows * columns >= 1 && rows * columns <= MOST_PLACES)) return EMPTY
  const [right, up] = [unit(sub(beside, corner)), unit(sub(across, corner))]
  const points = Array.from({ length: rows * columns }, (_, i) => {
    const [row, column] = [Math.floor(i / columns), i % columns]
    const inFirst = along(corner, right, inRow.edge + column * inRow.spacing)
    return along(inFirst, up, inColumn.edge + row * inColumn.spacing)
  })
  return { points, rows, columns }
}

/** What joins neighbours: along the rows, or along the columns. */
export type GridWay = 'row' | 'column'

/** The numbers of the things in each row, or in each column, in their order. */
export function linesOf({ rows, columns }: Grid, way: GridWay): number[][] {
  const [lines, inLine] = way === 'row' ? [rows, columns] : [columns, rows]
  return Array.from({ length: lines }, (_, line) =>
    Array.from({ length: inLine }, (_, i) => (way === 'row' ? line * columns + i : i * columns + line)),
  )
}

/**
 * Where lines run along the rows, one column joins them, and the other way round: the one nearest to a point. Of two that
 * are as near the later one is meant.
 */
export function jumperNear(grid: Grid, way: GridWay, point: Point): number[] {
  const away = (line: number[]) => distanceToSegment(grid.points[line[0]], grid.points[line[line.length - 1]], point)
  return linesOf(grid, way === 'row' ? 'column' : 'row').reduce<number[]>(
    (best, line) => (best.length && away(best) < away(line) ? best : line),
    [],
  )
}
