/*
 * Follows a comment between two users who have the same drawing open: the owner writes it with a
 * mention and a voice message, and the colleague sees, plays, answers and resolves it. In between,
 * requests are made to fail and to wait, to check what becomes of a text that is being sent. The
 * last part places a voice message with the drawing tools. The steps build on each other, as the
 * expected counts include the comments made before.
 */
import type { BrowserContext } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { type EditorWindow, type Program, startProgram, THIS_MACHINE } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram({ host: THIS_MACHINE })
})
afterAll(() => program?.close())

/**
 * Pictures are taken only where SHOTS names a folder; otherwise `shot` does nothing.
 */
const shots = process.env.SHOTS
const shot = async (window: EditorWindow, name: string) => shots && window.screenshot(`${shots}/${name}.png`)

test('colleagues see a comment at once, with voice and mention, answer and resolve it', async () => {
  const { server } = program
  const { id } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 600 }])
  const bob = await server.addUser('bobby')
  const members = [{ account: 'bobby', right: 'edit' as const }]
  await server.ask(drawingEndpoints.setAccess, { path: { id }, body: { isPublic: false, members } })
  const prepare = (context: BrowserContext) => program.signIn(context, bob.token)
  const owner = await program.open(id)
  const other = await program.open(id, { prepare })
  // Errors from the time of opening are left out of the check at the end.
  const { length: before } = other.errors

  const { page } = owner
  await owner.command('cmt')
  await page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
  await owner.click({ x: 300, y: 300 })
  const input = page.getByRole('textbox', { name: 'Write a comment' })
  await input.waitFor()
  // The text is typed with the bare keyboard, which reaches the field only when it has the focus.
  await expect.poll(() => input.evaluate((element) => element === document.activeElement)).toBe(true)
  await page.keyboard.type('Too narrow, @bo')
  await page.getByRole('option', { name: 'bobby' }).waitFor()
  await shot(owner, 'mention')
  // With the list of names open, Enter takes `bobby` and does not send the comment yet.
  await page.keyboard.press('Enter')
  // Typed as plain characters, and the card of the colleague must show the tags as text, not as
  // bold type.
  await page.keyboard.type('<b>look</b>')
  await page.getByRole('button', { name: 'Record a voice message' }).click()
  // Waits for the first second, so that there is something to play later.
  await page.getByRole('timer').getByText('0:01').waitFor()
  await page.getByRole('button', { name: 'Stop recording' }).click()
  await shot(owner, 'composed')
  await page.getByRole('button', { name: 'Send', exact: true }).click()

  const mark = other.page.getByRole('button', { name: 'Comment by owner' })
  await mark.waitFor()
  await shot(other, 'mark')
  await mark.click()
  const card = other.page.getByRole('region', { name: 'Comment' })
  await card.getByText('<b>look</b>').waitFor()
  await expect.poll(() => card.getByText('@bobby').count()).toBe(1)
  await card.getByRole('button', { name: 'Play' }).click()
  // The button changes to `Pause` once the message is playing.
  await card.getByRole('button', { name: 'Pause' }).waitFor()
  await card.getByRole('textbox').click()
  await other.page.keyboard.type('It is 90 now')
  await shot(other, 'card')
  await other.page.keyboard.press('Enter')

  await page.getByRole('button', { name: 'Comments', exact: true }).click()
  const list = page.getByRole('complementary', { name: 'Comments' })
  await list.getByText('It is 90 now').waitFor()
  await shot(owner, 'list')

  const whole = list.getByRole('textbox', { name: 'Write a comment' })
  // Every request to the hub fails from here on. The text must stay in the field, and the list
  // must keep its single comment.
  await page.route('**/exchangeHub/**', (route) => route.abort())
  await whole.click()
  await page.keyboard.type('Which floor?')
  await page.keyboard.press('Enter')
  await page.getByText('The server did not answer').first().waitFor()
  expect([await whole.textContent(), await list.getByRole('article').count()]).toEqual(['Which floor?', 1])
  await page.unroute('**/exchangeHub/**')
  // The next one is begun while the server takes its time.
  let letGo = () => {}
  // The function given to a promise runs at once, so `letGo` is already the real one when the
  // route begins to wait.
  const held = new Promise<void>((resolve) => (letGo = resolve))
  await page.route('**/exchangeHub/**', async (route) => {
    await held
    await route.continue()
  })
  await whole.press('Enter')
  // Typed while the first text is still on its way. When the answer arrives, the field may lose
  // only what was sent, so `And` has to remain.
  await page.keyboard.type('And')
  letGo()
  await expect.poll(() => list.getByRole('article').count()).toBe(2)
  expect(await whole.textContent()).toBe('And')

  // Of the two comments in the list the resolved one goes, and `Which floor?` stays.
  await card.getByRole('button', { name: 'Resolve' }).click()
  await expect.poll(() => list.getByRole('article').count()).toBe(1)
  await list.getByText('Which floor?').waitFor()
  await shot(other, 'resolved')
  await shot(owner, 'empty')

  await page.keyboard.press('Escape')
  await owner.command('cmd')
  await page.getByRole('toolbar', { name: 'Draw a comment' }).waitFor()
  await owner.command('v')
  await owner.click({ x: 400, y: 200 })
  await page.getByRole('region', { name: 'Voice' }).getByRole('button', { name: 'Record' }).click()
  await page.getByRole('timer').getByText('0:01').waitFor()
  await page.getByRole('button', { name: 'Stop recording' }).click()
  await page.getByRole('button', { name: 'Place it' }).click()
  await page.getByRole('button', { name: 'Delete', exact: true }).first().waitFor()
  await shot(owner, 'voice')
  await page.getByRole('toolbar', { name: 'Draw a comment' }).getByRole('button', { name: 'Send' }).click()
  await expect.poll(() => mark.count()).toBe(2)
  await shot(other, 'voice-placed')
  expect(other.errors.slice(before)).toEqual([])
  // The requests that were aborted on purpose leave ERR_FAILED among the errors.
  expect(owner.errors.filter((error) => !error.includes('ERR_FAILED'))).toEqual([])
}, 120_000)
