/*
 * Works out the area that the entered cables need and picks a standard tray for it. The steps
 * share one BridgeCalculation and change it in place. showCables has to run first: it fills
 * cableData and tableLabel for the kind of cable, and the length of tableLabel decides which
 * columns are read later. Counts then stand in the rows under number1, number2 and so on, from
 * where handleCalculate keeps them, sums them and writes calculateResult. Kept counts return when
 * the same kind is shown again.
 */
import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { roundTo } from '#common/numbers/rounding.ts'
import { notPositive } from '../positive.ts'
import {
  bridgeAreaSpecMap,
  type CableModel,
  type CableOrgRow,
  type CalculateType,
  cableOrgData,
  calculateTypeEnum,
  coreGroups,
  DLDL_cableModelEnum,
} from './cableTables.ts'

/** The smallest tray that holds some cables. Nothing of it stands in the drawing. */

/** `diameter1` or `area1`, `model1`, `number1` and so on for each column. */
export type CableRow = { CSR: string } & Record<string, string | number | undefined>

export interface CalculateResult {
  totalWidth: number
  totalNumber: number
  totalArea: number
  scaleArea: number
  /**
   * Square millimetres the tray must offer once the fill rate is allowed for.
   */
  calculateArea: number
  /** Of the tray, or the message that none is large enough. */
  spec: string
  /**
   * A number when a tray fits, the text "0" when none does, and empty text after a reset.
   */
  area: number | string
}

export interface BridgeCalculation {
  calculateType: CalculateType
  cableModel: CableModel
  areaScale: number
  /** Per cent. */
  fillRate: number
  cableData: CableRow[]
  tableLabel: string[]
  calculateResult: CalculateResult
  /** The value that has to be above zero and isn't. */
  unfit?: 'areaScale' | 'fillRate'
}

/**
 * A message id that lands in spec in place of a size, so whoever shows spec has to tell the two
 * apart.
 */
export const TOO_LARGE = 'archElectrical.bridge.calculate.tooLarge'

const noResult: CalculateResult = {
  ...{ totalWidth: 0, totalNumber: 0, totalArea: 0, scaleArea: 0, calculateArea: 0, spec: '', area: '' },
}

const name = (field: string) => `archElectrical.bridge.calculate.${field}`

export const traySizingFields: readonly ParamField<BridgeCalculation>[] = [
  {
    ...{ field: 'calculateType', message: name('calculateType'), kind: 'select', default: calculateTypeEnum.DLDL },
    options: Object.values(calculateTypeEnum).map((value) => ({ value, message: name(value) })),
  },
  {
    ...{ field: 'cableModel', message: name('cableModel'), kind: 'select', default: DLDL_cableModelEnum.B },
    options: Object.values(DLDL_cableModelEnum).map((value) => ({ value, message: name(`model.${value}`) })),
    // showCables empties cableModel for the other kinds of cable.
    when: ({ calculateType }) => calculateType === calculateTypeEnum.DLDL,
  },
  { field: 'areaScale', message: name('areaScale'), kind: 'number', default: 1, min: 0, step: 0.1 },
  { field: 'fillRate', message: name('fillRate'), kind: 'number', default: 40, min: 0, max: 100, unit: '%' },
]

// ----- counts are kept for each kind of cable -----

type Kind = Pick<BridgeCalculation, 'calculateType' | 'cableModel'>
/**
 * The model is part of the key, so counts for one core and for several don't mix. For other kinds
 * it is empty once showCables has run, which gives bridgeCalculate.KZDL.
 */
const keyOf = ({ calculateType, cableModel }: Kind): string => `bridgeCalculate.${calculateType}${cableModel}`

/**
 * An empty list is what clearing leaves behind, and it counts as nothing kept.
 */
export const getCache = (record: Kind): (number | null)[][] | undefined => {
  const kept = lastUsed.get<(number | null)[][]>(keyOf(record), [])
  return kept.length ? kept : undefined
}
export const saveInputNum = (record: BridgeCalculation): void => lastUsed.set(keyOf(record), getInput(record))
export const clearInputNumCache = (record: Kind): void => lastUsed.set(keyOf(record), [])

// ----- the table -----

const columnsOf = ({ tableLabel }: Pick<BridgeCalculation, 'tableLabel'>): number[] => tableLabel.map((_, i) => i + 1)

/** The rows of the table with the counts that were entered before. */
export function expandOriginalData(orgData: readonly CableOrgRow[], record: BridgeCalculation): CableRow[] {
  // Kept counts are matched by row and column position, not by cross-section. Inserting or
  // reordering rows in the cable tables would put them beside other cables.
  const cache = getCache(record)
  // getInput goes by the length of this list. Without labels the columns are numbered, so the five
  // of one-core cables become 1 to 5.
  record.tableLabel = [...(orgData[0]?.label ?? orgData[0]?.data.map((_, i) => String(i + 1)) ?? [])]
  return orgData.map(({ CSR, data }, row) => {
    const expanded: CableRow = { CSR }
    data.forEach((item, i) => {
      const k = i + 1
      const size = 'area' in item ? 'area' : 'diameter'
      // A dash stands for a size that the table doesn't have. diameterOf turns it into NaN, and
      // the sums pass over it.
      expanded[`${size}${k}`] = item[size] ?? '-'
      if (item.model) expanded[`model${k}`] = item.model
      expanded[`number${k}`] = cache?.[row]?.[i] ?? undefined
    })
    return expanded
  })
}

/** Another kind of cable has another table. */
export function showCables(record: BridgeCalculation): void {
  const isPower = record.calculateType === calculateTypeEnum.DLDL
  // Settled before the table is built, because the model chooses both the table and the kept
  // counts. Coming back from another kind of cable starts at B, since the model was emptied there.
  record.cableModel = isPower ? record.cableModel || DLDL_cableModelEnum.B : ''
  record.cableData = expandOriginalData(cableOrgData(record.calculateType, record.cableModel), record)
  record.calculateResult = { ...noResult }
}

/** How many cells of the table a heading covers; 0 for one that is covered. Each cable has a column for its count too. */
export function headerMethod(
  { rowIndex, columnIndex }: { rowIndex: number; columnIndex: number },
  { calculateType, cableModel, tableLabel }: BridgeCalculation,
): { rowspan: number; colspan: number } {
  const [covered, plain] = [
    { rowspan: 0, colspan: 0 },
    { rowspan: 1, colspan: 1 },
  ]
  const hasGroups = calculateType !== calculateTypeEnum.RDDL
  if (!hasGroups) return rowIndex ? plain : covered
  if (!columnIndex) return rowIndex ? covered : { rowspan: 2, colspan: 1 }
  if (rowIndex) return plain
  // Each core layout spans YJV and YJV22, both with a size and a count, so 4 columns. Five layouts
  // make 20, which agrees with ten labels of two columns each.
  if (cableModel === DLDL_cableModelEnum.B)
    return columnIndex <= coreGroups.length ? { rowspan: 1, colspan: 4 } : covered
  return columnIndex === 1 ? { rowspan: 1, colspan: 2 * tableLabel.length } : covered
}

// ----- what comes of it -----

export const getInput = (record: BridgeCalculation): (number | null)[][] =>
  record.cableData.map((row) => columnsOf(record).map((k) => (row[`number${k}`] as number | undefined) ?? null))

function diameterOf(row: CableRow, k: number, model: CableModel): number {
  // For one-core cables column k stands for k cables lying together and is reckoned from the first
  // column: 6 mm in column 3 gives 18. A limit such as "<8" is taken as 8, the largest it can be.
  const shown = model === DLDL_cableModelEnum.A ? row.diameter1 : row[`diameter${k}`]
  const limit = typeof shown === 'string' ? /^<\s*(\d+(?:\.\d+)?)$/.exec(shown)?.[1] : shown
  return limit === undefined ? Number.NaN : Number(limit) * (model === DLDL_cableModelEnum.A ? k : 1)
}

/** The sums of all cables, and what they need of a tray. */
export function getCalculateResult(record: BridgeCalculation): { tolWidth: number; tolNum: number; tolArea: number } {
  const total = { tolWidth: 0, tolNum: 0, tolArea: 0 }
  const counts = getInput(record)
  record.cableData.forEach((row, i) => {
    for (const k of columnsOf(record)) {
      const [diameter, ownArea] = [diameterOf(row, k, record.cableModel), row[`area${k}`]]
      const hasArea = typeof ownArea === 'number'
      // A cell with neither a readable diameter nor an area is left out, even if a count stands in
      // it.
      if (Number.isNaN(diameter) && !hasArea) continue
      const count = counts[i][k - 1] ?? 0
      total.tolArea += count * (hasArea ? ownArea : Math.PI * (diameter / 2) ** 2)
      total.tolNum += count
      total.tolWidth += count * (diameter || 0)
    }
  })
  const scaleArea = roundTo(total.tolArea * record.areaScale, 2)
  // Ten cables of 10 mm have 785.4; at scale 1 and 40 per cent they need 1963.5. The rounded
  // scaleArea is divided, so the two figures agree with each other.
  const calculateArea = roundTo(scaleArea / (record.fillRate / 100), 2)
  record.calculateResult = { ...record.calculateResult, scaleArea, calculateArea }
  return total
}

export function handleCalculate(record: BridgeCalculation): void {
  // The fill rate is a divisor later on, so zero is refused here, before counts are kept or the
  // result is touched.
  record.unfit = notPositive(record, ['areaScale', 'fillRate'])
  if (record.unfit) return
  saveInputNum(record)
  const { tolWidth, tolNum, tolArea } = getCalculateResult(record)
  // Fetched only now, because getCalculateResult puts a new object in its place. One taken earlier
  // would no longer belong to the record.
  const result = record.calculateResult
  result.totalWidth = roundTo(tolWidth, 2)
  result.totalNumber = tolNum
  result.totalArea = roundTo(tolArea, 2)
  const areas = Object.keys(bridgeAreaSpecMap).map(Number)
  // Strictly larger: a need of 1963.5 gets 2500, but exactly 2500 moves on to 5000. The areas must
  // ascend for find to meet the smallest first.
  const fitting = areas.sort((a, b) => a - b).find((area) => area > result.calculateArea)
  result.spec = fitting ? bridgeAreaSpecMap[fitting] : TOO_LARGE
  result.area = fitting ?? '0'
}

/**
 * The kept counts go too, or they would come back the next time this kind is shown. Those of other
 * kinds stay.
 */
export function handleClearData(record: BridgeCalculation): void {
  record.cableData = record.cableData.map((row) => ({
    ...row,
    ...Object.fromEntries(columnsOf(record).map((k) => [`number${k}`, undefined])),
  }))
  record.calculateResult = { ...noResult }
  record.unfit = undefined
  clearInputNumCache(record)
}
