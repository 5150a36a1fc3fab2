import type { CoordinateService } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'

/** Corrections along the user's axes. */

export type Axis = 'x' | 'y'

/** The axis whose coordinate stays that of the base point: the one with the smaller offset, y when both are equal. */
export function orthoAxis(pos: Point, base: Point, system: CoordinateService): Axis {
  const from = system.applyToPoint(base, 'UCS')
  const to = system.applyToPoint(pos, 'UCS')
  return Math.abs(to.x - from.x) < Math.abs(to.y - from.y) ? 'x' : 'y'
}

/** Horizontally or vertically from the first given point. */
export function orthoPos(pos: Point, startPos: readonly Point[], system: CoordinateService): Point {
  const [base] = startPos
  if (!base) return pos
  const axis = orthoAxis(pos, base, system)
  const from = system.applyToPoint(base, 'UCS')
  return system.applyToPoint({ ...system.applyToPoint(pos, 'UCS'), [axis]: from[axis] }, 'WCS')
}

/** The nearest point of the grid; `skip` names a coordinate that stays as it is. */
export function findGridSnap(pos: Point, spacing: Point, system: CoordinateService, skip?: Axis): Point {
  const { x, y } = system.applyToPoint(pos, 'UCS')
  const round = (value: number, step: number) => (step > 0 ? Math.round(value / step) * step : value)
  return system.applyToPoint(
    { x: skip === 'x' ? x : round(x, spacing.x), y: skip === 'y' ? y : round(y, spacing.y) },
    'WCS',
  )
}
