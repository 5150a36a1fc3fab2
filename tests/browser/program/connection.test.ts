/*
 * Tests what a page does when the server goes away, comes back, passes on the work of others,
 * changes rights or has been updated. The two tests that kill the server start a program of their
 * own, because the others share the one from beforeAll. Most steps wait by polling the page, since
 * news from the server arrives at no fixed moment. The number of entities tells whether work was
 * kept: the plan has three lines, and whatever is drawn adds to them.
 */
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'
import { beside, green, line, onGreen, plan } from '../plan.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

test('a server that stays away is told of; the question goes when it is back, or lets one go on reading', async () => {
  const patience = { timeout: 20_000 }
  const own = await startProgram({ process: true })
  const { id } = await own.server.newDrawing(plan)
  const window = await own.open(id)
  const { page } = window
  // With this clock the test can let many seconds pass in the page without waiting for them
  // itself.
  await page.clock.install()
  const question = page.getByRole('dialog', { name: 'No connection' })
  const stayAway = async () => {
    await own.server.kill()
    // Each round lets ten seconds pass in the page and then looks for the question, for up to 20
    // real seconds.
    await expect
      .poll(async () => {
        await page.clock.runFor(10_000)
        return question.count()
      }, patience)
      .toBe(1)
  }
  await stayAway()
  // Somebody was typing a length.
  await page.keyboard.press('Enter')
  // The Enter meant for something else must not answer the question, so it still has to stand
  // there a second later.
  await page.clock.runFor(1000)
  expect(await question.count()).toBe(1)
  await own.server.restart()
  await expect
    .poll(async () => {
      await page.clock.runFor(3000)
      return question.count()
    }, patience)
    .toBe(0)
  await stayAway()
  await question.getByRole('button', { name: 'Only read from now on' }).click()
  // The question takes a moment to go, and hears the keys until then.
  await expect
    .poll(async () => {
      await page.clock.runFor(1000)
      // The sum is 0 when both the question and the button for drawing lines are gone.
      return (await question.count()) + (await page.getByRole('button', { name: 'Line', exact: true }).count())
    }, patience)
    .toBe(0)
  // The button is gone, but the command can still be typed, and has to be answered with a message.
  await window.command('l')
  await page.getByText('This drawing is open for reading only.').waitFor()
  await own.close()
})

test('what is drawn without a server is kept, and an undo pressed meanwhile takes nothing away later', async () => {
  const own = await startProgram({ process: true })
  const { id } = await own.server.newDrawing(plan)
  const window = await own.open(id)
  const { page } = window
  const kept = () =>
    page.evaluate(() => {
      const drawing = self.VelmoraApp?.drawing
      return [drawing?.entities().length, drawing?.transactionQueue.state]
    })
  const tool = page.getByRole('button', { name: 'Versions', exact: true })
  // Measured before the server stops, to show later that the message about kept changes does not
  // push the tools aside.
  const place = await tool.boundingBox()
  await own.server.kill()
  // Whatever asks the server in vain warns, and closing that leaves the page where it is.
  await page.evaluate(() => void self.VelmoraApp?.apiService.getSymbolByIds([]).catch(() => undefined))
  const warning = page.getByRole('dialog', { name: 'Warning' })
  await warning.waitFor()
  await page.keyboard.press('Enter')
  // This click needs the warning to be open still, so it also shows that the Enter before it
  // closed nothing.
  await warning.getByRole('button', { name: 'OK' }).click()
  await window.command('l')
  for (const point of [onGreen, beside]) await window.click(point)
  await page.keyboard.press('Enter')
  await page.getByText('Your changes are kept').waitFor()
  expect(await tool.boundingBox(), 'where the tools stand beside the message').toEqual(place)
  await page.keyboard.press('Control+z')
  await page.getByText('Undo and redo work again').waitFor()
  await own.server.restart()
  // Three lines of the plan and the new one make 4. The undo pressed without a server would have
  // left 3, had it been carried out late.
  await expect.poll(kept, { timeout: 30_000 }).toEqual([4, 'idle'])
  await page.keyboard.press('Control+z')
  // With the server back, undo works as usual and takes the new line away: 4 becomes 3.
  await expect.poll(kept).toEqual([3, 'idle'])
  await own.close()
})

test('a page that is closed while somebody draws takes nothing along', async () => {
  const { id } = await program.server.newDrawing(plan)
  const first = await program.open(id, { prepare: async () => undefined })
  // The later pages open in the same context and so share its storage; a fresh context would know
  // nothing of what the closed pages left there.
  const context = first.page.context()
  await first.command('l')
  for (const point of [onGreen, beside]) await first.click(point)
  // Closed right after the second click, with no wait for anything to be saved.
  await first.page.close()
  const second = await program.open(id, { context })
  await second.command('t')
  await second.click(beside)
  await second.page.locator('.text-editor-field').waitFor({ state: 'attached' })
  await second.page.keyboard.type('Roof')
  // The text editor is still open here, and 'Roof' must become an entity all the same.
  await second.page.close()
  const third = await program.open(id, { context })
  const types = () => third.page.evaluate(() => window.VelmoraApp?.drawing?.entities().map(({ typeName }) => typeName))
  await expect.poll(types).toEqual([...plan.map(({ typeName }) => typeName), 'line', 'multiText'])
  await context.close()
})

test('what a colleague draws appears at once', async () => {
  const { server } = program
  const { id, layerId } = await server.newDrawing(plan)
  const window = await program.open(id)
  const { typeName: _line, ...attrs } = line(0, 250, 1000, 250, green)
  // The id is built from that of the drawing without its first two characters: 'x:12' would give
  // '4:12:900'.
  const payload = { ...attrs, id: `4:${id.slice(2)}:900`, parent_id: id, layerId }
  await server.commit(id, [{ action: 'create', type: 4, payload }])
  // The new line runs at height 250 from 0 to 1000 and so passes through the point beside, which
  // lies at (500, 250).
  await expect.poll(() => window.color(beside)).toEqual([0, 255, 0])
  await window.page.context().close()
})

test('whose right is taken away learns it, reads on and loses no step without a word', async () => {
  const { server } = program
  const { id, objects } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 600 }])
  const { token } = await server.addUser('nora')
  // Sends the whole list of members each time. Called without a right it sends an empty list,
  // which shuts nora out.
  const share = (...rights: ('read' | 'edit')[]) =>
    server.ask(drawingEndpoints.setAccess, {
      path: { id },
      body: { isPublic: false, members: rights.map((right) => ({ account: 'nora', right })) },
    })
  await share('edit')
  const nora = await program.open(id, {
    prepare: (context) => program.signIn(context, token),
  })
  const { page } = nora
  // Only then the server knows whom to tell.
  await page.waitForFunction(() => (window.VelmoraApp?.drawing?.transactionQueue as any)?.heardAt)
  await share('read')
  await page.getByText('From now on you may only read this drawing.').waitFor()
  await page.keyboard.press('Escape')
  await expect.poll(() => page.getByRole('button', { name: 'Line', exact: true }).count()).toBe(0)
  // The line runs from (0, 0) to (1000, 600), so this click at (500, 300) hits its middle, and
  // Delete would have something to erase.
  await nora.click({ x: 500, y: 300 })
  await page.keyboard.press('Delete')
  await page.getByText('This drawing is open for reading only.').waitFor()
  expect(await page.evaluate(() => window.VelmoraApp?.drawing?.entities().map((entity) => entity.id))).toEqual(objects)
  await share()
  await page.getByText('You may no longer open this drawing.').waitFor()
  await page.context().close()
})

test('a page whose program was updated on the server says what to do', async () => {
  const { id } = await program.server.newDrawing(plan)
  const editor = await program.open(id)
  const { page } = editor
  // Set up once the editor is open: what it has loaded goes on working, while any asset asked for
  // from now on is answered with 404.
  await page.route('**/assets/*', (route) => route.fulfill({ status: 404 }))
  await page.route('**/editor.html', (route) => route.fulfill({ body: '<script src="/assets/newer.js"></script>' }))
  // What it needs only now is gone there.
  await editor.command('D')
  await page.getByText('The program was updated').first().waitFor()
  await page.context().close()
})
