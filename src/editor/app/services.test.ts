/*
 * Tests the page address for a drawing mode, the recent commands of the context menu, the polling
 * after an import and the watch over a silent session. The recent commands run on a memory store
 * that is new in each test. The last two run on fake timers, so minutes of waiting pass at once
 * and times can be compared exactly.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { memoryStore } from '#common/page/storage.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { ContexHandleType, type ContextMenuEntry } from '../contextMenu/entries.ts'
import { RecentCommands } from '../contextMenu/recentCommands.ts'
import { importDrawing } from './drawingServices.ts'
import { addressForMode } from './pageAddress.ts'
import { validToken } from './sessionWatch.ts'

// Compared as whole strings, so the order counts: the drawing's keys are deleted and appended
// again, which puts x=1 first. The old drawingId comes back as drawing, and a type=read left over
// from before goes when the mode is edit or no drawing is named.
test.each([
  { of: 'reading', mode: DrawingMode.read, from: '?drawing=3%3Aa&x=1', to: '?x=1&drawing=3%3Aa&type=read' },
  { of: 'editing', mode: DrawingMode.edit, from: '?drawingId=3%3Aa&type=read&x=1', to: '?x=1&drawing=3%3Aa' },
  { of: 'a locked address', mode: DrawingMode.read, from: '?drawing=3%3Aa', to: '?drawing=3%3Aa', isLocked: true },
  { of: 'a page without a drawing', mode: DrawingMode.read, from: '?type=read&x=1', to: '?x=1' },
])('the page address for $of', ({ mode, from, to, isLocked }) => {
  expect(addressForMode(`http://host/editor.html${from}`, mode, isLocked)).toBe(`http://host/editor.html${to}`)
})

describe('recent commands', () => {
  const entry = (cmd: string, belongPlugin?: string): ContextMenuEntry => ({
    handleType: ContexHandleType.CMD,
    action: { cmd },
    intlId: cmd,
    belongPlugin,
  })
  const names = (entries: readonly ContextMenuEntry[] = []) => entries.map(({ action }) => action?.cmd)

  // Of the eleven commands c0 to c10 the oldest, c0, falls out. Recording c5 again moves it to the
  // end, as the list runs from oldest to newest.
  test('each discipline keeps its ten newest, each command once', async () => {
    const recent = new RecentCommands(memoryStore())
    // Only the last call is awaited, so records made back to back must not overwrite each other.
    void recent.recordRecentlyCmd(entry('other', 'wsd'))
    for (let i = 0; i < 11; i++) void recent.recordRecentlyCmd(entry(`c${i}`, 'arch'))
    await recent.recordRecentlyCmd(entry('c5', 'arch'))
    expect(names(await recent.getRecentlyCmds('arch'))).toEqual([
      'c1',
      'c2',
      'c3',
      'c4',
      'c6',
      'c7',
      'c8',
      'c9',
      'c10',
      'c5',
    ])
    // The eleven commands of the other discipline don't push this one out.
    expect(names(await recent.getRecentlyCmds('wsd'))).toEqual(['other'])
  })

  test('a menu shows them first, newest on top, then the defaults that they left', async () => {
    const recent = new RecentCommands(memoryStore())
    // Two forms of one command; only the first gives way.
    const group = { handleType: ContexHandleType.RECENTLY, intlId: '', children: [entry('A'), entry('B'), entry('B')] }
    // With nothing recorded the defaults come back as they were.
    expect(await recent.getBlankContextMenuData([group])).toEqual([group])
    await recent.recordRecentlyCmd(entry('B'))
    await recent.recordRecentlyCmd(entry('y'))
    const [filled] = await recent.getBlankContextMenuData([group])
    // Two recent commands and three defaults make four entries, not five, because one default B
    // gives way to the recorded one.
    expect(names(filled.children)).toEqual(['y', 'B', 'B', 'A'])
    // The defaults are shared by all menus, so filling one must not change the group passed in.
    expect(names(group.children)).toEqual(['A', 'B', 'B'])
  })
})

describe('waiting for the server', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  test.each([
    { statuses: ['importing', 'importing', 'loaded'], result: 'new' },
    { statuses: ['importing', 'import_failed'], result: false },
    { statuses: ['unloaded'], result: false },
  ])('an import that goes $statuses ends with $result', async ({ statuses, result }) => {
    const start = Date.now()
    const asked: number[] = []
    // Notes the time of each question and answers with the next status. Every answer carries a
    // target, so a failed import has to end with false in spite of it.
    const getImportDrawingStatus = async () => {
      asked.push(Date.now() - start)
      return { status: statuses[asked.length - 1], target: 'new' }
    }
    const api = { importDrawing: async () => ({ target: 'upload' }), getImportDrawingStatus }
    // Not awaited yet: the fake clock stands still until it is advanced below, and the 2000 ms
    // between questions would never pass.
    const done = importDrawing(api as never, new Blob(), {}, 'me', 2000)
    await vi.advanceTimersByTimeAsync(10_000)
    expect(await done).toBe(result)
    // Three statuses mean questions at 0, 2000 and 4000 ms. The ten seconds leave room for a
    // surplus question to show up here.
    expect(asked).toEqual(statuses.map((_, i) => 2000 * i))
  })

  test.each([
    { of: 'no watch', allowed: [0], silent: 1e9, expired: 0 },
    { of: 'a server that answers', allowed: [60_000], silent: 30_000, expired: 0 },
    { of: 'a silent server', allowed: [60_000], silent: 61_000, expired: 1 },
    { of: 'a watch that is switched off', allowed: [60_000, -1], silent: 1e9, expired: 0 },
  ])('a session counts as lost once at most: $of', ({ allowed, silent, expired }) => {
    const onExpired = vi.fn()
    // Hands out the limits one after another and then repeats the last, so 60000 followed by -1
    // plays a watch that is switched off while it runs.
    const expireTime = () => (allowed.length > 1 ? (allowed.shift() as number) : allowed[0])
    validToken({ expireTime, lastResponse: () => Date.now() - silent, onExpired })
    // The silence stays the same length however far the clock moves. At 61000 ms it is above the
    // limit of 60000 throughout, yet onExpired may be called just once.
    vi.advanceTimersByTime(60_000)
    expect(onExpired).toHaveBeenCalledTimes(expired)
  })
})
