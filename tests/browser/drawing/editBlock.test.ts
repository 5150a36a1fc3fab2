/*
 * Creates blocks and edits them in place, first to turn a text into an attribute, then with two
 * people who want the same block. During an edit the content of the block stands in the drawing as
 * ordinary entities, so the number of entities beside the insertions shows whether editing has
 * begun. Saving writes the content back to the definition, which the insertions share. The steps
 * build on each other, and the helpers wait for a dialog or a running command before the next
 * input is sent.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type EditorWindow, type Program, type Rgb, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const red: Rgb = [255, 0, 0]
const white: Rgb = [255, 255, 255]

/** What both see: the lines of the block, and what stands in the drawing beside its insertions. */
const seen = ({ page }: EditorWindow) =>
  page.evaluate(() => {
    const drawing = window.VelmoraApp?.drawing
    const entities = drawing?.entities() ?? []
    const [block] = drawing?.extracts ?? []
    const inside = (block as { entities?(): { attrs: Record<string, number> }[] } | undefined)?.entities?.() ?? []
    return {
      beside: entities.map(({ typeName }) => typeName).sort(),
      inside: inside.map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].map(Math.round)),
    }
  })

/** Until the command has come: a click doesn't wait for it, as typing does. */
async function start(window: EditorWindow, name: string): Promise<void> {
  await window.command(name)
  await running(window)
}
async function running({ page }: EditorWindow): Promise<void> {
  // An active command may not be ready for a point yet; the test goes on once it has its jig.
  await page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
}

/** Picks a block and confirms that all of it is meant. */
async function edit(window: EditorWindow, x: number, isByDoubleClick = false): Promise<void> {
  // Both ways lead to the same dialog. The height is fixed at 200, where the insertions in these
  // tests lie, so x alone chooses between them.
  if (isByDoubleClick) {
    const at = await window.at({ x, y: 200 })
    await window.page.mouse.dblclick(at.x, at.y)
  } else {
    await start(window, 'eb')
    await window.click({ x, y: 200 })
  }
  await window.page.getByRole('dialog', { name: 'Edit block' }).getByText('The whole block').waitFor()
  await shot(window, 'choose')
  await window.page.keyboard.press('Enter')
}

const shots = process.env.SHOTS
/**
 * Takes pictures only if SHOTS names a folder; otherwise the call does nothing.
 */
const shot = async (window: EditorWindow, name: string) => shots && window.screenshot(`${shots}/${name}.png`)

test('while a block is edited, a text becomes an attribute that every insertion fills in', async () => {
  const line = { typeName: 'line' as const, x1: 100, y1: 200, x2: 500, y2: 200 }
  const { id } = await program.server.newDrawing([line, { ...line, x1: 0, y1: 0, x2: 1000, y2: 600 }])
  const anna = await program.open(id)
  const { page } = anna
  await anna.command('b')
  await page.getByRole('dialog', { name: 'Create block' }).getByLabel('Name').waitFor()
  await anna.command('Sign')
  await running(anna)
  await anna.click({ x: 200, y: 200 })
  for (const text of ['', '']) await anna.command(text)
  await edit(anna, 200)
  // The insertion, the diagonal line and the line from inside the block make three. The attribute
  // placed later is the fourth.
  await expect.poll(async () => (await seen(anna)).beside.length).toBe(3)

  await anna.command('dt')
  const dialog = page.getByRole('dialog', { name: 'Attribute of the block' })
  // The names that the drawing fills in by itself are offered over the next field.
  await dialog.getByLabel('Name').pressSequentially('Room')
  await dialog.getByLabel('Value').click({ timeout: 5000 })
  expect(await dialog.getByLabel('Name').inputValue()).toBe('Room')
  await dialog.getByLabel('Name').fill('Scale')
  await dialog.getByLabel('Text height').fill('40')
  await page.keyboard.press('Enter')
  await shot(anna, 'attribute')
  await dialog.getByRole('button', { name: 'OK' }).click()
  await running(anna)
  await anna.click({ x: 300, y: 300 })
  await expect.poll(async () => (await seen(anna)).beside.length).toBe(4)
  await anna.command('ebc')
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click()
  const written = () =>
    page.evaluate(() => {
      const [block] = (window.VelmoraApp?.drawing?.extracts ?? []) as unknown as { entities(): any[] }[]
      return block.entities().flatMap((entity) => (entity.typeName === 'annotation' ? entity.attrs.format : []))
    })
  // The definition keeps the placeholder, while the insertion checked below shows the value put in
  // its place.
  await expect.poll(written).toEqual(['<%=Scale=%>'])
  const shown = () =>
    page.evaluate(() => {
      const entities = window.VelmoraApp?.drawing?.entities() ?? []
      const sign = entities.find(({ typeName }) => typeName === 'blockReference') as any
      return sign?.handleRenderAnnos().map(({ attrs }: { attrs: { format: string } }) => attrs.format)
    })
  await expect.poll(shown).toEqual(['1:100'])
  await shot(anna, 'attribute-saved')
  expect(anna.errors).toEqual([])
}, 120_000)

test('one person edits a block where it stands, the other is refused; saving reaches every insertion', async () => {
  const line = (x1: number, y1: number, x2: number, y2: number, color: string) => ({
    ...{ typeName: 'line' as const, x1, y1, x2, y2 },
    color,
  })
  const { id } = await program.server.newDrawing([
    line(0, 0, 1000, 0, '#ffffff'),
    line(0, 600, 1000, 600, '#ffffff'),
    line(100, 200, 300, 200, '#ff0000'),
  ])
  const anna = await program.open(id)
  const { page } = anna
  await anna.command('b')
  const dialog = page.getByRole('dialog', { name: 'Create block' })
  await dialog.getByLabel('Name').waitFor()
  // Enter with an empty name must leave the dialog open with its message; the name typed
  // afterwards goes into the same dialog.
  await page.keyboard.press('Enter')
  await dialog.getByText('A name is needed').waitFor()
  await shot(anna, 'create')
  await anna.command('Beam')
  await running(anna)
  await anna.click({ x: 200, y: 200 })
  for (const text of ['', '']) await anna.command(text)
  await start(anna, 'i')
  await page.getByRole('option', { name: 'Beam' }).click()
  await shot(anna, 'insert')
  await anna.click({ x: 600, y: 200 })
  // The base point is the left end of the line, so what ran from 100 to 300 in the drawing runs
  // from 0 to 200 inside the block.
  const both = { beside: ['blockReference', 'blockReference', 'line', 'line'], inside: [[0, 0, 200, 0]] }
  await expect.poll(() => seen(anna)).toEqual(both)
  const ben = await program.open(id)
  expect(await seen(ben)).toEqual(both)

  // Deliberately not awaited here: the listener has to be in place before Anna begins, or the
  // notice of the lock could pass unheard.
  const heard = ben.page.evaluate(
    () =>
      new Promise((resolve) => window.VelmoraApp?.events.notice.onceEventListener(({ content }) => resolve(content))),
  )
  await edit(anna, 200, true)
  expect(await heard).toMatchObject([{ action: 'lock' }])
  await expect
    .poll(async () => (await seen(anna)).beside)
    .toEqual(['blockReference', 'blockReference', 'line', 'line', 'line'])
  await anna.move({ x: 500, y: 400 })
  await anna.frames()
  expect(await anna.color({ x: 150, y: 200 })).toEqual(red)
  // The white frame line isn't part of the block and is shown in another colour while the edit
  // lasts. After saving it is white again.
  expect(await anna.color({ x: 500, y: 0 })).not.toEqual(white)

  // Ben picks the second insertion, which runs from 600 to 800. He is refused all the same, as the
  // lock is on the block and not on one insertion.
  await edit(ben, 700)
  await expect.poll(() => ben.page.getByText('Somebody else is editing this block').count()).toBeGreaterThan(0)

  // The second pair is an offset from the first, so the line goes from (100, 250) to (300, 250).
  // Less the base point (100, 200) that is 0, 50, 200, 50 inside the block.
  for (const text of ['l', '100,250', '200,0', '']) await anna.command(text)
  // Set up before the click on Save, since a response that came earlier than the waiting would be
  // missed.
  const unlocked = anna.page.waitForResponse((response) => response.request().postData()?.includes('"unlock"') ?? false)
  await anna.page.getByRole('toolbar', { name: 'Editing a block' }).getByRole('button', { name: 'Save' }).click()
  const saved = { ...both, inside: [...both.inside, [0, 50, 200, 50]] }
  for (const window of [anna, ben]) await expect.poll(() => seen(window)).toEqual(saved)
  await anna.frames()
  expect(await anna.color({ x: 500, y: 0 })).toEqual(white)

  // The other one has his turn now, and goes without a word.
  await unlocked
  await edit(ben, 700)
  // Four entities as before, plus the two lines that the block now has.
  await expect.poll(async () => (await seen(ben)).beside.length).toBe(6)
  for (const text of ['l', '600,100', '100,0', '']) await ben.command(text)
  // Closes the page without running its beforeunload handlers, so no question can hold it up. The
  // line Ben drew was not saved and must not show up with Anna.
  await ben.page.close({ runBeforeUnload: false })
  expect(await seen(anna)).toEqual(saved)
  expect([anna.errors, ben.errors]).toEqual([[], []])
}, 120_000)
