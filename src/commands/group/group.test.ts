/*
 * Plays typed texts and clicks against a FakeEditor that holds the group commands, then compares
 * the groups, the selection, the hints and the number of commits. Four horizontal lines are stored
 * before each test and named by their height, so the 100 in an expectation is the line at y = 100.
 * The commands act at once, but the commits are awaited through editor.settled() before they are
 * counted.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import polygon from '#database/entities/polygon/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import group from './feature.ts'
import { showGroupBorders } from './groupBorders.ts'

let editor: FakeEditor

beforeEach(() => {
  editor = new FakeEditor([core, lineClass, polygon, group])
  // The lines run from x = 100 to x = 400, so that a click at x = 200 hits the one at the given
  // height.
  for (const y of [100, 200, 300, 400]) editor.store(ObjectNameEnum.Line, y, { x1: 100, y1: y, x2: 400, y2: y })
})

/**
 * One row for each group, its name followed by the heights of its members: a group "stairs" of the
 * first and third line reads ['stairs', 100, 300].
 */
const groups = () =>
  editor.drawing.groups.map(({ attrs }) => [
    attrs.name,
    ...(attrs.ids as string[]).map((id) => editor.drawing.getObject(id)?.attrs.y1),
  ])
const selected = () => editor.drawing.selectSet.data.map(({ attrs }) => attrs.y1)

/** Texts are typed, numbers click the line at that height. */
function run(command: string, acts: (string | number)[], attrs = {}): void {
  editor.triggerCmd(command, attrs)
  for (const act of acts) {
    if (typeof act === 'string') editor.type(act)
    else editor.click(200, act)
  }
}

test('objects become a named group, which is picked as one, and can be undone', async () => {
  // The name is asked for in the middle of the selection, and the line picked before it is still
  // there afterwards. The empty text stands for Enter.
  run('group', [100, 'n', 'stairs', 300, ''])
  expect(groups()).toEqual([['stairs', 100, 300]])
  expect(selected()).toEqual([])
  editor.click(200, 300)
  expect(selected()).toEqual([100, 300])
  await editor.settled()
  expect(editor.batches).toHaveLength(1)
  // A single undo suffices because the group was made in one commit.
  await editor.undo()
  expect(groups()).toEqual([])
})

test('a name that is taken is refused', () => {
  run('group', ['n', 'a', 100, ''])
  // This run stays at the question for the name, since "a" belongs to the first group.
  run('group', ['n', 'a'])
  expect(editor.inputViewController.hint).toBe('tips.group.nameTaken')
  // An empty answer goes back to the selection, and the group is stored with the name ''.
  run('group', ['n', '', 200, ''])
  expect(groups()).toEqual([
    ['a', 100],
    ['', 200],
  ])
})

test('a group gains and loses members and gets another name; without members it is gone', async () => {
  run('group', ['n', 'a', 100, 200, ''])
  run('editGroup', [100, 'a', 300, ''])
  expect(groups()).toEqual([['a', 100, 200, 300]])
  // A new name ends the command by itself, while adding and removing wait for the Enter that ''
  // gives.
  run('editGroup', [100, 'ren', 'b'])
  run('editGroup', [100, 'r', 100, ''])
  expect(groups()).toEqual([['b', 200, 300]])
  // Editing switches to picking single entities, so this checks that the former mode is back.
  expect(editor.drawing.selectSet.isPickGroup()).toBe(true)
  // Taking out the last two members destroys the group but none of the four lines.
  run('editGroup', [200, 'r', 200, 300, ''])
  expect(groups()).toEqual([])
  expect(editor.drawing.entities()).toHaveLength(4)
  await editor.settled()
  // One commit for the creation and one for each of the four edits.
  expect(editor.batches).toHaveLength(5)
})

test('several groups are dissolved in one step, by selection or by whoever names them', async () => {
  const twoGroups = () => {
    run('group', [100, 200, ''])
    run('group', [300, 400, ''])
  }
  twoGroups()
  run('ungroup', [200])
  expect(groups()).toEqual([['', 300, 400]])
  run('group', [100, 200, ''])
  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  // The selection made beforehand is the answer, so nothing needs to be clicked.
  run('ungroup', [])
  expect(groups()).toEqual([])
  twoGroups()
  run('ungroup', [], { props: { groups: [...editor.drawing.groups] } })
  expect(groups()).toEqual([])
  await editor.settled()
  // Five groups were made and three times ungroup ran, which dissolves two groups in a single
  // commit.
  expect(editor.batches).toHaveLength(8)
  expect(editor.drawing.entities()).toHaveLength(4)
})

// Rows with a typed text answer the question of the command line, those without one press the
// button. The typed 3 is no mode, so the present 0 stays.
test.each([
  { command: 'groupBorder', typed: '3', present: 0, expected: 0 },
  { command: 'groupBorder', typed: '1', present: 0, expected: 1 },
  { command: 'groupBorder', present: 1, expected: 2 },
  { command: 'groupBorder', present: 2, expected: 0 },
  { command: 'pickMode', typed: '0', present: 1, expected: 0 },
  { command: 'pickMode', present: 1, expected: 0 },
  { command: 'pickMode', present: 0, expected: 1 },
])('$command: $typed makes $expected of $present', ({ command, typed, present, expected }) => {
  const { systemSetting, drawing } = editor
  const isBorder = command === 'groupBorder'
  if (isBorder) systemSetting.setGroupBorder(present as 0)
  else systemSetting.setPickMode(present as 0)
  // The text '0' is truthy, unlike the number, so that row takes the typed path as well.
  run(command, typed ? [typed] : [], typed ? {} : { subType: 'switch' })
  const { snapDisplayMode, pickMode } = systemSetting.groupSetting
  expect(isBorder ? snapDisplayMode : pickMode).toBe(expected)
  expect(isBorder ? drawing.selectSet.groupSnapDisplayMode : drawing.selectSet.groupPickMode).toBe(expected)
  // What is no state leaves the question open.
  expect(Boolean(editor.activeCmd?.jig)).toBe(typed === '3')
})

test('a picked group is framed while its border is wanted', () => {
  const end = showGroupBorders(editor.drawing)
  const frames = () => [...editor.previews].filter(({ typeName }) => typeName === 'polygon').map((f) => f.bbox())
  run('group', [100, 300, ''])
  run('groupBorder', ['2'])
  editor.click(200, 300)
  // The frame spans both members, from the line at 100 to the one at 300.
  expect(frames()).toEqual([{ minX: 100, minY: 100, maxX: 400, maxY: 300 }])
  run('groupBorder', ['1'])
  expect(frames()).toEqual([])
  // No click is needed for the frame to return, as the command selects the same entities again.
  run('groupBorder', ['2'])
  editor.drawing.selectSet.reset()
  expect(frames()).toEqual([])
  end()
})

test('what is selected and in no group is no answer, which is said', () => {
  // This line is in no group, so it is refused and dropped from the selection.
  editor.drawing.selectSet.addEntities([editor.drawing.entities()[0]])
  editor.triggerCmd('editGroup')
  expect(editor.inputViewController.hint).toBe('tips.selected.unsuitable')
  expect(selected()).toEqual([])
})
