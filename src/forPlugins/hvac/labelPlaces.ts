import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { directionAngle, normalizeDegrees, toDegree } from '#geometry/base/angle.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { DimensionPosition } from '../../plugins/hvac/names.ts'

/** Where the label of a duct stands; nothing for a position that it doesn't know. */
export function getDimensionPos(
  { start, end, width }: { start: Point; end: Point; width: number },
  position: string,
  point: Point,
  labelHeight: number,
  offset: number,
): Point | undefined {
  if (position === DimensionPosition.middle) return point
  const [a, b] = GeoLine.getVerticalLineTwoPoints(start, end, point, width + offset + labelHeight)
  if (position === DimensionPosition.leftUp) return GeoPoint.getPointWhichLeftOrTop(a, b)
  return position === DimensionPosition.rightDown ? GeoPoint.getPointWhichRightOrBottom(a, b) : undefined
}

export function getTextHeight(text: string, fontSize: number, drawing: DbDrawing): number {
  const attrs = {
    verticalMode: 1,
    alignment: 'middle',
    delta: deltaOf(text),
    position: { x: 0, y: 0 },
    fontSize,
    rotate: 0,
  }
  const { minY, maxY } = drawing.createTempEntity(ObjectNameEnum.MultiText, attrs).bbox()
  return maxY - minY
}

/** Degrees of a text along a duct that nobody has to read upside down in the view. */
export function getRotateAngle(start: Point, end: Point, viewRotation = 0): number {
  const angle = toDegree(directionAngle(start, end))
  const seen = normalizeDegrees(angle + viewRotation)
  return normalizeDegrees(seen > 90 && seen <= 270 ? angle + 180 : angle)
}

const isLeft = (degrees: number) => {
  const angle = normalizeDegrees(degrees)
  return angle >= 90 && angle <= 270
}
/** Whether one of two directions points to the left and the other one to the right. */
export const inDifferentArea = (a: number, b: number): boolean => isLeft(a) !== isLeft(b)
