/*
 * Works out the end angles of the arc that a round dimension measures, and turns them under a
 * transform. Both functions keep one rule: from start to end the arc runs counter-clockwise.
 */
import { directionAngle } from '#geometry/base/angle.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { polar, transform } from '#geometry/base/vec.ts'
import { mirrors } from '../../base/motions.ts'
import type { RoundDimensionAttrs } from '../record.ts'
import type { Round } from '../roundChange.ts'

type Ends = Pick<RoundDimensionAttrs, 'extArcStartAngle' | 'extArcEndAngle'>

/** The ends of an arc as seen from its centre, counter-clockwise. */
export function extArcOf({ center, arc }: Round): Ends {
  // Both keys are present but undefined, so spreading the result over a record clears old angles.
  if (!arc) return { extArcStartAngle: undefined, extArcEndAngle: undefined }
  const [start, end] = [arc.start, arc.end].map((point) => directionAngle(center, point))
  return arc.isSweep
    ? { extArcStartAngle: end, extArcEndAngle: start }
    : { extArcStartAngle: start, extArcEndAngle: end }
}

/** They turn with the dimension. */
export function turnedArc({ extArcStartAngle: start, extArcEndAngle: end }: Ends, tf: MatrixRecord): Ends {
  // Tested by type, as 0 is a valid angle.
  if (typeof start !== 'number' || typeof end !== 'number') return {}
  const origin = { x: 0, y: 0 }
  const [first, second] = [start, end].map((angle) =>
    directionAngle(origin, transform(polar(origin, 1, angle), { ...tf, tx: 0, ty: 0 })),
  )
  // Mirroring reverses the sense, so the ends swap. At the y axis, 0 to 90 degrees becomes 90 to
  // 180; unswapped it would span 270.
  return mirrors(tf)
    ? { extArcStartAngle: second, extArcEndAngle: first }
    : { extArcStartAngle: first, extArcEndAngle: second }
}
