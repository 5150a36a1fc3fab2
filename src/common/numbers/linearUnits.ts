/*
 * Writes lengths as text in five notations, reads such text back and converts lengths between
 * units. Two tables keyed by LinearUnitEnum hold a formatter and a parser for each format, and the
 * two getters at the end pick from them. The formatters for feet, inches and fractions split off
 * the sign, work on the magnitude and put the sign back last. Text that a parser can't read comes
 * back as NaN, so callers have to test for it.
 */
import { readNumber, roundTo, toFixedText } from './rounding.ts'

export enum LinearUnitEnum {
  Scientific = 1,
  Decimal = 2,
  Engineering = 3,
  Architecture = 4,
  Fraction = 5,
}

/** What one drawing unit is in the real world. */
export enum UnitsEnum {
  /**
   * Its length in the table below is 0, which convertUnits takes as unknown.
   */
  Undefined = 0,
  Inches = 1,
  Feet = 2,
  Miles = 3,
  Millimeters = 4,
  Centimeters = 5,
  Meters = 6,
  Kilometers = 7,
  Microinches = 8,
  Mils = 9,
  Yards = 10,
  Angstroms = 11,
  Nanometers = 12,
  Microns = 13,
  Decimeters = 14,
  Decameters = 15,
  Hectometers = 16,
  Gigameters = 17,
  Astronomical = 18,
  LightYears = 19,
  Parsecs = 20,
  USSurveyFeet = 21,
}

const ASTRONOMICAL_UNIT = 149_597_870_700

/**
 * Converting goes through metres, so one factor for each unit is enough. The Record type makes a
 * new member of the enum without a factor a compile error.
 */
const metresPerUnit: Readonly<Record<UnitsEnum, number>> = {
  [UnitsEnum.Undefined]: 0,
  [UnitsEnum.Inches]: 0.0254,
  [UnitsEnum.Feet]: 0.3048,
  [UnitsEnum.Miles]: 1609.344,
  [UnitsEnum.Millimeters]: 0.001,
  [UnitsEnum.Centimeters]: 0.01,
  [UnitsEnum.Meters]: 1,
  [UnitsEnum.Kilometers]: 1000,
  [UnitsEnum.Microinches]: 2.54e-8,
  [UnitsEnum.Mils]: 2.54e-5,
  [UnitsEnum.Yards]: 0.9144,
  [UnitsEnum.Angstroms]: 1e-10,
  [UnitsEnum.Nanometers]: 1e-9,
  [UnitsEnum.Microns]: 1e-6,
  [UnitsEnum.Decimeters]: 0.1,
  [UnitsEnum.Decameters]: 10,
  [UnitsEnum.Hectometers]: 100,
  [UnitsEnum.Gigameters]: 1e9,
  [UnitsEnum.Astronomical]: ASTRONOMICAL_UNIT,
  [UnitsEnum.LightYears]: 9_460_730_472_580_800,
  [UnitsEnum.Parsecs]: (648_000 / Math.PI) * ASTRONOMICAL_UNIT,
  [UnitsEnum.USSurveyFeet]: 1200 / 3937,
}

/** A length in another unit. Without a known length of both units it stays as it is. */
export function convertUnits(value: number, fromUnit: UnitsEnum, toUnit: UnitsEnum): number {
  const from = metresPerUnit[fromUnit]
  const to = metresPerUnit[toUnit]
  // Catches the 0 of Undefined as well as a number outside the enum, which finds no entry;
  // dividing by either would give Infinity or NaN.
  if (!from || !to) {
    console.error('Invalid unit', fromUnit, toUnit)
    return value
  }
  // Equal units skip the arithmetic, so the value comes back without a rounding error.
  return fromUnit === toUnit ? value : (value * from) / to
}

/** The number in a text such as "12.5mm". */
export const removeUnits = (text: string | number): number => Number.parseFloat(String(text))

/**
 * The sign follows the unrounded value, so -0.001 rounded to nothing is still written "-0".
 */
const signed = (value: number, text: string) => (value < 0 ? `-${text}` : text)

/**
 * Euclid's algorithm. With a numerator of 0 it returns the denominator, so toFraction never
 * divides by 0.
 */
export function gcd(a: number, b: number): number {
  return b === 0 ? a : gcd(b, a % b)
}

/** A number from 0 to 1 in steps of 1/2 to the power of the precision; the numerator reaches the denominator at 1. */
function toFraction(value: number, precision: number): { numerator: number; text: string; isWhole: boolean } {
  const denominator = 2 ** precision
  // At precision 4, 0.5 becomes 8 of 16 and is reduced to 1/2, while 0.99 becomes 16 of 16. In
  // that case isWhole tells the caller to add 1 to the whole part and drop the text.
  const numerator = Math.round(value * denominator)
  const common = gcd(numerator, denominator)
  return { numerator, text: `${numerator / common}/${denominator / common}`, isWhole: numerator === denominator }
}

type LinearFormatter = (value: number, precision: number) => string
type LinearParser = (text: string) => number

/** "1.25E+03" */
export const decimalToScientific: LinearFormatter = (value, precision) => {
  // Without an argument toExponential keeps the digits needed to identify the number, so rounding
  // happens once, in the next step.
  const [mantissa, exponent] = value.toExponential().split('e').map(Number)
  const text = toFixedText(mantissa, precision)
  // Rounding can lift the mantissa to 10: -0.09996 has the mantissa -9.996, which becomes "-10.00"
  // at two places. Starting again from -0.1 gives "-1.00E-01".
  if (Math.abs(Number(text)) === 10) return decimalToScientific(Math.sign(value) * 10 ** (exponent + 1), precision)
  return `${text}E${exponent < 0 ? '-' : '+'}${String(Math.abs(exponent)).padStart(2, '0')}`
}

export const scientificToDecimal: LinearParser = readNumber

/** Writes a number with the places of the precision, and reads a typed one, which may be a calculation. */
export function decimalToDecimal(value: number, precision: number): string
export function decimalToDecimal(text: string): number
/**
 * The two overloads let one function stand in both tables; the type of the argument decides the
 * direction.
 */
export function decimalToDecimal(value: number | string, precision = 0): string | number {
  return typeof value === 'string' ? readNumber(value) : toFixedText(value, precision)
}

/** Inches as `1'-6.5"`. Inches that round up to 12 stay 12. */
export const decimalToEngineering: LinearFormatter = (value, precision) => {
  // Flooring a negative length would go one foot too far: -18 / 12 floors to -2, whereas 18 gives
  // 1 foot and 6 inches.
  const magnitude = Math.abs(value)
  const feet = Math.floor(magnitude / 12)
  const rounded = roundTo(magnitude % 12, precision)
  // The first alternative removes a point followed by nothing but zeros, the second the zeros
  // after the last other decimal: "6.50" becomes "6.5". Both need a point, so the zero of "10"
  // stays.
  const inches = rounded === 0 ? '' : `${rounded.toFixed(precision).replace(/\.0*$|(?<=\.\d*[1-9])0+$/, '')}"`
  // Exactly 12 gives `1'-` without inches; a zero length has neither part and falls back to "0".
  return signed(value, `${feet ? `${feet}'-` : ''}${inches}` || '0')
}

/** Inches as `1'-6 1/2"`. Inches that round up to 12 stay 12. */
export const decimalToArchitecture: LinearFormatter = (value, precision) => {
  const magnitude = Math.abs(value)
  const feet = Math.floor(magnitude / 12)
  const rest = magnitude % 12
  const fraction = toFraction(rest % 1, precision)
  // A fraction rounded up to 1 is carried here: 23.99 at precision 4 leaves 11.99 inches, which
  // become 12.
  const inches = Math.floor(rest) + (fraction.isWhole ? 1 : 0)
  const part = fraction.numerator && !fraction.isWhole ? ` ${fraction.text}` : ''
  // Inches of 0 are still written before a fraction, as in `0 1/2"`, because the parser refuses a
  // fraction with neither feet nor whole inches.
  return signed(value, `${feet ? `${feet}'-` : ''}${inches || part ? `${inches}${part}"` : ''}` || '0')
}

/** `2 1/2` */
export const decimalToFraction: LinearFormatter = (value, precision) => {
  const magnitude = Math.abs(value)
  const whole = Math.floor(magnitude)
  const fraction = toFraction(magnitude - whole, precision)
  // Has to come before the other cases: at precision 0, 2.5 gives the fraction 1/1, which belongs
  // in the whole number 3.
  if (fraction.isWhole) return signed(value, String(whole + 1))
  if (!fraction.numerator) return signed(value, String(whole))
  return signed(value, whole ? `${whole} ${fraction.text}` : fraction.text)
}

/**
 * The defaults stand in for groups that didn't match, so a missing fraction counts as 0. A
 * denominator of 0 gives NaN, which carries through the caller's sum.
 */
const divide = (numerator = '0', denominator = '1') =>
  Number(denominator) ? Number(numerator) / Number(denominator) : Number.NaN

export const fractionToDecimal: LinearParser = (text) => {
  // Either a whole number alone or a fraction with an optional whole number and blank before it.
  // Without the blank, "11/2" is eleven halves, 5.5.
  const match = /^(-?)(?:(\d+)|(?:(\d+)\s+)?(\d+)\/(\d+))$/.exec(text.trim())
  if (!match) return Number.NaN
  const [, sign, number, whole, numerator, denominator] = match
  const value = Number(number ?? whole ?? 0) + divide(numerator, denominator)
  return sign ? -value : value
}

/** Reads feet and inches, or inches alone. Between whole inches and a fraction stands a blank. */
export const engineeringOrArchitectureToDecimal: LinearParser = (text) => {
  // Splits off the sign, the feet with the blanks or hyphens after them, and a closing inch mark;
  // what remains is the inches.
  const [, sign, feet, inches] = /^(-?)(?:(\d+)'[\s-]*)?(.*?)"?$/.exec(text.trim()) ?? []
  // Whole inches must be followed by a blank, a point or the end. Otherwise `11/2"` could be split
  // into 1 and 1/2; now it counts as a bare fraction and is refused below.
  const match = /^(?:(\d+)(?=[ .]|$))? ?(?:(\d+)\/(\d+)|(\.\d+))?$/.exec(inches ?? '')
  if (!match) return Number.NaN
  const [, whole, numerator, denominator, decimals = '0'] = match
  if (feet === undefined && whole === undefined) return Number.NaN
  const value = Number(feet ?? 0) * 12 + Number(whole ?? 0) + divide(numerator, denominator) + Number(decimals)
  // The sign covers the whole sum: `-1'-6` is -(12 + 6) = -18.
  return sign ? -value : value
}

const formatters: Readonly<Record<LinearUnitEnum, LinearFormatter>> = {
  [LinearUnitEnum.Scientific]: decimalToScientific,
  [LinearUnitEnum.Decimal]: decimalToDecimal,
  [LinearUnitEnum.Engineering]: decimalToEngineering,
  [LinearUnitEnum.Architecture]: decimalToArchitecture,
  [LinearUnitEnum.Fraction]: decimalToFraction,
}

/**
 * Engineering and Architecture share a parser, since it takes decimal inches as well as fractions.
 */
const parsers: Readonly<Record<LinearUnitEnum, LinearParser>> = {
  [LinearUnitEnum.Scientific]: scientificToDecimal,
  [LinearUnitEnum.Decimal]: decimalToDecimal,
  [LinearUnitEnum.Engineering]: engineeringOrArchitectureToDecimal,
  [LinearUnitEnum.Architecture]: engineeringOrArchitectureToDecimal,
  [LinearUnitEnum.Fraction]: fractionToDecimal,
}

/** The formatter of a format; any other value gives the decimal one. */
export const getDecimalToParser = (format?: number): LinearFormatter =>
  formatters[format as LinearUnitEnum] ?? formatters[LinearUnitEnum.Decimal]

/** The parser of a format; any other value gives the decimal one. */
export const getToDecimalParser = (format?: number): LinearParser =>
  parsers[format as LinearUnitEnum] ?? parsers[LinearUnitEnum.Decimal]
