/*
 * Checks the order of tabs on a bare `TabManager`, and the address functions on plain strings.
 * Nothing is shared between tests but the `tab` template, which `createTab` copies under a new
 * number.
 */
import { expect, test } from 'vitest'
import { TabManager } from './tabManager.ts'
import { isWebAddress, setQueryParameters, typeOf } from './tabAddress.ts'

const tab = { type: 'Online', title: 'Tab', showClose: true }
const managerWith = (count: number) => {
  const tabs = new TabManager()
  for (let i = 0; i < count; i++) tabs.createTab(tab)
  return tabs
}

// In the first case 0, 1, 2 and 7 are left of 0 to 7. Closing 3, 4 and 6 leaves tab 5 on top, and
// closing 5 moves to 2, the highest number below it.
test.each([
  { of: 'the nearest one before it', close: [3, 4, 6, 5], current: 5, next: 2 },
  { of: 'none when only later ones are left', close: [0], current: 0, next: -1 },
  { of: 'the same when it was not on top', close: [2], current: 5, next: 5 },
])('after a closed tab comes $of', ({ close, current, next }) => {
  const tabs = managerWith(8)
  tabs.focusTab(current)
  for (const id of close) tabs.closeTab(id)
  expect(tabs.currentTabId).toBe(next)
})

test('numbers of closed tabs are never used again, and a tab that is gone does not come up', () => {
  const tabs = managerWith(2)
  tabs.closeTab(1)
  tabs.closeTab(0)
  expect(tabs.createTab(tab)).toBe(2)
  tabs.focusTab(1)
  expect(tabs.currentTabId).toBe(2)
})

// The first address contains "login", so its `key` stays "old" and only `lang` is added; in the
// second, `key` is replaced.
test.each<{ url: string; params: Record<string, string>; address: string }>([
  {
    url: 'https://a.b/login?key=old',
    params: { key: 'Online', lang: 'en' },
    address: 'https://a.b/login?key=old&lang=en',
  },
  { url: 'https://a.b/2d?key=old&x=1', params: { key: 'editor' }, address: 'https://a.b/2d?key=editor&x=1' },
])('parameters of $url', ({ url, params, address }) => {
  expect(setQueryParameters(url, params)).toBe(address)
})

test.each([
  ['https://a.b/editor.html?key=editor&drawing=3%3Aab', 'editor'],
  ['https://a.b/viewer.html?model=1', 'viewer'],
  ['https://a.b/login', 'Online'],
])('%s is of the kind %s', (url, type) => {
  expect(typeOf(url)).toBe(type)
})

test.each(['javascript:alert(1)', 'file:///etc/passwd', 'blob:http://a/1', 'a.b', undefined])(
  '%s is no page for a tab',
  (url) => {
    expect(isWebAddress(url)).toBe(false)
  },
)
