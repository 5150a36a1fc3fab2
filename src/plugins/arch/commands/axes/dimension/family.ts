import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbLine } from '#database/entities/line/line.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { unitAt } from '#geometry/base/angle.ts'
import { countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, leftNormal, negate, sub, unit } from '#geometry/base/vec.ts'
import type { GeoLine } from '#geometry/line/line.ts'
import { axisTest } from '../../../shared/axisLayers.ts'

/** Parallel axes, as they are numbered together. */

/** The ends of an axis: that on the side of the numbers, and the other one. */
export type Ends = readonly [near: Point, far: Point]

export interface AxisFamily {
  /** From the far ends to the near ones, of length 1. */
  out: Point
  /** As one reads: from left to right, or from the bottom up. */
  axes: Ends[]
  /** Level axes have letters. */
  isLevel: boolean
}

/** Axes nearer than this stand on one line. */
const SAME_LINE = 1
const PARALLEL = 1e-3

export const isParallel = (a: GeoLine, b: GeoLine): boolean =>
  Math.abs(cross(unit(sub(a.end, a.start)), unit(sub(b.end, b.start)))) < PARALLEL

interface Piece {
  /** Across the axes. */
  place: number
  span: [from: number, to: number]
}

/**
 * All axes from the first picked one to the last. One in several pieces counts once. Axes of another plan that stands in
 * line with this one have no part in it.
 */
export function familyBetween(
  drawing: DbDrawing,
  first: GeoLine,
  last: GeoLine,
  clicked: Point,
  userAngle: number,
): AxisFamily {
  const way = unit(sub(first.end, first.start))
  const out = distance(clicked, first.end) <= distance(clicked, first.start) ? way : negate(way)
  const right = unitAt(userAngle)
  const isLevel = Math.abs(dot(out, right)) > Math.abs(cross(out, right))
  const normal = leftNormal(out)
  const reading = isLevel ? leftNormal(right) : right
  const across = dot(normal, reading) < 0 ? negate(normal) : normal

  const origin = first.start
  const pieceOf = ({ start, end }: { start: Point; end: Point }): Piece => {
    const [a, b] = [start, end].map((point) => dot(sub(point, origin), out))
    return { place: dot(sub(start, origin), across), span: [Math.min(a, b), Math.max(a, b)] }
  }
  const picked = [first, last].map(pieceOf)
  const [from, to] = [Math.min(...picked.map(({ span }) => span[0])), Math.max(...picked.map(({ span }) => span[1]))]
  const [left, right2] = [Math.min(picked[0].place, picked[1].place), Math.max(picked[0].place, picked[1].place)]

  const isAxis = axisTest(drawing)
  const found = drawing
    .searchEntities(countPointsBbox([first.start, first.end, last.start, last.end]))
    .filter(
      (entity): entity is DbLine => entity.typeName === ObjectNameEnum.Line && entity.selectable && isAxis(entity),
    )
    .map((entity) => entity.toGeo())
    .filter((line) => distance(line.start, line.end) > SAME_LINE && isParallel(line, first))
    .map(pieceOf)
    .filter(({ place, span }) => {
      const isBetween = place > left - SAME_LINE && place < right2 + SAME_LINE
      return isBetween && span[1] > from && span[0] < to
    })
  const axes: Piece[] = []
  for (const { place, span } of [...picked, ...found].toSorted((a, b) => a.place - b.place)) {
    const same = axes.at(-1)
    if (same && place - same.place < SAME_LINE)
      same.span = [Math.min(same.span[0], span[0]), Math.max(same.span[1], span[1])]
    else axes.push({ place, span })
  }
  return {
    out,
    isLevel,
    axes: axes.map(({ place, span }) => {
      const at = (reach: number) => along(along(origin, across, place), out, reach)
      return [at(span[1]), at(span[0])]
    }),
  }
}

/** The axis of the family on which a line lies. */
export const axisOn = ({ axes, out }: AxisFamily, point: Point): Ends | undefined =>
  axes.find(([near]) => Math.abs(cross(out, sub(point, near))) < SAME_LINE)
