import { PiplelineSmallCategories } from '../../../names.ts'

/** One pipe of a bundle. */
export interface Row {
  /** Its kind in the pipeline setting. */
  pipeLine: string
  /** From the row before. */
  pipelineSpacing: number
}

const { REFRIGERATION_PIPE: _lone, ...water } = PiplelineSmallCategories
export const pipeCategories: readonly string[] = Object.values(water)

const SPACING = 150
/** So far apart the letters in their lines stay beside each other. */
const CLEAR = 350
export const firstRows: readonly Row[] = [
  { pipeLine: water.COLD_WATER_SUPPLY, pipelineSpacing: 0 },
  { pipeLine: water.COLD_WATER_RETURN, pipelineSpacing: CLEAR },
]

/** A row like the last one, of the next kind. */
export function addItem(rows: readonly Row[]): Row[] {
  const last = rows.at(-1) ?? firstRows[0]
  const next = pipeCategories[pipeCategories.indexOf(last.pipeLine) + 1] ?? last.pipeLine
  return [...rows, { pipeLine: next, pipelineSpacing: rows.length > 1 ? last.pipelineSpacing : SPACING }]
}

/** How far each row is from the first. */
export function offsetsOf(spacings: readonly number[]): number[] {
  let at = 0
  return spacings.map((spacing, i) => {
    at += i ? spacing : 0
    return at
  })
}
