import { GeoArc } from '#geometry/arc/arc.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { mirrors, similarityOf } from '#database/entities/base/motions.ts'
import { type Axis, isArc, parallel, transformedAxis } from '#plugins/shared/joints/axis.ts'
import type { WallProps } from '../../shared/contacts.ts'

export type AxisProps = Pick<WallProps, 'type' | 'start' | 'end' | 'radius' | 'largeArc' | 'sweep'>
export type Widths = Pick<WallProps, 'leftWidth' | 'rightWidth'>
export type Side = 'left' | 'right'

export const axisOf = ({ type, start, end, radius, largeArc, sweep }: AxisProps): Axis =>
  type === 'arc' ? new GeoArc(start, end, radius ?? 0, Boolean(largeArc), Boolean(sweep)) : new GeoLine(start, end)

/** What a wall stores of its axis. */
export function writeAxis(axis: Axis): AxisProps {
  const ends = { start: copyPoint(axis.start), end: copyPoint(axis.end) }
  if (!isArc(axis)) return { type: 'line', ...ends }
  return { type: 'arc', ...ends, radius: axis.radius, largeArc: axis.isLargeArc, sweep: axis.isSweep }
}

/** One face of a wall that meets no other. */
export const faceOf = (axis: Axis, { leftWidth, rightWidth }: Widths, side: Side): Axis =>
  parallel(axis, side === 'left' ? leftWidth : -rightWidth)

type Insulated = {
  leftInsulation?: boolean
  rightInsulation?: boolean
  leftInsulationWidth?: number
  rightInsulationWidth?: number
}

/** With what stands on the left on the right, as a mirror shows the wall. */
export const swappedSides = <P extends Widths & Insulated>(wall: P): P => ({
  ...wall,
  leftWidth: wall.rightWidth,
  rightWidth: wall.leftWidth,
  leftInsulation: wall.rightInsulation,
  rightInsulation: wall.leftInsulation,
  leftInsulationWidth: wall.rightInsulationWidth,
  rightInsulationWidth: wall.leftInsulationWidth,
})

/** Widths keep their size and, in a mirror, change sides. */
export function transformedWall<P extends AxisProps & Widths & Insulated>(wall: P, tf: MatrixRecord): P {
  const moved = { ...wall, ...writeAxis(transformedAxis(axisOf(wall), tf)) }
  return mirrors(tf) ? swappedSides(moved) : moved
}

/** A wall as a block shows it: there its widths are scaled as well. */
export function placedWall<P extends AxisProps & Widths & Insulated>(wall: P, tf: MatrixRecord): P {
  const { factor } = similarityOf(tf) ?? { factor: 1 }
  const { leftWidth, rightWidth, leftInsulationWidth = 0, rightInsulationWidth = 0 } = wall
  const sizes = { leftWidth, rightWidth, leftInsulationWidth, rightInsulationWidth }
  const scaled = Object.fromEntries(Object.entries(sizes).map(([key, size]) => [key, size * factor]))
  return transformedWall({ ...wall, ...scaled }, tf)
}
