/*
 * Draws seven lines, binds five of them into two groups, and offers deeds that erase, copy,
 * dissolve or edit these groups. Lines are found again by their height, so a deed whose line or
 * group is gone does nothing instead of failing.
 */
import { GroupPickMode } from '#database/core/drawing/selectSet.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { type Deed, p, scene } from './scene.ts'

/**
 * Only lines that start left of x = 1000 count. A copy shifted by 5000 has the same height but
 * starts at x = 5000, so it isn't mistaken for its original.
 */
const line = (person: Draughtsman, y: number) =>
  person.entities('line').find(({ attrs }) => attrs.x1 < 1000 && attrs.y1 === y)

/** Members are picked one by one, or the whole group by one of them. */
const onLine =
  (y: number, mode: GroupPickMode, command: string, ...texts: string[]): Deed =>
  async (person) => {
    const { selectSet } = person.drawing
    const found = line(person, y)
    const before = selectSet.groupPickMode
    // The mode belongs to the selection of the drawing, not to the command, so it is set before
    // the command and put back after it for the next deed.
    selectSet.groupPickMode = mode
    if (found) await person.use(command, [found], ...texts)
    selectSet.groupPickMode = before
  }
/** Another line is clicked while the group is edited. */
const editGroup =
  (word: string, y: number): Deed =>
  async (person) => {
    const member = line(person, 0)
    // The line at height 0 leads to the group. Without it, without the other line, or once the
    // group is dissolved there is nothing to edit.
    if (!member || !line(person, y) || !person.drawing.getEntityParentGroups(member).length) return
    const { editor, drawing } = person
    drawing.selectSet.reset()
    await person.run(() => {
      editor.triggerCmd('editGroup')
      editor.click(500, 0)
      editor.type(word)
      editor.click(500, y)
      editor.key('Enter')
      // If Enter has not ended the command, it is cancelled so that it doesn't take the input of
      // the next deed.
      if (editor.activeCmd) editor.cancelCmd()
    })
  }
const { Entity, Group } = GroupPickMode

/** Three lines that are picked as one, two that are another group, and two that stand alone. */
export const groups = scene(
  'groups',
  async (person) => {
    for (let y = 0; y < 7000; y += 1000) await person.click('drawLine', {}, p(0, y), p(1000, y), 'Enter')
    for (const ys of [
      [0, 1000, 2000],
      [3000, 4000],
    ])
      await person.change([], (transaction) => {
        // The heights 5000 and 6000 are in neither list, so those two lines stay single.
        const ids = ys.map((y) => line(person, y)?.selId)
        transaction.newGroup({ ids, name: `from ${ys[0]}`, description: '' })
      })
  },
  {
    'erase member': onLine(1000, Entity, 'destroy'),
    'erase other member': onLine(2000, Entity, 'destroy'),
    'erase member of pair': onLine(3000, Entity, 'destroy'),
    'erase other of pair': onLine(4000, Entity, 'destroy'),
    'erase group': onLine(3000, Group, 'destroy'),
    'erase single': onLine(5000, Entity, 'destroy'),
    'copy group': onLine(0, Group, 'clone', '#0,0', '#5000,0'),
    'copy pair': onLine(3000, Group, 'clone', '#0,0', '#5000,0'),
    ungroup: onLine(3000, Group, 'ungroup'),
    'single into group': editGroup('a', 5000),
    'other single into group': editGroup('a', 6000),
    'member out of group': editGroup('r', 1000),
    'other member out of group': editGroup('r', 2000),
    'group singles': async (person) => {
      const singles = [5000, 6000].flatMap((y) => line(person, y) ?? [])
      if (singles.length > 1) await person.use('group', singles)
    },
  },
)
