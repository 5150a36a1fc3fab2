import type { TextRun } from '#database/entities/text/delta.ts'

/** Which marker the parts of a label get or lose. */
export const LabelToggleEnum = { CORNERBAR: 'CORNERBAR', SOLID: 'SOLID', HOLLOW: 'HOLLOW' } as const
export type LabelToggle = keyof typeof LabelToggleEnum

const words: Record<LabelToggle, string> = { CORNERBAR: '角筋', SOLID: '实心', HOLLOW: '空心' }
const written = (kind: LabelToggle) => `（${words[kind]}）`
/** A bar can't be both. */
const opposites: Partial<Record<LabelToggle, LabelToggle>> = { SOLID: 'HOLLOW', HOLLOW: 'SOLID' }

interface Edit {
  at: number
  remove: number
  insert: string
}

function markerEdit(text: string, kind: LabelToggle): Edit {
  const find = (wanted: LabelToggle) => new RegExp(`[（(]${words[wanted]}[）)]`).exec(text)
  const opposite = opposites[kind]
  const other = opposite && find(opposite)
  if (other) return { at: other.index, remove: other[0].length, insert: written(kind) }
  const own = find(kind)
  return own
    ? { at: own.index, remove: own[0].length, insert: '' }
    : { at: text.length, remove: 0, insert: written(kind) }
}

/** Every letter keeps its look, and what is inserted takes that of the letter before it. */
function editRuns(runs: readonly TextRun[], { at, remove, insert }: Edit): TextRun[] {
  let start = 0
  let isInserted = false
  return runs.map((run) => {
    const { length } = run.insert
    const from = Math.min(length, Math.max(0, at - start))
    const to = Math.min(length, Math.max(from, at + remove - start))
    const isHere = !isInserted && at <= start + length
    isInserted ||= isHere
    start += length
    return { ...run, insert: run.insert.slice(0, from) + (isHere ? insert : '') + run.insert.slice(to) }
  })
}

export interface LabelPart {
  /** Where it begins in the whole text. */
  at: number
  text: string
}

export function partsOf(text: string): LabelPart[] {
  let at = 0
  return text.split('+').map((part) => {
    const found = { at, text: part }
    at += part.length + 1
    return found
  })
}

/** Changes the marked parts where they stand. Of all parts together the first one, the corner bars, stays as it is. */
export function toggleParts(runs: readonly TextRun[], isHit: (part: number) => boolean, kind: LabelToggle): TextRun[] {
  const parts = partsOf(runs.map(({ insert }) => insert).join(''))
  const hit = parts.map(({ text }, i) => text !== '' && isHit(i))
  if (parts.length < 2) return [...runs]
  if (hit.every(Boolean)) hit[0] = false
  // From the last one, so that the places before it stay true.
  return parts.reduceRight<TextRun[]>(
    (changed, { at, text }, i) => {
      if (!hit[i]) return changed
      const edit = markerEdit(text, kind)
      return editRuns(changed, { ...edit, at: at + edit.at })
    },
    [...runs],
  )
}
