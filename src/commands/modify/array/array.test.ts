/*
 * Plays the array command through a fake editor: sources are clicked first, the command starts,
 * and typed words, clicks and keys answer its prompts. Each test then looks at the preview while
 * the command still runs, or at the stored entities after Enter. Changes are committed
 * asynchronously, so tests that look at batches, undo, groups or the associated path wait for the
 * editor to settle first.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import core from '#database/core/feature.ts'
import arrays from '#database/entities/array/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import array from './feature.ts'

let editor: FakeEditor

/** A square corner of 20 by 20, and a long line beside it. */
beforeEach(() => {
  // The yes and no answers outlast a command. Without this an N given in one test would be the
  // starting state of the next.
  for (const key of ['AS', 'ROT', 'Align']) localTexts.removeItem(`Array${key}`)
  editor = new FakeEditor([core, line, circle, arrays, array])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 120, y2: 100 })
  editor.store(ObjectNameEnum.Line, 2, { x1: 100, y1: 100, x2: 100, y2: 120 })
  editor.store(ObjectNameEnum.Line, 3, { x1: 100, y1: 300, x2: 400, y2: 300 })
})

const start = (subType?: string) => {
  editor.click(110, 100)
  editor.click(100, 110)
  editor.triggerCmd('array', { subType })
}
const made = () => editor.drawing.entities().filter(({ typeName }) => typeName.endsWith('Array'))
/**
 * Rounded, so that tiny errors from turning and moving don't fail a comparison.
 */
const ends = (entities: DbEntity[]) => entities.map((e) => e.getEndPoints().map(({ x, y }) => [x, y].map(Math.round)))

test('rows and columns by typed numbers and by a dragged grip; one step takes the place of the sources', async () => {
  start()
  editor.type('r')
  // Each number above 1 is followed by the question for its spacing, which is why two numbers
  // follow each letter.
  for (const text of ['c', '3', '50', 'r', '2', '40']) editor.type(text)
  const [preview] = editor.previews
  expect(preview.attrs).toMatchObject({ cols: 3, colSpacing: 50, rows: 2, rowSpacing: 40 })
  // The second column is taken 60 farther.
  editor.drag({ x: 150, y: 100 }, { x: 210, y: 100 })
  // The second column stood at 100 + 50 = 150 and is dragged to 210, so the spacing is 210 - 100 =
  // 110.
  expect(preview.attrs.colSpacing).toBe(110)
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
  expect(editor.previews.size).toBe(0)
  const [rect] = made()
  // Two steps of 110 and the width of 20 end at 340; one step of 40 and the height of 20 end at
  // 160.
  expect(rect.bbox()).toEqual({ minX: 100, minY: 100, maxX: 340, maxY: 160 })
  // What is left is the long line and the array.
  expect(editor.drawing.entities()).toHaveLength(2)
  await editor.settled()
  expect(editor.batches).toEqual(['ArrayCmd'])
  await editor.undo()
  expect(ends(editor.drawing.entities())).toHaveLength(3)
})

test('a single column or row is not asked how far it is from the next', () => {
  start('rect')
  // The answer 1 leads straight back to the options, so the next text is read as a letter and not
  // as a distance.
  for (const text of ['c', '1', 'r', '1', 'c', '2', '70']) editor.type(text)
  expect([...editor.previews][0].attrs).toMatchObject({ rows: 1, cols: 2, colSpacing: 70 })
})

test('Esc puts back a dragged grip, then a question, then leaves the command, and nothing has changed', () => {
  start('rect')
  const [preview] = editor.previews
  const { attrs } = preview
  // The sources are 20 wide, so the columns start 20 * 1.5 = 30 apart and the second one has its
  // grip at x 130.
  editor.click(130, 100)
  editor.move(400, 100)
  expect(preview.attrs.colSpacing).toBe(300)
  editor.key('Escape')
  expect(preview.attrs).toEqual(attrs)
  editor.type('r')
  // Typed without Enter: the preview already follows a number that is not yet confirmed.
  editor.inputViewController.type('9')
  expect(preview.attrs.rows).toBe(9)
  editor.key('Escape')
  expect(preview.attrs).toEqual(attrs)
  editor.key('Escape')
  expect([editor.activeCmd, editor.previews.size, editor.batches]).toEqual([undefined, 0, []])
})

describe('round a centre', () => {
  // The attribute is in radians, the typed answers are in degrees.
  const angles = () => [...editor.previews][0].attrs.itemAngle * (180 / Math.PI)
  beforeEach(() => {
    start('polar')
    // The middle of the sources is at 110,110, so the first item stands 90 to the left of this
    // centre.
    editor.click(200, 110)
  })

  test('a full circle stays full; a part of one ends at its angle', () => {
    // Six items share 360 degrees. With four it becomes 90, since a full circle has as many gaps
    // as items.
    expect(angles()).toBeCloseTo(60)
    for (const text of ['i', '4']) editor.type(text)
    expect(angles()).toBeCloseTo(90)
    for (const text of ['f', '90']) editor.type(text)
    // A part of a circle has one gap less than items: 90 / 3 = 30, and further down 90 / 9 = 10
    // for ten items.
    expect(angles()).toBeCloseTo(30)
    for (const text of ['i', 'many']) editor.type(text)
    expect(editor.inputViewController.hint).toBe('noun.inputErr')
    // The refused text leaves the question open, so this number answers it without another letter.
    editor.type('10')
    expect(angles()).toBeCloseTo(10)
  })

  test('items are turned or stay upright, and the answer is kept for the next time', () => {
    for (const text of ['rot', 'n']) editor.type(text)
    for (const text of ['i', '2']) editor.type(text)
    editor.key('Enter')
    const [polar] = made()
    expect(polar.attrs.rotateItems).toBe(false)
    expect(localTexts.getItem('ArrayROT')).toBe('"N"')
    // Opposite the first one, which stands 90 to the left of the centre.
    expect(Object.values(polar.bbox()).map(Math.round)).toEqual([100, 100, 300, 120])
  })
})

describe('along a path', () => {
  beforeEach(() => {
    start('path')
    // Without a path there is nothing to take.
    editor.key('Enter')
    editor.key('Enter')
    // What is repeated is no path for itself.
    editor.click(110, 100)
    expect(editor.previews.size).toBe(0)
    editor.click(150, 300)
  })

  test('evenly divided, and it follows the path', async () => {
    for (const text of ['d', 'i', '4']) editor.type(text)
    editor.key('Enter')
    const [path] = made()
    // The path is 300 long and open, so four items leave three gaps of 100.
    expect(path.attrs).toMatchObject({ items: 4, itemSpacing: 100, method: 'equalNum' })
    // The first items stay where the sources were.
    expect(path.bbox()).toMatchObject({ minX: 100, minY: 100, maxX: 420, maxY: 120 })
    await editor.settled()
    expect(path.attrs.associateId).toBe(editor.drawing.entities()[0].id)
  })

  test('by a base point of its own the sources come onto the path', () => {
    for (const text of ['b', '#100,100', 'i', '150']) editor.type(text)
    editor.key('Enter')
    // The picked corner 100,100 lands on the start of the path at 100,300. One spacing of 150 and
    // the width of 20 end at 270.
    expect(made()[0].bbox()).toEqual({ minX: 100, minY: 300, maxX: 270, maxY: 320 })
  })
})

test('without association the items are entities of their own, in the groups of their sources', async () => {
  const { drawing } = editor
  const [first, second] = drawing.entities()
  const group = drawing.createObject(ObjectNameEnum.Group, { ids: [first.id], name: 'A', description: '' })
  drawing.dataStore.handleGroupCommit(group, 'create')
  drawing.selectSet.addEntities([first, second])
  editor.triggerCmd('array', { subType: 'rect' })
  for (const text of ['c', '2', '50', 'r', '1', '50', 'as', 'n']) editor.type(text)
  editor.key('Enter')
  await editor.settled()
  // The long line comes first, then the items in the order of their sources, copy after copy.
  const [, ...items] = drawing.entities()
  expect(ends(items)).toEqual([
    [
      [100, 100],
      [120, 100],
    ],
    [
      [100, 100],
      [100, 120],
    ],
    [
      [150, 100],
      [170, 100],
    ],
    [
      [150, 100],
      [150, 120],
    ],
  ])
  // Only the first source was in the group, so of four items the first and the third join it, and
  // the id of the source is gone.
  expect(group.attrs.ids).toEqual([items[0].id, items[2].id])
})
