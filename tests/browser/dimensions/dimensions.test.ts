/*
 * Opens drawings that already contain dimensions and checks how they are shown and changed. The
 * first test has a dimension chain, a single dimension, a leader and a tolerance frame: it
 * compares their texts, looks for white pixels on their lines, drags grips and reads the outcome
 * in a newly opened window. The second test changes the drawing scale through its panel and
 * expects the text height of a dimension to follow, also on undo.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Positions along the chain; neighbours form one dimension each, so the measured values are 30, 6
 * and 34.
 */
const wall = [0, 30, 36, 70]
const ticks = { arrow: { first: 'architecturalTick', second: 'architecturalTick', size: 1.5 } }

const objects: TestObject[] = [
  { typeName: 'dimensionStyle', name: 'Standard', standard: true, current: true, allDim: ticks },
  { typeName: 'mLeaderStyle', name: 'Standard', standard: true, current: true, leaderInfo: {} },
  {
    typeName: 'customBlockEntity',
    customType: 'continueDimension',
    customedProps: {
      drawingRatio: 1,
      alignedDimensions: wall.slice(1).map((x, i) => ({
        linePoint1: p(wall[i], 0),
        linePoint2: p(x, 0),
        dimLinePoint: p(x, 10),
      })),
    },
  },
  { typeName: 'rotatedDimension', linePoint1: p(0, 30), linePoint2: p(40, 30), dimLinePoint: p(40, 40), rotation: 0 },
  { typeName: 'mLeader', conectBasePoint: p(60, 40), leaders: [[[p(50, 30)]]], textContent: '[{"insert":"brick"}]' },
  { typeName: 'featureControlFrame', location: p(50, -10), text: '{\\Fgdt;j}%%v0.05%%vA' },
]

/** What is written in the drawing, and where the leader points. */
const shown = (user: EditorWindow) =>
  user.page.evaluate(() => {
    // Goes down through nested entities to the innermost ones, since the texts of a chain or a
    // frame lie inside them. An entity without inner ones, or with an empty list, stands for
    // itself.
    const pieces = (entity: any): any[] => {
      const inner = entity.entities?.() ?? []
      return inner.length ? inner.flatMap(pieces) : [entity]
    }
    const entities = window.VelmoraApp?.drawing?.entities() ?? []
    const texts = entities.flatMap(pieces).filter(({ typeName }) => typeName === 'multiText')
    const leader = entities.find(({ typeName }) => typeName === 'mLeader')
    // The three indexes mirror the nesting of `leaders` in the test data and lead to the first
    // point of the first line.
    return { texts: texts.map((text) => text.getNormalString()), tip: leader?.attrs.leaders[0][0][0] }
  })

test('dimensions, leaders and tolerance frames are drawn, and their grips move what they show', async () => {
  const { id } = await program.server.newDrawing(objects)
  const user = await program.open(id)
  const before = await shown(user)
  // The order follows the objects: three chain values, the single dimension, the leader and the
  // frame. `%%v` separates the cells of the frame, and the font code before the j is not part of
  // the plain text.
  expect(before).toEqual({ texts: ['30', '6', '34', '40', 'brick', 'j', '0.05', 'A'], tip: p(50, 30) })
  const white = [255, 255, 255]
  // On the lines of the chain, the dimension, the leader and the frame.
  for (const [x, y] of [
    [5, 10],
    [5, 40],
    [57, 40],
    [52, -10],
  ])
    expect(await user.color(p(x, y))).toEqual(white)

  /** Selects what lies at a point and drags one of its grips. */
  const drag = async (on: Point, from: Point, to: Point) => {
    // The first click selects, the second picks up the grip and the third puts it down.
    for (const point of [on, from, to]) await user.click(point)
    await user.page.keyboard.press('Escape')
  }
  // The second measured point goes from 40 to 45, so the text becomes 45.
  await drag(p(5, 40), p(40, 30), p(45, 30))
  await drag(p(57, 40), p(50, 30), p(48, 20))
  // The grip at 30 is shared by two neighbours of the chain: moved to 20, it turns 30 and 6 into
  // 20 and 16, while 34 stays.
  await drag(p(5, 10), p(30, 0), p(20, 0))
  // The next window must find all three drags stored.
  await user.page.evaluate(() => window.VelmoraApp?.drawing?.operationHistory.whenSettled())
  const other = await program.open(id)
  const after = await shown(other)
  expect(after.texts.slice(0, 4)).toEqual(['20', '16', '34', '45'])
  // A click lands on a whole pixel, so the tip is compared with a tolerance of half a unit.
  expect(Math.hypot(after.tip.x - 48, after.tip.y - 20)).toBeLessThan(0.5)
  expect([...user.errors, ...other.errors]).toEqual([])
}, 60_000)

test('the scale of the drawing is shown, and dimensions follow another one', async () => {
  const { id } = await program.server.newDrawing([
    { typeName: 'dimensionStyle', name: 'Standard', standard: true, current: true, allDim: { fit: { dimScale: 100 } } },
    {
      typeName: 'rotatedDimension',
      linePoint1: p(0, 0),
      linePoint2: p(5000, 0),
      dimLinePoint: p(5000, 900),
      rotation: 0,
    },
  ])
  const user = await program.open(id)
  const sizes = () =>
    user.page.evaluate(() => {
      const { drawing, editor } = window.VelmoraApp ?? {}
      const dimension = drawing?.entities()[0] as unknown as { getEditTexts(): { attrs: { fontSize: number } }[] }
      return [dimension.getEditTexts()[0].attrs.fontSize, editor?.systemSetting.globalScale]
    })
  // The text height is 3.5 times the scale: 350 at 1:100, and 175 at 1:50.
  expect(await sizes()).toEqual([350, 100])
  await user.command('fsc')
  const field = user.page.getByLabel('Scale', { exact: true })
  // Typing starts once the field shows the present scale; filled in earlier, it could still be
  // overwritten by that value.
  await expect.poll(() => field.inputValue()).toBe('1:100')
  await field.fill('1:50')
  await field.press('Enter')
  await expect.poll(sizes).toEqual([175, 50])
  await user.page.keyboard.press('Control+z')
  // One undo has to bring back both the dimension and the scale setting.
  await expect.poll(sizes).toEqual([350, 100])
  expect(user.errors).toEqual([])
}, 60_000)
