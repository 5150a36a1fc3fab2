/*
 * Builds the desktop program into a temporary folder, starts it as a process of its own and steers
 * its browser over the DevTools protocol. A test server takes the place of the official host. The
 * folder with the build is shared by the file's tests, whereas each start gets a new process that
 * is closed after the test.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, inject, test } from 'vitest'
import { build } from 'vite'
import { findChromium, flags } from '#testing/program.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

/** The desktop program as it is started, with its window out of sight. */
class Desktop {
  constructor(
    readonly page: Page,
    private readonly browser: Browser,
    private readonly program: ChildProcess,
  ) {}

  /**
   * Starts the built program and returns once its first page can be steered. Values in env win
   * over those set here.
   */
  static async start(folder: string, env: Record<string, string>): Promise<Desktop> {
    const data = join(folder, 'data')
    const port = join(data, 'browser/DevToolsActivePort')
    // The data folder outlives a start, so an old port file would be read as the port of the new
    // browser.
    await rm(port, { force: true })
    const program = spawn(process.execPath, [join(folder, 'shell/main.js')], {
      env: {
        ...process.env,
        DESKTOP_DATA: data,
        CHROMIUM: findChromium(),
        CHROMIUM_FLAGS: ['--headless=new', '--lang=en', '--remote-debugging-port=0', ...flags].join(' '),
        ...env,
      },
      stdio: ['ignore', process.env.DESKTOP_LOG ? 'inherit' : 'ignore', 'inherit'],
    })
    // Port 0 lets the browser choose a free one, which it writes to the first line of this file.
    // Until the file exists the read gives an empty text and the poll goes on.
    const address = await expect
      .poll(() => readFile(port, 'utf8').catch(() => ''), { timeout: 20_000 })
      .toMatch(/\d/)
      .then(async () => `http://127.0.0.1:${(await readFile(port, 'utf8')).split('\n')[0]}`)
    const browser = await chromium.connectOverCDP(address)
    const page = browser.contexts()[0].pages()[0]
    page.setDefaultTimeout(20_000)
    return new Desktop(page, browser, program)
  }

  tab = (name: string | RegExp) => this.page.getByRole('tab', { name })
  /** The page of the tab on top. */
  get shown() {
    return this.page.frameLocator('iframe[data-current]')
  }

  /**
   * Closing the page must end the program, as this waits for its exit. A program that has already
   * ended is left alone.
   */
  async close(): Promise<void> {
    if (this.program.exitCode !== null) return
    // Listens before the page closes; an exit that came in between would otherwise be missed and
    // the wait would not end.
    const ended = once(this.program, 'exit')
    await this.page.close().catch(() => undefined)
    await ended
    await this.browser.close().catch(() => undefined)
  }
}

let folder: string
let server: TestServer
let desktop: Desktop | undefined

beforeAll(async () => {
  const root = resolve(import.meta.dirname, '../..')
  folder = mkdtempSync(join(tmpdir(), 'velmora-desktop-'))
  await build({
    root,
    configFile: false,
    logLevel: 'error',
    build: { ssr: 'src/shell/main.ts', outDir: join(folder, 'shell'), emptyOutDir: true },
  })
  // The built code looks for its packages from its own folder upwards, so node_modules has to be
  // reachable there.
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'), 'junction')
  symlinkSync(resolve(inject('pagesDir')), join(folder, 'pages'), 'junction')
  // Makes Node read the built .js files as ES modules.
  writeFileSync(join(folder, 'package.json'), '{"type":"module"}')
  server = await startTestServer({ pagesDir: inject('pagesDir') })
})
afterEach(async () => {
  await desktop?.close()
  // Cleared so that a later test that starts no program does not close this one again.
  desktop = undefined
})
afterAll(async () => {
  await server?.close()
  // Removes the links in the folder, not the directories they lead to.
  rmSync(folder, { recursive: true, force: true })
})

const start = async () => {
  desktop = await Desktop.start(folder, { OFFICIAL_HOST: new URL(server.url).host })
  return desktop
}

test('signing in', async () => {
  await server.addUser('draughtsman')
  const { page, tab, shown } = await start()
  await page.screenshot({ path: '/tmp/desktop/1.png' })
  await page.getByRole('button', { name: 'Drawings' }).click()
  await page.screenshot({ path: '/tmp/desktop/2.png' })
  await page.getByRole('button', { name: 'Continue' }).click()
  await desktop!.shown.getByLabel('Account').fill('draughtsman')
  await desktop!.shown.getByLabel('Password').fill('draughtsman draughtsman')
  await page.screenshot({ path: '/tmp/desktop/3.png' })
  await desktop!.shown.getByRole('button', { name: 'Sign in' }).click()
  await desktop!.shown.getByLabel('Name of a new drawing').fill('Plan')
  await desktop!.shown.getByRole('button', { name: 'New drawing' }).click()
  await new Promise((k) => setTimeout(k, 6000))
  await page.screenshot({ path: '/tmp/desktop/4.png' })
})
