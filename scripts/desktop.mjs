// `npm run desktop`: shows the program in a window of its own. It needs an installed Chromium.
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { buildProgram, findBrowser, installPackages, root, run, tool } from './prepare.mjs'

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
const CHROMIUM = findBrowser() ?? usualPlaces.find(existsSync)
const env = CHROMIUM ? { ...process.env, CHROMIUM } : process.env
process.exit(run(process.execPath, [join(root, 'dist/shell/main.js')], { env, shell: false }))
