import { toFixedText } from '#common/numbers/rounding.ts'

export const LENGTH_UNITS = ['mm', 'cm', 'm', 'inch'] as const
export type LengthUnit = (typeof LENGTH_UNITS)[number]

/** A row of a result as it is shown. */
export interface ShownRow {
  /** A message identifier. */
  name: string
  value: string
  unit: string
  /** In millimetres, their powers, or degrees. */
  originValue: number
}

/** How many millimetres a unit has. */
const lengths: Record<LengthUnit, number> = { mm: 1, cm: 10, m: 1000, inch: 1 / 0.0393701 }
const powers: Record<string, number> = { '²': 2, '³': 3 }

/** By what a value in millimetres is divided. */
function sizeOf(unit: string): number {
  const power = powers[unit.at(-1) ?? ''] ?? 1
  return (lengths[(power > 1 ? unit.slice(0, -1) : unit) as LengthUnit] ?? 1) ** power
}

/** What is left of a calculation that should have given a whole number. */
const HAIR = 1e-6

/** A value as it is shown: rounded, or without decimals the whole number below it. */
export function getMeasureValue(value: unknown, unit: string, accuracy: number): string {
  const shown = typeof value === 'number' && Number.isFinite(value) ? value / sizeOf(unit) : 0
  return accuracy > 0 ? toFixedText(shown, accuracy) : String(Math.floor(shown + HAIR) + 0)
}

/** Of a place, which is told in a coordinate system. */
export const isCoordinate = ({ name }: Pick<ShownRow, 'name'>): boolean => /^dialog\.center[XYZ]$/.test(name)

/** The rows of a result in the unit that the user has chosen. Angles and bare numbers stay as they are. */
export function updateUnitAndAccuracy(rows: ShownRow[], unit: LengthUnit, accuracy: number): void {
  for (const row of rows) {
    if (row.unit !== '°' && row.unit !== '') row.unit = unit + (/[²³]$/.exec(row.unit)?.[0] ?? '')
    row.value = getMeasureValue(row.originValue, row.unit, accuracy)
  }
}
