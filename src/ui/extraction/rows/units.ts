import { convertUnits, UnitsEnum } from '#common/numbers/linearUnits.ts'
import { type AllShowText, sizeColumns } from './dimensionRow.ts'
import { tidy } from './dimensionText.ts'
import type { ExtractRow } from './row.ts'

/** In which the list tells sizes, whatever the drawing is drawn in. */
export const sizeUnits = { metric: UnitsEnum.Millimeters, inch: UnitsEnum.Inches } as const
export type SizeUnit = keyof typeof sizeUnits

/** About the same fineness. */
const DECIMALS: Readonly<Record<SizeUnit, number>> = { metric: 3, inch: 4 }
const sizes = ['measurement', 'upper', 'lower', 'upperLimit', 'lowerLimit'] as const

/** That of a drawing itself. */
export const unitOf = (insertUnits: UnitsEnum = UnitsEnum.Millimeters): SizeUnit =>
  [UnitsEnum.Inches, UnitsEnum.Feet, UnitsEnum.Yards].includes(insertUnits) ? 'inch' : 'metric'

/**
 * The row with its sizes in the other system. What a dimension says itself in square brackets counts more than what is
 * worked out. Angles and the quality of surfaces are the same everywhere.
 */
export function inUnit(row: ExtractRow, insertUnits: UnitsEnum, unit: SizeUnit, all?: AllShowText): ExtractRow {
  const isSize = row.measurement ? !row.measurement.includes('°') : row.type === 'noun.dimensionExtract.fcf'
  const from = insertUnits || UnitsEnum.Millimeters
  if (!isSize || unitOf(from) === unit) return row
  const convert = (text: string) =>
    text && Number.isFinite(Number(text))
      ? String(tidy(Number(convertUnits(Number(text), from, sizeUnits[unit]).toFixed(DECIMALS[unit]))))
      : text
  const converted = { ...row, ...Object.fromEntries(sizes.map((key) => [key, convert(row[key])])) }
  const text = all?.dimensionTextValue
  if (!text?.alternate) return converted
  const { alternate: basic, alternateUpper: upper, alternateLower: lower, alternateStyle: style, toleranceType } = text
  if (upper || lower) return { ...converted, ...sizeColumns({ basic, upper, lower, style, toleranceType }, '') }
  const limit = (deviation: string) => (deviation ? String(tidy(basic + Number(deviation))) : '')
  const { upper: above, lower: below } = converted
  return { ...converted, measurement: String(basic), upperLimit: limit(above), lowerLimit: limit(below) }
}
