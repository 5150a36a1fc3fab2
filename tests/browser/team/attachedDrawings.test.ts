/*
 * Attaches drawings to other drawings and checks, mostly by the colour of single pixels, what
 * users see of them. Each test builds its own site with `newSite`, places it in a host at a known
 * position and works out from that where its lines must appear. Changes are made in one window or
 * directly on the server and awaited in an open window, so the tests cover the way between users
 * too. The later tests go on to new versions, references nested in drawings and blocks, and
 * rights.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { versionEndpoints } from '#common/protocol/versions.ts'
import { type EditorWindow, type Program, type Rgb, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const line = (y: number, more = {}) => ({ typeName: 'line' as const, x1: 0, y1: y, x2: 400, y2: y, ...more })
/**
 * The channel that differs most decides, and 40 is already too much. That just keeps PALE apart
 * from GROUND: 77 - 33, 83 - 40 and 89 - 48 give 44, 43 and 41.
 */
const isLike = ([r, g, b]: Rgb, [r2, g2, b2]: Rgb) =>
  Math.max(Math.abs(r - r2), Math.abs(g - g2), Math.abs(b - b2)) < 40
/**
 * What a pixel shows where nothing is drawn, as after a reference was unloaded.
 */
const GROUND: Rgb = [33, 40, 48]

/**
 * The ids of the drawings that are attached, which change when a reference switches to a version.
 * A blockReference created with isXref appears here under the type name externalReference.
 */
const references = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    window.VelmoraApp?.drawing
      ?.entities()
      .filter(({ typeName }) => typeName === 'externalReference')
      .map(({ attrs }) => attrs.extractId),
  )
/**
 * The entry has to match exactly, since `Load` would otherwise find `Unload` as well.
 */
async function choose({ page }: EditorWindow, name: string, entry: string): Promise<void> {
  await page.getByRole('button', { name: `More for ${name}` }).click()
  await page.getByRole('menuitem', { name: entry, exact: true }).click()
}

const white = { color: '#ffffff' }

/** A drawing with two lines. Its author takes the upper one away and draws another when he keeps a version. */
async function newSite(name: string) {
  const { server } = program
  const { body: site } = await server.ask(drawingEndpoints.createDrawing, { body: { name } })
  // An id consists of type, drawing and index; the middle part is taken from the id of the site,
  // so that the line belongs to that drawing.
  const id = (index: number) => `${TypeEnum.line}:${site.id.split(':')[1]}:${index}`
  const create = (index: number, y: number) => ({
    action: 'create' as const,
    type: TypeEnum.line,
    payload: { id: id(index), parent_id: site.id, ...line(y, white) },
  })
  await server.commit(site.id, [create(10, 0), create(11, 100)])
  return {
    id: site.id,
    // Leaves one line on either side of a comparison: index 11 at height 100 is only in the old
    // state, index 12 at height 200 only in the new one. Both indexes are fixed, so this is meant
    // for one call per site.
    async newVersion(): Promise<string> {
      await server.commit(site.id, [{ action: 'destroy', type: TypeEnum.line, payload: id(11) }, create(12, 200)])
      const question = { path: { id: site.id }, body: { name: '1' } }
      // A version has a drawing id of its own, and this is what a reference points to after the
      // switch.
      return (await server.ask(versionEndpoints.createVersion, question)).body.versionDrawingId
    },
  }
}

const frame = { typeName: 'line' as const, x1: 0, y1: 0, x2: 1000, y2: 600, color: '#0000ff' }
/**
 * A site inserted at (550, 100) has its lower line from 550 to 950 at height 100, so this point
 * lies on it. The frame passes x = 800 at height 480, well away from it.
 */
const place = { x: 800, y: 100 }
/** White lines at 80 percent. */
const PALE: Rgb = [77, 83, 89]

test('a drawing is attached, made pale, unloaded and bound, and colleagues see it', async () => {
  const site = await newSite('Site')
  const host = await program.server.newDrawing([frame])
  const anna = await program.open(host.id)
  const ben = await program.open(host.id)
  // Looks at the window of the colleague, not at the one where the change is made, and waits
  // because the change has to travel there.
  const seen = async (color: Rgb) => expect.poll(async () => isLike(await ben.color(place), color)).toBe(true)

  await anna.command('xa')
  await anna.page.getByRole('button', { name: 'Attach …' }).click()
  await anna.page.getByLabel('Search drawings').fill('sit')
  await anna.page.getByRole('option', { name: 'Site', exact: true }).click()
  await anna.page.getByRole('button', { name: 'OK' }).click()
  await anna.page.locator('.reference-picture img').waitFor()
  await anna.page.getByRole('button', { name: 'OK' }).click()
  // A click counts as the insertion point only once the command asks for a point, so this waits
  // for that question.
  await anna.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig?.question?.key === 'point')
  await anna.click({ x: 550, y: 100 })
  await seen([255, 255, 255])
  expect(await references(ben)).toEqual([site.id])

  const opacity = anna.page.getByLabel('Transparency, percent')
  // At 80 percent a fifth of the white is left over the ground: 33 + 0.2 × 222 is about 77 for
  // red, as in PALE.
  await opacity.fill('80')
  await opacity.press('Enter')
  await seen(PALE)
  await choose(anna, 'Site', 'Unload')
  await seen(GROUND)
  await choose(anna, 'Site', 'Load')
  await seen(PALE)
  await choose(anna, 'Site', 'Bind as a block')
  // The lines stay visible but no longer belong to a reference, and they are fully white again.
  await expect.poll(() => references(ben)).toEqual([])
  await seen([255, 255, 255])
  expect([...anna.errors, ...ben.errors]).toEqual([])
})

test('whoever shows an older state hears of a new version, compares it and switches to it', async () => {
  const { server } = program
  const site = await newSite('Plot')
  const position = { x: 550, y: 100 }
  const placed = { sx: 1, sy: 1, sz: 1, rotate: 0, annos: [], edit: {} }
  const reference = { typeName: 'blockReference' as const, isXref: true, extractId: site.id, position, ...placed }
  const host = await server.newDrawing([frame, reference])
  // The window is open before the version is made, because the notice has to reach a running
  // editor.
  const ben = await program.open(host.id)
  const version = await site.newVersion()
  const notice = ben.page.getByText('There is a new version of "Plot"')
  await notice.waitFor()
  await ben.page.getByRole('button', { name: 'Compare' }).click()
  await ben.page.getByText('Only in the other version (1)').waitFor()
  // The site stands at height 100, so its line at 100 appears at 200 and the one at 200 appears at
  // 300. The first is missing from the new version and turns red, the second is new and turns
  // green.
  expect(isLike(await ben.color({ x: 800, y: 200 }), [255, 77, 79])).toBe(true)
  expect(isLike(await ben.color({ x: 800, y: 300 }), [73, 209, 124])).toBe(true)
  await ben.page.getByLabel('Hide everything else').click()
  await ben.page.getByRole('button', { name: 'Take the other version' }).click()
  await expect.poll(() => references(ben)).toEqual([version])
  await expect.poll(async () => isLike(await ben.color({ x: 800, y: 300 }), [255, 255, 255])).toBe(true)
  // Undo points the reference to the site again. The second half needs this, since only an
  // outdated reference can be announced and updated once more.
  await ben.page.keyboard.press('Control+z')
  await expect.poll(() => references(ben)).toEqual([site.id])

  const author = await program.open(site.id)
  await author.tool('Insert', 'New versions')
  await author.page.getByLabel('In other drawings').click()
  await author.page.getByText('attached 1 times').waitFor()
  await author.page.getByRole('button', { name: 'Tell their users' }).click()
  await notice.waitFor()
  await ben.page.getByRole('button', { name: 'Cancel' }).click()
  await ben.tool('Insert', 'New versions')
  await ben.page.getByRole('button', { name: 'Update all' }).click()
  await ben.page.getByText('References with their latest version now: 1').waitFor()
  expect(await references(ben)).toEqual([version])

  await author.page.getByRole('button', { name: 'Versions', exact: true }).click()
  await choose(author, 'Version 1', 'Delete')
  // The host shows this version since the update, so deleting it brings a warning. Cancel leaves
  // it in place.
  await author.page.getByText('Other drawings show “Version 1” (1: Test)').last().waitFor()
  await author.page.getByRole('button', { name: 'Cancel' }).click()
  expect([...author.errors, ...ben.errors]).toEqual([])
})

test('a reference inside another drawing is unloaded there; one in a block is compared where the block stands', async () => {
  const { server } = program
  const site = await newSite('Inner')
  const placed = { sx: 1, sy: 1, sz: 1, rotate: 0, annos: [], edit: {} }
  const reference = { typeName: 'blockReference' as const, isXref: true, ...placed }
  const middle = await server.newDrawing([{ ...reference, extractId: site.id, position: { x: 0, y: 0 } }])
  // The middle drawing holds the site at its origin, so the shift by (550, 100) is the whole one
  // and `place` is on the lower line again.
  const host = await server.newDrawing([frame, { ...reference, extractId: middle.id, position: { x: 550, y: 100 } }])
  const ben = await program.open(host.id)
  const seen = (at: { x: number; y: number }, color: Rgb) =>
    expect.poll(async () => isLike(await ben.color(at), color)).toBe(true)
  await seen(place, [255, 255, 255])
  await ben.command('xa')
  await choose(ben, 'Inner', 'Unload')
  await seen(place, GROUND)
  await choose(ben, 'Inner', 'Load')
  await seen(place, [255, 255, 255])

  // The commit below needs ids in advance, since its entries refer to each other: the inner
  // reference names the block as its parent, the outer one as its content.
  const blockId = `${TypeEnum.extract}:${host.id.split(':')[1]}:900`
  const [inner, outer] = [901, 902].map((i) => `${TypeEnum.blockReference}:${host.id.split(':')[1]}:${i}`)
  // The payloads of a commit carry no typeName, as the type is given beside them.
  const { typeName: _, ...xref } = reference
  const create = (type: number, payload: object) => ({ action: 'create' as const, type, payload }) as never
  await server.commit(host.id, [
    create(TypeEnum.extract, { id: blockId, parent_id: host.id, name: 'Houses' }),
    create(TypeEnum.blockReference, {
      ...xref,
      id: inner,
      parent_id: blockId,
      extractId: site.id,
      position: { x: 50, y: 0 },
    }),
    create(TypeEnum.blockReference, {
      ...placed,
      id: outer,
      parent_id: host.id,
      layerId: host.layerId,
      extractId: blockId,
      position: { x: 50, y: 300 },
    }),
  ])
  // The shifts add up: (50, 0) inside the block and (50, 300) for the block make (100, 300). The
  // line at height 100 therefore appears at 400, and the new one at 200 will appear at 500.
  await seen({ x: 300, y: 400 }, [255, 255, 255])
  await site.newVersion()
  await ben.page.getByRole('button', { name: 'Compare' }).click()
  await ben.page.getByText('Only in the other version (1)').waitFor()
  await seen({ x: 300, y: 400 }, [255, 77, 79])
  await seen({ x: 300, y: 500 }, [73, 209, 124])
  expect(ben.errors).toEqual([])
})

test('who may only read a drawing changes nothing in it through another one', async () => {
  const { server } = program
  const site = await newSite('Closed')
  const placed = { sx: 1, sy: 1, sz: 1, rotate: 0, annos: [], edit: {} }
  const reference = { typeName: 'blockReference' as const, isXref: true, ...placed }
  const middle = await server.newDrawing([{ ...reference, extractId: site.id, position: { x: 0, y: 0 } }])
  const host = await server.newDrawing([frame, { ...reference, extractId: middle.id, position: { x: 550, y: 100 } }])
  const { token } = await server.addUser('carla')
  // All three drawings are public, but carla is a member with the right to edit only in the host.
  // The reference to `Closed` lies in the middle drawing, which she may only read.
  for (const [id, members] of [
    [site.id, []],
    [middle.id, []],
    [host.id, [{ account: 'carla', right: 'edit' as const }]],
  ] as const)
    await server.ask(drawingEndpoints.setAccess, { path: { id }, body: { isPublic: true, members: [...members] } })
  const carla = await program.open(host.id, {
    prepare: (context) => program.signIn(context, token),
  })
  const seen = (color: Rgb) => expect.poll(async () => isLike(await carla.color(place), color)).toBe(true)
  await seen([255, 255, 255])
  await carla.command('xa')
  await choose(carla, 'Closed', 'Unload')
  // The editor takes the refused change back and says so, and the line has to be visible again
  // afterwards.
  await carla.page.getByText('they were taken back: Change references').waitFor()
  await seen([255, 255, 255])
})
