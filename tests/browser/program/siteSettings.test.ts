/*
 * Checks the editor under page settings and user data that the server does not supply itself.
 * `site` returns a preparation for a browser context, which has to run before the page opens, and
 * both tests use it on one drawing made at the start. The first test matches a user to an
 * organisation; the second follows a visitor from the redirect to sign-in up to drawing under an
 * accepted name.
 */
import type { BrowserContext } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SessionUser } from '#common/protocol/records.ts'
import type { PageSettings } from '#pages/editor/pageSettings.ts'
import { tellPage } from '#testing/browserWindows.ts'
import { answerTo, type Program, startProgram } from '../helper.ts'
import { plan } from '../plan.ts'

let program: Program
let drawingId: string

beforeAll(async () => {
  program = await startProgram()
  drawingId = (await program.server.newDrawing(plan)).id
})
afterAll(() => program?.close())

/** What a site may say in its page, and of whoever opens it. Our server does neither. */
const site = (settings: PageSettings, user: Partial<SessionUser>) => async (context: BrowserContext) => {
  await tellPage(context, settings)
  await context.route('**/auth/session', async (route) => {
    const response = await answerTo(route)
    // A failed answer passes through unchanged, so a refused session stays refused.
    if (!response.ok()) return route.fulfill({ response })
    const session = await response.json()
    // The later spread wins: `{ organization: 'Office' }` replaces that one field and leaves the
    // rest of the server's user as it was.
    return route.fulfill({ response, json: { ...session, user: { ...session.user, ...user } } })
  })
}

test('the members of one organisation choose for batch processing', async () => {
  const prepare = site({ batchProcessingOrganization: 'Office' }, { organization: 'Office' })
  const window = await program.open(drawingId, { prepare, width: 1400 })
  const { page } = window
  await window.tool('Home', 'Batch choice')
  await page.getByRole('button', { name: 'Select: Region to replace' }).click()
  // Page pixels: the two clicks below lie 200 apart across and 150 down, and together give the
  // region.
  const at = (x: number, y: number) => page.mouse.click(x, y)
  await at(700, 300)
  await at(900, 450)
  // Waiting for this mark makes sure both points were taken before Escape is pressed.
  await page.getByRole('listitem').filter({ hasText: 'Region to replace' }).getByText('Selected').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('listitem').filter({ hasText: 'Region to replace' }).waitFor({ state: 'detached' })
  expect(window.errors).toEqual([])
  await page.context().close()
})

test('a visitor is sent to the sign-in page with his link; once he is let in, he draws when he has a name', async () => {
  const context = await program.browser.newContext({ locale: 'en' })
  // Settings and route must be in place before `goto`, since the page needs them while loading.
  await site({ visitors: true }, {})(context)
  const page = await context.newPage()
  await page.goto(`${program.url}/editor.html?key=editor&drawing=${drawingId}&link=L1&password=secret`)
  await page.waitForURL('**/login?**')
  const query = Object.fromEntries(new URL(page.url()).searchParams)
  expect(query).toMatchObject({ drawingId, link: 'L1', password: 'secret' })
  // The password travels as its own parameter but must stay out of the address used after a failed
  // sign-in.
  expect(query.FailedRedirectUrl).not.toContain('secret')
  // `searchParams` decodes one level only, so the id inside this nested address is still encoded.
  expect(query.RedirectUrl).toContain(encodeURIComponent(drawingId))
  await context.close()

  const asked: unknown[] = []
  // Used up in order, one for each request: Eva is taken and Eva 2 offered, then Eva 2 is
  // accepted. A third request would find no answer left.
  const answers: object[] = [{ conflict: true, usable: 'Eva 2', browserId: 'b1' }, { conflict: false }]
  const window = await program.open(drawingId, {
    width: 1400,
    async prepare(context) {
      await site({ visitors: true }, { type: 'anonymous', displayName: 'Visitor' })(context)
      await context.route('**/comment/visitor', (route) => {
        asked.push(route.request().postDataJSON())
        return route.fulfill({ json: answers.shift() })
      })
    },
  })
  // The callback runs in the page, but for the type checker the local `window` hides the global
  // one, hence `globalThis.window`. The result is undefined while no command runs.
  const running = () => window.page.evaluate(() => globalThis.window.VelmoraApp?.editor?.activeCmdSpec?.cmd)
  await window.command('CMH')
  await window.page.getByLabel('Name').fill('Eva')
  await window.page.getByRole('button', { name: 'OK' }).click()
  await window.page.getByRole('button', { name: 'Take another name' }).click()
  // Taking the offered name only fills the field; the command waits for the second OK.
  expect(await running()).toBeUndefined()
  await expect.poll(() => window.page.getByLabel('Name').inputValue()).toBe('Eva 2')
  await window.page.getByRole('button', { name: 'OK' }).click()
  await expect.poll(running).toBe('HandDrawCmd')
  // Both names were sent, in this order and with the drawing's id, so the offered name was asked
  // for too and not just assumed free.
  expect(asked).toEqual(['Eva', 'Eva 2'].map((display_name) => ({ drawing_id: drawingId, display_name })))
  expect(window.errors).toEqual([])
  await window.page.context().close()
})
