// What `npm start` and `npm test` need before anything else runs. Node alone must be able to run this file.
import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { accessSync, constants, existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { packPages } from './pack.mjs'

export const root = join(dirname(fileURLToPath(import.meta.url)), '..')
const at = (...parts) => join(root, ...parts)
const windows = process.platform === 'win32'

export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', shell: windows, ...options })
  if (error) throw error
  return status ?? 1
}

/** A program of an installed package. */
export const tool = (name) => at('node_modules', '.bin', windows ? `${name}.cmd` : name)

const hashOf = (text) => createHash('sha256').update(text).digest('hex')

/** npm notes what it has installed, so packages that somebody has added by hand count too. */
function hasPackages() {
  const noted = at('node_modules', '.package-lock.json')
  if (!existsSync(noted)) return false
  const packagesIn = (file) => JSON.parse(readFileSync(file, 'utf8')).packages
  const installed = packagesIn(noted)
  // Optional ones are for other systems.
  return Object.entries(packagesIn(at('package-lock.json'))).every(
    ([path, { version, optional }]) => path === '' || optional || installed[path]?.version === version,
  )
}

/** Installs the packages when they are missing or not those of the lock file. */
export function installPackages() {
  if (Number(process.versions.node.split('.')[0]) < 20) {
    console.error(`Velmora CAD needs Node.js 20 or newer; this is ${process.version}.`)
    process.exit(1)
  }
  if (hasPackages()) return
  console.log('Installing packages …')
  if (run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']) !== 0) process.exit(1)
}

function newest(path) {
  const entry = statSync(path)
  if (!entry.isDirectory()) return `${path}:${entry.size}:${entry.mtimeMs}\n`
  return readdirSync(path)
    .sort()
    .map((name) => newest(join(path, name)))
    .join('')
}

/** Builds pages and server when a source is newer than the last build. */
export function buildProgram() {
  const sources = [
    'src',
    'server',
    'public',
    'index.html',
    'editor.html',
    'viewer.html',
    'shell.html',
    'vite.config.ts',
    'package-lock.json',
  ]
  const wanted = hashOf(
    sources
      .filter((s) => existsSync(at(s)))
      .map((s) => newest(at(s)))
      .join(''),
  )
  const stamp = at('dist', '.built')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  console.log('Building …')
  if (run(tool('vite'), ['build', '--logLevel', 'warn']) !== 0) process.exit(1)
  packPages(at('dist', 'pages'))
  if (run(tool('vite'), ['build', '--logLevel', 'warn', '--ssr', 'server/main.ts', '--outDir', 'dist/server']) !== 0)
    process.exit(1)
  writeFileSync(stamp, wanted)
}

/** Starts the built drawing server. The ticket signs its owner in once, at `/enter?ticket=`. */
export const startServer = (ticket, stdio = ['inherit', 'pipe', 'inherit']) =>
  spawn(process.execPath, [at('dist', 'server', 'main.js')], {
    cwd: root,
    env: { DATA_DIR: at('data'), ...process.env, OWNER_TOKEN: ticket },
    stdio,
  })

/** The first program on the PATH that may be run. */
function onPath(names) {
  for (const folder of (process.env.PATH ?? '').split(delimiter))
    for (const name of names) {
      const file = join(folder, name)
      try {
        accessSync(file, constants.X_OK)
        return file
      } catch {}
    }
  return undefined
}

export const findBrowser = () =>
  process.env.CHROMIUM ||
  onPath(['chromium', 'chromium-browser', 'google-chrome', 'chrome', 'chromium.exe', 'chrome.exe'])

/** Installs packages where that is allowed. */
function installOnDebian(what, packages) {
  if (process.getuid?.() !== 0 || !onPath(['apt-get'])) return
  console.log(`Installing ${what} …`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  run('apt-get', ['update', '-qq'], { env })
  run('apt-get', ['install', '-y', '-qq', ...packages], { env, stdio: ['ignore', 'ignore', 'inherit'] })
}

/** The browser for the tests; on Debian it is installed when that is allowed. */
export function browserForTests() {
  const found = findBrowser()
  if (found) return found
  installOnDebian('Chromium', ['chromium'])
  const installed = findBrowser()
  if (!installed) {
    console.error(
      'The browser tests need Chromium: install it (on Debian: apt-get install chromium) or name it in CHROMIUM.',
    )
    process.exit(1)
  }
  return installed
}

/** A few tests run in these as well, by the Debian packages that bring them. */
const otherBrowsers = { 'firefox-esr': 'firefox-esr', WebKitWebDriver: 'webkit2gtk-driver', Xvfb: 'xvfb' }

/** Has them installed for a check of the whole; others do without. Answers the packages that are missing. */
export function findOtherBrowsers() {
  const missing = () => Object.keys(otherBrowsers).filter((name) => !onPath([name]))
  if (process.env.CI && missing().length) installOnDebian('other browsers', Object.values(otherBrowsers))
  return missing().map((name) => otherBrowsers[name])
}

/** The way in for the owner, who needs no password. It works once, but a log file shall not hold it. */
export function tellEntrance(entrance) {
  if (process.stdout.isTTY) console.log(`Open this address once to be signed in: ${entrance}`)
  else console.log('Its owner signs in with a password. "node dist/server/main.js user password NAME" sets one.')
}

/** Shows an address to the person at the machine. False where there is no display. */
export function openInBrowser(address) {
  const linux = process.platform === 'linux'
  if (linux && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) return false
  const [command, ...args] = windows ? ['cmd', '/c', 'start', '""'] : [linux ? 'xdg-open' : 'open']
  try {
    execFileSync(command, [...args, address], { stdio: 'ignore' })
    return true
  } catch {
    return false
  }
}
