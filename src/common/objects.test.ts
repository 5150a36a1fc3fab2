/*
 * Checks the comparing, copying, merging, path finding and JSON reading of `objects.ts` on small
 * literal data. `Item` and `Box` supply class instances, since the code under test treats these
 * differently from plain records. The merging tests share one base and one target, so they also
 * rely on no merge writing into its arguments.
 */
import { describe, expect, test } from 'vitest'
import {
  clone,
  equal,
  findPaths,
  objectReplace,
  objectReplaceForRead,
  stripUndefined,
  stripValue,
  toJSON,
} from './objects.ts'

/**
 * With `id` and `cid` both empty, comparison falls through to the exact one, where 1 and 1 + 1e-7
 * differ. Otherwise `size` is ignored, and identifiers are compared as texts: 7 equals '7'.
 */
class Item {
  constructor(
    readonly id: unknown,
    readonly cid: unknown,
    readonly size: number,
  ) {}
}

/**
 * Rounding makes widths 1 and 1.2 equal, which the default tolerance for numbers would not, so a
 * pass proves that this `equal` was called.
 */
class Box {
  constructor(readonly width: number) {}
  equal(other: Box) {
    return Math.round(this.width) === Math.round(other.width)
  }
}

describe('equal', () => {
  // The fourth column is spread into the extra arguments. Only the type of the first one counts:
  // `true` leaves the number tolerance at its default, and 0.1 leaves letter case significant.
  test.each<[string, unknown, unknown, unknown[], boolean]>([
    ['numbers within the usual tolerance', 1, 1 + 1e-7, [], true],
    ['numbers within a tolerance', 0.3, 0.31, [0.1], true],
    ['numbers beyond a tolerance', 0.3, 0.31, [0.001], false],
    ['infinities', Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, [], true],
    ['zero and nothing', 0, null, [], false],
    ['null and undefined', null, undefined, [], true],
    ['a text and its beginning', '10', '1', [], false],
    ['texts in another letter case', 'ABC', 'abc', [true], true],
    ['texts in another letter case with a tolerance', 'ABC', 'abc', [0.1], false],
    ['numbers beside texts in another letter case', { a: 'X', b: 1 }, { a: 'x', b: 1.5 }, [true], false],
    ['records with a tolerance deep inside', { a: [{ b: 1 }] }, { a: [{ b: 1.05 }] }, [0.1], true],
    ['a record with one more key', { a: 1 }, { a: 1, b: undefined }, [], false],
    ['records with other keys', { a: undefined }, { b: undefined }, [], false],
    ['lists of other lengths', [1, 2], [1, 2, 3], [], false],
    ['dates', new Date(5), new Date(5), [], true],
    ['a date and a number', new Date(5), 5, [], false],
    ['objects with the same identifier', new Item(7, '', 1), new Item('7', '', 2), [], true],
    ['objects with other client identifiers', new Item('', 'c1', 1), new Item('', 'c2', 1), [], false],
    ['objects without names, exactly', new Item('', '', 1), new Item('', '', 1 + 1e-7), [], false],
    ['objects by their own operation', new Box(1), new Box(1.2), [], true],
    ['a record and an object with its fields', { width: 1 }, new Box(1), [], true],
  ])('%s', (_, first, second, extra, expected) => expect(equal(first, second, ...extra)).toBe(expected))
})

test('a copy shares nothing and is plain data', () => {
  const source = { date: new Date(5), list: [{ a: 1 }, new Box(2)], none: null }
  const copy = clone(source)
  expect(copy).toEqual({ date: new Date(5), list: [{ a: 1 }, { width: 2 }], none: null })
  expect(copy.date).not.toBe(source.date)
  expect(copy.list[0]).not.toBe(source.list[0])
  // `toEqual` ignores classes, so the loss of the prototype needs a check of its own.
  expect(copy.list[1]).not.toBeInstanceOf(Box)
  expect(() => clone(new Map())).toThrow("Unable to copy obj! Its type isn't supported.")
})

test('fields without a value are dropped, inside others only on request', () => {
  const record = { a: 1, b: undefined, c: { d: undefined } }
  // Keys are listed because `toEqual` would treat a field holding `undefined` as missing.
  expect(Object.keys(stripUndefined(record))).toEqual(['a', 'c'])
  expect(Object.keys(stripUndefined(record).c)).toEqual(['d'])
  expect(Object.keys(stripValue(record, undefined, true).c)).toEqual([])
  const list = [undefined]
  expect(stripUndefined(list)).toBe(list)
})

describe('merging', () => {
  const base = { a: 1, b: { c: 2, d: 3 }, e: [1, 2, 3] }
  // Null leaves the 1 of the base, lists merge by index, and 'f.g[0]' is an ordinary key, not a
  // path.
  const target = { a: null, b: { c: 9 }, e: [7], 'f.g[0]': 5 }
  const merged = { a: 1, b: { c: 9, d: 3 }, e: [7, 2, 3], 'f.g[0]': 5 }

  test.each([objectReplace, objectReplaceForRead])('%o lays one record over another', (merge) => {
    expect(merge(base, target)).toEqual(merged)
    expect(base).toEqual({ a: 1, b: { c: 2, d: 3 }, e: [1, 2, 3] })
    expect(merge(base, null)).toBe(base)
    expect(merge(base, 5)).toBe(base)
    // `JSON.parse` makes "__proto__" an own key, whereas an object literal would set the
    // prototype. The second value read shows that `Object.prototype` gained nothing.
    const hostile = merge({} as { bad?: boolean }, JSON.parse('{"__proto__": {"bad": true}}'))
    expect([hostile.bad, ({} as { bad?: boolean }).bad]).toEqual([undefined, undefined])
  })

  test('a plain value gives way to a record only in the copy for reading', () => {
    expect(objectReplace({ a: null }, { a: { x: 1 } })).toEqual({ a: null })
    expect(objectReplaceForRead({ a: null }, { a: { x: 1 } })).toEqual({ a: { x: 1 } })
  })

  test('what the target brings is copied, for reading it is shared', () => {
    const added = { x: new Box(1) }
    const copy = objectReplace({} as { added?: typeof added }, { added })
    expect(copy.added).not.toBe(added)
    expect(copy.added?.x).toBeInstanceOf(Box)
    // Because of this sharing, writing into the merged result would change the target too.
    expect(objectReplaceForRead({} as { added?: typeof added }, { added }).added).toBe(added)
  })
})

// Empty records such as `e` yield no path, as only leaves are tested.
test('paths of leaves', () => {
  expect(findPaths({ a: { b: 1, c: 'x' }, d: [2], e: {} }, (_, value) => typeof value === 'number')).toEqual([
    'a.b',
    'd.0',
  ])
})

test('JSON texts that are none give the fallback', () => {
  expect([toJSON('{"a":1}', {}), toJSON('{a', 5), toJSON(null, 6)]).toEqual([{ a: 1 }, 5, 6])
})
