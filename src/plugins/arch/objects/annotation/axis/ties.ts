import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type ChainItem, measuredPoints } from '#database/entities/dimension/continued/chain.ts'
import { withTies } from '#database/entities/dimension/continued/ties.ts'
import { type AssociationOption, goesWith } from '#database/entities/dimension/holds.ts'
import type { DbLine } from '#database/entities/line/line.ts'
import { countPointsBbox, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, cross, distance, dot, leftNormal, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { axisTest } from '../../../shared/axisLayers.ts'
import type { AxisDimensionProps } from './axisProps.ts'
import {
  type Bubble,
  bubblesOf,
  leaderDirection,
  movedBy,
  partAlong,
  type Side,
  sides,
  turnedBy,
  withAll,
} from './bubbles.ts'

/** Numbers go with the axes at whose ends they stand, and so do the dimensions between them. */

/** Axes nearer than this stand on one line. */
const NEAR = 1

const runsThrough = ([start, end]: readonly Point[], point: Point, way: Point): boolean => {
  const own = unit(sub(end, start))
  return Math.abs(cross(own, way)) < 1e-3 && Math.abs(cross(own, sub(point, start))) < NEAR
}
const nearestEnd = (ends: readonly Point[], point: Point): Point =>
  distance(ends[0], point) <= distance(ends[1], point) ? ends[0] : ends[1]

/** Of an axis in several pieces the one that ends nearest by. */
export type FindAxis = (point: Point, way: Point) => { axis: DbEntity; end: Point } | undefined

export function axesAt(drawing: DbDrawing, points: readonly Point[]): FindAxis {
  const isAxis = axisTest(drawing)
  const axes = drawing
    .searchEntities(expandBbox(countPointsBbox(points), NEAR))
    .filter((entity): entity is DbLine => entity.typeName === 'line' && isAxis(entity))
    .map((axis) => ({ axis, ends: axis.getEndPoints() }))
  return (point, way) => {
    const found = axes
      .filter(({ ends }) => runsThrough(ends, point, way))
      .map(({ axis, ends }) => ({ axis, end: nearestEnd(ends, point) }))
    return found.toSorted((a, b) => distance(a.end, point) - distance(b.end, point))[0]
  }
}

export const startsOf = (props: AxisDimensionProps): Point[] =>
  sides.flatMap((side) => bubblesOf(props, side).map(({ from }) => from.start))

export const withAxes = (props: AxisDimensionProps, find: FindAxis): AxisDimensionProps =>
  withAll(props, (bubble) => {
    const { on: _old, ...from } = bubble.from
    const found = find(from.start, leaderDirection(bubble))
    return { ...bubble, from: found ? { ...from, on: [found.axis.selId] } : from }
  })

/** The same for a chain that measures from axis to axis. */
export function chainOnAxes(items: readonly ChainItem[], find: FindAxis): ChainItem[] {
  const points = measuredPoints(items)
  const across = leftNormal(unit(sub(points[points.length - 1], points[0])))
  const ties = points.map((point) => {
    const found = find(point, across)
    return found && { on: [found.axis.selId], away: dot(sub(found.end, point), across) }
  })
  return withTies(items, ties)
}

export const axisNames = (props: AxisDimensionProps): string[] =>
  sides.flatMap((side) => bubblesOf(props, side).flatMap(({ from }) => from.on ?? []))

/** Which of the bubbles is meant: those of both ends count in turn. */
const numberOf = (side: Side, place: number): number => 2 * place + side

/** How the numbers go with an axis, in the frame of the drawing. */
export function linksToAxis(
  drawing: DbDrawing,
  props: AxisDimensionProps,
  entity: DbEntity,
  former: DbEntity,
): AssociationOption[] {
  const grips = former.getGripPoints()
  const ends = former.getEndPoints()
  if (ends.length !== 2) return []
  return sides.flatMap((side) =>
    bubblesOf(props, side).flatMap((bubble, place) => {
      const { on, start } = bubble.from
      if (!on || !goesWith(drawing, on, entity) || !runsThrough(ends, start, leaderDirection(bubble))) return []
      const end = nearestEnd(ends, start)
      const gripPointIndex = grips.findIndex((grip) => samePoint(grip, end))
      return [{ associationType: numberOf(side, place), gripPointIndex, beside: sub(end, start) }]
    }),
  )
}

/** By how much all axes of a row have turned whose ends are known before and after. */
function turnOf(rows: readonly (readonly Bubble[])[], places: ReadonlyMap<number, Point>): number {
  const [first = 0, ...others] = rows[0].map(({ from }, place) => {
    const far = rows[1][place]?.from.start
    const [to, farTo] = sides.map((side) => places.get(numberOf(side, place)))
    if (!far || !to || !farTo) return 0
    const [was, now] = [sub(far, from.start), sub(farTo, to)]
    return Math.atan2(cross(was, now), dot(was, now))
  })
  return others.every((turn) => Math.abs(turn - first) < 1e-6) ? first : 0
}

/**
 * The row after its axes have gone elsewhere. Each takes its numbers at both ends sideways; along the axes a row moves
 * only as a whole, and only so it turns.
 */
export function withMovedAxes(props: AxisDimensionProps, places: ReadonlyMap<number, Point>): AxisDimensionProps {
  const rows = sides.map((side) => bubblesOf(props, side))
  const turn = turnOf(rows, places)
  if (Math.abs(turn) > 1e-6)
    return withAll(props, (bubble, place, side) => {
      const to = places.get(numberOf(side, place)) ?? bubble.from.start
      return movedBy(turnedBy(bubble, turn), sub(to, bubble.from.start))
    })
  const offsetOf = (side: Side, place: number, { from }: Bubble) => {
    const to = places.get(numberOf(side, place))
    return to && sub(to, from.start)
  }
  const both = sides.map((side) =>
    rows[side].map((bubble, place) => {
      const offset = offsetOf(side, place, bubble)
      const onwards = offset && partAlong(offset, leaderDirection(bubble))
      return offset && onwards && { onwards, across: sub(offset, onwards) }
    }),
  )
  const together = both.map((row) => {
    const first = row.find(Boolean)?.onwards
    const isCommon = first && row.every((one) => one && samePoint(one.onwards, first, 1e-3))
    return isCommon ? first : { x: 0, y: 0 }
  })
  return withAll(props, (bubble, place, side) => {
    const across = (both[side][place] ?? both[1 - side][place])?.across ?? { x: 0, y: 0 }
    const shift = add(together[side], across)
    return shift.x || shift.y ? movedBy(bubble, shift) : bubble
  })
}
