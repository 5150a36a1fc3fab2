import { pause } from './slices.ts'

/** How much is read in one go. */
const PIECE = 128 * 1024
/** As deep as the database reads it. */
export const MOST_DEPTH = 1000

const [QUOTE, BACKSLASH, COMMA] = ['"', '\\', ','].map((sign) => sign.charCodeAt(0))
const [LIST, LIST_END, RECORD, RECORD_END] = ['[', ']', '{', '}'].map((sign) => sign.charCodeAt(0))

/** Names that change what an object is. */
const forbidden = new Set(['__proto__', 'constructor'])

const wrong = () => new SyntaxError('This is no JSON')

/** What a text may hold: lists and records, values in them, and fields of one record. */
interface Most {
  parts: number
  values: number
  fields: number
}

/** The text may well be JSON. */
export class TooMuch extends Error {}

function endOfText(text: string, start: number): number {
  const end = text.indexOf('"', start + 1)
  if (end > 0 && text.charCodeAt(end - 1) !== BACKSLASH) return end
  // Of some texts every second sign is a quote.
  for (let i = start + 1; i < text.length; i++) {
    const sign = text.charCodeAt(i)
    if (sign === QUOTE) return i
    if (sign === BACKSLASH) i++
  }
  throw wrong()
}

/**
 * Reads a large JSON text as `JSON.parse` would, in pieces that leave the process time for others. What holds more than
 * `most` is refused before any of it is made.
 */
export async function readLargeJson(
  text: string,
  parse: (piece: string) => unknown = JSON.parse,
  size = PIECE,
  most: Most = { parts: Number.POSITIVE_INFINITY, values: Number.POSITIVE_INFINITY, fields: Number.POSITIVE_INFINITY },
): Promise<unknown> {
  /** Where the lists and records end that are too long for one piece, by their beginnings. */
  const ends = new Map<number, number>()
  const open: number[] = []
  /** How many commas stand directly in each of those that are open. */
  const commas: number[] = []
  let parts = 0
  let values = 0
  for (let i = 0, checked = size; i < text.length; i++) {
    const sign = text.charCodeAt(i)
    if (sign === QUOTE) i = endOfText(text, i)
    else if (sign === COMMA) {
      values++
      commas[open.length]++
    } else if (sign === LIST || sign === RECORD) {
      if (open.push(i) > MOST_DEPTH) throw wrong()
      commas[open.length] = 0
      parts++
    } else if (sign === LIST_END || sign === RECORD_END) {
      if (sign === RECORD_END && commas[open.length] > most.fields) throw new TooMuch()
      const start = open.pop()
      if (start === undefined) throw wrong()
      if (i - start >= size) ends.set(start, i)
    }
    if (i < checked) continue
    if (parts > most.parts || values > most.values) throw new TooMuch()
    checked = i + size
    await pause()
  }
  if (open.length) throw wrong()

  const read = async (start: number, end: number): Promise<unknown> => {
    const isList = text.charCodeAt(start) === LIST
    if (isList !== (text.charCodeAt(end) === LIST_END)) throw wrong()
    const list: unknown[] = []
    const record: Record<string, unknown> = {}
    /** From here on nothing was read yet. */
    let from = start + 1
    const take = async (to: number) => {
      const piece = text.slice(from, to)
      if (isList) for (const value of parse(`[${piece}]`) as unknown[]) list.push(value)
      else Object.assign(record, parse(`{${piece}}`))
      // Nothing stands only between the signs of an empty list or record.
      if (!piece.trim() && (from > start + 1 || to < end)) throw wrong()
      from = to + 1
      await pause()
    }
    let depth = 0
    let comma = start
    for (let i = from; i < end; i++) {
      const sign = text.charCodeAt(i)
      const last = ends.get(i)
      if (sign === QUOTE) i = endOfText(text, i)
      else if (last !== undefined) {
        if (comma >= from) await take(comma)
        const before = text.slice(from, i)
        const value = await read(i, last)
        if (isList) {
          if (before.trim()) throw wrong()
          list.push(value)
        } else {
          const [key, ...more] = Object.keys(parse(`{${before}0}`) as object)
          if (key === undefined || more.length || forbidden.has(key)) throw wrong()
          record[key] = value
        }
        i = last + 1
        while (i < end && text.charCodeAt(i) !== COMMA) if (text[i++].trim()) throw wrong()
        comma = i
        from = i + 1
        if (i >= end) return isList ? list : record
      } else if (sign === LIST || sign === RECORD) depth++
      else if (sign === LIST_END || sign === RECORD_END) depth--
      else if (sign === COMMA && !depth) {
        comma = i
        if (i - from >= size) await take(i)
      }
    }
    await take(end)
    return isList ? list : record
  }

  const start = text.search(/\S/)
  const end = ends.get(start)
  if (end === undefined || text.slice(end + 1).trim()) return parse(text)
  return read(start, end)
}
