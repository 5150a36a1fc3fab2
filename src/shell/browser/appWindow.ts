import { EventManager } from '#common/events.ts'
import { ANSWER_EVENT, type Answer, APP_ORIGIN, BINDING, type Notice } from '../protocol.ts'
import type { BrowserEvent, BrowserPipe, Params } from './pipe.ts'
import { REPORT_BINDING, TAB_WORLD, type TabReport, tabScript } from './tabScript.ts'

const OWN_NAMES = /^http:\/\/\w+\.velmora\.localhost\//

/** A page or a part of one in which scripts run. */
export interface Sender {
  sessionId?: string
  id: number
  origin: string
  frameId: string
}

interface TabPage {
  tab: number
  page: Sender
}

/** The one window of the program. Its page shows the strip, and each tab in a frame of its own. */
export class AppWindow {
  /** One of the program's own pages asks for something. */
  readonly asked = new EventManager<[payload: string, sender: Sender]>()
  readonly reported = new EventManager<[TabReport & TabPage]>()
  /** A page has opened another one beside it. */
  readonly opened = new EventManager<[url: string]>()
  readonly closed = new EventManager()
  private readonly contexts = new Map<string, Sender>()
  /** Of frames, by the frame: which tab it is. */
  private readonly tabs = new Map<string, Promise<number | undefined>>()
  /** Windows that were closed again. */
  private readonly met = new Set<string>()
  private session = ''

  private constructor(
    private readonly pipe: BrowserPipe,
    private readonly target: string,
  ) {
    pipe.event.addEventListener((event) => {
      this.hear(event).catch((error) => console.error(error))
    })
  }

  /** Waits for the browser to open it. */
  static async find(pipe: BrowserPipe): Promise<AppWindow> {
    const found = new Promise<string>((resolve) => {
      const stop = pipe.event.addEventListener(({ params }) => {
        if (params.targetInfo?.type !== 'page' || !params.targetInfo.url.startsWith(APP_ORIGIN)) return
        stop()
        resolve(params.targetInfo.targetId)
      })
    })
    await pipe.send('Target.setDiscoverTargets', { discover: true })
    const window = new AppWindow(pipe, await found)
    const { sessionId } = await pipe.send('Target.attachToTarget', { targetId: window.target, flatten: true })
    window.session = sessionId
    await window.follow(sessionId)
    await pipe.send('Runtime.addBinding', { name: BINDING }, sessionId)
    return window
  }

  /** Pages from drawing servers run in processes of their own, and each has a session. */
  private async follow(sessionId: string): Promise<void> {
    const send = (method: string, params?: Params) => this.pipe.send(method, params, sessionId)
    await Promise.all([
      send('Runtime.enable'),
      send('Page.enable'),
      send('Runtime.addBinding', { name: REPORT_BINDING, executionContextName: TAB_WORLD }),
      send('Page.addScriptToEvaluateOnNewDocument', { source: tabScript, worldName: TAB_WORLD, runImmediately: true }),
      send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true }),
    ])
  }

  /** The page with the strip, and not one in a tab. */
  isTop({ frameId }: Sender): boolean {
    return frameId === this.target
  }

  private async hear({ method, params, sessionId }: BrowserEvent): Promise<void> {
    const key = (id: number) => `${sessionId}:${id}`
    switch (method) {
      case 'Target.attachedToTarget':
        if (params.targetInfo.type === 'iframe') await this.follow(params.sessionId)
        break
      case 'Target.targetCreated':
      case 'Target.targetInfoChanged':
        await this.meetWindow(params.targetInfo)
        break
      case 'Target.targetDestroyed':
        if (params.targetId === this.target) this.closed.dispatch()
        break
      case 'Runtime.executionContextCreated': {
        const { id, origin, auxData } = params.context
        this.contexts.set(key(id), { sessionId, id, origin, frameId: auxData.frameId })
        break
      }
      case 'Runtime.executionContextDestroyed':
        this.contexts.delete(key(params.executionContextId))
        break
      case 'Runtime.bindingCalled': {
        const sender = this.contexts.get(key(params.executionContextId))
        if (!sender) return
        if (params.name === REPORT_BINDING) await this.report(params.payload, sender)
        else if (sender.origin === APP_ORIGIN) this.asked.dispatch(params.payload, sender)
      }
    }
  }

  /** A second window becomes a tab, and the program opened twice comes to the front. Pages from elsewhere may stay. */
  private async meetWindow({ type, targetId, url }: Params): Promise<void> {
    if (type !== 'page' || targetId === this.target || !OWN_NAMES.test(url) || this.met.has(targetId)) return
    this.met.add(targetId)
    await this.pipe.send('Target.closeTarget', { targetId })
    if (url === `${APP_ORIGIN}/`) await this.pipe.send('Page.bringToFront', {}, this.session)
    else this.opened.dispatch(url)
  }

  private async report(payload: string, page: Sender): Promise<void> {
    const known = this.tabs.get(page.frameId) ?? this.findTab(page.frameId)
    this.tabs.set(page.frameId, known)
    const tab = await known
    if (tab !== undefined) this.reported.dispatch({ ...JSON.parse(payload), tab, page })
  }

  /** Pages name their frames as they like, so the element around them tells. */
  private async findTab(frameId: string): Promise<number | undefined> {
    try {
      const { backendNodeId } = await this.pipe.send('DOM.getFrameOwner', { frameId }, this.session)
      const { node } = await this.pipe.send('DOM.describeNode', { backendNodeId }, this.session)
      const at = node.attributes?.indexOf('data-tab') ?? -1
      return at < 0 ? undefined : Number(node.attributes[at + 1])
    } catch {
      // A frame within the page of a tab.
      return undefined
    }
  }

  /** Values never become a part of the script's text. */
  call({ id, sessionId }: Sender, script: (...values: any[]) => unknown, ...values: unknown[]): Promise<Params> {
    const functionDeclaration = String(script)
    const args = values.map((value) => ({ value }))
    const params = { functionDeclaration, executionContextId: id, arguments: args }
    return this.pipe.send('Runtime.callFunctionOn', params, sessionId)
  }

  /** To whoever asked; a notice goes to all of the program's own pages. */
  async tell(message: Answer | Notice, receiver?: Sender): Promise<void> {
    const own = [...this.contexts.values()].filter(({ origin }) => origin === APP_ORIGIN)
    const dispatch = (event: string, detail: unknown) => void window.dispatchEvent(new CustomEvent(event, { detail }))
    // A page may go at any moment.
    await Promise.allSettled(
      (receiver ? [receiver] : own).map((page) => this.call(page, dispatch, ANSWER_EVENT, message)),
    )
  }

  /** Where a file lies that the user gave to a page. */
  async pathOf(page: Sender, file: number): Promise<string> {
    const { result } = await this.call(page, (number) => (window as any).sentFiles?.get(number), file)
    const { path } = await this.pipe.send('DOM.getFileInfo', { objectId: result.objectId }, page.sessionId)
    return path
  }

  /** The cookies of an origin, as its server would hear them. */
  async cookiesOf(origin: string, isOver = false): Promise<string> {
    const { cookies } = await this.pipe.send('Network.getCookies', { urls: [origin] }, this.session)
    if (isOver)
      for (const { name, domain, path } of cookies)
        await this.pipe.send('Network.deleteCookies', { name, domain, path }, this.session)
    return cookies.map(({ name, value }: Params) => `${name}=${value}`).join('; ')
  }

  close(): Promise<unknown> {
    return this.pipe.send('Browser.close').catch(() => undefined)
  }
}
