/*
 * Checks that DrawOrder deals depth levels that follow the orders of geometries, with a real
 * PieceTable beneath it. Each test takes its own fixture, makes geometries in the table, inserts
 * them in one or more batches and compares the levels it reads back. Covered are mixed arrival,
 * equal orders, gaps that run out, removal, and more pieces than there are levels.
 */
import { expect, test } from 'vitest'
import { DrawOrder } from './drawOrder.ts'
import { LEVELS, PieceTable } from './pieces.ts'

function fixture() {
  const table = new PieceTable()
  const firsts = new Set<number>()
  const order = new DrawOrder(table)
  // Insert reads level, order and span from the table, so all three are set here first, with
  // levels that count from 0.
  const make = (at: number, pieces = 1) => {
    const first = table.allocate(pieces)
    for (let i = 0; i < pieces; i++) table.setLevel(first + i, i)
    table.order[first] = at
    table.span[first] = pieces
    firsts.add(first)
    return first
  }
  /** The orders of all geometries, from the deepest piece up. */
  const stack = () =>
    [...firsts]
      .flatMap((first) =>
        Array.from({ length: table.span[first] }, (_, i) => ({
          at: table.order[first],
          level: table.getLevel(first + i),
        })),
      )
      .sort((a, b) => a.level - b.level)
  // The pieces stay allocated in the table; only the draw order and the stack forget them.
  const forget = (first: number) => {
    order.remove(new Set([first]))
    firsts.delete(first)
  }
  return { table, order, make, stack, forget }
}

test('whatever the order of arrival, higher orders lie above', () => {
  const { order, make, stack } = fixture()
  order.insert([make(10), make(30, 3), make(20)])
  order.insert([make(25), make(5), make(35, 2), make(26)])
  order.insert([make(15)])
  expect(stack().map((s) => s.at)).toEqual([5, 10, 15, 20, 25, 26, 30, 30, 30, 35, 35])
})

test('equal orders keep the order of arrival', () => {
  const { order, make, table } = fixture()
  const first = make(7)
  const second = make(7)
  order.insert([first, second])
  const third = make(7)
  order.insert([third])
  expect(table.getLevel(first)).toBeLessThan(table.getLevel(second))
  expect(table.getLevel(second)).toBeLessThan(table.getLevel(third))
})

test('used up gaps are dealt anew', () => {
  const { order, make, stack } = fixture()
  order.insert([make(0), make(1)])
  let renumbered = false
  // Each new order falls just above 0, into an ever smaller gap. Starting from levels 7 and 15,
  // 1/2 gets 11, 1/3 gets 9 and 1/4 gets 8; for 1/5 no level is left. Insert stands before the
  // "or" so that it runs in each round.
  for (let i = 2; i < 40; i++) renumbered = order.insert([make(1 / i)]) || renumbered
  expect(renumbered).toBe(true)
  const levels = stack()
  expect(levels.map((s) => s.at)).toEqual(levels.map((s) => s.at).sort((a, b) => a - b))
  expect(new Set(levels.map((s) => s.level)).size).toBe(levels.length)
})

test('removed geometries leave room and are not touched again', () => {
  const { order, make, stack, forget } = fixture()
  const all = [make(1), make(2), make(2), make(3)]
  order.insert(all)
  forget(all[2])
  order.insert([make(2.5)])
  expect(stack().map((s) => s.at)).toEqual([1, 2, 2.5, 3])
  expect(order.highest).toBe(3)
})

test('what comes back a part at a time finds its room', () => {
  const { order, make, stack, forget } = fixture()
  const all = Array.from({ length: 300 }, (_, i) => make(i, 1 + (i % 3)))
  order.insert(all)
  all.slice(50, 200).forEach(forget)
  // Geometries 50 to 199 come back in batches of 40, 1, 79 and 30. None may force new levels for
  // all, so each batch has to leave room for the next.
  const parts = [50, 90, 91, 170, 200]
  for (const [i, from] of parts.slice(0, -1).entries())
    expect(
      order.insert(Array.from({ length: parts[i + 1] - from }, (_, n) => make(from + n, 1 + ((from + n) % 3)))),
    ).toBe(false)
  const orders = stack().map((s) => s.at)
  expect(orders).toEqual(orders.toSorted((a, b) => a - b))
})

test('more pieces than levels still rise, as far as levels go', () => {
  const { order, make, table } = fixture()
  const bulky = Array.from({ length: 5 }, (_, i) => {
    const first = make(i, 2)
    // Five geometries, each a quarter of LEVELS high, need 1.25 times what there is. The bases are
    // squeezed by 0.8 and end up about a fifth of LEVELS apart.
    table.setLevel(first + 1, LEVELS / 4 - 1)
    return first
  })
  order.insert(bulky)
  const bases = bulky.map((first) => table.getLevel(first))
  expect(bases).toEqual([...bases].sort((a, b) => a - b))
  expect(new Set(bases).size).toBe(5)
})
