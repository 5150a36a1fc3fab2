import type { Point } from '#geometry/base/types.ts'
import { along, distance, dot, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { linesCrossing } from '#geometry/line/lineMath.ts'
import { type Axis, type End, endPoint, otherEnd, positionOn } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { pieceProps } from '../../../objects/wall/edits.ts'
import { joinFields, nextField, previousField } from '#plugins/shared/joints/links.ts'
import { linkedWall, openingsOf } from '../../../objects/wall/links.ts'
import { writeAxis } from '../../../objects/wall/wallAxis.ts'
import type { Wall, WallParams } from '../../../objects/wall/wallProps.ts'
import { arcOfRadius } from '../drawWall/wallShapes.ts'

/** With a radius the corner is rounded, with two distances it is cut off; without any of them the walls meet. */
export interface CornerValues {
  firstDis: number
  secondDis: number
  arcRadius: number
}

/** A straight wall, and where somebody has clicked it. */
export interface PickedWall {
  wall: Wall
  pos: Point
}

export interface CornerWall {
  wall: Wall
  /** Where it meets the other one. */
  end: End
  props: WallParams
}

export interface WallCorner {
  walls: [CornerWall, CornerWall]
  createWall?: WallParams
  /** What had bridged them before. */
  destroyWall?: Wall
}

/** The end of a wall that goes to the crossing: a wall that runs past it keeps the part on which it was clicked. */
function endAt({ wall: { axis }, pos }: PickedWall, crossing: Point): End {
  const at = positionOn(axis, crossing)
  const slack = JOINT / (axis.getLength() || 1)
  if (at <= slack) return 'start'
  if (at >= 1 - slack) return 'end'
  return positionOn(axis, pos) < at ? 'end' : 'start'
}

/** The wall that an earlier cut or rounded corner has left between two others. One with a door in it is none. */
export function pickChamferWall(first: Wall, second: Wall, end: End): Wall | undefined {
  const [left, right] = [previousField(end), nextField(end)].map((field) => first.customedProps[field])
  const bridge = left && left === right ? linkedWall(first, left) : undefined
  if (!bridge || bridge === second || openingsOf(bridge).length) return undefined
  return joinFields.some((field) => linkedWall(bridge, bridge.customedProps[field]) === second) ? bridge : undefined
}

/** How far each wall ends before the crossing. */
function cutsOf({ firstDis, secondDis, arcRadius }: CornerValues, v: Point, w: Point): [number, number] {
  if (!arcRadius) return firstDis && secondDis ? [firstDis, secondDis] : [0, 0]
  const half = Math.acos(dot(v, w)) / 2
  const tangent = arcRadius / Math.tan(half)
  return [tangent, tangent]
}

/** Nothing when the walls run side by side, or are too short for the corner. */
export function joinWalls(first: PickedWall, second: PickedWall, values: CornerValues): WallCorner | undefined {
  const [a, b] = [first.wall.axis, second.wall.axis]
  const crossing = linesCrossing(a.start, a.end, b.start, b.end)
  if (!crossing) return undefined
  const arms = [first, second].map((picked) => {
    const end = endAt(picked, crossing)
    const far = endPoint(picked.wall.axis, otherEnd(end))
    return { wall: picked.wall, end, far, way: unit(sub(far, crossing)) }
  })
  const cuts = cutsOf(values, arms[0].way, arms[1].way)
  if (arms.some(({ far }, i) => !(distance(far, crossing) - cuts[i] > JOINT))) return undefined
  const stops = arms.map(({ way }, i) => along(crossing, way, cuts[i]))
  const walls = arms.map(({ wall, end, far }, i): CornerWall => {
    const axis = end === 'end' ? new GeoLine(far, stops[i]) : new GeoLine(stops[i], far)
    return { wall, end, props: { ...wall.customedProps, ...writeAxis(axis) } }
  }) as [CornerWall, CornerWall]

  const [{ wall, end }] = arms
  const destroyWall = samePoint(endPoint(wall.axis, end), crossing, JOINT)
    ? undefined
    : pickChamferWall(wall, second.wall, end)
  if (!cuts[0]) return { walls, destroyWall }
  // In the direction of the first wall, so that its sides go on.
  const [from, to] = end === 'end' ? stops : stops.toReversed()
  const axis: Axis | undefined = values.arcRadius
    ? arcOfRadius(from, to, values.arcRadius, crossing)
    : new GeoLine(from, to)
  return axis && { walls, destroyWall, createWall: pieceProps(wall.customedProps, axis) }
}
