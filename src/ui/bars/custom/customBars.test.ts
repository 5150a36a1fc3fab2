/*
 * Tests how arranged bars are stored, read back and sent, where a dragged tool lands, and how
 * checked tools of the strip move. The first test is one long story whose steps share a storage in
 * memory and the same menus, so their order matters. The others work on plain lists.
 */
import { describe, expect, test, vi } from 'vitest'
import { type BarItem, toolItem } from '#common/program/bars.ts'
import { memoryTextStorage } from '#common/page/storage.ts'
import { LeftBarMenus } from '#editor/app/menus.ts'
import { readToolbars, saveCustomLeftBar, syncToolbars, takeToolbars } from './customBars.ts'
import { calcNewOffsetStatus, endDrag } from './dragging.ts'
import { moveBackward, moveForward } from './strip.ts'

const tool = (key: string): BarItem => toolItem({ key, action: { cmd: key.toLowerCase() } })
/**
 * The key "own" appears in no expected text, as a group is stored only by the keys of its tools.
 */
const group = (...keys: string[]): BarItem => ({ type: 'GROUP', key: 'own', children: keys.map(tool) })
/**
 * Keeps the shape: a tool becomes its key and a group a nested array, so A beside a group of B and
 * C gives ["A", ["B", "C"]].
 */
const keysOf = (items: readonly BarItem[] = []): unknown[] =>
  items.map(({ type, key, children }) => (type === 'GROUP' ? keysOf(children) : key))

test('arranged bars are kept though the server refuses them, and read back; damaged ones change nothing', async () => {
  const storage = memoryTextStorage()
  const columns = [{ type: 'LAYOUT' as const, children: [tool('A'), group('B', 'C')] }]
  // The refusal is caught while sending, so saving still resolves, and the mark for unsent bars
  // stays in the storage.
  const updateCustomTool = vi.fn().mockRejectedValue(new Error('refused'))
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  const others = { rightBarDataDraft: [], topBarDataDraft: [tool('C')] }
  await saveCustomLeftBar(columns, others, { updateCustomTool }, storage)
  // From outside in, the left text holds columns, their items and the tools of a group. The header
  // bar has no columns, so its text is one level flatter.
  expect(updateCustomTool).toHaveBeenCalledWith('[["A",["B","C"]]]', '[]', '["C"]')

  const menus = new LeftBarMenus()
  // The left bar is put into the entry with the general key; without one its text would be
  // skipped.
  menus.leftBarConfigGroup.push({ key: 'general' })
  const tools = ['A', 'B', 'C'].map((key) => ({ place: 'home.draw' as const, item: tool(key) }))
  const app = { menus, registries: { tools } } as unknown as Parameters<typeof takeToolbars>[0]
  const [general] = menus.leftBarConfigGroup
  takeToolbars(app, readToolbars(storage))
  expect(general.simples?.map(({ children }) => keysOf(children))).toEqual([['A', ['B', 'C']]])
  // "[]" is a readable text, so the right bar becomes empty instead of staying unset.
  expect([keysOf(menus.rightBarData), keysOf(menus.topBarData)]).toEqual([[], ['C']])
  // What the server hasn't got is sent at the next start; from then on the account's bars are those of every browser.
  const api = { updateCustomTool: vi.fn(), getUserSetting2d: async () => ({ toolbar: { top: '["A"]' } }) }
  // The mark is still set, so this call sends the stored texts and returns before it asks for the
  // account's setting. Success removes the mark.
  await syncToolbars(app, api, storage)
  expect(api.updateCustomTool).toHaveBeenCalledWith(...updateCustomTool.mock.calls[0])
  // Without the mark the account's setting is taken. It has only a header bar, so the left bar
  // stays.
  await syncToolbars(app, api, storage)
  expect(keysOf(menus.topBarData)).toEqual(['A'])
  // One text is broken JSON, one is JSON but no array, and one is absent. Each leaves its bar
  // alone.
  takeToolbars(app, { left: '{"', top: '"A"', right: undefined })
  expect([general.simples?.length, keysOf(menus.topBarData)]).toEqual([1, ['A']])
})

describe('where a dragged tool goes', () => {
  const card = { left: 0, top: 0, right: 100, bottom: 40 }
  // The card is 40 high and its middle half takes drops, which leaves a margin of 10 at each end:
  // 9 is within the first, 31 is 9 from the end, and 20 lies between.
  test.each([
    [50, 9, 'prev'],
    [50, 20, 'mid'],
    [50, 31, 'next'],
    [50, 41, 'outside'],
  ])('at %i, %i: %s', (x, y, area) => {
    expect(calcNewOffsetStatus({ x, y }, card, tool('A'), { centerAreaThreshold: 0.5 })).toBe(area)
  })
  // For these the middle share is 0, so each margin is 20. At 21 only 19 are left to the end,
  // hence "next".
  test('groups and tools from the list never go into another tool', () => {
    for (const dragged of [group('A'), 'A'])
      expect(calcNewOffsetStatus({ x: 50, y: 21 }, card, dragged, { centerAreaThreshold: 0.5 })).toBe('next')
  })

  // Indices are those before the tool is taken out. Down: behind B is 2, which becomes 1 once A is
  // gone. Into another one: C moves from 2 to 1 and becomes a group there.
  test.each([
    { of: 'its own place', from: 1, to: 1, area: 'prev' as const, expected: ['A', 'B', 'C'] },
    { of: 'just behind it', from: 1, to: 1, area: 'next' as const, expected: ['A', 'B', 'C'] },
    { of: 'down', from: 0, to: 1, area: 'next' as const, expected: ['B', 'A', 'C'] },
    { of: 'up', from: 2, to: 0, area: 'prev' as const, expected: ['C', 'A', 'B'] },
    { of: 'into another one', from: 0, to: 2, area: 'mid' as const, expected: ['B', ['C', 'A']] },
  ])('$of', ({ from, to, area, expected }) => {
    const list = ['A', 'B', 'C'].map(tool)
    // The same array is passed as source and target, as in a move within one bar. The reader isn't
    // called, since the data is an item and not a key.
    endDrag({ data: list[from], list, index: from }, { list, index: to, area }, () => undefined)
    expect(keysOf(list)).toEqual(expected)
  })
})

test('checked tools of the strip change places with those before or behind them', () => {
  const ids = ['a', 'b', 'c', 'd']
  // a is already first and stays; c and d both pass b and keep their order.
  expect(moveForward(ids, new Set(['a', 'c', 'd']))).toEqual(['a', 'c', 'd', 'b'])
  // b changes places with c, while d is already last and stays.
  expect(moveBackward(ids, new Set(['b', 'd']))).toEqual(['a', 'c', 'b', 'd'])
})
