// Bundles a TypeScript program of this project and runs it: `node scripts/program.mjs scripts/soak.ts [arguments]`.
import { basename, join } from 'node:path'
import { browserForTests, installPackages, root, run, tool } from './prepare.mjs'

const [source, ...args] = process.argv.slice(2)
const name = basename(source, '.ts')
const outDir = join('dist', name)
installPackages()
const CHROMIUM = source.startsWith('bench/') ? browserForTests() : undefined
if (run(tool('vite'), ['build', '--logLevel', 'warn', '--ssr', source, '--outDir', outDir]) !== 0) process.exit(1)
const env = CHROMIUM ? { ...process.env, CHROMIUM } : process.env
process.exit(run(process.execPath, [join(root, outDir, `${name}.js`), ...args], { env, shell: false }))
