/*
 * Checks how multi-line and single-line texts are placed, measured, transformed, picked and laid
 * out again, largely by comparing boxes with numbers worked out by hand. Many tests build
 * temporary entities in one shared drawing through `text` and `annotation`, which use a tiny font
 * with round letter widths. The tests in which a font arrives late set up drawings and font stores
 * of their own, because they add fonts while they run.
 */
import { expect, test, vi } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import annotationFeature from '../annotation/feature.ts'
import type { DbAnnotation } from '../annotation/annotation.ts'
import type { DbExtract } from '../block/definition.ts'
import blockFeature from '../block/feature.ts'
import deviceFeature from '../device/feature.ts'
import circleFeature from '../circle/feature.ts'
import lineFeature from '../line/feature.ts'
import multiTextFeature from '../multiText/feature.ts'
import type { DbMultiText, MultiTextAttrs } from '../multiText/multiText.ts'
import textFeature from './feature.ts'
import type { TextFont } from './font.ts'
import * as layout from './layout.ts'
import { DbFontStore } from './fontStore.ts'
import { GeoText } from './readableAngle.ts'
import { reloadTexts } from './reload.ts'
import { getSymbolTextModels } from './specialSymbols.ts'

const drawing = testDrawing([textFeature, multiTextFeature, annotationFeature, lineFeature, circleFeature])
// The numbers in the tests rest on this font: at size 10 an A is 10 wide, a 1 and a blank are 5
// each and 口 is 12.
drawing.fontStore = tinyFonts()
const style = drawing.createTempTextStyle({ name: 'tiny', fileName: 'tiny' })

/**
 * The given attributes are spread last, so they win over the defaults, even when one is passed as
 * undefined.
 */
const text = (insert: string, attrs: Partial<MultiTextAttrs> = {}) =>
  drawing.createTempEntity<DbMultiText>('multiText', {
    delta: JSON.stringify([{ insert }]),
    position: { x: 100, y: 0 },
    fontSize: 10,
    textStyleId: style.cid,
    ...attrs,
  })
const annotation = (attrs: object) =>
  drawing.createTempEntity<DbAnnotation>('annotation', { position: { x: 0, y: 0 }, textStyleId: style.cid, ...attrs })
const box = (entity: DbMultiText | DbAnnotation) => {
  const { minX, minY, maxX, maxY } = entity.bbox()
  // Rounding may leave -0, which `toEqual` tells apart from 0; adding 0 turns it into a plain 0.
  return [minX, minY, maxX, maxY].map((n) => Math.round(n * 1000) / 1000 + 0)
}

test('a text stands at its position and is drawn where it stands', () => {
  expect(box(text('AA'))).toEqual([100, 0, 120, 10])
  // Centred both ways, the 20 by 10 box reaches 10 to each side and 5 up and down from (100, 0).
  expect(box(text('AA', { alignment: 'middle', verticalMode: 2 }))).toEqual([90, -5, 110, 5])
  // Turned by 90 degrees the letters run upwards, so their height reaches to the left of the
  // position, from 100 to 90.
  expect(box(text('AA', { rotate: 90 }))).toEqual([90, 0, 100, 20])
  expect(box(text('AA', { backwards: true }))).toEqual([80, 0, 100, 10])
  // Without letters the box shrinks to the position itself and doesn't vanish.
  expect(box(text(''))).toEqual([100, 0, 100, 0])

  const colored = text('A1 1', { color: '3', widthFactor: 2 })
  colored.updateAttrs((draft) => {
    draft.delta = JSON.stringify([{ insert: 'A1 1' }, { insert: '0', attributes: { color: '1' } }])
  })
  const renderer = recordingRenderer()
  colored.draw(renderer, renderOptions)
  const [own, red] = renderer.calls
  expect(own).toMatchObject({
    op: 'drawLetters',
    args: [[{ text: 'A1 1', fontFamily: 'tiny', size: 10 }], { color: '3' }],
  })
  // The width factor sits in the matrix and not in the size: `a` doubles the widths while `d`
  // leaves the height at 10.
  expect(own.args[0][0].matrix).toMatchObject({ a: 2, b: 0, c: 0, d: 1, tx: 100, ty: 0 })
  // The first run advances 10 + 5 + 5 + 5 = 25, doubled by the width factor, so the red 0 starts
  // at 150.
  expect(red).toMatchObject({ args: [[{ text: '0', matrix: { tx: 100 + 2 * 25 } }], { color: '1' }] })
})

const mirrorLine = (p1: Point, p2: Point) => ({ p1, p2 })
test.each([
  {
    of: 'an upright line',
    rotate: 0,
    ...mirrorLine({ x: 0, y: 0 }, { x: 0, y: 1 }),
    angle: 0,
    at: [-120, 0, -100, 10],
  },
  { of: 'a level line', rotate: 0, ...mirrorLine({ x: 0, y: 0 }, { x: 1, y: 0 }), angle: 0, at: [100, -10, 120, 0] },
  { of: 'a diagonal', rotate: 0, ...mirrorLine({ x: 0, y: 0 }, { x: 1, y: 1 }), angle: 270, at: [0, 100, 10, 120] },
])('mirrored in $of it fills the mirrored place and can be read', ({ rotate, p1, p2, angle, at }) => {
  // Both anchors describe the same box from 100 to 120 and from 0 to 10, one by its lower left
  // corner and one by its upper right, so the mirrored place must not depend on the anchor.
  for (const anchor of [
    { alignment: 'start', verticalMode: 1, position: { x: 100, y: 0 } },
    { alignment: 'end', verticalMode: 3, position: { x: 120, y: 10 } },
  ] as const) {
    const t = text('AA', { rotate, ...anchor })
    t.mirror(p1, p2)
    expect(box(t)).toEqual(at)
    expect(t.attrs.rotate).toBeCloseTo(angle)
  }
})

test('sizes and widths grow with a transform, mirrored or not', () => {
  const t = text('AA', { width: 50 })
  t.updateAttrs((draft) => {
    draft.delta = '[{"insert":"AA","attributes":{"fontSize":20}}]'
  })
  // The sizes take the amount of the scale without its sign: 10 becomes 20, the width 50 becomes
  // 100 and the run's own 20 becomes 40. Two letters 40 wide from x = 200 on then fill -280 to
  // -200.
  t.transformBy(new Matrix().scale(-2, 2))
  expect(t.attrs).toMatchObject({ fontSize: 20, width: 100 })
  expect(t.getDelta()[0].attributes?.fontSize).toBe(40)
  expect(box(t)).toEqual([-280, 0, -200, 40])
  t.scale({ x: 0, y: 0 }, 0.5)
  expect([t.attrs.fontSize, t.attrs.width]).toEqual([10, 50])
})

test('another alignment moves the position and not the letters', () => {
  for (const rotate of [0, 90]) {
    const t = text('AA', { rotate, width: 0 })
    const before = box(t)
    // The position has to move by as much as the anchor moves within the box, or the letters would
    // jump.
    t.setProperty('alignment', 'middleMiddle')
    expect(box(t)).toEqual(before)
    expect(t.getPropertyByKey('alignment')).toBe('middleMiddle')
  }
  const wide = text('AA', { width: 100 })
  // Setting the attribute directly moves the position too: the middle of a frame 100 wide that
  // starts at 100 lies at 150.
  wide.updateAttrs((draft) => {
    draft.alignment = 'middle'
  })
  expect(wide.attrs.position.x).toBe(150)
})

test('letters of a size of their own follow the size of the text', () => {
  const t = text('A')
  t.updateAttrs((draft) => {
    draft.delta = '[{"insert":"A","attributes":{"fontSize":20}}]'
  })
  // The run was twice as high as its text (20 to 10), and this ratio is kept as `height: 2` in
  // place of the fixed size. At size 5 the run is therefore 10 high.
  t.setProperty('fontSize', 5)
  expect(t.getDelta()).toEqual([{ insert: 'A', attributes: { height: 2 } }])
  expect(t.height).toBe(10)
})

// The anchor stays at x = 100. From the start the width is 150 - 100 = 50, from the end 100 - 70 =
// 30, and a centred text grows to both sides, so 50 to the right make 100.
test.each([
  { alignment: 'start', to: 150, width: 50 },
  { alignment: 'middle', to: 150, width: 100 },
  { alignment: 'end', to: 70, width: 30 },
] as const)('the arrow of a text anchored at its $alignment sets the width', ({ alignment, to, width }) => {
  const t = text('AA', { alignment, width: 40 })
  const arrow = t.getGripPoints()[1]
  // Dropping the arrow where it already is must not change the width, which would show an offset
  // between the grip and the computed width.
  t.moveGripPointsAt(1, arrow)
  expect(t.attrs.width).toBeCloseTo(40)
  t.moveGripPointsAt(1, { x: to, y: 7 })
  expect(t.attrs.width).toBeCloseTo(width)
})

test('a small pick touches the lines of a letter, a window its frame', () => {
  const t = text('口')
  // A pick is given by its upper left corner, hence half the size is added to y and taken from x.
  const pick = (x: number, y: number, size: number) => ({ x: x - size / 2, y: y + size / 2, width: size, height: size })
  // The hole goes from 103 to 109 and from 2 to 8.
  expect(t.isIntersectedWith(pick(106, 5, 0.5))).toBe(false)
  expect(t.isIntersectedWith(pick(102, 5, 0.5))).toBe(true)
  expect(t.isIntersectedWith(pick(106, 5, 30))).toBe(true)
  // This window begins at 135, beyond the end of the letter at 112.
  expect(t.isIntersectedWith(pick(150, 5, 30))).toBe(false)
  // A turned block turns the window: this one goes from its corner to the left and upwards.
  expect(t.isIntersectedWith({ x: 130, y: -5, width: 30, height: 20, angle: Math.PI })).toBe(true)
})

// The second matrix has perpendicular columns, since 2 · -0.5 + 1 · 1 = 0, so it only turns and
// stretches. The third has not and slants as well. As the text itself is turned by 30 degrees,
// even the plain stretch changes the angles of its letters.
test.each([
  { of: 'stretched', tf: { a: 3, b: 0, c: 0, d: 0.5 } },
  { of: 'turned and stretched', tf: { a: 2, b: 1, c: -0.5, d: 1 } },
  { of: 'sheared', tf: { a: 1, b: 0.5, c: 1, d: 2 } },
])('$of by a block, letters are where the matrix puts them', ({ tf }) => {
  const t = text('A1', { rotate: 30, oblique: 0.2 })
  const placed = text('A1', { rotate: 30, oblique: 0.2 })
  placed.placeBy({ ...tf, tx: 7, ty: 0 })
  const corners = (one: DbMultiText) => one.getPolygonsPoints().flatMap(({ points }) => points)
  // Worked out from the matrix alone, without `placeBy`: the stretched case takes (100, 0) to (3 ·
  // 100 + 7, 0) = (307, 0).
  const expected = corners(t).map(({ x, y }) => ({ x: tf.a * x + tf.c * y + 7, y: tf.b * x + tf.d * y }))
  for (const [i, { x, y }] of corners(placed).entries()) {
    expect(x).toBeCloseTo(expected[i].x)
    expect(y).toBeCloseTo(expected[i].y)
    // The hit test has to agree with the drawn outline, so a tiny pick round each corner must
    // touch it.
    expect(placed.isIntersectedWith({ x: x - 0.1, y: y + 0.1, width: 0.2, height: 0.2 })).toBe(true)
  }
})

test('in a mirrored and stretched block the mirrored letters are hit, and not the gap between them', () => {
  // Picks are in the coordinates outside the block. The matrix takes x to -2x, so the gap from 109
  // to 111 lies between -222 and -218, and -220 falls into it.
  const pick = (x: number) => ({ x: x - 0.1, y: 5.1, width: 0.2, height: 0.2 })
  const seen = (x: number) => text('A1').isSeenIn(pick(x), { a: -2, b: 0, c: 0, d: 1, tx: 0, ty: 0 })
  // The first letter ends at 109, the second begins at 111.
  expect([-205, -220, -225].map(seen)).toEqual([true, false, true])
})

test('circled letters count as one and are texts in circles', () => {
  const t = text('')
  t.updateAttrs((draft) => {
    draft.delta = '[{"insert":"A"},{"insert":"10","attributes":{"circle":true}}]'
  })
  expect(t.getTextLayout()[0].letters).toHaveLength(2)
  const [inner, circle] = t.getOtherModels()
  expect((inner as DbMultiText).getNormalString()).toBe('10')
  // Wider than the letters in it, which are 0.7 high: 7 and half a letter.
  expect(circle.attrs).toMatchObject({ cx: 100 + 10 + 7, cy: 5 })
})

test('loaded texts are found before any is laid out', () => {
  // The spy lets the real layout run and only counts its calls.
  const spy = vi.spyOn(layout, 'layoutText')
  const [delta, position] = ['[{"insert":"口口 AA"}]', { x: 0, y: 0 }]
  const record = { id: `21:${'0'.repeat(32)}:1`, parent_id: drawing.id, delta, position, fontSize: 10 }
  const t = drawing.createNormalEntity<DbMultiText>('multiText', { ...record, textStyleId: style.cid })
  drawing.dataStore.indexEntities([t])
  // The index works with an estimated box at this point, which has to reach at least to x = 40 for
  // the text to be found.
  expect(drawing.searchEntities({ minX: 40, minY: 2, maxX: 41, maxY: 3 })).toEqual([t])
  expect(spy).not.toHaveBeenCalled()
  t.draw(recordingRenderer(), renderOptions)
  // Once laid out, the box is exact: 12 + 12 + 5 + 10 + 10 = 49.
  expect(box(t)).toEqual([0, 0, 49, 10])
  // A move shifts the finished layout, so the count below stays at one.
  t.translate({ x: 5, y: 0 })
  expect(box(t)).toEqual([5, 0, 54, 10])
  expect(spy).toHaveBeenCalledOnce()
})

test('single-line texts: defaults, templates, old sizes', () => {
  const plain = annotation({ format: 'A1', name: 'TAG' })
  expect(plain.attrs).toMatchObject({ fontSize: 8, fontFamily: 'simsun', alignment: 'middle', verticalMode: 2 })
  // At the default size of 8 the two letters take 8 + 4 = 12, centred on the position.
  expect(box(plain)).toEqual([-6, -4, 6, 4])
  expect(box(annotation({ format: 'g', fontSize: '5mm', alignment: 'start' }))).toEqual([0, 0, 2.5, 5])
  const named = testDrawing([annotationFeature, textFeature], { name: 'Plan' })
  const field = named.createTempEntity<DbAnnotation>('annotation', {
    format: '<%=drawing=%> 1',
    parent_id: named.id,
    position: { x: 0, y: 0 },
  })
  expect(field.text()).toBe('Plan 1')
  expect(annotation({ format: 'A' }).checkSimilar(annotation({ format: '1' }))).toBe(false)
  expect(annotation({ format: 'A', fontSize: 5 }).checkSimilar(annotation({ format: 'A', fontSize: '5mm' }))).toBe(true)
  const moved = new Matrix().translate(10, 0)
  // The matrix applies to the argument: the text at 90 moved by 10 lands on the one at 100.
  expect(text('A').checkSimilar(text('A', { position: { x: 90, y: 0 } }), moved)).toBe(true)
  expect(annotation({ position: { x: 10, y: 0 } }).checkSimilar(annotation({}), moved)).toBe(true)
})

// Angles up to 90 stay as they are, and beyond that the text is turned by 180, so 91 becomes 271.
// A view turned by half a turn makes 0 read upside down, which gives 180.
test.each([
  [180, 0, 0],
  [90, 0, 90],
  [91, 0, 271],
  [0, Math.PI, 180],
])('%s degrees in a view turned by %s are read at %s', (rotate, twist, expected) => {
  expect(GeoText.handleReversal(rotate, twist)).toBe(expected)
})

// `toMatchObject` compares only what is listed, so the circled 1 needs no `insert` here. The last
// case has a tag without a partner, which stays in the text as letters.
test.each([
  ['H^L2^LO', [{ insert: 'H' }, { insert: '2', attributes: { stack: 'down', height: 0.6 } }, { insert: 'O' }]],
  [
    '^X^C1^C a^X',
    [{ attributes: { circle: true, underline: true } }, { insert: ' a', attributes: { underline: true } }],
  ],
  ['5^U', [{ insert: '5' }, { insert: '^U' }]],
])('tags in %s become the look of letters', (written, expected) => {
  const [shown] = getSymbolTextModels(text(written), drawing)
  expect(JSON.parse(shown.attrs.delta)).toMatchObject(expected)
})

test('a font that arrives late reaches the texts in blocks', () => {
  const plan = testDrawing([textFeature, multiTextFeature, blockFeature])
  plan.fontStore = new DbFontStore()
  const room = plan.createExtract<DbExtract>({
    name: 'room',
    nestedEntities: [{ typeName: 'multiText', delta: '[{"insert":"AA"}]', position: { x: 0, y: 0 }, fontSize: 10 }],
  })
  plan.addExtract(room)
  const outer = plan.createExtract<DbExtract>({
    name: 'flat',
    nestedEntities: [{ typeName: 'blockReference', extractId: room.selId, position: { x: 5, y: 0 } }],
  })
  plan.addExtract(outer)
  const flat = plan.createNormalEntity('blockReference', { extractId: outer.selId, parent_id: plan.id })
  plan.addEntity(flat)
  // Without the font the box can't yet end where the letters will: 5 for the inner block plus 20
  // for two letters.
  expect(flat.bbox().maxX).not.toBeCloseTo(25)
  const drawn = vi.fn()
  // Registered after the reference is added, so only the reload is counted, and it must report the
  // outermost reference once.
  plan.events.onUpdateEntity.addEventListener(drawn)

  plan.fontStore.add('simsun', tinyFonts().get('tiny'))
  reloadTexts(plan, ['simsun'])
  expect(drawn).toHaveBeenCalledOnce()
  expect(flat.bbox().maxX).toBeCloseTo(25)
})

test('a text drawn with a stand-in follows its own font, and so does everything that looks at its box', () => {
  const plan = testDrawing([textFeature, annotationFeature, blockFeature, deviceFeature])
  const fonts = new DbFontStore()
  plan.fontStore = fonts
  // Two separate calls give two fonts, so that widening the 1 of one leaves the other alone.
  const [standIn, own] = [tinyFonts().get('tiny'), tinyFonts().get('tiny')] as TextFont[]
  own.glyphs.get(own.charToGlyphIndex('1')).advanceWidth = 1000
  fonts.add('simplex', standIn)
  const id = `20:${'0'.repeat(32)}:1`
  const attrs = { id, parent_id: plan.id, format: '111', fontSize: 10, position: { x: 0, y: 0 }, alignment: 'start' }
  const label = plan.createNormalEntity<DbAnnotation>('annotation', attrs)
  // The nested text sets `id` to undefined, or the spread would give it the identifier of the
  // label.
  const device = plan.createNormalEntity('device', {
    ...{ id: `31:${'0'.repeat(32)}:2`, parent_id: plan.id, symbolId: 'lamp', position: { x: 0, y: 50 } },
    nestedEntities: [{ ...attrs, id: undefined, typeName: 'annotation', position: { x: 0, y: 50 } }],
  })
  plan.addEntity([label, device])
  for (const entity of [label, device]) entity.draw(recordingRenderer(), renderOptions)
  // A committed record takes the place of the drawn one.
  label.clearCaches()
  expect(label.bbox().maxX).toBeCloseTo(15)

  fonts.add('simsun', own)
  reloadTexts(plan, ['simsun'])
  expect(label.bbox().maxX).toBeCloseTo(30)
  // From 25 to 26 lies beyond the old end at 15, so a hit shows that the search index was renewed
  // and not just the box. The device has to follow in the same way through its nested text.
  expect(plan.searchEntities({ minX: 25, minY: 1, maxX: 26, maxY: 2 })).toEqual([label])
  expect(plan.searchEntities({ minX: 25, minY: 51, maxX: 26, maxY: 52 })).toEqual([device])
})

test('a text names its layer and its style by new identifiers', () => {
  const one = text('A', { layerId: 'old', textStyleId: 'tiny' })
  one.updateRefIds({ old: 'new', tiny: 'other' })
  expect(one.attrs).toMatchObject({ layerId: 'new', textStyleId: 'other' })
})

test('a text that lost its position stands in the origin', () => {
  const lost = text('A', { position: undefined })
  // The distance from (3, 4) to the origin is 5.
  expect([box(lost), lost.getOsnapPoints('insert', { x: 3, y: 4 }, 1)]).toMatchObject([
    [0, 0, 10, 10],
    [{ minDist: 5 }],
  ])
})
