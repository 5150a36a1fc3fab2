/*
 * Runs the basic work of an editor in each further browser engine found on this machine: opening,
 * drawing, undoing, copying, dialogs and a colleague's changes. A `Person` turns such steps into
 * key presses, clicks and scripts sent to an engine window. Each engine gets one screen and one
 * window for both of its tests, and `enter` has to come before any other step, since it signs in
 * and waits for the drawing.
 */
import { afterAll, beforeAll, describe, expect, inject, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { editorAddress } from '#common/protocol/endpoints.ts'
import {
  clicking,
  type EngineWindow,
  findEngines,
  openScreen,
  pressing,
  type Screen,
  typing,
  withControl,
} from '#testing/engines.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import type { Point } from '#geometry/base/types.ts'

/** All other tests run in one browser. What nobody could do without has to work in the others as well. */

let server: TestServer
beforeAll(async () => {
  server = await startTestServer({ pagesDir: inject('pagesDir') })
})
afterAll(() => server?.close())

/** Somebody who is signed in. */
class Person {
  constructor(private readonly window: EngineWindow) {}

  async enter(drawingId: string): Promise<void> {
    const { window } = this
    // A cookie can be set only for the site that is open, so a small file of the server is loaded
    // first.
    await window.open(`${server.url}/theme.css`)
    // Cookies are not kept apart by port; with the port in the name, servers on one host don't
    // overwrite each other's.
    await window.run(`document.cookie = 'velmora-${new URL(server.url).port}=${server.token}; path=/'`)
    await window.open(`${server.url}${editorAddress(drawingId)}`)
    await expect.poll(() => window.run(IS_READY), { timeout: 60_000 }).toBe(true)
  }
  async command(...texts: string[]): Promise<void> {
    for (const text of texts) {
      await this.window.act(typing(text))
      await this.window.act(pressing('Enter'))
    }
  }
  async click({ x, y }: Point): Promise<void> {
    // The script travels as text, so the point is written into it as numbers. The result is
    // measured from the page's corner: the place within the canvas plus the canvas's own offset.
    const place = await this.window.run<Point>(`
      const view = window.VelmoraApp.drawingView
      const { left, top } = view.canvasElement.getBoundingClientRect()
      const { x, y } = view.pointInPage({ x: ${x}, y: ${y} })
      return { x: x + left, y: y + top }`)
    await this.window.act(clicking(place))
  }
  press = (letter: string) => this.window.act(withControl(letter))
  /** How many things of a kind are there, once all is stored. */
  count = (typeName: string) =>
    this.window.run<number>(`
      const { drawing } = window.VelmoraApp.editor
      await drawing.transactionQueue.whenEmpty()
      return drawing.entities().filter((one) => one.typeName === '${typeName}').length`)
  /**
   * Arrow functions keep `this`, so `expect.poll(person.dialogs)` can take the function without a
   * call around it.
   */
  dialogs = () => this.window.run<number>(`return document.querySelectorAll('[role=dialog]').length`)
  escape = () => this.window.act(pressing('Escape'))
}

/**
 * Loaded is not enough: the view must have stopped rendering and the frame must no longer be busy,
 * or early keys could be lost.
 */
const IS_READY = `
  const editor = window.VelmoraApp?.editor
  return Boolean(editor?.drawing.finished && !editor.drawingView.isRendering &&
    document.querySelector('.editor-frame[aria-busy=false]'))`

const engines = findEngines()
// With no engine, `describe.each` would declare nothing, and Vitest fails a file without tests; a
// skipped one says why instead.
if (!engines.length)
  test('other browsers', ({ skip }) => skip('neither Firefox nor the engine of Safari is on this machine'))

describe.each(engines)('$name', ({ start }) => {
  let screen: Screen
  let window: EngineWindow
  let person: Person
  beforeAll(async () => {
    screen = await openScreen()
    window = await start(screen.display)
    person = new Person(window)
  })
  // The window closes before the screen it is shown on. Either may be undefined if the start
  // failed.
  afterAll(async () => {
    await window?.close()
    screen?.close()
  })

  test('all samples open, and one can draw in them', async () => {
    const { body: all } = await server.ask(drawingEndpoints.drawings)
    // With an empty list the loop would pass without having tried anything.
    expect(all.length).toBeGreaterThan(5)
    for (const { id } of all) {
      await person.enter(id)
      // A sample may have circles already, so the new one is counted on top of them.
      const before = await person.count('circle')
      await person.command('c', '0,0', '50')
      await expect.poll(() => person.count('circle')).toBe(before + 1)
    }
  }, 300_000)

  test('somebody draws, takes back, copies and opens a dialog beside a colleague', async () => {
    const { id } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 4000, y2: 3000 }])
    await person.enter(id)
    await person.command('l')
    await person.click({ x: 500, y: 2500 })
    await person.click({ x: 1500, y: 2500 })
    await person.escape()
    await expect.poll(() => person.count('line')).toBe(2)
    await person.press('z')
    await expect.poll(() => person.count('line')).toBe(1)

    // 2000 1500 is the middle of the line from 0 0 to 4000 3000, so this click selects it for
    // copying.
    await person.click({ x: 2000, y: 1500 })
    await person.press('c')
    await person.press('v')
    await person.click({ x: 3000, y: 500 })
    await expect.poll(() => person.count('line')).toBe(2)

    // The colleague needs no browser: a client without a window sends the line.
    const colleague = await openHeadless({ url: server.url, token: server.token, drawingId: id })
    await colleague.line(0, 1000, 500, 1000)
    await expect.poll(() => person.count('line')).toBe(3)
    colleague.close()

    // No dialog may be open yet, or the check below would not show that the command opened one.
    expect(await person.dialogs()).toBe(0)
    await person.command('la')
    await expect.poll(person.dialogs).toBeGreaterThan(0)
  })
})
