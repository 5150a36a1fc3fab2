import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** One figure of a run: what was measured, and the yardstick that was measured beside it. */
export interface Figure {
  row: string
  /** Objects in the drawing. */
  size: number
  value: number
  yardstick?: number
}

export interface Row {
  name: string
  title: string
  aim: string
  unit?: string
}

const keyOf = ({ row, size }: Figure) => `${row} ${size}`

/** What is compared between runs: on another day the machine may be slower, and then the yardstick is too. */
const ratioOf = ({ value, yardstick }: Figure) => (yardstick ? value / yardstick : value)

const short = (value: number): string =>
  value >= 100 ? String(Math.round(value)) : value >= 0.1 ? value.toPrecision(2) : value.toPrecision(1)

/** Each run has a file of its own. A run may leave rows out, so the last figure of every row counts. */
export function earlierFigures(folder: string): Map<string, Figure> {
  mkdirSync(folder, { recursive: true })
  const files = readdirSync(folder).filter((name) => name.endsWith('.json'))
  const figures = files.sort().flatMap((name): Figure[] => JSON.parse(readFileSync(join(folder, name), 'utf8')))
  return new Map(figures.map((figure) => [keyOf(figure), figure]))
}

export function save(folder: string, figures: readonly Figure[]): string {
  const file = join(folder, `${new Date().toISOString().replaceAll(':', '-')}.json`)
  writeFileSync(file, `${JSON.stringify(figures, null, 2)}\n`)
  return file
}

/** A line for each row: figures by size, how they grow, the aim, and how the last run did. */
export function table(
  rows: readonly Row[],
  figures: readonly Figure[],
  earlier: ReadonlyMap<string, Figure>,
): Record<string, Record<string, string>> {
  const lines: Record<string, Record<string, string>> = {}
  for (const { name, title, aim, unit = 'ms' } of rows) {
    const own = figures.filter(({ row }) => row === name)
    if (!own.length) continue
    const line: Record<string, string> = {}
    for (const figure of own) {
      const { size, value, yardstick } = figure
      const size000 = size.toLocaleString('en')
      const before = earlier.get(keyOf(figure))
      line[size000] = yardstick
        ? `${short(value)} / ${short(yardstick)} ${unit} = ${short(value / yardstick)} ×`
        : `${short(value)} ${unit}`
      if (before) line[`${size000} before`] = `${short(ratioOf(before))} ${before.yardstick ? '×' : unit}`
    }
    const [first, last] = [own[0], own[own.length - 1]]
    if (last !== first && first.value) line.growth = `${short(last.value / first.value)} ×`
    line.aim = aim
    lines[title] = line
  }
  return lines
}
