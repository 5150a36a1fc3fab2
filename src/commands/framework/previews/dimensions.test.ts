/*
 * Runs editing commands in a fake editor and checks that dimensions follow the lines they measure,
 * both in the drawing and in previews. The editor and its two lines are made anew before each
 * test, and a helper ties a dimension to them through an association object that both sides refer
 * to. A test then selects entities, triggers a command, feeds it typed points or pointer moves,
 * and compares the three defining points of the dimension. Undo and counts of batches are checked
 * only after the editor has settled.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import clone from '#commands/modify/clone/feature.ts'
import erase from '#commands/modify/erase/feature.ts'
import move from '#commands/modify/move/feature.ts'
import moveVertex from '#commands/modify/moveVertex/feature.ts'
import rotate from '#commands/modify/rotate/feature.ts'
import scale from '#commands/modify/scale/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'

let editor: FakeEditor
let line: DbEntity
let other: DbEntity

const p = (x: number, y: number): Point => ({ x, y })

/** A level line and an upright one. */
beforeEach(() => {
  localTexts.removeItem('CloneSingle')
  editor = new FakeEditor([...dimensionFeatures, clone, erase, move, moveVertex, rotate, scale])
  editor.drawing.fontStore = tinyFonts()
  line = editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 200, y2: 100 })
  other = editor.store(ObjectNameEnum.Line, 2, { x1: 400, y1: 100, x2: 400, y2: 300 })
})

/** Between two points that lie on these lines, 20 above them. */
function measure(typeName: string, ends: [Point, Point], lines: DbEntity[]): DbEntity {
  // One reference for each end, in the order of `linePoint1` and `linePoint2`; a line that carries
  // both ends is named twice.
  const osnapPointRefs = lines.map(({ id }) => ({ assocIds: [id] }))
  const association = editor.drawing.createObject(ObjectNameEnum.DimAssoc, {
    id: `56:${'0'.repeat(32)}:9`,
    parent_id: editor.drawing.id,
    osnapPointRefs,
  })
  // The set keeps a line that was given for both ends from being updated twice.
  for (const one of new Set(lines)) {
    one.updateAttrs((draft) => {
      // This replaces the list, so a second dimension measured on the same line would take away
      // the tie of the first.
      draft.reactorIds = [association.selId]
    })
    one.setAttrsToOrigin()
  }
  const [linePoint1, linePoint2] = ends
  const dimLinePoint = p(linePoint2.x, linePoint2.y + 20)
  return editor.store(typeName, 10, { linePoint1, linePoint2, dimLinePoint, reactorIds: [association.selId] })
}
const alongLine = (typeName: string) => measure(typeName, [p(100, 100), p(200, 100)], [line, line])

/**
 * Turning leaves tiny fractions, and rounding these can give -0, which `toEqual` tells apart from
 * 0; adding 0 makes it plain 0.
 */
const round = (v: number) => Math.round(v * 1e6) / 1e6 + 0
const places = ({ attrs }: DbEntity) =>
  [attrs.linePoint1, attrs.linePoint2, attrs.dimLinePoint].map(({ x, y }) => [round(x), round(y)])

const { AlignedDimension, RotatedDimension } = ObjectNameEnum
const start = [
  [100, 100],
  [200, 100],
  [200, 120],
]

// The offset of the dimension line tells the cases apart. Turned by 90 degrees about (100,100),
// the aligned one takes (200,120) to (80,200), while the rotated one stays 20 above the upper end,
// at (100,220). Scaling by 2 doubles the measured points but keeps the distance of 20, hence
// (400,220) and not (400,240).
test.each([
  {
    typeName: AlignedDimension,
    command: 'move',
    acts: ['#0,0', '#30,40'],
    expected: [
      [130, 140],
      [230, 140],
      [230, 160],
    ],
  },
  {
    typeName: AlignedDimension,
    command: 'rotate',
    acts: ['#100,100', '90'],
    expected: [
      [100, 100],
      [100, 200],
      [80, 200],
    ],
  },
  {
    typeName: AlignedDimension,
    command: 'scale',
    acts: ['#0,0', '2'],
    expected: [
      [200, 200],
      [400, 200],
      [400, 220],
    ],
  },
  {
    // It goes on measuring the width, as far above the upper end as before.
    typeName: RotatedDimension,
    command: 'rotate',
    acts: ['#100,100', '90'],
    expected: [
      [100, 100],
      [100, 200],
      [100, 220],
    ],
  },
])('a dimension ($typeName) follows its line: $command', async ({ typeName, command, acts, expected }) => {
  const dimension = alongLine(typeName)
  editor.drawing.selectSet.addEntities([line])
  editor.triggerCmd(command)
  for (const text of acts) editor.type(text)
  expect(places(dimension)).toEqual(expected)
  await editor.settled()
  // Line and dimension are committed in one batch, so a single undo has to bring back both.
  expect(editor.batches).toHaveLength(1)
  await editor.undo()
  expect(places(dimension)).toEqual(start)
  expect(line.attrs.x1).toBe(100)
})

test('between two lines it follows both; a dragged end takes one point along', () => {
  const dimension = measure(RotatedDimension, [p(200, 100), p(400, 100)], [line, other])
  editor.drawing.selectSet.addEntities([line, other])
  editor.triggerCmd('move')
  for (const text of ['#0,0', '#10,50']) editor.type(text)
  expect(places(dimension)).toEqual([
    [210, 150],
    [410, 150],
    [410, 170],
  ])
  // Index 0 is the lower end of the upright line, at (410,150) after the move. Only the second
  // measured point goes with it, and the dimension line keeps its 20 above that.
  editor.triggerCmd('moveVertex', { entity: other, index: 0, gripPoint: p(410, 150) })
  editor.click(450, 150)
  expect(places(dimension)).toEqual([
    [210, 150],
    [450, 150],
    [450, 170],
  ])
})

test('it is shown where it will be: moved as a whole like the line, otherwise drawn anew', () => {
  const whole = alongLine(AlignedDimension)
  editor.drawing.selectSet.addEntities([line])
  editor.triggerCmd('move')
  editor.click(0, 0)
  editor.move(10, 20)
  // Both ends lie on the moving line, so the unselected dimension is carried under the same matrix
  // and comes after the selected entities.
  expect(editor.transformed.entities).toEqual([line, whole])
  editor.cancelCmd()

  editor.drawing.selectSet.addEntities([line])
  editor.triggerCmd('rotate')
  editor.type('#100,100')
  // Seen from the base (100,100) the pointer is straight up, which makes 90 degrees and puts the
  // dimension line point at (80,200) in the preview copy; the stored dimension stays at its start.
  editor.move(100, 300)
  const shown = [...editor.previews].filter(({ typeName }) => typeName === AlignedDimension)
  expect(shown.map((one) => places(one)[2])).toEqual([[80, 200]])
  expect(places(whole)).toEqual(start)
})

test('erasing the line leaves the dimension, and undo ties them again', async () => {
  const dimension = alongLine(AlignedDimension)
  editor.drawing.selectSet.addEntities([line])
  editor.triggerCmd('destroy')
  await editor.settled()
  expect([line.isDestroyed(), dimension.isDestroyed(), places(dimension)]).toEqual([true, false, start])
  await editor.undo()
  // Fetched by its id, because `line` is the object that was erased.
  const back = editor.drawing.getObject(line.id) as DbEntity
  editor.drawing.selectSet.reset()
  editor.drawing.selectSet.addEntities([back])
  editor.triggerCmd('move')
  for (const text of ['#0,0', '#0,50']) editor.type(text)
  expect(places(dimension)[0]).toEqual([100, 150])
})

test('copied with the line it sits on the copy, copied alone on nothing', async () => {
  const dimension = alongLine(AlignedDimension)
  const copyOf = (entities: DbEntity[]): DbEntity[] => {
    const count = editor.drawing.entities().length
    // This adds to the selection, so the copies counted here rely on the command before having
    // left nothing selected.
    editor.drawing.selectSet.addEntities(entities)
    editor.triggerCmd('clone')
    for (const text of ['#0,0', '#0,300', '']) editor.type(text)
    // New entities are appended, so whatever lies beyond the old count is a copy, in the order of
    // the originals.
    return editor.drawing.entities().slice(count)
  }
  const [lineCopy, dimensionCopy] = copyOf([line, dimension])
  await editor.settled()
  editor.drawing.selectSet.addEntities([lineCopy])
  editor.triggerCmd('move')
  for (const text of ['#0,0', '#7,0']) editor.type(text)
  // The copy starts at (100,400), and moving the copied line by 7 takes it to (107,400); the
  // original dimension must not react.
  expect(places(dimensionCopy)[0]).toEqual([107, 400])
  expect(places(dimension)).toEqual(start)

  for (const lone of [line, dimension]) expect(copyOf([lone]).map(({ attrs }) => attrs.reactorIds)).toEqual([[]])
})

test('older dimensions name the lines themselves', () => {
  const attrs = { linePoint1: p(100, 100), linePoint2: p(400, 300), dimLinePoint: p(400, 320) }
  // No association object is made here: the two ids alone tie the ends, so moving the upright line
  // by (5,5) shifts the second point and leaves the first.
  const dimension = editor.store(RotatedDimension, 10, { ...attrs, startEntId: line.id, endEntId: other.id })
  editor.drawing.selectSet.addEntities([other])
  editor.triggerCmd('move')
  for (const text of ['#0,0', '#5,5']) editor.type(text)
  expect(places(dimension)).toEqual([
    [100, 100],
    [405, 305],
    [405, 325],
  ])
})
