/*
 * Checks the rules behind the bars without drawing them: how many sheet tabs fit, which footer
 * items a device gets, how the logo's address is stored, and when a menu tool is offered. Devices
 * come from a user agent and a storage in memory, or from plain objects.
 */
import { expect, test } from 'vitest'
import { readDevice } from '#common/page/device.ts'
import { memoryTextStorage } from '#common/page/storage.ts'
import { PageState } from '../kit/state/pageState.ts'
import { isOffered } from './drawingMenu.ts'
import { handleUIConfig } from './footerBar.ts'
import { updateVisibleLayoutIndex } from './sheets.ts'
import { setSystemInfo } from './systemInfo.ts'

// Seven tabs take 490 pixels, and an eighth would need 560. At 4000 there is room for more than
// the ten that exist; at 250 at most 65 pixels are left, less than one tab needs.
test.each([
  // Half of the window without its margins, less 60 pixels; each name takes 40 and 30 around it.
  { width: 1280, visible: 7 },
  { width: 4000, visible: 10 },
  { width: 250, visible: 0 },
])('in a window of $width pixels $visible tabs of sheets are seen', ({ width, visible }) => {
  // The last argument replaces the measuring of text, so every name is 40 wide.
  expect(updateVisibleLayoutIndex(Array(10).fill('Sheet'), width, () => 40)).toBe(visible)
})

test('tablets and telephones have forms of their own, unless the user wants the other one', () => {
  const pad = 'Mozilla/5.0 (iPad; CPU OS 17_0 like Mac OS X) AppleWebKit/605.1.15'
  const storage = memoryTextStorage()
  const ofPad = handleUIConfig(undefined, readDevice(pad, storage))
  expect(ofPad).toEqual(['fullScreen', 'CanvasSize', 'objectSnapSelector'])
  // The stored choice outweighs the user agent, which stays that of a tablet.
  storage.setItem('pad-end', 'pc')
  const desktop = handleUIConfig(undefined, readDevice(pad, storage))
  expect(desktop).toContain('DraftingSwitches')
  const phone = { isPad: false, isPhone: true }
  // A telephone without a setting gets the same as a desktop whose footer tools are switched off.
  expect(handleUIConfig(undefined, phone)).toEqual(handleUIConfig(false, { isPad: false, isPhone: false }))
  expect(handleUIConfig(true, phone)).toEqual(desktop)
})

test('a logo of the server is fetched from there, however often its address is stored', () => {
  const state = new PageState()
  const storage = memoryTextStorage()
  const logo = () => state.get('systemInfo')?.logo
  setSystemInfo({}, state, storage, undefined)
  expect(logo()).toBe('default')
  setSystemInfo({ logo: 'a/b.png' }, state, storage, undefined)
  const address = logo()
  expect(address).toMatch(/^\/api\/.*path=a%2Fb\.png$/)
  // Feeds the stored info back in, as a later visit would. The address in it must not be wrapped a
  // second time.
  setSystemInfo(JSON.parse(storage.getItem('system-setting-info') ?? ''), state, storage, undefined)
  expect(logo()).toBe(address)
})

test.each([
  { parts: {}, offered: true },
  { parts: { download: false }, offered: false },
  { parts: { drawingHelper: { helperItemConfig: { saveof: false } } }, offered: false },
  { parts: {}, modules: ['electrical'], offered: false },
  { parts: {}, modules: ['architecture'], offered: true },
])('a tool of the menu may be hidden by the page around it and by the project: $parts $modules', (one) => {
  // The item names two parts, and one of them set to false is enough to hide it, also when that
  // stands in the nested helperItemConfig.
  const item = { type: 'BUTTON', part: ['download', 'saveof'], notIn: 'electrical' } as const
  expect(isOffered(item, { loadingView: true, ...one.parts }, one.modules)).toBe(one.offered)
})
