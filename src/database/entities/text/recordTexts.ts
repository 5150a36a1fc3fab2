import { inSlices, nextTurn } from '#common/slices.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

/** What the texts in a drawing's record need, found before any object is made of them. */
export interface TextNeeds {
  /** Families that texts name themselves: old ones, and runs with a font of their own. */
  families: Set<string>
  /** Whether anything beyond the plain Latin letters is written. */
  otherLetters: boolean
}

const textKeys = ['delta', 'format', 'textContent', 'dimensionText', 'text'] as const
const innerKeys = ['nestedEntities', 'annos', 'multiTexts'] as const
// biome-ignore lint/suspicious/noControlCharactersInRegex: everything that a plain font has
const OTHER = /[^\u0000-\u007f]|\\u[0-9a-f]{4}/i
const RUN_FONT = /"font":"([^"]+)"/g
/** As tolerance frames name the fonts of their signs. */
const FONT_SWITCH = /\\F((?:gb)?gdt);/gi

function note(text: string, needs: TextNeeds): void {
  if (!needs.otherLetters && OTHER.test(text)) needs.otherLetters = true
  if (text.includes('\\F')) for (const [, family] of text.matchAll(FONT_SWITCH)) needs.families.add(family)
  if (!text.includes('"font":')) return
  for (const [, fonts] of text.matchAll(RUN_FONT)) for (const family of fonts.split(',')) needs.families.add(family)
}

function walk(records: readonly unknown[], needs: TextNeeds): void {
  for (const record of records) {
    if (typeof record !== 'object' || record === null) continue
    const attrs = record as ObjectAttrs
    for (const key of textKeys) if (typeof attrs[key] === 'string') note(attrs[key], needs)
    if (attrs.cells || attrs.edit || attrs.customedProps)
      note(JSON.stringify([attrs.cells, attrs.edit, attrs.customedProps]), needs)
    if (attrs.fontFamily && attrs.textStyleId === undefined) needs.families.add(attrs.fontFamily)
    for (const key of innerKeys) if (Array.isArray(attrs[key])) walk(attrs[key], needs)
  }
}

/** Milliseconds of reading at a time. */
const READING_TIME = 30

export async function textNeeds(drawing: ObjectAttrs): Promise<TextNeeds> {
  const needs: TextNeeds = { families: new Set(), otherLetters: false }
  for (const list of Object.values(drawing))
    if (Array.isArray(list))
      await inSlices(list, (record) => walk([record], needs), { budget: READING_TIME, pause: nextTurn })
  return needs
}
