/*
 * Drives the fillet and chamfer commands through a FakeEditor with typed text, clicks and keys,
 * and checks the lines, previews, hints and batches that come of it. Each test starts from the
 * same two perpendicular lines and without saved corner settings. Changes to the drawing can be
 * read right after the click, but batches, undo and groups are checked only after waiting for the
 * editor to settle.
 */
import { beforeEach, expect, test } from 'vitest'
import { AngleUnitEnum } from '#common/numbers/angleUnits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import xline from '#database/entities/xline/feature.ts'
import ray from '#database/entities/ray/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import fillet from './feature.ts'

let editor: FakeEditor

/** Two lines that would meet at (400, 100). */
beforeEach(() => {
  // Without this, values typed in one test would carry over to the next. The tests count on the
  // first-time values: distances of 20, a radius of 0 and trimming on.
  localTexts.removeItem('ChamferStorage')
  editor = new FakeEditor([core, arc, line, polyline, rect, ray, xline, fillet])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 350, y2: 100, color: '#ff0000' })
  editor.store(ObjectNameEnum.Line, 2, { x1: 400, y1: 130, x2: 400, y2: 400 })
})

/**
 * The trip through JSON makes a deep copy with each number rounded, so tiny errors of calculation
 * do not fail a comparison.
 */
const rounded = (value: unknown) =>
  JSON.parse(JSON.stringify(value), (_, v) => (typeof v === 'number' ? Math.round(v) : v))
const lines = () =>
  editor.drawing
    .entities()
    .filter(({ typeName }) => typeName === ObjectNameEnum.Line)
    .map(({ attrs: { x1, y1, x2, y2 } }) => rounded([x1, y1, x2, y2]))

/**
 * Both points lie on parts of the lines that remain when the corner is made.
 */
const pickBoth = () => {
  editor.click(200, 100)
  editor.click(400, 300)
}

test('a fillet cuts both lines where its arc touches them, in one step; the radius is kept for the next time', async () => {
  editor.triggerCmd('fillet')
  editor.type('r')
  editor.type('40')
  editor.click(200, 100)
  editor.move(400, 300)
  expect([...editor.previews].some(({ typeName }) => typeName === ObjectNameEnum.Arc)).toBe(true)
  editor.click(400, 300)
  expect(editor.activeCmd).toBeUndefined()
  expect(editor.previews.size).toBe(0)
  // On perpendicular lines the arc touches each one a radius away from (400, 100), at 400 - 40 =
  // 360 and 100 + 40 = 140. The first line grows and the second gets shorter.
  expect(lines()).toEqual([
    [100, 100, 360, 100],
    [400, 140, 400, 400],
  ])
  const joint = editor.drawing.entities()[2]
  // The joint has the color of the line that was picked first.
  expect(rounded(joint.attrs)).toMatchObject({ radius: 40, color: '#ff0000', start: { x: 360, y: 100 } })
  await editor.settled()
  expect(editor.batches).toEqual(['FilletCmd'])
  await editor.undo()
  expect(lines()[0]).toEqual([100, 100, 350, 100])
  // Undo brings back the lines but leaves the saved radius alone.
  expect(JSON.parse(localTexts.getItem('ChamferStorage') ?? '')).toMatchObject({ filletRadius: 40 })
})

// The cut starts at the first distance from (400, 100) on the first line and ends at the second
// distance on the other: 50 and 100 give (350, 100) and (400, 200). A length of 30 at 45 degrees
// gives 30 on both. Without trimming, both lines stay as they were and only the joint is added.
test.each([
  {
    of: 'the distances of the first time',
    typed: [],
    expected: [
      [100, 100, 380, 100],
      [400, 120, 400, 400],
      [380, 100, 400, 120],
    ],
  },
  {
    of: 'two distances',
    typed: ['d', '50', '100'],
    expected: [
      [100, 100, 350, 100],
      [400, 200, 400, 400],
      [350, 100, 400, 200],
    ],
  },
  {
    of: 'a length and an angle',
    typed: ['a', '30', '45'],
    expected: [
      [100, 100, 370, 100],
      [400, 130, 400, 400],
      [370, 100, 400, 130],
    ],
  },
  {
    of: 'nothing cut off',
    typed: ['t', 'n'],
    expected: [
      [100, 100, 350, 100],
      [400, 130, 400, 400],
      [380, 100, 400, 120],
    ],
  },
  {
    of: 'an angle in the unit of the drawing',
    angleUnits: AngleUnitEnum.Radian,
    typed: ['a', '30', 'PI/4'],
    expected: [
      [100, 100, 370, 100],
      [400, 130, 400, 400],
      [370, 100, 400, 130],
    ],
  },
])('a chamfer with $of', ({ typed, expected, angleUnits }) => {
  // Rows that name no unit set angleUnits to undefined.
  editor.drawing.updateAttrs((draft) => {
    draft.systemVariable = { ...draft.systemVariable, angleUnits }
  })
  editor.triggerCmd('chamfer')
  for (const text of typed) editor.type(text)
  pickBoth()
  expect(lines()).toEqual(expected)
})

test('an impossible radius is said and changes nothing; another pick goes on', () => {
  editor.triggerCmd('fillet')
  editor.type('r')
  editor.type('-5')
  expect(editor.inputViewController.hint).toBe('noun.inputErr')
  // The refused -5 left the question open, so this answers it without another r.
  editor.type('2000')
  pickBoth()
  expect(editor.inputViewController.hint).toBe('cmd.chamfer.theFilletRadiusIsTooBig')
  expect(lines()).toHaveLength(2)
  editor.type('r')
  editor.type('0')
  // One click is enough, because the first pick was kept while the radius changed. With a radius
  // of 0 both lines run to (400, 100).
  editor.click(400, 300)
  expect(lines()).toEqual([
    [100, 100, 400, 100],
    [400, 100, 400, 400],
  ])
})

test('all corners of a rectangle at once; then further corners, until Enter', async () => {
  editor.store(ObjectNameEnum.Rect, 3, { x: 500, y: 600, width: 200, height: 100 })
  editor.triggerCmd('fillet', { multiple: true })
  for (const text of ['r', '10', 'p']) editor.type(text)
  editor.click(600, 600)
  const outline = editor.drawing.entities()[2]
  expect(outline.typeName).toBe(ObjectNameEnum.PolylinePlus)
  // Four sides and four arcs take turns, beginning with a side.
  expect(outline.attrs.dataArray.map(({ type }: { type: string }) => type)).toEqual(
    Array.from({ length: 8 }, (_, i) => (i % 2 ? 'arc' : 'line')),
  )
  editor.type('o')
  pickBoth()
  // The radius of 10 still holds after the mode was switched: 400 - 10 = 390.
  expect(lines()[0]).toEqual([100, 100, 390, 100])
  editor.key('Enter')
  await editor.settled()
  // Each corner step is a batch of its own, and the closing Enter adds none.
  expect(editor.batches).toEqual(['FilletCmd', 'FilletCmd'])
})

test('a rectangle without room for its corners stays one, and it is told', () => {
  editor.store(ObjectNameEnum.Rect, 3, { x: 500, y: 600, width: 200, height: 100 })
  editor.triggerCmd('fillet')
  // A radius of 1000 cannot fit into sides of 200 and 100.
  for (const text of ['r', '1000', 'p']) editor.type(text)
  editor.click(600, 600)
  expect(editor.inputViewController.hint).toBe('cmd.chamfer.theFilletRadiusIsTooBig')
  expect(editor.drawing.entities()[2].typeName).toBe(ObjectNameEnum.Rect)
})

test('what takes the place of a construction line looks like it, and belongs to its group', async () => {
  const attrs = { basePoint: { x: 600, y: 0 }, unitDir: { x: 0, y: 1 }, color: '#0000ff' }
  const { selId } = editor.store(ObjectNameEnum.XLine, 3, attrs)
  const transaction = new BatchRequestTransaction(editor.drawing)
  const group = transaction.newGroup({ ids: [selId], name: '', description: '' })
  await transaction.commit('group')
  editor.triggerCmd('fillet')
  editor.click(200, 100)
  editor.click(600, 500)
  // The radius is 0, so the line runs on from 350 to the construction line at x = 600.
  expect(lines()[0]).toEqual([100, 100, 600, 100])
  const ray = editor.drawing.entities()[2]
  expect(ray).toMatchObject({ typeName: ObjectNameEnum.Ray, attrs: { color: '#0000ff' } })
  await editor.settled()
  // The group was made with the construction line and now holds the ray in its place.
  expect(group.attrs.ids).toEqual([ray.selId])
})
