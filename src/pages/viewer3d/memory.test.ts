/*
 * Three windows on one channel report 100, 20 and NaN bytes; the sum is 120, also after a second
 * count.
 */
import { expect, test } from 'vitest'
import { MemoryOfWindows } from './memory.ts'

test('windows add up what they use, and count anew each time', async () => {
  const windows = [100, 20, Number.NaN].map((bytes) => new MemoryOfWindows(() => bytes))
  const [first] = windows
  for (let i = 0; i < 2; i++) {
    first.count()
    await expect.poll(() => first.total.value).toBe(120)
  }
  for (const window of windows) window.dispose()
})
