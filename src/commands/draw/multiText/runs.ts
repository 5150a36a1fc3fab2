import { equal } from '#common/objects.ts'
import { symbolReplaceList } from '#database/entities/text/controlCodes.ts'
import type { RunAttributes, TextRun } from '#database/entities/text/delta.ts'

/**
 * Editing the content of a text. It is a row of signs, between which the caret can stand: a letter, a code such as
 * "%%c", letters in a circle, or a fraction. Places are counted in the shown text, which has one character for each.
 */

type Attributes = RunAttributes | undefined

/** Stands in the shown text for what is more than a letter. */
export const STAND_IN = '\uFFFC'
/** Begins or ends a line below or above the letters, and has no room of its own. */
const LINE_TOGGLE = '\u200B'

export interface Sign {
  shown: string
  /** What is stored for it. */
  runs: TextRun[]
  /** How many the layout makes of it. */
  letters: number
  /** Of its letters in the layout, which begins with the upper one of a pair. */
  shift?: number
}

export interface ReadOptions {
  /** Numbers of signs are shown as they are typed. */
  inEdit?: boolean
  /** In texts of one line codes switch the lines below and above the letters. */
  isSingle?: boolean
}

const clean = (attributes: Attributes): Attributes => {
  const set = Object.entries(attributes ?? {}).filter(([, value]) => value !== undefined && value !== false)
  return set.length ? Object.fromEntries(set) : undefined
}

const runOf = (insert: string, attributes: Attributes): TextRun => ({ insert, ...(attributes && { attributes }) })

/** Letters that are one sign together. Raised and lowered ones are written one by one. */
export const isWhole = (attributes: Attributes): boolean =>
  Boolean(attributes?.circle || attributes?.stackType || attributes?.block || attributes?.stackPlace)

const isPair = (a: Attributes, b: Attributes): boolean =>
  Boolean(a?.stack && b?.stack && a.stack !== b.stack && a.stackType === b.stackType)

const lettersIn = (text: string, inEdit: boolean) =>
  symbolReplaceList(text, inEdit).reduce((sum, piece) => sum + [...piece.text].length, 0)

function lettersOf(run: TextRun, inEdit: boolean): Sign[] {
  const { attributes } = run
  return symbolReplaceList(run.insert, inEdit).flatMap(({ text, key }) =>
    [...text].map((letter) => ({ shown: letter, runs: [runOf(key ?? letter, attributes)], letters: 1 })),
  )
}

function singleLine(run: TextRun, inEdit: boolean): Sign[] {
  return run.insert
    .split(/(%%[uo])/i)
    .flatMap((part, i) =>
      i % 2
        ? [{ shown: LINE_TOGGLE, runs: [runOf(part, run.attributes)], letters: 0 }]
        : lettersOf({ ...run, insert: part }, inEdit),
    )
}

export function signsOf(runs: readonly TextRun[], { inEdit = true, isSingle = false }: ReadOptions = {}): Sign[] {
  const signs: Sign[] = []
  for (let i = 0; i < runs.length; i++) {
    const run = runs[i]
    const { attributes } = run
    const next = isPair(attributes, runs[i + 1]?.attributes) ? runs[i + 1] : undefined
    if (!run.insert) continue
    if (isWhole(attributes) || isWhole(next?.attributes)) {
      const parts = next ? [run, next] : [run]
      const letters = attributes?.circle ? 1 : parts.reduce((sum, part) => sum + lettersIn(part.insert, inEdit), 0)
      signs.push({ shown: STAND_IN, runs: parts, letters })
      if (next) i++
    } else if (next && attributes?.stack === 'down') {
      const [below, above] = [lettersOf(run, inEdit), lettersOf(next, inEdit)]
      signs.push(...below.map((sign) => ({ ...sign, shift: above.length })))
      signs.push(...above.map((sign) => ({ ...sign, shift: -below.length })))
      i++
    } else signs.push(...(isSingle ? singleLine(run, inEdit) : lettersOf(run, inEdit)))
  }
  return signs
}

export const shownText = (signs: readonly Sign[]): string => signs.map((sign) => sign.shown).join('')

/** What a reader takes along who can have letters only. */
export const plainText = (signs: readonly Sign[]): string =>
  signs
    .map(({ shown, runs }) => (shown === STAND_IN ? runs.map((run) => run.insert).join('/') : shown))
    .join('')
    .replaceAll(LINE_TOGGLE, '')

export function joinedRuns(runs: readonly TextRun[]): TextRun[] {
  const result: TextRun[] = []
  for (const { insert, attributes: own } of runs) {
    const last = result.at(-1)
    const attributes = clean(own)
    if (!insert) continue
    if (last && !isWhole(attributes) && equal(last.attributes, attributes))
      result[result.length - 1] = { ...last, insert: last.insert + insert }
    else result.push(runOf(insert, attributes))
  }
  return result
}

export const runsOf = (signs: readonly Sign[]): TextRun[] => joinedRuns(signs.flatMap((sign) => sign.runs))

/** The signs between two places. */
export function signsBetween(signs: readonly Sign[], from: number, to = Number.POSITIVE_INFINITY): Sign[] {
  let at = 0
  return signs.filter(({ shown }) => {
    const start = at
    at += shown.length
    return start >= from && start < to
  })
}

/** What a letter behind a sign doesn't take over from it. */
const OF_SIGNS = ['circle', 'stack', 'stackType', 'stackPlace', 'block', 'script', 'placeholderWidth'] as const

/** What a letter typed at a place looks like: like the one before it, in the paragraph where it stands. */
export function attributesAt(signs: readonly Sign[], place: number): Attributes {
  let at = 0
  const next = signs.findIndex(({ shown }) => {
    at += shown.length
    return at > place
  })
  const before = signs[next < 0 ? signs.length - 1 : next - 1]
  const after = next < 0 ? undefined : signs[next]
  const own = (before ?? after)?.runs[0].attributes
  const attributes: RunAttributes = { ...own }
  if (isWhole(own)) {
    // Its parts are smaller than the letters around them.
    if (own?.stack) attributes.height = undefined
    if (own?.stack) attributes.thickness = undefined
    for (const key of OF_SIGNS) attributes[key] = undefined
  }
  if (before?.shown === '\n' && after && after.shown !== '\n')
    attributes.alignment = after.runs[0].attributes?.alignment
  return clean(attributes)
}

const isLowHalf = (unit = ''): boolean => unit >= '\uDC00' && unit <= '\uDFFF'

/**
 * What was typed to come from one text to the other. `caret` is where the user stands afterwards, behind what
 * is new: of several ways it tells the right one.
 */
export function typedPart(old: string, text: string, caret: number): { from: number; to: number; insert: string } {
  let tail = 0
  const behind = Math.min(old.length, text.length - caret)
  while (tail < behind && old[old.length - 1 - tail] === text[text.length - 1 - tail]) tail++
  if (isLowHalf(old[old.length - tail])) tail--
  let from = 0
  const before = Math.min(old.length, text.length) - tail
  while (from < before && old[from] === text[from]) from++
  if (isLowHalf(old[from]) || isLowHalf(text[from])) from--
  return { from, to: old.length - tail, insert: text.slice(from, text.length - tail) }
}

export function formattedRuns(
  signs: readonly Sign[],
  from: number,
  to: number,
  change: (attributes: RunAttributes) => RunAttributes,
): TextRun[] {
  const changed = signsBetween(signs, from, to).flatMap(({ runs }) =>
    runs.map(({ insert, attributes = {} }) => runOf(insert, clean(change(attributes)))),
  )
  return joinedRuns([...runsOf(signsBetween(signs, 0, from)), ...changed, ...runsOf(signsBetween(signs, to))])
}

/** The content with every occurrence of a text replaced. The new letters look like the first that go. */
export function replacedRuns(runs: readonly TextRun[], find: string, replacement: string): TextRun[] | undefined {
  const signs = signsOf(runs, { inEdit: false })
  const text = shownText(signs)
  const result: TextRun[] = []
  let isFound = false
  /** A sign stays one: what stands in it is replaced for itself. */
  const keep = (from: number, to?: number) => {
    for (const { shown, runs: own } of signsBetween(signs, from, to))
      for (const run of own) {
        const insert = shown === STAND_IN ? run.insert.replaceAll(find, () => replacement) : run.insert
        isFound ||= insert !== run.insert
        result.push({ ...run, insert })
      }
  }
  let from = 0
  for (let at = find ? text.indexOf(find) : -1; at >= 0; at = text.indexOf(find, from)) {
    keep(from, at)
    const [first] = signsBetween(signs, at, at + find.length)
    result.push({ ...first.runs[0], insert: replacement })
    isFound = true
    from = at + find.length
  }
  keep(from)
  return isFound ? joinedRuns(result) : undefined
}
