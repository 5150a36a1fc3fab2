import { AngleUnitEnum, getDegreeToParser, getToDegreeParser } from './angleUnits.ts'
import { toDegree, toRadian } from './angles.ts'
import { getDecimalToParser, getToDecimalParser, LinearUnitEnum, UnitsEnum } from './linearUnits.ts'
import { readNumber, roundTo } from './rounding.ts'
import { plainNumber } from '../page/typing.ts'

/** What a drawing says about its numbers. */
export interface UnitVariables {
  linearUnits?: number
  linearPrecision?: number
  insertUnits?: number
  angleUnits?: number
  anglePrecision?: number
  angleDir?: number
  angleBase?: number
}

/** How fields and lists write numbers and read them. What is no number reads as nothing. */
export interface NumberForm {
  format(value: number): string
  parse(text: string): number | undefined
  unit?: string
}

const known = (value: number) => (Number.isFinite(value) ? value : undefined)
const withoutZeros = (text: string) => text.replace(/(\.\d*?)0+$/, '$1').replace(/\.$/, '')

const signs: Partial<Record<number, string>> = {
  [UnitsEnum.Inches]: 'in',
  [UnitsEnum.Feet]: 'ft',
  [UnitsEnum.Millimeters]: 'mm',
  [UnitsEnum.Centimeters]: 'cm',
  [UnitsEnum.Decimeters]: 'dm',
  [UnitsEnum.Meters]: 'm',
  [UnitsEnum.Kilometers]: 'km',
}

const DEFAULT_PRECISION = 2
const DIGITS = 6
/** The precision of angles in degrees, minutes and seconds. */
const WHOLE_SECONDS = 4

/** A typed length, in the drawing's way of writing them or as a plain number; NaN for anything else. */
export function readLength(typed: string, { linearUnits }: UnitVariables = {}): number {
  const text = plainNumber(typed)
  const inUnits = getToDecimalParser(linearUnits)(text)
  return Number.isNaN(inUnits) ? readNumber(text) : inUnits
}

/** A typed angle in degrees. Where the drawing writes minutes or bearings, a plain number means degrees. */
export function readAngle(typed: string, { angleUnits, angleDir, angleBase }: UnitVariables = {}): number {
  const text = plainNumber(typed)
  const inUnits = getToDegreeParser(angleUnits)(text, angleDir, angleBase)
  return Number.isNaN(inUnits) ? getToDegreeParser()(text, angleDir, angleBase) : inUnits
}

/** How much something turns: that begins nowhere and may be negative. `readAngle` takes it back without a base. */
export function turnText(degrees: number, { angleUnits }: UnitVariables = {}): string {
  const isInParts = angleUnits === AngleUnitEnum.DMS || angleUnits === AngleUnitEnum.Survey
  const write = getDegreeToParser(isInParts ? AngleUnitEnum.DMS : angleUnits)
  const text = write(Math.abs(degrees), isInParts ? WHOLE_SECONDS : DIGITS)
  return `${degrees < 0 ? '-' : ''}${text.replace(/\.?0+(?=[gr]?$)/, (zeros) => (zeros.startsWith('.') ? '' : zeros))}`
}

export function lengthForm(variables: UnitVariables = {}): NumberForm {
  const { linearUnits: type, linearPrecision: precision = DEFAULT_PRECISION } = variables
  const isDecimal = (type ?? LinearUnitEnum.Decimal) === LinearUnitEnum.Decimal
  const write = getDecimalToParser(type)
  return {
    format: (value) => (isDecimal ? withoutZeros(write(value, precision)) : write(value, precision)),
    parse: (text) => known(readLength(text, variables)),
    // Feet and inches name themselves.
    unit: isDecimal ? signs[variables.insertUnits ?? UnitsEnum.Millimeters] : undefined,
  }
}

/** Areas are counted in squares of the drawing's unit. Feet and inches as `1'-6"` can't be squared: there it is inches. */
export function areaForm(variables: UnitVariables = {}): NumberForm {
  const { linearUnits: type = LinearUnitEnum.Decimal, insertUnits = UnitsEnum.Millimeters } = variables
  const isInInches = type === LinearUnitEnum.Engineering || type === LinearUnitEnum.Architecture
  const { format, parse } = lengthForm(isInInches ? { ...variables, linearUnits: LinearUnitEnum.Decimal } : variables)
  const side = signs[isInInches ? UnitsEnum.Inches : insertUnits]
  return { format, parse, unit: side && `${side}²` }
}

/** Of angles in degrees, as the drawing counts them. */
export function angleForm(variables: UnitVariables = {}): NumberForm {
  const { angleUnits: type, anglePrecision: precision = DEFAULT_PRECISION, angleDir, angleBase } = variables
  const isDecimal = (type ?? AngleUnitEnum.Degree) === AngleUnitEnum.Degree
  const write = getDegreeToParser(type)
  return {
    format(value) {
      const text = write(value, precision, angleDir, angleBase)
      return isDecimal ? withoutZeros(text) : text
    },
    parse: (text) => known(readAngle(text, variables)),
    unit: isDecimal ? '°' : undefined,
  }
}

/** Of how far something goes round: that begins nowhere, and has no sense. */
export const sweepForm = (variables: UnitVariables = {}): NumberForm =>
  angleForm({ ...variables, angleBase: 0, angleDir: 0 })

/** Of angles that are stored in radians and shown in whole degrees. */
export const radianForm: NumberForm = {
  // 30° is stored as a hair less.
  format: (value) => String(Math.trunc(roundTo(toDegree(value), 9))),
  parse(text) {
    const degrees = readNumber(text.replace(/°\s*$/, ''))
    return known(toRadian(degrees))
  },
  unit: '°',
}

export const plainForm: NumberForm = {
  format: (value) => String(roundTo(value, DIGITS)),
  parse: (text) => known(readNumber(text)),
}

export const wholeForm: NumberForm = {
  format: (value) => String(Math.round(value)),
  parse(text) {
    const value = readNumber(text)
    return Number.isInteger(value) ? value : undefined
  },
}

/** In percent, or as the layer or the block has it. */
export interface Transparency {
  byLayer: string
  byBlock: string
}
const MOST_TRANSPARENT = 90

/** Reads 0 to 90, and the words for "by layer" and "by block" in the language of the page. */
export function readTransparency(text: string, words: Transparency): number | 'ByLayer' | 'ByBlock' | undefined {
  const isWord = (word: string, name: string) =>
    [word, name].some((one) => one.toLowerCase() === text.trim().toLowerCase())
  if (isWord(words.byLayer, 'ByLayer')) return 'ByLayer'
  if (isWord(words.byBlock, 'ByBlock')) return 'ByBlock'
  const value = readNumber(text.replace(/%\s*$/, ''))
  return value >= 0 && value <= MOST_TRANSPARENT ? value : undefined
}
