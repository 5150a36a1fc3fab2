import type { Paper } from '#render/pdf/makePdf.ts'

export interface PaperSize {
  /** The two sides of the sheet in millimetres. */
  size: readonly [number, number]
}

const sheets = {
  A0: [841, 1189],
  A1: [594, 841],
  A2: [420, 594],
  A3: [297, 420],
  A4: [210, 297],
} as const
const lengthened = { '1/4': 1.25, '1/2': 1.5, '3/4': 1.75, '1': 2 }
const FULL = ' full'

/** By the key under which a page setting names them. Sheets that are printed to the edge have "full" in it. */
export const papers: ReadonlyMap<string, PaperSize> = new Map(
  Object.entries(sheets).flatMap(([name, [short, long]]) => {
    const longer = name === 'A4' ? [] : Object.entries(lengthened)
    const sizes: [string, number][] = [
      [name, long],
      ...longer.map(([by, factor]): [string, number] => [`${name}+${by}`, Math.round(long * factor)]),
    ]
    return sizes.flatMap(([key, side]): [string, PaperSize][] => [
      [key, { size: [short, side] }],
      [key + FULL, { size: [short, side] }],
    ])
  }),
)
export const DEFAULT_PAPER = 'A3'

/** The paper without margins that has these sides, give or take the width of a line. */
export const fullPaper = (width: number, height: number): string | undefined => {
  const [short, long] = [Math.min(width, height), Math.max(width, height)]
  const isLike = ({ size }: PaperSize) => Math.abs(size[0] - short) < 2 && Math.abs(size[1] - long) < 2
  return [...papers].find(([key, paper]) => key.includes(FULL) && isLike(paper))?.[0]
}

/** The smallest plain paper without margins on which there is room for so much. */
export const roomyPaper = (width: number, height: number): string | undefined => {
  const [short, long] = [Math.min(width, height), Math.max(width, height)]
  const name = Object.entries(sheets).findLast(([, size]) => size[0] >= short && size[1] >= long)?.[0]
  return name && name + FULL
}

/** What a printer leaves empty: altogether across the short side, and along the long one. */
const MARGINS = { short: 34, long: 10 }

/** The sheet as it lies. Keys that nobody knows stand for the usual one. */
export function sheetOf(key: string, isLandscape: boolean): Required<Pick<Paper, 'width' | 'height' | 'margin'>> {
  const { size } = papers.get(key) ?? { size: [420, 297] }
  const [short, long] = [Math.min(...size), Math.max(...size)]
  const margins = key.includes(FULL.trim()) ? { short: 0, long: 0 } : MARGINS
  return isLandscape
    ? { width: long, height: short, margin: { x: margins.long / 2, y: margins.short / 2 } }
    : { width: short, height: long, margin: { x: margins.short / 2, y: margins.long / 2 } }
}
