/*
 * Builds the desktop program into a temporary folder, starts it as a process and drives its window
 * over the debugging port of its browser. The folder and one test server are shared by the tests,
 * while start keeps the running program in a variable so that afterEach can close it even when a
 * test fails. Data lies in a folder below the shared one; tests that change the server, the
 * packages or the secrets name their own, and the first test reuses the usual one to see what
 * outlasts a restart. Pages from a server stand in frames, so most checks go through shown, the
 * frame of the tab on top.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, inject, test } from 'vitest'
import { build } from 'vite'
import { strToU8, zipSync } from 'fflate'
import { packModel } from '#common/protocol/packedModels.ts'
import { modelEndpoints } from '#common/protocol/models.ts'
import type { SolidModel } from '#common/protocol/solids.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { findModel } from '#testing/models.ts'
import { findChromium, flags } from '#testing/program.ts'
import { solidContent } from '#viewer3d/model/solidContent.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { packageOf } from '#ui/files/drawingPackage.ts'

/** The desktop program as it is started, with its window out of sight. */
class Desktop {
  /**
   * Takes a program that is already running and connected; start is the way to get one.
   */
  constructor(
    readonly page: Page,
    private readonly browser: Browser,
    private readonly program: ChildProcess,
  ) {}

  /**
   * Starts the process, waits until its browser has written down its port, and connects to that.
   * Starting twice with the same data folder continues with what the first run left there.
   */
  static async start(folder: string, env: Record<string, string>): Promise<Desktop> {
    const data = env.DESKTOP_DATA ?? join(folder, 'data')
    const port = join(data, 'browser/DevToolsActivePort')
    // A file left by an earlier run would be read at once and lead to a port that nobody listens
    // on any more.
    await rm(port, { force: true })
    // The values in env come last and win over the ones above them, which is how a test puts its
    // own PATH in place.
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
    // Port 0 lets the browser take a free port, which it writes into the first line of this file.
    // Until the file exists, reading it counts as an empty text, so the poll goes on for up to a
    // minute.
    const address = await expect
      .poll(() => readFile(port, 'utf8').catch(() => ''), { timeout: 60_000 })
      .toMatch(/\d/)
      .then(async () => `http://127.0.0.1:${(await readFile(port, 'utf8')).split('\n')[0]}`)
    const browser = await chromium.connectOverCDP(address)
    const page = browser.contexts()[0].pages()[0]
    page.setDefaultTimeout(60_000)
    return new Desktop(page, browser, program)
  }

  /** By a key: a click may still go to the page that was on top a moment ago. */
  openDrawings = () => this.page.getByRole('button', { name: 'Drawings' }).press('Enter')
  /** By a key as well. */
  async choose(name: string): Promise<void> {
    // This merely describes the entry; it is looked up when it is used, after the menu has opened.
    const item = this.page.getByRole('menuitem', { name })
    await this.page.getByRole('button', { name: 'Menu' }).press('Enter')
    await item.waitFor()
    // A page that is just arriving takes the keyboard when it likes.
    await this.page.evaluate(() => document.querySelector('iframe')?.focus())
    // press puts the focus on the entry first, so the key arrives there although the frame was
    // given the keyboard just before.
    await item.press('Enter')
  }
  /**
   * A text matches as a part of the name, and /./ matches any tab that has a name.
   */
  tab = (name: string | RegExp) => this.page.getByRole('tab', { name })
  /** The page of the tab on top. */
  shown = () => this.page.frameLocator('iframe[data-current]')

  async close(): Promise<void> {
    // A program that has already exited is left alone, so closing twice does no harm.
    if (this.program.exitCode !== null) return
    // Listened for before the page is closed: an exit that came earlier than the listener would be
    // missed, and the wait below would not end.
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
  const root = resolve(import.meta.dirname, '../../..')
  folder = mkdtempSync(join(tmpdir(), 'velmora-desktop-'))
  await build({
    root,
    configFile: false,
    logLevel: 'error',
    build: { ssr: 'src/shell/main.ts', outDir: join(folder, 'shell'), emptyOutDir: true },
  })
  // The built program finds its packages and pages beside it, as in an installed folder. On
  // Windows a junction needs no special rights; other systems ignore the word.
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'), 'junction')
  symlinkSync(resolve(inject('pagesDir')), join(folder, 'pages'), 'junction')
  // Makes Node read the built shell/main.js as an ES module.
  writeFileSync(join(folder, 'package.json'), '{"type":"module"}')
  server = await startTestServer({ pagesDir: inject('pagesDir') })
})
afterEach(async () => {
  await desktop?.close()
  desktop = undefined
})
afterAll(async () => {
  await server?.close()
  // Removes the links in the folder and not what they point to.
  rmSync(folder, { recursive: true, force: true })
})

const start = async (env: Record<string, string> = {}) => {
  // The test server plays the official one. As env comes after it, a test can name another host,
  // or one that does not answer.
  desktop = await Desktop.start(folder, { OFFICIAL_HOST: new URL(server.url).host, ...env })
  return desktop
}

/** Signs in as a new person. */
async function signIn(desk: Desktop, name: string): Promise<void> {
  const { page, shown } = desk
  await server.addUser(name)
  await desk.openDrawings()
  await page.getByRole('button', { name: 'Continue' }).click()
  await shown().getByLabel('Account').fill(name)
  // Test accounts have their name twice as password, for example 'surveyor surveyor'.
  await shown().getByLabel('Password').fill(`${name} ${name}`)
  await shown().getByLabel('Password').press('Enter')
  // The list of drawings has this field, so waiting for it makes sure that the sign-in went
  // through.
  await shown().getByLabel('Name of a new drawing').waitFor()
}

/**
 * Expects the list of drawings on top. It returns when the new drawing has its tab and reports
 * that it is saved, so that a caller may go elsewhere at once.
 */
async function newDrawing({ tab, shown }: Desktop, name: string): Promise<void> {
  await shown().getByLabel('Name of a new drawing').fill(name)
  await shown().getByLabel('Name of a new drawing').press('Enter')
  await tab(name).waitFor()
  await shown().getByText('Saved', { exact: true }).waitFor()
}

test('two drawings are edited in two tabs, and after a restart nobody has to sign in again', async () => {
  let desk = await start()
  await signIn(desk, 'draughtsman')
  await newDrawing(desk, 'Cellar')
  await desk.page.getByRole('button', { name: 'Home page' }).click()
  // The first tab shows a drawing by now, so the list comes in another.
  await desk.openDrawings()
  await newDrawing(desk, 'Roof')

  // The keyboard belongs to the tab on top.
  await desk.page.keyboard.type('L')
  await desk.page.keyboard.press('Enter')
  // Asks the page in the frame and not the window around it, because each tab has an editor of its
  // own.
  const isDrawing = () =>
    desk
      .shown()
      .locator('body')
      .evaluate(() => window.VelmoraApp?.editor?.hasActiveCmd)
  await expect.poll(isDrawing).toBe(true)
  await desk.page.mouse.click(400, 300)
  await desk.page.mouse.click(700, 500)
  // The two clicks have made one line; Escape ends the command before it adds another.
  await desk.page.keyboard.press('Escape')
  const entities = () =>
    desk
      .shown()
      .locator('body')
      .evaluate(() => window.VelmoraApp?.editor?.drawing.entities().length)
  await expect.poll(entities).toBe(1)
  // The reload below throws away what the page holds, so the line has to be on the server first.
  await desk.shown().getByText('Saved', { exact: true }).waitFor()
  // F5 loads the whole window anew.
  await desk.page.reload()
  await expect.poll(entities).toBe(1)
  await desk.tab('Cellar').click()
  // Cellar is empty and Roof has one line, so the number tells which of them is on top.
  await expect.poll(entities).toBe(0)
  // Stored under the address of the pages and read again after the restart, to show that the
  // browser keeps its data.
  await desk
    .shown()
    .locator('body')
    .evaluate(() => localStorage.setItem('mark', 'kept'))
  await desk.page.keyboard.press('Control+w')
  await desk.tab('Cellar').waitFor({ state: 'detached' })
  // Closing the tab on top does not bring the other one forward.
  expect(await desk.tab('Roof').getAttribute('aria-selected')).toBe('false')
  await desk.close()

  desk = await start()
  await desk.openDrawings()
  await desk
    .shown()
    .getByRole('link', { name: 'Roof' })
    .click({ modifiers: ['Control'] })
  await desk.tab('Roof').waitFor()
  // The tabs of the last run are not opened again. Control keeps the list and puts the drawing
  // into a second tab.
  expect(await desk.tab(/./).allTextContents()).toEqual(['Drawings', 'Roof'])
  expect(
    await desk
      .shown()
      .locator('body')
      .evaluate(() => localStorage.getItem('mark')),
  ).toBe('kept')
  await desk.shown().getByText('Saved', { exact: true }).waitFor()
})

test('another server is chosen once it answers, and the session at the first one ends', async () => {
  const other = await startTestServer({ pagesDir: inject('pagesDir') })
  try {
    const host = new URL(other.url).host
    // A folder of its own, so that the server chosen here does not reach the other tests.
    const desk = await start({ DESKTOP_DATA: join(folder, 'choice') })
    const { page } = desk
    await signIn(desk, 'surveyor')
    const choose = async (name: string | RegExp) => {
      await desk.choose('Choose a server')
      await page.getByRole('radio', { name }).press('Space')
    }
    const type = async (typed: string) => {
      await page.getByRole('textbox', { name: 'Host name' }).fill(typed)
      await page.getByRole('button', { name: 'OK' }).click()
    }
    await choose('Another server')
    // The official host is refused as 'another' server; it has its own entry in the choice.
    await type(new URL(server.url).host)
    await page.getByText('Please choose the official server itself').waitFor()
    // Nothing is expected to listen on port 1, so this stands for a server that does not answer.
    await type('127.0.0.1:1')
    await page.getByText('http://127.0.0.1:1/login cannot be reached').waitFor()
    await type(host)
    await page.getByText(`Use ${host} as the server?`).waitFor()
    // The window loads itself anew, which a busy machine may do before the key is up.
    await page.getByRole('button', { name: 'OK' }).last().press('Enter', { noWaitAfter: true })
    // Once the tabs have gone, the window has loaded anew; a page opened earlier could still come
    // from the old server.
    await desk.tab(/./).waitFor({ state: 'detached' })
    await desk.openDrawings()
    await desk.shown().getByLabel('Account').waitFor()

    // Stopped in the middle of the test, to see what a tab and the home page say when the chosen
    // server is gone.
    await other.close()
    await page.getByRole('button', { name: 'Close tab' }).click()
    await desk.openDrawings()
    await desk.shown().getByText('The network cannot be reached').waitFor()
    await page.getByRole('button', { name: 'Home page' }).click()
    await page.getByText('The network cannot be reached').waitFor()

    await choose(/^Official server/)
    await page.getByRole('button', { name: 'OK' }).click()
    await desk.tab(/./).waitFor({ state: 'detached' })
    await desk.openDrawings()
    // Asked for the account again at the first server, so the session from the beginning has ended
    // with the change.
    await desk.shown().getByLabel('Account').waitFor()
  } finally {
    // Needed when a step above fails. After a full run this is the second call, so close has to
    // bear being called twice.
    await other.close()
  }
})

test('local packages open without a server', async () => {
  const { body: model } = await server.ask(modelEndpoints.modelContent, {
    path: { id: await findModel(server, 'Fitting') },
  })
  const archive = zipSync({
    'info.json': strToU8(JSON.stringify({ id: 'm', name: 'Flansch', kind: 'solid', size: 1 })),
    'tri.bin': packModel(solidContent(model as unknown as SolidModel)),
  })
  const file = join(folder, 'Flansch.V3D')
  // The archive starts after 32 bytes of zeros, so whoever reads the file must not look for it at
  // byte 0.
  writeFileSync(file, Buffer.concat([Buffer.alloc(32), archive]))
  // The official host is one that does not answer, so whatever opens here comes from the files
  // alone.
  const { page, tab, shown } = await start({ DESKTOP_DATA: join(folder, 'packages'), OFFICIAL_HOST: '127.0.0.1:1' })
  await page.locator('input[type=file]').waitFor({ state: 'attached' })
  const browser = await page.context().newCDPSession(page)
  /** The file itself, where it lies, as a person chooses it. */
  const choose = async (path: string) => {
    const expression = 'document.querySelector("input[type=file]")'
    // Gives a handle of the input element, which the next call needs to know where the path
    // belongs.
    const { result } = await browser.send('Runtime.evaluate', { expression })
    await browser.send('DOM.setFileInputFiles', { files: [path], objectId: result.objectId })
  }
  await choose(file)
  await tab('Flansch').waitFor()
  await expect
    .poll(
      () =>
        shown()
          .locator('body')
          .evaluate(() => window.VelmoraViewer?.sceneView.meshDataMap.size),
      { timeout: 60_000 },
    )
    .toBeGreaterThan(0)
  // A part in a window of its own is a tab as well.
  await shown()
    .locator('body')
    .evaluate(() => void window.open(location.href))
  // The index starts at 0, so this waits for a second tab of the same name.
  await tab('Flansch').nth(1).waitFor()

  const { id: drawingId } = await server.newDrawing()
  const client = await openHeadless({ url: server.url, token: server.token, drawingId, socket: false })
  await client.line(0, 0, 4000, 3000)
  const drawing = join(folder, 'House.vmd')
  // The line is drawn by a client without a window, and the package is made by the same function
  // the user interface has for it.
  writeFileSync(drawing, Buffer.from(await (await packageOf(client.drawing, client.api.http)).arrayBuffer()))
  client.close()
  await choose(drawing)
  // Gives no number until the drawing is finished, so that a count taken while it is still being
  // read does not pass.
  const entities = () =>
    shown()
      .locator('body')
      .evaluate(() => window.VelmoraApp?.editor?.drawing.finished && window.VelmoraApp.editor.drawing.entities().length)
  await expect.poll(entities, { timeout: 60_000 }).toBe(1)
})

/** Keeps secrets in files, as the program of that name keeps them in the system's store. */
const secretTool = `#!/bin/sh
file="$SECRETS/$(echo "$@" | sed 's/.* server //' | tr -c 'a-z0-9\\n' _)"
case $1 in
  store) cat > "$file" ;;
  lookup) cat "$file" ;;
  clear) rm "$file" ;;
esac
`

test.runIf(process.platform === 'linux')('a kept account signs in by itself, and a refused one once only', async () => {
  const tools = join(folder, 'tools')
  mkdirSync(tools)
  // The script names its file after the arguments behind the word server, so store, lookup and
  // clear meet in the same file. It must be executable to be found as a command.
  writeFileSync(join(tools, 'secret-tool'), secretTool, { mode: 0o755 })
  await server.addUser('architect')
  // The folder of the script stands first in PATH and so goes before a secret-tool that the
  // machine may have. SECRETS tells the script where to write.
  const desk = await start({
    DESKTOP_DATA: join(folder, 'secrets'),
    SECRETS: tools,
    PATH: `${tools}:${process.env.PATH}`,
  })
  const { page, shown } = desk
  const keep = async (password: string) => {
    await desk.choose('Settings')
    await page.getByRole('textbox', { name: 'Account' }).fill('architect')
    await page.getByRole('textbox', { name: 'Password' }).fill(password)
    await page.getByRole('button', { name: 'Keep' }).click()
    // The button to forget shows that an account is kept now.
    await page.getByRole('button', { name: 'Forget' }).waitFor()
  }
  await keep('wrong')
  await page.getByRole('button', { name: 'OK' }).click()
  await desk.openDrawings()
  await page.getByRole('button', { name: 'Continue' }).click()
  await shown().getByText('Account or password is wrong.').waitFor()
  // After the refusal the form stays with the account filled in, and nothing tries the same
  // password again in its place.
  await expect.poll(() => shown().getByLabel('Account').inputValue()).toBe('architect')
  // No page from a server reaches the program.
  const reach = await shown()
    .locator('body')
    .evaluate(() => {
      // Reading the document of a parent from another origin throws a SecurityError. The shell's
      // object must be undefined in the frame too, which together gives the text expected below.
      try {
        return `${typeof window.velmoraShell} ${typeof window.parent.document}`
      } catch (error) {
        return `${typeof window.velmoraShell} ${(error as Error).name}`
      }
    })
  expect(reach).toBe('undefined SecurityError')
  await page.getByRole('button', { name: 'Close tab' }).click()

  await desk.choose('Settings')
  // The wrong password is forgotten first, so that the right one is kept as a new entry.
  await page.getByRole('button', { name: 'Forget' }).click()
  await page.getByRole('button', { name: 'OK' }).click()
  await keep('architect architect')
  await page.getByRole('button', { name: 'OK' }).click()
  await desk.openDrawings()
  // Nobody has typed into the form this time; the name in the page shows that the kept password
  // was enough.
  await shown().getByText('architect ▾').waitFor()
})
