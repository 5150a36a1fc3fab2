/*
 * Drives the offset command through a fake editor by typing, clicking and moving the pointer, then
 * compares the stored entities, the previews and the batches. Before each test the editor gets a
 * horizontal line at y 100 and a circle of radius 50, so the expected heights and radii follow
 * from simple sums. The wall test builds its own editor, with a class that is no curve.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import offset from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  // The command remembers both values between runs, so one test would otherwise change the
  // defaults of the next.
  for (const key of ['OffsetDist', 'OffsetEraseSource']) localTexts.removeItem(key)
  editor = new FakeEditor([circle, line, offset])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100, color: '#00ff00' })
  editor.store(ObjectNameEnum.Circle, 2, { cx: 500, cy: 500, radius: 50 })
})

const heights = () =>
  editor.drawing
    .entities()
    .filter(({ typeName }) => typeName === ObjectNameEnum.Line)
    .map(({ attrs }) => attrs.y1)

test('the distance may be a calculation and is offered next time; each copy is a step of its own', async () => {
  editor.triggerCmd('offset')
  // Zero and an infinite result are both refused, and the distance is still asked for.
  for (const wrong of ['0', '1/0']) {
    editor.type(wrong)
    expect(editor.activeCmd.jig.currentStage).toBe(0)
  }
  editor.type('2*5')
  editor.click(200, 100)
  editor.move(200, 400)
  // 2*5 gives 10, and the pointer is on the side of larger y: 100 + 10.
  expect([...editor.previews].map(({ attrs }) => attrs.y1)).toEqual([110])
  editor.click(200, 400)
  editor.click(200, 100)
  // Typed while the side is asked for, it replaces the 10; the click at y 0 then gives 100 - 30 =
  // 70.
  editor.type('30')
  editor.click(200, 0)
  editor.key('Enter')
  expect(heights()).toEqual([100, 110, 70])
  expect(editor.drawing.entities()[2].attrs.color).toBe('#00ff00')
  expect([editor.activeCmd, editor.previews.size, localTexts.getItem('OffsetDist')]).toEqual([undefined, 0, '30'])
  await editor.settled()
  expect(editor.batches).toEqual(['OffsetCmd', 'OffsetCmd'])
  editor.triggerCmd('offset')
  // Enter alone accepts the remembered 30, hence 130 below.
  editor.key('Enter')
  editor.click(200, 100)
  editor.click(200, 400)
  expect(heights().at(-1)).toBe(130)
})

// Strings are typed and pairs are clicked. The through point at x 350 lies beyond the line's end
// at 300, yet the copy is 80 away, measured square to the extended line. The clicks 25 apart set
// the distance, so the copy towards y 0 is at 75.
test.each([
  { of: 'through a point', acts: ['t', [200, 100], [350, 180]], expected: [100, 180] },
  {
    of: 'at the distance of two clicks',
    acts: [
      [0, 0],
      [0, 25],
      [200, 100],
      [200, 0],
    ],
    expected: [100, 75],
  },
  {
    of: 'each from the one before',
    acts: ['20', [200, 100], 'm', [200, 500], [200, 500]],
    expected: [100, 120, 140],
  },
  { of: 'in place of the source', acts: ['e', 'y', '20', [200, 100], [200, 500]], expected: [120] },
])('copies $of', ({ acts, expected }) => {
  editor.triggerCmd('offset')
  for (const act of acts) {
    if (typeof act === 'string') editor.type(act)
    else editor.click(act[0] as number, act[1] as number)
  }
  expect(heights()).toEqual(expected)
})

/** A wall on two lines, with an opening that its copies take along. It knows the sides by the sign alone. */
class Wall extends DbEntity {
  static override readonly typeName = ObjectNameEnum.Frame
  static override readonly drawingAttributeName = 'frames'
  override calculateBbox() {
    const { y } = this.attrs
    return { minX: 0, minY: y - 5, maxX: 100, maxY: y + 5 }
  }
  /**
   * The point is not looked at, so the jig has to try both signs and compare.
   */
  override getOffsetCurves(distance: number) {
    return [this.drawing.createTempEntity<Wall>(this.typeName, { y: this.attrs.y + distance })]
  }
  override trimOffsetResult(wall: DbEntity) {
    const { y } = wall.attrs
    return [wall, this.drawing.createTempEntity(ObjectNameEnum.Line, { x1: 40, y1: y, x2: 60, y2: y })]
  }
}

test('what is no curve is copied to the side of the pointer, with what it carries, each from the one before', async () => {
  editor = new FakeEditor([line, offset, { classes: [Wall] }])
  const wall = editor.store(ObjectNameEnum.Frame, 1, { y: 500 })
  editor.triggerCmd('offset', { entity: wall, dist: 100, isMultiple: true })
  editor.move(50, 800)
  expect([...editor.previews].map(({ attrs }) => attrs.y)).toEqual([600])
  for (const y of [450, 100, 900]) editor.click(50, y)
  const made = editor.drawing.entities().slice(1)
  // From 500 the clicks at 450, 100 and 900 give 400, 300 and 400 again. Each height comes twice,
  // for the wall and its opening; the next copy starts from the wall.
  expect(made.map(({ attrs }) => attrs.y ?? attrs.y1)).toEqual([400, 400, 300, 300, 400, 400])
  await editor.settled()
  expect(editor.batches).toHaveLength(3)
})

test('a circle has no copy farther inside than its centre, and the question stays', () => {
  // Selects the circle beforehand, so the command does not ask for an entity.
  editor.click(550, 500)
  editor.triggerCmd('offset')
  editor.type('60')
  editor.click(500, 500)
  expect(editor.inputViewController.hint).toBe('cmd.offset.impossible')
  // Outside there is room: 50 + 60 = 110. Inside, 50 - 60 left no circle.
  editor.click(900, 500)
  expect(editor.drawing.entities().map(({ attrs }) => attrs.radius)).toEqual([undefined, 50, 110])
})
