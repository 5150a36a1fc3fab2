/*
 * Takes an attached drawing through its whole life with two users: one acts, and the other's
 * window must show the same reference and the same pixels. The drawing to attach is built on the
 * server, changed there and kept as a version, while the host drawing stays open. Every later step
 * needs the reference in the state the step before left it in.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { versionEndpoints } from '#common/protocol/versions.ts'
import { type EditorWindow, type Program, type Rgb, startProgram } from './helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const line = (y: number, more = {}) => ({ typeName: 'line' as const, x1: 0, y1: y, x2: 400, y2: y, ...more })
/**
 * Colours are alike when no channel differs by 40 or more, which leaves room for smoothed edges.
 */
const isLike = ([r, g, b]: Rgb, [r2, g2, b2]: Rgb) =>
  Math.max(Math.abs(r - r2), Math.abs(g - g2), Math.abs(b - b2)) < 40
const GROUND: Rgb = [33, 40, 48]

const references = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    window.VelmoraApp?.drawing
      ?.entities()
      .filter(({ typeName }) => typeName === 'externalReference')
      .map(({ attrs }) => attrs.extractId),
  )
/**
 * The name must match exactly, since "Load" would otherwise also match "Unload".
 */
async function choose({ page }: EditorWindow, name: string, entry: string): Promise<void> {
  await page.getByRole('button', { name: `More for ${name}` }).click()
  await page.getByRole('menuitem', { name: entry, exact: true }).click()
}

test('a drawing is attached, made pale, unloaded, compared with its newer version, switched to it and bound', async () => {
  const { server } = program
  const { body: site } = await server.ask(drawingEndpoints.createDrawing, { body: { name: 'Site' } })
  // An id is made of the type, the drawing's own part of its id and an index, so a test can name
  // an object before the server has seen it.
  const id = (index: number) => `${TypeEnum.line}:${site.id.split(':')[1]}:${index}`
  const create = (index: number, y: number) => ({
    action: 'create' as const,
    type: TypeEnum.line,
    payload: { id: id(index), parent_id: site.id, ...line(y, { color: '#ffffff' }) },
  })
  await server.commit(site.id, [create(10, 0), create(11, 100)])
  const host = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 600, color: '#0000ff' }])
  const anna = await program.open(host.id)
  const ben = await program.open(host.id)

  await anna.command('xa')
  await anna.page.getByRole('button', { name: 'Attach …' }).click()
  await anna.page.getByLabel('Search drawings').fill('sit')
  await anna.page.getByRole('option', { name: 'Site' }).click()
  await anna.page.getByRole('button', { name: 'OK' }).click()
  await anna.page.locator('.reference-picture img').waitFor()
  await anna.page.getByRole('button', { name: 'OK' }).click()
  // A click counts as the place only once the command asks for the point, so the test waits for
  // that question.
  await anna.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig?.question?.key === 'point')
  await anna.click({ x: 550, y: 100 })
  await expect.poll(() => references(ben)).toEqual([site.id])
  // Set down at (550, 100), the line at y 0 runs from x 550 to 950 at y 100, and this place lies
  // on it.
  const place = { x: 800, y: 100 }
  await expect.poll(async () => isLike(await ben.color(place), [255, 255, 255])).toBe(true)

  const opacity = anna.page.getByLabel('Transparency, percent')
  await opacity.fill('80')
  await opacity.press('Enter')
  // At 80 percent a fifth of the white remains over the ground: 33 + 0.2 × 222 is about 77, and
  // likewise 83 and 89. That is 44 away from the ground in red, just enough for isLike to tell
  // them apart.
  await expect.poll(async () => isLike(await ben.color(place), [77, 83, 89])).toBe(true)
  await choose(anna, 'Site', 'Unload')
  await expect.poll(async () => isLike(await ben.color(place), GROUND)).toBe(true)
  await choose(anna, 'Site', 'Load')
  await expect.poll(async () => isLike(await ben.color(place), [77, 83, 89])).toBe(true)

  // The author of the attached drawing goes on, and keeps a version.
  await server.commit(site.id, [{ action: 'destroy', type: TypeEnum.line, payload: id(11) }, create(12, 200)])
  const { body: version } = await server.ask(versionEndpoints.createVersion, {
    path: { id: site.id },
    body: { name: '1' },
  })
  await ben.page.getByText('There is a new version of "Site"').waitFor()
  await ben.page.getByRole('button', { name: 'Compare' }).click()
  await ben.page.getByText('Only in the other version (1)').waitFor()
  // The line at y 100 was erased and shows red at 200; the new one at y 200 shows green at 300.
  expect(isLike(await ben.color({ x: 800, y: 200 }), [255, 77, 79])).toBe(true)
  expect(isLike(await ben.color({ x: 800, y: 300 }), [73, 209, 124])).toBe(true)
  await ben.page.getByLabel('Hide everything else').click()
  await ben.page.getByRole('button', { name: 'Take the other version' }).click()
  // A version is a drawing with an id of its own, and the reference now leads to that one.
  await expect.poll(() => references(anna)).toEqual([version.versionDrawingId])
  await expect.poll(async () => isLike(await anna.color({ x: 800, y: 300 }), [77, 83, 89])).toBe(true)

  await ben.page.keyboard.press('Control+z')
  await expect.poll(() => references(anna)).toEqual([site.id])
  await expect.poll(() => anna.page.getByText('There is a newer version').count()).toBe(1)
  await choose(anna, 'Site', 'Take the latest version')
  await expect.poll(() => references(ben)).toEqual([version.versionDrawingId])

  await choose(anna, 'Site', 'Bind as a block')
  // Binding removes the reference but leaves its lines in the host, so the place at y 300 must not
  // fall back to the ground.
  await expect.poll(() => references(ben)).toEqual([])
  expect(isLike(await ben.color({ x: 800, y: 300 }), GROUND)).toBe(false)
  expect([...anna.errors, ...ben.errors]).toEqual([])
})
