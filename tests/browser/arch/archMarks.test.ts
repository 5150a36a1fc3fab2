/*
 * Takes the marks of the sample drawing through picking, writing, dragging, undoing and reloading,
 * with a second window on the same drawing that must follow. The steps build on each other: texts
 * are first confirmed unchanged, then rewritten, and the later steps work on the rewritten
 * drawing. Helpers read texts and selection inside the page and turn points of the drawing into
 * places on the screen.
 */
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbDimensionWithArchText } from '#plugins/arch/shared/annotation/archTextDimension.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let id: string

beforeAll(async () => {
  program = await startProgram()
  const { body } = await program.server.ask(drawingEndpoints.drawings)
  id = body.find(({ name }) => name === 'Sample architecture')?.id ?? ''
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })

/** All that is written in the objects of a kind. */
const written = ({ page }: EditorWindow, typeName: string): Promise<string[]> =>
  page.evaluate(
    (name) =>
      (window.VelmoraApp?.drawing?.entities() ?? [])
        .filter((entity) => entity.typeName === name)
        .flatMap((entity) => (entity as DbEntity & { entities(): DbEntity[] }).entities())
        .flatMap((part) => {
          const { customedProps, delta } = part.attrs
          return customedProps?.content ?? (delta ? JSON.parse(delta)[0].insert : [])
        }),
    typeName,
  )
/** What is selected by a click. */
async function picked(user: EditorWindow, at: Point): Promise<string[] | undefined> {
  await user.page.keyboard.press('Escape')
  await user.click(at)
  return user.page.evaluate(() => window.VelmoraApp?.drawing?.selectSet.data.map(({ typeName }) => typeName))
}
/**
 * Without a text the editor is opened and confirmed as it was, which the test uses to see that
 * nothing is sent.
 */
async function write(user: EditorWindow, at: Point, text?: string): Promise<void> {
  const { page } = user
  const place = await user.at(at)
  await page.mouse.dblclick(place.x, place.y)
  await page.waitForSelector('.text-editor-field:focus', { state: 'attached' })
  if (text) {
    await page.keyboard.press('Control+a')
    await page.keyboard.type(text)
  }
  await page.keyboard.press('Control+Enter')
  await page.waitForFunction(() => !window.VelmoraApp?.editor?.hasActiveCmd)
}
/**
 * Two clicks with a move between them, not a held button. Both places are worked out before the
 * first click.
 */
async function drag(user: EditorWindow, from: Point, to: Point): Promise<void> {
  const [a, b] = [await user.at(from), await user.at(to)]
  await user.page.mouse.click(a.x, a.y)
  await user.page.mouse.move(b.x, b.y, { steps: 3 })
  await user.page.mouse.click(b.x, b.y)
}

test('marks of the sample are picked as a whole, written in place and dragged, in two windows', async () => {
  const user = await program.open(id, { width: 1800, height: 1100 })
  const other = await program.open(id, { width: 900, height: 600 })
  const marks = [
    { typeName: 'axisDimension', line: p(5000, -5400), text: p(5000, -5000), typed: '1/2' },
    { typeName: 'elevationDimension', line: p(21_000, 3300), text: p(20_900, 3550), typed: '3.3' },
    { typeName: 'positionDimension', line: p(28_425, 6425), text: p(29_500, 7080), typed: 'A=7.5' },
    { typeName: 'graphDimension', line: p(22_000, -2675), text: p(22_500, -2250), typed: 'Heights' },
  ]
  expect(await picked(user, p(2500, -3200))).toEqual(['AxisNetDimension'])
  // The name stands on both sides so that a failure tells which mark was missed.
  for (const { line, text, typeName } of marks)
    for (const at of [line, text]) expect([typeName, await picked(user, at)]).toEqual([typeName, [typeName]])
  await user.page.keyboard.press('Escape')

  // Texts stand where a change would put them.
  const places = await user.page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter((entity) => 'getArchTexts' in entity && 'toGeoSymbolDimension' in entity)
      .flatMap((entity) => {
        const textsOf = (mark: DbEntity) => (mark as DbDimensionWithArchText).getArchTexts()
        const copy = entity.clone()
        // The new colour is a change that should leave every text in its place.
        copy.replaceAttrs({ ...copy.attrs, color: '1' })
        return textsOf(entity).flatMap((text, i) => {
          const [{ x, y }, there] = [text.attrs.position, textsOf(copy)[i].attrs.position]
          // Less than 5 units apart counts as the same place: a shift of 3 and 4 is exactly 5 and
          // is reported.
          const isThere = Math.hypot(there.x - x, there.y - y) < 5
          return isThere ? [] : `${text.customedProps.content}: ${Math.round(there.x)}, ${Math.round(there.y)}`
        })
      }),
  )
  expect(places).toEqual([])

  const sent: string[] = []
  // Listens before the first text is opened, so that no request escapes the list.
  user.page.on('request', (request) => {
    if (request.method() === 'POST') sent.push(request.url())
  })
  for (const { text } of marks) await write(user, text)
  expect(sent).toEqual([])

  for (const { text, typed } of marks) await write(user, text, typed)
  const bubbles = await written(user, 'axisDimension')
  // No entry reads 1/2. The row 1, 1, 2, 3, 4 comes twice, with 1 and 2 as separate texts.
  expect(bubbles.slice(0, 10)).toEqual(['1', '1', '2', '3', '4', '1', '1', '2', '3', '4'])
  // The position is typed as A=7.5 and filled up to three decimals, while 3.3 stays as typed. The
  // axes are missing here because their whole list is compared below.
  const expected = [
    ['elevationDimension', '3.3'],
    ['positionDimension', 'A=7.500'],
    ['graphDimension', 'Heights'],
  ]
  for (const [typeName, text] of expected) {
    expect(await written(user, typeName)).toContain(text)
    await expect.poll(() => written(other, typeName)).toContain(text)
  }
  await expect.poll(() => written(other, 'axisDimension')).toEqual(bubbles)

  // The level follows its point; an axis is moved at both ends.
  await picked(user, p(20_200, 300))
  // Raised by 1500 units, the level reads 1.500, so its text counts in thousands.
  await drag(user, p(20_000, 0), p(20_000, 1500))
  await expect.poll(() => written(other, 'elevationDimension')).toContain('1.500')
  await picked(user, p(8400, -5400))
  // Only one point is dragged, 600 units to the right, yet the third axis must go from 8400 to
  // 9000 at both ends.
  await drag(user, p(8400, -2400), p(9000, -2400))
  const centres = ({ page }: EditorWindow) =>
    page.evaluate(() => {
      const [axes] = window.VelmoraApp?.drawing?.getModelsByTypeName('axisDimension') ?? []
      const { lIndexNames, rIndexNames } = axes.attrs.customedProps
      return [lIndexNames, rIndexNames].map((ends) => Math.round(ends[2].position.x))
    })
  await expect.poll(() => centres(other)).toEqual([9000, 9000])
  await user.page.keyboard.press('Control+z')
  // A single undo brings both ends back, in the other window too, so the drag was one step.
  await expect.poll(() => centres(other)).toEqual([8400, 8400])

  // Read before the reload, in the order of the marks, because the comparison afterwards goes by
  // position in the list.
  const before = await Promise.all(marks.map(({ typeName }) => written(user, typeName)))
  await user.page.reload()
  // The texts can be read again only after the drawing has been loaded and drawn.
  await user.rendered()
  expect(await Promise.all(marks.map(({ typeName }) => written(user, typeName)))).toEqual(before)
  expect([...user.errors, ...other.errors]).toEqual([])
})
