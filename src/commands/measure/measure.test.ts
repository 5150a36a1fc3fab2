/*
 * Runs the measure command in a fake editor, from clicks and typed input to the lines it writes to
 * the history. Each test calls start for its own editor with the same five entities, then sends
 * acts through the returned measure function and compares what was told. The clicked coordinates
 * are chosen to hit those entities, so moving an entity means changing the clicks and the expected
 * numbers with it. The last test leaves the editor out and checks the rows of points directly.
 */
import { describe, expect, test } from 'vitest'
import arcs from '#database/entities/arc/feature.ts'
import circles from '#database/entities/circle/feature.ts'
import hatches from '#database/entities/hatch/feature.ts'
import lines from '#database/entities/line/feature.ts'
import texts from '#database/entities/multiText/feature.ts'

import polylines from '#database/entities/polyline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { getDisplayInfo } from './displayInfo.ts'
import measure from './feature.ts'

/** A click, or something typed with Enter. */
type Act = [x: number, y: number] | string

/**
 * Spread into the polyline's segments, which carry a width at both ends.
 */
const width = { startWidth: 0, endWidth: 0 }

function start() {
  const editor = new FakeEditor([measure, lines, arcs, circles, polylines, hatches, texts])
  editor.store('line', 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  editor.store('line', 2, { x1: 100, y1: 120, x2: 100, y2: 300 })
  editor.store('line', 3, { x1: 100, y1: 400, x2: 300, y2: 400 })
  editor.store('circle', 4, { cx: 600, cy: 600, radius: 50 })
  // The ends are 200 apart and the radius is 100, so this is a half circle about (600, 100). Its
  // length is 100π, or 314.16, and its angle 180°. With isSweep set it passes through (600, 200),
  // where the tests click it.
  const half = { startPoint: { x: 500, y: 100 }, endPoint: { x: 700, y: 100 }, radius: 100, isLargeArc: false }
  editor.store('polylinePlus', 5, {
    dataArray: [
      { type: 'arc', ...half, isSweep: true, ...width },
      { type: 'line', startPoint: { x: 700, y: 100 }, endPoint: { x: 900, y: 100 }, ...width },
    ],
  })
  const { history } = editor.inputViewController
  return {
    editor,
    // Plays the acts in order: a pair is a click, a text is typed, and an empty text presses
    // Enter.
    async measure(subType: string | undefined, acts: Act[]): Promise<string[]> {
      // The command is loaded lazily, so the acts have to wait until it has started.
      await editor.triggerCmd('measure', { subType })
      for (const act of acts) {
        if (typeof act !== 'string') editor.click(...act)
        else if (act) editor.type(act)
        else editor.key('Enter')
      }
      // Empties the history as it is returned, so a second call on the same editor gets just its
      // own lines.
      return history.splice(0)
    },
  }
}

describe('what is measured', () => {
  // The first point is absolute and those with @ are relative to the one before. Three sides are
  // drawn; Enter ends the outline, and the perimeter of 4 includes the side back to the start.
  const unitSquare: Act[] = ['0,0', '@1,0', '@0,1', '@-1,0', '']
  test.each<[what: string, kind: string, acts: Act[], told: string[]]>([
    [
      'two points',
      'distance',
      [
        [10, 10],
        [40, 50],
      ],
      ['word.distance: 50.00', 'noun.measure.alongX: 30.00'],
    ],
    ['a path', 'distance', [[0, 0], 'M', [3, 0], [3, 4], ''], ['word.distance: 7.00']],
    ['a circle', 'radius', [[650, 600]], ['word.radius: 50.00', 'word.diameter: 100.00']],
    ['a straight part has no radius', 'radius', [[800, 100]], ['help.selectedObjectNotCircleOrArc']],
    ['an arc of a polyline', 'arcLength', [[600, 200]], ['noun.arcLength: 314.16']],
    [
      'two lines',
      'angle',
      [
        [200, 100],
        [100, 200],
      ],
      ['word.angle: 90°'],
    ],
    [
      'parallels',
      'angle',
      [
        [200, 100],
        [200, 400],
      ],
      ['help.lineIsParallel'],
    ],
    ['an arc', 'angle', [[600, 200]], ['word.angle: 180°']],
    [
      'points of a circle',
      'angle',
      [
        [650, 600],
        [600, 700],
      ],
      ['word.angle: 90°'],
    ],
    ['a vertex', 'angle', ['P', [0, 0], [10, 0], [10, 10]], ['word.angle: 45°']],
    ['an outline', 'area', unitSquare, ['word.area: 1.00', 'noun.measure.perimeter: 4.00']],
    ['a circle by picking it', 'area', ['O', [650, 600]], ['word.area: 7853.98', 'noun.measure.perimeter: 314.16']],
    ['a point', 'coordinate', [[12, 34]], ['X: 12.00, Y: 34.00']],
  ])('%s', async (_what, kind, acts, told) => {
    const { editor, measure } = start()
    const history = await measure(kind, acts)
    // Just the first lines are compared, so a case need not list everything: the two points also
    // yield a part along Y and a direction.
    expect(history.slice(0, told.length)).toEqual(told)
    // Measuring must commit nothing and leave the five stored entities as they were.
    expect([editor.batches, editor.drawing.entities().length]).toEqual([[], 5])
    // Ending the command has to clear its previews as well.
    editor.key('Escape')
    expect([editor.activeCmd, editor.previews.size]).toEqual([undefined, 0])
  })
})

test('regions are added and taken away; an outline that crosses itself is not measured', async () => {
  const { editor, measure } = start()
  // A square of 2 by 2 and, inside it, one of 1 by 1: the total is 4 after adding, then 4 - 1 = 3.
  const large = ['0,0', '@2,0', '@0,2', '@-2,0', '']
  const small = ['0.5,0.5', '@1,0', '@0,1', '@-1,0', '']
  const told = await measure('area', ['A', ...large, 'S', ...small])
  expect(told.filter((line) => line.includes('total'))).toEqual([
    'noun.measure.totalArea = 4.00',
    'noun.measure.totalArea = 3.00',
  ])
  expect([...editor.previews].filter(({ typeName }) => typeName === 'hatch').length).toBe(2)

  // The outline runs (0, 0), (10, 10), (10, 0), (0, 10), so its first and third sides cross at (5,
  // 5). No area may be told, and the command stays active.
  expect(await measure('area', ['0,0', '@10,10', '@0,-10', '@-10,10', ''])).toEqual(
    expect.not.arrayContaining([expect.stringContaining('word.area')]),
  )
  expect(editor.activeCmd).toBeDefined()
})

test('Enter measures again once there is a result; without a kind the first one ends it', async () => {
  const { editor, measure } = start()
  await measure('radius', [[650, 600]])
  const { activeCmd } = editor
  editor.key('Enter')
  // Enter starts a new command of the same kind; it does not reuse the finished one.
  expect(editor.activeCmd).not.toBe(activeCmd)
  expect(editor.activeCmd.attrs.subType).toBe('radius')
  // Without a subType the distance jig runs, and Enter in place of its first point cancels.
  await measure(undefined, [''])
  expect(editor.activeCmd).toBeUndefined()
})

test('points have two rows each, with their numbers', () => {
  const { getPointsInfo } = getDisplayInfo((_id, values) => `P${values?.X}`)
  const rows = getPointsInfo([
    { x: 1, y: 2 },
    { x: 3, y: 4 },
  ])
  expect(rows.map(({ key, label, value }) => [key, label, value])).toEqual([
    ['p1X', 'P1: X', 1],
    ['p1Y', 'P1: Y', 2],
    ['p2X', 'P2: X', 3],
    ['p2Y', 'P2: Y', 4],
  ])
})
