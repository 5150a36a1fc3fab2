/*
 * Saves drawings as files and makes new drawings from an open one, then checks what came out. The
 * first and last tests share one window on the sample floor plan, whose save picker is replaced by
 * one that writes into the page's private file system, where `saved` finds the files again. The
 * middle test opens a window without any picker, so that it can go offline and take an ordinary
 * download.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { projectEndpoints } from '#common/protocol/projects.ts'
import { tellPage } from '#testing/browserWindows.ts'
import { type EditorWindow, type Program, startProgram, THIS_MACHINE } from '../helper.ts'

/** What leaves the program as a file. */

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram({ host: THIS_MACHINE })
  const { body: all } = await program.server.ask(drawingEndpoints.drawings)
  const { id = '' } = all.find(({ name }) => name === 'Sample floor plan') ?? {}
  user = await program.open(id, {
    width: 1280,
    height: 720,
    // Nobody can answer the question of the system: the file is one of the page's own.
    async prepare(context) {
      await context.addInitScript(() => {
        window.showSaveFilePicker = async ({ suggestedName }) => {
          // Browsers open the real picker only while a click is fresh. The substitute keeps that
          // rule, so a save that asks too late fails here too.
          if (!navigator.userActivation.isActive) throw new DOMException('Not within a click', 'SecurityError')
          const folder = await navigator.storage.getDirectory()
          return folder.getFileHandle(suggestedName, { create: true })
        }
      })
    },
  })
})
afterAll(() => program?.close())

/**
 * Looks a file up by its ending, since the program chooses the name. If there is none the result
 * is empty text, which none of the patterns below accepts.
 */
const saved = (ending: string) =>
  user.page.evaluate(async (end) => {
    const folder = await navigator.storage.getDirectory()
    for await (const [name, handle] of (folder as any).entries())
      if (name.endsWith(end)) return (await (await handle.getFile()).text()) as string
    return ''
  }, ending)

test('the drawing is saved where the user says', async () => {
  const { page } = user
  for (const { name, ending, begins } of [
    { name: 'Save as PDF', ending: '.pdf', begins: /^%PDF-/ },
    { name: 'Save as SVG', ending: '.svg', begins: /^<svg / },
    { name: 'Save as package', ending: '.vmd', begins: /^Velmora CAD drawing/ },
  ]) {
    await page.getByRole('button', { name: 'Drawing', exact: true }).click()
    await page.getByText(name).click()
    // The file is written after the click has returned, so reading before this note appears could
    // find it unfinished.
    await page.locator(`.download[aria-label$="${ending}"]`).getByText('Saved').waitFor()
    expect(await saved(ending)).toMatch(begins)
  }
  // Browsers read it, and it has the lines of the drawing.
  const svg = await saved('.svg')
  // The browser's own parser is the judge here: broken markup would give an error document with
  // too few paths.
  const lines = await page.evaluate((text) => {
    const { documentElement } = new DOMParser().parseFromString(text, 'image/svg+xml')
    return documentElement.querySelectorAll('path[d]').length
  }, svg)
  expect(lines).toBeGreaterThan(20)
  expect(user.errors).toEqual([])
})

test('what saves a drawing is there before the connection goes', async () => {
  // Parts of script addresses that are still to be fetched. Each is struck off when a request for
  // it has finished, so an empty set means that both have arrived.
  const missing = new Set(['/drawingPage-', '/regionPdf-'])
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 100, y2: 50 }])
  const own = await program.open(id, {
    async prepare(context) {
      // Without a picker the program has to hand the file over as a download, which the test can
      // wait for.
      await context.addInitScript(() => Reflect.deleteProperty(window, 'showSaveFilePicker'))
      // The rest of the program, while the page has nothing else to do.
      await tellPage(context, { fetchesAhead: true })
      context.on('requestfinished', (one) => {
        for (const name of missing) if (one.url().includes(name)) missing.delete(name)
      })
    },
  })
  const { page } = own
  await expect.poll(() => missing.size, { timeout: 60_000 }).toBe(0)
  // From here on nothing can be fetched, so the command works only with code that is already in
  // the page.
  await page.context().setOffline(true)
  // The wait starts before the command, or the download could pass unnoticed.
  const file = page.waitForEvent('download')
  await own.command('spdf')
  expect((await file).suggestedFilename()).toBe('Test.pdf')
  await page.context().close()
})

test('a new drawing is made in a chosen project, and opens', async () => {
  const { page } = user
  // The promise's constructor puts its resolver here at once. Once released, `held` stays
  // resolved, so only the first round of the loop is really held back.
  let letGo = () => {}
  const held = new Promise<void>((resolve) => (letGo = resolve))
  await page.route(`**/${projectEndpoints.addDrawing.path}`, async (route) => {
    await held
    await route.continue()
  })
  for (const { cmd, button, name } of [
    { cmd: 'new', button: '', name: 'Garage' },
    { cmd: 'saveas', button: 'Save', name: 'Second house' },
  ]) {
    await user.command(cmd)
    const dialog = page.locator('.dialog-copy-to')
    await dialog.getByLabel('Name', { exact: true }).fill(name)
    const opened = page.waitForEvent('popup')
    if (button) await dialog.getByRole('button', { name: button }).click()
    // The second one comes while the server is at work.
    else for (const key of ['Enter', 'Enter']) await page.keyboard.press(key)
    letGo()
    const other = await opened
    await other.waitForFunction(() => window.VelmoraApp?.drawing?.finished)
    const { drawn, title } = await other.evaluate(() => {
      const { drawing } = window.VelmoraApp!
      return { drawn: drawing!.entities().length > 0, title: drawing!.attrs.name }
    })
    // A new drawing is empty, while a saved copy has the entities of the floor plan.
    expect([title, drawn]).toEqual([name, cmd === 'saveas'])
    await other.close()
    await dialog.waitFor({ state: 'detached' })
  }
  const { body } = await program.server.ask(drawingEndpoints.drawings)
  // Enter was pressed twice while the request was held, and still only one drawing may exist.
  expect(body.filter(({ name }) => name === 'Garage')).toHaveLength(1)
  expect(user.errors).toEqual([])
})
