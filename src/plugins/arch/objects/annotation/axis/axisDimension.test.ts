/*
 * Checks rows of axes with their leaders, bubbles and numbers, first as drawing objects and then
 * through the plain functions and GeoAxisDimension that commands use. Most tests build their input
 * with row, whose round measures let each expected centre be worked out by hand, and read the
 * result back from the circles that entities() gives. A left side comes before the right one
 * throughout, so with two axes the centres are left 1, left 2, right 1, right 2.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../../../shared/feature.ts'
import type { DbAxisDimension } from './axisDimension.ts'
import feature from './feature.ts'
import type { AxisDimensionProps } from './axisProps.ts'
import { crowdedRuns, moveAxis } from './bubbles.ts'
import { GeoAxisDimension } from './geoAxisDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Rounds away the noise of turning; adding 0 makes -0 a plain 0, which toEqual would tell apart.
 */
const at = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

/** Upright axes from 0 to 5000 with leaders of 1000 and bubbles of 400 at both ends. */
function row(numbers: string[], places: number[], more: object = {}): Partial<AxisDimensionProps> {
  // Builds the three parallel lists of one side: where axes start, their bubbles, and their
  // numbers. One index means the same axis in all three. As position and end are equal, no bubble
  // has stepped aside; a font size of 560 is 8 × 0.7 × 100.
  const side = (start: number, centre: number) => [
    places.map((x, indexName) => ({ indexName, start: p(x, start) })),
    places.map((x, i) => ({
      ...{ diameter: 8, drawingRatio: 100, factor: 0.7, tag: numbers[i], multiTexts: [i] },
      ...{ position: p(x, centre), end: p(x, centre) },
    })),
    places.map((x, i) => ({
      ...{ delta: deltaOf(numbers[i]), fontSize: 560, position: p(x, centre), alignment: 'middle', verticalMode: 2 },
      fontFamily: 'tiny',
    })),
  ]
  // Leader 1000 and radius 400 put the centres 1400 beyond the starts: -1400 below 0, and 6400
  // above 5000.
  const [lefts, lIndexNames, lMultiTexts] = side(0, -1400)
  const [rights, rIndexNames, rMultiTexts] = side(5000, 6400)
  return { lefts, lIndexNames, lMultiTexts, rights, rIndexNames, rMultiTexts, ...more } as Partial<AxisDimensionProps>
}

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
  editor.drawing.fontStore = tinyFonts()
})
async function make(customedProps: object): Promise<DbAxisDimension> {
  const t = new BatchRequestTransaction(editor.drawing)
  const axes = t.newEntity<DbAxisDimension>('axisDimension', { customedProps })
  await t.commit('test')
  return axes
}
const centres = (axes: DbAxisDimension) =>
  axes.entities().flatMap(({ typeName, attrs }) => (typeName === 'circle' ? [at({ x: attrs.cx, y: attrs.cy })] : []))
/**
 * A row may lack its right side, which then counts as empty.
 */
const tags = ({ customedProps: { lIndexNames, rIndexNames = [] } }: DbAxisDimension) =>
  [lIndexNames, rIndexNames].map((side) => side.map(({ tag }) => tag))

test('a row without parameters has one bubble, and lends a first one what it lacks', async () => {
  const axes = await make({ lefts: [] })
  expect(tags(axes)).toEqual([['1'], []])
  expect([axes.getPropertyByKey('leaderLineLength1'), axes.getPropertyByKey('leaderLineLength2')]).toEqual([
    0,
    undefined,
  ])
  expect([axes.getPropertyByKey('circleWriting'), axes.getPropertyByKey('hideText')]).toEqual([2, false])
})

test('a number is written at both ends of its axis, and unchanged it stays as it is', async () => {
  const axes = await make(row(['1', '2', '3'], [0, 3000, 6000]))
  // Without a change, whatever the editor makes of its runs.
  expect(axes.getAttrsAfterChangingText({ delta: deltaOf(' 3 ') }, 5)).toBe(axes.attrs)
  // Index 5 is the third number on the right, after three on the left. The two runs join to 1/B2,
  // and the change reaches the left end too.
  axes.replaceAttrs(axes.getAttrsAfterChangingText({ delta: '[{"insert":"1/"},{"insert":"B2"}]' }, 5))
  expect(tags(axes)).toEqual([
    ['1', '2', '1/B2'],
    ['1', '2', '1/B2'],
  ])
  // The tag 1/B2 is written as two texts, so six bubbles give eight texts.
  const texts = axes.entities().filter(({ typeName }) => typeName === 'multiText')
  expect(texts.map(({ attrs }) => JSON.parse(attrs.delta)[0].insert)).toEqual([
    '1',
    '2',
    '1',
    'B2',
    '1',
    '2',
    '1',
    'B2',
  ])
  // The index counts bubbles, not texts: bubble 5 owns the last two of the eight.
  axes.editingTextIndex = 5
  expect(axes.getTextsByEditingTextIndex()).toEqual(texts.slice(6))
  // An emptied number becomes a blank, again at both ends: the edit is on the left, the check on
  // the right.
  axes.replaceAttrs(axes.getAttrsAfterChangingText({ delta: '' }, 0))
  expect(tags(axes)[1][0]).toBe(' ')
  // An empty bubble is found where a letter would stand.
  expect(axes.isIntersectedWith({ x: -50, y: -1350, width: 100, height: 100 })).toBe(true)
})

// Each row names the grip, where it is dragged, and the four centres after it. Dragging the start
// by (300, -200) takes its axis sideways at both ends and the whole left row down. The chord
// follows only along the leader, from -1000 to -2000. A centre either stays or steps aside by one
// radius: 900 gives 400, 300 gives 0. Turning uses the direction alone, so 5000 away still leaves
// the bubbles 1400 from their starts.
test.each<[string, number, Point, number[][]]>([
  // The axis goes sideways at both ends, and its row along.
  [
    'start',
    4,
    p(3300, -200),
    [
      [0, -1600],
      [3300, -1600],
      [0, 6400],
      [3300, 6400],
    ],
  ],
  [
    'chord',
    1,
    p(50, -2000),
    [
      [0, -2400],
      [3000, -2400],
      [0, 6400],
      [3000, 6400],
    ],
  ],
  [
    'centre far away',
    2,
    p(900, -1400),
    [
      [400, -1400],
      [3000, -1400],
      [0, 6400],
      [3000, 6400],
    ],
  ],
  [
    'centre nearby',
    2,
    p(300, -1400),
    [
      [0, -1400],
      [3000, -1400],
      [0, 6400],
      [3000, 6400],
    ],
  ],
  [
    'turning',
    3,
    p(-5000, 0),
    [
      [-1400, 0],
      [1600, 0],
      [0, 6400],
      [3000, 6400],
    ],
  ],
])('a drag of the %s', async (_, grip, to, expected) => {
  const axes = await make(row(['1', '2'], [0, 3000]))
  axes.moveGripPointsAt(grip, to)
  expect(centres(axes)).toEqual(expected)
})

describe('sizes', () => {
  test('of bubbles and leaders are those on paper, and senseless ones change nothing', async () => {
    const axes = await make(row(['1', '2'], [0, 3000]))
    axes.setProperty('radius', 5)
    // The leader still ends at -1000, so a radius of 500 puts the centre at -1500. The length
    // reads 10, which is 1000 at 1:100.
    expect([centres(axes)[0], axes.getPropertyByKey('leaderLineLength1')]).toEqual([[0, -1500], 10])
    // The number grows with its bubble: 560 × 5 / 4 = 700.
    expect(axes.customedProps.lMultiTexts[0].fontSize).toBeCloseTo(700)
    axes.setProperty('leaderLineLength2', 20)
    // 5000 + 20 × 100 + 500 = 7500 on the right side.
    expect(centres(axes)[3]).toEqual([3000, 7500])
    axes.setProperty('customedProps.drawingRatio', 50)
    expect([centres(axes)[0], axes.customedProps.lMultiTexts[0].fontSize]).toEqual([[0, -750], 350])
    const { attrs } = axes
    for (const [key, value] of [
      ['radius', 0],
      ['leaderLineLength1', -1],
      ['customedProps.drawingRatio', 0],
    ] as const)
      axes.setProperty(key, value)
    // toBe asks for the very same object, so the refused values have not even led to an equal
    // copy.
    expect(axes.attrs).toBe(attrs)
  })

  test('grow with the distances, and numbers stay readable', async () => {
    const axes = await make(row(['1', '2'], [0, 3000]))
    axes.scale(p(0, 0), 2)
    axes.rotate(Math.PI)
    // (3000, -1400) doubles to (6000, -2800), and half a turn changes both signs.
    expect([centres(axes)[1], axes.customedProps.radius]).toEqual([[-6000, 2800], 8])
    const texts = axes.entities().filter(({ typeName }) => typeName === 'multiText')
    // The half turn leaves the numbers at 0 rather than upside down.
    expect(texts.map(({ attrs }) => [attrs.rotate, attrs.fontSize])).toEqual(Array(4).fill([0, 1120]))
  })
})

test('empty slots keep their places and are neither seen nor dragged', async () => {
  const axes = await make(row(['1', '2'], [0, 3000]))
  axes.updateCustomedProps((props) => {
    for (const start of props.rights ?? []) start.opacity = 100
  })
  // The four circles are still among the entities, so hidden slots keep their index.
  expect([centres(axes).length, axes.getGripPoints().length]).toEqual([4, 7])
  // Only the left side counts for the box, and its highest points are the starts at 0.
  expect(axes.bbox().maxY).toBe(0)
})

test('a window takes rows by their bubbles and axes by their ends, and each moves once', async () => {
  const axes = await make(row(['1', '2'], [0, 3000]))
  // The window hangs down from y: 7000 less 9000 reaches -2000, which takes in both rows of
  // bubbles.
  const all = axes.getSelectPoints({ x: -100, y: 7000, width: 4000, height: 9000 })
  expect(all.map(({ index }) => index)).toEqual([1, 2, 3, 3, 4, 4])
  // The two points of index 4 are refused next to the others. With the rest, each centre moves by
  // (100, 50) once and not twice.
  expect(all.map((_, i) => axes.canMove(all, i))).toEqual([true, true, true, true, false, false])
  const before = centres(axes)
  axes.updateStretchModel(
    all.filter((_, i) => axes.canMove(all, i)),
    p(100, 50),
  )
  expect(centres(axes)).toEqual(before.map(([x, y]) => [x + 100, y + 50]))
})

// Bubbles of radius 400 are crowded when their centres are less than 800 apart. Gaps of 500 form a
// run, 1500 ends it, and 800, where they just touch, is not crowded.
test.each([
  [[0, 500, 1000], [[0, 1, 2]]],
  [
    [0, 500, 2000, 2500],
    [
      [0, 1],
      [2, 3],
    ],
  ],
  [[0, 800], []],
])('bubbles at %j are crowded in %j', (places, runs) => {
  expect(
    crowdedRuns({ drawingRatio: 100, radius: 4, ...row(places.map(String), places) } as AxisDimensionProps),
  ).toEqual([runs, runs])
})

test('an axis that is moved by a command takes no neighbour along, and needs no other end', () => {
  const both = { drawingRatio: 100, radius: 4, ...row(['1', '2'], [0, 3000]) } as AxisDimensionProps
  const starts = ({ lefts, rights = [] }: AxisDimensionProps) =>
    [lefts, rights].map((side) => side.map((one) => at(one.start)))
  // Unlike the drag of a start grip, the first axis stays at 0 here. The other end follows
  // sideways to 3300 but keeps its 5000.
  expect(starts(moveAxis(both, 0, 1, p(3300, -200)))).toEqual([
    [
      [0, 0],
      [3300, -200],
    ],
    [
      [0, 5000],
      [3300, 5000],
    ],
  ])
  // With no right side the move must neither fail nor invent one.
  const alone = { ...both, rights: undefined, rIndexNames: undefined, rMultiTexts: undefined }
  expect(starts(moveAxis(alone, 0, 0, p(10, 10)))).toEqual([
    [
      [10, 10],
      [3000, 0],
    ],
    [],
  ])
})

test('bubbles that touch once they are larger step aside, where lines tie them to their axes', async () => {
  const axes = await make(row(['1', '2'], [0, 900], { hasLine: true }))
  axes.setProperty('radius', 5)
  // At 900 apart, radius 400 leaves room but radius 500 does not. The two bubbles step outward by
  // one radius: 0 to -500 and 900 to 1400.
  expect(centres(axes).map(([x]) => x)).toEqual([-500, 1400, -500, 1400])
  const lines = axes.entities().filter(({ typeName }) => typeName === 'line')
  // Two lines for each of the four bubbles, all of them shown.
  expect([lines.length, lines.every(({ display }) => display)]).toEqual([8, true])
})

test('commands move single bubbles and rows in the records that they hand over', () => {
  const props = { drawingRatio: 100, radius: 4, ...row(['1', '2'], [0, 3000]) } as AxisDimensionProps
  const drawing = editor.drawing
  const geo = new GeoAxisDimension({ customedProps: props }, drawing)
  // A clone, because the calls below write into the records they are given, while geo keeps the
  // original props.
  const { lefts, lIndexNames, lMultiTexts } = structuredClone(props)
  const [{ start }, { end }] = [lefts[0], lIndexNames[0]]
  // The leaders run down from the axes.
  const chord = geo.getEndPoint(lefts, lIndexNames, 0)
  // The leader meets the bubble one radius before its centre, at -1000.
  expect(at(chord)).toEqual([end.x, end.y + 400])
  expect(geo.getNearerOrFartherToStartPt(start, end, 100, true)).toEqual(p(end.x, end.y - 100))
  // No tie line is needed while the centre sits at its end.
  expect(geo.getOffsetLine(end, chord, 400)).toBeUndefined()

  const moved = (pointer: Point) => {
    geo.moveCenterPoints(lIndexNames[0], lMultiTexts[0], start, end, pointer)
    return [lIndexNames[0].position, lMultiTexts[0].position].map(at)
  }
  // The limit is the radius of 400: 399 leaves bubble and number in place, 401 moves both by
  // exactly 400. The pointer's height has no influence.
  expect(moved(p(399, 70))).toEqual([at(end), at(end)])
  expect(moved(p(-401, 70))).toEqual([
    [-400, end.y],
    [-400, end.y],
  ])
  // Now there is a line from the chord, but the last argument of 0 gives it opacity 100, the value
  // that hides a slot in the test of empty slots.
  expect(geo.getOffsetLine(lIndexNames[0].position, chord, 400, 0)).toMatchObject({ opacity: 100, start: chord })

  // Of the pointer's way only the part along the leaders is left, so the 70 sideways drops out.
  const offset = geo.getStartOffset(lefts, lIndexNames, p(70, 250), 1)
  expect(at(offset)).toEqual([0, 250])
  expect(at(geo.getStretchOffset(p(70, 250)))).toEqual([0, 250])
  // The last argument is the axis left out: the first keeps its place, while the second moves by
  // 250 at both start and end.
  geo.moveStartPoints(offset, lefts, lIndexNames, lMultiTexts, 0)
  expect(
    [lefts, lIndexNames.map((one) => ({ start: one.end }))].map((list) => list.map((one) => at(one.start))),
  ).toEqual([
    [
      [0, 0],
      [3000, 250],
    ],
    [
      [0, end.y],
      [3000, end.y + 250],
    ],
  ])
  expect(geo.getCrossPoint()).toHaveLength(12)
})
