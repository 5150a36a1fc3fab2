/*
 * Checks how command names are registered, changed by the user, saved, searched and chosen. Each
 * test begins with an empty memory storage and three commands. Calling restart() within a test
 * builds new settings over the same storage, so saved patches survive while the list is registered
 * afresh. The helpers read the current keys, so what they return after a restart belongs to the
 * new list.
 */
import { beforeEach, expect, test } from 'vitest'
import { memoryTextStorage, type TextStorage } from '#common/page/storage.ts'
import { type HotKeyEntry, HotKeySetting } from './hotKeySetting.ts'
import { isBegunBy, isNamedBy, search, updateHotKeyList } from './hotKeySearch.ts'

let storage: TextStorage
let keys: HotKeySetting

/**
 * The fields in more come last and can replace the defaults. A commandName that isn't empty makes
 * removeRegisteredCommands drop the entry.
 */
const add = (defaultKeyFullName: string, defaultKey: string | string[], more = {}) =>
  keys.register({ defaultKey, defaultKeyFullName, displayName: defaultKeyFullName, commandName: 'x', ...more })
const names = (list: readonly { defaultKeyFullName: string }[]) => list.map((entry) => entry.defaultKeyFullName)
const entry = (name: string) => keys.list.find((one) => one.defaultKeyFullName === name)

/** As after a restart of the page. */
function restart(): void {
  // The constructor reads the saved patches, so they are there before the commands below register
  // and take them over.
  keys = new HotKeySetting(storage)
  add('LINE', 'l')
  add('LIST', 'li')
  add('POLYLINE', ['pl', 'pol'])
}

beforeEach(() => {
  storage = memoryTextStorage()
  restart()
})

test('an entry takes the place of the one with its full name; a full name with blanks is none', () => {
  // The name is raised to LINE and replaces the entry at its old index, so the order below stays
  // the same.
  add('line', 'ln')
  add('has blanks', 'hb')
  add('', 'e')
  expect(names(keys.list)).toEqual(['LINE', 'LIST', 'POLYLINE'])
  expect(entry('LINE')?.defaultKey).toEqual(['LN'])
})

test('what the user changes outlives a restart, also a code that is switched off', () => {
  // Of the three codes for LINE only Z is left, as the others aren't made of letters and digits
  // alone. An empty list for POLYLINE leaves it no code, yet still counts as a change.
  keys.applyPatches([
    { defaultKeyFullName: 'LINE', updatedKey: ['z', 'z-1', ''] },
    { defaultKeyFullName: 'LIST', disabled: true },
    { defaultKeyFullName: 'POLYLINE', updatedKey: [] },
  ])
  restart()
  expect([keys.find('z'), keys.find('l'), keys.find('li'), keys.find('pl')]).toEqual([entry('LINE'), ...Array(3)])
  expect(search(keys.list, 'li')).toEqual([entry('LINE'), entry('POLYLINE')])
  // With neither codes nor a disabled flag, LIST no longer differs from its defaults and drops out
  // of the saved patches.
  keys.applyPatches([{ defaultKeyFullName: 'LIST', disabled: false }])
  expect(names(keys.patches)).toEqual(['LINE', 'POLYLINE'])
})

test('saving keeps the changes of commands that are not there at the moment', () => {
  add('PIPE', 'pi')
  keys.applyPatches([{ defaultKeyFullName: 'PIPE', updatedKey: ['Q'] }])
  restart()
  // PIPE isn't registered after the restart, so its patch is carried over from the earlier ones
  // and put behind the changed entries.
  keys.applyPatches([{ defaultKeyFullName: 'LINE', updatedKey: ['W'] }])
  expect(names(keys.patches)).toEqual(['LINE', 'PIPE'])
})

test.each([
  { of: 'the same code twice', codes: ['Q', 'Q'], expected: 'LINE' },
  { of: 'the default code of another', codes: ['LI'], expected: 'LIST' },
  { of: 'the full name of another', codes: ['LIST'], expected: 'LIST' },
  { of: 'the full name of one with a change', codes: ['POLYLINE'], expected: undefined },
  { of: 'the new code of another', codes: ['PP'], expected: 'POLYLINE' },
  { of: 'the code that another gives up', codes: ['PL'], expected: undefined },
  { of: 'no codes', codes: [], expected: undefined },
])('in the way of a new code: $of', ({ codes, expected }) => {
  // Neither patch is applied yet. POLYLINE is judged by PP alone, which frees PL and its full
  // name, while LIST has no patch and still holds LI and LIST.
  const patches = [
    { defaultKeyFullName: 'LINE', updatedKey: codes },
    { defaultKeyFullName: 'POLYLINE', updatedKey: ['PP'] },
  ]
  expect(keys.hotKeyIsRegistered('LINE', patches)?.defaultKeyFullName).toBe(expected)
})

test('suggestions go from the exact code to a part of the name; of equal codes the one used last comes first', () => {
  expect(names(search(keys.list, 'l'))).toEqual(['LINE', 'LIST'])
  expect(names(search(keys.list, 'line'))).toEqual(['LINE', 'POLYLINE'])
  add('LIGHT', ['lg', 'li'])
  const offered = () => names(updateHotKeyList(keys, search(keys.list, 'li'), 'li'))
  expect(offered()).toEqual(['LIST', 'LIGHT', 'LINE', 'POLYLINE'])
  // PL leads to POLYLINE, which is left out because LI isn't one of its codes. LG leads to LIGHT,
  // which has LI too and so moves ahead of LIST.
  keys.historyCmdKeys = ['PL', 'LG']
  expect(offered()).toEqual(['LIGHT', 'LIST', 'LINE', 'POLYLINE'])
})

test('of names that begin alike the shortest comes first, whichever was there before', () => {
  keys.list.length = 0
  for (const [code, displayName] of [
    ['DLI', 'Linear dimension'],
    ['L', 'Line'],
  ])
    add(code, code, { displayName })
  // Both display names begin with LIN and rank alike, so length decides: 4 for LINE against 16 for
  // LINEAR DIMENSION.
  expect(names(search(keys.list, 'lin'))).toEqual(['L', 'DLI'])
})

test('a text that merely stands inside a name is offered, but means nothing', () => {
  // The search for LIN also offers POLYLINE, where it stands in the middle; isBegunBy drops such
  // matches.
  const begun = (text: string) => names(search(keys.list, text).filter((one) => isBegunBy(one, text)))
  expect([begun('poly'), begun('LIN'), begun('yline')]).toEqual([['POLYLINE'], ['LINE'], []])
  add('DWS', 'DWS', { displayName: 'Doors and windows' })
  expect([begun('window'), begun('indows')]).toEqual([['DWS'], []])
  const line = entry('LINE') as HotKeyEntry
  expect(['l', 'line', 'lin'].map((text) => isNamedBy(line, text))).toEqual([true, true, false])
})

test('Enter starts what was chosen for the text, and nothing else once the text has changed', () => {
  // LI is the code of LIST, so only the choice can lead to POLYLINE here.
  keys.choose('li', entry('POLYLINE'))
  expect([keys.find('LI'), keys.find('l')]).toEqual([entry('POLYLINE'), entry('LINE')])
})

test('a short name that the mode refuses is known as such until another command has it', () => {
  keys.refuse(['q', 'E'])
  expect(['Q', 'e', 'qu'].map((text) => keys.isRefused(text))).toEqual([true, true, false])
  add('EXTENTS', 'E')
  expect(keys.isRefused('e')).toBe(false)
  // Clears the refused codes along with the commands, so Q is no longer refused although no
  // command has taken it.
  keys.removeRegisteredCommands()
  expect(keys.isRefused('q')).toBe(false)
})
