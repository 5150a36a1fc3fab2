import { normalizeDegrees, toDegree, toRadian } from './angles.ts'
import { readNumber, toFixedText } from './rounding.ts'

export enum AngleUnitEnum {
  Degree = 0,
  DMS = 1,
  Grad = 2,
  Radian = 3,
  Survey = 4,
}

/** The sense in which a drawing counts angles: 0 or false is counter-clockwise, 1 or true clockwise. */
export type AngleDirection = number | boolean

/** Computed directions miss 0 by less than this, in degrees. */
const NOISE = 1e-9

/** Leaves a full turn a full turn, since a sector may span it. */
function intoTurn(angle: number): number {
  if (angle > -NOISE && angle < 360 + NOISE) return Math.min(360, Math.max(0, angle))
  return normalizeDegrees(angle)
}

/** An angle as the drawing counts it: from its base direction, in its sense. */
const toDrawing = (degree: number, angleDir: AngleDirection = 0, angleBase = 0) =>
  intoTurn(angleDir ? angleBase - degree : degree - angleBase)

/** A typed angle that is negative or beyond a turn is meant so and keeps its turns. */
function fromDrawing(angle: number, angleDir: AngleDirection = 0, angleBase = 0): number {
  const degree = angleDir ? angleBase - angle : angleBase + angle
  return angle >= 0 && angle <= 360 ? intoTurn(degree) : degree
}

export type AngleFormatter = (
  degree: number,
  precision: number,
  angleDir?: AngleDirection,
  angleBase?: number,
) => string
export type AngleParser = (text: string, angleDir?: AngleDirection, angleBase?: number) => number

const formatDegree: AngleFormatter = (degree, precision, angleDir, angleBase) =>
  toFixedText(toDrawing(degree, angleDir, angleBase), precision)

const parseDegree: AngleParser = (text, angleDir, angleBase) =>
  fromDrawing(readNumber(text.replace(/°\s*$/, '')), angleDir, angleBase)

/** Writes decimal degrees, and reads them, also as a calculation. */
export function degreeToDegree(...args: Parameters<AngleFormatter>): string
export function degreeToDegree(...args: Parameters<AngleParser>): number
export function degreeToDegree(value: number | string, ...rest: any[]): string | number {
  return typeof value === 'string' ? parseDegree(value, ...rest) : formatDegree(value, rest[0], rest[1], rest[2])
}

export const degreeToGrad: AngleFormatter = (degree, precision, angleDir, angleBase) =>
  `${toFixedText(toDrawing(degree, angleDir, angleBase) / 0.9, precision)}g`

export const gradToDegree: AngleParser = (text, angleDir, angleBase) =>
  fromDrawing(readNumber(text.replace(/g\s*$/i, '')) * 0.9, angleDir, angleBase)

export const degreeToRadian: AngleFormatter = (degree, precision, angleDir, angleBase) =>
  `${toFixedText(toRadian(toDrawing(degree, angleDir, angleBase)), precision)}r`

export const radianToDegree: AngleParser = (text, angleDir, angleBase) =>
  fromDrawing(toDegree(readNumber(text.replace(/r\s*$/i, ''))), angleDir, angleBase)

/** An angle of at least 0 as `45d30'15"`. Seconds that round up to 60 stay 60. */
function dmsText(angle: number, precision: number): string {
  const degrees = Math.floor(angle + NOISE)
  const minutes = Math.floor((angle + NOISE - degrees) * 60)
  const rest = ((angle - degrees) * 60 - minutes) * 60
  const seconds = rest < 1e-5 ? 0 : rest
  let text = `${degrees}d`
  if (precision > 0) text += `${minutes}'`
  if (precision > 2 && (seconds || !minutes)) text += `${toFixedText(seconds, Math.max(0, precision - 4))}"`
  return text
}

export const degreeToDMS: AngleFormatter = (degree, precision, angleDir, angleBase) =>
  dmsText(toDrawing(degree, angleDir, angleBase), precision)

const dmsForm = String.raw`(\d+)d\s*(\d+)?'?\s*(\d+(?:[.,]\d*)?)?"?`
const dms = new RegExp(String.raw`(-\s*)?${dmsForm}`)
const bearing = new RegExp(String.raw`([NSEW])\s+${dmsForm}\s*([NSEW])`, 'i')

const sumOfParts = (degrees: string, minutes = '0', seconds = '0') =>
  Number(degrees) + Number(minutes) / 60 + Number(seconds.replace(',', '.')) / 3600

export const dmsToDegree: AngleParser = (text, angleDir, angleBase) => {
  const match = dms.exec(text)
  if (!match) return Number.NaN
  const [, minus, ...parts] = match
  const angle = sumOfParts(...(parts as [string]))
  return fromDrawing(minus ? -angle : angle, angleDir, angleBase)
}

/** A bearing such as `N 30d E`: the angle from north or south towards east or west. */
export const degreeToSurvey: AngleFormatter = (degree, precision, angleDir, angleBase) => {
  const angle = toDrawing(degree, angleDir, angleBase)
  if (angle <= 90) return `N ${dmsText(90 - angle, precision)} E`
  if (angle <= 180) return `N ${dmsText(angle - 90, precision)} W`
  if (angle <= 270) return `S ${dmsText(270 - angle, precision)} W`
  return `S ${dmsText(angle - 270, precision)} E`
}

export const surveyToDegree: AngleParser = (text, angleDir, angleBase) => {
  const match = bearing.exec(text)
  if (!match) return Number.NaN
  const rest = sumOfParts(match[2], match[3], match[4])
  const angles: Record<string, number> = { NE: 90 - rest, NW: 90 + rest, SW: 270 - rest, SE: 270 + rest }
  return fromDrawing(angles[(match[1] + match[5]).toUpperCase()] ?? Number.NaN, angleDir, angleBase)
}

const formatters: Readonly<Record<AngleUnitEnum, AngleFormatter>> = {
  [AngleUnitEnum.Degree]: formatDegree,
  [AngleUnitEnum.DMS]: degreeToDMS,
  [AngleUnitEnum.Grad]: degreeToGrad,
  [AngleUnitEnum.Radian]: degreeToRadian,
  [AngleUnitEnum.Survey]: degreeToSurvey,
}

const parsers: Readonly<Record<AngleUnitEnum, AngleParser>> = {
  [AngleUnitEnum.Degree]: parseDegree,
  [AngleUnitEnum.DMS]: dmsToDegree,
  [AngleUnitEnum.Grad]: gradToDegree,
  [AngleUnitEnum.Radian]: radianToDegree,
  [AngleUnitEnum.Survey]: surveyToDegree,
}

/** The formatter of a unit; any other value gives that of decimal degrees. */
export const getDegreeToParser = (unit?: number): AngleFormatter =>
  formatters[unit as AngleUnitEnum] ?? formatters[AngleUnitEnum.Degree]

/** The parser of a unit; any other value gives that of decimal degrees. */
export const getToDegreeParser = (unit?: number): AngleParser =>
  parsers[unit as AngleUnitEnum] ?? parsers[AngleUnitEnum.Degree]
