/*
 * Checks that a drawing is shown from the picture kept in the browser while the server's data is
 * still on its way. The setup draws a field of lines, hatches, text and block references through a
 * headless client. The test then opens the drawing several times in one browser context, because
 * the kept picture has to outlive its window. `openEarly` holds the server's answer back, so that
 * what is read before `arrive` comes from the picture and what is read after it from the drawing
 * itself.
 */
import type { BrowserContext } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { type EditorWindow, type Program, type Rgb, startProgram, THIS_MACHINE } from '../helper.ts'

/** Fewer entities aren't worth a picture. */
const LINES = 1000
const red: Rgb = [255, 0, 0]
const green: Rgb = [0, 255, 0]
/** The middle of the first lines of the field. */
const lineAt = (i: number) => ({ x: 25, y: 20 * i })

let program: Program
let context: BrowserContext
let drawingId: string

beforeAll(async () => {
  program = await startProgram({ host: THIS_MACHINE })
  const { server, browser } = program
  context = await browser.newContext({ viewport: { width: 1000, height: 700 }, locale: 'en' })
  await program.signIn(context)
  drawingId = (await server.newDrawing()).id
  const client = await connect()
  const t = client.transaction()
  for (let i = 0; i < LINES; i++) {
    const [x, y] = [60 * Math.floor(i / 40), 20 * (i % 40)]
    t.newEntity('line', { x1: x, y1: y, x2: x + 50, y2: y, color: i < 40 ? '#ff0000' : '8' })
  }
  const square = [
    [0, 0],
    [150, 0],
    [150, 150],
    [0, 150],
  ]
  // Four lines around a square, as the text a hatch takes for its outline. The remainder leads the
  // last corner back to the first.
  const outline = (x: number) =>
    JSON.stringify([
      square.map(([dx, dy], i) => {
        const [ex, ey] = square[(i + 1) % 4]
        return { typeName: 'line', x1: x + dx, y1: 900 + dy, x2: x + ex, y2: 900 + ey }
      }),
    ])
  t.newEntity('hatch', { pathGraphics: outline(0), patternName: 'SOLID', solidFill: true, color: '3' })
  t.newEntity('hatch', { pathGraphics: outline(200), patternName: 'BRICK', patternScale: 20, patternAngle: 0 })
  t.newEntity('annotation', { format: 'Kept', fontSize: 100, position: { x: 400, y: 900 }, alignment: 'left' })
  // The circle has a colour of its own, while the letter takes that of the reference it is shown
  // by.
  const nestedEntities = [
    { typeName: 'circle', cx: 0, cy: 0, radius: 60, color: '5' },
    { typeName: 'annotation', format: 'M', fontSize: 40, position: { x: 0, y: 0 }, color: 'ByBlock' },
  ]
  const extract = t.newExtractByModel(client.drawing.createExtract<DbExtract>({ name: 'mark', nestedEntities }))
  client.drawing.addExtract(extract)
  for (const x of [800, 1000])
    t.newEntity('blockReference', { extractId: extract.selId, position: { x, y: 970 }, sx: 1, sy: 1, color: '2' })
  await t.commit('field', undefined, undefined, true)
  client.close()
})
afterAll(() => program?.close())

const connect = () => {
  const { url, token } = program.server
  return openHeadless({ url, token, drawingId, features: [core, line, circle, annotation, hatch, block] })
}

/** Until the picture on disk shows the drawing as it is. */
const kept = ({ page }: EditorWindow) =>
  page.waitForFunction((id) => {
    const { lastUpdate } = JSON.parse(localStorage.getItem(`cache-drawing-${id}`) ?? '{}')
    // Without the first check, a missing picture and a drawing that isn't loaded would both give
    // undefined and count as equal.
    return lastUpdate !== undefined && lastUpdate === window.VelmoraApp?.drawing?.attrs.lastUpdate
  }, drawingId)

const pixels = async (user: EditorWindow): Promise<Buffer> => {
  await user.frames()
  const text = await user.page.evaluate(() => {
    const { canvas } = window.VelmoraApp?.drawingView ?? {}
    const bytes = canvas?.readPixels(0, 0, canvas.width, canvas.height) ?? []
    // The bytes cross from the page as text with one character per byte, and latin1 turns each
    // character back into its byte.
    return Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')
  })
  return Buffer.from(text, 'latin1')
}
/**
 * Counts colour values, not pixels: one changed pixel can count up to four times. Values missing
 * in `b` don't count, so both buffers must have the same size.
 */
const differences = (a: Buffer, b: Buffer) => a.filter((value, i) => Math.abs(value - b[i]) > 40).length
/** On a busy machine the last slice of a picture may still be on its way. */
const looksLike = (window: EditorWindow, before: Buffer) =>
  expect.poll(async () => differences(await pixels(window), before), { timeout: 20_000 }).toBeLessThan(50)

/** Opens the drawing while the server takes its time. */
async function openEarly() {
  let answer = () => {}
  const answered = new Promise<void>((resolve) => {
    answer = resolve
  })
  // Requests for the drawing's data wait here until `arrive`. The route belongs to the shared
  // context, so `arrive` takes it off again before the next window sets its own.
  await context.route(/load-partial/, async (route) => {
    await answered
    await route.continue()
  })
  const window = await program.open(drawingId, { context, now: true })
  return {
    window,
    async pictured() {
      await window.page.locator('.loading-view.pictured').waitFor()
      // The first part of it is uncovered before the last one is there.
      await window.page.waitForFunction(() => globalThis.window.VelmoraApp?.drawing?.cacheGeoIdMap)
    },
    async arrive() {
      answer()
      await window.rendered()
      await context.unroute(/load-partial/)
    },
  }
}

test('a drawing shows as it was left while it is on its way, with what was changed since its picture was made', async () => {
  const first = await program.open(drawingId, { context })
  // The window may close only when the picture is stored, or the next one would have nothing to
  // show.
  await kept(first)
  const before = await pixels(first)
  await first.page.close()

  const { window, pictured, arrive } = await openEarly()
  await pictured()
  await looksLike(window, before)
  await arrive()
  await looksLike(window, before)

  // A colleague colours one line and the user deletes another: the rest of the picture is still good.
  const colleague = await connect()
  const t = colleague.transaction()
  const lines = colleague.drawing.entities()
  // Relies on the entities coming in the order they were made: lines[1] has y = 20, which is where
  // lineAt(1) looks.
  lines[1].updateAttrs((draft) => {
    draft.color = '#00ff00'
  })
  t.updateEntity(lines[1])
  await t.commit('color', undefined, undefined, true)
  await expect.poll(() => window.color(lineAt(1))).toEqual(green)
  await window.click(lineAt(3))
  await window.page.keyboard.press('Delete')
  await expect.poll(() => window.color(lineAt(3))).not.toEqual(red)
  // Both changes have to be in the stored picture before the window closes, because the next
  // window reads them from there.
  await kept(window)
  expect(window.errors).toEqual([])
  await window.page.close()

  const later = await openEarly()
  await later.pictured()
  expect(await later.window.color(lineAt(0))).toEqual(red)
  expect(await later.window.color(lineAt(1))).toEqual(green)
  expect(Math.max(...(await later.window.color(lineAt(3))))).toBeLessThan(80)
  await later.arrive()
  await later.window.page.close()

  // What changed while nobody was here shows as soon as the drawing does.
  const t2 = colleague.transaction()
  lines[0].updateAttrs((draft) => {
    draft.color = '#00ff00'
  })
  t2.updateEntity(lines[0])
  await t2.commit('color', undefined, undefined, true)
  const last = await openEarly()
  await last.pictured()
  // Red first proves that the old picture is on the screen; green after `arrive` proves that the
  // server's state has replaced it.
  expect(await last.window.color(lineAt(0))).toEqual(red)
  await last.arrive()
  expect(await last.window.color(lineAt(0))).toEqual(green)
  colleague.close()
}, 180_000)
