import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'

/** How coordinates are written: a letter, a sign, and the value with so many decimals. */

export const POSITION_TYPE = { measure: 'measure', construction: 'construction' } as const
export type PositionType = (typeof POSITION_TYPE)[keyof typeof POSITION_TYPE]

/** Of the coordinate to the north and to the east: those of a survey, or of the grid of a building site. */
const letters = { measure: ['X', 'Y'], construction: ['A', 'B'] } as const
const PREFIX = 2

const lettersOf = (type: string) => letters[type === POSITION_TYPE.measure ? 'measure' : 'construction']
const decimalsOf = (text: string): number => text.split('.', 2)[1]?.length ?? 0

/** Digits are cut, not rounded. */
export function getTextByPrecision(text: string, precision: number): string {
  const decimals = decimalsOf(text)
  if (precision < decimals) return text.slice(0, text.length - (decimals - precision) - (precision ? 0 : 1))
  if (precision === decimals) return text
  return text + (decimals ? '' : '.') + '0'.repeat(precision - decimals)
}

export interface Coordinates {
  topText: string
  bottomText: string
  positionType: string
  /** Values are thousandths of drawing units. */
  dimensionType?: string
  /** Where north is, in degrees from the x axis; upwards without it. */
  positionRotate?: number
}

export const precisionOf = ({ topText }: Coordinates): number => decimalsOf(topText)

/** Rounding errors would become other digits when they are cut. */
const cleaned = (value: number): number => Number(value.toFixed(6)) + 0

/** A text with another value; nothing when what is given begins with no number. */
export function withValue(text: string, value: unknown, precision: number): string | undefined {
  const prefix = text.slice(0, PREFIX)
  const written = String(value).trim()
  const number = Number.parseFloat(written.startsWith(prefix) ? written.slice(PREFIX) : written)
  return Number.isFinite(number) ? prefix + getTextByPrecision(String(cleaned(number)), precision) : undefined
}

type Frame = Pick<Coordinates, 'dimensionType' | 'positionRotate'>
export const valuesAt = (point: Point, { dimensionType, positionRotate = 90 }: Frame) => {
  const unit = dimensionType === 'mm' ? 1000 : 1
  const { x, y } = positionRotate === 90 ? point : rotateVector(point, toRadian(90 - positionRotate))
  return { topText: y / unit, bottomText: x / unit }
}

export function textsAt(point: Point, coordinates: Coordinates): Pick<Coordinates, 'topText' | 'bottomText'> {
  const precision = precisionOf(coordinates)
  const { topText, bottomText } = valuesAt(point, coordinates)
  return {
    topText: withValue(coordinates.topText, topText, precision) ?? coordinates.topText,
    bottomText: withValue(coordinates.bottomText, bottomText, precision) ?? coordinates.bottomText,
  }
}

export function withPrecision(point: Point, coordinates: Coordinates, precision: number) {
  const values = valuesAt(point, coordinates)
  return {
    topText: coordinates.topText.slice(0, PREFIX) + values.topText.toFixed(precision),
    bottomText: coordinates.bottomText.slice(0, PREFIX) + values.bottomText.toFixed(precision),
  }
}

export function withType({ topText, bottomText }: Coordinates, positionType: string) {
  const [north, east] = lettersOf(positionType)
  return { positionType, topText: north + topText.slice(1), bottomText: east + bottomText.slice(1) }
}
