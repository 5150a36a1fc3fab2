import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, dot, leftNormal, negate, sub } from '#geometry/base/vec.ts'
import { type Axis, directionOf, travelAt } from '#plugins/shared/joints/axis.ts'
import { placesAlong } from '../../../shared/placing/arranging.ts'
import { runAlong, type Way } from './runs.ts'

/** Where a gully stands, with its long side along the kerb. */
export interface InletPlace {
  position: Point
  /** Degrees. */
  rotate: number
}

/** Of a gully of scale 1: its middle stands so far off the line that it touches. */
const HALF_DEPTH = 250
/** Ends of a kerb count as well. */
const ON_LINE = 1e-3

const along1 = (axis: Axis, foot: Point): number => (toDegree(directionOf(travelAt(axis, foot))) + 360) % 360

/** Beside the line, on the side of a point. */
export function inletBeside(axis: Axis, foot: Point, towards: Point, scale: number): InletPlace {
  const normal = leftNormal(travelAt(axis, foot))
  const out = dot(sub(towards, foot), normal) < 0 ? negate(normal) : normal
  return { position: along(foot, out, HALF_DEPTH * scale), rotate: along1(axis, foot) }
}

/** 1 stands on the near side of the line as seen from the well, 2 behind it, anything else on it. */
function inletFor(axis: Axis, foot: Point, well: Point, { location, scale }: Connecting): InletPlace {
  const beside = inletBeside(axis, foot, well, scale)
  if (location === 1) return beside
  if (location === 2) return { ...beside, position: along(foot, sub(foot, beside.position), 1) }
  return { ...beside, position: foot }
}

export interface Connecting {
  location: number
  scale: number
}

/** Square to the line that the well faces first. Nothing when it stands beyond all of them. */
export function squareInlet({ pieces }: Way, well: Point, connecting: Connecting): InletPlace | undefined {
  const feet = pieces.flatMap((axis) => {
    const foot = axis.getNearest(well).snapPos
    const isSquare = Math.abs(dot(sub(well, foot), travelAt(axis, foot))) <= ON_LINE * Math.max(1, distance(well, foot))
    return isSquare ? [{ axis, foot }] : []
  })
  const [first] = feet.sort((a, b) => distance(a.foot, well) - distance(b.foot, well))
  return first && inletFor(first.axis, first.foot, well, connecting)
}

/** At the place that was clicked. */
export const slantingInlet = ({ piece }: Way, clicked: Point, well: Point, connecting: Connecting): InletPlace =>
  inletFor(piece, piece.getNearest(clicked).snapPos, well, connecting)

/** Further ones along the same line, as far off it as the last one. */
export const inletsAlong = (way: Way, from: Point, to: Point, spacing: number): InletPlace[] =>
  placesAlong(runAlong(way, from, to), spacing).map(({ point, travel }) => ({
    position: point,
    rotate: (toDegree(directionOf(travel)) + 360) % 360,
  }))
