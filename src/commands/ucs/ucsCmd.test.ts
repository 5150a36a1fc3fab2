/*
 * Drives the `ucs` command as a user would, with typed texts and clicks, and checks the system
 * that is in use afterwards. Two helpers of the jig, the side of the y axis and the listing, are
 * tested on their own. The runs within one test build on each other, because the coordinate
 * service keeps its state between commands.
 */
import { beforeEach, expect, test } from 'vitest'
import { feature } from '#common/feature.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import { DbObject } from '#database/core/objects/object.ts'
import type { DbUCS } from '#database/core/tables/ucs.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { Coordinate } from './coordinate.ts'
import ucs from './feature.ts'
import { listUcs, yDirFromPoint } from './ucsJig.ts'

/**
 * Putting an unnamed system in use creates a viewport, so a class has to be registered under that
 * type name. A bare one is enough here.
 */
class TestViewport extends DbObject {
  static override readonly typeName = ObjectNameEnum.Viewport
}

let editor: FakeEditor
let coordinate: Coordinate
beforeEach(async () => {
  // `run` is synchronous, so the lazy command has to be loaded before the first trigger.
  for (const { cmd } of ucs.commands ?? []) if ('load' in cmd) await cmd.load()
  editor = new FakeEditor([core, lineClass, feature({ classes: [TestViewport] }), ucs])
  coordinate = new Coordinate(editor.drawingView)
  Object.assign(editor.drawingView, { coordinate })
})

/** Texts are typed, points clicked. */
function run(...acts: (string | [number, number])[]): void {
  editor.triggerCmd('ucs')
  for (const act of acts) {
    if (typeof act === 'string') editor.type(act)
    else editor.click(...act)
  }
}
const axes = () => {
  const { origin, xDir, yDir } = coordinate.currentUCS?.attrs ?? {}
  // Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart. A missing vector stays
  // undefined.
  return [origin, xDir, yDir].map((p) => p && [p.x, p.y].map((value) => Math.round(value) + 0))
}

test.each([
  {
    acts: [
      [100, 100],
      [100, 300],
      [50, 200],
    ],
    expected: [
      [100, 100],
      [0, 1],
      [-1, 0],
    ],
  },
  {
    acts: [
      [100, 100],
      [100, 300],
      [150, 200],
    ],
    expected: [
      [100, 100],
      [0, 1],
      [1, 0],
    ],
  },
  {
    acts: [[100, 100], [300, 100], ''],
    expected: [
      [100, 100],
      [1, 0],
      [0, 1],
    ],
  },
  {
    acts: [[100, 100], ''],
    expected: [
      [100, 100],
      [1, 0],
      [0, 1],
    ],
  },
])('$acts gives the axes $expected', ({ acts, expected }) => {
  // In the first case the x direction is (0, 1) and the third click lies at (-50, 100) from the
  // origin. The cross product is 50, so the y axis goes left, to (-1, 0). In the second case the
  // click is at (50, 100), which gives -50 and the right side.
  run(...(acts as [number, number][]))
  expect(axes()).toEqual(expected)
  expect(editor.activeCmd).toBeUndefined()
})

test.each([
  { point: { x: 5, y: 1 }, y: 1 },
  { point: { x: 5, y: -1 }, y: -1 },
  { point: { x: 5, y: 0 }, y: 1 },
  { point: { x: -5, y: 0 }, y: -1 },
])('the y axis goes to the side of $point', ({ point, y }) => {
  // `closeTo` also accepts -0 for x, which turning and negating can produce.
  expect(yDirFromPoint({ origin: { x: 0, y: 0 }, xDir: { x: 1, y: 0 } }, point)).toEqual({ x: expect.closeTo(0), y })
})

test('systems are saved by name, listed, taken up again and deleted, each in one step', async () => {
  run([100, 100], [100, 300], '')
  run('s', 'Site')
  run('w')
  expect(coordinate.currentUCS).toBeUndefined()
  // Names are compared without regard to case, so `site` is taken by `Site`. The refusal commits
  // nothing.
  run('s', 'site')
  expect(editor.inputViewController.hint).toBe('tips.ucs.nameTaken')
  run('r', 'SITE')
  expect([coordinate.currentUCS?.attrs.name, ...axes()]).toEqual(['Site', [100, 100], [0, 1], [-1, 0]])
  // An empty search lists all saved systems and changes nothing in the drawing.
  run('?', '')
  expect(editor.inputViewController.history.at(-1)).toBe(
    '    "Site":    cmd.ucs.origin = <100.0000, 100.0000>, cmd.ucs.XAxis = <0.0000, 1.0000>,    cmd.ucs.YAxis = <-1.0000, 0.0000>',
  )
  // The system being deleted is in use, so the same step also goes back to the world.
  run('d', 'site')
  expect([editor.drawing.UCSs, coordinate.currentUCS]).toEqual([[], undefined])
  await editor.settled()
  // Define, save, world, restore and delete make five; the refused name and the listing add none.
  expect(editor.batches).toEqual(Array.from({ length: 5 }, () => 'switchToCS'))
  await editor.commitUndo()
  expect(coordinate.currentUCS?.attrs.name).toBe('Site')
})

test('a search leaves out saved systems of other names', () => {
  const saved = ['Site', 'Roof', null].map((name) => ({ attrs: { name } }) as DbUCS)
  // The nameless system stays in the list whatever is searched for. The first two lines are
  // headings, hence the slice.
  const lines = listUcs({ saved }, (id) => id, 'roof')
  expect(lines[0]).toBe('cmd.ucs.currentUCSName: "word.none"')
  expect(lines.slice(2).map((line) => line.split(':')[0])).toEqual(['    "Roof"', '    ""'])
})
