import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbGroup } from '#database/core/tables/group.ts'
import hatchClasses from '#database/entities/hatch/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import { DbLine } from '#database/entities/line/line.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import align from './align/feature.ts'
import clone from './clone/feature.ts'
import erase from './erase/feature.ts'
import move from './move/feature.ts'
import moveVertex from './moveVertex/feature.ts'
import rotate from './rotate/feature.ts'
import scale from './scale/feature.ts'

/** A mark that names the line on which it sits. */
class Mark extends DbLine {
  static override readonly typeName = ObjectNameEnum.DatumIdentifier
  static override readonly drawingAttributeName = 'datums'
  /**
   * Besides what a line refers to, a mark refers to its carrier by the id under refEnt. The copy
   * test below relies on that id being replaced by the id of the copied carrier.
   */
  static override readonly refs = [...DbLine.refs, { path: 'customedProps.refEnt.id', lone: 'drop' as const }]
  private letter?: DbEntity

  /** Shown as it will be, not by the matrix. */
  override isSpecialCmd = () => true
  /**
   * Makes the child line on the first call and gives back the same object afterwards. Its place is
   * therefore fixed when it is made, at the mark's start and 10 upwards, and later moves have to
   * be applied to it separately.
   */
  override childEntities(): DbEntity[] {
    const { x1, y1 } = this.attrs
    this.letter ??= this.drawing.createTempEntity(ObjectNameEnum.Line, { x1, y1, x2: x1, y2: y1 + 10 })
    return [this.letter]
  }
  /**
   * The kept child has to move by the same offset, or it would stay where it was first made.
   * Before the first childEntities call there is none, and nothing more to move.
   */
  override translate(offset: Point) {
    super.translate(offset)
    this.letter?.translate?.(offset)
  }
}

/** Takes along what stands in it when it is erased. */
class Wall extends DbLine {
  static override readonly typeName = ObjectNameEnum.Frame
  static override readonly drawingAttributeName = 'frames'
  /**
   * Names the passive models for destruction only once the wall itself is destroyed; on other
   * updates the three sets are empty.
   */
  override updateConnectRelationship() {
    const doors = this.isDestroyed() ? this.getPassiveModels() : []
    return { creatItems: new Set<DbEntity>(), updateItems: new Set<DbEntity>(), destroyItems: new Set(doors) }
  }
}

let editor: FakeEditor
let line: DbEntity
let marks: DbEntity[]

/** A line with a mark on it, which carries another one. */
beforeEach(() => {
  // Stored texts are not part of the editor, so the entry is removed before each test lest a value
  // from an earlier one steer the clone command.
  localTexts.removeItem('CloneSingle')
  editor = new FakeEditor([
    lineClass,
    hatchClasses,
    { classes: [Mark, Wall] },
    align,
    clone,
    erase,
    core,
    move,
    moveVertex,
    rotate,
    scale,
  ])
  line = editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 200, y2: 100 })
  const sitting = [line]
  for (const y of [1, 2]) {
    const on = sitting.at(-1) as DbEntity
    const place = { x1: 150, y1: 100 * y, x2: 150, y2: 100 * y + 100, customedProps: { refEnt: { id: on.id } } }
    const mark = editor.store(ObjectNameEnum.DatumIdentifier, y + 1, place)
    on.updateAttrs((draft) => {
      draft.customedProps = { ...draft.customedProps, datumIds: [mark.id] }
    })
    on.setAttrsToOrigin()
    sitting.push(mark)
  }
  marks = sitting.slice(1)
})

/**
 * Rounded, because turning by 90 degrees leaves tiny fractions in the coordinates.
 */
const place = ({ attrs: { x1, y1 } }: DbEntity) => [x1, y1].map((v) => Math.round(v as number))

// Expected values are the start points of the two marks. Rotating by 90 about 100,100 turns the
// offset 50,0 into 0,50, which gives 100,150, and the offset 50,100 into -100,50, which gives
// 0,150. Where a copy is made, the stored marks stay at 150,100 and 150,200.
test.each([
  { command: 'move', acts: ['0,0', '30,40'], expected: [180, 140], next: [180, 240] },
  { command: 'rotate', acts: ['#100,100', '90'], expected: [100, 150], next: [0, 150] },
  { command: 'scale', acts: ['#100,100', '2'], expected: [200, 100], next: [200, 300] },
  { command: 'align', acts: ['#100,100', '#150,150', ''], expected: [200, 150], next: [200, 250] },
  { command: 'clone', acts: ['0,0', '30,40', ''], expected: [150, 100], next: [150, 200] },
  { command: 'rotate', of: ' a copy', acts: ['#100,100', 'c', '90'], expected: [150, 100], next: [150, 200] },
])('$command$of: what sits on the line goes along, once', async ({ command, acts, expected, next }) => {
  // The second pass selects the first mark along with its line, so it is reached both as a
  // selected entity and as a follower. Applied twice, the move would put it at 210,180 instead of
  // 180,140.
  for (const isMarkSelected of [false, true]) {
    editor.drawing.selectSet.addEntities(isMarkSelected ? [line, marks[0]] : [line])
    editor.triggerCmd(command)
    for (const text of acts) editor.type(text)
    // Compared before the save is awaited: the followers must be in place as soon as the command
    // ends.
    expect(marks.map(place)).toEqual([expected, next])
    await editor.settled()
    expect(editor.batches).toHaveLength(1)
    await editor.undo()
    expect(marks.map(place)).toEqual([
      [150, 100],
      [150, 200],
    ])
    // Both passes share one editor, so the list is emptied to let the second one count from zero.
    editor.batches.length = 0
  }
})

test('it is shown where it will be, however often the pointer moves', () => {
  editor.drawing.selectSet.addEntities([line])
  editor.triggerCmd('move')
  editor.click(0, 0)
  // Each position counts from the base point, not from the previous one: the last gives 150 + 30 =
  // 180, while adding up 10, 20 and 30 would give 210.
  for (const x of [10, 20, 30]) editor.move(x, 0)
  const shown = [...editor.previews].filter((entity) => entity instanceof Mark)
  expect(shown.map(place)).toEqual([
    [180, 100],
    [180, 200],
  ])
  // The children are checked too, since a kept child moves only through translate and could lag
  // behind its mark.
  expect(shown.map((mark) => mark.childEntities().map(place))).toEqual([[[180, 100]], [[180, 200]]])
})

test('copies are linked to each other, and to nothing that was not copied', () => {
  const hatch = editor.store(ObjectNameEnum.Hatch, 9, { associative: true, assocIds: [[line.id]], hatchItemArray: [] })
  editor.drawing.selectSet.addEntities([line, marks[0], hatch])
  editor.triggerCmd('clone')
  editor.click(0, 0)
  editor.type('a')
  editor.type('3')
  editor.click(0, 300)
  // The line, two marks and the hatch come first in the drawing, so what follows the first four
  // are the copies: two sets of three.
  const made = editor.drawing.entities().slice(4)
  expect(made.map(({ typeName }) => typeName)).toEqual(
    [line, marks[0], hatch, line, marks[0], hatch].map((e) => e.typeName),
  )
  for (const [copy, mark, fill] of [made.slice(0, 3), made.slice(3)]) {
    expect(copy.attrs.customedProps.datumIds).toEqual([mark.selId])
    // The second mark was not selected, so the copied mark must not keep its id: datumIds ends up
    // empty.
    expect(mark.attrs.customedProps).toEqual({ refEnt: { id: copy.selId }, datumIds: [] })
    expect(fill.attrs).toMatchObject({ associative: true, assocIds: [[copy.selId]] })
  }
  expect(line.attrs.customedProps.datumIds).toEqual([marks[0].id])
})

test('what stands in an erased object goes with it, however many are erased', async () => {
  const wall = editor.store(ObjectNameEnum.Frame, 9, { customedProps: { datumIds: [marks[1].id] } })
  // Moves the second mark from the first mark to the wall by changing the id it refers to. It is
  // not selected below and can only go along with the wall.
  marks[1].replaceAttrs({ ...marks[1].attrs, customedProps: { refEnt: { id: wall.id } } })
  marks[1].setAttrsToOrigin()
  // Ids start at 10 to stay clear of 1, 2, 3 and 9, which are in use.
  const many = Array.from({ length: 600 }, (_, i) =>
    editor.store(ObjectNameEnum.Line, i + 10, { x1: i, y1: 0, x2: i, y2: 9 }),
  )
  editor.drawing.selectSet.addEntities([wall, ...many])
  editor.triggerCmd('destroy')
  expect(editor.drawing.entities()).toEqual([line, marks[0]])
  await editor.settled()
  expect(editor.batches).toEqual(['DestroyCmd'])
})

// The grip goes from 100,100 to 140,150, an offset of 40,50, so a mark that goes along ends at
// 190,150. With Ctrl one entity is added, the copy of the line, and the mark stays.
test.each([
  { of: 'its copy leaves it', ctrlKey: true, expected: [150, 100], made: 1 },
  { of: 'it goes along', ctrlKey: false, expected: [190, 150], made: 0 },
])('a group is moved by its grip, with what sits on a member: $of', ({ ctrlKey, expected, made }) => {
  const { drawing } = editor
  const group = drawing.createObject<DbGroup>(ObjectNameEnum.Group, { id: `38:${'0'.repeat(32)}:9`, ids: [line.id] })
  // Puts the group into the drawing before its grip is used. It does not count among entities(),
  // which still gives three when no copy is made.
  drawing.onSyncItem(group, 'create')
  editor.triggerCmd('moveVertex', { entity: group, index: 0, gripPoint: { x: 100, y: 100 }, tabCtrl: ctrlKey })
  editor.click(140, 150)
  expect(place(marks[0])).toEqual(expected)
  expect(drawing.entities()).toHaveLength(3 + made)
})
