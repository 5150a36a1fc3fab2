import type { ExtractRow } from './row.ts'

/** General tolerances: what holds for sizes that say nothing themselves. */

export const toleranceKinds = ['value', 'angle', 'decimals'] as const
/** Lengths by their size or by how many decimals they are written with, and angles. */
export type ToleranceKind = (typeof toleranceKinds)[number]

export interface ToleranceRow {
  kind: ToleranceKind
  left: number
  /** -1 for no end. */
  right: number
  tolerance: number
}

/** As templates are stored. */
const storedKinds: Readonly<Record<ToleranceKind, string>> = { value: '数值', angle: '角度', decimals: '小数点' }
export const storedKind = (kind: ToleranceKind): string => storedKinds[kind]
export const kindOf = (stored: string): ToleranceKind =>
  toleranceKinds.find((kind) => storedKinds[kind] === stored) ?? 'value'

const bands = [0.5, 3, 6, 30, 120, 400, 1000, 2000, 4000]
const ofBands = (tolerances: readonly number[], first = 0): ToleranceRow[] =>
  tolerances.map((tolerance, i) => ({ kind: 'value', left: bands[first + i], right: bands[first + i + 1], tolerance }))

/** Linear dimensions by ISO 2768-1. */
export const builtInTolerances: readonly { name: string; rows: ToleranceRow[] }[] = [
  { name: 'ISO 2768-f', rows: ofBands([0.05, 0.05, 0.1, 0.15, 0.2, 0.3, 0.5]) },
  { name: 'ISO 2768-m', rows: ofBands([0.1, 0.1, 0.2, 0.3, 0.5, 0.8, 1.2, 2]) },
  { name: 'ISO 2768-c', rows: ofBands([0.2, 0.3, 0.5, 0.8, 1.2, 2, 3, 4]) },
  { name: 'ISO 2768-v', rows: ofBands([0.5, 1, 1.5, 2.5, 4, 6, 8], 1) },
]

const decimalsOf = (value: number | string): number => (String(value).split('.')[1] ?? '').length
const readsAsZero = (text: string) => text !== '' && Number(text.replace('°', '')) === 0

function toleranceFor(rows: readonly ToleranceRow[], nominal: string, isAngle: boolean): number | undefined {
  const size = Number(nominal)
  const fits = ({ kind, left, right }: ToleranceRow) => {
    if (isAngle) return kind === 'angle' && left <= size && (size < right || right === -1)
    if (kind === 'decimals') return left === decimalsOf(nominal)
    // The end of a band belongs to it, as in the standards.
    return kind === 'value' && left <= size && (size <= right || right === -1)
  }
  // Of angles the last row that fits counts, of lengths the first.
  return (isAngle ? rows.findLast(fits) : rows.find(fits))?.tolerance
}

/** The row with the general tolerance, unless it has deviations of its own. */
export function withTolerance(row: ExtractRow, rows: readonly ToleranceRow[]): ExtractRow {
  const { measurement, upper, lower, specification } = row
  if (!measurement || !readsAsZero(upper) || !readsAsZero(lower)) return row
  const isAngle = measurement.includes('°')
  const nominal = measurement.replace('°', '')
  const t = toleranceFor(rows, nominal, isAngle)
  if (!t) return row
  const sign = isAngle ? '°' : ''
  const precision = Math.max(1, decimalsOf(t), decimalsOf(nominal))
  const limit = (value: number) => `${value.toFixed(precision)}${sign}`
  return {
    ...row,
    upper: `${t}${sign}`,
    lower: `-${t}${sign}`,
    specification: `${specification}±${t}${sign}`,
    upperLimit: limit(Number(nominal) + t),
    lowerLimit: limit(Number(nominal) - t),
  }
}

/** Lengths follow one rule: their size, or their decimals. */
export const mayFollow = (before: ToleranceKind | undefined, next: ToleranceKind): boolean =>
  !(before === 'value' && next === 'decimals') && !(before === 'decimals' && next === 'value')
