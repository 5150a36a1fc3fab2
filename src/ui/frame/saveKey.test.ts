/*
 * Sends made-up key presses to followSaveKey and checks two things apart: whether the browser's
 * own action was stopped, and how often a version was kept.
 */
import { expect, test, vi } from 'vitest'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { followSaveKey } from './saveKey.ts'

// A held key and a press while reading keep nothing, yet are still taken from the browser; with
// Shift the press is left to it.
test.each([
  { of: 'Ctrl+S', press: { key: 's' }, saves: 1 },
  { of: 'Ctrl+S on a Russian keyboard', press: { key: 'ы', code: 'KeyS' }, saves: 1 },
  { of: 'a held key', press: { key: 's', repeat: true }, saves: 0 },
  { of: 'Ctrl+S while reading', press: { key: 's' }, mode: DrawingMode.read, saves: 0 },
  { of: 'Ctrl+Shift+S', press: { key: 'S', shiftKey: true }, isOwn: false, saves: 0 },
])('$of keeps $saves versions', ({ press, mode = DrawingMode.edit, isOwn = true, saves }) => {
  const page = new EventTarget()
  const save = vi.fn()
  const app = { editor: { drawingMode: mode }, pluginTriggerActionMap: new Map([['addHistoryVersion', save]]) }
  followSaveKey(app as unknown as VelmoraApp, page as Document)
  // Without cancelable, preventDefault would do nothing and defaultPrevented would stay false.
  const event = new Event('keydown', { cancelable: true })
  page.dispatchEvent(Object.assign(event, { ctrlKey: true, code: '', ...press }))
  expect([event.defaultPrevented, save.mock.calls.length]).toEqual([isOwn, saves])
})
