/*
 * Runs the command in a fake editor by clicks and checks the points of the dimension that comes of
 * it. Before each test a new editor gets one arc; the helpers replay the clicks, find the newest
 * jogged dimension and turn its geometry into rounded number pairs. The cases cover preview and
 * storing, following a changed arc, the limits of the jog and moving its grip, and last the
 * function that tells which way one turns between two angles.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { mirroring, moving, scaling, turning } from '#database/entities/base/motions.ts'
import entity from '#database/entities/dimension/jogged/feature.ts'
import { type GeoJoggedDimension, getAngleOrientation } from '#database/entities/dimension/jogged/geoJogged.ts'
import type { DbJoggedDimension } from '#database/entities/dimension/jogged/joggedDimension.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import linear from '../feature.ts'
import feature from './feature.ts'

const { Arc, JoggedDimension } = ObjectNameEnum

let editor: FakeEditor
let arc: DbEntity
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, entity, linear, feature])
  editor.drawing.fontStore = tinyFonts()
  // About (500, -500), from 37 to 143 degrees.
  const ends = { start: { x: 1300, y: 100 }, end: { x: -300, y: 100 } }
  arc = editor.store(Arc, 1, { ...ends, radius: 1000, isLargeArc: false, isSweep: false })
})

type Act = string | [x: number, y: number]
/**
 * Text is typed and a pair of numbers is clicked, in the order given; without the last click the
 * command is still waiting for the jog.
 */
async function place(acts: Act[]): Promise<void> {
  await editor.triggerCmd('joggedDimension')
  for (const act of acts) typeof act === 'string' ? editor.type(act) : editor.click(...act)
}
const isJogged = ({ typeName }: DbEntity) => typeName === JoggedDimension
/**
 * Undefined when nothing was made, although the cast hides it; one test relies on that.
 */
const made = () => editor.drawing.entities().findLast(isJogged) as DbJoggedDimension
/**
 * Adding 0 turns -0 into 0, which toEqual would tell apart.
 */
const at = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1000) / 1000 + 0)
/** Arrowhead, both ends of the jog, the centre that stands in, and the text. */
const pointsOf = (dimension: DbJoggedDimension) => {
  const geo = dimension.toGeoDimension() as GeoJoggedDimension
  return [...geo.getEndPoints(), geo.textPt].map(at)
}
/**
 * With a quarter turn (a 0, b 1, c -1, d 0) the point 500, 300 goes to -300, 500.
 */
const apply = ({ a, b, c, d, tx, ty }: MatrixRecord, [x, y]: number[]) =>
  at({ x: a * x + c * y + tx, y: b * x + d * y + ty })

/** Upright at the top of the arc; the other centre 40 to its right, the jog between 300 and 340 high. */
const acts: Act[] = [
  [500, 500],
  [540, 200],
  [500, 450],
]
const shape = [
  [500, 500],
  [500, 300],
  [540, 340],
  [540, 200],
  [500, 450],
]

test('what was shown is stored, and keeps its shape at its arc', async () => {
  await place(acts)
  // Moving without a click leaves a preview to compare; the click at the same place must then
  // store the same points.
  editor.move(520, 320)
  expect(pointsOf([...editor.previews].find(isJogged) as DbJoggedDimension)).toEqual(shape)
  editor.click(520, 320)
  expect(pointsOf(made())).toEqual(shape)
  // Measured is the radius from the true centre at y -500, not the 300 from the shown centre to
  // the arrowhead.
  expect((made().toGeoDimension() as GeoJoggedDimension).getMeasurement()).toBeCloseTo(1000)
  expect(made().getAssociatedEntities()).toEqual([arc])
  await editor.settled()
  expect(editor.batches).toEqual(['RadialDimensionCmd'])

  const origin = { x: 0, y: 0 }
  const center = { x: 500, y: -500 }
  // Only the arc is queued here, so the dimension has to follow by its association.
  const change = async (tf: MatrixRecord) => {
    const transaction = new BatchRequestTransaction(editor.drawing)
    arc.transformBy(tf)
    transaction.updateEntity(arc)
    await transaction.commit('change')
  }
  // Motions that keep sizes carry the whole shape along. Each is undone, so that the next starts
  // from the same place.
  for (const tf of [moving({ x: 30, y: -20 }), turning(Math.PI / 2, origin), mirroring(origin, { x: 0, y: 1 })]) {
    await change(tf)
    expect(pointsOf(made())).toEqual(shape.map((point) => apply(tf, point)))
    await editor.undo()
  }
  // Twice the radius about its own centre lifts the top of the arc from 500 to 1500. The dimension
  // goes up by that 1000 but isn't enlarged itself.
  await change(scaling(center, 2))
  expect(pointsOf(made())).toEqual(shape.map(([x, y]) => [x, y + 1000]))
})

// Each case has its clicks and then the two ends of the jog, which spans 40 across and 40 up. Past
// the arrowhead at 500 the lower end stops at 495; below the shown centre at 200 it stops at
// 162.5, which leaves the upper end at 202.5.
test.each([
  [
    'to the left of the radius it leans the other way',
    [
      [500, 500],
      [460, 200],
      [500, 450],
      [480, 320],
    ],
    [
      [500, 300],
      [460, 340],
    ],
  ],
  [
    'beyond the arrowhead it stays below it',
    [...acts, [520, 900]],
    [
      [500, 495],
      [540, 535],
    ],
  ],
  [
    'below the other centre it stays above that',
    [...acts, [520, 0]],
    [
      [500, 162.5],
      [540, 202.5],
    ],
  ],
] as [string, Act[], number[][]][])('the jog: %s', async (_, clicks, ends) => {
  await place(clicks)
  expect(pointsOf(made()).slice(1, 3)).toEqual(ends)
  // The text doesn't stand where there is no line.
  const [chord, end, , , text] = pointsOf(made())
  // The radius is upright here, so heights are enough to tell that the text lies between the jog
  // and the arrowhead.
  expect(text[1]).toBeGreaterThanOrEqual(end[1])
  expect(text[1]).toBeLessThan(chord[1])
})

test('a centre on the radius itself leaves no room for a jog; another line does', async () => {
  await place([
    [500, 500],
    [500, 200],
  ])
  // The shown centre has the same x as the arrowhead, so there is no sideways distance for a jog
  // to bridge, wherever the line is placed.
  editor.click(500, 450)
  editor.click(500, 400)
  expect(made()).toBeUndefined()
  editor.key('Escape')
  editor.key('Escape')
  await place([...acts, [520, 320]])
  // A jog that cannot be drawn leaves the line as it was.
  made().moveGripPointsAt(2, { x: 520, y: 900 })
  expect(pointsOf(made())).toEqual(shape)
  // The arrow's part of the line now ends at 460, above the text at 450, so the text goes to the
  // middle of what is left: 480, between 460 and 500.
  made().moveGripPointsAt(2, { x: 520, y: 480 })
  expect(pointsOf(made())).toEqual([
    [500, 500],
    [500, 460],
    [540, 500],
    [540, 200],
    [500, 480],
  ])
})

// The shorter way counts, also across 0: from 350 to 10 is 20 forwards. Exactly half a turn gives
// -1, and 450 is the same direction as 90.
test.each([
  [350, 10, 1],
  [10, 350, -1],
  [0, 180, -1],
  [90, 450, 0],
])('from %d to %d degrees one turns by %d', (from, to, expected) => {
  expect(getAngleOrientation(from, to)).toBe(expected)
})
