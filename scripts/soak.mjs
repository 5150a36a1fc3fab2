// What takes longer than a test may: each file in `soak/` tries at random until its time is up, and tells what went wrong.
//   npm run soak                                            all of them, one after the other
//   npm run soak -- connections --seconds 120 --seed 7      one, with its options
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { root, run } from './prepare.mjs'

const names = readdirSync(join(root, 'scripts/soak')).map((file) => file.replace(/\.ts$/, ''))
const args = process.argv.slice(2)
const wanted = args[0] && !args[0].startsWith('-') ? [args.shift()] : names
if (!wanted.every((name) => names.includes(name))) {
  console.error(`There is no "${wanted}". Choose from: ${names.join(', ')}`)
  process.exit(2)
}
const failed = wanted.filter((name) => {
  console.log(`\n${name}`)
  return run(process.execPath, [join(root, 'scripts/program.mjs'), `scripts/soak/${name}.ts`, ...args], {
    shell: false,
  })
})
if (failed.length) console.error(`Failed: ${failed.join(', ')}`)
process.exit(failed.length ? 1 : 0)
