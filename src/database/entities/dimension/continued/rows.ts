/** Which texts of a chain step aside, and how far. */

export interface ChainText {
  /** The middle, measured along the chain. */
  at: number
  width: number
  /** Of the distance that it belongs to. */
  room: number
  /** The row in which somebody has put it; texts without one find their own. */
  row?: number
}

/** A text needs this much of its width free on each side. */
const SPACE = 0.05
const MOST_ROWS = 8

/**
 * The row of each text, counted from the dimension line outwards. One that fits between its extension lines stands in
 * row 0. A wider one would stand on them, so it goes to the first row farther out where it touches no other.
 */
export function textRows(texts: readonly ChainText[]): number[] {
  const rows = texts.map(({ row, width, room }) => row ?? (width < room ? 0 : undefined))
  const meets = (a: ChainText, b: ChainText) => Math.abs(a.at - b.at) < ((a.width + b.width) / 2) * (1 + 2 * SPACE)
  texts.forEach((text, i) => {
    if (rows[i] !== undefined) return
    const isFree = (row: number) => texts.every((other, k) => k === i || rows[k] !== row || !meets(text, other))
    let row = 1
    while (row < MOST_ROWS && !isFree(row)) row++
    rows[i] = row
  })
  return rows as number[]
}
