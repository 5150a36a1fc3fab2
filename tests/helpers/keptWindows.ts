import { type Browser, type BrowserContext, chromium, type LaunchOptions, type Page } from 'playwright-core'
import type {} from '#editor/app/velmoraApp.ts'

interface WindowOptions {
  width: number
  height: number
  hasTouch?: boolean
}

/** What can't be taken back from a window; one to which it was done is not used again. */
const LASTING = [
  'addInitScript',
  'emulateMedia',
  'exposeBinding',
  'exposeFunction',
  'newCDPSession',
  'install',
  'pauseAt',
]

const STORAGES = 'cookies,file_systems,indexeddb,local_storage,cache_storage,service_workers'
const EVENTS = ['console', 'dialog', 'download', 'filechooser', 'pageerror', 'popup', 'request', 'response']
/** A small file that every server has. */
const PARKING = 'theme.css'

/** The page goes, as if its window were closed. */
async function park(page: Page): Promise<void> {
  for (const event of EVENTS) page.removeAllListeners(event)
  if (page.url().startsWith('http')) await page.goto(new URL(PARKING, page.url()).href)
}

/** One who loses the connection had the program before. */
async function fetchRest(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const registries = window.VelmoraApp?.registries
    if (!registries) return
    const { commands, panels, barComponents } = registries
    const loaders = [...panels.values(), ...barComponents.values()]
    for (const { cmd, later } of commands) {
      if (typeof cmd !== 'function') loaders.push(cmd.load as never)
      if (later) loaders.push(later as never)
    }
    await Promise.all(loaders.map((load) => load()))
  })
}

type Method = (...input: any[]) => Promise<any>

/** Has a method do something else, until what is returned gives it back. */
function replace(target: object, name: string, how: (own: Method) => Method): () => void {
  const methods = target as Record<string, Method>
  if (!methods[name]) return () => undefined
  methods[name] = how(methods[name].bind(target))
  return () => void delete methods[name]
}

interface Lent {
  hasTouch: boolean
  isSpoilt: boolean
  giveBack: (() => void)[]
}

/**
 * The browser of a worker, with windows that tests hand on to each other. One that has read the program before opens it in
 * a third of the time. Each begins without cookies and storage, and with the page loaded anew.
 */
export class KeptWindows {
  private launched?: Promise<Browser>
  private idle: { page: Page; hasTouch: boolean }[] = []
  private readonly lent = new Map<Page, Lent>()
  /** The browser keeps scripts by their address, so servers take turns at one. */
  private port?: number
  private isPortTaken = false

  constructor(
    private readonly options: LaunchOptions,
    /** What each window hears before its first page. */
    readonly prepare: (context: BrowserContext) => Promise<void>,
  ) {}

  async browser(): Promise<Browser> {
    if (!(await this.launched?.catch(() => undefined))?.isConnected()) {
      this.idle = []
      this.lent.clear()
      this.launched = chromium.launch(this.options)
    }
    return this.launched as Promise<Browser>
  }

  async startAtPort<T extends { url: string; close(): Promise<void> }>(
    start: (port?: number) => Promise<T>,
  ): Promise<T> {
    if (this.isPortTaken) return start()
    this.isPortTaken = true
    const server = await start(this.port).catch(() => start())
    this.port = Number(new URL(server.url).port)
    const { close } = server
    server.close = () => close().finally(() => (this.isPortTaken = false))
    return server
  }

  async take({ width, height, hasTouch = false }: WindowOptions): Promise<Page> {
    const browser = await this.browser()
    this.idle = this.idle.filter(({ page }) => !page.isClosed())
    const found = this.idle.find((idle) => idle.hasTouch === hasTouch)
    if (found) {
      this.idle.splice(this.idle.indexOf(found), 1)
      await found.page.setViewportSize({ width, height })
      return this.lend(found.page, hasTouch)
    }
    const context = await browser.newContext({ viewport: { width, height }, hasTouch, locale: 'en' })
    await this.prepare(context)
    return this.lend(await context.newPage(), hasTouch)
  }

  private lend(page: Page, hasTouch: boolean): Page {
    const context = page.context()
    const lent: Lent = { hasTouch, isSpoilt: false, giveBack: [] }
    for (const owner of [page, context, page.clock, context.clock])
      for (const name of LASTING)
        lent.giveBack.push(
          replace(owner, name, (own) => (...input) => {
            lent.isSpoilt = true
            return own(...input)
          }),
        )
    lent.giveBack.push(
      replace(context, 'setOffline', (own) => async (offline: boolean) => {
        if (offline) await fetchRest(page)
        await own(offline)
      }),
      replace(page, 'close', () => () => park(page)),
      replace(context, 'close', () => () => this.release([page])),
    )
    this.lent.set(page, lent)
    return page
  }

  /** Makes a window ready for the next test. */
  private async takeBack(page: Page): Promise<void> {
    const lent = this.lent.get(page)
    if (!lent) return
    this.lent.delete(page)
    for (const giveBack of lent.giveBack) giveBack()
    const context = page.context()
    try {
      if (lent.isSpoilt) throw new Error('This window is not as it was')
      await context.setOffline(false)
      await context.unrouteAll({ behavior: 'ignoreErrors' })
      await page.unrouteAll({ behavior: 'ignoreErrors' })
      await context.clearPermissions()
      for (const other of context.pages()) if (other !== page) await other.close()
      await park(page)
      await page.evaluate(() => sessionStorage.clear())
      const session = await context.newCDPSession(page)
      await session.send('Storage.clearDataForOrigin', { origin: new URL(page.url()).origin, storageTypes: STORAGES })
      await session.detach()
      await context.clearCookies()
      this.idle.push({ page, hasTouch: lent.hasTouch })
    } catch {
      await context.close()
    }
  }

  async release(pages: readonly Page[]): Promise<void> {
    await Promise.all(pages.map((page) => this.takeBack(page)))
  }

  /** Windows that a test has now. */
  pagesInUse(): Page[] {
    return [...this.lent.keys()]
  }

  /** Closes whatever a test file has opened besides. */
  async closeOthers(): Promise<void> {
    const browser = await this.launched
    const kept = this.idle.map(({ page }) => page.context())
    for (const context of browser?.contexts() ?? []) if (!kept.includes(context)) await context.close()
  }
}
