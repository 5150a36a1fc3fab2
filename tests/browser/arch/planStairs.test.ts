/*
 * Opens the sample drawing in two windows, picks its stairs by clicks and lengthens one run while
 * the second window reports the number of steps. The clicks rely on a fixed zoom, and the drag
 * relies on the stair that the last pick left selected. The sample is a stored drawing, so the
 * test takes its change back at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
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

const picked = async (user: EditorWindow, at: Point) => {
  await user.page.keyboard.press('Escape')
  await user.click(at)
  return user.page.evaluate(() => window.VelmoraApp?.drawing?.selectSet.data.map(({ typeName }) => typeName))
}
/** The parameters of the stair that was stored at this place. */
const steps = ({ page }: EditorWindow, place: Point) =>
  page.evaluate(({ x, y }) => {
    const stairs = window.VelmoraApp?.drawing?.getModelsByTypeName('doubleRunStair') ?? []
    const { position } = stairs[0].attrs
    const { customedProps } =
      stairs.find((one) => one.attrs.position.x === x && one.attrs.position.y === y)?.attrs ?? {}
    // When no stair stands at the place, the position of the first one is returned instead of
    // undefined, so a failed comparison shows where a stair does stand.
    return customedProps?.oneRunStepNum ?? position
  }, place)

test('stairs of the sample are picked as a whole, and a run is drawn longer in two windows', async () => {
  const user = await program.open(id, { width: 900, height: 900 })
  const other = await program.open(id, { width: 500, height: 400 })
  await user.page.evaluate(() => {
    const view = window.VelmoraApp?.drawingView
    // The zoom is given as a factor, so dividing by the present scale ends at 0.05 from any start:
    // from 0.02 the factor is 2.5.
    const scale = Math.abs(view?.getTransform().a ?? 1)
    view?.zoomToPoint({ x: 45_800, y: 6500 }, 0.05 / scale)
  })
  await user.rendered()
  await user.frames()
  const found: [Point, string][] = [
    [p(40_600, 270), 'lineStair'],
    [p(42_500, 3000), 'lineStair'],
    [p(45_750, 1500), 'arrowDimension'],
    [p(50_400, 270), 'multiRunStair'],
    [p(51_000, 2800), 'multiRunStair'],
    [p(44_300, 9880), 'doubleRunStair'],
    [p(44_600, 10_200), 'doubleRunStair'],
    [p(44_000, 12_500), 'doubleRunStair'],
  ]
  // The point stands on both sides so that a failure names it.
  for (const [at, typeName] of found) expect([at, await picked(user, at)]).toEqual([at, [typeName]])

  // Drawing the run longer by 270 adds one step, from 10 to 11.
  const [from, to] = [await user.at(p(44_600, 9070)), await user.at(p(44_600, 9070 - 270))]
  await user.page.mouse.click(from.x, from.y)
  await user.page.mouse.move(to.x, to.y, { steps: 3 })
  await user.page.mouse.click(to.x, to.y)
  await expect.poll(() => steps(other, p(44_000, 13_000))).toBe(11)
  await user.page.keyboard.press('Control+z')
  await expect.poll(() => steps(other, p(44_000, 13_000))).toBe(10)
  expect([...user.errors, ...other.errors]).toEqual([])
})
