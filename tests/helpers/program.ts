import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { type Browser, type BrowserContext, chromium, type LaunchOptions, type Page, type Route } from 'playwright-core'
import { editorAddress } from '#common/protocol/endpoints.ts'
import { modelAddress } from '#common/protocol/models.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { Point } from '#geometry/base/types.ts'
import type { KeptWindows } from '#testing/keptWindows.ts'
import { findModel } from '#testing/models.ts'
import { ModelWindow } from '#testing/modelWindow.ts'
import { startTestServer, type TestServer, type TestServerOptions } from '#testing/server.ts'

/** The program as a person uses it: real pages in a real browser, on the real drawing server. */

declare global {
  interface Window {
    VelmoraApp?: VelmoraApp
  }
}

export function findChromium(): string {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  for (const folder of (process.env.PATH ?? '').split(delimiter))
    for (const name of ['chromium', 'chromium-browser', 'google-chrome', 'chrome']) {
      const file = join(folder, name)
      try {
        accessSync(file, constants.X_OK)
        return file
      } catch {}
    }
  throw new Error('The browser tests need Chromium on the PATH, or its place in CHROMIUM')
}

/** A name of this machine for which browsers allow no more than for any other, as in an office. */
export const OFFICE = 'office.test'
/** Here they allow the clipboard, files of their own and other things that elsewhere need https. */
export const THIS_MACHINE = '127.0.0.1'

export const launchOptions = (more: readonly string[] = []): LaunchOptions => ({
  executablePath: findChromium(),
  args: [...flags, `--host-resolver-rules=MAP ${OFFICE} ${THIS_MACHINE}`, ...more],
})

/** WebGL without a graphics card. */
export const flags = [
  '--use-gl=angle',
  '--use-angle=swiftshader',
  '--enable-unsafe-swiftshader',
  '--ignore-gpu-blocklist',
  '--no-sandbox',
]

/** What the server answers to a request that a test holds up: only the browser knows this machine by the other name. */
export function answerTo(route: Route, options: Parameters<Route['fetch']>[0] = {}) {
  const url = new URL(route.request().url())
  const { host } = url
  url.hostname = THIS_MACHINE
  return route.fetch({ url: url.href, headers: { ...route.request().headers(), host }, ...options })
}

export type Rgb = [red: number, green: number, blue: number]

export interface ProgramOptions extends TestServerOptions {
  /** Further ones for the browser. */
  flags?: readonly string[]
  /** Windows that are used again and again, in place of a browser of its own. */
  kept?: KeptWindows
  /** The name by which the pages are opened. */
  host?: typeof OFFICE | typeof THIS_MACHINE
}

export interface Program {
  server: TestServer
  browser: Browser
  /** Where browsers find the pages. */
  url: string
  /** Signs the owner in, or whose token it is. */
  signIn(context: BrowserContext, token?: string): Promise<void>
  /** A signed-in window. Several of one `context` are windows of one browser. */
  open(drawingId: string, options?: OpenOptions): Promise<EditorWindow>
  /** The viewer with a model, by the model's name. */
  openModel(name: string, options?: OpenOptions): Promise<ModelWindow>
  close(): Promise<void>
}

export interface OpenOptions {
  context?: BrowserContext
  /** Further parameters of the address. */
  query?: string
  width?: number
  height?: number
  hasTouch?: boolean
  /** Runs before anything is asked of the server. */
  prepare?(context: BrowserContext): Promise<void>
  /** Don't wait until the drawing is on the screen. */
  now?: boolean
}

export async function startProgram({
  flags: more,
  kept,
  host = THIS_MACHINE,
  ...options
}: ProgramOptions): Promise<Program> {
  const start = (port = options.port) => startTestServer({ ...options, port })
  // One that is killed and comes back keeps its place to itself.
  const server = await (kept && !options.process ? kept.startAtPort(start) : start())
  const browser = await (kept?.browser() ?? chromium.launch(launchOptions(more)))
  const taken: Page[] = []
  const { port } = new URL(server.url)
  const url = `http://${host}:${port}`
  const signIn = (owner: BrowserContext, token = server.token) =>
    owner.addCookies([{ name: `velmora-${port}`, value: token, url }])
  /** A page of somebody who is signed in. */
  const newPage = async ({ context, width = 1000, height = 700, hasTouch, prepare }: OpenOptions) => {
    if (kept && !options.process && !context && !prepare) {
      const page = await kept.take({ width, height, hasTouch })
      taken.push(page)
      await signIn(page.context())
      return page
    }
    const owner = context ?? (await browser.newContext({ viewport: { width, height }, hasTouch, locale: 'en' }))
    if (!context) {
      await signIn(owner)
      if (!options.process) await kept?.prepare(owner)
    }
    await prepare?.(owner)
    return owner.newPage()
  }
  return {
    server,
    browser,
    url,
    signIn,
    async open(drawingId, options = {}) {
      const { query = '', now } = options
      const page = await newPage(options)
      const window = new EditorWindow(page)
      await page.goto(`${url}${editorAddress(drawingId)}${query}`)
      if (!now) await window.rendered()
      return window
    },
    async openModel(name, options = {}) {
      const { query = '', now } = options
      const page = await newPage(options)
      const window = new ModelWindow(page)
      await page.goto(`${url}${modelAddress(await findModel(server, name))}${query}`)
      if (!now) await window.rendered()
      return window
    },
    async close() {
      if (kept) await kept.release(taken)
      else await browser.close()
      await server.close()
    },
  }
}

/** One window with a drawing in it. */
export class EditorWindow {
  /** What the page reported as an error. */
  readonly errors: string[] = []

  constructor(readonly page: Page) {
    page.on('pageerror', (error) => this.errors.push(String(error)))
    page.on('console', (message) => {
      if (message.type() === 'error') this.errors.push(message.text())
    })
  }

  /** Until every entity is on the screen. */
  async pictured(): Promise<void> {
    await this.page.waitForFunction(() => {
      const editor = window.VelmoraApp?.editor
      return editor?.drawing.finished && !editor.drawingView.isRendering && !editor.drawingView.canvas.dirty
    })
  }

  /** Until the bars are there as well. */
  async rendered(): Promise<void> {
    await this.pictured()
    await this.page.locator('.editor-frame[aria-busy=false]').waitFor({ state: 'attached' })
  }

  /** Two frames: what was changed is drawn, and shown. */
  async frames(): Promise<void> {
    await this.page.evaluate(
      () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
    )
  }

  /** Where a drawing point is in the window, in pixels. */
  at(point: Point): Promise<Point> {
    return this.page.evaluate((p) => {
      const view = window.VelmoraApp?.drawingView
      if (!view) throw new Error('There is no drawing')
      const { left, top } = view.canvasElement.getBoundingClientRect()
      const { x, y } = view.pointInPage(p)
      return { x: x + left, y: y + top }
    }, point)
  }

  /** The drawing point at a place in the window. */
  pointAt(pixel: Point): Promise<Point> {
    return this.page.evaluate((p) => {
      const view = window.VelmoraApp?.drawingView
      if (!view) throw new Error('There is no drawing')
      return view.getPosByEvent({ clientX: p.x, clientY: p.y })
    }, pixel)
  }

  async move(point: Point): Promise<void> {
    const { x, y } = await this.at(point)
    await this.page.mouse.move(x, y)
  }

  async click(point: Point, button: 'left' | 'right' | 'middle' = 'left'): Promise<void> {
    const { x, y } = await this.at(point)
    await this.page.mouse.click(x, y, { button })
  }

  /** Types at the command line and presses Enter. */
  async command(text: string): Promise<void> {
    await this.page.keyboard.type(text)
    await this.page.keyboard.press('Enter')
  }

  /** Presses a tool in a tab of the ribbon. */
  async tool(tab: string, name: string): Promise<void> {
    await this.page.getByRole('tab', { name: tab, exact: true }).click()
    await this.page.getByRole('toolbar', { name: 'Ribbon' }).getByRole('button', { name, exact: true }).click()
  }

  /** What the canvas shows around a drawing point: lines are thin and their edges soft, so the brightest counts. */
  async color(point: Point): Promise<Rgb> {
    await this.frames()
    return this.page.evaluate((p) => {
      const view = window.VelmoraApp?.drawingView
      if (!view) throw new Error('There is no drawing')
      const { x, y } = view.pointInPage(p)
      const pixels = view.canvas.readPixels(Math.round(x) - 1, Math.round(y) - 1, 3, 3)
      let best: [number, number, number] = [0, 0, 0]
      for (let i = 0; i < pixels.length; i += 4)
        if (pixels[i] + pixels[i + 1] + pixels[i + 2] > best[0] + best[1] + best[2])
          best = [pixels[i], pixels[i + 1], pixels[i + 2]]
      return best
    }, point)
  }

  /** Pixels per drawing unit. */
  scale(): Promise<number> {
    return this.page.evaluate(() => Math.abs(window.VelmoraApp?.drawingView?.getTransform().a ?? 0))
  }

  async screenshot(path: string): Promise<void> {
    await this.frames()
    await this.page.screenshot({ path })
  }
}
