/*
 * Runs the dimension commands in a fake editor, with clicks, typed words and pointer moves in
 * place of a user. A fresh drawing with a line, a circle, a half circle and a rectangle is set up
 * before each test, and the tests add the lines or dimensions that they need. Results are read
 * back in two ways: stored dimensions from the drawing, and offers from the previews that exist
 * while the pointer rests. The last test covers the command that lines up dimension lines, which
 * the smart one can start by a word.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import arcLength from '#database/entities/dimension/arc/feature.ts'
import angular from '#database/entities/dimension/angular/feature.ts'
import diametric from '#database/entities/dimension/diametric/feature.ts'
import jogged from '#database/entities/dimension/jogged/feature.ts'
import type { DbLinearDimension } from '#database/entities/dimension/linear.ts'
import radial from '#database/entities/dimension/radial/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import arcCommand from '../arc/feature.ts'
import angularCommand from '../angular/feature.ts'
import linear from '../feature.ts'
import feature from './feature.ts'

const { AlignedDimension, Arc, Circle, Line, Rect } = ObjectNameEnum

let editor: FakeEditor
beforeEach(() => {
  // The jig remembers the kinds chosen by a word under this key. Without the removal, the choice
  // of l for arcs in one case could decide what the next case gets.
  localTexts.removeItem('smartDimension')
  const entities = [...dimensionFeatures, rect, arcLength, angular, diametric, jogged, radial]
  editor = new FakeEditor([...entities, linear, arcCommand, angularCommand, feature])
  editor.drawing.fontStore = tinyFonts()
  // The line is 223.6 long but only 200 wide, so the measured value tells an aligned dimension
  // from a level one.
  editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 200 })
  editor.store(Circle, 2, { cx: 500, cy: 150, radius: 50 })
  const half = { radius: 50, isLargeArc: false, isSweep: false }
  // Start and end are 100 apart, twice the radius, so this is a half circle around (700, 150). The
  // tests pick it at its top, (700, 200).
  editor.store(Arc, 3, { start: { x: 750, y: 150 }, end: { x: 650, y: 150 }, ...half })
  editor.store(Rect, 4, { x: 100, y: 600, width: 300, height: 100 })
})

const isDimension = (entity: DbEntity) => entity.isDimension
/**
 * The last dimension in the drawing counts, so those stored earlier don't hide a new one.
 */
const made = () => editor.drawing.entities().findLast(isDimension)
const offered = () => [...editor.previews].find(isDimension)?.typeName
/**
 * Rounded because lengths such as 223.6 and angles such as 26.57 are not whole numbers.
 */
const value = () => Math.round((made() as DbLinearDimension).toGeoDimension().getMeasurement())

// Acts are separated by blanks, and the last one places the dimension. For the half circle the
// word l switches from the radius, 50, to the arc length, π · 50 = 157.
test.each([
  { of: 'a slanted line', acts: '200,150 180,230', typeName: 'alignedDimension', shown: 224 },
  { of: 'a slanted line, from beyond its end', acts: '200,150 290,320', typeName: 'rotatedDimension', shown: 200 },
  { of: 'the side of a rectangle', acts: '100,550 50,550', typeName: 'alignedDimension', shown: 100 },
  { of: 'a circle', acts: '550,150 600,150', typeName: 'diametricDimension', shown: 100 },
  { of: 'an arc', acts: '700,200 700,250', typeName: 'radialDimension', shown: 50 },
  { of: 'an arc, with another word', acts: '700,200 l 700,250', typeName: 'arcDimension', shown: 157 },
  { of: 'nothing', acts: '400,400 400,500 350,450', typeName: 'alignedDimension', shown: 100 },
  { of: 'a typed point', acts: '#100,100 #100,300 50,200', typeName: 'alignedDimension', shown: 200 },
])('over $of', async ({ acts, typeName, shown }) => {
  await editor.triggerCmd('smartDimension')
  for (const act of acts.split(' ')) {
    const [x, y] = act.split(',').map(Number)
    // Comparisons with NaN or undefined are false, so the word l and a point such as #100,100 are
    // typed, while plain pairs of numbers become clicks.
    if (y >= 0 && x >= 0) editor.click(x, y)
    else editor.type(act)
  }
  // No active command means that the last act has also ended it.
  expect([made()?.typeName, value(), editor.activeCmd]).toEqual([typeName, shown, undefined])
})

test('what is offered changes with the curve, and is looked for only beside it', async () => {
  await editor.triggerCmd('smartDimension')
  vi.useFakeTimers()
  const search = vi.spyOn(editor.drawing, 'searchEntities')
  // Moves the pointer and lets 400 ms pass on the faked clock, well beyond the 50 ms that the jig
  // waits at least before it offers something.
  const rest = (x: number, y: number) => {
    editor.move(x, y)
    vi.advanceTimersByTime(400)
    return offered()
  }
  expect(rest(200, 150)).toBe('alignedDimension')
  const { length } = search.mock.calls
  expect(length).toBeGreaterThan(0)
  // (220, 160) lies on the same line, so the offer stays and no new search may follow. The array
  // is filled from left to right, so the searches are counted after the second rest.
  expect([rest(220, 160), search.mock.calls.length]).toEqual(['alignedDimension', length])
  expect(rest(550, 150)).toBe('diametricDimension')
  expect(rest(400, 400)).toBeUndefined()
  // What the pointer only passes is not offered.
  editor.move(550, 150)
  // The offer is read before any time has passed, so the circle has none yet; the rest on the line
  // then brings its own.
  expect([offered(), rest(200, 150)]).toEqual([undefined, 'alignedDimension'])
  // A word chosen for circles is remembered for the next one.
  rest(550, 150)
  editor.type('r')
  expect(rest(550, 150)).toBe('radialDimension')
  editor.key('Escape')
  // A new jig reads the remembered kinds again, so the radius has to be offered without the word.
  editor.triggerCmd('smartDimension')
  expect(rest(550, 150)).toBe('radialDimension')
})

test('an angle between two lines', async () => {
  // Shares its start with the slanted line, which rises 100 over 200. The angle between them is
  // atan(0.5) = 26.57 degrees, rounded to 27.
  editor.store(Line, 5, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await editor.triggerCmd('smartDimension')
  editor.type('a')
  for (const [x, y] of [
    [200, 150],
    [200, 100],
    [250, 130],
  ])
    editor.click(x, y) // prettier-ignore
  expect([made()?.typeName, value()]).toEqual(['angularDimension', 27])
})

test('at a vertex, when the angle is asked for', async () => {
  await editor.triggerCmd('smartDimension')
  // The word v is offered only once a has asked for an angle, so the order matters. The points are
  // then the vertex, one on each arm, and the place of the arc.
  for (const word of ['a', 'v']) editor.type(word)
  for (const [x, y] of [
    [400, 400],
    [500, 400],
    [400, 500],
    [450, 450],
  ])
    editor.click(x, y) // prettier-ignore
  expect([made()?.typeName, value()]).toEqual(['pointAngularDimension', 90])
})

test.each([
  // Past the end of the second line its extension line begins at that end.
  {
    what: 'level',
    ends: [0, 0, 200, 0],
    other: [0, 60, 100, 60],
    at: [150, 30],
    from: [150, 0],
    to: [100, 60],
    shown: 60,
  },
  // 3 : 4 : 5, so (-40, 30) is square to the lines, 50 long.
  {
    what: 'slanted',
    ends: [0, 0, 150, 200],
    other: [-40, 30, 110, 230],
    at: [75, 100],
    from: [75, 100],
    to: [35, 130],
    shown: 50,
  },
])('the distance between two parallel lines: $what', async ({ ends, other, at, from, to, shown }) => {
  // Moves both lines away from what is stored before each test, so that the clicks meet only them.
  const [left, bottom] = [600, 700]
  const lineOf = ([x1, y1, x2, y2]: number[]) => ({ x1: left + x1, y1: bottom + y1, x2: left + x2, y2: bottom + y2 })
  editor.store(Line, 5, lineOf(ends))
  editor.store(Line, 6, lineOf(other))
  await editor.triggerCmd('smartDimension')
  // Picks each line at a quarter of its length: the level ones at (50, 0) and (25, 60), before the
  // shift.
  for (const [x1, y1, x2, y2] of [ends, other]) editor.click(left + (x1 * 3 + x2) / 4, bottom + (y1 * 3 + y2) / 4)
  editor.click(left + at[0], bottom + at[1])
  const { linePoint1, linePoint2 } = made()?.attrs ?? {}
  // Takes the shift off again, so the points compare with the table. In the level case the foot
  // (150, 60) is past the second line, hence its end (100, 60).
  const placeOf = ({ x, y }: { x: number; y: number }) => [Math.round(x - left), Math.round(y - bottom)]
  expect([made()?.typeName, value(), placeOf(linePoint1), placeOf(linePoint2)]).toEqual([
    'rotatedDimension',
    shown,
    from,
    to,
  ])
})

test('dimension lines are moved into one line; what is not parallel stays', async () => {
  // The dimension line is as far above the second point as y is above 800. For the slanted one
  // that gives 820 + 880 - 800 = 900.
  const dimension = (order: number, x: number, y: number, end = { x: x + 100, y: 800 }) =>
    editor.store(AlignedDimension, order, {
      linePoint1: { x, y: 800 },
      linePoint2: end,
      dimLinePoint: { x: end.x, y: end.y + y - 800 },
    }) as DbLinearDimension
  const [base, other, slanted] = [
    dimension(6, 100, 850),
    dimension(7, 200, 870),
    dimension(8, 300, 880, { x: 400, y: 820 }),
  ]
  await editor.triggerCmd('alignmentDimension')
  editor.click(120, 850)
  editor.drawing.selectSet.addEntities([other])
  editor.type('')
  // The clicked dimension sets the height: it stays at 850 and the other comes down from 870. Only
  // y changes.
  expect([base, other].map(({ attrs }) => attrs.dimLinePoint)).toEqual([
    { x: 200, y: 850 },
    { x: 300, y: 850 },
  ])
  expect(slanted.attrs.dimLinePoint).toEqual({ x: 400, y: 900 })
  await editor.settled()
  expect(editor.batches).toEqual(['AlignmentDimensionCmd'])
})
