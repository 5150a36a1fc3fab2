import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import type { BayKind } from './openingProps.ts'

/** The frame with its glass, and the slab that reaches beyond it: that far outside of the innermost line. */
const LINES = [0, 50, 100, 152]
const DEPTH = 600

/** How far the opening in the wall stands back from the ends of the whole window. */
const setBack = (kind: BayKind): number => (kind === doorWindowTypes.trapezoidalWindow ? 220 : 152)

export function bayPorts(kind: BayKind, width: number): { left: Point; right: Point } {
  const x = width / 2 - setBack(kind)
  return { left: { x: -x, y: 0 }, right: { x, y: 0 } }
}

const polyline = (points: readonly Point[]): TemplateRecord => ({
  typeName: ObjectNameEnum.PolylinePlus,
  closed: false,
  dataArray: points.slice(1).map((endPoint, i) => ({
    type: 'line',
    startPoint: points[i],
    endPoint,
    startWidth: 0,
    endWidth: 0,
  })),
})

/** In drawing units, in front of a wall of the given thickness. */
export function getBayWindowAttrs(kind: BayKind, width: number, thickness: number): TemplateRecord[] {
  const { x } = bayPorts(kind, width).right
  if (!(x > 0)) return []
  const face = thickness / 2
  const isSlanted = kind === doorWindowTypes.trapezoidalWindow
  const depth = isSlanted ? Math.min(DEPTH, x * 0.75) : DEPTH
  const last = LINES[LINES.length - 1]
  return LINES.map((beside) => {
    // Sides that run at 45° are farther apart along the wall than across.
    const foot = x + (isSlanted ? (beside / last) * setBack(kind) : beside)
    const corner = isSlanted ? x - depth + beside * Math.tan(Math.PI / 8) : foot
    const half: Point[] = [
      { x: foot, y: face },
      { x: corner, y: face + depth + beside },
    ]
    // The innermost line begins in the wall itself, at the edge of the opening.
    if (!beside) half.unshift({ x, y: 0 })
    return polyline([...half.map((p) => ({ x: -p.x, y: p.y })), ...half.toReversed()])
  })
}
