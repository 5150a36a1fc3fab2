/*
 * Finds the browsers on this machine, starts them on an invisible screen and drives them through
 * one small interface. A caller asks `findEngines` what there is, opens a screen, and passes its
 * `display` to `start`. Firefox is spoken to over a WebSocket, WebKit over HTTP requests to its
 * driver, but both take the same action lists, which the helpers at the end build. Processes are
 * started in groups of their own, so windows and screens have to be closed by whoever opened them.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { accessSync, constants, existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { createInterface } from 'node:readline'
import type { Readable } from 'node:stream'
import WebSocket from 'ws'
import type { Point } from '#geometry/base/types.ts'

/** Browsers of other makers than the one in which all tests run, driven as far as opening a drawing and working in it takes. */

export interface EngineWindow {
  open(url: string): Promise<void>
  /** Runs the text of a function's body in the page; what it answers has to be plain data. */
  run<T>(body: string): Promise<T>
  /**
   * Takes input sources in the form that WebDriver knows, as `typing`, `withControl` and
   * `clicking` return them.
   */
  act(actions: readonly object[]): Promise<void>
  close(): Promise<void>
}

export interface Engine {
  name: string
  start(display: string): Promise<EngineWindow>
}

function onPath(name: string): string | undefined {
  // The first folder with an executable of that name wins, as in a shell. `accessSync` throws
  // where there is none, which just leads on to the next folder.
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    const file = join(folder, name)
    try {
      accessSync(file, constants.X_OK)
      return file
    } catch {}
  }
  return undefined
}

/** Until one of its lines says what is wanted. */
async function told(stream: Readable | null, wanted: RegExp): Promise<string> {
  // `spawn` gives null for a stream that was not set up as a pipe.
  if (!stream) throw new Error('A browser without a voice')
  for await (const line of createInterface(stream)) {
    const [, found] = wanted.exec(line) ?? []
    // The pattern needs a capturing group, since its content is the answer; a line that matches
    // without one counts as not found.
    if (found === undefined) continue
    // Whoever is not heard any more must not be held up.
    stream.resume()
    return found
  }
  // The loop ends by itself when the stream does, for example because the browser could not start.
  throw new Error(`A browser has ended before it said ${wanted}`)
}

/** Some leave a process behind that goes on with a whole core. */
function endAll({ pid }: ChildProcess): void {
  try {
    // A negative pid addresses the whole process group. That works because the processes are
    // spawned with `detached`, which makes them leaders of a group. If the group is gone already,
    // `kill` throws, and there is nothing left to do.
    if (pid) process.kill(-pid, 'SIGKILL')
  } catch {}
}

/**
 * In milliseconds, so one minute for an answer.
 */
const PATIENCE = 60_000
/**
 * Limits the waiting, not the work: what was begun goes on after the error. Clearing the timer
 * matters on success too, since a pending one would keep Node running for the rest of the minute.
 */
const inTime = <T>(work: Promise<T>, what: string): Promise<T> => {
  let timer: NodeJS.Timeout
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`${what} was not answered`)), PATIENCE)
  })
  return Promise.race([work, late]).finally(() => clearTimeout(timer))
}

// ----- a screen that nobody sees -----

export interface Screen {
  display: string
  close(): void
}

export async function openScreen(): Promise<Screen> {
  // Xvfb picks a free display number itself and writes it to descriptor 3, the fourth entry of
  // `stdio`. Screens of several runs therefore do not collide.
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x900x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    detached: true,
  })
  const number = await inTime(told(screen.stdio[3] as Readable, /^(\d+)$/), 'The screen')
  // A number of 7 becomes the display `:7`.
  return { display: `:${number}`, close: () => endAll(screen) }
}

// ----- Firefox -----

const preferences = {
  'app.update.enabled': false,
  'browser.shell.checkDefaultBrowser': false,
  'datareporting.policy.dataSubmissionEnabled': false,
  'network.captive-portal-service.enabled': false,
  'webgl.force-enabled': true,
}

async function startFirefox(file: string, display: string): Promise<EngineWindow> {
  // A new profile for each start, so nothing carries over from an earlier run; `close` removes it.
  const profile = mkdtempSync(join(tmpdir(), 'velmora-firefox-'))
  const lines = Object.entries(preferences).map(([name, value]) => `user_pref("${name}", ${value});`)
  // Firefox reads this when it starts, so it has to be there before the process is spawned.
  writeFileSync(join(profile, 'user.js'), lines.join('\n'))
  // Port 0 lets the system choose a free one; which one it was is read from the error output
  // below.
  const browser = spawn(file, ['--remote-debugging-port', '0', '--profile', profile, '--no-remote', 'about:blank'], {
    env: { ...process.env, DISPLAY: display, LIBGL_ALWAYS_SOFTWARE: '1', MOZ_CRASHREPORTER_DISABLE: '1' },
    stdio: ['ignore', 'ignore', 'pipe'],
    detached: true,
  })
  const address = await inTime(told(browser.stderr, /BiDi listening on (ws:\S+)/), 'Firefox')
  const socket = new WebSocket(`${address}/session`)
  await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject))
  // Open questions by their id. Answers may come in another order than the questions, and messages
  // that belong to no question are passed over.
  const waiting = new Map<number, (answer: any) => void>()
  socket.on('message', (data) => {
    const message = JSON.parse(String(data))
    waiting.get(message.id)?.(message)
    waiting.delete(message.id)
  })
  let asked = 0
  const ask = async (method: string, params: object): Promise<any> => {
    const id = ++asked
    // Entered before the question is sent, so the answer cannot arrive unexpected.
    const answer = new Promise<any>((resolve) => waiting.set(id, resolve))
    socket.send(JSON.stringify({ id, method, params }))
    const { type, result, message } = await inTime(answer, method)
    if (type === 'error') throw new Error(`${method}: ${message}`)
    return result
  }
  // The session has to exist before the other commands are taken.
  await ask('session.new', { capabilities: {} })
  const { contexts } = await ask('browsingContext.getTree', {})
  // The tab that Firefox opened with is used throughout.
  const { context } = contexts[0]
  return {
    open: (url) => ask('browsingContext.navigate', { context, url, wait: 'complete' }),
    async run(body) {
      // The inner function lets the body use `return` and `await`. The answer travels as JSON
      // text, and `?? null` is needed because `JSON.stringify(undefined)` yields no text that
      // could be parsed again.
      const expression = `(async () => JSON.stringify((await (async () => { ${body} })()) ?? null))()`
      const { result, exceptionDetails } = await ask('script.evaluate', {
        ...{ expression, target: { context }, awaitPromise: true },
      })
      if (exceptionDetails) throw new Error(exceptionDetails.text)
      return JSON.parse(result.value)
    },
    act: (actions) => ask('input.performActions', { context, actions }),
    async close() {
      socket.close()
      // The browser ends before its profile is deleted, as it might still write there; the retries
      // cover files that are released late.
      endAll(browser)
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

// ----- Safari's engine -----

async function startWebKit(file: string, binary: string, display: string): Promise<EngineWindow> {
  // Somewhere from 20 000 to 39 999.
  const port = 20_000 + Math.floor(Math.random() * 20_000)
  const driver = spawn(file, [`--port=${port}`], {
    env: { ...process.env, DISPLAY: display, LIBGL_ALWAYS_SOFTWARE: '1' },
    stdio: 'ignore',
    detached: true,
  })
  const ask = async (path: string, body: object): Promise<any> => {
    const answer = await fetch(`http://127.0.0.1:${port}${path}`, {
      ...{ method: 'POST', body: JSON.stringify(body), signal: AbortSignal.timeout(PATIENCE) },
    })
    // The driver wraps results and errors alike in `value`; the status tells which of the two it
    // is.
    const { value } = (await answer.json()) as { value: any }
    if (!answer.ok) throw new Error(`${path}: ${value?.message ?? answer.status}`)
    return value
  }
  const options = { binary, args: ['--automation'] }
  const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': options } }
  const begin = async (): Promise<any> => {
    // About ten seconds of trying, with 100 ms between attempts. `fetch` reports a refused
    // connection as a `TypeError`; an answer that says no is another error and ends the loop at
    // once.
    for (let left = 100; ; left--)
      try {
        return await ask('/session', { capabilities })
      } catch (error) {
        // It takes a moment until it listens.
        if (!left || !(error instanceof TypeError)) throw error
        await new Promise((resolve) => setTimeout(resolve, 100))
      }
  }
  const { sessionId } = await begin()
  const session = `/session/${sessionId}`
  return {
    open: (url) => ask(`${session}/url`, { url }),
    async run(body) {
      // An asynchronous script gets its callback as the last argument, and with an empty `args`
      // that is the first one. Failures are passed to it as text, because otherwise the driver
      // would wait until its own time limit.
      const script = `const answer = arguments[0]
        ;(async () => { ${body} })().then((value) => answer({ value }), (error) => answer({ error: String(error) }))`
      const { value, error } = await ask(`${session}/execute/async`, { script, args: [] })
      // Turns the failure inside the page into one of the test.
      if (error) throw new Error(error)
      return value
    },
    act: (actions) => ask(`${session}/actions`, { actions }),
    async close() {
      // A driver that no longer answers must not keep the next line from ending it.
      await fetch(`http://127.0.0.1:${port}${session}`, { method: 'DELETE' }).catch(() => undefined)
      endAll(driver)
    },
  }
}

/** Where Debian puts the small browser around the engine. */
function findMiniBrowser(): string | undefined {
  // Becomes undefined where the folder does not exist, and then no browser is found instead of an
  // error being thrown.
  const [root] = ['/usr/lib'].filter(existsSync)
  const folders = root ? readdirSync(root).filter((name) => name.includes('linux-gnu')) : []
  return folders
    .flatMap((folder) => ['webkit2gtk-4.1', 'webkit2gtk-4.0'].map((name) => join(root, folder, name, 'MiniBrowser')))
    .find(existsSync)
}

/** Those that are on this machine. */
export function findEngines(): Engine[] {
  // Each is a full path, or undefined if it is not installed.
  const [screen, firefox, driver] = ['Xvfb', 'firefox-esr', 'WebKitWebDriver'].map(onPath)
  const binary = findMiniBrowser()
  // Without the invisible screen no engine is offered, even if a browser is installed.
  if (!screen) return []
  // WebKit counts as present if both its driver and the small browser were found.
  return [
    ...(firefox ? [{ name: 'Firefox', start: (display: string) => startFirefox(firefox, display) }] : []),
    ...(driver && binary
      ? [{ name: 'Safari’s engine', start: (display: string) => startWebKit(driver, binary, display) }]
      : []),
  ]
}

// ----- what a hand does -----

const NAMED = { Enter: '\uE007', Escape: '\uE00C', Control: '\uE009' }

/** Letters one after the other, as somebody types them. */
export const typing = (text: string): object[] => [
  {
    type: 'key',
    id: 'keyboard',
    actions: [...text].flatMap((value) => [
      { type: 'keyDown', value },
      { type: 'keyUp', value },
    ]),
  },
]
/**
 * WebDriver has a private character for each of these keys, so they can be typed like letters.
 */
export const pressing = (name: keyof typeof NAMED): object[] => typing(NAMED[name])
/**
 * Control goes down first and up last, so that it is held while the letter is pressed.
 */
export const withControl = (letter: string): object[] => [
  {
    type: 'key',
    id: 'keyboard',
    actions: [
      { type: 'keyDown', value: NAMED.Control },
      { type: 'keyDown', value: letter },
      { type: 'keyUp', value: letter },
      { type: 'keyUp', value: NAMED.Control },
    ],
  },
]
/**
 * Counted from the corner of the visible page, in whole pixels. The pointer moves there before the
 * button goes down, so the page sees it arrive.
 */
export const clicking = ({ x, y }: Point): object[] => [
  {
    type: 'pointer',
    id: 'mouse',
    parameters: { pointerType: 'mouse' },
    actions: [
      { type: 'pointerMove', x: Math.round(x), y: Math.round(y), duration: 50 },
      { type: 'pointerDown', button: 0 },
      { type: 'pointerUp', button: 0 },
    ],
  },
]
