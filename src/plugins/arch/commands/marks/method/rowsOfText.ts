import { type MethodProps, type MethodRow, standsAbove } from '../../../objects/annotation/method/rows.ts'

/** The first line is read first, on whichever side of the baseline the rows stand. */
export function rowsOfText(text: string, look: Omit<MethodRow, 'delta'>, props: MethodProps): MethodRow[] {
  const rows = text
    .split('\n')
    .filter((row) => row.trim())
    .map((row) => ({ ...look, delta: JSON.stringify([{ insert: row }]) }))
  return standsAbove(props) ? rows.toReversed() : rows
}
