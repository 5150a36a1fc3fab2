/*
 * Opens one drawing in two windows, picks and rewrites leaders, notes and indexes in the first,
 * and expects the same texts in the second. The drawing is looked up by its name once, before the
 * test. All picks come before the first change, so they meet the marks as the sample has them.
 */
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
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

const written = ({ page }: EditorWindow, typeName: string): Promise<string[]> =>
  page.evaluate(
    (name) =>
      (window.VelmoraApp?.drawing?.entities() ?? [])
        .filter((entity) => entity.typeName === name)
        .flatMap((entity) => (entity as DbEntity & { entities(): DbEntity[] }).entities())
        .flatMap(({ attrs: { customedProps, delta } }) => {
          // A part holds its text in customedProps.content or else in the first insert of its
          // delta; a part with neither gives an empty list, which flatMap drops.
          return customedProps?.content ?? (delta ? JSON.parse(delta)[0].insert : [])
        }),
    typeName,
  )
/**
 * Escape comes first so that the result shows this click alone, without an earlier selection.
 */
async function picked(user: EditorWindow, at: Point): Promise<string[] | undefined> {
  await user.page.keyboard.press('Escape')
  await user.click(at)
  return user.page.evaluate(() => window.VelmoraApp?.drawing?.selectSet.data.map(({ typeName }) => typeName))
}
/**
 * Keys are typed only once the field has the focus, and the method returns only when no command is
 * active, so that the next double click starts afresh.
 */
async function write(user: EditorWindow, at: Point, text: string): Promise<void> {
  const { page } = user
  const place = await user.at(at)
  await page.mouse.dblclick(place.x, place.y)
  await page.waitForSelector('.text-editor-field:focus', { state: 'attached' })
  await page.keyboard.press('Control+a')
  await page.keyboard.type(text)
  await page.keyboard.press('Control+Enter')
  await page.waitForFunction(() => !window.VelmoraApp?.editor?.hasActiveCmd)
}

test('leaders, notes and indexes are picked as a whole and written in place, in two windows', async () => {
  const user = await program.open(id, { width: 1800, height: 1100 })
  const other = await program.open(id, { width: 900, height: 600 })
  const shots = process.env.SHOTS
  if (shots) await user.page.screenshot({ path: `${shots}/leaders.png` })
  // Each mark has a point on its lines and one on its text, in units of the drawing.
  const marks = [
    { typeName: 'northThumb', line: p(1500, -11_500), text: p(1500, -10_300), typed: 'NN' },
    { typeName: 'leadDimension', line: p(8500, -10_500), text: p(7200, -10_220), typed: 'Coping' },
    { typeName: 'methodDimension', line: p(12_500, -10_500), text: p(13_700, -10_500), typed: 'Slab' },
    { typeName: 'cutIndexDimension', line: p(20_000, -10_500), text: p(18_500, -10_220), typed: 'Cut' },
    { typeName: 'pointingIndexDimension', line: p(26_300, -10_500), text: p(25_000, -10_220), typed: 'Joint' },
  ]
  for (const { line, typeName } of marks) expect(await picked(user, line)).toEqual([typeName])
  await user.page.keyboard.press('Escape')
  for (const { text, typed } of marks) await write(user, text, typed)
  for (const { typed, typeName } of marks) {
    expect(await written(user, typeName)).toContain(typed)
    // The other window gets the change later, so it is asked again until the text is there.
    await expect.poll(() => written(other, typeName)).toContain(typed)
  }
  expect([...user.errors, ...other.errors]).toEqual([])
}, 120_000)
