import { inject } from 'vitest'
import { keptWindows } from '#testing/browserWindows.ts'
import * as program from '#testing/program.ts'

export {
  answerTo,
  EditorWindow,
  findChromium,
  flags,
  type OpenOptions,
  type Program,
  type Rgb,
  THIS_MACHINE,
} from '#testing/program.ts'

/**
 * With the pages that were built for the tests, in a window that an earlier test may have had. They are opened by the name
 * of another machine, unless a test needs what browsers allow only on this one.
 */
export const startProgram = (options: program.ProgramOptions = {}): Promise<program.Program> =>
  program.startProgram({
    pagesDir: inject('pagesDir'),
    kept: options.flags ? undefined : keptWindows,
    host: program.OFFICE,
    ...options,
  })
