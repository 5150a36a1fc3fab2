// Runs before every browser test file.
import { afterAll, afterEach, beforeEach } from 'vitest'
import { keptWindows } from './browserWindows.ts'

/** Windows that a file has opened for all of its tests. */
let ofFile: ReturnType<typeof keptWindows.pagesInUse>

beforeEach(() => {
  ofFile = keptWindows.pagesInUse()
})
afterEach(() => keptWindows.release(keptWindows.pagesInUse().filter((page) => !ofFile.includes(page))))
afterAll(() => keptWindows.closeOthers())
