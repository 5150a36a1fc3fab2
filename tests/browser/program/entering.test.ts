/*
 * Walks the ways into the program in a real browser: addresses that lead nowhere, a form clicked
 * twice, a visitor who is not signed in, and a token in the address. One server with one drawing
 * is started for the whole run, and each test opens its own window on it. What a test adds to the
 * server is still there for the tests after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { answerTo, type Program, startProgram } from '../helper.ts'
import { plan } from '../plan.ts'

let program: Program
let drawingId: string

beforeAll(async () => {
  program = await startProgram()
  drawingId = (await program.server.newDrawing(plan)).id
})
afterAll(() => program?.close())

test.each([
  { of: 'no drawing in the address', address: '', text: 'The address names no drawing.' },
  { of: 'a drawing that does not exist', address: `&drawing=3:${'0'.repeat(32)}`, text: 'There is no such drawing.' },
])('$of is said in words', async ({ address, text }) => {
  const window = await program.open(drawingId, { now: true })
  await window.page.goto(`${program.url}/editor.html?key=editor${address}`)
  await window.page.getByText(text).waitFor()
  await window.page.context().close()
})

test('a form is sent once, however often it is clicked before the answer is there', async () => {
  const { server } = program
  const { page } = await program.open(drawingId, { now: true })
  // An old address has words and a way back.
  await page.goto(`${program.url}/no/such/page`)
  await page.getByText('This does not exist any more.').waitFor()
  await page.getByRole('link', { name: 'Drawings' }).click()
  // Holding the answer back for half a second puts the second click in the time when the first is
  // still unanswered. With maxRedirects at 0 the redirect is passed on, so the browser itself
  // changes the page.
  await page.route('**/drawings', async (route) => {
    const response = await answerTo(route, { maxRedirects: 0 })
    await new Promise((resolve) => setTimeout(resolve, 500))
    await route.fulfill({ response })
  })
  await page.getByLabel('Name of a new drawing').fill('Twice')
  await page.getByRole('button', { name: 'New drawing' }).dblclick()
  await page.waitForURL('**/editor.html?**')
  // The server is asked, because a form sent twice would leave two drawings even if the page
  // showed one.
  const { body } = await server.ask(drawingEndpoints.drawings)
  expect(body.filter(({ name }) => name === 'Twice')).toHaveLength(1)
})

test('whoever is not signed in is led to the sign-in page and back', async () => {
  // A new context has no cookies, so the server can't know this visitor.
  const context = await program.browser.newContext()
  const page = await context.newPage()
  await page.goto(`${program.url}/editor.html?key=editor&drawing=${drawingId}`)
  await page.waitForURL('**/login?**')
  expect(new URL(page.url()).searchParams.get('RedirectUrl')).toContain(drawingId)
  await context.close()
})

test('a token does not stay in the address, and nothing but this window keeps it', async () => {
  const window = await program.open(drawingId, { query: `&token=${program.server.token}` })
  expect(window.page.url()).not.toContain('token')
  // The spread copies the stored entries into a plain object that can be turned into text. Only
  // localStorage is read, as other windows share it.
  const kept = await window.page.evaluate(() => JSON.stringify({ ...localStorage }))
  expect(kept).not.toContain(program.server.token)
  await window.page.context().close()
})
