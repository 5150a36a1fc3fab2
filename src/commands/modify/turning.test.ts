/*
 * Drives the rotate, scale and align commands through a fake editor, as a user would by clicks,
 * typed texts and pointer moves. Before each test a new editor gets one horizontal line, and run
 * selects it, starts the command and plays the acts. The tests then read the coordinates of what
 * is in the drawing, along with what the editor still previews, has selected or has recorded for
 * undo. The last test calls the size helper of scaling directly.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { sessionTexts } from '#common/page/storage.ts'
import lineClass from '#database/entities/line/feature.ts'
import pointClass from '#database/entities/point/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import align from './align/feature.ts'
import rotate from './rotate/feature.ts'
import scale from './scale/feature.ts'
import { getBaseReferenceLength } from './scale/scaleJig.ts'

let editor: FakeEditor

beforeEach(() => {
  // Session texts live outside the editor, so a factor kept by one test could otherwise reach the
  // next.
  sessionTexts.removeItem('scaleFactor')
  editor = new FakeEditor([lineClass, pointClass, align, rotate, scale])
  // The line is 100 long with its left end at 100,100, which most cases take as base point. A
  // quarter turn there brings the right end to 100,200, and a factor of 2 brings it to 300,100.
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 200, y2: 100 })
})

/** Texts are typed, points clicked. */
type Act = string | [number, number] | { move: [number, number] }

/** On the line that is there, selected before. */
function run(command: string, acts: Act[]): void {
  // This is the middle of the line, so the click selects it before the command starts, and the
  // first act already answers the command's own first question.
  editor.click(150, 100)
  editor.triggerCmd(command)
  for (const act of acts) {
    if (typeof act === 'string') editor.type(act)
    else if ('move' in act) editor.move(...act.move)
    else editor.click(...act)
  }
}

/**
 * Rounds to three decimals, since turning leaves tiny remainders. Adding 0 turns -0 into 0, which
 * toEqual would tell apart.
 */
const lines = () =>
  editor.drawing
    .entities()
    .map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].map((v) => Math.round((v as number) * 1e3) / 1e3 + 0))
const original = [100, 100, 200, 100]

// Angles grow from the right towards larger y, so a pointer at 100,50 below the base means 270
// degrees. With a reference only the difference or ratio counts: 30 to 120 turns by 90, and 40 to
// 60 scales by 1.5. In align the source pair is 100 apart and the target pair 200, so y doubles
// the line and n keeps its length.
test.each([
  { command: 'rotate', of: 'by a typed angle', acts: [[100, 100], '90'], expected: [[100, 100, 100, 200]] },
  {
    command: 'rotate',
    of: 'by the pointer',
    acts: [
      [100, 100],
      [100, 50],
    ],
    expected: [[100, 100, 100, 0]],
  },
  {
    command: 'rotate',
    of: 'by what is shown at Enter',
    acts: [[100, 100], { move: [100, 300] }, ''],
    expected: [[100, 100, 100, 200]],
  },
  {
    command: 'rotate',
    of: 'not about a point clicked twice',
    acts: [[200, 100], [200, 100], ''],
    expected: [original],
  },
  {
    command: 'rotate',
    of: 'from a typed angle to a new one',
    acts: [[100, 100], 'r', '30', '120'],
    expected: [[100, 100, 100, 200]],
  },
  {
    command: 'rotate',
    of: 'from a shown direction to one between points',
    acts: [[100, 100], 'r', [100, 100], [200, 100], 'p', [500, 500], [500, 600]],
    expected: [[100, 100, 100, 200]],
  },
  {
    command: 'rotate',
    of: 'from a direction between typed points',
    acts: [[100, 100], 'r', '#300,300', '#400,300', '90'],
    expected: [[100, 100, 100, 200]],
  },
  { command: 'rotate', of: 'as a copy', acts: [[100, 100], 'c', '180'], expected: [original, [100, 100, 0, 100]] },
  {
    command: 'rotate',
    of: 'as several copies',
    acts: [[100, 100], 'm', '90', '180', [100, 50], ''],
    expected: [original, [100, 100, 100, 200], [100, 100, 0, 100], [100, 100, 100, 0]],
  },
  { command: 'scale', of: 'by a typed factor', acts: [[100, 100], '2'], expected: [[100, 100, 300, 100]] },
  // Half the size of the line is 50.
  {
    command: 'scale',
    of: 'by the pointer',
    acts: [
      [100, 100],
      [100, 175],
    ],
    expected: [[100, 100, 250, 100]],
  },
  { command: 'scale', of: 'by a typed point', acts: [[100, 100], '@0,75'], expected: [[100, 100, 250, 100]] },
  { command: 'scale', of: 'by a decimal comma', acts: [[100, 100], '1,5'], expected: [[100, 100, 250, 100]] },
  {
    command: 'scale',
    of: 'never by nothing or less',
    acts: [[100, 100], '0', '-2', '3'],
    expected: [[100, 100, 400, 100]],
  },
  {
    command: 'scale',
    of: 'from a typed length to a new one',
    acts: [[100, 100], 'r', '40', '60'],
    expected: [[100, 100, 250, 100]],
  },
  {
    command: 'scale',
    of: 'from a shown length to one between points',
    acts: [[100, 100], 'r', [100, 100], [200, 100], 'p', [500, 500], [500, 550]],
    expected: [[100, 100, 150, 100]],
  },
  {
    command: 'scale',
    of: 'from a length between typed points',
    acts: [[100, 100], 'r', '#0,0', '#0,50', '100'],
    expected: [[100, 100, 300, 100]],
  },
  { command: 'scale', of: 'as a copy', acts: [[100, 100], 'c', '0.5'], expected: [original, [100, 100, 150, 100]] },
  {
    command: 'align',
    of: 'one pair of points moves',
    acts: [[100, 100], [300, 400], ''],
    expected: [[300, 400, 400, 400]],
  },
  {
    command: 'align',
    of: 'two pairs turn as well',
    acts: [[100, 100], [300, 400], [200, 100], [300, 600], 'n'],
    expected: [[300, 400, 300, 500]],
  },
  {
    command: 'align',
    of: 'and scale on request',
    acts: [[100, 100], [300, 400], [200, 100], [300, 600], 'y'],
    expected: [[300, 400, 300, 600]],
  },
  {
    command: 'align',
    of: 'equal source points are refused',
    acts: [[100, 100], [300, 400], [100, 100], [200, 100], [300, 600], 'y'],
    expected: [[300, 400, 300, 600]],
  },
] as { command: string; of: string; acts: Act[]; expected: number[][] }[])(
  '$command: $of',
  async ({ command, acts, expected }) => {
    run(command, acts)
    expect(lines()).toEqual(expected)
    expect(editor.activeCmd).toBeUndefined()
    // A finished command leaves no preview, no shown transformation and no selection.
    expect([editor.previews.size, editor.transformed.matrix, editor.drawing.selectSet.getSelectNum()]).toEqual([
      0,
      null,
      0,
    ])
    // The batches are read only after pending work has settled.
    await editor.settled()
    // Copies give more than one line and so count as a change. A single line equal to the original
    // means that no batch may be recorded.
    const isChanged = expected.length > 1 || String(expected[0]) !== String(original)
    expect(editor.batches).toEqual(isChanged ? [`${command[0].toUpperCase()}${command.slice(1)}Cmd`] : [])
    if (!isChanged) return
    // One undo has to bring the original back, even after several copies, so they belong to one
    // batch.
    await editor.undo()
    expect(lines()).toEqual([original])
  },
)

// The pointer ends 100 straight above the base. That is a turn by 90 degrees, with cosine 0 and
// sine 1, or a factor of 100 / 50 = 2.
test.each([
  { command: 'rotate', to: [100, 200], matrix: { a: 0, b: 1 } },
  { command: 'scale', to: [100, 200], matrix: { a: 2, d: 2 } },
] as { command: string; to: [number, number]; matrix: object }[])(
  '$command follows the pointer, and Esc leaves nothing behind',
  ({ command, to, matrix }) => {
    run(command, [[100, 100]])
    editor.move(...to)
    const shown = editor.transformed.matrix as any
    for (const [key, value] of Object.entries(matrix)) expect(shown[key]).toBeCloseTo(value)
    editor.key('Escape')
    expect(editor.transformed.matrix).toBeNull()
    expect(lines()).toEqual([original])
  },
)

test('an angle to turn by doesn’t depend on where the drawing has its 0, a direction does', () => {
  const { drawing } = editor
  // With the zero direction at 90 and angles counted clockwise, a typed turn of 90 goes clockwise
  // and ends at 100,0. The base of 90 isn't added.
  drawing.replaceAttrs({ ...drawing.attrs, systemVariable: { angleBase: 90, angleDir: 1 } })
  run('rotate', [[100, 100], '90'])
  expect(lines()).toEqual([[100, 100, 100, 0]])
  // From where it points now, to the right.
  editor.click(100, 50)
  editor.triggerCmd('rotate')
  // As directions, 180 lies at 90 - 180 = -90, straight down where the line points now, and 90
  // lies at 0, to the right. The turn between them restores the original.
  for (const text of ['#100,100', 'r', '180', '90']) editor.type(text)
  expect(lines()).toEqual([original])
})

test('without a size the pointer scales as if it were 100', () => {
  const dot = editor.store(ObjectNameEnum.Point, 2, { x: 5, y: 5 })
  expect(getBaseReferenceLength([dot])).toBe(50)
  // A box round both would be 195 wide and give 97.5, so the gap between entities doesn't count.
  expect(getBaseReferenceLength([dot, editor.drawing.entities()[0]])).toBe(50)
  // Half of the longer side, 40, is 20; the height of 10 has no say.
  expect(getBaseReferenceLength([editor.store(ObjectNameEnum.Line, 3, { x1: 0, y1: 0, x2: 40, y2: 10 })])).toBe(20)
})
