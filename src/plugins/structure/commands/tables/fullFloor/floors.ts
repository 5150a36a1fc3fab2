/*
 * Works out the next state of the column dialog from the present one. The records are the source:
 * floors, sizes and rows are derived from them, with the elevation text as the key of a floor.
 * What removes, renames or reorders records goes through `withRecords`, which rebuilds the floors
 * and restores the choice, while tags and single values only replace records. Rows point at
 * records by position, so they fit only a state whose records are still in the same places.
 */
import { SeismicGrade } from '../../../names.ts'
import type { ColumnSetting } from '../../../settings/defaults.ts'
import { ConcreteGrade } from '../../bars/grades.ts'
import {
  boundsOf,
  type ColumnElevationRow,
  type ColumnInfo,
  gathered,
  isSamePlace,
  mergeBar,
  type SectionSize,
  sizeEqual,
} from '../records.ts'

/** What the dialog of columns knows, and what its buttons do with it. Nothing here is changed in place. */
export interface FullFloor {
  /**
   * The order matters: `index` and `members` of the rows are positions in it, and numbering
   * follows it.
   */
  columnData: readonly ColumnInfo[]
  /**
   * Holds the grades, which the records do not get from here; rows are found by elevation, since
   * ids are given anew.
   */
  elevationData: readonly ColumnElevationRow[]
  /** The chosen floor, and the chosen section on it. */
  currentElevationRow?: ColumnElevationRow
  currentSizeRow?: SizeRow
}

/**
 * The id is just the place in the list of one floor, so the same id can mean another section on
 * another floor.
 */
export interface SizeRow {
  id: number
  sectionSize: SectionSize | undefined
  quantity: number
}

/** "3.6-7.2" as "3.600" and "7.200"; nothing of a text that has not two parts. */
export function elevationFromText(text: string): [bottom: string, top: string] | undefined {
  // "~" goes first so that minus signs survive, as in "-0.050~3.550".
  const parts = text.trim().split(text.includes('~') ? '~' : '-')
  // `Number('')` is 0, so without the test for blanks "-3.6" would be read as the floor from 0 to
  // 3.6.
  const [bottom, top] = parts.map((part) => (part.trim() ? Number(part.trim()) : Number.NaN))
  // The sum is finite only if both parts are, which tests them in one go.
  return parts.length === 2 && Number.isFinite(bottom + top) ? [bottom.toFixed(3), top.toFixed(3)] : undefined
}

/** One row for each floor. Those that are known already keep their grades. */
export function getElevationData(
  records: readonly ColumnInfo[],
  known: readonly ColumnElevationRow[] = [],
): ColumnElevationRow[] {
  // The order of the spreads counts: defaults, then the known row, then id and names.
  // `rawElevation` starts again as the present name, so the next renaming finds its records.
  return [...new Set(records.map(({ elevation }) => elevation))].map((elevation, i) => ({
    concreteGrade: ConcreteGrade.C30,
    seismicGrade: SeismicGrade.LEVEL_2,
    ...known.find((row) => row.elevation === elevation),
    id: i + 1,
    elevation,
    rawElevation: elevation,
  }))
}

export function getSizeTableData(records: readonly ColumnInfo[], elevation: string | undefined): SizeRow[] {
  const onFloor = records.filter((record) => record.elevation === elevation)
  return gathered(onFloor, (a, b) => sizeEqual(a.sectionSize, b.sectionSize)).map((alike, i) => ({
    id: i + 1,
    sectionSize: alike[0].sectionSize,
    quantity: alike.length,
  }))
}

/**
 * Chooses a floor and the first section on it. The sections come from the records of the state
 * passed in, so new records must be in it already.
 */
export function elevationChange(row: ColumnElevationRow | undefined, floor: FullFloor): FullFloor {
  if (!row) return floor
  return { ...floor, currentElevationRow: row, currentSizeRow: getSizeTableData(floor.columnData, row.elevation)[0] }
}

/** With other records; the chosen floor and section stay while there are any of them. */
export function withRecords(columnData: readonly ColumnInfo[], floor: FullFloor): FullFloor {
  const elevationData = getElevationData(columnData, floor.elevationData)
  const next = { ...floor, columnData, elevationData }
  // The floor rows are new objects with new ids, so the old choice is found by its elevation, and
  // the section below by its size.
  const row = elevationData.find(({ elevation }) => elevation === floor.currentElevationRow?.elevation)
  // When the chosen floor is gone, the first one takes its place.
  if (!row) return elevationChange(elevationData[0], next)
  const sizes = getSizeTableData(columnData, row.elevation)
  const size = sizes.find(({ sectionSize }) => sizeEqual(sectionSize, floor.currentSizeRow?.sectionSize))
  return { ...next, currentElevationRow: row, currentSizeRow: size ?? sizes[0] }
}

/**
 * Starting from a state without a choice makes `withRecords` choose the first floor; the rows
 * given here only supply grades.
 */
export const startingFloor = (columnData: readonly ColumnInfo[], elevationData: readonly ColumnElevationRow[]) =>
  withRecords(columnData, { columnData: [], elevationData })

// ----- floors -----

type Renamed = Pick<ColumnElevationRow, 'elevation' | 'rawElevation'>

export function onElevationChange({ elevation, rawElevation }: Renamed, floor: FullFloor): FullFloor {
  // One that has the name already keeps its own grades.
  const isTaken = floor.elevationData.some((row) => row.elevation === elevation)
  // The row is renamed before `withRecords` runs, because grades are looked up by the new name;
  // otherwise the floor would fall back to the default ones.
  const elevationData = floor.elevationData.map((row) =>
    row.elevation === rawElevation && !isTaken ? { ...row, elevation } : row,
  )
  // If the name was taken, these records simply join that floor and the old row vanishes.
  const columnData = floor.columnData.map((record) =>
    record.elevation === rawElevation ? { ...record, elevation } : record,
  )
  const next = withRecords(columnData, { ...floor, elevationData })
  // `withRecords` still looks for the old name, so the renamed floor has to be chosen again here.
  return elevationChange(
    next.elevationData.find((row) => row.elevation === elevation),
    next,
  )
}

export const deleteFloor = (elevation: string, floor: FullFloor): FullFloor =>
  withRecords(
    floor.columnData.filter((record) => record.elevation !== elevation),
    floor,
  )

type Grades = Partial<Pick<ColumnElevationRow, 'concreteGrade' | 'seismicGrade'>>

/**
 * The chosen row is a copy of its entry in `elevationData`. Both must change: the dialog shows the
 * grades of the first and sends out the second.
 */
export function changeGrades(grades: Grades, floor: FullFloor): FullFloor {
  const change = (row: ColumnElevationRow) =>
    row.elevation === floor.currentElevationRow?.elevation ? { ...row, ...grades } : row
  return {
    ...floor,
    elevationData: floor.elevationData.map(change),
    currentElevationRow: floor.currentElevationRow && change(floor.currentElevationRow),
  }
}

// ----- columns -----

export interface ColumnRow extends ColumnInfo {
  /**
   * "2" for a place and "2-1", "2-2" for its floors.
   */
  id: string
  children?: ColumnRow[]
  /** Positions of the records for which the row stands. */
  members: number[]
}

/** A row for each place where the chosen floor has a column of the chosen section; other floors are below it. */
export function getRightTableData({ columnData, currentElevationRow, currentSizeRow }: FullFloor): ColumnRow[] {
  const isChosen = (record: ColumnInfo) =>
    record.elevation === currentElevationRow?.elevation && sizeEqual(record.sectionSize, currentSizeRow?.sectionSize)
  // Grouping entries and not bare records keeps each position at hand.
  const places = gathered([...columnData.entries()], ([, a], [, b]) => isSamePlace(a, b))
  return places.flatMap((place, i): ColumnRow[] => {
    // Places are numbered before this filter, so a place keeps its number whichever section is
    // chosen, and the numbers in view may have gaps.
    if (!place.some(([, record]) => isChosen(record))) return []
    const id = String(i + 1)
    const rows = place.map(([index, record], child) => ({
      ...record,
      id: place.length > 1 ? `${id}-${child + 1}` : id,
      index,
      members: [index],
    }))
    if (rows.length === 1) return rows
    // The row of a place shows the values of its first record, not those of the chosen floor. It
    // loses `index`, by which the dialog knows that it cannot be edited as one record.
    const { index: _index, ...first } = rows[0]
    return [{ ...first, id, children: rows, members: place.map(([index]) => index) }]
  })
}

/**
 * Keeps order and length, so positions in rows made before still hold.
 */
const changeRecords = (members: readonly number[], changes: Partial<ColumnInfo>, floor: FullFloor): FullFloor => ({
  ...floor,
  columnData: floor.columnData.map((record, i) => (members.includes(i) ? { ...record, ...changes } : record)),
})

export const setTag = ({ members }: Pick<ColumnRow, 'members'>, tag: string, floor: FullFloor): FullFloor =>
  changeRecords(members, { tag, ownTag: tag }, floor)

/**
 * Later records move up, so rows made before no longer fit. A floor that loses its last column
 * disappears.
 */
export const deleteColumn = ({ members }: Pick<ColumnRow, 'members'>, floor: FullFloor): FullFloor =>
  withRecords(
    floor.columnData.filter((_, i) => !members.includes(i)),
    floor,
  )

const editedKeys = ['barB', 'barH', 'hoop', 'SC_hoop', 'filletBar', 'ARC', 'filletColumn', 'transferColumn'] as const
export type Edited = Pick<ColumnInfo, (typeof editedKeys)[number]>

export function onInfoChange({ index, ...info }: Partial<Edited> & { index: number }, floor: FullFloor): FullFloor {
  // `in` and not the value decides, so a flag set to false is still written.
  const edited = editedKeys.filter((key) => key in info).map((key) => [key, info[key]])
  // A newly typed `filletBar` drops the `leastFillet` of the record; when another key is edited,
  // spreading false adds nothing.
  const own = 'filletBar' in info && { leastFillet: undefined }
  return changeRecords([index], { ...Object.fromEntries(edited), ...own }, floor)
}

/** Puts the records into the order of the rows, then numbers them anew. */
export function resort(rows: readonly ColumnRow[], setting: ColumnSetting, floor: FullFloor): FullFloor {
  const shown = new Set(rows.flatMap(({ members }) => members))
  // Records that no row shows follow in their old order; without them they would be lost. With
  // rows for 1, 3 and records 0 to 3 the order is 1, 3, 0, 2.
  const order = [...shown, ...[...floor.columnData.keys()].filter((i) => !shown.has(i))]
  // Drops the `ownTag` that `setTag` writes, before `mergeBar` gets the records.
  const ordered = order.map((i) => ({ ...floor.columnData[i], ownTag: undefined }))
  return withRecords(mergeBar(ordered, setting), floor)
}

export const clearRightTable = (floor: FullFloor): FullFloor =>
  floor.currentElevationRow ? deleteFloor(floor.currentElevationRow.elevation, floor) : floor

/**
 * An empty tag counts as none.
 */
export const onlyBar = ({ columnData }: FullFloor): ColumnInfo[] => columnData.filter(({ tag }) => tag)

/**
 * One record with an elevation is enough to allow drawing.
 */
export const isDisabledDrawTable = ({ columnData }: FullFloor): boolean =>
  !columnData.some(({ elevation }) => elevation)

/** The floor above, as high as the one below it. */
export function nextElevation(elevation: string): [bottom: string, top: string] {
  // "0.000~3.600" is 3.6 high, so the next floor runs from "3.600" to "7.200".
  const [bottom, top] = boundsOf(elevation)
  return [top.toFixed(3), (top + (top - bottom)).toFixed(3)]
}
