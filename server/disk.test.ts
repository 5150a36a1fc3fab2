/*
 * Runs Disk against a counter of what is stored and syncs that the test ends by hand, so that it
 * decides what each sync covers and which one fails.
 */
import { expect, test } from 'vitest'
import { Disk } from './disk.ts'

test('whoever has stored something waits until just that is on the disk, and shares the wait', async () => {
  let stored = 0
  let safe = 0
  const ends: ((error?: Error) => void)[] = []
  const disk = new Disk(
    () => stored,
    () => {
      // A sync vouches for what was stored before it began, so the count is taken now and not when
      // it ends.
      const before = stored
      return new Promise((resolve, reject) =>
        ends.push((error) => {
          if (!error) safe = before
          if (error) reject(error)
          else resolve()
        }),
      )
    },
  )
  const store = async () => {
    const own = ++stored
    await disk.settled()
    expect(safe).toBeGreaterThanOrEqual(own)
  }
  const soon = () => new Promise(setImmediate)

  const first = store()
  await soon()
  const others = [store(), store()]
  ends.shift()?.()
  await first
  await soon()
  // Stores 2 and 3 share this one sync, which had to wait for the end of the first.
  expect(ends).toHaveLength(1)
  ends.shift()?.(new Error('broken'))
  await expect(Promise.all(others)).rejects.toThrow('broken')

  const last = store()
  await soon()
  ends.shift()?.()
  await last
  // The last sync reached 4 and 4 are stored, so this returns without another one.
  await disk.settled()
  expect(ends).toHaveLength(0)
})
