/*
 * Checks where a radial dimension puts its text, line, arrowhead, centre mark and arc extension,
 * and how dragged grips and a changed style move them. The cases build their dimensions through
 * one helper around a centre at the origin, then compare rounded coordinates of the drawn entities
 * or of the stored points. Where a text is placed, the geometry first answers with a point for the
 * pointer, and a second dimension that stores this point shows which lines are drawn.
 */
import { describe, expect, test } from 'vitest'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar } from '#geometry/base/vec.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import { deltaText } from '../../text/delta.ts'
import diametric from '../diametric/feature.ts'
import type { StyleOverrides } from '../style.ts'
import feature from './feature.ts'
import type { GeoRadialDimension } from './geoRadial.ts'
import type { DbRadialDimension } from './radialDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns a rounded -0 into 0, which toEqual would otherwise tell apart from 0.
 */
const round = (n: number) => Math.round(n * 1000) / 1000 + 0
const at = ({ x, y }: Point) => [round(x), round(y)]

/** 20 wide and 10 high. */
const four = { dimensionText: '[{"insert":"1010"}]' }

/**
 * The spread is shallow: a style that brings its own arrow group replaces the one that turns the
 * centre mark off. Without such a group no mark adds lines to those that a test counts.
 */
function radius(attrs: object, style: StyleOverrides = {}) {
  const drawing = dimensionDrawing({ arrow: { centerMark: 'none' }, ...style }, [feature, diametric])
  return drawing.createNormalEntity<DbRadialDimension>('radialDimension', { center: p(0, 0), ...attrs })
}
const geoOf = (dimension: DbRadialDimension) => dimension.toGeoDimension() as GeoRadialDimension
const lines = (dimension: DbRadialDimension) =>
  dimension
    .entities()
    .filter(({ typeName }) => typeName === 'line')
    .map(({ attrs }) => [attrs.x1, attrs.y1, attrs.x2, attrs.y2].map(round))

/** A circle of 100, with the arrowhead in the direction of 3 and 4; the pointer stands at 150 or at 50. */
const outside = p(90, 120)
const inside = p(30, 40)
/**
 * The second piece runs under a text whose middle is 150 from the centre. Half its width of 20
 * brings the end to 160, which is (96, 128) in this direction.
 */
const [toCircle, toText] = [
  [0, 0, 60, 80],
  [60, 80, 96, 128],
]
/**
 * A level text at (110, 120) begins at x 100. This piece ends at (90, 120), and a short level one
 * goes on to 97.5, which is 2.5 before the text.
 */
const besideText = [60, 80, 90, 120]

describe('a text goes where its style lets it go', () => {
  test.each([
    // Along the line it stands over it, and the line goes on below it.
    { align: 'align', fit: [3], move: [0, 1], pointer: outside, text: [90, 120], line: [toCircle, toText] },
    { align: 'align', fit: [3], move: [2], pointer: outside, text: [90, 120], line: [toCircle] },
    { align: 'align', fit: [3], move: [0, 1, 2], pointer: inside, text: [30, 40], line: [toCircle] },
    // Where the style decides, it is in the middle as long as there is room.
    { align: 'align', fit: [0, 1, 2], move: [0, 1, 2], pointer: outside, text: [30, 40], line: [toCircle] },
    // A level one stands one arrow size beside the end of the line.
    {
      align: 'level',
      fit: [3],
      move: [0, 1],
      pointer: outside,
      text: [110, 120],
      line: [toCircle, besideText, [90, 120, 97.5, 120]],
    },
    { align: 'level', fit: [3], move: [2], pointer: outside, text: [90, 120], line: [toCircle] },
    { align: 'level', fit: [3], move: [0, 1], pointer: inside, text: [10, 40], line: [toCircle, [30, 40, 22.5, 40]] },
    // In the middle of the line it is cut out of it.
    {
      align: 'level',
      fit: [0, 1, 2],
      move: [0, 1, 2],
      pointer: outside,
      text: [30, 40],
      line: [
        [0, 0, 26.25, 35],
        [33.75, 45, 60, 80],
      ],
    },
    {
      align: 'iso',
      fit: [3],
      move: [0, 1],
      pointer: outside,
      text: [110, 120],
      line: [toCircle, besideText, [90, 120, 97.5, 120]],
    },
    { align: 'iso', fit: [3], move: [0, 1, 2], pointer: inside, text: [30, 40], line: [toCircle] },
  ] as const)('$align, fit $fit, move $move, pointer at $pointer.y', ({ align, fit, move, pointer, text, line }) => {
    // A row lists several values of fit and move that must all give the same result, so the
    // message names the pair that failed.
    for (const dimatfit of fit)
      for (const dimtmove of move) {
        const style: StyleOverrides = { text: { textAlign: align }, fit: { dimatfit, dimtmove } }
        // No text point is stored yet, so the geometry works it out from the pointer alone. For a
        // level text outside, x is 90 + 10 for the arrow size + 10 for half the width = 110.
        const textPt = geoOf(radius({ chordPoint: p(60, 80), ...four }, style)).getTextPointAt(pointer)
        // The point found is stored as a moved text, with defaultTextPt off, so that the lines are
        // drawn for exactly this place.
        const dimension = radius({ chordPoint: p(60, 80), textPt, defaultTextPt: false, ...four }, style)
        expect([at(textPt), lines(dimension)], `${dimatfit} ${dimtmove}`).toEqual([text, line])
      }
  })

  // In the first and the last case the text ends up 30 beyond the circle: a radius of 20 gives 50,
  // which is (30, 40), and one of 100 gives 130, which is (78, 104). With dimtix the text goes to
  // half the radius although the pointer is at 150.
  test.each([
    ['without room it leaves the circle', p(12, 16), p(6, 8), {}, [30, 40]],
    ['it always stays inside', p(60, 80), outside, { dimtix: true }, [30, 40]],
    ['it is placed by hand', p(60, 80), outside, { dimupt: true, dimatfit: 1 }, [90, 120]],
    ['it keeps off the arrowhead', p(60, 80), p(63, 84), {}, [78, 104]],
  ])('%s', (_, chordPoint, pointer, fit, text) => {
    expect(at(geoOf(radius({ chordPoint, ...four }, { fit })).getTextPointAt(pointer))).toEqual(text)
  })
})

test('values have their signs, and one arrowhead on the side of the text', () => {
  const dimension = radius({ chordPoint: p(100, 0), textPt: p(150, 0), defaultTextPt: false })
  expect(deltaText(dimension.getEditTexts()[0].attrs.delta)).toBe('R100')
  const headOf = (one: DbRadialDimension) => {
    const heads = one.entities().filter(({ typeName }) => typeName === 'hatch')
    return heads.map((head) => [head.bbox().minX, head.bbox().maxX].map(round))
  }
  // With the text outside, the arrowhead lies beyond the circle, from 100 to 110.
  expect(headOf(dimension)).toEqual([[100, 110]])
  // It is made in the drawing of the first dimension, which was set up with both features.
  const across = dimension.drawing.createNormalEntity<DbRadialDimension>('diametricDimension', {
    chordPoint: p(100, 0),
    farChordPoint: p(-100, 0),
    textPt: p(0, 0),
    defaultTextPt: false,
  })
  // The text is in the middle here, so the head lies within the circle, from 90 to 100. Spreading
  // the list makes a second arrowhead fail the comparison.
  expect([deltaText(across.getEditTexts()[0].attrs.delta), ...headOf(across)]).toEqual(['∅200', [90, 100]])
})

test.each([
  ['mark', 2],
  ['line', 6],
  ['none', 0],
] as const)('a circle that is measured from outside has a centre mark: %s', (centerMark, count) => {
  const style: StyleOverrides = { arrow: { centerMark } }
  // No text of a known size is given here, since only the number of lines matters.
  const from = (x: number) =>
    lines(radius({ chordPoint: p(100, 0), textPt: p(x, 0), defaultTextPt: false }, style)).length
  // The measured line takes two pieces with the text at 150 and one with it at 50. What is left
  // after subtracting them belongs to the mark, and with the text inside nothing may be left.
  expect([from(150) - 2, from(50) - 1]).toEqual([count, 0])
})

test.each([
  ['on the arc', 45, undefined],
  ['after its end', 120, [90, 120]],
  ['before its start', 330, [330, 0]],
])('an arrowhead %s', (_, degrees, expected) => {
  // The measured arc is the first quarter of the circle, so 45 degrees lies on it, while 120 and
  // 330 need an extension from its nearer end.
  const ends = { extArcStartAngle: 0, extArcEndAngle: Math.PI / 2 }
  const dimension = radius({ chordPoint: polar(p(0, 0), 100, toRadian(degrees)), ...ends })
  const found = dimension.entities().filter(({ typeName }) => typeName === 'arc')
  // With a gap of 1 at the arc, and 1 beyond the arrowhead.
  const [gap, beyond] = degrees > 180 ? [-1, -1] : [1, 1]
  // A length of 1 on a radius of 100 is an angle of 0.01. At 120 degrees both ends move forward by
  // it, at 330 both move back, and the arc still runs counter-clockwise.
  const angles = expected?.map((angle, i) => at(polar(p(0, 0), 100, toRadian(angle) + (i ? beyond : gap) / 100)))
  expect(found.map(({ attrs }) => [at(attrs.start), at(attrs.end)])).toEqual(angles ? [angles] : [])
})

describe('grips', () => {
  test('the line turns to a dragged text, and a level one stays beside it', () => {
    const place = { chordPoint: p(60, 80), defaultTextPt: false, ...four }
    const along = radius({ ...place, textPt: outside })
    // The chord point takes the direction of the dragged text but stays on the circle, at 100 from
    // the centre.
    along.moveGripPointsAt(2, p(0, -150))
    expect([along.attrs.chordPoint, along.attrs.textPt].map((one) => at(one as Point))).toEqual([
      [0, -100],
      [0, -150],
    ])
    // A text that is put down where it was taken stays there.
    along.moveGripPointsAt(2, along.getGripPoints()[2])
    expect(at(along.attrs.textPt as Point)).toEqual([0, -150])
    const level = radius({ ...place, textPt: p(110, 120) }, { text: { textAlign: 'level' } })
    // The line is aimed at its own end beside the text, (-90, 120), and not at the middle of the
    // text. That gives (-60, 80).
    level.moveGripPointsAt(2, p(-110, 120))
    expect(at(level.attrs.chordPoint)).toEqual([-60, 80])
    // Only the direction of the new point counts. The line end swings back to (90, 120), and the
    // text stands 20 beside it again, now on the right.
    level.moveGripPointsAt(1, p(6, 8))
    expect([level.attrs.chordPoint, level.attrs.textPt].map((one) => at(one as Point))).toEqual([
      [60, 80],
      [110, 120],
    ])
    // With a dimtmove of 2 the text moves alone, so the chord point must not change.
    const alone = radius({ ...place, textPt: outside }, { fit: { dimtmove: 2 } })
    alone.moveGripPointsAt(2, p(0, -150))
    expect(alone.attrs).toMatchObject({ chordPoint: p(60, 80), textPt: p(0, -150) })
  })

  test('a style that turns the text puts it back on its line', () => {
    const dimension = radius({ chordPoint: p(60, 80), textPt: outside, defaultTextPt: false, ...four })
    expect(dimension.needUpdateDimensionByStyle({ attrs: { allDim: { text: { textAlign: 'level' } } } })).toBe(true)
    // The text is aligned already, so the same alignment in the new style asks for no update.
    expect(dimension.needUpdateDimensionByStyle({ attrs: { allDim: { text: { textAlign: 'align' } } } })).toBe(false)
    dimension.replaceAttrs({ ...dimension.attrs, dimensionInfo: { text: { textAlign: 'level' } } })
    dimension.updateDimensionByStyle()
    expect(at(dimension.attrs.textPt as Point)).toEqual([110, 120])
    // Dropping the override brings the aligned style back, and the text must return to the point
    // where it began.
    dimension.replaceAttrs({ ...dimension.attrs, dimensionInfo: {} })
    dimension.updateDimensionByStyle()
    expect(at(dimension.attrs.textPt as Point)).toEqual([90, 120])
  })
})
