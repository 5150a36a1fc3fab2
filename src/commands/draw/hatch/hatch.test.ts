/*
 * Checks how hatches are inserted, previewed, picked and edited, using a fake editor. Tests that
 * need a drawing start from a room of four lines with a circle in it, drive the commands by
 * clicks, moves and keys, then read back stored hatches, previews or batch names. Timers are faked
 * around each test so that hovering can be stepped. Tests that wait for commits return to real
 * timers first.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import circleClass from '#database/entities/circle/feature.ts'
import hatchClasses from '#database/entities/hatch/feature.ts'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import lineClass from '#database/entities/line/feature.ts'
import multiTextClass from '#database/entities/multiText/feature.ts'
import textClasses from '#database/entities/text/feature.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import hatch from './feature.ts'
import { gapCircles, HOVER_TIME } from './hatchStages.ts'
import { mergeSplitLines } from './regionSearch.ts'
import { keepSettings, loadSettings, withPattern } from './settings.ts'

type Side = readonly [x1: number, y1: number, x2: number, y2: number]

/**
 * The sides join end to end round a rectangle of 400 by 300. Their order matters: the tests for
 * open boundaries replace index 1, the right side, with a shorter line.
 */
const room: Side[] = [
  [100, 100, 500, 100],
  [500, 100, 500, 400],
  [500, 400, 100, 400],
  [100, 400, 100, 100],
]

/** A room with a pillar in it. */
function open(sides: readonly Side[] = room): FakeEditor {
  const editor = new FakeEditor([lineClass, circleClass, textClasses, multiTextClass, hatchClasses, hatch])
  editor.drawing.fontStore = tinyFonts()
  sides.forEach(([x1, y1, x2, y2], i) => {
    editor.store(ObjectNameEnum.Line, i + 1, { x1, y1, x2, y2 })
  })
  editor.store(ObjectNameEnum.Circle, 9, { cx: 200, cy: 200, radius: 30 })
  return editor
}

const hatchesOf = ({ drawing }: FakeEditor) => drawing.getModelsByTypeName(ObjectNameEnum.Hatch) as DbHatch[]
/**
 * Looks among the previews only, so what it finds has not been stored by this.
 */
const shown = (editor: FakeEditor, typeName: string) =>
  [...editor.previews].filter((entity) => entity.typeName === typeName)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a click fills the region without what lies in it, one batch and one undo step for each', async () => {
  const editor = open()
  await editor.triggerCmd('insertHatch')
  editor.click(400, 300)
  const [first] = hatchesOf(editor)
  // The room's 120000 less the pillar's 2827 leaves about 117173. A precision of 0 allows a
  // difference below 0.5.
  expect(first.getArea()).toBeCloseTo(400 * 300 - Math.PI * 900, 0)
  // There is one list of ids for each loop: four lines round the outside, one circle for the hole.
  expect(first.attrs.assocIds?.map((ids) => ids.length)).toEqual([4, 1])
  expect(first.isValidAssocObj()).toBe(true)

  // The same look there again is no second hatch; the pillar is another region.
  editor.click(450, 350)
  expect(hatchesOf(editor)).toHaveLength(1)
  editor.click(200, 200)
  expect(hatchesOf(editor)).toHaveLength(2)
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
  expect(editor.previews.size).toBe(0)
  // A timer that is still faked would not fire by itself, so the real ones come back before the
  // wait.
  vi.useRealTimers()
  await editor.settled()
  // Three clicks leave two batches, because the second click added no hatch.
  expect(editor.batches).toEqual(['InsertHatchCmd', 'InsertHatchCmd'])
  await editor.undo()
  expect(hatchesOf(editor)).toHaveLength(1)
})

test('a click on an outline takes the outline, one beside it the hatch', async () => {
  const editor = open()
  await editor.triggerCmd('insertHatch')
  editor.click(400, 300)
  editor.key('Enter')
  const [hatch] = hatchesOf(editor)
  const select = editor.drawingView.getSelectUtil()
  const picked = (x: number, y: number) => select.getEntityByPos({ x, y })?.typeName
  // Each side is tried at its midpoint, (300, 100) for the first, where the line has to win over
  // the hatch that ends there.
  expect(room.map(([x1, y1, x2, y2]) => picked((x1 + x2) / 2, (y1 + y2) / 2))).toEqual(room.map(() => 'line'))
  expect(picked(230, 200)).toBe('circle')
  expect(select.getEntityByPos({ x: 400, y: 300 })).toBe(hatch)
  // A stranger on the hatch's border bounds nothing.
  editor.store(ObjectNameEnum.Circle, 3, { cx: 350, cy: 250, radius: 20 })
  // The point lies on the new circle's outline, 350 + 20, and still the hatch is taken.
  expect(select.getEntityByPos({ x: 370, y: 250 })).toBe(hatch)
})

test('the region shows when the pointer rests, and stays while it moves inside; Esc leaves nothing behind', async () => {
  const editor = open()
  await editor.triggerCmd('insertHatch')
  editor.move(400, 300)
  expect(shown(editor, ObjectNameEnum.Hatch)).toEqual([])
  vi.advanceTimersByTime(HOVER_TIME)
  const [preview] = shown(editor, ObjectNameEnum.Hatch)
  const before = preview.attrs
  editor.move(300, 150)
  // toBe compares identity: a move within the region must leave the very same attributes object in
  // place.
  expect(preview.attrs).toBe(before)
  // A hole of it is searched for at once.
  editor.move(200, 200)
  // The same preview entity now has the pillar's area, about 2827, although the clock was not
  // advanced.
  expect((preview as DbHatch).getArea()).toBeCloseTo(Math.PI * 900, 0)
  editor.move(700, 700)
  expect(shown(editor, ObjectNameEnum.Hatch)).toEqual([])
  editor.key('Escape')
  // Runs the clock on after Esc, so that a hover still waiting would show itself here.
  vi.advanceTimersByTime(HOVER_TIME)
  expect(editor.previews.size).toBe(0)
  expect(editor.batches).toEqual([])
})

describe('a boundary that is open', () => {
  // A side that ends at 396 leaves a gap of 4 up to the corner at 400, marked once in the middle
  // at 398. One that ends at 340 leaves 60, and both ends are marked.
  test.each([
    { of: 'a small gap has one circle', end: 396, expected: [[500, 398]] },
    {
      of: 'a wide one a circle at each side',
      end: 340,
      expected: [
        [500, 340],
        [500, 400],
      ],
    },
  ])('$of', async ({ end, expected }) => {
    // with() returns a copy, so the shared room stays whole for the other tests.
    const editor = open(room.with(1, [500, 100, 500, end]))
    await editor.triggerCmd('insertHatch')
    editor.click(400, 300)
    expect(hatchesOf(editor)).toEqual([])
    const circles = shown(editor, ObjectNameEnum.Circle).map(({ attrs: { cx, cy, radius } }) => [cx, cy, radius])
    // Sorting by y makes the result independent of the order in which the gaps are found.
    expect(circles.sort((a, b) => a[1] - b[1])).toEqual(expected.map((center) => [...center, 10]))
    expect(editor.inputViewController.hint).toBe('cmd.hatch.notClosed')
    // The command goes on.
    editor.click(200, 200)
    expect(hatchesOf(editor)).toHaveLength(1)
    expect(shown(editor, ObjectNameEnum.Circle)).toEqual([])
  })

  test('gaps of one square share a circle, sized by the view', () => {
    const gaps = [
      { x: 3.2, y: 5.7 },
      { x: 3.9, y: 5.1 },
    ]
    // Both points fall into the unit square that begins at (3, 5), and the later one gives the
    // centre.
    expect(gapCircles(gaps, { width: 2000, height: 500 })).toEqual([{ cx: 3.9, cy: 5.1, radius: 20 }])
  })
})

test('letters are left out of the region, and a click on them fills nothing; blanks bound nothing', async () => {
  const editor = open()
  const text = { position: { x: 350, y: 250 }, fontSize: 20, rotate: 0 }
  editor.store(ObjectNameEnum.MultiText, 20, { ...text, delta: '[{"insert":"AA"}]' })
  editor.store(ObjectNameEnum.MultiText, 21, { ...text, position: { x: 300, y: 350 }, delta: '[{"insert":"  "}]' })
  await editor.triggerCmd('insertHatch')
  editor.click(360, 260)
  expect(hatchesOf(editor)).toEqual([])
  editor.click(450, 150)
  // One hole is the pillar, so the two letters together account for the other and the blank text
  // adds none.
  expect(hatchesOf(editor)[0].getGraphics()[0].holes).toHaveLength(2)
})

test('pieces of one line become one side again, those of different lines stay', () => {
  const side = (x1: number, x2: number) => ({ typeName: 'line', x1, y1: 0, x2, y2: 0 }) as const
  const loops = [[side(0, 1), side(1, 2), side(2, 3)]]
  const merged = mergeSplitLines({ loops, ids: [['a', 'a', 'b']] })
  // The pieces 0 to 1 and 1 to 2 share the id 'a' and become 0 to 2. The piece 2 to 3 continues
  // the same line but belongs to 'b'. The ids shrink along with the sides, so positions still
  // match.
  expect(merged).toEqual({ loops: [[side(0, 2), side(2, 3)]], ids: [['a', 'b']] })
})

test('a pattern drawn here comes as large as it was drawn, those for paper at the scale of the sheet', () => {
  const { drawing } = open()
  drawing.replaceAttrs({ ...drawing.attrs, systemVariable: { drawingRatio: 50 } })
  // At a ratio of 50 the scale 100 becomes 100 / 50 = 2 for a drawn pattern, and the way back to a
  // paper pattern gives 2 * 50 = 100.
  const own = withPattern({ ...loadSettings(drawing), patternScale: 100 }, { name: 'rings', id: '52:a:1' }, drawing)
  expect(own.patternScale).toBe(2)
  const back = withPattern({ ...loadSettings(drawing), ...own }, { name: 'ANSI31', id: '' }, drawing)
  expect(back.patternScale).toBe(100)
  // On the sheet itself the same choice looks the same.
  keepSettings(drawing, { ...loadSettings(drawing), ...back })
  // Any object as the active layout puts the drawing on the sheet, where the kept 100 is read as
  // 2.
  vi.spyOn(drawing, 'activeLayout', 'get').mockReturnValue({} as DbDrawing['activeLayout'])
  expect(loadSettings(drawing).patternScale).toBe(2)
})

test('a hatch is changed by its panel, shown at once and stored at the end', async () => {
  const editor = open()
  await editor.triggerCmd('insertHatch')
  editor.click(400, 300)
  editor.key('Enter')
  const [stored] = hatchesOf(editor)
  // Holds the callback that showModal receives, so the test can answer in place of a panel.
  let answer: (settings: object | undefined, type: string) => void = () => {}
  const showModal = vi.fn((_attrs, changed) => {
    answer = changed
  })
  editor.externalUI = [{ cmd: 'hatchEdit', externalUI: { showModal } }]
  await editor.triggerCmd('hatchEdit', { entity: stored })
  expect(showModal.mock.calls[0][0].settings).toMatchObject({ patternName: 'ANSI31' })
  answer({ patternName: 'SOLID', color: '1' }, 'apply')
  // Until the panel closes only the preview is solid.
  expect(stored.isSolidFill()).toBe(false)
  expect((shown(editor, ObjectNameEnum.Hatch)[0] as DbHatch).isSolidFill()).toBe(true)
  answer(undefined, 'closed')
  expect(stored.isSolidFill()).toBe(true)
  expect(stored.color).toBe('1')
  expect(editor.previews.size).toBe(0)

  // Looking alone changes nothing.
  await editor.triggerCmd('hatchEdit', { entity: stored })
  answer(undefined, 'closed')
  vi.useRealTimers()
  await editor.settled()
  // The second round opened and closed the panel without a change and adds no batch.
  expect(editor.batches).toEqual(['InsertHatchCmd', 'HatchEditCmd'])
})
