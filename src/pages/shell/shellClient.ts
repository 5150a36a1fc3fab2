/*
 * Carries requests from a page to the main process and brings back answers and notices. A request
 * goes out as JSON through a function on the window; everything that returns arrives as one kind
 * of window event. Answers find their promise by number, while notices renew the stored tabs or
 * environment, or pass on a log message. start() has to finish before the environment can be
 * relied on.
 */
import { EventManager } from '#common/events.ts'
import {
  ANSWER_EVENT,
  type Answer,
  BINDING,
  type Environment,
  type LogMessage,
  type Notice,
  type RequestName,
  type Requests,
  type TabList,
} from '#shell/protocol.ts'

declare global {
  interface Window {
    [BINDING]?(payload: string): void
    /** Files that the user chose, until the program has found out where they lie. */
    sentFiles?: Map<number, File>
  }
}

/** How a page of the desktop program speaks to its main process, and what it knows from there. */
export class ShellClient {
  readonly changed = new EventManager()
  readonly logged = new EventManager<[LogMessage]>()
  /**
   * Until the first list arrives no tab is current; -1 is also what the strip takes for the home
   * page.
   */
  tabs: TabList = { tabs: [], currentTabId: -1 }
  environment?: Environment
  private count = 0
  private readonly waiting = new Map<number, (answer: Answer) => void>()

  constructor() {
    window.addEventListener(ANSWER_EVENT, ({ detail }: CustomEventInit<Answer | Notice>) => {
      // Only answers carry an "answer" field, the number of their request. A number that is no
      // longer waiting is ignored.
      if (detail && 'answer' in detail) this.waiting.get(detail.answer)?.(detail)
      else if (detail) this.hear(detail)
    })
  }

  private hear(notice: Notice): void {
    if (notice.notice === 'log') {
      this.logged.dispatch(notice.data)
      return
    }
    if (notice.notice === 'tabs') this.tabs = notice.data
    else this.environment = notice.data
    // Comes after the assignment, because listeners read the fields as soon as they are told.
    this.changed.dispatch()
  }

  async start(): Promise<Environment> {
    // The page may be there before the program has found it.
    while (!window[BINDING]) await new Promise((resolve) => setTimeout(resolve, 20))
    const [tabs, environment] = await Promise.all([this.ask('tabs'), this.ask('environment')])
    Object.assign(this, { tabs, environment })
    this.changed.dispatch()
    return environment
  }

  ask<K extends RequestName>(name: K, ...values: Parameters<Requests[K]>): Promise<ReturnType<Requests[K]>> {
    const id = ++this.count
    return new Promise((resolve, reject) => {
      // Entered before the message is sent, so that even an immediate answer finds its entry.
      this.waiting.set(id, ({ result, error }) => {
        this.waiting.delete(id)
        if (error) reject(new Error(error))
        else resolve(result as ReturnType<Requests[K]>)
      })
      window[BINDING]?.(JSON.stringify({ id, name, values }))
    })
  }

  async sendFile(file: File): Promise<void> {
    window.sentFiles ??= new Map()
    // Files and requests share the counter: after 7, the file is 8 and the request that names it
    // is 9. The entry is dropped whether the request succeeds or fails, so the map does not hold
    // on to the File.
    const number = ++this.count
    window.sentFiles.set(number, file)
    await this.ask('sendFile', number).finally(() => window.sentFiles?.delete(number))
  }
}
