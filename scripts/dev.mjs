// `npm run dev`: the drawing server from its last build, the pages straight from their sources.
import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { buildProgram, installPackages, root, startServer, tellEntrance, tool } from './prepare.mjs'

installPackages()
buildProgram()
const ticket = randomBytes(24).toString('base64url')
const programs = [
  startServer(ticket, 'inherit'),
  spawn(tool('vite'), { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' }),
]
tellEntrance(`http://localhost:5173/enter?ticket=${ticket}`)
const end = () => {
  for (const program of programs) program.kill()
}
for (const program of programs) program.on('exit', end)
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, end)
