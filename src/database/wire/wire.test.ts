import { expect, test } from 'vitest'
import {
  registerByteCoders,
  transformAttrsToByteMessage,
  transformDrawingEntsByteMessageToAttrs,
} from './byteRecords.ts'
import { fromWire, replaceClientIds, toWire } from './records.ts'

const hash = 'a'.repeat(32)

test('arcs and elliptical arcs change their sense on the way, and nothing carries a client identifier', () => {
  const record = (type: number, more = {}) => ({ id: `${type}:${hash}:1`, isSweep: true, cid: 'c1', ...more })
  // The number at the head of the identifier decides: 5 and 9 are turned from true to false, while
  // 6 and 10 keep their `isSweep`.
  const senses = [5, 9, 6, 10].map((type) => toWire(record(type)).isSweep)
  expect(senses).toEqual([false, false, true, true])
  const arc = record(5)
  expect(fromWire(toWire(arc))).toEqual({ id: arc.id, isSweep: true })
  // `toWire` works on a copy, so the record in memory still has its sense and its client
  // identifier.
  expect(arc).toEqual(record(5))
})

// What is no list at all is removed with its key; from a list only the odd members go. A null
// among the nested records has to go before they are read one by one, since reading it would
// throw.
test.each([
  [{ nestedEntities: 7, ids: { a: 1 }, fontPath: { a: 1 } }, {}],
  [
    { nestedEntities: [null, 5, 'known', {}], ids: ['known', 5, null], fontPath: 'fonts' },
    { nestedEntities: ['known', {}], ids: ['known'], fontPath: 'fonts' },
  ],
])('of lists and texts that others lean on only what fits is read: %j', (stored, read) => {
  expect(fromWire(stored as never)).toEqual(read)
})

test('content that is stored by itself does not travel inside its owner', () => {
  const nested = [{ id: `4:${hash}:2` }, { typeName: 'arc', isSweep: true }]
  const stored = toWire({ id: `33:${hash}:1`, nestedEntities: nested })
  expect(stored.nestedEntities).toEqual([{ typeName: 'arc', isSweep: false }])
  // With nothing left to send, the key itself goes instead of staying as an empty list.
  expect(toWire({ id: `33:${hash}:1`, nestedEntities: nested.slice(0, 1) })).toEqual({ id: `33:${hash}:1` })
})

test('client identifiers are replaced wherever they stand, and untouched parts are shared', () => {
  const record = { ids: ['c12', 'c13'], map: { c12: 1 }, text: '{"id":"c12"}', name: 'c12x', other: { deep: ['c99'] } }
  const replaced = replaceClientIds(record, (cid) => (cid === 'c12' ? 'known' : undefined))
  expect(replaced).toEqual({ ...record, ids: ['known', 'c13'], map: { known: 1 }, text: '{"id":"known"}' })
  // `toBe` asks for the same object, not an equal one: a copy is made only along the path to a
  // change.
  expect(replaced.other).toBe(record.other)
  expect(replaceClientIds(record, () => undefined)).toBe(record)
})

test('binary records are decoded by their coder; one with content keeps its own', () => {
  const write = (kind: string) => (attrs: object) => ({ ...attrs, byteMessage: kind })
  // Gives back nothing but the identifier and the kind, so the result shows which coder had the
  // record.
  const read =
    (kind: string) =>
    ({ id }: { id?: string }) => ({ id, kind })
  const off = registerByteCoders({
    serializeHatchAttrs: write('hatch'),
    deSerializeHatchAttrs: read('hatch'),
    serializeLineAttrs: write('line'),
    deSerializeLineAttrs: read('line'),
    serializePolylineAttrs: write('polyline'),
    deSerializePolylineAttrs: read('polyline'),
  })
  const coded = (type: number, more = {}) => ({ id: `${type}:${hash}:1`, byteMessage: 'x', ...more })
  const info = {
    drawing: {
      nestedEntities: [coded(4), coded(11), coded(6), { ...coded(33), nestedEntities: [coded(22)] }],
      layouts: [{ nestedEntities: [coded(10)] }],
    },
  }
  transformDrawingEntsByteMessageToAttrs(info)
  expect(info.drawing.nestedEntities).toMatchObject([
    { kind: 'line' },
    { kind: 'polyline' },
    { byteMessage: 'x' },
    { byteMessage: 'x', nestedEntities: [{ kind: 'hatch' }] },
  ])
  expect(info.drawing.layouts[0].nestedEntities).toMatchObject([{ kind: 'polyline' }])
  expect(transformAttrsToByteMessage({ id: `4:${hash}:1` })).toMatchObject({ byteMessage: 'line' })
  off()
  expect(transformAttrsToByteMessage({ id: `4:${hash}:1` })).toEqual({ id: `4:${hash}:1` })
})
