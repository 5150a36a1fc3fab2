import { fileURLToPath } from 'node:url'
import { initEnv } from './config.ts'
import { DesktopProgram } from './program.ts'

try {
  await DesktopProgram.run(initEnv(fileURLToPath(import.meta.url)))
} catch (error) {
  const { code, message } = error as NodeJS.ErrnoException
  console.error(code === 'ENOENT' ? 'Chromium is missing; CHROMIUM names its place' : message)
  process.exitCode = 1
}
// Whatever is still on its way has nobody left to tell.
process.exit()
