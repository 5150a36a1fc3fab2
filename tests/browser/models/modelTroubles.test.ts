/*
 * The viewer is put into situations where something fails: an answer that never comes, a model
 * that can't be opened, no WebGL, a graphics context lost for a while, no connection. Each time
 * the page has to tell what happened or carry on. The trouble is either prepared in the browser
 * context before the page loads, or caused in a page already open. Each test closes its whole
 * context, so that clock, routes and scripts don't outlive it.
 */
import type { BrowserContext } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

const shots = process.env.SHOTS

test('an answer that never comes is given up, and the page goes on working', async () => {
  const { page } = await program.openModel('Box', {
    now: true,
    async prepare(context) {
      // The clock has to be replaced before the page starts its timers, or running it forward
      // wouldn't reach them.
      await context.clock.install()
      // A handler that neither answers nor aborts leaves the request open for good.
      await context.route('**/content', () => {})
    },
  })
  await page.getByRole('heading', { name: 'Box' }).waitFor()
  // Time may run on only after loading has begun, so that the wait for the answer is what runs
  // out.
  await page.waitForFunction(() => window.VelmoraViewer?.viewerStore.loading)
  // These 31 seconds pass on the replaced clock, without a real wait.
  await page.clock.runFor(31_000)
  await page.getByText('The server sends nothing any more.').waitFor()
  expect(await page.evaluate(() => window.VelmoraViewer?.viewerStore.loading)).toBe(false)
  if (shots) await page.screenshot({ path: `${shots}/noAnswer.png` })
  await page.context().close()
})

test('a model that one may not open leads back to the list; so does the second one of a comparison', async () => {
  const { page } = await program.openModel('Box')
  // Both queries are put together before the loop leaves the page, so the second still contains
  // the address of the opened Box and merely adds a model to compare.
  for (const query of ['model=3:gone', `${new URL(page.url()).searchParams}&compare=3:gone`]) {
    await page.goto(`${program.url}/viewer.html?${query}`)
    await page.getByRole('link', { name: '3D models' }).waitFor()
    expect(await page.locator('.viewer-notice').textContent()).not.toBe('')
  }
  if (shots) await page.screenshot({ path: `${shots}/notAllowed.png` })
  await page.context().close()
})

test('a browser without WebGL says so, and still tells of the parts', async () => {
  const withoutWebGL = async (context: BrowserContext) => {
    // Runs in the page before its own scripts, so the viewer never sees the real method.
    await context.addInitScript(() => {
      const { getContext } = HTMLCanvasElement.prototype
      // An ordinary function, because the canvas arrives as "this". Kinds such as 2d still reach
      // the real method with all their arguments.
      HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement, kind: string, ...more: unknown[]) {
        return kind.startsWith('webgl') ? null : Reflect.apply(getContext, this, [kind, ...more])
      } as typeof getContext
    })
  }
  const { page } = await program.openModel('Fitting', { now: true, prepare: withoutWebGL })
  await page.getByText('This browser shows no 3D graphics.').waitFor()
  await page.getByRole('button', { name: 'Information' }).click()
  await page.getByText('Different parts').waitFor()
  if (shots) await page.screenshot({ path: `${shots}/noWebGL.png` })
  await page.context().close()
})

test('a graphics processor that was away shows everything again; tools open without a connection', async () => {
  const window = await program.openModel('Fitting')
  const { page } = window
  // The pointer is put in the same place each time, since whatever it lights up would change the
  // picture.
  const picture = async () => {
    await page.mouse.move(500, 400)
    await window.rendered()
    return (await page.screenshot()).toString('base64')
  }
  const before = await picture()
  await page.evaluate(async () => {
    for (const canvas of document.querySelectorAll('canvas')) {
      const graphics = canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context')
      // Both listeners are attached before the context is lost; otherwise the events could pass
      // unheard and the waiting would never end.
      const restored = new Promise((done) => canvas.addEventListener('webglcontextrestored', done))
      const lost = new Promise((done) => canvas.addEventListener('webglcontextlost', done))
      graphics?.loseContext()
      await lost
      // Only afterwards may it come back.
      await new Promise((done) => setTimeout(done))
      graphics?.restoreContext()
      await restored
    }
  })
  // Compared as true or false, so that a failure doesn't print two whole pictures as text.
  expect((await picture()) === before).toBe(true)

  // Whoever has the model needs no connection for its tools.
  await page.context().setOffline(true)
  // The tool is opened for the first time while offline, so all it needs must have been loaded
  // along with the model.
  await page.getByRole('button', { name: 'Measure', exact: true }).click()
  await page.getByText('Nothing measured yet').waitFor()
  await page.context().close()
})
