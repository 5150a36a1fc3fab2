import { afterEach, expect, test, vi } from 'vitest'
import { SourceLoader } from './sourceLoader.ts'

afterEach(() => vi.unstubAllGlobals())

test('a picture on its way is fetched once; one that can’t be had may be asked for again', async () => {
  const fetched: string[] = []
  class FakeImage {
    src = ''
    async decode() {
      fetched.push(this.src)
      if (this.src === 'gone') throw new Error('gone')
    }
  }
  vi.stubGlobal('Image', FakeImage)
  const loader = new SourceLoader()
  const first = loader.loaderSource('plan', 'plan.png')
  // Compares the promises themselves, and does so before awaiting, since a settled fetch leaves
  // the pending map.
  expect(loader.loaderSource('plan', 'plan.png')).toBe(first)
  expect((await first)?.src).toBe('plan.png')
  expect(await loader.loaderSource('other', 'gone')).toBeUndefined()
  expect(await loader.loaderSource('other', 'there')).toBeDefined()
  expect(fetched).toEqual(['plan.png', 'gone', 'there'])
})
