import type { AirUnitSection } from '../../objects/airUnits/sections.ts'

/** The sections in the panel, in the order in which they are drawn. */
export interface SectionTable {
  rows: readonly AirUnitSection[]
  /** The row behind which the next one comes; -1 without any. */
  active: number
  /** The active row carries the turn, and can be moved. */
  isTurning: boolean
}

export const MOST_SECTIONS = 30

const turnAt = (rows: readonly AirUnitSection[], index: number) =>
  rows.map((row, i) => (row.isTurnPoint === (i === index) ? row : { ...row, isTurnPoint: i === index }))
const tableOf = (rows: readonly AirUnitSection[], active: number, isTurning: boolean): SectionTable => ({
  ...{ rows: isTurning ? turnAt(rows, active) : rows, active, isTurning },
})

/** A new unit runs straight on. */
export const straight = (rows: readonly AirUnitSection[]): AirUnitSection[] => turnAt(rows, -1)

export const openedTable = (rows: readonly AirUnitSection[]): SectionTable => ({
  ...{ rows, active: rows.length - 1, isTurning: false },
})

export function addSection(
  { rows, active, isTurning }: SectionTable,
  section: Omit<AirUnitSection, 'number' | 'isTurnPoint'>,
): SectionTable {
  const number = 1 + Math.max(0, ...rows.map((row) => row.number))
  return tableOf(rows.toSpliced(active + 1, 0, { ...section, isTurnPoint: false, number }), active + 1, isTurning)
}

export function deleteSection({ rows, active, isTurning }: SectionTable): SectionTable {
  const left = rows.toSpliced(active, 1)
  return tableOf(left, Math.min(active, left.length - 1), isTurning && left.length > 0)
}

export const turnBehind = ({ rows }: SectionTable, index: number): SectionTable => tableOf(rows, index, true)

export const runStraight = ({ rows }: SectionTable): SectionTable => openedTable(straight(rows))

/** Nothing where there is no place to go to. */
export function moveSection({ rows, active, isTurning }: SectionTable, by: 1 | -1): SectionTable | undefined {
  const next = active + by
  if (!isTurning || !rows[active] || !rows[next]) return undefined
  return tableOf(rows.with(active, rows[next]).with(next, rows[active]), next, true)
}

export const reversed = ({ rows, active, isTurning }: SectionTable): SectionTable => ({
  ...{ rows: rows.toReversed(), active: rows.length - 1 - active, isTurning },
})

/** Four rows are seen at a time. */
export const scrollTo = (active: number): number => Math.floor(Math.max(active, 0) / 4) * 92
