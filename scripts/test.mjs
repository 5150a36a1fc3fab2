// `npm test`: types, linter, unit tests and browser tests, from a fresh clone as well.
import { browserForTests, installPackages, run, tool } from './prepare.mjs'

installPackages()
const CHROMIUM = browserForTests()
const steps = [
  ['Types', 'tsc', ['--noEmit']],
  ['Linter', 'biome', ['check']],
  ['Tests', 'vitest', ['run', ...process.argv.slice(2)]],
]
for (const [name, program, args] of steps) {
  console.log(`\n${name}`)
  if (run(tool(program), args, { env: { ...process.env, CHROMIUM } }) !== 0) process.exit(1)
}
