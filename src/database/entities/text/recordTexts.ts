import type { ObjectAttrs } from '#database/core/record.ts'

const textKeys = ['delta', 'format', 'textContent', 'dimensionText', 'text'] as const
const innerKeys = ['nestedEntities', 'annos', 'multiTexts'] as const
// biome-ignore lint/suspicious/noControlCharactersInRegex: everything that a plain font has
const OTHER = /[^\u0000-\u007f]|\\u[0-9a-f]{4}/i

function inRecord(record: unknown): boolean {
  if (typeof record !== 'object' || record === null) return false
  const attrs = record as ObjectAttrs
  for (const key of textKeys) if (typeof attrs[key] === 'string' && OTHER.test(attrs[key])) return true
  if (attrs.cells || attrs.edit || attrs.customedProps)
    if (OTHER.test(JSON.stringify([attrs.cells, attrs.edit, attrs.customedProps]))) return true
  return innerKeys.some((key) => Array.isArray(attrs[key]) && attrs[key].some(inRecord))
}

/** Whether a drawing's record writes anything beyond the plain Latin letters. */
export const hasOtherLetters = (drawing: ObjectAttrs): boolean =>
  Object.values(drawing).some((list) => Array.isArray(list) && list.some(inRecord))
