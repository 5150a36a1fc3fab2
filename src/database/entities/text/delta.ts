import { equal } from '#common/objects.ts'

/** The content of every text: runs of letters, each with what sets it apart. Stored as JSON text. */

export type Alignment = 'start' | 'middle' | 'end' | 'distribute'

export interface RunAttributes {
  /** The normal and the big font, joined by a comma. */
  font?: string
  fontSize?: number
  /** Relative to the size of the text. */
  height?: number
  /** Relative to the width factor of the text. */
  widthFactor?: number
  color?: string
  /** Radians. */
  oblique?: number
  strike?: boolean
  underline?: boolean
  overline?: boolean
  bold?: boolean
  italic?: boolean
  stackType?: 'horizontal' | 'diagonal'
  stack?: 'up' | 'down'
  /** Where a pair without a bar stands beside the letters around it; the middle without it. */
  stackPlace?: 'top' | 'middle' | 'bottom'
  /** One sign in a circle, however many letters it has. */
  circle?: boolean
  /** Of the paragraph. */
  alignment?: Alignment
  /** A gap of this width in place of the letters. */
  placeholderWidth?: number
  lineSpacing?: number
  lineSpacingType?: 'Least' | 'Exactly'
  thickness?: number
  block?: unknown
  script?: unknown
}

export interface TextRun {
  insert: string
  attributes?: RunAttributes
}

export type Delta = string | readonly TextRun[] | null | undefined

export const NO_CONTENT = '[]'
/** One run without letters: a cell that can be typed into. */
export const EMPTY_DELTA = '[{"insert":""}]'

const isRun = (run: unknown): run is TextRun => typeof (run as TextRun | null)?.insert === 'string'

/** A text that can't be read has no runs. */
export function getDelta(delta: Delta): TextRun[] {
  if (!delta) return []
  if (typeof delta !== 'string') return delta.filter(isRun)
  try {
    const parsed: unknown = JSON.parse(delta)
    const runs = Array.isArray(parsed) ? parsed : (parsed as { ops?: unknown } | null)?.ops
    return Array.isArray(runs) ? runs.filter(isRun) : []
  } catch {
    return []
  }
}

export const deltaOf = (text: string, attributes?: RunAttributes): string =>
  JSON.stringify([{ insert: text, ...(attributes && { attributes }) }])

export const deltaText = (delta: Delta): string =>
  getDelta(delta)
    .map((run) => run.insert)
    .join('')

function changeRuns(delta: Delta, change: (attributes: RunAttributes) => RunAttributes | undefined): TextRun[] {
  return getDelta(delta).map((run) => {
    const attributes = run.attributes && change(run.attributes)
    return attributes ? { ...run, attributes } : run
  })
}

/** Sizes that don't follow the size of the text. */
export const scaleDelta = (delta: Delta, scale: number): TextRun[] =>
  changeRuns(delta, (a) => (a.fontSize ? { ...a, fontSize: a.fontSize * scale } : undefined))

export const recolorDelta = (delta: Delta, color: string): TextRun[] =>
  changeRuns(delta, (a) => (a.color ? { ...a, color } : undefined))

/** Each letter with its attributes, so that the way in which a text is cut into runs doesn't count. */
function joinedRuns(delta: Delta): TextRun[] {
  const runs: TextRun[] = []
  for (const { insert, attributes } of getDelta(delta)) {
    const own = attributes && Object.keys(attributes).length ? attributes : undefined
    const last = runs.at(-1)
    if (last && equal(last.attributes, own)) last.insert += insert
    else if (insert) runs.push({ insert, attributes: own })
  }
  return runs
}

export const deltaEqual = (a: Delta, b: Delta): boolean => a === b || equal(joinedRuns(a), joinedRuns(b))
