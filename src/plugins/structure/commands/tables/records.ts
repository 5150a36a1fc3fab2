import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { increaseNumber } from '#plugins/shared/numbers.ts'
import { type NumberOrder, NumberOrderEnum, type NumberStart, NumberStartEnum, type SeismicGrade } from '../../names.ts'
import { type ColumnSetting, type MergeKey, MergeRule, mergeKeys } from '../../settings/defaults.ts'
import type { ConcreteGrade } from '../bars/grades.ts'

/** Of a rectangular column, or of a round one. */
export type SectionSize = { width: number; height: number } | { radius: number }

/** What calculation says of a column on one floor. Values are texts of numbers: areas in square millimetres. */
export interface ColumnInfo {
  /** Its number; columns with one number have one detail. */
  tag?: string
  /** The number that the user has given it. */
  ownTag?: string
  /** From where to where, in metres: "0.000~3.600". */
  elevation: string
  sectionSize?: SectionSize
  center: Point
  /** Bars along the sides B and H, and that of a corner. */
  barB: string
  barH: string
  filletBar: string
  /** Where several corner bars were read: they count for both sides, so the least one leaves most to the others. */
  leastFillet?: string
  SC_hoop: string
  ARC: string
  /** Stirrups for each 100 of height: where they stand close, "-", and where not. */
  hoop: string
  /** Several values were read for it. It has the greatest of each. */
  isDisputed?: boolean
  filletColumn?: boolean
  transferColumn?: boolean
  /** Of records at one place: their positions in the list. */
  childIndex?: number[]
  /** The position in the list of a dialog. */
  index?: number
}

/** A floor. */
export interface ColumnElevationRow {
  id: number
  elevation: string
  concreteGrade: ConcreteGrade
  seismicGrade: SeismicGrade
  /** Its range when the row was made. */
  rawElevation: string
}

const isNear = (a: number, b: number) => Math.abs(a - b) <= 1e-6

export function sizeEqual(a: SectionSize | undefined, b: SectionSize | undefined): boolean {
  if (!a || !b) return a === b
  if ('radius' in a || 'radius' in b) return 'radius' in a && 'radius' in b && isNear(a.radius, b.radius)
  return isNear(a.width, b.width) && isNear(a.height, b.height)
}

/** Floors may have been drawn side by side, and their columns are off by fractions then. */
export const isSamePlace = (a: ColumnInfo, b: ColumnInfo): boolean => samePoint(a.center, b.center, 1)

const numberOf = (text: string | undefined): number => Number(text) || 0

export const boundsOf = (elevation: string): [number, number] => {
  const [bottom, top] = elevation.split('~')
  return [numberOf(bottom), numberOf(top)]
}

export function elevationSetByNumberStartClass(records: readonly ColumnInfo[], numberStart: NumberStart): string[] {
  const way = numberStart === NumberStartEnum.BOTTOM ? 1 : -1
  const height = (elevation: string) => boundsOf(elevation)[0] + boundsOf(elevation)[1]
  return [...new Set(records.map(({ elevation }) => elevation).sort((a, b) => way * (height(a) - height(b))))]
}

// ----- numbers in the order of places -----

export const _getNewTag = (previous?: string): string => (previous ? increaseNumber(previous) : 'KZ1')

const areaOf = ({ sectionSize: size }: ColumnInfo): number =>
  !size ? 0 : 'radius' in size ? Math.PI * size.radius ** 2 : size.width * size.height

const halfOf = ({ sectionSize: size }: ColumnInfo, key: 'x' | 'y'): number =>
  !size ? 0 : 'radius' in size ? size.radius : (key === 'x' ? size.width : size.height) / 2

const ways = { leftright: ['x', 1], rightleft: ['x', -1], downup: ['y', 1], updown: ['y', -1] } as const

/** Columns stand in one row when their centres are less than half a section apart. */
export function sortColumnInfoByNumberOrder(records: readonly ColumnInfo[], order: NumberOrder): ColumnInfo[] {
  const { AREASMALLTOLARGE, AREALARGETOSMALL } = NumberOrderEnum
  if (order === AREASMALLTOLARGE) return records.toSorted((a, b) => areaOf(a) - areaOf(b))
  if (order === AREALARGETOSMALL) return records.toSorted((a, b) => areaOf(b) - areaOf(a))
  const [[along, alongWay], [across, acrossWay]] = order
    .split('_and_')
    .map((name) => ways[name as keyof typeof ways]) as [(typeof ways)['downup' | 'leftright'], (typeof ways)['updown']]
  const rows: ColumnInfo[][] = []
  for (const record of records.toSorted((a, b) => acrossWay * (a.center[across] - b.center[across]))) {
    const row = rows.at(-1)
    const isInRow = row && Math.abs(record.center[across] - row[0].center[across]) < halfOf(row[0], across)
    if (isInRow) row.push(record)
    else rows.push([record])
  }
  return rows.flatMap((row) => row.toSorted((a, b) => alongWay * (a.center[along] - b.center[along])))
}

/** Records at one place become one item, which names their positions; the others are themselves. */
export function mergeColumnHasSameCenter(records: readonly ColumnInfo[]): ColumnInfo[] {
  const groups: number[][] = []
  records.forEach((record, i) => {
    const group = groups.find(([first]) => isSamePlace(records[first], record))
    if (group) group.push(i)
    else groups.push([i])
  })
  return groups.map((childIndex) =>
    childIndex.length > 1 ? { ...records[childIndex[0]], childIndex } : records[childIndex[0]],
  )
}

type DirectSetting = { HTSZ: Pick<ColumnSetting['HTSZ'], 'numberStartClass' | 'numberOrder'> }

/** Each place has a number, on all floors the same. */
export function directMergeColumnInfo(
  records: readonly ColumnInfo[],
  { HTSZ: { numberStartClass, numberOrder } }: DirectSetting,
): ColumnInfo[] {
  const floors = elevationSetByNumberStartClass(records, numberStartClass)
  const ordered = floors.flatMap((floor) =>
    sortColumnInfoByNumberOrder(
      records.filter(({ elevation }) => elevation === floor),
      numberOrder,
    ),
  )
  let tag: string | undefined
  return mergeColumnHasSameCenter(ordered).flatMap((item) => {
    tag = _getNewTag(tag)
    const members = item.childIndex?.map((index) => ordered[index]) ?? [item]
    return members.map((member) => ({ ...member, tag }))
  })
}

// ----- numbers by what the columns need -----

type Valued = [value: number, position: number]
export type SortedColumns = Record<MergeKey, Valued[]> & { sectionSize: (SectionSize | undefined)[] }

export function valueOf(record: ColumnInfo, key: MergeKey): number {
  const [close, wide] = record.hoop.split('-')
  if (key === 'miJin') return numberOf(close)
  return key === 'shuJin' ? numberOf(wide) : numberOf(record[key])
}

export function getColumnInfoBySort(records: readonly ColumnInfo[]): SortedColumns {
  const sorted = mergeKeys.map((key) => [
    key,
    records.map((record, i): Valued => [valueOf(record, key), i]).sort(([a], [b]) => a - b),
  ])
  return { ...Object.fromEntries(sorted), sectionSize: records.map(({ sectionSize }) => sectionSize) }
}

/** Without a value for sides, corners and stirrups nobody can tell what the column needs: no code asks for nothing. */
export const isCalculated = (column: ColumnInfo): boolean =>
  (valueOf(column, 'filletBar') > 0 || (column.sectionSize !== undefined && 'radius' in column.sectionSize)) &&
  valueOf(column, 'barB') > 0 &&
  valueOf(column, 'barH') > 0 &&
  Math.max(valueOf(column, 'miJin'), valueOf(column, 'shuJin')) > 0

/** All bars of a round section: those in the corners of a square one would count for both of their sides. */
export function barsAround(column: ColumnInfo): number {
  const corner = numberOf(column.leastFillet ?? column.filletBar)
  return Math.max(2 * (valueOf(column, 'barB') + valueOf(column, 'barH')) - 4 * corner, 0)
}

export type Groups = Partial<Record<MergeKey, Valued[][]>>

/** `joins` says whether a value goes with the group before it. */
function groupsOf(values: readonly Valued[], joins: (next: Valued, group: readonly Valued[]) => boolean): Valued[][] {
  const groups: Valued[][] = []
  for (const value of values) {
    const group = groups.at(-1)
    if (group && joins(value, group)) group.push(value)
    else groups.push([value])
  }
  return groups
}

/** Sections whose sizes are unknown hinder nothing. */
function isSameSection(a: SectionSize | undefined, b: SectionSize | undefined): boolean {
  if (!a || !b) return true
  if ('radius' in a && 'radius' in b && a.radius && b.radius) return a.radius === b.radius
  if ('width' in a && 'width' in b && a.width && b.width) return a.width === b.width && a.height === b.height
  return false
}

export type DiffRule = Partial<Record<string, { diff: number; ul: number }>>

export function mergeColumnSortInfoByDiff(sorted: SortedColumns, rule: DiffRule): Groups {
  const keys = mergeKeys.filter((key) => rule[key])
  const grouped = keys.map((key) => {
    const { diff, ul } = rule[key] as { diff: number; ul: number }
    const joins = ([value, at]: Valued, group: readonly Valued[]) => {
      const [last, lastAt] = group[group.length - 1]
      const isSame = isSameSection(sorted.sectionSize[at], sorted.sectionSize[lastAt])
      return value - last <= diff && value - group[0][0] <= ul && isSame
    }
    return [key, groupsOf(sorted[key], joins)]
  })
  return Object.fromEntries(grouped)
}

/** The list is cut behind the last member of each group: only neighbours in it can share a number. */
export function _mergeArray(groupsByKey: Groups, records: readonly ColumnInfo[]): number[][] {
  const ends = new Set(
    Object.values(groupsByKey).flatMap((groups) => groups.map((group) => Math.max(...group.map(([, at]) => at)))),
  )
  const runs: number[][] = []
  records.forEach((_, i) => {
    if (!i || ends.has(i - 1)) runs.push([])
    runs.at(-1)?.push(i)
  })
  return runs
}

function numberRuns(records: readonly ColumnInfo[], groups: Groups, previous?: string): string | undefined {
  return _mergeArray(groups, records).reduce<string | undefined>((last, run) => {
    const tag = _getNewTag(last)
    for (const at of run) (records[at] as ColumnInfo).tag = tag
    return tag
  }, previous)
}

export type BenchmarkRule = Partial<Record<string, string>>

/** Numbers the records themselves, from behind the `previous` one on, and answers the last number. */
export function mergeColumnByBenchmark(
  records: readonly ColumnInfo[],
  benchmarkMerge: BenchmarkRule,
  previous?: string,
): string | undefined {
  const sorted = getColumnInfoBySort(records)
  const grouped = mergeKeys.flatMap((key) => {
    const rule = benchmarkMerge[key]
    if (!rule) return []
    const bounds = rule.split(',').map(Number)
    const joins = ([value]: Valued, group: readonly Valued[]) =>
      value <= (bounds.find((bound) => bound >= group[group.length - 1][0]) ?? Number.POSITIVE_INFINITY)
    return [[key, groupsOf(sorted[key], joins)]]
  })
  return numberRuns(records, Object.fromEntries(grouped), previous)
}

/** As the other, by how much neighbours differ. */
export const mergeColumnByDiff = (
  records: readonly ColumnInfo[],
  diff: DiffRule,
  previous?: string,
): string | undefined => numberRuns(records, mergeColumnSortInfoByDiff(getColumnInfoBySort(records), diff), previous)

/** Lists of those that are alike, in the order in which the first of each appears. */
export function gathered<T>(items: readonly T[], isAlike: (a: T, b: T) => boolean): T[][] {
  const groups: T[][] = []
  for (const item of items) {
    const group = groups.find(([first]) => isAlike(first, item))
    if (group) group.push(item)
    else groups.push([item])
  }
  return groups
}

type MergeSetting = DirectSetting & { GBCS: Pick<ColumnSetting['GBCS'], 'mergeRule' | 'benchmarkMerge' | 'diff'> }

/** New numbers for all columns, by the rule of the setting. Columns of different sections never share one. */
export function mergeBar(records: readonly ColumnInfo[], setting: MergeSetting): ColumnInfo[] {
  const { mergeRule, benchmarkMerge, diff } = setting.GBCS
  if (mergeRule === MergeRule.direct) return directMergeColumnInfo(records, setting)
  const numbered = records.map((record) => ({ ...record }))
  let last: string | undefined
  for (const alike of gathered(numbered, (a, b) => sizeEqual(a.sectionSize, b.sectionSize)))
    last =
      mergeRule === MergeRule.diff
        ? mergeColumnByDiff(alike, diff, last)
        : mergeColumnByBenchmark(alike, benchmarkMerge, last)
  return numbered
}

// ----- what the table shows -----

/** From the lowest floor to the highest, in pieces where some are missing between them. */
function wholeRange(elevations: readonly string[]): string {
  const ranges = [...new Set(elevations)].sort((a, b) => boundsOf(a)[0] - boundsOf(b)[0])
  const joined = ranges.reduce<string[][]>((pieces, range) => {
    const [bottom, top] = range.split('~')
    const piece = pieces.at(-1)
    if (piece && isNear(numberOf(piece[1]), numberOf(bottom))) piece[1] = top
    else pieces.push([bottom, top])
    return pieces
  }, [])
  return joined.map((piece) => piece.filter((end) => end !== undefined).join('~')).join(', ')
}

/** KZ2 stands before KZ10. */
const numbersFirst = new Intl.Collator('en', { numeric: true })
/** Columns without a number follow the others. */
const LAST = '\uffff'

export interface TableColumn extends ColumnInfo {
  /** The first of its floors, by whose grades it is built. */
  floor: string
  /** Of round ones, all bars. */
  around: number
  /** Whether the values of each are known: one without them may need the most. */
  isKnown: boolean
}

/** One for all columns with a number, in the order of the numbers: each value is the greatest that one of them needs. */
export function tableColumns(records: readonly ColumnInfo[]): TableColumn[] {
  const isAlike = (a: ColumnInfo, b: ColumnInfo) =>
    a === b || (!!a.tag && a.tag === b.tag && sizeEqual(a.sectionSize, b.sectionSize))
  const inOrder = records.toSorted((a, b) => numbersFirst.compare(a.tag ?? LAST, b.tag ?? LAST))
  return gathered(inOrder, isAlike).map((alike) => {
    const greatest = (key: MergeKey) => String(Math.max(...alike.map((record) => valueOf(record, key))))
    const { barB, barH, filletBar, SC_hoop, ARC } = Object.fromEntries(
      mergeKeys.map((key) => [key, greatest(key)]),
    ) as Record<MergeKey, string>
    return {
      ...alike[0],
      ...{ barB, barH, filletBar, SC_hoop, ARC },
      hoop: `${greatest('miJin')}-${greatest('shuJin')}`,
      around: Math.max(...alike.map(barsAround)),
      floor: alike[0].elevation,
      isKnown: alike.every(isCalculated),
      elevation: wholeRange(alike.map(({ elevation }) => elevation)),
    }
  })
}
