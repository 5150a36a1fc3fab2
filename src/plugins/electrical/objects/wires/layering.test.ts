/*
 * Tests which of two crossing wires is shown whole and which with a gap, and how wires are joined.
 * Each test lays wires in a fresh drawing, changes them in committed steps and compares the
 * visible spans by loop number. The spans come from the entities a wire shows, not from its stored
 * pieces, because the gaps are not stored.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { createWires } from './createWires.ts'
import wires from './feature.ts'
import { connectWires, lowerWires, raiseWires } from './layering.ts'
import type { DbPlaneWiring } from './planeWiring.ts'

let editor: FakeEditor
beforeEach(() => {
  // At a ratio of 100 the gaps expected below reach 100 units to either side of a crossing: one at
  // 1000 leaves out 900 to 1100.
  editor = new FakeEditor([core, block, line, polyline, wires], { systemVariable: { drawingRatio: 100 } })
})

/**
 * Each call commits a transaction of its own, so one undo takes back one step. The result is
 * handed on only after the commit.
 */
async function step<T>(work: (transaction: BatchRequestTransaction) => T): Promise<T> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  const made = work(transaction)
  await transaction.commit('wires')
  return made
}
const stored = () => editor.drawing.getModelsByTypeName('planeWiring') as DbPlaneWiring[]

/** Along x at a height, or along y at a place; each one lies over those before it. */
const lay = (...ends: [x1: number, y1: number, x2: number, y2: number][]) =>
  step((transaction) =>
    createWires(
      ends.map(([x1, y1, x2, y2], i) => ({
        path: [
          { x: x1, y: y1 },
          { x: x2, y: y2 },
        ],
        loopNumber: `WL${i + 1}`,
      })),
      transaction,
    ),
  )
/** By loop number, from where to where one sees it along the axis on which it runs. */
const parts = () =>
  Object.fromEntries(
    stored().map((wire) => {
      // A wire with gaps shows one entity for each visible stretch. Only the first piece of each
      // is read, which is enough for the straight wires laid here.
      const spans = wire.entities().map(({ attrs: { dataArray } }) => {
        const [{ startPoint: a, endPoint: b }] = dataArray as PolylineItem[]
        return (a.y === b.y ? [a.x, b.x] : [a.y, b.y]).map(Math.round).join('-')
      })
      // Wires with the same loop number share a key and the last one wins, so tests that cut a
      // wire also count what is stored.
      return [wire.customedProps.loopNumber, spans.join(' ')]
    }),
  )
const named = (loopNumber: string) => stored().filter(({ customedProps }) => customedProps.loopNumber === loopNumber)

test('what had gaps lies on top and is whole; and back', async () => {
  // WL1 runs level and is crossed at x = 1000 and x = 2000. The wires laid later lie over it,
  // which gives it two gaps.
  await lay([0, 1000, 3000, 1000], [1000, 0, 1000, 2000], [2000, 0, 2000, 2000])
  const before = { WL1: '0-900 1100-1900 2100-3000', WL2: '0-2000', WL3: '0-2000' }
  expect(parts()).toEqual(before)
  await step((transaction) => raiseWires(named('WL1'), transaction))
  const after = { WL1: '0-3000', WL2: '0-900 1100-2000', WL3: '0-900 1100-2000' }
  expect(parts()).toEqual(after)
  await step((transaction) => lowerWires(named('WL1'), transaction))
  expect(parts()).toEqual(before)
  // WL2 meets only WL1, so it goes below that one alone. WL1 closes at 1000 but keeps its gap at
  // 2000, where WL3 still lies over it.
  await step((transaction) => lowerWires(named('WL2'), transaction))
  expect(parts()).toEqual({ WL1: '0-1900 2100-3000', WL2: '0-900 1100-2000', WL3: '0-2000' })
  await editor.undo()
  expect(parts()).toEqual(before)
})

// Raising goes through the selection backwards and lowering goes forwards. In both cases the first
// wire ends above the second: when lowered, it takes the rank of the second less 1, and the second
// then goes 1 below that.
test.each([
  { turn: raiseWires, first: 'WL1', expected: { WL1: '0-2000', WL2: '0-900 1100-2000' } },
  { turn: raiseWires, first: 'WL2', expected: { WL1: '0-900 1100-2000', WL2: '0-2000' } },
  { turn: lowerWires, first: 'WL1', expected: { WL1: '0-2000', WL2: '0-900 1100-2000' } },
  { turn: lowerWires, first: 'WL2', expected: { WL1: '0-900 1100-2000', WL2: '0-2000' } },
])('of two selected wires that cross, the first one ($first) lies on top after $turn.name', async (kind) => {
  const { turn, first, expected } = kind
  await lay([0, 1000, 2000, 1000], [1000, 0, 1000, 2000])
  // The selection is put together by hand because its order, not the order of laying, decides the
  // result.
  const others = stored().filter(({ customedProps }) => customedProps.loopNumber !== first)
  await step((transaction) => turn([...named(first), ...others], transaction))
  expect(parts()).toEqual(expected)
})

// Only the upright wire is written in these steps. The gap in WL1 moves from 1000 to 2000 and then
// vanishes, since it is worked out from the wires as they are.
test('gaps go with the wires: moved, turned, erased and back again', async () => {
  await lay([0, 1000, 3000, 1000], [1000, 0, 1000, 2000])
  const [upright] = named('WL2')
  await step((transaction) => {
    upright.translate({ x: 1000, y: 0 })
    transaction.updateEntity(upright)
  })
  expect(parts()).toEqual({ WL1: '0-1900 2100-3000', WL2: '0-2000' })
  await step((transaction) => transaction.destroyEntity(upright))
  expect(parts()).toEqual({ WL1: '0-3000' })
  await editor.undo()
  // The first undo brings the erased wire back, the second one takes back its move.
  await editor.undo()
  expect(parts()).toEqual({ WL1: '0-900 1100-3000', WL2: '0-2000' })
})

// They cross at (5000, 5000). Spans along one axis would say little about slanted wires, so the
// visible stretches are counted: two for the lower wire, one for the upper.
test('a short wire goes below a long one in a slanted plan as well', async () => {
  await lay([0, 0, 10_000, 10_000], [4000, 6000, 6000, 4000])
  const [long, short] = [named('WL1')[0], named('WL2')[0]]
  const count = () => [long, short].map((wire) => wire.entities().length)
  expect(count()).toEqual([2, 1])
  await step((transaction) => lowerWires([short], transaction))
  expect(count()).toEqual([1, 2])
})

/** As drawings of earlier days have it. */
const layCut = async () => {
  await lay([0, 1000, 3000, 1000], [1000, 0, 1000, 2000])
  const [level] = named('WL1')
  // Taken before the wire is shortened, so that both parts are made from the whole piece: 0 to 900
  // stays the wire, 1100 to 3000 becomes a copy with the same loop number.
  const [piece] = level.pieces
  await step((transaction) => {
    level.setPieces([{ ...piece, endPoint: { x: 900, y: 1000 } }])
    transaction.updateEntity(level)
    transaction.newEntityByDbModel(level.copyAlong([{ ...piece, startPoint: { x: 1100, y: 1000 } }]))
  })
  expect(stored()).toHaveLength(3)
}

// The changes look up their wires when they run, since the table is built before any drawing
// exists.
test.each<[string, (transaction: BatchRequestTransaction) => void, Record<string, string>]>([
  ['is erased', (t) => t.destroyEntity(named('WL2')[0]), { WL1: '0-3000' }],
  [
    'is moved',
    (t) => {
      named('WL2')[0].translate({ x: 1000, y: 0 })
      t.updateEntity(named('WL2')[0])
    },
    { WL1: '0-1900 2100-3000', WL2: '0-2000' },
  ],
  ['is lowered', (t) => lowerWires(named('WL2'), t), { WL1: '0-3000', WL2: '0-900 1100-2000' }],
])('the parts of a wire that was really cut are one again when the other one %s', async (_name, change, expected) => {
  await layCut()
  await step(change)
  expect(parts()).toEqual(expected)
})

test('wires that share an end become one, like the first; others stay apart', async () => {
  await lay([0, 1000, 3000, 1000], [3000, 1000, 3000, 3000], [1000, 0, 1000, 2000], [5000, 1000, 6000, 1000])
  // WL3 is left out of the selection; it crosses WL1 but shares no end with it.
  const [first, ...others] = [...named('WL1'), ...named('WL2'), ...named('WL4')]
  // WL2 starts at (3000, 1000), where WL1 ends, and is taken in. WL4 begins 2000 further on,
  // beyond the widest gap of 10 * 100 = 1000, so three of the four wires remain.
  expect(await step((transaction) => connectWires([first, ...others], transaction))).toBe(true)
  expect(stored()).toHaveLength(3)
  expect(first.pieces.map(({ startPoint: a, endPoint: b }) => [a.x, a.y, b.x, b.y])).toEqual([
    [0, 1000, 3000, 1000],
    [3000, 1000, 3000, 3000],
  ])
  // With nothing left to join the answer is false.
  expect(await step((transaction) => connectWires([first, ...named('WL4')], transaction))).toBe(false)
})
