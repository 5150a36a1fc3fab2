/*
 * Checks leaders through the class as the program uses it: where the bend falls, how grips hide
 * it, how arrows sit and scale, and how links to texts survive copying. Helpers build a small
 * drawing with a leader and, where needed, a text at its last point. Coordinates are rounded
 * before they are compared, so that tiny errors of sine and cosine don't matter.
 */
import { describe, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'
import { midPoint } from '#geometry/base/vec.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import spline from '../spline/feature.ts'
import leaderDimension from './feature.ts'
import type { LeaderDimensionAttrs } from './geoLeaderDimension.ts'
import type { DbLeaderDimension } from './leaderDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which toEqual would otherwise tell apart.
 */
const round = (n: number) => Math.round(n * 1000) / 1000 + 0
const at = ({ x, y }: Point) => [round(x), round(y)]

/** Arrows are 10 long. */
const leader = (attrs: Partial<LeaderDimensionAttrs> = {}) =>
  dimensionDrawing({}, [spline, leaderDimension]).createNormalEntity<DbLeaderDimension>('leaderDimension', {
    type: 'LineWithArrow',
    points: [p(0, 0), p(40, 40)],
    ...attrs,
  })

/** With a text to the right of its last point, or to the left. */
function withText(attrs: Partial<LeaderDimensionAttrs> = {}, alignment = 'start', direction = 0) {
  const entity = leader(attrs)
  const { points } = entity.attrs
  // Made in the leader's own drawing, since the link is looked up there by id; the leader gets
  // that id afterwards.
  const text = entity.drawing.createNormalEntity('annotation', {
    position: points[points.length - 1],
    format: 'A',
    fontSize: 10,
    alignment,
    direction,
  })
  entity.replaceAttrs({ ...entity.attrs, annoId: text.selId })
  return { entity, text }
}
const path = (entity: DbLeaderDimension) => entity.toDimensionGeo().path.map(at)

describe('a steep leader meets its text over a short level line', () => {
  test.each([
    { of: 'on the left of the text', made: () => withText(), bend: [30, 40] },
    { of: 'on the right of it', made: () => withText({}, 'end'), bend: [50, 40] },
    { of: 'along a text that is turned', made: () => withText({}, 'start', 90), bend: [40, 30] },
  ])('$of', ({ made, bend }) => {
    // The level line is 10 long like the arrow, and runs along the direction of the text, hence
    // (40, 30) for the one turned by 90.
    expect(path(made().entity)).toEqual([[0, 0], bend, [40, 40]])
  })
  test('but not when it is nearly level, or nothing is written there', () => {
    // A rise of 5 over 40 is about 7 degrees, below the limit of 15.
    expect(path(withText({ points: [p(0, 0), p(40, 5)] }).entity)).toHaveLength(2)
    expect(path(leader())).toHaveLength(2)
  })
})

test('the level line changes sides with the text, also when only the text was moved', () => {
  const { entity, text } = withText()
  const { drawing } = entity
  // The listener searches the entities of the drawing for leaders, so both must be added first.
  drawing.addEntity([entity, text])
  // Asking for the path also registers the listener; without this step the commit below would
  // redraw nothing.
  expect(path(entity)[1]).toEqual([30, 40])
  const redrawn: unknown[] = []
  drawing.events.onUpdateEntity.addEventListener((entities) => redrawn.push(entities))
  text.transformBy({ a: 1, b: 0, c: 0, d: 1, tx: -20, ty: 0 })
  // The commit is dispatched by hand and names the text alone, so the redraw of the leader has to
  // come from the link.
  drawing.events.onCompleteCommit.dispatch([{ action: 'update', type: '', payload: {}, entity: text }], 'move')
  expect(redrawn).toEqual([[entity]])
  // The text now lies to the left of (40, 40), so the bend moves over to x 50.
  expect(path(entity)[1]).toEqual([50, 40])
})

describe('grips', () => {
  // The last segment is steep, so the path gets a bend at (30, 40) that the record doesn't have.
  const points = [p(0, 0), p(20, 0), p(40, 40)]
  test.each([
    // The middle of the level line stands for the end.
    {
      type: 'LineWithArrow',
      grips: [
        [0, 0],
        [10, 0],
        [20, 0],
        [25, 20],
        [35, 40],
      ],
    },
    {
      type: 'SplineWithNoArrow',
      grips: [
        [0, 0],
        [20, 0],
        [40, 40],
      ],
    },
  ] as const)('of a bent $type never show the bend nor store it', ({ type, grips }) => {
    const { entity } = withText({ type, points })
    expect(entity.getGripPoints().map(at)).toEqual(grips)
    const [x, y] = grips[grips.length - 1]
    // For the line this drags the middle of the level piece from (35, 40) to (45, 50), for the
    // spline the end itself; both must store (50, 50) as the last point.
    entity.moveGripPointsAt(grips.length - 1, p(x + 10, y + 10))
    expect(entity.attrs.points.map(at)).toEqual([
      [0, 0],
      [20, 0],
      [50, 50],
    ])
    // A second drag, at the other end, shows that three points remain and the bend isn't stored
    // then either.
    entity.moveGripPointsAt(0, p(-5, 0))
    expect(entity.attrs.points.map(at)).toEqual([
      [-5, 0],
      [20, 0],
      [50, 50],
    ])
  })
  test('are none for a type that nobody knows', () => {
    const entity = leader({ type: 'Other' as never })
    // A move without grips must leave the points as they were.
    entity.moveGripPointsAt(0, p(9, 9))
    expect([entity.getGripPoints(), entity.entities(), entity.attrs.points[0]]).toEqual([[], [], p(0, 0)])
  })
})

test('the line begins behind an open arrowhead, which grows when the leader is scaled', () => {
  const entity = leader({ points: [p(0, 0), p(100, 0)], arrowType: 'dotBlank' })
  const start = ([line]: DbEntity[]) => at(line.getEndPoints()[0])
  // The arrow is 10 long and the line starts at 5, behind the open dot.
  expect(start(entity.entities())).toEqual([5, 0])
  // Doubling writes an arrow size of 20 into the record, so the start moves to 10.
  entity.scale(p(0, 0), 2)
  expect(start(entity.entities())).toEqual([10, 0])
  expect(entity.entities()).toHaveLength(2)
  entity.setProperty('type', 'LineWithNoArrow')
  // Without an arrow the line is the sole piece and starts at the tip again.
  expect(entity.entities().map((piece) => at(piece.getEndPoints()[0]))).toEqual([[0, 0]])
})

test('a copy made with the text names the copy of the text', () => {
  const { entity, text } = withText()
  const [copy, copiedText] = [entity.clone(), text.clone()]
  copy.updateRelationShipAtrerClone(
    new Map<DbEntity, DbEntity>([
      [entity, copy],
      [text, copiedText],
    ]),
  )
  expect(copy.attrs.annoId).toBe(copiedText.selId)
  // With no created items the link can't be resolved, so it is dropped rather than left on a
  // temporary id.
  copy.updateAssociateCidToId(new Map())
  expect(copy.attrs.annoId).toBeUndefined()
})

test.each([
  { of: 'another point', attrs: { points: [p(0, 0), p(40, 41)] } },
  { of: 'one point more', attrs: { points: [p(0, 0), p(40, 40), p(50, 40)] } },
  { of: 'another type', attrs: { type: 'SplineWithArrow' as const } },
])('a leader with $of is not similar', ({ attrs }) => {
  expect(leader().checkSimilar(leader(attrs))).toBe(false)
  // The control: two leaders made alike are similar, so the difference above comes from the
  // changed attribute.
  expect(leader().checkSimilar(leader())).toBe(true)
})

test('the arrowhead of a bowed leader lies on its curve', () => {
  const entity = leader({ type: 'SplineWithArrow', points: [p(0, 0), p(10, 60), p(80, 60)] })
  const [curve, arrow] = entity.entities()
  const [[{ dataArray }]] = JSON.parse(arrow.attrs.pathGraphics)
  // The first point is the tip; the other two are the back corners, whose middle should lie on the
  // curve, here within 0.2 for an arrow 10 long.
  const [, left, right] = new GeoPolyline(dataArray).getPoints()
  const back = midPoint(left, right)
  expect(curve.getNearest(back, 10)?.minDist).toBeLessThan(0.2)
})
