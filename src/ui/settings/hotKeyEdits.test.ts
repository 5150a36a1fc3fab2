/*
 * Checks the edits of short names against a real HotKeySetting on in-memory storage: what may be
 * typed, how a batch is applied, how names taken from elsewhere are merged, and how commands are
 * sorted. Edits are plain values, so each test builds them by chaining the helpers and then
 * applies them.
 */
import { expect, test } from 'vitest'
import { HotKeySetting } from '#commands/input/hotKeySetting.ts'
import { memoryTextStorage } from '#common/page/storage.ts'
import { addKey, applyEdits, editedKeys, type Edits, removeKey, setHotKey, sortHotKey } from './hotKeyEdits.ts'
import { takePatches } from './userSettings.ts'

/**
 * Each call gets fresh storage unless one is passed in; passing the same one twice plays the part
 * of a page reload.
 */
function open(storage = memoryTextStorage()) {
  const hotKeys = new HotKeySetting(storage)
  for (const [name, key] of [
    ['Line', 'L'],
    ['Circle', 'C'],
    ['Arc', 'A'],
  ])
    hotKeys.register({ defaultKey: [key], defaultKeyFullName: name, displayName: name, commandName: name })
  return hotKeys
}

test('keys are letters and digits; empty fields are dropped on applying', () => {
  const hotKeys = open()
  const [line] = hotKeys.list
  let edits: Edits = addKey([], line)
  expect(editedKeys(edits, line)).toEqual(['L', ''])
  edits = setHotKey(edits, line, 0, 'f2')
  // toBe compares identity: a refused key returns the very same edits, not an equal copy.
  for (const typed of ['F-2', 'é', ' ']) expect(setHotKey(edits, line, 0, typed)).toBe(edits)
  expect(applyEdits(hotKeys, edits)).toBeUndefined()
  expect(line.updatedKey).toEqual(['F2'])
  applyEdits(hotKeys, removeKey([], line, 0))
  expect(hotKeys.find('F2')).toBeUndefined()
})

test('two names can change places, but none is used twice', () => {
  const hotKeys = open()
  const [line, circle] = hotKeys.list
  const taken = setHotKey([], line, 0, 'C')
  expect(applyEdits(hotKeys, taken)).toMatchObject({ edited: 'LINE', other: { defaultKeyFullName: 'CIRCLE' } })
  expect(hotKeys.find('C')).toBe(circle)
  // Works because both edits are in one batch: C is free once Circle moves to L.
  expect(applyEdits(hotKeys, setHotKey(taken, circle, 0, 'L'))).toBeUndefined()
  expect([hotKeys.find('C'), hotKeys.find('L')]).toEqual([line, circle])
})

test('names from another browser take the place of those here, also of disciplines that come later', () => {
  const storage = memoryTextStorage()
  const hotKeys = open(storage)
  applyEdits(hotKeys, setHotKey([], hotKeys.list[0], 0, 'LL'))
  const wall = { defaultKeyFullName: 'WALL', updatedKey: ['WW'] }
  // The malformed items are skipped without an error. Wall is not registered yet, so its name has
  // to wait in storage until the second open.
  takePatches(hotKeys, [{ defaultKeyFullName: 'ARC', updatedKey: ['AA'] }, wall, null, { updatedKey: 3 }])
  expect(hotKeys.list.map((entry) => entry.updatedKey)).toEqual([undefined, undefined, ['AA']])
  const next = open(storage)
  next.register({ defaultKey: ['W'], defaultKeyFullName: 'Wall', displayName: 'Wall', commandName: 'wall' })
  expect(next.find('WW')?.commandName).toBe('wall')
})

test('the order is that of the left bar, and what starts no command comes last', () => {
  const entry = (commandName: string, key = commandName) => ({ commandName, defaultKey: [key] })
  // X comes first here but last in the result, since it starts no command. line is a tool of two
  // modules and is listed under the first.
  const list = [entry('', 'X'), entry('pan'), entry('copy', 'CPC'), entry('wall'), entry('line'), entry('line', 'LI')]
  const tools = [
    { module: 'general', cmd: 'line' },
    { module: 'arch', cmd: 'wall' },
    { module: 'arch', cmd: 'line' },
  ]
  const shown = sortHotKey(list, tools).map(({ key, entries }) => [key, entries.map((one) => one.defaultKey[0]).join()])
  expect(shown).toEqual([
    ['general', 'line,LI'],
    ['arch', 'wall'],
    ['other', 'pan,X'],
  ])
})
