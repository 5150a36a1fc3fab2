/*
 * Launches the browser, finds the program's window and then stands between its pages and the tabs,
 * settings, credentials, name server and updater. A page's request arrives through window.asked,
 * runs in the handler of its name and goes back as an answer under the same id; changes of tabs
 * and settings travel the other way as notices. The events are wired on construction, before the
 * slower probes and the credential store have finished, so requests are answered while those still
 * run.
 */
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { sessionEndpoints } from '#common/protocol/sessions.ts'
import { version } from '../../package.json'
import { AppWindow, type Sender } from './browser/appWindow.ts'
import { type Browser, launchBrowser } from './browser/launch.ts'
import { fillSignIn } from './browser/tabScript.ts'
import type { Config } from './config.ts'
import { NameServer } from './names/nameServer.ts'
import { calculateFolderSize, listFoldersByRegex, safelyDeleteFolder } from './packages/folders.ts'
import { PackagedDrawing } from './packages/packagedDrawing.ts'
import { isModelPackage, unzip } from './packages/unzip.ts'
import {
  APP_ORIGIN,
  type DialogName,
  type DialogResult,
  type Environment,
  type NewTab,
  type RequestName,
  type Requests,
  type Tab,
  type TabList,
} from './protocol.ts'
import { chosenHost, officialHost, serverAddress } from './servers/hosts.ts'
import { classifyUrl } from './servers/classifyUrl.ts'
import { type Log, probeServers, testURL } from './servers/probe.ts'
import { type Credentials, type CredentialStore, openCredentialStore } from './settings/credentials.ts'
import { SettingsStore } from './settings/settingsStore.ts'
import { isWebAddress, tabAddress, typeOf } from './tabs/tabAddress.ts'
import { TabManager } from './tabs/tabManager.ts'
import { Updater } from './update/updater.ts'

/**
 * The arguments come as one tuple because they arrive as the values array of a JSON message. A
 * name added to Requests needs an entry here before this compiles.
 */
type Handlers = {
  [K in RequestName]: (
    asked: Parameters<Requests[K]>,
    sender: Sender,
  ) => ReturnType<Requests[K]> | Promise<ReturnType<Requests[K]>>
}

/**
 * Tabs of this type get their local address from viewer.html; openPackage gives it to models.
 */
const MODEL = 'Drawing3D'
const PROFILE_IN_USE = 21
/** Stands in for a page that is out of reach. */
const NOTHING = 'nothing'

/** The main process: one window, its tabs, and what their pages ask for. */
export class DesktopProgram {
  private readonly tabs = new TabManager()
  private readonly updater: Updater
  private credentials?: CredentialStore
  private signIn?: Credentials
  /** Tabs in which an account was sent already. */
  private readonly signedIn = new Set<number>()
  /** What the frame of each tab loads first, and where its page has gone from there. */
  private readonly addresses = new Map<number, string>()
  /**
   * Collected from title reports and copied into addresses only when the top page asks for its
   * tabs.
   */
  private readonly reached = new Map<number, string>()

  private constructor(
    private readonly config: Config,
    private readonly settings: SettingsStore,
    private readonly names: NameServer,
    private readonly window: AppWindow,
  ) {
    // Field initialisers have run before this body, so logMessage and handlers exist when the
    // updater and the events first use them.
    this.updater = new Updater({ ...config, folder: config.paths.updates, version }, this.logMessage)
    this.connect()
  }

  /** Completes when the window is closed. */
  static async run(config: Config): Promise<void> {
    await mkdir(config.paths.userData, { recursive: true })
    const settings = await SettingsStore.open(join(config.paths.userData, 'settings'), config.settingsKey)
    const names = new NameServer(config.paths.pages)
    let browser: Browser | undefined
    try {
      // The name server has to listen first, as the browser is launched with what listen returns.
      browser = await launchBrowser(config, await names.listen())
      const gone = browser.ended.then(() => undefined)
      // If the window cannot be found, this waits for the browser to end instead of throwing, so
      // that the exit code below can tell why.
      const window = await Promise.race([AppWindow.find(browser.pipe).catch(() => gone), gone])
      if (!window) {
        const code = await browser.ended
        // The browser of a program that runs already has taken over, or only says so.
        if (code === 0 || code === PROFILE_IN_USE) return console.log('Velmora CAD runs already')
        throw new Error(`Chromium opened no window and ended with ${code}`)
      }
      const program = new DesktopProgram(config, settings, names, window)
      // A browser that ends while start still runs ends this wait too. Otherwise the next line
      // waits for it.
      await Promise.race([browser.ended, program.start()])
      await browser.ended
      await settings.set({})
    } finally {
      names.close()
    }
  }

  /**
   * An arrow function, because it is handed on bare to the updater and to testURL and still needs
   * this.
   */
  private readonly logMessage: Log = (condition, message, data) => {
    if (!condition) return
    console.log(`[日志]: ${message}`)
    void this.window.tell({ notice: 'log', data: { message, data } })
  }

  /**
   * Worked out anew at each use, so a changed host or officialHost counts at once. Whoever needs
   * the former server must act before the setting is stored.
   */
  private get host(): string {
    return chosenHost(this.settings.values, this.config.officialHost)
  }

  /**
   * Whatever change the settings store announces, be it a probe's result or the isOnline of the
   * name server, reaches the window from here as a new environment.
   */
  private connect(): void {
    const { tabs, settings, window, names } = this
    const publish = () => void window.tell({ notice: 'environment', data: this.environment() })
    tabs.changed.addEventListener(() => void window.tell({ notice: 'tabs', data: this.tabList() }))
    settings.changed.addEventListener(publish)
    names.reached.addEventListener((isOnline) => void settings.set({ isOnline }))
    window.closed.addEventListener(() => void window.close())
    window.asked.addEventListener((payload, sender) => void this.answer(payload, sender))
    // Pages know addresses in the window's form. They are translated before the tab keeps them,
    // because signOut compares the tab's url with the server's own origin.
    const openBeside = (shown: string) => {
      const url = names.fromWindow(shown)
      this.createTab({ type: typeOf(url), title: '', showClose: true, url })
    }
    window.opened.addEventListener(openBeside)
    window.reported.addEventListener((report) => {
      // Reports are told apart by the key they carry; one with none of title, close or open leads
      // to signInBySelf.
      if ('title' in report) {
        tabs.reached(report.tab)
        this.reached.set(report.tab, report.url)
        const type = typeOf(report.url)
        // Without a title neither title nor type changes. The page that stands in for one out of
        // reach may set the title, but the tab keeps its type.
        if (report.title) tabs.update(report.tab, { title: report.title, ...(type !== NOTHING && { type }) })
      } else if ('close' in report) tabs.closeTab(report.tab)
      else if ('open' in report) openBeside(report.open)
      else void this.signInBySelf(report.tab, report.page)
    })
  }

  /** What may take its time while the window is there. */
  private async start(): Promise<void> {
    // Neither needs the other, so they run side by side. The store must be assigned before
    // readSignIn, which finds no account without it.
    const [found, credentials] = await Promise.all([probeServers(this.config), openCredentialStore()])
    this.credentials = credentials
    await this.readSignIn()
    await this.settings.set(found)
  }

  /**
   * Publishes the environment itself, since a new account is no change of the settings. With no
   * store or no record, signIn becomes undefined, which also drops the account of the former host.
   */
  private async readSignIn(): Promise<void> {
    this.signIn = await this.credentials?.read(this.host)
    await this.window.tell({ notice: 'environment', data: this.environment() })
  }

  /**
   * Carries the account but not the password. keepsPasswords is false until start has opened the
   * store.
   */
  private environment(): Environment {
    return {
      version,
      settings: this.settings.values,
      officialHost: officialHost(this.settings.values, this.config.officialHost),
      server: serverAddress(this.host),
      keepsPasswords: Boolean(this.credentials),
      account: this.signIn?.account,
      hasUpdates: this.updater.isOn,
    }
  }

  /**
   * Listing the tabs is also what fixes the address of a new one, through addressOf.
   */
  private tabList(): TabList {
    const { tabMap, currentTabId } = this.tabs
    return { tabs: [...tabMap.values()].map((tab) => ({ ...tab, address: this.addressOf(tab) })), currentTabId }
  }

  /** What its frame loads first. It stays, wherever the page goes from there. */
  private addressOf(tab: Tab): string {
    const known = this.addresses.get(tab.id)
    if (known) return known
    const address = tabAddress(tab, `${APP_ORIGIN}/${tab.type === MODEL ? 'viewer.html' : ''}`)
    // The result depends on the host in use now; once stored, it stays even if another host is
    // chosen.
    const shown = this.names.toWindow(address, this.host)
    this.addresses.set(tab.id, shown)
    return shown
  }

  /**
   * Page requests, links opened beside and packages all come through here. A tab without a url
   * shows a local page and skips the check.
   */
  private createTab(tab: NewTab): number {
    if (tab.url !== undefined && !isWebAddress(tab.url)) throw new Error('A tab shows a page of the web')
    if (tab.url) this.logMessage(true, `打开 ${classifyUrl(tab.url, this.config).join(' ')}`)
    return this.tabs.createTab(tab)
  }

  private async answer(payload: string, sender: Sender): Promise<void> {
    const { id, name, values } = JSON.parse(payload)
    try {
      // Only own keys count, so an inherited name such as "toString" is no request.
      if (!Object.hasOwn(this.handlers, name)) throw new Error(`Nobody answers "${name}"`)
      const result = await this.handlers[name as RequestName](values, sender)
      await this.window.tell({ answer: id, result }, sender)
    } catch (error) {
      console.error(error)
      await this.window.tell({ answer: id, error: String(error) }, sender)
    }
  }

  private readonly handlers: Handlers = {
    createTab: ([tab]) => this.createTab(tab),
    closeTab: ([id]) => this.tabs.closeTab(id),
    closeCurrentTab: () => this.tabs.closeTab(this.tabs.currentTabId),
    focusTab: ([id]) => this.tabs.focusTab(id),
    focusHome: () => this.tabs.focusTab(),
    // A sender that is not the top page gets the list without moving any address.
    tabs: (_, sender) => {
      // The window has just been loaded, perhaps anew: its tabs go on where they were.
      if (this.window.isTop(sender)) for (const [id, url] of this.reached) this.addresses.set(id, url)
      return this.tabList()
    },
    environment: () => this.environment(),
    sendFile: async ([file], sender) => this.openPackage(await this.window.pathOf(sender, file)),
    endDialog: ([name, result]) => this.handleDialog(name, result),
    // What is no web address gives false without a request; the others are logged as they are
    // tried.
    probe: ([address]) => isWebAddress(address) && testURL(address, true, this.logMessage),
    entrance: () => this.entrance(),
    setLanguage: ([language]) => this.settings.set({ language }),
    keepPassword: ([account, password]) => this.keepPassword(account, password),
    // Counts just the packages that clearPackages would delete; with none the sum stays 0.
    packageSize: async () => {
      const sizes = await Promise.all((await this.unusedPackages()).map(calculateFolderSize))
      return sizes.reduce((sum, size) => sum + size, 0)
    },
    clearPackages: async () => {
      await Promise.all((await this.unusedPackages()).map(safelyDeleteFolder))
    },
    checkForUpdates: () => void this.updater.check(),
    // The window closes only if install reports success; otherwise the program goes on.
    installUpdate: () => {
      if (this.updater.install()) void this.window.close()
    },
  }

  /**
   * A drawing's tab refers to its folder through the url, a model's through the package parameter.
   * unusedPackages reads both, so a new kind of tab must use one of them or its folder counts as
   * unused.
   */
  private async openPackage(file: string): Promise<void> {
    const folder = await unzip(file, this.config.paths)
    // Splits at both separators: "C:\plans\Plan.vmd" gives "Plan.vmd", as does "/plans/Plan.vmd".
    const title = file.split(/[\\/]/).pop() ?? ''
    if (!isModelPackage(file)) {
      const drawing = await PackagedDrawing.open(folder)
      this.createTab({ type: 'editor', title, showClose: true, url: this.names.offerDrawing(drawing) })
      return
    }
    this.createTab({ type: MODEL, title, showClose: true, params: { package: this.names.offerPackage(folder) } })
  }

  /** Unpacked packages that no tab shows. */
  private async unusedPackages(): Promise<string[]> {
    const { vmd, v3d } = this.config.paths
    const used = [...this.tabs.tabMap.values()].map(({ params, url }) =>
      this.names.folderOf(params?.package ?? url ?? ''),
    )
    // Fits the hyphen and 12 hex digits that packageFolder appends. The optional rest after a dot
    // also catches the temporary folders that unzip leaves when it is interrupted.
    const found = await Promise.all([vmd, v3d].map((root) => listFoldersByRegex(root, /-[0-9a-f]{12}(\..*)?$/)))
    return found.flat().filter((folder) => !used.includes(folder))
  }

  private async handleDialog(name: DialogName, [result, data]: DialogResult): Promise<void> {
    if (name === 'Info' && result === 'continue') await this.settings.set({ host: 'official' })
    // Choosing the stored host again does nothing, so it signs nobody out.
    if (name === 'SelectingHost' && result === 'confirm' && data && data !== this.settings.values.host) {
      // The order matters: signOut works on the host still in use, and readSignIn has to see the
      // new one.
      await this.signOut()
      await this.settings.set({ host: data })
      await this.readSignIn()
    }
  }

  /** Asks the server that is in use about the session that the window has there. */
  private askServer(path: string, cookie: string, method = 'GET'): Promise<Response> {
    // This fetch runs outside the browser, so the cookie is passed by hand. After five seconds it
    // rejects, which both callers catch.
    return fetch(`${serverAddress(this.host)}/${path}`, {
      method,
      headers: { cookie },
      signal: AbortSignal.timeout(5000),
    })
  }

  private async entrance(): Promise<string> {
    // The browser files cookies under the origin that the window sees, not under the server's
    // address.
    const cookie = await this.window.cookiesOf(this.names.originOf(this.host))
    // Without a cookie there is no session to ask about, and a failed request counts as not signed
    // in.
    const asked = cookie ? this.askServer(sessionEndpoints.session.path, cookie).catch(() => undefined) : undefined
    const { ownerTicket, officialHost } = this.config
    // Compared with the configured host, not one that a probe found, so the ticket goes to no
    // other server.
    const isOwn = ownerTicket && this.host === officialHost
    const path = (await asked)?.ok ? '/' : isOwn ? `/enter?ticket=${ownerTicket}&RedirectUrl=%2F` : '/login'
    return serverAddress(this.host) + path
  }

  /** Leaves the server that is in use. */
  private async signOut(): Promise<void> {
    const { host, tabs, names, window } = this
    // Walks over a copy, as closing a tab changes the map.
    for (const { id, url } of [...tabs.tabMap.values()])
      if (url && new URL(url).origin === new URL(serverAddress(host)).origin) tabs.closeTab(id)
    const cookie = await window.cookiesOf(names.originOf(host), true)
    await this.credentials?.forget(host)
    // Whether the server hears it or not, this machine has nothing left of the session.
    if (cookie) await this.askServer(sessionEndpoints.logout.path, cookie, 'POST').catch(() => undefined)
  }

  /**
   * An empty password forgets the account just as an absent one does. Reading back afterwards
   * brings signIn and the window in line with the store.
   */
  private async keepPassword(account: string, password?: string): Promise<void> {
    if (password) await this.credentials?.write(this.host, { account, password })
    else await this.credentials?.forget(this.host)
    await this.readSignIn()
  }

  /** Sends the account once for each tab: after that the form is there because it was refused, or is wanted by somebody else. */
  private async signInBySelf(tab: number, page: Sender): Promise<void> {
    // The password goes only to a page whose origin is that of the server in use.
    if (!this.signIn || page.origin !== this.names.originOf(this.host)) return
    // Has to be read before the tab is added, or no call would be the first. Later calls still run
    // fillSignIn, with isFirst false.
    const isFirst = !this.signedIn.has(tab)
    this.signedIn.add(tab)
    await this.window.call(page, fillSignIn, this.signIn.account, this.signIn.password, isFirst)
  }
}
