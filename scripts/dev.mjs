// `npm run dev`: the drawing server from its last build, the pages straight from their sources.
import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import { buildProgram, installPackages, root, tool } from './prepare.mjs'

installPackages()
buildProgram()
const ticket = randomBytes(24).toString('base64url')
const env = { DATA_DIR: join(root, 'data'), ...process.env, OWNER_TOKEN: ticket }
const programs = [
  spawn(process.execPath, [join(root, 'dist', 'server', 'main.js')], { cwd: root, env, stdio: 'inherit' }),
  spawn(tool('vite'), { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' }),
]
console.log(`Signs you in once: http://localhost:5173/enter?ticket=${ticket}`)
const end = () => {
  for (const program of programs) program.kill()
}
for (const program of programs) program.on('exit', end)
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, end)
