import { inject } from 'vitest'
import * as program from '#testing/program.ts'

export { EditorWindow, findChromium, flags, type OpenOptions, type Program, type Rgb } from '#testing/program.ts'

/** With the pages that were built for the tests. */
export const startProgram = (options: program.ProgramOptions = {}): Promise<program.Program> =>
  program.startProgram({ pagesDir: inject('pagesDir'), ...options })
