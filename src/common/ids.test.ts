/*
 * Pins down the text forms of identifiers: which kind each predicate accepts, how a hash is taken
 * out of an identifier and put back, and what the two patterns find in serialized data. The last
 * test checks that generated names differ.
 */
import { expect, test } from 'vitest'
import {
  buildId,
  createCid,
  getDrawingHash,
  getIdHash,
  guid,
  idHashSame,
  idShortfy,
  idShortfyToNormal,
  isCid,
  isDrawingId,
  isId,
  isSymbolId,
  matchCid,
  matchDrawingHash,
} from './ids.ts'

const hash = '0123456789abcdef0123456789abcdef'
/**
 * Thirty-two hex digits that begin with "c", so the same text can be read as a client identifier
 * or as a drawing hash.
 */
const cLike = `c${'1'.repeat(31)}`

// A drawing identifier may end in a number, while one that starts with 7 needs it. The refused
// values cover a hash one digit short or long, a leading zero or blank, and values that are no
// strings.
test.each([
  { value: `3:${hash}`, is: { drawing: true, symbol: false, id: true, cid: false } },
  { value: `3:${hash.toUpperCase()}:12`, is: { drawing: true, symbol: false, id: true, cid: false } },
  { value: `7:${hash}:3`, is: { drawing: false, symbol: false, id: true, cid: false } },
  { value: `U:29:${hash.toUpperCase()}`, is: { drawing: false, symbol: true, id: false, cid: false } },
  { value: 'c42', is: { drawing: false, symbol: false, id: false, cid: true } },
  { value: cLike.slice(0, 32), is: { drawing: false, symbol: false, id: false, cid: true } },
  ...[
    `3:${hash}:`,
    `3:${hash.slice(1)}`,
    `3:${hash}0`,
    `03:${hash}`,
    ` 3:${hash}`,
    `3%3A${hash}`,
    `7:${hash}`,
    'fonts/a.shx',
    'c',
    '',
    undefined,
    null,
    42,
  ].map((value) => ({ value, is: { drawing: false, symbol: false, id: false, cid: false } })),
])('kind of $value', ({ value, is }) => {
  expect({ drawing: isDrawingId(value), symbol: isSymbolId(value), id: isId(value), cid: isCid(value) }).toEqual(is)
})

test('identifiers from a page address are decoded on request, malformed escapes name nothing', () => {
  expect(isDrawingId(`3%3A${hash}`, true)).toBe(true)
  // The lone "%" at the end can't be decoded; the answer must be false, not an exception.
  expect(isDrawingId(`3%3A${hash}%`, true)).toBe(false)
})

test('hashes are read, taken out and put back', () => {
  const id = buildId(7, `3:${hash}`, 3)
  expect(id).toBe(`7:${hash}:3`)
  expect(idShortfy(id, hash)).toBe('7::3')
  expect(idShortfyToNormal('7::3', hash)).toBe(id)
  expect(idShortfyToNormal(id, hash)).toBe(id)
  // Another drawing's hash has to stay, or the short form would lose where the identifier belongs.
  expect(idShortfy(id, '0'.repeat(32))).toBe(id)
  expect([getDrawingHash(`3:${hash}`), getDrawingHash(id), getIdHash(id)]).toEqual([hash, undefined, hash])
  expect(idHashSame(`3:${hash}`, id)).toBe(true)
  // "c5" holds no hash to build from.
  expect(() => buildId(7, 'c5', 3)).toThrow()
})

test('a payload shows its client identifiers and drawing hashes, whatever else looks like them', () => {
  const payload = JSON.stringify({
    id: `4:${hash}:1`,
    parent_id: `3:${cLike}`,
    layerId: 'c17',
    symbolId: `s:29:${'a'.repeat(32)}`,
    text: 'see c18',
    nested: JSON.stringify({ ref: 'c19' }),
  })
  // The nested JSON puts a backslash before its quotes, and "c19" must still be found. "c18" is
  // part of a longer text and doesn't count.
  expect(payload.match(matchCid())).toEqual(['c17', 'c19'])
  expect(payload.match(matchDrawingHash())).toEqual([hash, cLike])
})

test('new names are never given twice', () => {
  const names = Array.from({ length: 100 }, createCid)
  expect(names.every(isCid)).toBe(true)
  // 100 client identifiers and two guids make 102 different values.
  expect(new Set([...names, guid(), guid()]).size).toBe(102)
})
