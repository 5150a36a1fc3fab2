import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, cross, distance, dot, leftNormal, mul, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { MaterialName } from '../../shared/materials.ts'

/** One arm of the pillar, along a wall. */
export interface PillarLeg {
  startPoint: Point
  endPoint: Point
  width: number
}

export interface CornerPillarProps {
  /** The corner, in the drawing like all points of the pillar. */
  position: Point
  dataArray: PillarLeg[]
  material: MaterialName | string
  drawingRatio: number
  /** Of its filling, in degrees. */
  hatchAngle?: number
  hatchVisible: boolean
  hatchLayerId?: string | null
  wallIds: string[]
}

interface Arm {
  direction: Point
  length: number
  half: number
}

/** Corners of arms at a sharp angle are cut off this many widths away. */
const SPIKE = 4

/** Where the left edge of one arm meets the right edge of the next one counter-clockwise. */
function between(position: Point, a: Arm, b: Arm): Point[] {
  const left = along(position, leftNormal(a.direction), a.half)
  const right = along(position, leftNormal(b.direction), -b.half)
  const turn = cross(a.direction, b.direction)
  if (Math.abs(turn) > 1e-6) {
    const away = cross(sub(right, left), b.direction) / turn
    const meeting = along(left, a.direction, away)
    if (distance(meeting, position) <= SPIKE * 2 * Math.max(a.half, b.half)) return [meeting]
  }
  return samePoint(left, right) ? [left] : [left, right]
}

/** The corners of the whole outline, counter-clockwise. */
export function cornerPillarOutline({ position, dataArray }: CornerPillarProps): Point[] {
  const arms = dataArray
    .filter(({ startPoint, endPoint }) => !samePoint(startPoint, endPoint))
    .map(({ startPoint, endPoint, width }) => ({
      direction: unit(sub(endPoint, startPoint)),
      length: distance(startPoint, endPoint),
      half: width / 2,
    }))
    .sort((a, b) => Math.atan2(a.direction.y, a.direction.x) - Math.atan2(b.direction.y, b.direction.x))
  const points = arms.flatMap((arm, i) => {
    const end = along(position, arm.direction, arm.length)
    const aside = mul(leftNormal(arm.direction), arm.half)
    const next = arms[(i + 1) % arms.length]
    // A single arm ends square at its corner.
    const corner = arms.length > 1 ? between(position, arm, next) : [add(position, aside), sub(position, aside)]
    return [sub(end, aside), add(end, aside), ...corner]
  })
  return points.filter((point, i) => !samePoint(point, points[(i + 1) % points.length]))
}

export const GeoCornerPillar = {
  /** Lines once round. */
  getCustomPropsAttrs(props: CornerPillarProps): TemplateRecord[] {
    const points = cornerPillarOutline(props)
    return points.map(({ x, y }, i) => {
      const to = points[(i + 1) % points.length]
      return { typeName: ObjectNameEnum.Line, x1: x, y1: y, x2: to.x, y2: to.y }
    })
  },
  /** A leg grows and shrinks in its own direction. Nothing when the point lies behind it. */
  dragLeg({ startPoint, endPoint }: PillarLeg, point: Point): Point | undefined {
    const direction = unit(sub(endPoint, startPoint))
    const length = dot(sub(point, startPoint), direction)
    return length > DEFAULT_TOL ? along(startPoint, direction, length) : undefined
  },
} as const
