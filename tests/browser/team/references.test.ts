/*
 * Drives browser windows against one running program and checks that references, pictures, library
 * symbols and sheet windows show up as placed. Drawings are made through the server, commands are
 * typed or triggered in the page, and results are read back as kinds of entities or as the colour
 * at a point. The tests share the program but make drawings of their own. Several clicks wait
 * until the command's `jig` has reached a certain question, because one that comes sooner could
 * miss it.
 */
import { deflateSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { batchEndpoints } from '#common/protocol/batches.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import { type EditorWindow, type Program, type Rgb, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
// If the start failed, `program` is still unset, and `?.` keeps a second error from covering the
// first.
afterAll(() => program?.close())

const red: Rgb = [255, 0, 0]

/**
 * Sorted, so the order in which entities arrive doesn't matter. Without a drawing it gives
 * undefined, and the polls around it try again.
 */
const kinds = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    window.VelmoraApp?.drawing
      ?.entities()
      .map(({ typeName }) => typeName)
      .sort(),
  )

async function start({ page }: EditorWindow, name: string): Promise<void> {
  await page.keyboard.type(name)
  await page.keyboard.press('Enter')
  await page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
}

/** As the list of references does it. */
const attach = ({ page }: EditorWindow, id: string) =>
  page.evaluate((drawingId) => {
    // The id comes in as an argument because this function runs in the page and can't see the
    // variables of the test.
    window.VelmoraApp?.triggerCmd({ cmd: 'insertExternalReference', attrs: { props: { drawingId } } })
  }, id)

/** A picture of one colour. */
function png([r, g, b]: Rgb, size: number): Buffer {
  // The lookup table for CRC-32, which PNG asks for at the end of each chunk. For n = 128, seven
  // shifts leave 1 and the eighth step turns that into 0xedb88320.
  const table = Array.from({ length: 256 }, (_, n) => {
    let c = n
    for (let k = 0; k < 8; k++) c = c & 1 ? 0xedb88320 ^ (c >>> 1) : c >>> 1
    return c >>> 0
  })
  const chunk = (type: string, data: Buffer) => {
    const body = Buffer.concat([Buffer.from(type), data])
    // The checksum covers the type and the data but not the length in front of them.
    const crc = body.reduce((c, byte) => table[(c ^ byte) & 255] ^ (c >>> 8), 0xffffffff) ^ 0xffffffff
    const [length, end] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(data.length)
    // XOR gives signed numbers in JavaScript, and `writeUInt32BE` throws on a negative one, hence
    // the `>>> 0`.
    end.writeUInt32BE(crc >>> 0)
    return Buffer.concat([length, body, end])
  }
  const head = Buffer.alloc(13)
  head.writeUInt32BE(size, 0)
  head.writeUInt32BE(size, 4)
  // Eight bits per channel and colour type 2, which is plain RGB. The last three bytes stay 0: the
  // usual compression and filter methods, no interlacing.
  head.set([8, 2], 8)
  // Each row starts with a filter byte, 0 for none. At size 100 a row has 1 + 300 bytes.
  const row = Buffer.from([0, ...Array.from({ length: size }, () => [r, g, b]).flat()])
  const rows = deflateSync(Buffer.concat(Array.from({ length: size }, () => row)))
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([signature, chunk('IHDR', head), chunk('IDAT', rows), chunk('IEND', Buffer.alloc(0))])
}

test('another drawing, a picture and a symbol of the library come in, and everybody sees them', async () => {
  const site = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 200, y2: 0, color: '#ff0000' }])
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 600 }])
  const anna = await program.open(id)
  const ben = await program.open(id)

  await attach(anna, site.id)
  await anna.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig?.question?.key === 'point')
  await anna.click({ x: 100, y: 400 })
  await expect.poll(() => kinds(ben)).toEqual(['externalReference', 'line'])
  // The red line is 200 long and starts at the clicked point, so it runs from x 100 to 300 at y
  // 400, and this is its middle.
  await expect.poll(() => ben.color({ x: 200, y: 400 })).toEqual(red)

  // The wait begins before the command that opens the chooser; begun afterwards, it could miss the
  // event.
  const chooser = anna.page.waitForEvent('filechooser')
  await anna.command('im')
  await (await chooser).setFiles({ name: 'red.png', mimeType: 'image/png', buffer: png(red, 100) })
  await anna.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig?.currentStage === 1)
  await anna.click({ x: 700, y: 200 })
  await anna.command('')
  await expect.poll(() => kinds(ben)).toEqual(['externalReference', 'line', 'oleImage'])
  await expect.poll(() => ben.color({ x: 720, y: 220 })).toEqual(red)

  for (const x of [100, 400]) {
    await start(anna, 'i')
    await anna.command('A4 横式')
    await anna.page.waitForFunction(
      () => (window.VelmoraApp?.editor?.activeCmd as any)?.jig?.question?.key === 'position',
    )
    await anna.click({ x, y: 100 })
  }
  const symbols = () => ben.page.evaluate(() => window.VelmoraApp?.drawing?.dataStore.getSymbols().length)
  await expect.poll(() => kinds(ben)).toEqual(['externalReference', 'frame', 'frame', 'line', 'oleImage'])
  // Two frames were placed, yet they share one symbol: placing it again must not bring in a second
  // copy.
  expect(await symbols()).toBe(1)
  expect([anna.errors, ben.errors]).toEqual([[], []])
}, 120_000)

test('a picture is seen in another drawing into which it was pasted, and in a reference to that one', async () => {
  const { server } = program
  const body = new FormData()
  body.set('file', new File([new Uint8Array(png(red, 10))], 'red.png', { type: 'image/png' }))
  const { body: stored } = await server.ask(fileEndpoints.uploadFile, { body: body as never })
  // Nothing but its record came along.
  const picture = { typeName: 'oleImage' as const, x: 0, y: 100, width: 100, height: 100, angle: 0, href: stored.data }
  const plan = await server.newDrawing([picture])
  const site = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 600 }])
  const anna = await program.open(plan.id)
  // The picture has y 100 and height 100 and is seen at y 50, so it reaches down from its y, not
  // up.
  await expect.poll(() => anna.color({ x: 50, y: 50 })).toEqual(red)
  const ben = await program.open(site.id)
  await attach(ben, plan.id)
  await ben.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig?.question?.key === 'point')
  await ben.click({ x: 100, y: 400 })
  // The reference moves everything by 100,400, so the point 50,50 of the plan is looked for here.
  await expect.poll(() => ben.color({ x: 150, y: 450 })).toEqual(red)
  expect([anna.errors, ben.errors]).toEqual([[], []])
})

test('a rectangle on a sheet becomes a window onto the model, at the ratio that is typed', async () => {
  const { server } = program
  const { id, layerId } = await server.newDrawing([
    { typeName: 'line', x1: 0, y1: 500, x2: 2000, y2: 500, color: '#ff0000' },
    { typeName: 'line', x1: 1000, y1: 0, x2: 1000, y2: 1000, color: '#ff0000' },
  ])
  // Two numbers, one for the sheet and one for the line on it, since each identifier is built from
  // type, drawing and number.
  const { body: indexes } = await server.ask(batchEndpoints.nextIds, { body: { drawingId: id, num: 2 } })
  const sheet = buildId(TypeEnum.layout, id, indexes.result[0])
  const frame = { id: buildId(TypeEnum.line, id, indexes.result[1]), parent_id: sheet, layerId }
  await server.commit(id, [
    { action: 'create', type: TypeEnum.layout, payload: { id: sheet, parent_id: id, name: 'Plan' } },
    { action: 'create', type: TypeEnum.line, payload: { ...frame, x1: 0, y1: 0, x2: 420, y2: 290 } },
  ])
  const anna = await program.open(id)
  await anna.page.getByRole('tab', { name: 'Plan' }).click()
  await anna.rendered()
  await start(anna, 'rec')
  for (const corner of [
    { x: 100, y: 200 },
    { x: 300, y: 100 },
  ])
    await anna.click(corner)
  await start(anna, 'vp')
  // A point on the left edge of the rectangle, which spans 100 to 300 by 100 to 200.
  await anna.click({ x: 100, y: 150 })
  const ratio = () =>
    anna.page.evaluate(() => {
      // The newest entity with a border is taken to be the window. Before it exists the result is
      // undefined, and the poll goes on.
      const made = window.VelmoraApp?.drawing?.activeEntities.findLast(({ attrs }) => attrs.border)
      return made && [made.attrs.innerHeight / made.attrs.height, made.attrs.height].map(Math.round)
    })
  // The model is 2000 by 1000 and the rectangle 200 by 100, so everything fits at 1:10.
  await expect.poll(ratio).toEqual([10, 100])
  await expect.poll(() => anna.color({ x: 200, y: 120 })).toEqual(red)

  await start(anna, 'vpr')
  await anna.click({ x: 100, y: 150 })
  await anna.command('20')
  // The part of the model that is shown stays 1000 high, so at 1:20 the window shrinks to 50.
  await expect.poll(ratio).toEqual([20, 50])
  // Shrunk about its centre 200,150, the window reaches from y 125 to 175, and the upright line
  // still crosses it here.
  expect(await anna.color({ x: 200, y: 170 })).toEqual(red)
  expect(anna.errors).toEqual([])
})
