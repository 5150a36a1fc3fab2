import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, cross, distance, leftNormal, samePoint } from '#geometry/base/vec.ts'
import { linesCrossing } from '#geometry/line/lineMath.ts'
import { type Axis, type End, endPoint, leaving } from '../joints/axis.ts'

/** So far beyond the joint, in widths, a corner may reach; sharper ones are cut off. */
const LONGEST_CORNER = 2

/** The notch that two wide strokes leave on the outside of their common end: what closes it, and its tip. */
export function cornerTriangles(a: Axis, atEnd: End, b: Axis, itsEnd: End, width: number): Point[][] {
  const joint = endPoint(a, atEnd)
  const [v, w] = [leaving(a, atEnd), leaving(b, itsEnd)]
  const turn = cross(v, w)
  if (!(width > 0) || Math.abs(turn) < 1e-6) return []
  const half = (width / 2) * Math.sign(turn)
  const first = along(joint, leftNormal(v), -half)
  const second = along(joint, leftNormal(w), half)
  const tip = linesCrossing(first, add(first, v), second, add(second, w))
  const notch = [joint, first, second]
  return tip && distance(joint, tip) <= LONGEST_CORNER * width ? [notch, [first, tip, second]] : [notch]
}

/** At which ends two lines meet. */
export function commonEnd(a: Axis, b: Axis): [own: End, its: End] | undefined {
  for (const own of ['start', 'end'] as const)
    for (const its of ['start', 'end'] as const) if (samePoint(endPoint(a, own), endPoint(b, its))) return [own, its]
  return undefined
}

export const filled = (loops: readonly Point[][]): TemplateRecord => ({
  typeName: ObjectNameEnum.Hatch,
  patternName: 'SOLID',
  solidFill: true,
  patternScale: 50,
  patternAngle: 0,
  pathGraphics: JSON.stringify(
    loops.map((corners) =>
      corners.map(({ x: x1, y: y1 }, i) => {
        const { x: x2, y: y2 } = corners[(i + 1) % corners.length]
        return { typeName: ObjectNameEnum.Line, x1, y1, x2, y2 }
      }),
    ),
  ),
})
