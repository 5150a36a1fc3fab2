// `npm test`: types, linter, unit tests and browser tests, from a fresh clone as well.
import { join } from 'node:path'
import { browserForTests, findOtherBrowsers, installPackages, root, run, tool } from './prepare.mjs'

installPackages()
process.env.CHROMIUM = browserForTests()
const missing = findOtherBrowsers()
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
const args = process.argv.slice(2)
if (!(await runTests(args))) process.exit(1)
if (missing.length) console.log(`\nNot tried in all browsers: these Debian packages are missing: ${missing.join(', ')}`)
// Whoever names tests wants these alone.
if (args.length) process.exit(0)
console.log('\nBenchmark: whether each row can still be measured')
const bench = [join(root, 'scripts/program.mjs'), 'bench/main.ts', '--quick']
process.exit(run(process.execPath, bench, { shell: false }))
