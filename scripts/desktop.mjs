// `npm run desktop`: shows the program in a window of its own. It needs an installed Chromium.
import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { buildProgram, findBrowser, installPackages, root, run, startServer, tool } from './prepare.mjs'

const { ProgramFiles = '', LOCALAPPDATA = '' } = process.env
/** Where browsers are that stand in no search path. */
const usualPlaces = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  join(ProgramFiles, 'Google/Chrome/Application/chrome.exe'),
  join(LOCALAPPDATA, 'Chromium/Application/chrome.exe'),
]

installPackages()
buildProgram()
if (run(tool('vite'), ['build', '--logLevel', 'warn', '--ssr', 'src/shell/main.ts', '--outDir', 'dist/shell']) !== 0)
  process.exit(1)

const env = { ...process.env }
const CHROMIUM = findBrowser() ?? usualPlaces.find(existsSync)
if (CHROMIUM) env.CHROMIUM = CHROMIUM

/** Without another server, and with none running here, the program brings its own for as long as it is open. */
let server
const isAnswering = () =>
  fetch(`http://127.0.0.1:${env.PORT || 5180}/login`, { method: 'HEAD' }).then(
    () => true,
    () => false,
  )
if (!env.OFFICIAL_HOST && !(await isAnswering())) {
  env.OWNER_TICKET = randomBytes(24).toString('base64url')
  server = startServer(env.OWNER_TICKET, ['ignore', 'pipe', 'inherit'])
  const [line] = await Promise.race([once(server.stdout, 'data'), once(server, 'exit')])
  // With a certificate it answers by no other name.
  const secure = /https:\/\/(\S+)/.exec(String(line))?.[1]
  if (secure) env.OFFICIAL_HOST = secure
}

const program = spawn(process.execPath, [join(root, 'dist/shell/main.js')], { env, stdio: 'inherit' })
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => program.kill(signal))
program.on('exit', (code) => {
  server?.kill()
  process.exit(code ?? 0)
})
