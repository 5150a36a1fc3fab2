/*
 * Recalculates the quantities of the plan count when floors, decimals, margins or allowances
 * change. The functions work on one shared record and replace its rows, taking lengths from
 * rowNum, the unrounded amount of one floor. Repeated changes therefore don't add up rounding or
 * allowances.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { roundTo } from '#common/numbers/rounding.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { lengthTypes, type StatisticParam, type StatisticRow } from './statisticRows.ts'

/** How the counts of one floor become those of the building. */
export interface PlaneStatistic extends StatisticParam {
  rows: StatisticRow[]
}

const number = { kind: 'number', min: 0 }
const name = (field: string) => `archElectrical.statistic.${field}`

export const statisticFields: readonly ParamField<StatisticParam>[] = [
  { field: 'standardLayers', message: name('standardLayers'), default: 1, ...number, min: 1, max: 500, step: 1 },
  {
    ...{ field: 'precision', message: name('precision'), kind: 'select', default: 2 },
    options: [0, 1, 2, 3].map((value) => ({ value })),
  },
  { field: 'wireMargin', message: name('wireMargin'), default: 0, ...number, unit: 'm' },
  { field: 'wire', message: name('wire'), default: 0, ...number, unit: '%' },
  { field: 'inserting', message: name('inserting'), default: 0, ...number, unit: '%' },
]

/**
 * Sets a new array of copied rows on the record; the former row objects stay as they were.
 */
const changeRows = (record: PlaneStatistic, numOf: (row: StatisticRow) => number): void => {
  record.rows = record.rows.map((row) => ({ ...row, num: numOf(row) }))
}
const plainNumber =
  ({ standardLayers, precision }: StatisticParam) =>
  ({ rowNum, type }: StatisticRow): number => {
    const all = rowNum * standardLayers
    return lengthTypes.includes(type) ? roundTo(all, precision) : all
  }

/** With margins and allowances. Counts have none. */
export function calculate(record: PlaneStatistic): void {
  const { standardLayers, precision, wireMargin, wire, inserting } = record
  changeRows(record, ({ type, num, rowNum }) => {
    // Counts keep the number they have; standardLayerChange is what multiplies them by the floors.
    if (!lengthTypes.includes(type)) return num
    const all = rowNum * standardLayers
    const isPipe = type === ElecObjectNameEnum.pipe
    // The margin is added once to a row, after the floors: 2 m on 3 floors with 1 m and 10 % give
    // (6 + 1) * 1.1 = 7.7. Rounding comes last.
    return roundTo(isPipe ? all * (1 + inserting / 100) : (all + wireMargin) * (1 + wire / 100), precision)
  })
}

/** Margins and allowances come back with the next calculation, as after the next one. */
export function standardLayerChange(standardLayers: number, record: PlaneStatistic): void {
  record.standardLayers = standardLayers
  changeRows(record, plainNumber(record))
}
export function precisionChange(precision: number, record: PlaneStatistic): void {
  record.precision = precision
  // Read after the new precision is set, since plainNumber takes its settings at this moment.
  const plain = plainNumber(record)
  changeRows(record, (row) => (lengthTypes.includes(row.type) ? plain(row) : row.num))
}
