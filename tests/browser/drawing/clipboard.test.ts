/*
 * Copies, cuts and pastes through the browser's clipboard, between two drawings and within one.
 * Both drawings of the first test hold a block of the same name but of different length, so the
 * width of an entity tells which definition it shows. Pasting therefore asks a question, and the
 * test answers it both ways. Results are read as rows of layer, lower left corner and width, and
 * are polled because copying and pasting finish later than the key press.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { type EditorWindow, type Program, startProgram, THIS_MACHINE } from '../helper.ts'

let program: Program
beforeAll(async () => {
  // Browsers offer navigator.clipboard only in a secure context, and over plain http only a
  // loopback host counts as one.
  program = await startProgram({ host: THIS_MACHINE })
})
afterAll(() => program?.close())

const frame = { typeName: 'line' as const, x1: 0, y1: 0, x2: 1000, y2: 0, color: '#ff0000' }

/** A drawing with a block "Door" of this length, on a layer of its own. */
async function drawingWithDoor(length: number, layer: string): Promise<string> {
  const { id: drawingId } = await program.server.newDrawing([frame])
  const { url, token } = program.server
  const client = await openHeadless({ url, token, drawingId, features: [core, line, block] })
  const t = client.transaction()
  const made = t.newLayer({ name: layer, color: '#00ff00', visible: true })
  // The nested line names no colour, so it appears in the green of the layer on which the block is
  // inserted.
  const nestedEntities = [{ typeName: 'line', x1: 0, y1: 0, x2: length, y2: 0 }]
  const door = t.newExtractByModel(client.drawing.createExtract<DbExtract>({ name: 'Door', nestedEntities }))
  const attrs = { extractId: door.selId, position: { x: 100, y: 200 }, layerId: made?.selId }
  t.newEntity('blockReference', attrs)
  await t.commit('door', undefined, undefined, true)
  client.close()
  return drawingId
}

const shown = (user: EditorWindow) =>
  user.page.evaluate(() =>
    window.VelmoraApp?.drawing?.entities().map((entity) => {
      const { minX, minY, maxX } = entity.bbox()
      return [entity.layer?.name, ...[minX, minY, maxX - minX].map(Math.round)]
    }),
  )

test('what is copied in one window is pasted in another, with its layer and its block; a table comes from outside', async () => {
  const one = await program.open(await drawingWithDoor(80, 'Doors'))
  const context = one.page.context()
  await context.grantPermissions(['clipboard-read', 'clipboard-write'], { origin: program.url })
  // Sharing the context gives the second window the clipboard permission granted just before.
  const two = await program.open(await drawingWithDoor(300, 'Walls'), { context })
  const answer = async (name: string) => {
    const dialog = two.page.getByRole('dialog')
    await dialog.getByRole('button', { name }).click()
    // Until the dialog is gone it could catch the mouse moves and clicks meant for the drawing.
    await dialog.waitFor({ state: 'detached' })
  }

  // A page may use the clipboard only while it has the focus, so the window in use is brought to
  // the front.
  await one.page.bringToFront()
  await one.click({ x: 150, y: 200 })
  await one.page.keyboard.press('Control+c')
  await expect.poll(() => one.page.locator('.commandLineBox').textContent()).toContain('Copied')

  // Another door has the name here. It stays, and the copy shows it.
  await two.page.bringToFront()
  await two.move({ x: 500, y: 100 })
  await two.page.keyboard.press('Control+v')
  await answer('Keep')
  // What is pasted hangs on the pointer from its next move on.
  const preview = async () => {
    // Two different points make sure that there is a real move in each round of polling. The
    // sample at x = 840 lies on a door of 300 pasted at 600, but beyond one of 80, which would end
    // at 680.
    for (const x of [590, 600]) await two.move({ x, y: 100 })
    return two.color({ x: 840, y: 100 })
  }
  await expect.poll(preview).toEqual([0, 255, 0])
  await two.click({ x: 600, y: 100 })
  const kept = [
    ['0', 0, 0, 1000],
    ['Walls', 100, 200, 300],
    ['Doors', 600, 100, 300],
  ]
  await expect.poll(() => shown(two)).toEqual(kept)

  // Replaced, every door of the drawing is the new one; and it is one step back.
  await two.page.keyboard.press('Control+v')
  await answer('Replace')
  await two.move({ x: 700, y: 250 })
  await two.click({ x: 700, y: 250 })
  // Only widths are compared: the frame keeps its 1000, while the two older doors shrink to 80
  // together with the new one.
  await expect.poll(async () => (await shown(two))?.map((row) => row[3])).toEqual([1000, 80, 80, 80])
  await two.page.keyboard.press('Control+z')
  await expect.poll(() => shown(two)).toEqual(kept)

  await two.page.evaluate(() => navigator.clipboard.writeText('Room\tArea\nKitchen\t12'))
  await two.page.keyboard.press('Control+v')
  // The click places the table, so it has to wait until the command has read the clipboard and
  // holds its data.
  await two.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig?.data)
  await two.click({ x: 200, y: 300 })
  await expect.poll(async () => (await shown(two))?.length).toBe(4)
  // What the server keeps is what was seen.
  const before = await shown(two)
  await two.page.reload()
  await two.rendered()
  expect(await shown(two)).toEqual(before)
  expect([...one.errors, ...two.errors]).toEqual([])
})

test('cut and pasted as a block in the same drawing', async () => {
  const { id } = await program.server.newDrawing([frame, { ...frame, x1: 100, x2: 300, y1: 200, y2: 200 }])
  const user = await program.open(id)
  await user.page.context().grantPermissions(['clipboard-read', 'clipboard-write'], { origin: program.url })
  await user.click({ x: 150, y: 200 })
  await user.page.keyboard.press('Control+x')
  await expect.poll(() => shown(user)).toHaveLength(1)
  await user.page.keyboard.press('Control+Shift+V')
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig?.data)
  await user.click({ x: 500, y: 100 })
  await expect
    .poll(() => shown(user))
    .toEqual([
      ['0', 0, 0, 1000],
      ['0', 500, 100, 200],
    ])
  // Moved by its grip it is one thing.
  await user.click({ x: 600, y: 100 })
  // Picks up the grip at the left end and sets it down 150 higher. A plain line would have moved
  // that end alone and kept its lowest point at 100; here the lower edge rises to 250 and the
  // width stays 200.
  await user.click({ x: 500, y: 100 })
  await user.click({ x: 500, y: 250 })
  await expect.poll(async () => (await shown(user))?.[1]).toEqual(['0', 500, 250, 200])
  expect(user.errors).toEqual([])
})
