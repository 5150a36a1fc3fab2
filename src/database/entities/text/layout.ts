import { isBreakSymbol } from './characters.ts'
import { type Alignment, type Delta, getDelta } from './delta.ts'
import type { DbFontStore } from './fontStore.ts'
import type { LayoutOptions, Letter, TextRow } from './layoutTypes.ts'
import { type Atom, atomsOf, lettersOf, Stack } from './runLetters.ts'

/** From one line to the next, relative to the size of the letters. */
/** From one line to the next, in heights of its letters. */
export const LINE_HEIGHT = 1.666
/** Lines of stroke letters stand a little closer. */
const STROKE_LINE_HEIGHT = 0.975
/** Sums of widths are rounded. */
const ROUNDING = 1e-9

const isWord = (atom: Atom) => atom.kind === 'word' || atom.kind === 'punctuation'

/**
 * How many letters at the end of a full row go to the next one together with the letter that didn't fit. Nothing when
 * the whole row is one word, which then sticks out.
 */
function lettersToCarry(row: readonly Atom[], next: Atom): number | undefined {
  const last = row[row.length - 1]
  if (isWord(next)) {
    let from = row.length
    while (from > 0 && isWord(row[from - 1])) from--
    const begins = (atom: Atom) => atom.kind === 'word' || !isBreakSymbol((atom as Letter).character)
    while (from < row.length && !begins(row[from])) from++
    return from === 0 ? undefined : row.length - from
  }
  if (next.kind === 'hanging') return row.length > 1 && !isWord(last) && last.kind !== 'hanging' ? 1 : 0
  return 0
}

interface Line {
  atoms: Atom[]
  width: number
  /** A break inside a paragraph: blanks at the end don't count. */
  wrapped: boolean
}

const startLine = (atoms: Atom[] = []): Line => ({
  atoms,
  width: atoms.reduce((sum, atom) => sum + atom.width, 0),
  wrapped: false,
})

function linesOf(atoms: Iterable<Atom>, { width = 0, forceSliceLine, firstFaceLeftGap = 0 }: LayoutOptions): Line[] {
  let line = startLine()
  const lines = [line]
  line.width = firstFaceLeftGap
  for (const atom of atoms) {
    const full = width > 0 && line.atoms.length > 0 && line.width + atom.width > width * (1 + ROUNDING)
    // Blanks at the margin stay where they can't be seen.
    if (full && atom.kind !== 'blank' && atom.kind !== 'break') {
      const carried = lettersToCarry(line.atoms, atom) ?? (forceSliceLine ? 0 : undefined)
      if (carried !== undefined) {
        const moved = line.atoms.splice(line.atoms.length - carried, carried)
        line.width -= moved.reduce((sum, one) => sum + one.width, 0)
        line.wrapped = true
        line = startLine(moved)
        lines.push(line)
      }
    }
    line.atoms.push(atom)
    line.width += atom.width
    if (atom.kind === 'break') {
      line = startLine()
      lines.push(line)
    }
  }
  return lines
}

interface RowBelow extends TextRow {
  /** From its top to its base line. */
  ascent: number
  /** How far its top is below that of the text. */
  top: number
}

/** Everything of a row but its place. The base line is at 0. */
function rowOf({ atoms, wrapped }: Line, fontSize: number, x: number): RowBelow {
  const letters: Letter[] = []
  let ascent = 0
  let descent = 0
  let width = 0
  const start = x
  const take = (letter: Letter) => {
    letters.push(letter)
    if (letter.kind === 'break') return
    ascent = Math.max(ascent, letter.y + letter.height)
    descent = Math.min(descent, letter.y + letter.overstepBaselineOffset)
  }
  for (const atom of atoms) {
    if (atom instanceof Stack)
      for (const letter of atom.letters) {
        letter.x += x
        take(letter)
      }
    else {
      atom.x = x
      take(atom)
    }
    x += atom.width
    if (atom.kind !== 'blank' || !wrapped) width = x - start
  }
  const size = letters[0]?.height ?? fontSize
  if (!ascent) ascent = size
  return {
    letters,
    x: start,
    y: 0,
    width,
    height: ascent - descent,
    fontSize: size,
    overstepBaselineDistance: descent,
    ascent,
    top: 0,
  }
}

/** How far the top of the next row is below that of the text. */
function getNextRowStartY(row: RowBelow | undefined, options: LayoutOptions): number {
  if (!row) return 0
  const factor = options.lineSpacingFactor || 1
  if (options.lineSpacingStyle === 'kExactly') return row.top + options.fontSize * LINE_HEIGHT * factor
  let largest: Letter | undefined
  let lowest: Letter | undefined
  let spacing = 0
  for (const letter of row.letters) {
    if (letter.kind === 'break') continue
    if (!largest || letter.height > largest.height) largest = letter
    if (!lowest || letter.overstepBaselineOffset < lowest.overstepBaselineOffset) lowest = letter
    if (letter.kind !== 'blank') spacing = Math.max(spacing, letter.lineSpacing ?? 0)
  }
  const closer = options.lineSpacingStyle === 'kAtLeast' && largest?.renderMode === 'line' ? STROKE_LINE_HEIGHT : 1
  const size = (largest?.height ?? row.fontSize) * closer
  const frame = lowest?.renderMode === 'outline' ? lowest.glyphBottom : 0
  return row.top + Math.max(row.height, size * LINE_HEIGHT) * (spacing || factor) + frame
}

/** How far a row moves so that the text's position is where its alignment says. */
function alignRow(row: TextRow, width: number, anchor: Alignment | undefined): void {
  const own = row.letters[0]?.alignment ?? (anchor === 'distribute' ? anchor : undefined)
  const gap = width - row.width
  const left = anchor === 'middle' ? -width / 2 : anchor === 'end' ? -width : 0
  const paragraph = own ?? (anchor === 'middle' || anchor === 'end' ? anchor : 'start')
  const indent = paragraph === 'middle' ? gap / 2 : paragraph === 'end' ? gap : 0
  row.x += left + indent
  for (const letter of row.letters) letter.x += left + indent
  if (paragraph !== 'distribute' || !(gap > 0)) return
  const letters = row.letters.filter((letter) => letter.kind !== 'break')
  if (letters.length < 2) return
  const step = gap / (letters.length - 1)
  for (const [i, letter] of letters.entries()) letter.x += i * step
  row.width = width
}

const shiftOf = (options: LayoutOptions) => ({ x: Number(options.dx) || 0, y: Number(options.dy) || 0 })

/** In vertical texts. Chinese letters are as high as they are wide. */
const frameHeight = ({ height, face }: Letter) => height * Math.max(1.25, face.isWide ? face.advance : 0)

/** The letters of a vertical line, in as many columns as the height allows. */
function columnsOf({ atoms }: Line, limit = 0): Letter[][] {
  let column: Letter[] = []
  const columns = [column]
  let depth = 0
  for (const letter of atoms.flatMap(lettersOf)) {
    const frame = letter.kind === 'break' ? 0 : frameHeight(letter)
    if (limit > 0 && column.length && depth + frame > limit) {
      column = []
      columns.push(column)
      depth = 0
    }
    column.push(letter)
    depth += frame
  }
  return columns
}

/** Letters of vertical texts stand below each other; columns follow from right to left. */
function layoutVertically(lines: Line[], options: LayoutOptions): TextRow[] {
  const pitch = options.fontSize * LINE_HEIGHT * (options.lineSpacingFactor || 1)
  const columns = lines.flatMap((line) => columnsOf(line, options.height))
  const rows: TextRow[] = columns.map((letters, i) => {
    const x = (columns.length - 1 - i) * pitch
    let y = 0
    for (const letter of letters) {
      letter.x = x + (options.fontSize - letter.width) / 2
      letter.y = y - letter.height
      if (letter.kind !== 'break') y -= frameHeight(letter)
    }
    const height = letters.length ? -(letters.at(-1) as Letter).y : options.fontSize
    const { fontSize } = options
    return { letters, x, y: -height, width: fontSize, height, fontSize, overstepBaselineDistance: 0 }
  })
  const width = (columns.length - 1) * pitch + options.fontSize
  const height = Math.max(...rows.map((row) => row.height))
  const direction = options.verticalDirection
  const up = direction === 'bottom' ? height : direction === 'middle' ? height / 2 : 0
  const left = options.alignment === 'middle' ? -width / 2 : options.alignment === 'end' ? -width : 0
  const shift = shiftOf(options)
  for (const row of rows) moveRow(row, left + shift.x, up + shift.y)
  return rows
}

function moveRow(row: TextRow, dx: number, dy: number): void {
  row.x += dx
  row.y += dy
  for (const letter of row.letters) {
    letter.x += dx
    letter.y += dy
  }
}

/** The rows of a text. Its position is the origin; nothing is turned yet. */
export function layoutText(content: Delta, options: LayoutOptions, fonts: DbFontStore): TextRow[] {
  const runs = getDelta(content)
  const lines = linesOf(atomsOf(runs, options, fonts), options)
  // A line break at the very end only ends the last line; whoever types sees the new one.
  if (lines.length > 1 && !lines[lines.length - 1].atoms.length && !options.inEdit) lines.pop()
  if (lines.length === 1 && !lines[0].atoms.length) return []
  if (options.vertical) return layoutVertically(lines, options)

  const rows = lines.map((line, i) => rowOf(line, options.fontSize, i ? 0 : (options.firstFaceLeftGap ?? 0)))
  let lastLine = 0
  let widest = 0
  for (const [i, row] of rows.entries()) {
    row.top = getNextRowStartY(rows[i - 1], options)
    lastLine = row.top + row.ascent
    row.y = -lastLine
    widest = Math.max(widest, row.width)
  }
  const width = options.width && options.width > 0 ? options.width : widest
  const direction = options.verticalDirection
  const shift = shiftOf(options)
  const hanging = options.isSingle ? 0 : -(rows.at(-1)?.overstepBaselineDistance ?? 0)
  // The letters that hang below the last line don't count for the middle: texts side by side stand on one line.
  const up = (direction === 'top' ? 0 : direction === 'middle' ? lastLine / 2 : lastLine + hanging) + shift.y
  for (const row of rows) {
    alignRow(row, width, options.alignment)
    row.x += shift.x
    const base = row.y + up
    row.y = base
    for (const letter of row.letters) {
      letter.x += shift.x
      letter.y += base
      if (letter.lineSpacingType && letter.lineSpacing) letter.y -= (letter.originSize * (letter.lineSpacing - 1)) / 2
      row.y = Math.min(row.y, letter.y)
    }
  }
  return rows
}
