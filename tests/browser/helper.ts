import { inject } from 'vitest'
import { keptWindows } from '#testing/browserWindows.ts'
import * as program from '#testing/program.ts'

export { EditorWindow, findChromium, flags, type OpenOptions, type Program, type Rgb } from '#testing/program.ts'

/** With the pages that were built for the tests, in a window that an earlier test may have had. */
export const startProgram = (options: program.ProgramOptions = {}): Promise<program.Program> =>
  program.startProgram({ pagesDir: inject('pagesDir'), kept: options.flags ? undefined : keptWindows, ...options })
