import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'
import { crossLines } from '#geometry/line/lineMath.ts'
import { isPointInPoly, polygonArea } from '#geometry/polygon/polygonMath.ts'
import { byAxes, pointInto, pointOutOf } from '../../../shared/ownAxes.ts'

export interface Segment {
  p1: Point
  p2: Point
}
export type Cell = Point[]

export const segmentsOf = (entity: DbEntity): Segment[] => {
  if (isDbLine(entity)) {
    const { x1, y1, x2, y2 } = entity.attrs
    return [{ p1: { x: x1, y: y1 }, p2: { x: x2, y: y2 } }]
  }
  const items = isDbPolyline(entity) ? entity.dataArray() : []
  return items.flatMap(({ type, startPoint: p1, endPoint: p2 }) => (type === 'line' ? [{ p1, p2 }] : []))
}

const TOL = 1e-4

const isVertical = ({ p1, p2 }: Segment) => Math.abs(p1.x - p2.x) < TOL
const isHorizontal = ({ p1, p2 }: Segment) => Math.abs(p1.y - p2.y) < TOL
const isWithin = (value: number, a: number, b: number) => value >= Math.min(a, b) - TOL && value <= Math.max(a, b) + TOL

/** Where a vertical and a horizontal line meet; any others never do. */
export function getIntersectionPoint(a: Segment, b: Segment): Point | undefined {
  const [upright, level] = isVertical(a) ? [a, b] : [b, a]
  if (!isVertical(upright) || !isHorizontal(level) || isVertical(level)) return undefined
  const [{ x }, { y }] = [upright.p1, level.p1]
  const doMeet = isWithin(x, level.p1.x, level.p2.x) && isWithin(y, upright.p1.y, upright.p2.y)
  return doMeet ? { x, y } : undefined
}
export const linesIntersect = (a: Segment, b: Segment): boolean => getIntersectionPoint(a, b) !== undefined

/** Left-lower, right-lower, right-upper, left-upper. */
export function normalizeRectangle(points: readonly Point[]): Cell {
  const byX = [...points].sort((a, b) => (Math.abs(a.x - b.x) < TOL ? a.y - b.y : a.x - b.x))
  const upwards = (a: Point, b: Point) => a.y - b.y
  const [[lowerLeft, upperLeft], [lowerRight, upperRight]] = [byX.slice(0, 2).sort(upwards), byX.slice(2).sort(upwards)]
  return [lowerLeft, lowerRight, upperRight, upperLeft]
}

const liesWithin = ([{ x: x1, y: y1 }, , { x: x2, y: y2 }]: Cell, [low, , high]: Cell) =>
  x1 >= low.x - TOL && y1 >= low.y - TOL && x2 <= high.x + TOL && y2 <= high.y + TOL

/** Whether one that was kept lies within it: then it is no cell, but several. */
export const isContainedByOtherRectangles = (cell: Cell, kept: readonly Cell[]): boolean =>
  kept.some((one) => liesWithin(one, cell))

/** Each cell once, without those that hold others; the smallest first. */
export function filterDuplicateRectangles(rectangles: readonly Cell[]): Cell[] {
  const kept: Cell[] = []
  for (const cell of rectangles.map(normalizeRectangle).sort((a, b) => polygonArea(a) - polygonArea(b)))
    if (!isContainedByOtherRectangles(cell, kept)) kept.push(cell)
  return kept
}

/** Pieces that lie in one line and touch are one line: a table may have been drawn side by side. */
function joined(segments: readonly Segment[], along: 'x' | 'y'): Segment[] {
  const across = along === 'x' ? 'y' : 'x'
  const forward = segments
    .map(({ p1, p2 }) => (p1[along] <= p2[along] ? { p1, p2 } : { p1: p2, p2: p1 }))
    .sort((a, b) =>
      Math.abs(a.p1[across] - b.p1[across]) < TOL ? a.p1[along] - b.p1[along] : a.p1[across] - b.p1[across],
    )
  const found: Segment[] = []
  for (const segment of forward) {
    const last = found.at(-1)
    const goesOn =
      last && Math.abs(last.p1[across] - segment.p1[across]) < TOL && segment.p1[along] <= last.p2[along] + TOL
    if (!goesOn) found.push(segment)
    else if (segment.p2[along] > last.p2[along]) found[found.length - 1] = { p1: last.p1, p2: segment.p2 }
  }
  return found
}

/** The cells between upright and level lines. */
export function extractCellsInLines(lines: readonly Segment[]): Cell[] {
  const uprights = joined(lines.filter(isVertical), 'y')
  const levels = joined(
    lines.filter((line) => isHorizontal(line) && !isVertical(line)),
    'x',
  )
  const cells: Cell[] = []
  for (const left of uprights)
    for (const low of levels) {
      const corner = getIntersectionPoint(left, low)
      if (!corner) continue
      // The next lines to the right and above that close a rectangle with this corner.
      const others = uprights.filter((one) => one.p1.x > corner.x + TOL && linesIntersect(one, low))
      const tops = levels.filter((one) => one.p1.y > corner.y + TOL && linesIntersect(one, left))
      for (const right of others) {
        const top = tops.find((one) => linesIntersect(one, right))
        if (!top) continue
        const [x, y] = [right.p1.x, top.p1.y]
        cells.push([corner, { x, y: corner.y }, { x, y }, { x: corner.x, y }])
        break
      }
    }
  return filterDuplicateRectangles(cells)
}

/** The same of tables that stand turned in the drawing. */
export const extractTurnedCells = (all: readonly Segment[]): Cell[] =>
  byAxes(all).flatMap(({ axes, lines }) =>
    extractCellsInLines(lines.map(({ p1, p2 }) => ({ p1: pointInto(axes, p1), p2: pointInto(axes, p2) }))).map((cell) =>
      cell.map((corner) => pointOutOf(axes, corner)),
    ),
  )

/** Of a line, by how much of its length it goes on at both ends beyond all that it crosses. */
const BEYOND = 0.01

/** Whether a line goes on at both ends, as the axes of a plan do and no line of a table. */
export function goesOn({ p1, p2 }: Segment, others: readonly Segment[]): boolean {
  const places = others.flatMap((other) => {
    const crossing = crossLines(p1, p2, other.p1, other.p2)
    return crossing && isWithin(crossing.t, 0, 1) && isWithin(crossing.u, 0, 1) ? [crossing.t] : []
  })
  return places.length > 0 && Math.min(...places) > BEYOND && Math.max(...places) < 1 - BEYOND
}

/** The smallest cell around a point. */
export const cellAround = (point: Point, cells: readonly Cell[]): Cell | undefined =>
  cells.filter((cell) => isPointInPoly(point, cell)).sort((a, b) => polygonArea(a) - polygonArea(b))[0]
