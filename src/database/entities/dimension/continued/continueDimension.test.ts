import { describe, expect, test, vi } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionDrawing, dimensionFeatures } from '#testing/dimensions.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { startTestServer } from '#testing/server.ts'
import type { DbAlignedDimension } from '../aligned/alignedDimension.ts'
import type { StyleOverrides } from '../style.ts'
import { type ChainItem, mapItem } from './chain.ts'
import { DbContinueDimension } from './continueDimension.ts'
import { GeoAxisNetDimension } from './geoAxisNet.ts'
import { textRows } from './rows.ts'
import { followed, goneWithPart, withTies } from './ties.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Rounds to three decimals, so that turning by Math.PI leaves no stray digits. The added 0 makes a
 * negative zero a plain one, which toEqual would otherwise tell apart.
 */
const at = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1000) / 1000 + 0)

/** Measures from x to x on the ground line, 20 above it. */
const itemsOf = (xs: number[]): ChainItem[] =>
  xs.slice(1).map((x, i) => ({ linePoint1: p(xs[i], 0), linePoint2: p(x, 0), dimLinePoint: p(x, 20) }))

/**
 * A chain in a drawing of its own. The props are spread last, so a test can replace the items made
 * from xs, and the style goes to the drawing and not to the items.
 */
function chain(xs: number[], props: object = {}, style: StyleOverrides = {}) {
  const drawing = dimensionDrawing({ arrow: { first: 'oblique', second: 'oblique' }, ...style })
  return drawing.createNormalEntity<DbContinueDimension>('continueDimension', {
    customedProps: { alignedDimensions: itemsOf(xs), ...props },
  })
}
/**
 * Reads the stored items and not what is drawn, so sizes and places that are worked out for
 * drawing alone don't show here.
 */
const measures = (dimension: DbContinueDimension) =>
  dimension.items.map(({ linePoint1, linePoint2 }) => [linePoint1.x, linePoint2.x])
/**
 * The block also holds a point entity for each measured point; these are left out.
 */
const parts = (dimension: DbContinueDimension) =>
  dimension.entities().filter(({ typeName }) => typeName === 'alignedDimension') as DbAlignedDimension[]

test('a chain is made of one dimension for each distance, all in its own look, and of its measured points', () => {
  // The items carry a colour of their own, which must lose against that of the chain.
  const dimension = chain([0, 50, 100], { alignedDimensions: itemsOf([0, 50, 100]).map((i) => ({ ...i, color: '1' })) })
  dimension.setProperty('color', '3')
  expect(dimension.entities().map(({ typeName, attrs }) => [typeName, attrs.color])).toEqual([
    ...Array(2).fill(['alignedDimension', '3']),
    ...Array(3).fill(['point', '3']),
  ])
  // A second change shows that the content is built again whenever the colour changes, and not
  // just the first time.
  dimension.setProperty('color', '4')
  expect(parts(dimension).map(({ attrs }) => attrs.color)).toEqual(['4', '4'])
  expect(dimension.attrs).not.toHaveProperty('annos')
  // An empty list still gives something to see in a dialog.
  expect(chain([]).items).toMatchObject([{ linePoint1: p(0, 0), dimLinePoint: p(0, 0) }])
})

describe('texts', () => {
  const text = (at: number, width: number, room: number, row?: number) => ({ at, width, room, row })
  test('that fit stay, wider ones go to the first free row', () => {
    // The second text is 10 wide with room for 4 and goes up one row; the others have room for 20
    // and stay in row 0.
    expect(textRows([text(0, 10, 20), text(12, 10, 4), text(25, 10, 20)])).toEqual([0, 1, 0])
    // Nobody fits into a room of 5, and texts 9 wide at a distance of 5 overlap. Every second one
    // is 10 away, so two rows are enough for all five.
    expect(textRows([0, 5, 10, 15, 20].map((x) => text(x, 9, 5)))).toEqual([1, 2, 1, 2, 1])
    // A text that somebody has put there is in the way.
    expect(textRows([text(0, 9, 5), text(5, 9, 5, 1)])).toEqual([2, 1])
  })

  test('step aside in the drawing, and not in the record', () => {
    // "10" is 10 wide and 10 high, with a gap of 1.
    const dimension = chain([0, 10, 20, 120])
    // The line lies at 20, so a text at its usual place begins at 21. Each row adds 10 for the
    // letters and 1 for the gap: 32 is the first row and 43 the second.
    expect(parts(dimension).map((part) => part.getEditTexts()[0].bbox().minY)).toEqual([32, 43, 21])
    // Rows are worked out anew for each drawing of the chain; a textPt in the record would pin the
    // text there.
    expect(dimension.items.every(({ textPt }) => !textPt)).toBe(true)
    expect(dimension.getTextPoints().map(at)).toEqual([
      [5, 37],
      [15, 48],
      [70, 26],
    ])
  })

  test('are written one by one, and go on following where the value still stands in them', () => {
    const dimension = chain([0, 100, 250])
    // The index counts texts, and the result is only a record until replaceAttrs takes it.
    const write = (insert: string, index: number) =>
      dimension.replaceAttrs(
        dimension.getAttrsAfterChangingText({ delta: JSON.stringify([{ insert }]), fontSize: 10 }, index),
      )
    write('about 150', 1)
    const shown = () => dimension.getEditTexts().map((text) => text.getNormalString())
    expect(shown()).toEqual(['100', 'about 150'])
    // Grips 0 and 1 are the ends of the line and 2 to 4 the measured points, so this pulls the
    // last point from 250 to 300. The 150 within the written text becomes 200.
    dimension.moveGripPointsAt(4, p(300, 0))
    expect(shown()).toEqual(['100', 'about 200'])
    // Writing just the measured value is the same as writing nothing: the override is stored as an
    // empty string, and the text goes on following.
    write('200', 1)
    expect([shown(), dimension.items[1].dimensionText]).toEqual([['100', '200'], ''])
  })

  test('have their places for the commands that build chains', () => {
    const { drawing } = chain([0, 10])
    const item = (width: number, attrs: object = {}) =>
      GeoAxisNetDimension.createTempDimension({ ...itemsOf([0, width])[0], ...attrs }, drawing)
    const wide = item(100)
    const narrow = item(10)
    const { resetAlignedDimensionTextPt, updateTextPt, isTextWidthBiggerDimensionWidth } = DbContinueDimension
    // Line at 20, a gap of 1 and half of the letter height of 10 give 26 for the middle of the
    // text.
    expect(at(resetAlignedDimensionTextPt(wide, drawing))).toEqual([50, 26])
    // With the last argument set, a text that fits yields no place at all; without it the usual
    // place comes back.
    expect([updateTextPt(wide, drawing, true), at(updateTextPt(wide, drawing) as Point)]).toEqual([undefined, [50, 26]])
    // Exactly as wide as its distance: lifted, although it isn't wider.
    expect(at(updateTextPt(narrow, drawing, true) as Point)).toEqual([5, 37])
    // The first is exactly as wide as its distance of 10, which doesn't count as bigger. The
    // second writes "10" over a distance of 1.
    expect(
      [narrow, item(1, { dimensionText: '[{"insert":"10"}]' })].map((i) => isTextWidthBiggerDimensionWidth(i)),
    ).toEqual([false, true])
    const { downAlignedDimensionTextPt, getTextDirection, mirrorTextPt, isTextPtPedalOnMid } = DbContinueDimension
    expect(at(downAlignedDimensionTextPt(narrow))).toEqual([5, 15])
    const directions = [undefined, p(50, 26), p(50, 40), p(50, 10)].map((textPt) =>
      getTextDirection(item(100, { textPt })),
    )
    // 0 stands for no place or the usual one, 1 for a text farther out than that and 2 for one on
    // the near side of the line.
    expect(directions).toEqual([0, 0, 1, 2])
    // Both places lie 15 from the middle at 50, and the index chooses the side.
    expect([1, 2].map((index) => at(mirrorTextPt(wide, drawing, index)))).toEqual([
      [65, 26],
      [35, 26],
    ])
    // Measured from right to left, index 1 gives 35 instead of 65: the side follows the order of
    // the measured points, not the x axis.
    const backwards = GeoAxisNetDimension.createTempDimension(
      { linePoint1: p(100, 0), linePoint2: p(0, 0), dimLinePoint: p(0, 20) },
      drawing,
    )
    expect(at(mirrorTextPt(backwards, drawing, 1))).toEqual([35, 26])
    // Only the foot of the text on the line counts. At x 150 it falls beyond the end at 100,
    // however near the text may be.
    expect([p(50, 40), p(150, 40)].map((textPt) => isTextPtPedalOnMid(item(100, { textPt })))).toEqual([true, false])
  })

  test('are lifted by turns, and written as equal parts of a total', () => {
    const dimension = chain([0, 5, 10, 15, 20, 25])
    const replaced = dimension.updateContinueDimensionTextPt(dimension.items)
    // Texts over distances of 5 are all too wide, yet lifting every second one is enough to part
    // them.
    expect(replaced.map(({ textPt }) => Boolean(textPt))).toEqual([false, true, false, true, false])
    const written = () => dimension.getAlignedDimensionText(0)?.parseText()
    dimension.updateCustomedProps((props) => {
      props.alignedDimensions[0].dimensionText = '[{"insert":"1000X2=2000"}]'
    })
    // The total is read behind the equals sign, so 2000 in 5 parts gives 400 each, whatever the
    // parts were before.
    dimension.editEquationAnnotation(5, 0)
    expect(written()).toBe('400X5=2000')
    // No parts at all would mean dividing by zero; the text has to stay as it was.
    dimension.editEquationAnnotation(0, 0)
    expect(written()).toBe('400X5=2000')
  })
})

describe('grips', () => {
  // Each call builds a new chain, so that no drag starts from the result of another.
  const drag = (index: number, to: Point, xs = [0, 50, 100]) => {
    const dimension = chain(xs)
    dimension.moveGripPointsAt(index, to)
    return dimension
  }

  test('are the ends of the line, the measured points and the texts', () => {
    const dimension = chain([0, 50, 100])
    // The order is fixed, since grips are known by their index alone: two heads, three measured
    // points, then the texts.
    expect(dimension.getGripPoints().map(at)).toEqual([
      ...[
        [0, 20],
        [100, 20],
      ],
      ...[
        [0, 0],
        [50, 0],
        [100, 0],
      ],
      ...[
        [25, 26],
        [75, 26],
      ],
    ])
    // The rectangle reaches down from y 50 to -50 and so holds the texts at 26 as well, but their
    // grips 5 and 6 can't be picked for stretching.
    const all = dimension.getSelectPoints({ x: -5, y: 50, width: 200, height: 100 })
    expect(all.map(({ index }) => index)).toEqual([0, 1, 2, 3, 4])
    expect(dimension.selectPointType(all)).toEqual({ heads: 2, lines: 3 })
    // A line through the measured points ends where they do.
    const flat = chain([0, 50, 100], {
      alignedDimensions: itemsOf([0, 50, 100]).map((i) => ({ ...i, dimLinePoint: i.linePoint2 })),
    })
    // Here topLine and the measured points coincide, and the heads are taken from the measured
    // points themselves.
    expect(flat.getHeadPoints()).toEqual([p(0, 0), p(100, 0)])
  })

  test('keep the chain in one line', () => {
    // A head only sets how far the line lies from the measured points: the 35 is taken over for
    // both ends, while the 130 along the chain is ignored.
    expect(drag(1, p(130, 35)).getHeadPoints().map(at)).toEqual([
      [0, 35],
      [100, 35],
    ])
    // The middle point belongs to two items, and both must get the new place or the chain would
    // tear. The 9 beside the line is dropped.
    expect(measures(drag(3, p(70, 9)))).toEqual([
      [0, 70],
      [70, 100],
    ])
    expect(drag(3, p(70, 9)).getHeadPoints().map(at)).toEqual([
      [0, 20],
      [100, 20],
    ])
    // The first point has a neighbour on one side only, so it may go outwards as far as it likes.
    expect(measures(drag(2, p(-10, 5)))).toEqual([
      [-10, 50],
      [50, 100],
    ])
    // No point passes its neighbour.
    expect(measures(drag(3, p(120, 0)))).toEqual([
      [0, 50],
      [50, 100],
    ])
    // 60 lies beyond the next point at 50, and the whole drag is refused instead of being stopped
    // at the neighbour.
    expect(measures(drag(2, p(60, 0)))).toEqual([
      [0, 50],
      [50, 100],
    ])
    // Grip 6 is the second text, as five grips come before the texts. From now on its place counts
    // as chosen by hand.
    expect(drag(6, p(80, 70)).items[1]).toMatchObject({ textPt: p(80, 70), defaultTextPt: false })
  })

  test.each([
    // The measured points slide along the extension lines; the dimension line stays.
    [
      'all measured points',
      [2, 3, 4],
      [
        [10, 5],
        [110, 5],
      ],
      [
        [10, 20],
        [110, 20],
      ],
    ],
    [
      'both ends of the line',
      [0, 1],
      [
        [0, 0],
        [100, 0],
      ],
      [
        [0, 25],
        [100, 25],
      ],
    ],
    [
      'everything',
      [0, 1, 2, 3, 4],
      [
        [10, 5],
        [110, 5],
      ],
      [
        [10, 25],
        [110, 25],
      ],
    ],
    [
      'two points',
      [3, 4],
      [
        [0, 0],
        [110, 0],
      ],
      [
        [0, 20],
        [110, 20],
      ],
    ],
  ])('stretched by %s', (_, indexes, ends, heads) => {
    const dimension = chain([0, 50, 100])
    const grips = dimension.getSelectPoints({ x: -5, y: 50, width: 200, height: 100 })
    // Each case uses the same offset of 10 along the chain and 5 across it, and differs only in
    // the grips that are picked.
    dimension.updateStretchModel(
      grips.filter(({ index }) => indexes.includes(index)),
      p(10, 5),
    )
    const points = dimension.getLinePoints()
    // The middle point is left out, as the cases list only the two outer ones.
    expect([points[0], points[2]].map(at)).toEqual(ends)
    expect(dimension.getHeadPoints().map(at)).toEqual(heads)
  })

  test('pulls points farther than they are apart', () => {
    const dimension = chain([0, 90, 100])
    // The rectangle from x 80 to 180 takes the points at 90 and 100 and the head above the latter.
    // Pulled by -40, the last one lands at 60, left of where its neighbour was, so the two have to
    // be moved together and not checked one after the other.
    dimension.updateStretchModel(dimension.getSelectPoints({ x: 80, y: 50, width: 100, height: 100 }), p(-40, 0))
    expect(dimension.getLinePoints().map(at)).toEqual([
      [0, 0],
      [50, 0],
      [60, 0],
    ])
  })
})

test('a chain is moved, turned and mirrored in its points, so that its texts can be read', () => {
  const dimension = chain([0, 50, 100])
  dimension.translate(p(10, 0))
  dimension.rotate(Math.PI / 2)
  expect(dimension.getLinePoints().map(at)).toEqual([
    [0, 10],
    [0, 60],
    [0, 110],
  ])
  dimension.mirror(p(0, 0), p(0, 1))
  // Motions are written into the points, so the block itself must be left at the origin without a
  // turn; otherwise they would be applied twice.
  expect(dimension.attrs).toMatchObject({ position: p(0, 0), rotate: 0 })
  // Upright text is read at 90 degrees, even after the mirroring.
  expect(parts(dimension)[0].getEditTexts()[0].attrs.rotate).toBeCloseTo(90)
  // Scaling doubles the letter height from 10 to 20 along with the distances.
  dimension.scale(p(0, 0), 2)
  expect(dimension.getTextPoints()).toHaveLength(2)
  expect(parts(dimension)[0].getDimensionStyleInfo().getText().height).toBe(20)
})

test.each(['turned half round', 'mirrored'])(
  '%s, a text that was moved along its line still stands above it',
  (how) => {
    // The line stands upright at x 20. A text at x 14 is 6 away from it, which is the usual gap of
    // 1 and half a letter height of 5, so it was only moved along the line.
    const item = { linePoint1: p(0, 0), linePoint2: p(0, 100), dimLinePoint: p(20, 100), defaultTextPt: false }
    // One that was moved away from its line goes round with it.
    const away = { ...item, textPt: p(60, 70) }
    const dimension = chain([], { alignedDimensions: [{ ...item, textPt: p(14, 70) }, away] })
    // A single dimension with the same values is taken along to show that both kinds agree.
    const single = dimension.drawing.createTempEntity<DbAlignedDimension>('alignedDimension', dimension.items[0])
    for (const one of [dimension, single])
      if (how === 'mirrored') one.mirror(p(0, 0), p(0, 1))
      else one.rotate(Math.PI)
    const y = how === 'mirrored' ? 70 : -70
    // The line ends up at x -20. Plain mapping would put the first text at -14, on the other side
    // of where it is read from; it has to be at -26. The one far away simply goes to -60.
    expect([...dimension.items, single.attrs].map((one) => at(one.textPt as Point))).toEqual([
      [-26, y],
      [-60, y],
      [-26, y],
    ])
  },
)

describe('as one line a chain', () => {
  // Crosses the chain from y -50 to 50, through the ground line as well as the dimension line.
  const other = (dimension: DbContinueDimension, x: number): DbEntity =>
    dimension.drawing.createTempEntity('line', { x1: x, y1: -50, x2: x, y2: 50 })

  test('is met, and cut where it is met', () => {
    const dimension = chain([0, 50, 100])
    // Only the dimension line counts as the curve of a chain, so there is one point, whichever
    // entity is asked.
    expect(dimension.intersectWith(other(dimension, 30))).toEqual([p(30, 20)])
    expect(other(dimension, 30).intersectWith(dimension)).toEqual([p(30, 20)])
    // The pick at 60 lies between the crossings at 30 and 80, and these are the bounds of what
    // will be cut away.
    expect(dimension.getTrimTwoPoints(p(60, 25), [p(30, 20), p(80, 20)])).toEqual([p(80, 20), p(30, 20)])
    expect(dimension.getTrimTwoPoints(p(60, 25), [])).toEqual([])
    // Two picks give a pair of bounds each, hence four points.
    expect(dimension.getTrimTwoPoints(p(5, 20), [p(30, 20)], false, [p(5, 20), p(90, 20)])).toHaveLength(4)
    expect(dimension.getTrimIndexs([p(30, 20), p(80, 20)], p(60, 20))).toEqual({
      trimIndex: 1,
      startIndex: 0,
      endIndex: 1,
    })

    // The result describes what remains, 0 to 30 and 80 to 100, while the preview below shows the
    // part in between that goes.
    const result = dimension.getTrimResult([p(80, 20), p(30, 20)])
    expect(result.map(({ type }) => type)).toEqual(['continueDimension', 'continueDimension'])
    const pieces = result.map(({ type, attrs }) => dimension.drawing.createTempEntity<DbContinueDimension>(type, attrs))
    expect(pieces.map(measures)).toEqual([[[0, 30]], [[80, 100]]])
    const cut = dimension.createTrimPreviewEntity([p(80, 20), p(30, 20)]) as DbContinueDimension
    expect(measures(cut)).toEqual([
      [30, 50],
      [50, 80],
    ])
  })

  test('is extended at both ends', () => {
    const dimension = chain([0, 50, 100])
    // The points come in no particular order; each is given to the end it lies beyond.
    dimension.getExtendCurve([p(130, 20), p(-20, 20)])
    expect(measures(dimension)).toEqual([
      [-20, 50],
      [50, 130],
    ])
    expect(dimension.getHeadPoints()).toEqual([p(-20, 20), p(130, 20)])
    // A single point moves only its nearer end, and the start stays at -20.
    dimension.getExtendCurve([p(150, 20)])
    expect(dimension.getHeadPoints()).toEqual([p(-20, 20), p(150, 20)])
  })

  test.each([
    ['reaches beyond the start of the other', [-5, 5], [0, 10], [-5, 10]],
    ['reaches beyond its end', [5, 15], [0, 10], [0, 15]],
    ['lies apart from it', [20, 30], [0, 10], [0, 10]],
  ])('joins a line that %s', (_, [x1, x2], [x3, x4], [from, to]) => {
    const line = { x1, y1: 0, x2, y2: 0 }
    // The first line is changed in place and nothing is returned. Lines that lie apart aren't
    // bridged: the first one takes over the ends of the other.
    DbContinueDimension.extendLine(line, { x1: x3, y1: 0, x2: x4, y2: 0 })
    // Sorted, because it doesn't matter which end of the line holds which value.
    expect([line.x1, line.x2].sort((a, b) => a - b)).toEqual([from, to])
  })
})

describe('in the architecture edition', () => {
  const arch = (more: object = {}) => {
    // This first chain only supplies a drawing whose style has a beyondLength of 2; the chain
    // under test is made in the same drawing below.
    const dimension = chain([0, 50], { dimensionEdition: 'arch' }, { line: { extendLine: { beyondLength: 2 } } })
    const { drawing } = dimension
    const styleId = drawing.dimensionStyles[0].selId
    const alignedDimensions = itemsOf([0, 5000]).map((item) => ({
      ...item,
      styleId,
      dimensionInfo: { text: { height: 1 }, arrow: { size: 3 }, fit: { dimscale: 7 } },
    }))
    return drawing.createNormalEntity<DbContinueDimension>('continueDimension', {
      customedProps: { dimensionEdition: 'arch', drawingRatio: 100, alignedDimensions, ...more },
    })
  }

  test('sizes follow the ratio of the drawing', () => {
    const dimension = arch()
    const info = parts(dimension)[0].getDimensionStyleInfo()
    // The 10 of the style counts here, not the height of 1 in the item.
    expect(info.getText().height).toBeCloseTo(10 * 0.85 * 100)
    expect(info.getLine().extendLine.beyondLength).toBe(200)
    // The fit group given with the item is replaced as a whole by the fixed one.
    expect(dimension.items[0].dimensionInfo?.fit).toMatchObject({ dimtmove: 2, dimtix: true, dimScale: 1 })
    // From 100 to 50 halves what the items store: the line goes from 20 to 10 and the arrow from 3
    // to 1.5.
    dimension.drawingRatioChange(50)
    expect(dimension.items[0]).toMatchObject({ dimLinePoint: p(5000, 10), dimensionInfo: { arrow: { size: 1.5 } } })

    const target = arch({ drawingRatio: 200 })
    // Taking over a ratio of 50 from 200 is a factor of a quarter, so the line goes from 20 to 5.
    target.format(dimension)
    expect([target.customedProps.drawingRatio, target.items[0].dimLinePoint]).toEqual([50, p(5000, 5)])
    const basic = chain([0, 50])
    const before = basic.items
    // Outside the architecture edition the ratio is taken over, but the items mustn't change.
    basic.format(dimension)
    expect([basic.customedProps.drawingRatio, basic.items]).toEqual([50, before])
  })

  test.each([
    ['stored', '1:a', 500],
    ['only in this window', undefined, 850],
  ])('letters are as high as a setting for their text style says that is %s', (_, id, height) => {
    const dimension = arch()
    const { drawing } = dimension
    const properties = { textStyleId: drawing.getCurrentTextStyleId(), westernHeightFactor: 0.5 }
    // The setting names the current text style and a factor of 0.5. With an id it counts, 10 × 0.5
    // × 100 = 500; without one the usual 0.85 gives 850.
    vi.spyOn(drawing, 'getUdosByType').mockReturnValue([{ id, attrs: { properties } }] as never)
    expect(dimension.updateTextHeight(dimension.items[0]).dimensionInfo?.text?.height).toBeCloseTo(height)
  })

  test('extension lines begin as far away as the style says', () => {
    const geo = arch().toAxisNetDimensionGeo()
    expect(geo.getLinePointToEndPointDistance()).toBe(300)
    const { drawing } = geo
    drawing.dimensionStyles[0].updateAttrs((draft) => {
      draft.allDim.line.extendLine.originOffset = 4
    })
    // An offset of 4 at a ratio of 100; the same geometry object sees the changed style without
    // being built again.
    expect(geo.getLinePointToEndPointDistance()).toBe(400)
    expect(chain([0, 50]).toAxisNetDimensionGeo().getLinePointToEndPointDistance()).toBe(300)
    // The extension lines count as endless: any height fits at x 0 or 5000, and x 40 lies on
    // neither.
    expect([p(0, 500), p(5000, -9), p(40, 0)].map((pos) => geo.posInBoundaryLine(pos))).toEqual([true, true, false])
  })
})

test('a chain goes aside with a column, while the point of an axis slides along that', () => {
  const [column, axis] = [{ on: ['column'] }, { on: ['axis'] }]
  const items = withTies(itemsOf([0, 200, 500]), [column, axis, column])
  const after = (x: number, y: number) =>
    followed(
      items,
      new Map([
        [0, p(x, y)],
        [2, p(500 + x, y)],
      ]),
      new Set([1]),
    ).map(({ linePoint1: a, linePoint2: b, dimLinePoint, endTie }) => [a.x, b.x, b.y, dimLinePoint.y, endTie])
  // The column takes the chain 50 aside. The point of the axis keeps its x of 200, moves to y 50
  // with the rest, and notes in away how far back the place lies that it was tied at.
  expect(after(100, 50)).toEqual([
    [100, 200, 50, 70, { ...axis, away: -50 }],
    [200, 600, 50, 70, column],
  ])
  // A corner on the axis: the whole column goes on being measured.
  expect(after(-300, 0)).toEqual([[-300, 200, 0, 20, column]])
})

test('a chain between axes that lie on each other says 0, knows its direction and opens again with them', () => {
  const upright = [{ linePoint1: p(0, 0), linePoint2: p(0, 500), dimLinePoint: p(20, 500) }]
  const measured = (items: ChainItem[]) =>
    items.map(({ linePoint1: a, linePoint2: b, dimLinePoint: c }) => [a.y, b.y, c.x].map(Math.round))
  const both = new Set([0, 1])
  // The first point comes to lie on the second. The item is kept although it has no length, and
  // its line stays at x 20.
  const met = followed(upright, new Map([[0, p(0, 500)]]), both)
  expect(measured(met)).toEqual([[500, 500, 20]])
  expect(followed(met, new Map([[0, p(0, 200)]]), both)).toEqual([{ ...upright[0], linePoint1: p(0, 200) }])
  // Pulled past the other point, the two change places, so that the chain still runs from 500 to
  // 900 in its old direction.
  expect(measured(followed(met, new Map([[0, p(0, 900)]]), both))).toEqual([[500, 900, 20]])
  // In a longer chain as well: nothing that was measured is lost.
  const all = new Set([0, 1, 2])
  // The first point jumps to the far end. The points are put in order again as 200, 500 and 500,
  // which leaves distances of 300 and 0.
  const beside = followed(itemsOf([0, 200, 500]), new Map([[0, p(500, 0)]]), all)
  expect(beside.map(({ linePoint1: a, linePoint2: b }) => Math.round(b.x - a.x))).toEqual([300, 0])
  // Sending one of the two points at 500 back to 0 restores the first chain exactly.
  expect(followed(beside, new Map([[1, p(0, 0)]]), all)).toEqual(itemsOf([0, 200, 500]))
})

test('moved by hand with a column alone, a chain goes on from the axis that has stayed; undone, it is as before', () => {
  const drawing = dimensionDrawing()
  const line = drawing.createTempEntity('line', { x1: 200, y1: -900, x2: 200, y2: 900 })
  const [column, axis] = [{ on: ['column'] }, { on: ['axis'] }]
  const items = withTies(itemsOf([0, 200, 500]), [column, axis, column])
  const move = (from: ChainItem[], x: number, y: number) =>
    from.map((item) => mapItem(item, (point) => p(point.x + x, point.y + y)))
  const entityAt = ([name]: readonly string[]) => ({ entity: line, isMoved: name === 'column' })
  // The whole chain was moved by 100 and -50, but the axis wasn't. Its point returns to x 200 and
  // keeps the step aside, now with 50 in away.
  const moved = goneWithPart(move(items, 100, -50), items, entityAt)
  expect(moved?.map(({ linePoint1: a, linePoint2: b, endTie }) => [a.x, b.x, b.y, endTie?.away])).toEqual([
    [100, 200, -50, 50],
    [200, 600, -50, undefined],
  ])
  // An undo brings the former items back by itself; undefined says that there is nothing to put
  // right, so the undone state isn't changed again.
  expect(goneWithPart(items, moved as ChainItem[], entityAt)).toBeUndefined()
  // Aside alone, which every axis allows.
  const aside = goneWithPart(move(items, 0, 70), items, entityAt) as ChainItem[]
  expect(aside.map(({ endTie }) => endTie?.away)).toEqual([-70, undefined])
  expect(goneWithPart(items, aside, entityAt)).toBeUndefined()
  // By itself it goes where the user wants it.
  expect(goneWithPart(move(items, 100, 0), items, () => ({ entity: line, isMoved: false }))).toBeUndefined()
})

test('a chain is stored with its content, and changed with it', async () => {
  const server = await startTestServer()
  const { id: drawingId } = await server.newDrawing()
  const open = () => openHeadless({ url: server.url, token: server.token, drawingId, features: dimensionFeatures })
  const client = await open()
  const make = client.transaction()
  const dimension = make.newEntity<DbContinueDimension>('continueDimension', {
    customedProps: { alignedDimensions: itemsOf([0, 5000, 9000]) },
  })
  await make.commit('make')
  const change = client.transaction()
  // The entity is changed first and handed to the transaction afterwards, which then records the
  // difference.
  dimension.moveGripPointsAt(3, p(6000, 0))
  change.updateEntity(dimension)
  await change.commit('change')

  // A second client opens the drawing after both commits, so it can only know the chain from what
  // was stored.
  const other = await open()
  const [loaded] = other.drawing.entities() as DbContinueDimension[]
  expect(loaded).toBeInstanceOf(DbContinueDimension)
  expect(parts(loaded).map((part) => part.getPropertyByKey('measurement'))).toEqual([6000, 3000])
  // The undo has to reach the very object that the test holds, not a new copy of it.
  await client.undo()
  expect(measures(dimension)).toEqual([
    [0, 5000],
    [5000, 9000],
  ])
  // The clients are closed before the server they are connected to.
  for (const one of [client, other]) one.close()
  await server.close()
})
