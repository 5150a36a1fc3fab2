import { normalizeDegrees, toDegree, toRadian, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, cross, distance, dot, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { Leader } from '../../../objects/annotation/lead/leadDimension.ts'

export interface LeadOptions {
  /** The first leader is held at `angle`, in degrees. */
  fixedAngle: boolean
  angle: number
  /** Further leaders run beside the first one, or end on its line; else all meet at the start of the texts. */
  others: 'meeting' | 'parallel' | 'collinear'
  sameLengthLeadLine: boolean
}

/** The place nearest to the pointer on a line that leans towards it. */
export function getPointByFixedAngle(linePoint: Point, degrees: number, pointer: Point): Point {
  const { x, y } = sub(pointer, linePoint)
  const seen = normalizeDegrees(toDegree(Math.atan2(y, x)))
  const isLeaning = seen <= 90 || (seen >= 180 && seen <= 270)
  const way = unitAt(toRadian(isLeaning ? degrees : 180 - degrees))
  return along(linePoint, way, dot(sub(pointer, linePoint), way))
}

/** Texts are written along the user's x axis, which runs at `level` (radians). */
export function leadShape(
  [tip, second, third, ...others]: readonly Point[],
  options: LeadOptions,
  level: number,
): { start: Point; end: Point; polylines: Leader[] } | undefined {
  if (!second) return undefined
  const knee = options.fixedAngle ? getPointByFixedAngle(tip, options.angle + toDegree(level), second) : second
  if (samePoint(tip, knee)) return undefined
  const line = unitAt(level)
  const end = third ? along(knee, line, dot(sub(third, knee), line)) : knee
  const first: Leader = [knee, tip]
  return { start: knee, end, polylines: [first, ...others.map((point) => further(point, first, line, options))] }
}

function further(point: Point, [knee, tip]: Leader, line: Point, options: LeadOptions): Leader {
  const { others, sameLengthLeadLine } = options
  const way = unit(sub(tip, knee))
  let bend = knee
  let end = point
  if (others === 'collinear') end = along(knee, way, dot(sub(point, knee), way))
  else if (others === 'parallel') {
    const turn = cross(line, way)
    // A leader along the texts has nothing beside it.
    if (Math.abs(turn) > 1e-9) bend = add(knee, scaleTo(line, cross(sub(point, knee), way) / turn))
  }
  if (sameLengthLeadLine && others !== 'collinear' && !samePoint(bend, end))
    end = along(bend, unit(sub(end, bend)), distance(knee, tip))
  return [bend, end]
}
const scaleTo = ({ x, y }: Point, by: number): Point => ({ x: x * by, y: y * by })
