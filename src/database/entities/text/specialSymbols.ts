import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type Delta, getDelta, type RunAttributes, type TextRun } from './delta.ts'

/** Signs that the text panels of the disciplines put into a plain text. */

export interface SymbolTags {
  prefix: string
  suffix: string
}

const tag = (letter: string): SymbolTags => ({ prefix: `^${letter}`, suffix: `^${letter}` })

/** A sign, or what stands around the letters that it changes. */
export const specialSymbol: Readonly<Record<string, string | SymbolTags>> = {
  subscript: tag('L'),
  superscript: tag('U'),
  underline: tag('X'),
  circle1: tag('C'),
  diameter: '%%c',
  degree: '%%d',
  plusMinus: '%%p',
  squareMeter: '㎡',
  cubicMeter: '㎥',
  celsius: '℃',
  steel1: '%%130',
  steel2: '%%131',
  steel3: '%%132',
  steel4: '%%133',
}

export const WRAPPING_SYMBOLS = ['subscript', 'superscript', 'circle1', 'underline'] as const

export function getSpecialSymbol(text: string, icon: string, start: number, end: number): string {
  const symbol = specialSymbol[icon]
  if (symbol === undefined) return text
  const [before, selected, after] = [text.slice(0, start), text.slice(start, end), text.slice(end)]
  if (typeof symbol === 'string') return before + symbol + after
  // Tags round nothing would stay in the text unseen.
  return selected ? before + symbol.prefix + selected + symbol.suffix + after : text
}

export interface SymbolTag {
  kind: string
  start: number
  end: number
  /** The letters with their tags. */
  pattern: string
  value: string
}

/** One of a pair of tags inside each other: the outer range with the value of the inner one. */
const folded = (outer: SymbolTag, inner: SymbolTag): SymbolTag =>
  outer.kind === 'underline' ? outer : { ...outer, value: outer.value.replace(inner.pattern, inner.value) }

/** Tags that don't cross each other, in the order of the text. */
export function handleSpecialSymbolContainSpecialSymbol(tags: readonly SymbolTag[]): SymbolTag[] {
  const kept: SymbolTag[] = []
  for (const next of [...tags].sort((a, b) => a.start - b.start)) {
    const last = kept.at(-1)
    if (!last || next.start >= last.end) kept.push(next)
    else if (next.start <= last.start && next.end >= last.end) kept[kept.length - 1] = folded(next, last)
    else if (next.end <= last.end) kept[kept.length - 1] = folded(last, next)
  }
  return kept
}

/** Raised and lowered letters, relative to those around them. */
const SCRIPT_HEIGHT = 0.6

const attributesOf: Readonly<Record<string, RunAttributes>> = {
  '^L': { stack: 'down' },
  '^U': { stack: 'up' },
  '^X': { underline: true },
  '^C': { circle: true },
}

/** The letters between two equal tags as a run of their own. A tag without a partner is written out. */
export function runsBetweenTags({ insert, attributes = {} }: TextRun): TextRun[] {
  const open = new Set<string>()
  const parts = insert.split(/(\^[LUXC])/)
  return parts.flatMap((part, i): TextRun[] => {
    const isTag = i % 2 === 1
    if (isTag && open.delete(part)) return []
    if (isTag && parts.includes(part, i + 1)) {
      open.add(part)
      return []
    }
    if (!part) return []
    const own: RunAttributes = Object.assign({}, attributes, ...[...open].map((tag) => attributesOf[tag]))
    if (own.stack && !attributes.stack) own.height = (attributes.height ?? 1) * SCRIPT_HEIGHT
    return [{ insert: part, ...(Object.keys(own).length && { attributes: own }) }]
  })
}

const tagsOf = ({ attributes = {} }: TextRun): string[] => [
  ...(attributes.underline ? ['^X'] : []),
  ...(attributes.circle ? ['^C'] : []),
  ...(attributes.stack && !attributes.stackType ? [attributes.stack === 'up' ? '^U' : '^L'] : []),
]

/** The other way round: letters that are set apart stand between tags again, however they are cut into runs. */
export function taggedText(delta: Delta): string {
  const pieces: { text: string; tags: string }[] = []
  for (const run of getDelta(delta)) {
    const tags = tagsOf(run).join('')
    const last = pieces.at(-1)
    // Each circle has its own run.
    if (last?.tags === tags && !tags.includes('^C')) last.text += run.insert
    else if (run.insert) pieces.push({ text: run.insert, tags })
  }
  return pieces.map(({ text, tags }) => tags + text + (tags.match(/\^./g) ?? []).reverse().join('')).join('')
}

/** A text with tags as objects of the disciplines draw it: the first has its content without them. */
export function getSymbolTextModels(text: DbEntity, drawing: DbDrawing): DbEntity[] {
  const { id: _id, cid: _cid, ...attrs } = text.attrs
  const delta = JSON.stringify(getDelta(attrs.delta).flatMap(runsBetweenTags))
  return [drawing.createTempEntity(ObjectNameEnum.MultiText, { ...attrs, delta })]
}
