/*
 * Works out the outline around a detail and the point where a leader leaves it. The exported
 * functions read the same properties and keep no state. Sharp and rounded rectangles share one
 * step that turns two opposite corners into a middle, half sides and a corner radius along the
 * frame's own axes, so the outline and the leader's start agree. Circles are taken directly from
 * their middle and a point on them.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, clamp, distance, length, midPoint, pointTowards, rotateVector, sub } from '#geometry/base/vec.ts'
import { arcItem, lineItem } from '#geometry/polyline/items.ts'

export const FrameTypeEnum = { none: 0, circle: 1, rectangle: 2, rounded: 3 } as const

export interface FrameProps {
  /** The middle of a circle, or a corner. */
  startPoint: Point
  /** On the circle, or the opposite corner. */
  rangePoint?: Point
  indexFrameType: number
  indexFrameLineType: string
  drawingRatio?: number
  /**
   * Goes into the outline as it is, without being multiplied by `drawingRatio`.
   */
  indexFrameLineWidth: number
  /** Of round corners. */
  indexFrameChamfer: number
  /** Of the sides of a rectangle, in degrees. */
  indexFrameRotate: number
}

interface Box {
  center: Point
  half: Point
  corner: number
  angle: number
}

function boxOf(props: FrameProps, rangePoint: Point): Box {
  const { startPoint, indexFrameType, indexFrameChamfer, indexFrameRotate } = props
  const angle = toRadian(indexFrameRotate)
  // The diagonal is turned back by the frame's angle to read the sides along its own axes: a
  // diagonal of 400, 200 in a frame turned by 90 degrees gives half sides of 100 and 200.
  const across = rotateVector(sub(rangePoint, startPoint), -angle)
  const half = { x: Math.abs(across.x) / 2, y: Math.abs(across.y) / 2 }
  // A radius above the shorter half side would make the straight parts run backwards.
  const corner = indexFrameType === FrameTypeEnum.rounded ? clamp(indexFrameChamfer, 0, Math.min(half.x, half.y)) : 0
  return { center: midPoint(startPoint, rangePoint), half, corner, angle }
}

/** What is drawn around the detail. */
export function indexFrame(props: FrameProps): TemplateRecord[] {
  const { startPoint, rangePoint, indexFrameType, indexFrameLineType: lineType, drawingRatio = 100 } = props
  const { indexFrameLineWidth: width } = props
  if (!rangePoint || indexFrameType === FrameTypeEnum.none) return []
  const outline = (dataArray: unknown[]) => [
    { typeName: ObjectNameEnum.PolylinePlus, lineType, lineTypeScale: drawingRatio / 10, closed: true, dataArray },
  ]
  if (indexFrameType === FrameTypeEnum.circle) {
    // The circle is closed from two half arcs, so it needs the point across from `rangePoint`.
    const opposite = sub(add(startPoint, startPoint), rangePoint)
    const radius = distance(startPoint, rangePoint)
    const half = (from: Point, to: Point) => arcItem(from, to, width, width, false, false, radius)
    return outline([half(rangePoint, opposite), half(opposite, rangePoint)])
  }
  const { center, half, corner, angle } = boxOf(props, rangePoint)
  const at = (x: number, y: number) => add(center, rotateVector({ x, y }, angle))
  const { x, y } = half
  const [dx, dy] = [x - corner, y - corner]
  // Counter-clockwise, each side with the corner behind it.
  const stops = [at(-dx, -y), at(dx, -y), at(x, -dy), at(x, dy), at(dx, y), at(-dx, y), at(-x, dy), at(-x, -dy)]
  return outline(
    stops.flatMap((from, i) => {
      const to = stops[(i + 1) % stops.length]
      // Even stops begin a side, odd ones a corner. Without a radius the two stops of a corner
      // coincide, and the corner is left out.
      if (i % 2 === 0) return lineItem(from, to, width, width)
      return corner ? arcItem(from, to, width, width, false, false, corner) : []
    }),
  )
}

/** Where the leader leaves the frame; nothing when it ends inside. */
export function leaderStart(props: FrameProps, turn: Point): Point | undefined {
  const { startPoint, rangePoint, indexFrameType } = props
  if (!rangePoint || indexFrameType === FrameTypeEnum.none) return startPoint
  if (indexFrameType === FrameTypeEnum.circle) {
    const radius = distance(startPoint, rangePoint)
    return distance(startPoint, turn) > radius ? pointTowards(startPoint, turn, radius) : undefined
  }
  const { center, half, corner, angle } = boxOf(props, rangePoint)
  const way = rotateVector(sub(turn, center), -angle)
  const [x, y] = [Math.abs(way.x), Math.abs(way.y)]
  // The share of the way from the middle to the turn at which the ray meets the nearer side. A
  // turn on the middle itself gives Infinity, and so no start.
  let part = Math.min(x ? half.x / x : Infinity, y ? half.y / y : Infinity)
  const middle = { x: half.x - corner, y: half.y - corner }
  if (corner && part * x > middle.x && part * y > middle.y) {
    // The far meeting of the ray with the circle of the corner.
    const whole = length(way)
    const near = (x * middle.x + y * middle.y) / whole
    // The lower bound of 0 keeps rounding from leading to the root of a negative number.
    part = (near + Math.sqrt(Math.max(0, near * near - middle.x ** 2 - middle.y ** 2 + corner ** 2))) / whole
  }
  // The share is the same in turned and unturned axes, so it applies to the original points.
  return part < 1 ? add(center, { x: (turn.x - center.x) * part, y: (turn.y - center.y) * part }) : undefined
}
