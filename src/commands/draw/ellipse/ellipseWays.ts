import { directionAngle, toRadian } from '#geometry/base/angle.ts'
import type { EllipseRecord, Point } from '#geometry/base/types.ts'
import { distance as lengthOf, midPoint } from '#geometry/base/vec.ts'
import { distance, point, type Step, steps, turnBy } from '../steps.ts'

/** By the ends of one axis or from the centre. The rest is half the other axis, or how far a circle is tilted. */
export const ellipseTypes = ['axis', 'axisTilted', 'center', 'centerTilted'] as const
export type EllipseType = (typeof ellipseTypes)[number]

export interface EllipseWay {
  steps: [Step<Point>, Step<Point>, Step<number>]
  centerOf(a: Point, b: Point): Point
  build(a: Point, b: Point, rest: number): EllipseRecord | undefined
  /** The other way of giving the rest. */
  other: [type: EllipseType, intlId: string, abbreviation: string]
}

const ends = {
  axis: steps(point('cmd.ellipse.firstEnd'), point('cmd.ellipse.secondEnd')),
  center: steps(point('cmd.ellipse.centerOf'), point('cmd.ellipse.axisEnd')),
}

export function ellipseWay(type: EllipseType): EllipseWay {
  const isTilted = type.endsWith('Tilted')
  const kind = type.startsWith('axis') ? 'axis' : 'center'
  const centerOf = kind === 'axis' ? midPoint : (a: Point) => a
  const rest = isTilted
    ? turnBy('cmd.ellipse.tiltOf', { from: centerOf })
    : distance('cmd.ellipse.otherAxis', { from: centerOf })
  return {
    steps: [...ends[kind], rest],
    centerOf,
    build(a, b, value) {
      const center = centerOf(a, b)
      const rx = lengthOf(center, b)
      const ry = Math.abs(isTilted ? rx * Math.cos(toRadian(value)) : value)
      // A circle that is seen from its edge is a line.
      if (!(ry > 1e-6 * rx)) return undefined
      return { cx: center.x, cy: center.y, rx, ry, angle: directionAngle(center, b) }
    },
    other: isTilted ? [kind, 'word.length', 'L'] : [`${kind}Tilted`, 'word.turn', 'R'],
  }
}
