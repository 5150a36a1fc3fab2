import type { TextRun } from '../text/delta.ts'

/**
 * What a tolerance frame says: rows between line breaks, cells between "%%v". Signs of tolerances are letters of a font
 * of their own and written "{\Fgdt;j}".
 */

const CELL = '%%v'
const SIGN_RUN = /\{\\F(?:gb)?gdt;[^{}]*\}/gi
const FONT_SWITCH = /\\F[^;]*;/gi
const SIGN_FONT = 'gdt'
/** Width of a blank, relative to the height of the text. */
export const FCF_SCALE = 0.6

export function formatItem(text: string): TextRun {
  const font = /gb/i.test(text) ? 'gbgdt' : SIGN_FONT
  return { insert: text.slice(1, -1).replace(FONT_SWITCH, ''), attributes: { font } }
}

/** Whoever writes a sign in the middle of a text expects to see it. */
export const addGDTFontToDelta = (runs: readonly TextRun[]): TextRun[] =>
  runs.map((run) => {
    const font = run.attributes?.font
    if (!font || font.split(',').includes(SIGN_FONT)) return run
    return { ...run, attributes: { ...run.attributes, font: `${font},${SIGN_FONT}` } }
  })

/** Blanks part the words; the first of a row of blanks takes no room. */
function withoutSingleBlanks(run: TextRun, blankWidth: number): TextRun[] {
  return run.insert
    .trimEnd()
    .split(' ')
    .map((insert) =>
      insert ? { ...run, insert } : { insert: ' ', attributes: { ...run.attributes, placeholderWidth: blankWidth } },
    )
}

export function format(text: string, textHeight: number): TextRun[] {
  const runs: TextRun[] = []
  let from = 0
  for (const match of text.matchAll(SIGN_RUN)) {
    if (match.index > from) runs.push({ insert: text.slice(from, match.index) })
    runs.push(formatItem(match[0]))
    from = match.index + match[0].length
  }
  const rest = text.slice(from)
  if (rest.trim()) runs.push({ insert: rest })
  return addGDTFontToDelta(runs.flatMap((run) => withoutSingleBlanks(run, textHeight * FCF_SCALE)))
}

/** The cells of each row without empty ones. An empty cell closes each row. */
export const getDeltaRows = (text: string | undefined, textHeight: number): TextRun[][][] =>
  (text ?? '')
    .split('\n')
    .map((row) => row.split(CELL).filter((cell) => cell.trim()))
    .filter((row) => row.length)
    .map((row) => [...row.map((cell) => format(cell, textHeight)), []])

/** The fonts that have the signs in the text. */
export const signFonts = (text: string): string[] =>
  ['gdt', 'gbgdt'].filter((family) => text.toLowerCase().includes(`\\f${family};`))
