/*
 * Checks that kept prefers a fresh answer, falls back on the stored one when the connection fails
 * or the answer is slow, and passes the error on when nothing is stored. The steps build on each
 * other, since later calls read what earlier ones stored.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TransportError } from '#database/api/errors.ts'
import { kept } from './kept.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const request = { method: 'GET', url: 'folders' }

test('what was seen before is shown when the server is slow or away, and what comes late is there next time', async () => {
  const offline = () => Promise.reject(new TransportError('Network Error', 'ERR_NETWORK', request))
  await expect(kept('doors', offline)).rejects.toThrow('Network Error')
  expect(await kept('doors', async () => ['swing'])).toEqual(['swing'])
  expect(await kept('doors', offline)).toEqual(['swing'])

  const slow = () => new Promise<string[]>((resolve) => setTimeout(resolve, 20_000, ['swing', 'sliding']))
  const shown = kept('doors', slow)
  // 3000 is past the patience of 2000 but well short of the 20,000 that the answer takes.
  await vi.advanceTimersByTimeAsync(3000)
  expect(await shown).toEqual(['swing'])
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await kept('doors', offline)).toEqual(['swing', 'sliding'])

  // Nothing is stored under this name, so the timer settles nothing and the slow answer is waited
  // for.
  const first = kept('windows', slow)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await first).toEqual(['swing', 'sliding'])
})
