import { getDegreeToParser } from '#common/numbers/angleUnits.ts'
import { gcd } from '#common/numbers/linearUnits.ts'
import { roundTo, toFixedText } from '#common/numbers/rounding.ts'
import type { RunAttributes, TextRun } from '../text/delta.ts'
import {
  type AlternateUnitGroup,
  AngularUnitFormat,
  type FractionFormat,
  type PrimaryUnitGroup,
  styleDefaults,
  type ToleranceGroup,
  ToleranceMethod,
  UnitFormat,
} from './style.ts'

/** Measured values as texts. */

/** The kinds of dimensions that are written and placed differently. */
export const DimensionTypeEnum = {
  Normal: 'normal',
  Angular: 'angular',
  ArcLength: 'arcLength',
  Rotated: 'rotated',
  Radial: 'radial',
  Diametric: 'diametric',
  Lead: 'lead',
  Ordinate: 'ordinate',
} as const
export type DimensionTypeEnum = (typeof DimensionTypeEnum)[keyof typeof DimensionTypeEnum]

/** In a dimension's own text it stands for the measured value. */
export const MEASURED = '<>'
/** One of so many equal parts of it, as in "3×<1/3>=<>". */
export const partOfMeasured = (count: number): string => `<1/${count}>`
/** Both of them, with the number of parts. */
export const MEASURED_OR_PART = /<(?:1\/([1-9]\d*))?>/
const DIAMETER = '∅'

// ----- numbers -----

/** The shortest way to write it, never with an exponent. */
function shortest(text: string): string {
  return text.includes('.') ? text.replace(/\.?0+$/, '') : text
}

/** Takes zeros off a number that is written with a fixed number of places. */
export function removeZero(text: string, leading?: boolean, trailing?: boolean): string {
  let result = trailing ? shortest(text) : text
  if (leading) result = result.replace(/^(-?)0+(?=\.)/, '$1')
  result = result.replace(/\.$/, '')
  return result === '' || result === '-' ? '0' : result
}

const toNearest = (value: number, step: number): number =>
  step > 0 ? Math.floor(value / step + 0.5 + 1e-9) * step : value

interface ZeroRules {
  leading?: boolean
  trailing?: boolean
}

const decimal = (value: number, precision: number, { leading, trailing }: ZeroRules): string =>
  removeZero(toFixedText(value, precision), leading, trailing)

/** A value in inches as feet and inches. It is rounded as a whole, so that 12 inches are always a foot. */
function engineering(value: number, precision: number, { leading, trailing }: ZeroRules): string {
  const magnitude = roundTo(Math.abs(value), precision)
  const feet = Math.floor(magnitude / 12 + 1e-9)
  const rest = Math.max(0, magnitude - feet * 12)
  const parts: string[] = []
  if (!leading || feet) parts.push(`${feet}'`)
  if (!trailing || roundTo(rest, precision)) parts.push(`${decimal(rest, precision, { leading, trailing })}"`)
  const text = parts.join('-') || '0"'
  return value < 0 && magnitude ? `-${text}` : text
}

function scientific(value: number, precision: number): string {
  if (!value) return `${toFixedText(0, precision)}E0`
  const exponent = Math.floor(Math.log10(Math.abs(value)) + 1e-12)
  const mantissa = toFixedText(value / 10 ** exponent, precision)
  const overflows = Math.abs(Number(mantissa)) >= 10
  return overflows
    ? `${toFixedText(value / 10 ** (exponent + 1), precision)}E${exponent + 1}`
    : `${mantissa}E${exponent}`
}

// ----- fractions -----

const denominators = [2, 4, 8, 16, 32, 64, 128, 256]

export interface FractionTexts {
  integer: string
  numerator: string
  denominator: string
}

/** A value for writing it as a fraction; nothing stands for zero. */
export function getFractionInfo(value: number, precision: number): FractionTexts {
  // Computed lengths miss a half by a hair.
  const shifted = value + 1e-6
  const whole = Math.floor(shifted)
  const rest = shifted - whole
  const denominator = denominators[precision - 1]
  const integer = whole ? String(whole) : ''
  if (!denominator || rest < 2e-6) return { integer, numerator: '', denominator: '' }
  return { integer, numerator: String(Math.floor(rest * denominator) || ''), denominator: String(denominator) }
}

function fractionRuns(value: number, precision: number, format: FractionFormat, height: number): TextRun[] {
  const { integer, numerator, denominator } = getFractionInfo(Math.abs(value), precision)
  const sign = value < 0 ? '-' : ''
  if (!numerator) return [{ insert: sign + (integer || '0') }]
  const common = gcd(Number(numerator), Number(denominator))
  const [up, down] = [Number(numerator) / common, Number(denominator) / common].map(String)
  if (format === 'unstacked') return [{ insert: `${sign}${integer}${integer && ' '}${up}/${down}` }]
  const part = (insert: string, stack: 'up' | 'down'): TextRun => {
    const attributes: RunAttributes = { stack, stackType: format === 'diagonal' ? 'diagonal' : 'horizontal' }
    if (height !== 1) attributes.height = height
    return { insert, attributes }
  }
  const fraction = [part(up, 'up'), part(down, 'down')]
  return sign + integer ? [{ insert: sign + integer }, ...fraction] : fraction
}

// ----- alternate values -----

/** Without its prefix and suffix. Angles have no other unit. */
export function formatByAlternateUnit(size: number, unit: AlternateUnitGroup, type?: DimensionTypeEnum): string {
  if (type === DimensionTypeEnum.Angular) return ''
  const { unitFormat, precision } = unit
  const value = toNearest(size * unit.scaleFactor, unit.round)
  switch (unitFormat) {
    case UnitFormat.DECIMAL:
      return decimal(value, precision, unit)
    case UnitFormat.ENGINEERING:
      return engineering(value, precision, unit)
    case UnitFormat.SCIENTIFIC:
      return scientific(value, precision)
    case UnitFormat.FRACTION:
      return fractionRuns(value, precision, 'unstacked', 1)[0].insert
    default:
      return ''
  }
}

// ----- primary values -----

const angleFormats: Readonly<Record<AngularUnitFormat, number>> = {
  [AngularUnitFormat.DECIMAL]: 0,
  [AngularUnitFormat.DMS]: 1,
  [AngularUnitFormat.GRAD]: 2,
  [AngularUnitFormat.RADIAN]: 3,
}

function angleText(degrees: number, angular: PrimaryUnitGroup['angular']): string {
  const { unitFormat, precision, leading, trailing } = angular ?? styleDefaults.primaryUnit.angular!
  if (unitFormat === AngularUnitFormat.DECIMAL || !(unitFormat in angleFormats))
    return `${decimal(degrees, precision, { leading, trailing })}°`
  return getDegreeToParser(angleFormats[unitFormat])(degrees, precision).replace('d', '°')
}

/** The measured value in its unit; a stacked fraction takes several runs. */
export function primaryValueRuns(
  size: number,
  unit: PrimaryUnitGroup,
  type?: DimensionTypeEnum,
  fractionHeight = 1,
): TextRun[] {
  if (type === DimensionTypeEnum.Angular) return [{ insert: angleText(size, unit.angular) }]
  const linear = { ...styleDefaults.primaryUnit.linear, ...unit.linear }
  const { unitFormat, precision, decimalSeparator } = linear
  const value = toNearest(size, linear.round)
  const local = (text: string) => (decimalSeparator === '.' ? text : text.replace('.', decimalSeparator))
  switch (unitFormat) {
    case UnitFormat.ENGINEERING:
      return [{ insert: local(engineering(value, precision, linear)) }]
    case UnitFormat.SCIENTIFIC:
      return [{ insert: local(scientific(value, precision)) }]
    case UnitFormat.FRACTION:
      return fractionRuns(value, precision, linear.fractionFormat, fractionHeight)
    default:
      return [{ insert: local(decimal(value, precision, linear)) }]
  }
}

/** The measured value as plain text. */
export function formatByPrimaryUnit(size: number, unit: PrimaryUnitGroup, type?: DimensionTypeEnum): string {
  const flat: PrimaryUnitGroup = { ...unit, linear: { ...unit.linear, fractionFormat: 'unstacked' } }
  return primaryValueRuns(size, flat, type)[0].insert
}

/** What stands before the value. A text that writes the sign itself gets no second one. */
export function getPrefix(prefix: string | undefined, type: DimensionTypeEnum, dimensionText = ''): string {
  if (prefix) return prefix
  if (type === DimensionTypeEnum.Radial) return dimensionText.includes(`R${MEASURED}`) ? '' : 'R'
  if (type === DimensionTypeEnum.Diametric) return dimensionText.includes(`%%c${MEASURED}`) ? '' : DIAMETER
  return ''
}

// ----- tolerances -----

/** Two values above each other, aligned by their signs. */
function stacked(up: string, down: string, attributes: RunAttributes): TextRun[] {
  return [
    { insert: up, attributes: { stack: 'up', ...attributes } },
    { insert: down, attributes: { stack: 'down', ...attributes } },
  ]
}

/** What an angle may miss, in the unit of the angle. */
export const angleDeviation =
  ({ precision, leading, trailing }: ToleranceGroup, { angular }: PrimaryUnitGroup) =>
  (size: number): string =>
    angleText(size, { unitFormat: angular?.unitFormat ?? AngularUnitFormat.DECIMAL, precision, leading, trailing })

/** The value with its tolerance. `write` formats a value as the dimension does, `deviation` what it may miss. */
export function toleranceRuns(
  value: number,
  valueRuns: TextRun[],
  tolerance: ToleranceGroup,
  write: (value: number) => string,
  deviation = (size: number) => decimal(size, tolerance.precision, tolerance),
): TextRun[] {
  const { method, precision, upper, lower, heightScale: height, verticalPosition: stackPlace } = tolerance
  const signed = (size: number) =>
    Number(toFixedText(size, precision)) ? `${size < 0 ? '-' : '+'}${deviation(Math.abs(size))}` : ' 0'
  switch (method) {
    case ToleranceMethod.SYMMETRICAL:
      return [...valueRuns, { insert: `±${deviation(upper)}` }]
    case ToleranceMethod.DEVIATION:
      return [...valueRuns, ...stacked(signed(upper), signed(-lower), { height, stackPlace })]
    case ToleranceMethod.LIMITS:
      return stacked(write(value + upper), write(value - lower), { height })
    default:
      return valueRuns
  }
}
