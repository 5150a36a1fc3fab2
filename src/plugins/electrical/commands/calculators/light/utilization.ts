import type { ParamField } from '#common/program/paramFields.ts'

/** How much of its light a usual fixture with a louvre brings to the working plane; to be checked with its maker. */
export interface LookupTable {
  /** Of the columns, in per cent. */
  headlinerReflectanceRatio: readonly number[]
  wallReflectanceRatio: readonly number[]
  groundReflectanceRatio: readonly number[]
  /** Of the rows. */
  chambershapeIndex: readonly number[]
  /** Per cent. */
  utilizationfactorTable: readonly (readonly number[])[]
}

export const curLookupTable: LookupTable = {
  headlinerReflectanceRatio: [80, 80, 80, 70, 70, 70, 70, 50, 50, 30, 0],
  wallReflectanceRatio: [50, 50, 30, 50, 50, 30, 10, 30, 10, 10, 0],
  groundReflectanceRatio: [30, 20, 20, 20, 10, 20, 20, 20, 20, 10, 0],
  chambershapeIndex: [0.6, 0.8, 1, 1.25, 1.5, 2, 2.5, 3, 4, 5],
  utilizationfactorTable: [
    [38, 37, 31, 37, 36, 31, 27, 31, 27, 27, 25],
    [46, 45, 39, 44, 43, 39, 35, 38, 35, 34, 33],
    [52, 50, 45, 49, 48, 45, 41, 44, 41, 40, 38],
    [58, 55, 50, 55, 53, 50, 46, 49, 46, 45, 43],
    [62, 59, 54, 58, 56, 54, 50, 53, 50, 49, 47],
    [69, 64, 60, 63, 61, 60, 57, 58, 56, 55, 52],
    [73, 68, 64, 67, 64, 63, 61, 62, 60, 58, 56],
    [76, 70, 67, 69, 66, 66, 64, 64, 62, 60, 58],
    [80, 73, 71, 72, 69, 70, 68, 67, 66, 63, 60],
    [82, 75, 73, 74, 70, 72, 70, 69, 68, 65, 62],
  ],
}

export interface Reflectances {
  headliner: number
  wall: number
  ground: number
}

const distinct = (values: readonly number[]): number[] => [...new Set(values)]
const columnsWhere = (table: LookupTable, { headliner, wall }: Partial<Reflectances>): number[] =>
  [...table.headlinerReflectanceRatio.keys()].filter(
    (i) =>
      table.headlinerReflectanceRatio[i] === headliner &&
      (wall ?? table.wallReflectanceRatio[i]) === table.wallReflectanceRatio[i],
  )

/** The walls that the table knows below such a ceiling. */
export const getWallRatios = ({ headliner }: Pick<Reflectances, 'headliner'>, table = curLookupTable): number[] =>
  distinct(columnsWhere(table, { headliner }).map((i) => table.wallReflectanceRatio[i]))

/** The floors that it knows below such a ceiling between such walls. */
export const getGroundRatios = (chosen: Pick<Reflectances, 'headliner' | 'wall'>, table = curLookupTable): number[] =>
  distinct(columnsWhere(table, chosen).map((i) => table.groundReflectanceRatio[i]))

/** What was chosen, with the first of the table's walls and floors where it has no such column. */
export function chosenReflectances(chosen: Reflectances, changes: Partial<Reflectances>): Reflectances {
  const next = { ...chosen, ...changes }
  if ('headliner' in changes) [next.wall] = getWallRatios(next)
  if (!('ground' in changes)) [next.ground] = getGroundRatios(next)
  return next
}

/** The factor as a part of one; nothing for surfaces that the table lacks. */
export function handleConfirm(roomIndex: number, chosen: Reflectances, table = curLookupTable): number | undefined {
  const column = columnsWhere(table, chosen).find((i) => table.groundReflectanceRatio[i] === chosen.ground)
  if (column === undefined) return undefined
  const away = (row: number) => Math.abs(table.chambershapeIndex[row] - roomIndex)
  const rows = [...table.chambershapeIndex.keys()]
  // Binary fractions make no row nearer than the one before.
  const row = rows.reduce((best, next) => (away(next) < away(best) - 1e-9 ? next : best))
  return table.utilizationfactorTable[row][column] / 100
}

const percents = (values: readonly number[]) => values.map((value) => ({ value }))

export const reflectanceFields = (chosen: Reflectances): readonly ParamField<Reflectances>[] => [
  {
    ...{ field: 'headliner', message: 'archElectrical.illuminanceCalculate.ceiling', kind: 'select', default: 70 },
    options: percents(distinct(curLookupTable.headlinerReflectanceRatio)),
  },
  {
    ...{ field: 'wall', message: 'archElectrical.illuminanceCalculate.walls', kind: 'select', default: 50 },
    options: percents(getWallRatios(chosen)),
  },
  {
    ...{ field: 'ground', message: 'archElectrical.illuminanceCalculate.floor', kind: 'select', default: 20 },
    options: percents(getGroundRatios(chosen)),
  },
]
