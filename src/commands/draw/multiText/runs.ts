import { equal } from '#common/objects.ts'
import type { RunAttributes, TextRun } from '#database/entities/text/delta.ts'

/** Editing the content of a text. Places are counted in characters from its beginning. */

type Attributes = RunAttributes | undefined

const clean = (attributes: Attributes): Attributes => {
  const set = Object.entries(attributes ?? {}).filter(([, value]) => value !== undefined && value !== false)
  return set.length ? Object.fromEntries(set) : undefined
}

/** A sign in a circle is a run of its own, and so is each part of a fraction. */
const isWhole = (attributes: Attributes) => Boolean(attributes?.circle || attributes?.stack)

function joined(runs: readonly TextRun[]): TextRun[] {
  const result: TextRun[] = []
  for (const { insert, attributes } of runs) {
    const last = result.at(-1)
    if (!insert) continue
    if (last && !isWhole(attributes) && equal(last.attributes, attributes)) last.insert += insert
    else result.push({ insert, ...(attributes && { attributes }) })
  }
  return result
}

/** The part between two places. */
export function sliceRuns(runs: readonly TextRun[], from: number, to = Number.POSITIVE_INFINITY): TextRun[] {
  let at = 0
  return runs.flatMap((run) => {
    const start = at
    at += run.insert.length
    const insert = run.insert.slice(Math.max(0, from - start), Math.max(0, to - start))
    return insert ? [{ ...run, insert }] : []
  })
}

/** What a letter typed at a place looks like: like the one before it. */
export function attributesAt(runs: readonly TextRun[], place: number): Attributes {
  const [before] = sliceRuns(runs, Math.max(0, place - 1), Math.max(1, place))
  const attributes = before?.attributes
  if (!isWhole(attributes)) return attributes
  const { circle: _circle, stack: _stack, stackType: _type, ...rest } = attributes as RunAttributes
  return clean(rest)
}

/**
 * The content after the user has changed the plain text of it. `caret` is where he stands afterwards: of several ways
 * to come from one text to the other it tells the right one.
 */
export function typedRuns(runs: readonly TextRun[], text: string, caret: number, typing?: Attributes): TextRun[] {
  const old = runs.map((run) => run.insert).join('')
  let from = 0
  while (from < caret && from < old.length && old[from] === text[from]) from++
  let tail = 0
  const most = Math.min(old.length, text.length) - from
  while (tail < most && old[old.length - 1 - tail] === text[text.length - 1 - tail]) tail++
  const insert = text.slice(from, text.length - tail)
  const attributes = typing ?? attributesAt(runs, from)
  return joined([
    ...sliceRuns(runs, 0, from),
    { insert, ...(attributes && { attributes }) },
    ...sliceRuns(runs, old.length - tail),
  ])
}

export function formattedRuns(runs: readonly TextRun[], from: number, to: number, change: RunAttributes): TextRun[] {
  const changed = sliceRuns(runs, from, to).map(({ insert, attributes }) => {
    const next = clean({ ...attributes, ...change })
    return { insert, ...(next && { attributes: next }) }
  })
  return joined([...sliceRuns(runs, 0, from), ...changed, ...sliceRuns(runs, to)])
}

/** Whether all letters between two places have an attribute; without any letter, whether the next one gets it. */
export function hasFormat(runs: readonly TextRun[], from: number, to: number, key: keyof RunAttributes): boolean {
  const chosen = sliceRuns(runs, from, to)
  return chosen.length ? chosen.every(({ attributes }) => attributes?.[key]) : Boolean(attributesAt(runs, from)?.[key])
}
