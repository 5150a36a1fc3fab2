import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'

/** Sides of a car whose door is below it. */
export type CarSide = 'back' | 'left' | 'right'

export interface ElevatorProps {
  /** Along the wall with its door. */
  elevatorWidth: number
  elevatorDepth: number
  doorWidth: number
  /** "中分" opens in its middle, "旁开" to one side. */
  doorType: string
  /** A message identifier. */
  elevatorCategory: string
  counterweightSide: CarSide
  /** From the car, and how thick it is; 0 where the shaft has no room for it. */
  counterweightGap: number
  counterweightDepth: number
}

export const defaultElevator: ElevatorProps = {
  elevatorWidth: 1600,
  elevatorDepth: 1400,
  doorWidth: 900,
  doorType: '中分',
  elevatorCategory: 'arch.elevator.buildingElevator',
  counterweightSide: 'back',
  counterweightGap: 50,
  counterweightDepth: 150,
}

const path = (points: readonly Point[]): TemplateRecord[] =>
  points.slice(1).map((point, i) => ({
    typeName: ObjectNameEnum.Line,
    x1: points[i].x,
    y1: points[i].y,
    x2: point.x,
    y2: point.y,
  }))

/** The corners of the counterweight, once round. It is a little over half as long as the car there. */
function counterweight({ elevatorWidth, elevatorDepth, ...props }: ElevatorProps): Point[] {
  const { counterweightSide: side, counterweightGap: gap, counterweightDepth: depth } = props
  if (!(depth > 0)) return []
  const isBehind = side === 'back'
  const half = (isBehind ? elevatorWidth : elevatorDepth) * 0.3
  const near = (isBehind ? elevatorDepth : elevatorWidth) / 2 + gap
  const corners = [
    { x: -half, y: near },
    { x: half, y: near },
    { x: half, y: near + depth },
    { x: -half, y: near + depth },
  ]
  const turned = corners.map(({ x, y }) => (isBehind ? { x, y } : side === 'left' ? { x: -y, y: x } : { x: y, y: -x }))
  return [...turned, turned[0]]
}

/** The car with its diagonals, open towards its door, and the counterweight beside it. Its middle is the origin. */
export function elevatorRecords(props: ElevatorProps): TemplateRecord[] {
  const { elevatorWidth, elevatorDepth, doorWidth } = props
  const [x, y] = [elevatorWidth / 2, elevatorDepth / 2]
  const door = Math.min(doorWidth, elevatorWidth) / 2
  const walls = [
    { x: -door, y: -y },
    { x: -x, y: -y },
    { x: -x, y },
    { x, y },
    { x, y: -y },
    { x: door, y: -y },
  ]
  const diagonals = [-1, 1].flatMap((side) =>
    path([
      { x: -x, y: -y * side },
      { x, y: y * side },
    ]),
  )
  return [...path(walls), ...diagonals, ...path(counterweight(props))]
}
