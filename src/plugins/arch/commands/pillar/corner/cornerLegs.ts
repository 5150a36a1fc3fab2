import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { linesCrossing } from '#geometry/line/lineMath.ts'
import { type End, endPoint, isArc, leaving } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import type { PillarLeg } from '../../../objects/pillar/geoCornerPillar.ts'
import { endsAt } from '../../../objects/wall/links.ts'
import { realMidLine } from '../../../objects/wall/midLines.ts'
import { isWall, type Wall } from '../../../objects/wall/wallProps.ts'

/** Of a new leg. */
const LEG = 500
/** Walls whose directions differ by a smaller sine run on in one line. */
const STRAIGHT = 1e-3

export interface WallArm {
  wall: Wall
  end: End
}

/** The walls at the end of one that is nearer to a point, that one first. */
export function armsNear(wall: Wall, point: Point): WallArm[] {
  const { axis } = wall
  const end = distance(axis.start, point) < distance(axis.end, point) ? 'start' : 'end'
  const joint = endPoint(axis, end)
  const { drawing, parentId } = wall
  const box = expandBbox({ minX: joint.x, minY: joint.y, maxX: joint.x, maxY: joint.y }, JOINT)
  const others = drawing.searchEntities(box).filter((one) => isWall(one) && !one.isDestroyed() && one !== wall)
  return [wall, ...(others as (typeof wall)[])]
    .filter((one) => one.parentId === parentId)
    .flatMap((one) => endsAt(one, joint).map((at) => ({ wall: one, end: at })))
}

/** Where the middles of the walls meet, which need not be where their axes do. */
export function middleOf(arms: readonly WallArm[]): Point {
  const [first, ...others] = arms
  const line = realMidLine(first.wall)
  const way = leaving(first.wall.axis, first.end)
  const joint = endPoint(first.wall.axis, first.end)
  for (const { wall, end } of others) {
    if (isArc(wall.axis) || isArc(first.wall.axis)) return joint
    if (Math.abs(cross(way, leaving(wall.axis, end))) < STRAIGHT) continue
    const other = realMidLine(wall)
    return linesCrossing(line.start, line.end, other.start, other.end) ?? joint
  }
  return endPoint(line, first.end)
}

/** The corner and a leg along each wall, as wide as that. */
export function cornerLegs(arms: readonly WallArm[]): { position: Point; dataArray: PillarLeg[] } {
  const position = middleOf(arms)
  const dataArray = arms.map(({ wall: { axis, leftWidth, rightWidth }, end }) => ({
    startPoint: position,
    endPoint: along(position, leaving(axis, end), LEG),
    width: leftWidth + rightWidth,
  }))
  return { position, dataArray }
}

/** Of each leg the part that lies beyond the corner: what the others are wide there. */
export function extraLengths(legs: readonly PillarLeg[]): number[] {
  const ways = legs.map(({ startPoint, endPoint }) => unit(sub(endPoint, startPoint)))
  return ways.map((way, i) =>
    ways.reduce((most, other, j) => {
      const turn = i === j ? 0 : Math.abs(cross(way, other))
      return turn < STRAIGHT ? most : Math.max(most, legs[j].width / 2 / turn)
    }, 0),
  )
}

export const legName = (index: number): string => String.fromCharCode(65 + (index % 26))

/** What the panel shows of a corner pillar, and the legs as they were when it opened. */
export interface CornerPillarState {
  dataArray: PillarLeg[]
  extraDis: readonly number[]
  opening: readonly PillarLeg[]
}

const round = (length: number) => Math.round(length * 100) / 100

/** With what lies beyond the corner. */
export const pillarLengthList = ({ dataArray, extraDis }: Pick<CornerPillarState, 'dataArray' | 'extraDis'>) =>
  dataArray.map(({ startPoint, endPoint }, i) => round(distance(startPoint, endPoint) + extraDis[i]))

/**
 * A leg gets another length in the direction that it had at first: one of no length has none any more. False when it
 * would end before its corner; then it ends there.
 */
export function handleLengthChange(index: number, length: number, state: CornerPillarState): boolean {
  const { dataArray, extraDis, opening } = state
  const extra = extraDis[index]
  const isLong = length >= extra
  const { startPoint, endPoint } = opening[index]
  const way = samePoint(startPoint, endPoint) ? { x: 1, y: 0 } : unit(sub(endPoint, startPoint))
  const to = along(dataArray[index].startPoint, way, isLong ? length - extra : 0)
  state.dataArray = dataArray.with(index, { ...dataArray[index], endPoint: to })
  return isLong
}
