import { describe, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { dimensionDrawing, dimensionFeatures } from '#testing/dimensions.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { startTestServer } from '#testing/server.ts'
import layouts from '../layout/feature.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import { deltaText } from '../text/delta.ts'
import type { DbAlignedDimension } from './aligned/alignedDimension.ts'
import { arrowsGoInside, calculateTextWidth, textGoesInside } from './fit.ts'
import { GeoAlignedDimension, GeoRotatedDimension } from './geoLinear.ts'
import type { DbLinearDimension } from './linear.ts'
import type { DbRotatedDimension } from './rotated/rotatedDimension.ts'
import type { StyleOverrides } from './style.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0. Without it toEqual would tell the two apart, and a coordinate such as
 * -0.0001, rounded to -0, would fail against 0.
 */
const round = (n: number) => Math.round(n * 1000) / 1000 + 0
const at = ({ x, y }: Point) => [round(x), round(y)]
const boxOf = (entity: DbEntity) => {
  const { minX, minY, maxX, maxY } = entity.bbox()
  return [minX, minY, maxX, maxY].map(round)
}

/** Level, `width` wide, 20 above the measured line. */
function level(width: number, attrs: object = {}, style: StyleOverrides = {}) {
  // The attributes are spread last, so a case can replace the points that follow from `width`, or
  // add a text of its own.
  const drawing = dimensionDrawing(style)
  return drawing.createNormalEntity<DbRotatedDimension>('rotatedDimension', {
    linePoint1: p(0, 0),
    linePoint2: p(width, 0),
    dimLinePoint: p(width, 20),
    ...attrs,
  })
}
/**
 * With a second unit there are two texts; this takes the first, which holds the main value.
 */
const textOf = (dimension: DbLinearDimension) => dimension.getEditTexts()[0] as DbMultiText
const written = (dimension: DbLinearDimension) => deltaText(textOf(dimension).attrs.delta)
/**
 * Keeps the order in which the dimension gives its pieces. Many cases rely on it: the two
 * extension lines come first, so slice(2) leaves the dimension line with its tails or leader.
 */
const lines = (dimension: DbLinearDimension) =>
  dimension
    .entities()
    .filter(({ typeName }) => typeName === 'line')
    .map((line) => {
      const { x1, y1, x2, y2 } = line.attrs as unknown as Record<string, number>
      return [x1, y1, x2, y2].map(round)
    })

// Both styles mean the same: a negative factor, or a positive one with scaleApplyToLayout, counts
// on a sheet and not in the drawing itself.
test.each([{ dimlfac: -0.1 }, { dimlfac: 0.1, scaleApplyToLayout: true }])(
  'a factor for sheets alone: %j',
  (linear) => {
    const drawing = dimensionDrawing({ primaryUnit: { linear } }, [layouts])
    const sheet = drawing.createObject('layout', { name: 'A1', parent_id: drawing.id })
    drawing.commitObject(sheet)
    const own = { linePoint1: p(0, 0), linePoint2: p(100, 0), dimLinePoint: p(100, 20) }
    // For each parent first an aligned dimension, then a chain with the same points. The length of
    // 100 thus gives '100' twice in the drawing, and 100 * 0.1 = '10' twice on the sheet.
    const shown = [drawing.id, sheet.selId].flatMap((parent_id) => [
      written(drawing.createNormalEntity('alignedDimension', { ...own, parent_id })),
      written(
        drawing.createNormalEntity('continueDimension', { parent_id, customedProps: { alignedDimensions: [own] } }),
      ),
    ])
    expect(shown).toEqual(['100', '100', '10', '10'])
  },
)

describe('what goes inside', () => {
  const widths = (line: number, text = 10, arrows = 4) => ({ line, text, arrows })
  // The text needs 10 and the arrows 4, so both together need 14. A line of 12 holds the text
  // alone, 16 holds both, 9 the arrows alone and 3 neither. Rules 0, 1 and 2 differ in what gives
  // way first, and the unknown rule 7 leaves both inside even on a line of 1.
  test.each([
    { of: 'best fit, room for the text alone', rule: 3, line: 12, arrows: false, text: true },
    { of: 'best fit, room for both', rule: 3, line: 16, arrows: true, text: true },
    { of: 'best fit, room for the arrows alone', rule: 3, line: 9, arrows: true, text: false },
    { of: 'best fit, room for nothing', rule: 3, line: 3, arrows: false, text: false },
    { of: 'both together', rule: 0, line: 12, arrows: false, text: false },
    { of: 'arrows out first', rule: 1, line: 12, arrows: false, text: true },
    { of: 'text out first', rule: 2, line: 9, arrows: true, text: false },
    { of: 'no rule', rule: 7, line: 1, arrows: true, text: true },
  ])('$of', ({ rule, line, arrows, text }) => {
    const rules = { dimatfit: rule, dimtix: false }
    expect([arrowsGoInside(rules, widths(line), false), textGoesInside(rules, widths(line))]).toEqual([arrows, text])
    // Beside a text that was moved away only the arrows need room.
    expect(arrowsGoInside(rules, widths(line), true)).toBe(line > 4)
    // dimtix overrides the rule and the room: the text stays inside even on a line of 3.
    expect(textGoesInside({ ...rules, dimtix: true }, widths(line))).toBe(true)
  })

  test('a turned text covers less or more of the line', () => {
    // What counts is the angle between text and line, not the angle of the text alone. Along the
    // line, also upside down, the text covers its width of 20; across it, only its height of 5.
    expect(calculateTextWidth(p(0, 0), p(9, 0), 180, 20, 5)).toBeCloseTo(20)
    expect(calculateTextWidth(p(0, 0), p(0, 9), 0, 20, 5)).toBeCloseTo(5)
    expect(calculateTextWidth(p(0, 0), p(9, 0), 90, 20, 5)).toBeCloseTo(5)
  })
})

describe('a level dimension', () => {
  test('has its value above the line, between arrows, and lines that keep off what they measure', () => {
    const dimension = level(100)
    expect(written(dimension)).toBe('100')
    // Three characters make 15, centred on 50, which gives 42.5 to 57.5. The lower edge is the
    // line at 20 plus the gap of 1.
    expect(boxOf(textOf(dimension))).toEqual([42.5, 21, 57.5, 31])
    // The extension lines start 1 away from the measured points and run 1 past the dimension line,
    // so they go from 1 to 21.
    expect(lines(dimension)).toEqual([
      [0, 1, 0, 21],
      [100, 1, 100, 21],
      [0, 20, 100, 20],
    ])
    const heads = dimension.entities().filter(({ typeName }) => typeName === 'hatch')
    expect(heads.map(boxOf)).toEqual([
      [0, 18.333, 10, 21.667],
      [90, 18.333, 100, 21.667],
    ])
  })

  test('too narrow for its arrows it has them outside, and a text that does not fit steps beside it', () => {
    // The text '11' is 10 wide and still fits into 11, but two arrowheads need 20. Only the arrows
    // go outside, and each gets a tail of two arrow lengths, from 0 to -20 and from 11 to 31.
    const tight = level(11)
    expect(boxOf(textOf(tight))).toEqual([0.5, 21, 10.5, 31])
    expect(lines(tight).slice(2)).toEqual([
      [0, 20, 11, 20],
      [0, 20, -20, 20],
      [11, 20, 31, 20],
    ])
    // The given points make this one 1 wide, not 10. From the end at 1 it is 20 for two arrow
    // lengths and 1 for the gap to 22, and the 20 of the text lead to 42. The last line starts one
    // arrow length out, at 11.
    const narrow = level(10, { linePoint2: p(1, 0), dimLinePoint: p(1, 20), dimensionText: '[{"insert":"1010"}]' })
    // Two arrow lengths, a gap and the text, which the line underlines.
    expect(boxOf(textOf(narrow))).toEqual([22, 21, 42, 31])
    expect(lines(narrow).at(-1)).toEqual([11, 20, 42, 20])
    // Ticks need no room.
    const ticks = level(10, {}, { arrow: { first: 'architecturalTick', second: 'architecturalTick' } })
    expect(lines(ticks)[2]).toEqual([0, 20, 10, 20])
  })

  // Each row gives the box of the text and then what is left of the dimension line. Below the line
  // the box ends at 19, one gap under 20. At the first extension line it begins at 11, after an
  // arrowhead of 10 and the gap.
  test.each<[string, StyleOverrides, number[], number[][]]>([
    ['below the line', { text: { vertical: 'bottom' } }, [42.5, 9, 57.5, 19], [[0, 20, 100, 20]]],
    // A quarter of the height stays free on both sides.
    [
      'on the line',
      { text: { vertical: 'middle' } },
      [42.5, 15, 57.5, 25],
      [
        [0, 20, 40, 20],
        [60, 20, 100, 20],
      ],
    ],
    ['at the first line', { text: { horizontal: 'first' } }, [11, 21, 26, 31], [[0, 20, 100, 20]]],
  ])('may have its text %s', (_, style, box, line) => {
    const dimension = level(100, {}, style)
    expect(boxOf(textOf(dimension))).toEqual(box)
    expect(lines(dimension).slice(2)).toEqual(line)
  })

  // The text '1010' is 20 wide and the line only 15, so it never fits. Each row gives its box and
  // the one line that is drawn on its account, if there is one. At the end of the line that piece
  // runs from 15 + 10 to 15 + 20, and the text follows 2.5 later. A textPt of (7.5, 60) is the
  // middle of the box.
  test.each<[string, object, StyleOverrides, number[], number[] | undefined]>([
    ['at the end of the line', {}, { text: { vertical: 'middle' } }, [37.5, 15, 57.5, 25], [25, 20, 35, 20]],
    ['above the extension lines', {}, { fit: { dimtmove: 2 } }, [-2.5, 22, 17.5, 32], undefined],
    // Moved off the line it has a leader, when its style says so.
    ['over a leader', { textPt: p(7.5, 60) }, { fit: { dimtmove: 1 } }, [-2.5, 55, 17.5, 65], [7.5, 20, 7.5, 55]],
    ['alone', { textPt: p(7.5, 60) }, { fit: { dimtmove: 2 } }, [-2.5, 55, 17.5, 65], undefined],
  ])('a text without room stands %s', (_, attrs, style, box, line) => {
    const dimension = level(15, { dimensionText: '[{"insert":"1010"}]', ...attrs }, style)
    expect(boxOf(textOf(dimension))).toEqual(box)
    // Two extension lines, the dimension line and the tails of its arrows come first.
    const usual = lines(level(15, { dimensionText: '[{"insert":"1"}]' }))
    // Arrays are equal only to themselves, so the lines are compared as strings. Those that the
    // same dimension has with a short text drop out, and what remains belongs to the long text.
    expect(lines(dimension).filter((one) => !usual.some((other) => String(other) === String(one)))).toEqual(
      line ? [line] : [],
    )
  })

  test('shows the text of the user, an own value, and hides what its style hides', () => {
    // `<>` stands for the measured value, and the words around it stay. The line break is a real
    // one in the drawn text but is written as a backslash and an n by getDimensionText.
    const own = level(100, { dimensionText: JSON.stringify([{ insert: 'A <>' }, { insert: '\n' }, { insert: '0' }]) })
    expect(written(own)).toBe('A 100\n0')
    expect(own.getDimensionText()).toBe('A <>\\n0')
    // A stored measurement wins over the distance between the points, which is still 100.
    expect(written(level(100, { measurement: 10 }))).toBe('10')
    expect(written(level(100, {}, { primaryUnit: { linear: { dimlfac: 0.1 } } }))).toBe('10')
    // The negative factor has no effect here, because the dimension stands in the drawing and not
    // on a sheet.
    expect(written(level(100, {}, { primaryUnit: { linear: { dimlfac: -0.1 } } }))).toBe('100')
    // Hiding the first half of the dimension line leaves 50 to 100 and takes the arrowhead at that
    // end along. Of the extension lines the first remains. It starts at 0.625 and ends at 21.25
    // here, as the overriding extendLine names neither of these lengths.
    const half = level(100, {}, { line: { dimensionLine: { hideLine1: true }, extendLine: { hideLine2: true } } })
    expect(lines(half)).toEqual([
      [0, 0.625, 0, 21.25],
      [50, 20, 100, 20],
    ])
    expect(half.entities().filter(({ typeName }) => typeName === 'hatch')).toHaveLength(1)
  })

  // The fixed length includes the part beyond the dimension line: that ends at 21, so 5 back gives
  // 16. Without the flag the length still applies; only an explicit false lets the line start at
  // the offset of 1 again.
  test.each([
    ['an older style', {}, 16],
    ['a style that leaves it to the measured point', { fixedLengthDimLine: false }, 1],
  ])('extension lines of one length: %s', (_, own, from) => {
    const extendLine = { originOffset: 1, beyondLength: 1, fixLength: 5, ...own }
    expect(lines(level(100, {}, { line: { extendLine } }))[0]).toEqual([0, from, 0, 21])
  })

  // The upper and lower deviation stay 5.867 apart, apart from rounding, and shift together: by
  // 0.433 from bottom to middle and by the same again to top.
  test.each([
    ['bottom', 5.867, 0],
    ['middle', 5.433, -0.433],
    ['top', 5, -0.867],
  ] as const)('has its deviations at the %s of the value', (verticalPosition, upper, lower) => {
    const tolerance = { method: 'deviation', upper: 1, lower: 1, heightScale: 0.5, verticalPosition } as const
    // Letters 0 to 2 are the value, so 3 is the plus sign and 5 the minus sign.
    const [{ letters }] = textOf(level(100, {}, { tolerance })).getTextLayout()
    // "100", "+1" above "-1", all seen from the base line of the value.
    expect([letters[3], letters[5]].map(({ y }) => round(y - letters[0].y))).toEqual([upper, lower])
  })

  test('with another unit below it has two texts, with a block of another program that block alone', () => {
    // The main text starts at 21 as usual. The other hangs below the line: 20 less the gap of 1
    // and the height of 10 is 9.
    const two = level(100, {}, { alternateUnit: { enable: true, placement: 'below', scaleFactor: 0.1 } })
    // Both half heights and two gaps further down.
    expect(two.getEditTexts().map((text) => boxOf(text)[1])).toEqual([21, 9])
    const { drawing } = two
    // The block holds a line and a point. The point lies at the origin, so a box that counted it
    // would reach down to 0.
    const { selId } = drawing.createExtract({
      name: '*D1',
      nestedEntities: [
        { typeName: 'line', x1: 0, y1: 20, x2: 100, y2: 20 },
        { typeName: 'point', x: 0, y: 0 },
      ],
    })
    const drawn = drawing.createNormalEntity<DbRotatedDimension>('rotatedDimension', { ...two.attrs, extractId: selId })
    expect(drawn.entities().map(({ typeName }) => typeName)).toEqual(['blockReference'])
    // The measured points are there, but nobody sees them.
    expect(boxOf(drawn)).toEqual([0, 20, 100, 20])
    // Moving keeps the block and records the shift in dimBlockPosition, while the measured points
    // move as well. The first of them is then at 5, so the second at 50 gives 45 below.
    drawn.translate(p(5, 0))
    expect(drawn.getEndPoints().map(at)).toContainEqual([105, 20])
    expect(drawn.attrs).toMatchObject({ extractId: selId, dimBlockPosition: p(5, 0) })
    drawn.moveGripPointsAt(2, p(50, 0))
    expect(written(drawn)).toBe('45')
  })

  test('draws its pieces in its own colour', () => {
    const dimension = level(100, { color: '3' })
    const renderer = recordingRenderer()
    dimension.draw(renderer, renderOptions)
    // The colour has another place in each drawing call: for meshes it is the second argument
    // itself, for the others a field of it. drawSubGeometries is left out of the comparison.
    const colors = renderer.calls.flatMap(({ op, args }) =>
      op === 'drawMeshPoints' ? args[1] : op === 'drawSubGeometries' ? [] : args[1].color,
    )
    expect(new Set(colors)).toEqual(new Set(['3']))
    dimension.hideInternalText = true
    const without = recordingRenderer()
    dimension.draw(without, renderOptions)
    expect(without.ops()).not.toContain('drawLetters')
  })
})

test('a level text outside a slanted line begins where the line ends', () => {
  // The measured line goes 3 across and 4 up, so its direction is (0.6, 0.8) and its length 5.
  // From the end at (3, -1) the text is 22.5 away, at (16.5, 17), which is the middle of its left
  // edge.
  const drawing = dimensionDrawing({ text: { textAlign: 'iso' } })
  const dimension = drawing.createTempEntity<DbAlignedDimension>('alignedDimension', {
    linePoint1: p(0, -5),
    linePoint2: p(3, -1),
    dimLinePoint: p(3, -1),
    dimensionText: '[{"insert":"10"}]',
  })
  // 5 long, too short for anything: two arrows and a quarter of the height further on.
  expect(boxOf(textOf(dimension))).toEqual([16.5, 12, 26.5, 22])
  // The line starts 10 out, at (9, 7), and ends at x = 14, which is 2.5 short of the text.
  expect(lines(dimension).at(-1)).toEqual([9, 7, 14, 13.667])
})

test('texts turned by their place follow the line while they stand between the extension lines', () => {
  const drawing = dimensionDrawing({ text: { textAlign: 'iso' }, fit: { dimtmove: 2 } })
  // The extension lines stand at y = 0 and y = 100. At 50 the text is between them and turns with
  // the upright line; at 150 it is past them and stays level.
  const angles = [50, 150].map((y) => {
    const points = { linePoint1: p(0, 0), linePoint2: p(0, 100), dimLinePoint: p(-20, 100) }
    const dimension = drawing.createTempEntity<DbAlignedDimension>('alignedDimension', { ...points, textPt: p(-40, y) })
    return textOf(dimension).attrs.rotate
  })
  expect(angles).toEqual([90, 0])
})

test('a dimension shows how far something is dragged, as large at any zoom', () => {
  const dimension = dimensionDrawing().createTempEntity<DbAlignedDimension>('alignedDimension', {})
  // The same dimension is used for both zooms, so the second call must replace all that the first
  // one set. At zoom 4 the line is 7.5 away and the text 10 high, which gives 30 and 40 on the
  // screen again.
  for (const zoom of [1, 4]) {
    dimension.updateDistanceDimension(p(0, 0), p(1000, 0), zoom)
    expect(written(dimension)).toBe('1000')
    const { minY, maxY } = textOf(dimension).bbox()
    expect([dimension.attrs.dimLinePoint.y * zoom, (maxY - minY) * zoom].map(round)).toEqual([30, 40])
  }
})

describe('texts can be read from below and from the right', () => {
  // The text angle stays above -90 and goes up to 90 inclusive. Whatever would be upside down is
  // turned by 180: 135 becomes -45, and 270 becomes 90.
  test.each([
    [0, 0],
    [90, 90],
    [180, 0],
    [270, 90],
    [45, 45],
    [135, -45],
    [225, 45],
  ])('measured at %d degrees the text stands at %d', (degrees, expected) => {
    const turn = (point: Point) => rotateVector(point, (degrees * Math.PI) / 180)
    const drawing = dimensionDrawing()
    const dimension = drawing.createTempEntity<DbAlignedDimension>('alignedDimension', {
      linePoint1: p(0, 0),
      linePoint2: turn(p(100, 0)),
      dimLinePoint: turn(p(100, 20)),
    })
    expect(textOf(dimension).attrs.rotate).toBeCloseTo(expected)
    expect(written(dimension)).toBe('100')
    // Never on the line itself.
    expect(lines(dimension)).toHaveLength(3)
  })
})

// The result takes one coordinate from the cursor and the other from the second point. Between the
// two x values, ends included, the dimension is level: the cursor at (5, 20) gives (10, 20). To
// the side of them it is upright: (15, 20) gives (15, 5). If the points are level or coincide, it
// is level wherever the cursor is.
test.each([
  ['above both points', p(0, 0), p(10, 5), p(5, 20), p(10, 20)],
  ['exactly above one of them', p(0, 0), p(10, 5), p(10, 20), p(10, 20)],
  ['beside them', p(0, 0), p(10, 5), p(15, 20), p(15, 5)],
  ['beside two upright points', p(0, 0), p(0, 5), p(7, 3), p(7, 5)],
  ['anywhere at two level points', p(0, 0), p(9, 0), p(50, 3), p(9, 3)],
  ['at one point alone', p(2, 2), p(2, 2), p(50, 3), p(2, 3)],
])('a new linear dimension with the cursor %s', (_, a, b, cursor, expected) => {
  expect(GeoRotatedDimension.getDimLinePoint(a, b, cursor)).toEqual(expected)
})

test('the other end of the dimension line lies on the first extension line', () => {
  // The method is called here without its class, which works only as long as it doesn't use
  // `this`.
  const other = GeoRotatedDimension.getOtherDimLinePoint
  expect(at(other(p(0, 5), p(100, 0), p(100, 20), 0))).toEqual([0, 20])
  // The second extension line leans from (100, 0) to (120, 20), and the first runs parallel to it.
  // From (0, 5) it has to rise by 15 and so also goes 15 aside, to (15, 20).
  expect(at(other(p(0, 5), p(100, 0), p(120, 20), 0))).toEqual([15, 20])
  // With the line through the second point itself there is no extension line to give a direction,
  // so the foot straight below the first point counts.
  expect(at(other(p(0, 5), p(100, 0), p(100, 0), 0))).toEqual([0, 0])
  expect(at(other(p(3, 0), p(0, 100), p(-20, 100), Math.PI / 2))).toEqual([-20, 0])
  expect(at(GeoAlignedDimension.getDimLinePoint(p(0, 0), p(100, 0), p(40, -20)))).toEqual([100, -20])
})

describe('grips', () => {
  const aligned = (style: StyleOverrides = {}, attrs: object = {}) =>
    dimensionDrawing(style).createNormalEntity<DbAlignedDimension>('alignedDimension', {
      linePoint1: p(0, 0),
      linePoint2: p(100, 0),
      dimLinePoint: p(100, 20),
      ...attrs,
    })

  test('move what they stand for, and the value follows', () => {
    const dimension = aligned()
    // The order is fixed, and later cases address grips by index: first point, line end above it,
    // second point, line end above that, text.
    expect(dimension.getGripPoints().map(at)).toEqual([
      [0, 0],
      [0, 20],
      [100, 0],
      [100, 20],
      [50, 20],
    ])
    dimension.moveGripPointsAt(0, p(50, 0))
    expect([written(dimension), dimension.attrs.dimLinePoint]).toEqual(['50', p(100, 20)])
    // The middle of the line was (75, 20), which is 25 from the new upright through x = 50. The
    // line therefore goes to x = 75.
    dimension.moveGripPointsAt(2, p(50, 80))
    expect(written(dimension)).toBe('80')
    // The line is as far from the points as its middle was, on the same side.
    expect(dimension.getGripPoints().slice(0, 4).map(at)).toEqual([
      [50, 0],
      [75, 0],
      [50, 80],
      [75, 80],
    ])
    // Either end of the line moves the whole of it: dragging the one at the first point brings
    // dimLinePoint to x = 60 too.
    dimension.moveGripPointsAt(1, p(60, 0))
    expect(at(dimension.attrs.dimLinePoint)).toEqual([60, 80])
  })

  test('a dragged text takes the line along, or goes alone', () => {
    const together = aligned()
    // Here the text point lies on the dimension line and the text is drawn one gap above it. The
    // line must follow to y = 40, and when it is later dragged to 10, the text point goes with it.
    together.moveGripPointsAt(4, p(30, 40))
    expect(together.attrs).toMatchObject({ dimLinePoint: p(100, 40), textPt: p(30, 40), defaultTextPt: false })
    expect(boxOf(textOf(together))).toEqual([22.5, 41, 37.5, 51])
    together.moveGripPointsAt(3, p(100, 10))
    expect(together.attrs.textPt).toEqual(p(30, 10))

    const alone = aligned({ fit: { dimtmove: 2 } })
    // With dimtmove 2 the grip is the middle of the text: 20 for the line, 1 for the gap and 5 for
    // half the height. A drag then changes the text alone.
    expect(at(alone.getGripPoints()[4])).toEqual([50, 26])
    alone.moveGripPointsAt(4, p(30, 40))
    expect(alone.attrs.dimLinePoint).toEqual(p(100, 20))
    expect(boxOf(textOf(alone))).toEqual([22.5, 35, 37.5, 45])
    // From above the line to below it: two half heights and the gap.
    alone.setProperty('text.vertical', 'bottom')
    expect(alone.attrs.textPt).toEqual(p(30, 29))
  })

  test('stretching moves the picked points, and all of them the whole', () => {
    const dimension = aligned()
    const grips = dimension.getSelectPoints()
    // A picked text grip doesn't fix the text: textPt stays undefined, so the text goes on finding
    // its own place.
    dimension.updateStretchModel([grips[2], grips[4]], p(10, 0))
    expect([written(dimension), dimension.attrs.textPt]).toEqual(['110', undefined])
    // The points are fetched again because the first stretch has moved them; the earlier ones no
    // longer lie on the dimension.
    dimension.updateStretchModel(dimension.getSelectPoints(), p(0, 5))
    expect(dimension.attrs).toMatchObject({ linePoint1: p(0, 5), dimLinePoint: p(110, 25) })
    expect(dimension.isPtCloseLine1(p(20, 5))).toBe(true)
    // The line now runs from 0 to 110, so 55 is its exact middle. A tie doesn't count as close to
    // the first point.
    expect(dimension.isPtCloseLine1(p(55, 5))).toBe(false)
  })

  test('the points follow the entities that they measure', () => {
    const dimension = aligned()
    const { drawing } = dimension
    const line = drawing.createNormalEntity('line', { x1: 0, y1: 0, x2: 100, y2: 0 })
    expect([dimension.isAssociated(), dimension.getDimensionsByEntity(line)]).toEqual([false, []])
    dimension.updateAttrs((draft) => {
      Object.assign(draft, { startEntId: line.cid, endEntId: line.cid })
    })
    // One entity can hold both ends, and then gives one link for each. The numbers are those of
    // the grips, 0 for the first point and 2 for the second.
    const links = dimension.getDimensionsByEntity(line)
    expect(links.map(({ options }) => options)).toEqual([
      [{ associationType: 0, gripPointIndex: 0 }],
      [{ associationType: 2, gripPointIndex: 2 }],
    ])
    line.translate?.(p(0, -10))
    // Each link moves only its own end, so both have to be applied before the points lie on the
    // moved line again.
    for (const { options } of links) dimension.updateByAssociatedEntity(line, options)
    expect(dimension.attrs).toMatchObject({ linePoint1: p(0, -10), linePoint2: p(100, -10) })
    expect(dimension.isAssociated()).toBe(true)
    dimension.updateAttrs((draft) => {
      // Without reactors the dimension no longer counts as associated. Removing the names of the
      // entities is a separate step, done by dissociate().
      draft.reactorIds = []
    })
    expect(dimension.isAssociated()).toBe(false)
    dimension.dissociate()
    expect(Object.keys(dimension.attrs)).not.toContain('startEntId')
  })
})

describe('transformations', () => {
  test('turned and mirrored dimensions measure the same and stay readable', () => {
    const dimension = level(100)
    dimension.rotate?.(Math.PI / 2)
    expect([at(dimension.attrs.dimLinePoint), written(dimension)]).toEqual([[-20, 100], '100'])
    expect(textOf(dimension).attrs.rotate).toBeCloseTo(90)
    // The mirrored line stands at x = 20. The text keeps to its left, one gap away from 9 to 19,
    // since it must still be read from the right.
    dimension.mirror?.(p(0, 0), p(0, 1))
    expect(at(dimension.attrs.dimLinePoint)).toEqual([20, 100])
    expect(boxOf(textOf(dimension))).toEqual([9, 42.5, 19, 57.5])
    const across = level(100)
    across.mirror?.(p(0, 0), p(0, 1))
    // A mirror may leave the rotation at 0 or at half a turn. Both are level, hence the remainder.
    expect(across.attrs.rotation % Math.PI).toBeCloseTo(0)
    expect(boxOf(textOf(across))).toEqual([-57.5, 21, -42.5, 31])
  })

  test('a scaled dimension measures what is there now; in a scaled block it reads as before', () => {
    const scaled = level(50)
    // The text grows with the distance: 50 becomes 100, and the box is 30 by 20 instead of 15 by
    // 10.
    scaled.scale(p(0, 0), 2)
    expect([written(scaled), boxOf(textOf(scaled))]).toEqual(['100', [35, 41, 65, 61]])
    const kept = level(100)
    kept.proportionalScale(p(0, 0), 2)
    expect(written(kept)).toBe('100')
    const placed = level(100)
    // The points are now 200 apart but still read as 100. The factor stays with the dimension:
    // after the drag to 220 it shows 220 / 2 = 110.
    placed.placeBy({ a: 2, b: 0, c: 0, d: 2, tx: 0, ty: 0 })
    expect([written(placed), boxOf(textOf(placed))]).toEqual(['100', [85, 41, 115, 61]])
    placed.moveGripPointsAt(2, p(220, 0))
    expect(written(placed)).toBe('110')
    const stretched = level(100)
    stretched.placeBy({ a: 3, b: 0, c: 0, d: 1, tx: 0, ty: 0 })
    expect(written(stretched)).toBe('100')
  })

  test('exploded it leaves what it showed, in its own look', () => {
    const dimension = level(100, { color: '3', layerId: 'x' })
    const pieces = dimension.explodeModel()
    // The order of the pieces is part of what is expected: the text, then the lines, then the
    // arrowheads.
    expect(pieces.map(({ typeName }) => typeName)).toEqual(['multiText', 'line', 'line', 'line', 'hatch', 'hatch'])
    expect(new Set(pieces.map(({ attrs }) => attrs.color))).toEqual(new Set(['3']))
  })
})

describe('texts that another program wrote', () => {
  const text = (id: string, insert: string): ObjectAttrs => ({
    id,
    delta: JSON.stringify([{ insert }]),
    position: p(50, 25),
    fontSize: 10,
  })
  const hash = 'd'.repeat(32)

  test('are objects of the drawing, sorted by their place in it, and edited as one', () => {
    // As strings the name ending in 10 would sort before the one ending in 9. They are passed in
    // the wrong order, and the result must follow the number.
    const [first, second] = [`21:${hash}:9`, `21:${hash}:10`]
    const dimension = level(100, { multiTexts: [text(second, 'B'), text(first, '12')], annos: {} })
    expect(dimension.attrs.multiTexts).toEqual([first, second])
    // An `annos` that is no list becomes an empty one, and the content read is that of the first
    // text after sorting.
    expect([dimension.attrs.annos, dimension.getTextPartStyle('delta')]).toEqual([[], '12'])
    dimension.setProperty('associatedTextHeight', 5)
    expect(dimension.getMultiTexts().map(({ attrs }) => attrs.fontSize)).toEqual([5, 5])
    dimension.setProperty('associatedTextContent', '1010')
    expect([dimension.getPropertyByKey('associatedTextContent'), written(dimension)]).toEqual(['1010', '1010'])

    const copy = dimension.clone()
    expect(copy.attrs.multiTexts).toEqual(copy.childEntities().map(({ cid }) => cid))
    // The copy has texts of its own. Moving its point drops them in favour of the measured 50, and
    // the original keeps its '1010'.
    copy.moveGripPointsAt(2, p(50, 0))
    expect([written(copy), written(dimension)]).toEqual(['50', '1010'])
  })

  test('may come with a record that is no entity yet', () => {
    const dimension = level(100, { layerId: 'x' })
    // The context is borrowed from a finished dimension, so the geometry can be built straight
    // from attributes that hold a whole text record instead of a name.
    const { context } = dimension.toGeoDimension()
    const brought = {
      ...text('', '7'),
      delta: '[{"insert":"7","attributes":{"vertical":true,"bold":true}}]',
      rotate: 90,
    }
    const attrs = { ...dimension.attrs, multiTexts: [brought] }
    const [own] = new GeoRotatedDimension(attrs, context).getTextModels()
    // The `vertical` mark is dropped from the text while `bold` stays, and the layer comes from
    // the dimension, as the record has none.
    expect(own.attrs).toMatchObject({ delta: '[{"insert":"7","attributes":{"bold":true}}]', rotate: 90, layerId: 'x' })
  })

  test('of one line lose the signs around their content', () => {
    // Only the inner word is left of `<%= value %>`. A dimension without such texts gives null,
    // not an empty string.
    const dimension = level(100, { annos: [{ ...text('', ''), id: undefined, format: '<%= value %>' }] })
    expect(dimension.getTextPartStyle('delta')).toBe('value')
    expect(level(100).getTextPartStyle('delta')).toBeNull()
  })

  test('go when the dimension changes, and come back with undo', async () => {
    const server = await startTestServer()
    const { id: drawingId } = await server.newDrawing()
    const client = await openHeadless({ url: server.url, token: server.token, drawingId, features: dimensionFeatures })
    const make = client.transaction()
    const points = { linePoint1: p(0, 0), linePoint2: p(100, 0), dimLinePoint: p(100, 20) }
    const dimension = make.newEntity<DbRotatedDimension>('rotatedDimension', {
      ...points,
      multiTexts: [{ ...text('', 'old'), id: undefined }],
    })
    await make.commit('make')
    // The record holds the name of the text, not the text itself. It is kept here to look the
    // object up after the next commit.
    const [name] = dimension.attrs.multiTexts as string[]
    expect(name).toBe(dimension.childEntities()[0].id)

    const change = client.transaction()
    dimension.moveGripPointsAt(2, p(50, 0))
    change.updateEntity(dimension)
    await change.commit('change')
    // The old text may be gone from the drawing or still be there marked as destroyed; either
    // counts.
    expect([written(dimension), client.drawing.getObject(name)?.isDestroyed() ?? true]).toEqual(['50', true])
    await client.undo()
    expect(written(dimension)).toBe('old')

    // A second client sees only what reached the server, so the undo must have been stored too.
    // The text belongs to the dimension and doesn't count among the entities of the drawing.
    const other = await openHeadless({ url: server.url, token: server.token, drawingId, features: dimensionFeatures })
    const [loaded] = other.drawing.entities() as DbRotatedDimension[]
    expect([other.drawing.entities().length, written(loaded)]).toEqual([1, 'old'])
    for (const one of [client, other]) one.close()
    await server.close()
  })
})
