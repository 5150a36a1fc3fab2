/*
 * Runs `inSlices` once with pauses and an abort, then once with its defaults.
 */
import { expect, test } from 'vitest'
import { inSlices } from './slices.ts'

test('long work pauses, goes on in order and stops when it is told to', async () => {
  const done: number[] = []
  let pauses = 0
  const stop = new AbortController()
  const pause = async () => {
    if (++pauses === 3) stop.abort()
  }
  const items = Array.from({ length: 10 }, (_, i) => i)
  // Without a budget it pauses before items 0, 2 and 4; the third pause aborts, so 4 is not done.
  const isWhole = await inSlices(items, (i) => done.push(i), { budget: 0, step: 2, pause, signal: stop.signal })
  expect(isWhole).toBe(false)
  expect(done).toEqual([0, 1, 2, 3])
  expect(await inSlices(items, (i) => done.push(i))).toBe(true)
  expect(done).toHaveLength(14)
})
