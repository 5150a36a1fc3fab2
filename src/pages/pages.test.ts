/*
 * Tests the reading of page properties from an address, the guard on leaving a page and the single
 * use of early answers. A bare EventTarget stands for the window and a mocked function for the
 * network, so neither a real page nor a server is needed.
 */
import { expect, test, vi } from 'vitest'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { withEarlyAnswers } from './editor/earlyRequests.ts'
import { readPageProps } from './pageTable.ts'
import { guardUnload } from './editor/unload.ts'

test.each([
  { of: 'declared texts and numbers', text: '{"name":"plan","zoom":2}', expected: { name: 'plan', zoom: 2 } },
  { of: 'nothing that would run as script', text: '{"dangerouslySetInnerHTML":{"__html":"<script>"}}', expected: {} },
  { of: 'no record under a declared name', text: '{"name":{"x":1}}', expected: {} },
  { of: 'nothing inherited', text: '{"__proto__":{"name":"x"}}', expected: {} },
  { of: 'nothing from what is no JSON', text: '{', expected: {} },
  { of: 'nothing from an empty address', text: null, expected: {} },
])('a page gets $of', ({ text, expected }) => {
  expect(readPageProps(text, ['name', 'zoom'])).toEqual(expected)
})

test('the page asks to stay while changes are on their way, and closes its editor only when it goes for good', () => {
  const page = new EventTarget() as Window
  const queue = { isEmpty: false }
  const destroy = vi.fn()
  guardUnload({ drawing: { transactionQueue: queue }, destroy } as unknown as VelmoraApp, page)
  const fire = (type: string, more = {}) => {
    // The event has to be cancelable, or defaultPrevented would stay false whatever a handler
    // does. The Event constructor ignores persisted, so it is assigned afterwards.
    const event = Object.assign(new Event(type, { cancelable: true }), more)
    page.dispatchEvent(event)
    return event.defaultPrevented
  }
  expect(fire('beforeunload')).toBe(true)
  queue.isEmpty = true
  expect(fire('beforeunload')).toBe(false)
  // A persisted page may come back from the browser's cache, so its editor has to survive.
  fire('pagehide', { persisted: true })
  expect(destroy).not.toHaveBeenCalled()
  fire('pagehide', { persisted: false })
  expect(destroy).toHaveBeenCalledTimes(1)
})

test('an answer that the page asked for early is used once, and asked for again when it failed', async () => {
  const send = vi.fn(async () => new Response('late'))
  const broken = Promise.reject(new Error('no network'))
  const ask = withEarlyAnswers(
    send,
    new Map([
      ['/a', Promise.resolve(new Response('early'))],
      ['/b', broken],
    ]),
  )
  const texts = []
  // The requests run in turn: the first '/a' takes the early answer, the second finds it used and
  // gets 'late', and '/b' gets 'late' after its rejection.
  for (const address of ['/a', '/a', '/b']) texts.push(await (await ask(address, { method: 'GET' })).text())
  expect(texts).toEqual(['early', 'late', 'late'])
})
