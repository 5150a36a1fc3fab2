import { getDelta, type RunAttributes, type TextRun } from '#database/entities/text/delta.ts'

/** How large a run is written; `textSize` is the size of the text. */
export function getDeltaItemRealSize({ attributes: { fontSize, height } = {} }: TextRun, textSize: number): number {
  return fontSize || height ? (fontSize || textSize) * (height || 1) : textSize
}

interface Sized {
  delta?: string
  fontSize?: number
  [attribute: string]: any
}

/**
 * A text whose letters are all alike in size says so once, and one that is as large as its style says nothing, so that
 * both follow a later change.
 */
export function removeRedundantFontSize<A extends Sized>(attrs: A, textSize: number, styleSize?: number): A {
  if (!attrs.delta) return attrs
  const runs = getDelta(attrs.delta)
  const [size] = runs.map((run) => getDeltaItemRealSize(run, textSize))
  const isEven = runs.length > 0 && runs.every((run) => getDeltaItemRealSize(run, textSize) === size)
  const next = isEven ? { ...attrs, delta: JSON.stringify(runs.map(withoutSize)), fontSize: size } : { ...attrs }
  if (next.fontSize === styleSize) delete next.fontSize
  return next
}

function withoutSize({ insert, attributes }: TextRun): TextRun {
  const { fontSize: _size, height: _height, ...rest } = (attributes ?? {}) as RunAttributes
  return { insert, ...(Object.keys(rest).length && { attributes: rest }) }
}
