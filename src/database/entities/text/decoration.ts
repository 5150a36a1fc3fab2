/*
 * Turns laid-out rows of letters into the line segments drawn with them: strikes, lines above and
 * below, and fraction bars. Each row is handled alone, so no segment runs from one row into the
 * next. Neighbouring letters first gather into stretches or fractions, and each of these gives one
 * segment.
 */
import type { LineRecord } from '#geometry/base/types.ts'
import type { Letter, TextRow } from './layoutTypes.ts'

/** Lines that belong to a text, in the frame of its letters. */
export interface DecorationLine extends LineRecord {
  color?: string
}

/**
 * Slope of a diagonal bar: at height 10 the bar moves about 7 sideways for every 10 it rises.
 */
const DIAGONAL = Math.tan((55 * Math.PI) / 180)

const heights = {
  strike: (letter: Letter) => letter.y + letter.height / 2,
  overline: (letter: Letter) => letter.y + 1.1 * letter.height,
  underline: (letter: Letter) => letter.y - 0.26 * letter.height,
}
type Decoration = keyof typeof heights

const has = (letter: Letter, kind: Decoration) =>
  kind === 'strike' ? letter.run.attributes.strike === true : letter.run[kind] === true

function linesAlong(letters: readonly Letter[], kind: Decoration): DecorationLine[] {
  const lines: DecorationLine[] = []
  let last: Letter | undefined
  for (const letter of letters) {
    if (letter.kind === 'break' || !has(letter, kind)) {
      last = undefined
      continue
    }
    const line = lines.at(-1)
    // `last` is cleared at a gap, so a line never grows across letters without the decoration. The
    // first letter sets height and colour for the whole stretch.
    if (line && last && last.y === letter.y) line.x2 = letter.x + letter.width
    else {
      const y = heights[kind](letter)
      lines.push({ x1: letter.x, y1: y, x2: letter.x + letter.width, y2: y, color: letter.color })
    }
    last = letter
  }
  return lines
}

interface Fraction {
  up: Letter[]
  down: Letter[]
}

/** Upper letters with the lower ones that follow them. */
function fractionsOf(letters: readonly Letter[]): Fraction[] {
  const fractions: Fraction[] = []
  let last: Letter | undefined
  for (const letter of letters) {
    const { stackType, stack } = letter.run.attributes
    if (stackType && stack) {
      // A lower letter followed by an upper one starts a new fraction, so two that touch keep
      // separate bars.
      const goesOn = last?.run.attributes.stackType === stackType && !(last.stack === 'down' && stack === 'up')
      if (!goesOn) fractions.push({ up: [], down: [] })
      fractions[fractions.length - 1][stack].push(letter)
    }
    last = letter
  }
  return fractions
}

function fractionLine({ up, down }: Fraction): DecorationLine {
  const both = [...up, ...down]
  // Never empty, since a fraction is made only when a letter goes into it.
  const [first] = both
  const { height, color } = first
  if (first.run.attributes.stackType === 'diagonal') {
    const end = up.at(-1)
    const x = end ? end.x + end.width : first.x
    const { y } = end ?? first
    const dx = height / DIAGONAL
    return { x1: x + 1.2 * dx, y1: y + 1.2 * height, x2: x - 0.8 * dx, y2: y - 0.8 * height, color }
  }
  // With upper letters at y 10 and height 5, the bar lies at 8.7.
  const y = up.length ? up[0].y - 0.26 * height : down[0].y + 1.26 * height
  const x1 = Math.min(...both.map((letter) => letter.x))
  const x2 = Math.max(...both.map((letter) => letter.x + letter.width))
  return { x1, y1: y, x2, y2: y, color }
}

export function decorationLines(rows: readonly TextRow[]): DecorationLine[] {
  return rows.flatMap(({ letters }) => [
    ...(Object.keys(heights) as Decoration[]).flatMap((kind) => linesAlong(letters, kind)),
    ...fractionsOf(letters).map(fractionLine),
  ])
}

/** Whether a text has more to draw than its letters. */
export const hasDecoration = (letter: Letter): boolean => {
  // A circle counts too, though it gives no line above.
  const { strike, underline, overline, stackType } = letter.run.attributes
  return Boolean(
    strike || underline || overline || stackType || letter.circle || letter.run.underline || letter.run.overline,
  )
}
