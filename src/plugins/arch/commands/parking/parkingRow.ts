import { formatMessage } from '#common/program/messages.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { normalizeDegrees, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, sub } from '#geometry/base/vec.ts'
import { lineItem } from '#geometry/polyline/items.ts'
import { archTextRecord } from '../../shared/annotation/writings.ts'
import type { Placed } from '../shared/archCmd.ts'

export interface ParkingParams {
  spaceWidth: number
  spaceLength: number
  isShowCar: boolean
  isDimSpaceId: boolean
  /** Of the next bay. */
  startSpaceId: string
  isDimSpaceNum: boolean
  /** On paper. */
  wordHeight: number
  textStyleId: string
}

/** What the drawing adds. */
export interface RowLook {
  drawingRatio: number
  /** Of the user's axes, in degrees. */
  layout?: number
  carSymbolId?: string
  carLength?: number
}

/** The last digits go up; zeros before them give way to a number that grows. */
export const advanceNumber = (text: string, count: number): string =>
  text.replace(/\d+(?=\D*$)/, (digits) => (BigInt(digits) + BigInt(count)).toString().padStart(digits.length, '0'))

/** More of them are a slip of the pen. */
const MOST = 1000

export const spacesAlong = (start: Point, end: Point, width: number): number =>
  width > 0 ? Math.min(Math.floor(distance(start, end) / width + 1e-6), MOST) : 0

export const isSpace = ({ typeName }: Placed): boolean => typeName === ObjectNameEnum.PolylinePlus

const textOf = (
  content: string,
  position: Point,
  rotate: number,
  { wordHeight, textStyleId }: ParkingParams,
  drawingRatio: number,
): Placed => ({
  ...archTextRecord(
    { content, fontSize: wordHeight, drawingRatio, widthFactor: 0.8, ...(textStyleId && { textStyleId }) },
    { position, rotate, alignment: 'middle', verticalMode: 1 },
  ),
})

/** Bays side by side along a line, on its left or its right. Their numbers stand at the line, from which cars drive in. */
export function parkingRow(start: Point, end: Point, isLeft: boolean, params: ParkingParams, look: RowLook): Placed[] {
  const { spaceWidth, spaceLength, isShowCar, isDimSpaceId, startSpaceId, wordHeight } = params
  const count = spacesAlong(start, end, spaceWidth)
  if (!count || !(spaceLength > 0)) return []
  const length = distance(start, end)
  const way = sub(end, start)
  const along = { x: way.x / length, y: way.y / length }
  const across = isLeft ? { x: -along.y, y: along.x } : { x: along.y, y: -along.x }
  const at = (u: number, v: number): Point => ({
    x: start.x + along.x * u + across.x * v,
    y: start.y + along.y * u + across.y * v,
  })
  const angle = toDegree(Math.atan2(along.y, along.x))
  // Texts are read from below or from the right, as the user sees it.
  const turned = normalizeDegrees(angle - (look.layout ?? 0))
  const isReadable = turned <= 90 + 1e-6 || turned > 270 + 1e-6
  const rotate = isReadable ? angle : angle + 180
  const height = wordHeight * look.drawingRatio
  const isUpwards = isLeft === isReadable
  return Array.from({ length: count }, (_, i) => {
    const [from, to] = [i * spaceWidth, (i + 1) * spaceWidth]
    const corners = [at(from, 0), at(to, 0), at(to, spaceLength), at(from, spaceLength)]
    const dataArray = corners.flatMap((corner, k) => lineItem(corner, corners[(k + 1) % 4]))
    const bay: Placed = { typeName: ObjectNameEnum.PolylinePlus, dataArray, closed: true }
    const middle = (from + to) / 2
    // Cars leave room for the numbers before them.
    const { carSymbolId, carLength = spaceLength } = look
    const room = Math.max(0, (spaceLength - carLength) / 2)
    const car: Placed = {
      typeName: ObjectNameEnum.BlockReference,
      symbolId: carSymbolId,
      position: at(middle, spaceLength / 2 + room * 0.8),
      rotate: angle + (isLeft ? 0 : 180),
      sx: 1,
      sy: 1,
      sz: 1,
    }
    // Texts stand on their lower edge.
    const foot = isUpwards ? height * 0.3 : height * 1.3
    const number = textOf(advanceNumber(startSpaceId, i), at(middle, foot), rotate, params, look.drawingRatio)
    return [bay, ...(isShowCar && carSymbolId ? [car] : []), ...(isDimSpaceId && startSpaceId ? [number] : [])]
  }).flat()
}

/** Level for the user. */
export const countText = (
  count: number,
  { position, rotate }: { position: Point; rotate: number },
  params: ParkingParams,
  drawingRatio: number,
): Placed => textOf(formatMessage('arch.parking.count', { count }), position, rotate, params, drawingRatio)
