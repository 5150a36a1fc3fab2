// `npm test`: types, linter, unit tests and browser tests, from a fresh clone as well.
import { browserForTests, installPackages, run, tool } from './prepare.mjs'

installPackages()
process.env.CHROMIUM = browserForTests()
const steps = [
  ['Types', 'tsc', ['--noEmit']],
  ['Linter', 'biome', ['check']],
]
for (const [name, program, args] of steps) {
  console.log(`\n${name}`)
  if (run(tool(program), args) !== 0) process.exit(1)
}
console.log('\nTests')
// Its packages are there only now.
const { runTests } = await import('./runTests.mjs')
process.exit((await runTests(process.argv.slice(2))) ? 0 : 1)
