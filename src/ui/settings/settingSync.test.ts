/*
 * Tests how `SettingSync` shares settings between browsers, and the two helpers that read records
 * and trim the log. `account` plays the server: the browsers it opens share one map of records,
 * while each has its own settings and, unless one is passed on, its own storage. Fake timers keep
 * the delayed sending from starting by itself, so the tests call `send`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { UserSetting } from '#common/protocol/settings.ts'
import { memoryTextStorage } from '#common/page/storage.ts'
import { cleanupOldLogs, type Settings, SettingSync, settingsIn } from './settingSync.ts'

/** One account on the server, opened in several browsers. */
function account() {
  const records = new Map<string, UserSetting>()
  const state = { online: true }
  const answer = <T>(value: T) => (state.online ? Promise.resolve(value) : Promise.reject(new Error('offline')))
  const open = (settings: Settings, storage = memoryTextStorage(), userId = 'ann') => {
    const sync = new SettingSync(
      {
        userId,
        module: '2',
        // A copy, because `sendNow` holds what it read across an await while `Object.assign` may
        // change the original.
        read: () => structuredClone(settings),
        // Notes the change as a real editor would; the sync has to ignore it while it is taking,
        // or fetched values would count as unsent.
        take(news) {
          Object.assign(settings, news)
          sync.note()
        },
        fetch: () => answer({ userSetting: [...records.values()] }),
        send(type, settingInfo) {
          if (state.online) records.set(type, { id: `id ${type}`, type, settingInfo })
          return answer(undefined)
        },
      },
      storage,
    )
    const change = (news: Settings) => {
      Object.assign(settings, news)
      sync.note()
    }
    return { sync, settings, storage, change }
  }
  return { open, state, records }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('what is changed in one browser is there in the next, and other kinds keep what they have', async () => {
  const { open } = account()
  const first = open({ snap: 1, keys: 'A' })
  const second = open({ snap: 1, keys: 'A' })
  await Promise.all([first.sync.start(), second.sync.start()])
  first.change({ snap: 2 })
  await first.sync.send()
  // This browser still has snap 1. Only `keys` is unsent, so the 2 on the server has to survive
  // the sending.
  second.change({ keys: 'B' })
  await second.sync.send()
  const third = open({ snap: 9, keys: 'Z' })
  await third.sync.start()
  expect(third.settings).toEqual({ snap: 2, keys: 'B' })
})

test('what could not be sent goes before the server at the next start, but not for another account', async () => {
  const { open, state, records } = account()
  const first = open({ snap: 1, keys: 'A' })
  first.change({ snap: 0, keys: 'B' })
  await first.sync.send()
  state.online = false
  first.change({ snap: 5 })
  // The request fails, and the last log entry for snap now carries an error.
  await first.sync.send()
  state.online = true

  // The unsent entry in this storage belongs to ann, so bob takes the server's 0.
  const other = open({ snap: 5, keys: 'B' }, first.storage, 'bob')
  await other.sync.start()
  expect(other.settings.snap).toBe(0)

  const next = open({ snap: 5, keys: 'old' }, first.storage)
  await next.sync.start()
  // `start` has begun a sending without waiting for it; this one is queued behind it.
  await next.sync.send()
  expect(next.settings).toEqual({ snap: 5, keys: 'B' })
  expect(JSON.parse(records.get('2')?.settingInfo ?? '')).toEqual({ snap: 5, keys: 'B' })
  // A page that was closed at once has it in the log as well.
  next.change({ snap: 6 })
  const last = open({ snap: 6, keys: 'B' }, first.storage)
  await last.sync.start()
  expect(last.settings.snap).toBe(6)
})

test('the record of the discipline counts alone; a broken one is passed over', () => {
  const record = (type: string, settingInfo: string) => ({ id: type, type, settingInfo })
  // The last three can't be parsed or hold null, so only snap is left.
  const ofKind = [record('snap', '{"a":1}'), record('broken', '{'), record('empty', ''), record('none', 'null')]
  expect(settingsIn([...ofKind, record('2', '{"grid":1}')], '2')).toEqual({ grid: 1 })
  // With its own record broken, the discipline falls back to the records by kind.
  expect(settingsIn([...ofKind, record('2', '{')], '2')).toEqual({ snap: { a: 1 } })
})

test('the log keeps the last hundred changes of thirty days', () => {
  const day = 24 * 60 * 60 * 1000
  const entry = (age: number, type: string) => {
    const timestamp = new Date(100 * day - age).toISOString()
    return { type, changes: 0, timestamp, error: null }
  }
  const old = [entry(31 * day, 'old'), entry(30 * day, 'edge')]
  // An entry of exactly thirty days is not yet too old.
  cleanupOldLogs(old, 100 * day)
  expect(old.map(({ type }) => type)).toEqual(['edge'])
  // The ages run from 101 ms down to 1 ms, so '0' is the oldest and the one to go.
  const many = Array.from({ length: 101 }, (_, i) => entry(101 - i, String(i)))
  cleanupOldLogs(many, 100 * day)
  expect([many.length, many[0].type]).toEqual([100, '1'])
})
