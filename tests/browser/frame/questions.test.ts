/*
 * Makes sure that the Enter which brings up a question is not taken for its answer as well. A
 * headless client first writes a block named Door into an empty drawing; the browser then tries to
 * create another of that name and is asked what to do.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

test('the key that leads to a question does not answer it; the next one means the answer that stands out', async () => {
  const { id: drawingId } = await program.server.newDrawing()
  const { url, token } = program.server
  const client = await openHeadless({ url, token, drawingId, features: [core, line, block] })
  const t = client.transaction()
  const nestedEntities = [{ typeName: 'line', x1: 0, y1: 0, x2: 100, y2: 0 }]
  t.newExtractByModel(client.drawing.createExtract<DbExtract>({ name: 'Door', nestedEntities }))
  await t.commit()
  // The block is committed before the window opens, so the name is already taken there.
  await client.close()

  const window = await program.open(drawingId)
  const { page } = window
  await window.command('createBlock')
  const name = page.getByRole('textbox', { name: 'Name' })
  await name.fill('Door')
  await name.press('Enter')
  const leave = page.getByRole('button', { name: 'Leave it' })
  await leave.waitFor()
  // Enter presses the button that has the focus, so the second one may only come once "Leave it"
  // has it.
  await expect.poll(() => leave.evaluate((button) => button === document.activeElement)).toBe(true)
  await page.keyboard.press('Enter')
  await leave.waitFor({ state: 'detached' })
  // Nothing was redefined: the dialog still asks for a name.
  expect(await name.inputValue()).toBe('Door')
})
