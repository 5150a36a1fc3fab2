import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { LineTypeRecord } from '#database/core/objects/renderer.ts'
import { getStrokeDashArray, LINE_TYPE, lineTypeMap } from '#database/core/tables/lineTypes.ts'

interface Named {
  name: string
}

/** The names of the line types that come with the program, and of the drawing's own. */
export const lineTypeNames = (drawing: DbDrawing): string[] => [
  ...new Set([...lineTypeMap.keys(), ...drawing.getLineTypeMap().keys()]),
]

export const lineTypeOf = (drawing: DbDrawing, name: string): LineTypeRecord =>
  getStrokeDashArray(name, drawing.getLineTypeMap(), drawing.systemVariable.lineFileType, drawing.options.lineTypes)

/** False for a text that stands for several. */
export const isLineType = (drawing: DbDrawing, name: string): boolean =>
  name === LINE_TYPE.byLayer || name === LINE_TYPE.byBlock || lineTypeOf(drawing, name).name === name

const order = new Intl.Collator(undefined, { numeric: true })

/** "ByLayer" and "ByBlock", where they are offered, stay above the others. */
export function sortLineTypes<T extends Named>(list: readonly T[]): T[] {
  const isFirst = ({ name }: T) => name === LINE_TYPE.byLayer || name === LINE_TYPE.byBlock
  return [...list.filter(isFirst), ...list.filter((one) => !isFirst(one)).sort((a, b) => order.compare(a.name, b.name))]
}

/** What contains the searched text: what begins with it first, each part from the shortest name on. */
export function handleFilterData<T extends Named>(list: readonly T[], search: string): T[] {
  const text = search.trim().toLowerCase()
  if (!text) return [...list]
  const found = list.filter(({ name }) => name.toLowerCase().includes(text))
  const begins = ({ name }: T) => name.toLowerCase().startsWith(text)
  const byLength = (part: T[]) => part.sort((a, b) => a.name.length - b.name.length)
  return [...byLength(found.filter(begins)), ...byLength(found.filter((one) => !begins(one)))]
}

/** Repeats of the pattern in a sample. */
const REPEATS = 3
/** Length of a dot in a sample, in pixels. */
const DOT = 1

export interface LineSample {
  /** Dashes and gaps in turn, in pixels; empty for a continuous line. */
  dashes: number[]
  texts: { x: number; size: number; text: string }[]
}

/** The line type on a line of so many pixels, whatever its own measure is. */
export function sampleOf({ shapeItems, patternLength }: LineTypeRecord, width: number): LineSample {
  if (!(patternLength > 0)) return { dashes: [], texts: [] }
  const scale = width / REPEATS / patternLength
  const dashes: number[] = []
  const texts: LineSample['texts'] = []
  let x = 0
  for (const { dashLength, text, offset, scale: size = 1 } of shapeItems) {
    const length = Math.abs(dashLength) * scale
    const isGap = dashLength < 0
    // Gaps stand at odd places.
    if (isGap === (dashes.length % 2 === 1)) dashes.push(length || DOT)
    else if (dashes.length) dashes[dashes.length - 1] += length
    else dashes.push(0, length)
    x += length
    if (text)
      for (let i = 0; i < REPEATS; i++)
        texts.push({ text, size: 3 * size * scale, x: x + (offset?.x ?? 0) * scale + (i * width) / REPEATS })
  }
  return { dashes: dashes.length % 2 ? [...dashes, 0] : dashes, texts }
}
