import { AngleUnitEnum } from '#common/numbers/angleUnits.ts'
import { LinearUnitEnum } from '#common/numbers/linearUnits.ts'

/** What a drawing says of its numbers, of which the dialog changes each. */
export const unitKeys = [
  'linearUnits',
  'linearPrecision',
  'angleUnits',
  'anglePrecision',
  'insertUnits',
  'angleDir',
  'angleBase',
] as const
export type UnitsData = Partial<Record<(typeof unitKeys)[number], number>>

interface Choice {
  value: number
  /** A sample of how a number looks. */
  label: string
}

const precisions = [0, 1, 2, 3, 4, 5, 6, 7, 8]
const decimals = (count: number) => (count > 0 ? `0.${'0'.repeat(count)}` : '0')
const fraction = (halvings: number) => (halvings ? `0 1/${2 ** halvings}` : '0')

const linearSamples: Readonly<Record<number, (precision: number) => string>> = {
  [LinearUnitEnum.Decimal]: decimals,
  [LinearUnitEnum.Scientific]: (precision) => `${decimals(precision)}E+01`,
  [LinearUnitEnum.Fraction]: fraction,
  [LinearUnitEnum.Engineering]: (precision) => `0'-${decimals(precision)}"`,
  [LinearUnitEnum.Architecture]: (precision) => `0'-${fraction(precision)}"`,
}

/** Minutes come with two digits, then seconds with two, then parts of them. */
const dms = (precision: number) =>
  `0d${precision >= 2 ? "00'" : ''}${precision >= 4 ? `00${decimals(precision - 4).slice(1)}"` : ''}`

const angleSamples: Readonly<Record<number, (precision: number) => string>> = {
  [AngleUnitEnum.Degree]: decimals,
  [AngleUnitEnum.Grad]: (precision) => `${decimals(precision)}g`,
  [AngleUnitEnum.Radian]: (precision) => `${decimals(precision)}r`,
  [AngleUnitEnum.DMS]: dms,
  [AngleUnitEnum.Survey]: (precision) => `N ${dms(precision)} E`,
}

const choices = (sample: ((precision: number) => string) | undefined, offered = precisions): Choice[] =>
  sample ? offered.map((value) => ({ value, label: sample(value) })) : []

export const getLinearPrecisionOptions = (unit: number): Choice[] => choices(linearSamples[unit])

const isInMinutes = (unit: number) => unit === AngleUnitEnum.DMS || unit === AngleUnitEnum.Survey

/** Half a minute or half a second is no precision. */
export const getAnglePrecisionOptions = (unit: number): Choice[] =>
  choices(
    angleSamples[unit],
    precisions.filter((value) => !isInMinutes(unit) || (value !== 1 && value !== 3)),
  )

/** The precision that the format has, or the next finer one. */
export const offeredPrecision = (options: readonly Choice[], precision: number): number =>
  options.find(({ value }) => value >= precision)?.value ?? precision
