/*
 * Checks single and multi-line building texts against a drawing that is set up anew for each test.
 * The texts are made through two helpers, changed by properties, grips, motions or commits, and
 * then compared by their parameters, their rounded boxes or the text that is drawn for them. Most
 * numbers follow from one rule: the height on paper times the output scale is the height in the
 * drawing.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { canBeReplaced, replacedRecords } from '#commands/edit/search/replacement.ts'
import type { TextSearchResult } from '#database/entities/text/baseText.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { getDelta } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { acceptingServer } from '#testing/acceptingServer.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { testDrawing } from '#testing/drawing.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { getArchTextStyles, setArchTextStyle } from '../archSettings.ts'
import shared from '../feature.ts'
import type { ArchMultiTextProps, DbArchMultiText } from './archMultiText.ts'
import type { DbArchText } from './archText.ts'
import { type ArchTextProps, GeoArchText } from './layout.ts'

let drawing: DbDrawing
beforeEach(() => {
  // The font store and the standard style have to be there before a text is made, since the boxes
  // expected below depend on the letters of that font.
  drawing = testDrawing([...dimensionFeatures, shared], { id: `3:${'a'.repeat(32)}` })
  drawing.options.commitServer = acceptingServer()
  drawing.fontStore = tinyFonts()
  drawing.addTextStyle(drawing.createObject('textStyle', { name: 'tiny', fileName: 'tiny', standard: true }) as never)
})

/**
 * With the default ratio of 100 the text is 4 × 100 = 400 units high, and its two digits take 200
 * units each. Both arguments are spread last, so a test can replace the position as well as the
 * content.
 */
const make = (props: Partial<ArchTextProps>, attrs: object = {}) =>
  drawing.createNormalEntity<DbArchText>('archText', {
    position: { x: 1000, y: 0 },
    ...attrs,
    customedProps: { content: '10', fontSize: 4, ...props },
  })
/**
 * These stand at the origin, so that the x of the width grip is the length itself.
 */
const makeMulti = (props: Partial<ArchMultiTextProps>, attrs: object = {}) =>
  drawing.createNormalEntity<DbArchMultiText>('archMultiText', {
    position: { x: 0, y: 0 },
    ...attrs,
    customedProps: { content: '10', fontSize: 4, ...props },
  })
const round = ({ x, y }: Point) => [Math.round(x), Math.round(y)]
/**
 * Left, bottom, right and top, in the order in which the expected boxes are written.
 */
const boxOf = (text: DbArchText | DbMultiText) => {
  const { minX, minY, maxX, maxY } = text.bbox()
  return [minX, minY, maxX, maxY].map(Math.round)
}

test('what is found in a building text can be replaced', () => {
  const text = make({ content: 'A 1' })
  const [hit] = text.getTextsBySearch('A') as unknown as TextSearchResult[]
  expect(canBeReplaced(text, hit)).toBe(true)
  // The replacement lands in the content parameter of the building text and not in the multi text
  // drawn for it.
  expect(replacedRecords(text, hit, 'A', 'B')[0][1].customedProps.content).toBe('B 1')
})

describe('a line of text', () => {
  // The text is 400 by 400. Anchored top right at (1000, 0) it reaches from 600 to 1000 and from
  // -400 to 0; anchored in the middle it reaches 200 to each side.
  test.each([
    { code: 'BL', alignment: 'start', verticalMode: 1, box: [1000, 0, 1400, 400] },
    { code: 'TR', alignment: 'end', verticalMode: 3, box: [600, -400, 1000, 0] },
    { code: 'MC', alignment: 'middle', verticalMode: 2, box: [800, -200, 1200, 200] },
  ])('stands at its position as $code says', ({ code, box, ...anchor }) => {
    // The code is split off from each row, so that the rest can be compared with the parameters as
    // it is.
    const text = make({})
    text.setProperty('textAlign', code)
    expect(text.customedProps).toMatchObject(anchor)
    expect(boxOf(text)).toEqual(box)
    expect(text.getPropertyByKey('textAlign')).toBe(code)
    // One letter names a row without a column: the alignment is cleared, and the code read back is
    // that single letter.
    text.setArchTextAlign(code[0])
    expect([text.customedProps.alignment, text.getArchTextAlign()]).toEqual([undefined, code[0]])
  })

  test('western letters have their own size, and what is edited is the whole text', async () => {
    const style = drawing.createObject('textStyle', { name: '_VCH_DIM', fileName: 'tiny' })
    // The style and the text that refers to it are committed together.
    const t = new BatchRequestTransaction(drawing)
    t.newEntityByDbModel(style)
    const text = make({ content: '10口口1', textStyleId: style.selId })
    t.newEntityByDbModel(text)
    await t.commit('text')
    // Read anew at each call, because the commit of the style further down changes the sizes.
    const sizes = () => getDelta(text.getTextModel().attrs.delta).map((run) => [run.insert, run.attributes?.fontSize])
    // The wide characters keep the full 400, while the digits get 0.85 of it, which is 340.
    expect(sizes()).toEqual([
      ['10', 340],
      ['口口', 400],
      ['1', 340],
    ])
    // The runs handed to the editor carry sizes, but just the written content comes back, so the
    // attributes end up equal to those before.
    const edited = text.getAttrsAfterChangingText(text.getEditTexts()[0].attrs)
    expect(edited).toEqual(text.attrs)
    // The exploded text takes the size of its first run, 340, and not the 400 of the whole.
    expect(text.explodeModel().map(({ typeName, attrs }) => [typeName, attrs.fontSize])).toEqual([['multiText', 340]])

    const [setting] = getArchTextStyles(drawing).filter(({ properties }) => properties.textStyleId === style.id)
    // Half of 400 makes 200, and the text shows it although the text itself was not edited.
    setting.updateProperties((draft) => void (draft.westernHeightFactor = 0.5))
    const next = new BatchRequestTransaction(drawing)
    setArchTextStyle(setting, next)
    await next.commit('style')
    expect(sizes()[0]).toEqual(['10', 200])
  })

  // Scaling by 2 about the origin doubles the position and the height on paper. Mirroring at the y
  // axis moves the box to -1400 up to -1000, and the text, still starting at its left, gets -1400
  // as its position. A ratio of 50 halves the box but not the height on paper, and a negative
  // ratio is ignored.
  test.each<[string, (text: DbArchText) => void, object]>([
    ['scaled', (text) => text.scale({ x: 0, y: 0 }, 2), { at: [2000, 0], box: [2000, 0, 2800, 800], height: 8 }],
    [
      'mirrored',
      (text) => text.mirror({ x: 0, y: 0 }, { x: 0, y: 1 }),
      { at: [-1400, 0], box: [-1400, 0, -1000, 400], height: 4 },
    ],
    [
      'at 1:50',
      (text) => text.setProperty('drawingRatio', 50),
      { at: [1000, 0], box: [1000, 0, 1200, 200], height: 4 },
    ],
    [
      'at no scale',
      (text) => text.setProperty('drawingRatio', -1),
      { at: [1000, 0], box: [1000, 0, 1400, 400], height: 4 },
    ],
  ])('%s it reads as before', (_how, change, expected) => {
    // Mode 1 puts the text above its position, so that the boxes start at y 0.
    const text = make({ verticalMode: 1 })
    change(text)
    const { attrs, customedProps } = text
    expect({ at: round(attrs.position), box: boxOf(text), height: customedProps.fontSize }).toEqual(expected)
    // The scale must end up in the font size alone; left in sx and sy as well it would count
    // twice.
    expect([attrs.sx, attrs.sy]).toEqual([1, 1])
  })

  test('its width factor is its own, that of its style or of the current one', () => {
    const style = drawing.createObject('textStyle', { name: 'narrow', fileName: 'tiny', widthFactor: 0.5 })
    drawing.addTextStyle(style as never)
    const factor = (props: Partial<ArchTextProps>) => GeoArchText.getWidthFactor(drawing, props)
    // A factor of 0 is kept because just null and undefined fall through to the style, then to the
    // current style and at last to 1.
    expect([factor({ widthFactor: 0 }), factor({ textStyleId: style.selId }), factor({})]).toEqual([0, 0.5, 1])
    const text = make({ textStyleId: style.selId, verticalMode: 1 })
    // Half the width factor makes the text 200 wide instead of 400, at the same height.
    expect(boxOf(text)).toEqual([1000, 0, 1200, 400])
  })

  test('a colour among its parameters counts until it has one itself', () => {
    const text = make({ color: '3' })
    const shown = () => text.getTextModel().color
    expect(shown()).toBe('3')
    // This colour belongs to the entity, so the one among the parameters gives way and the drawn
    // text says ByBlock.
    text.setProperty('color', '5')
    text.getTextModel().setParentStyle(text.getRenderStyle())
    expect(text.getTextModel().attrs.color).toBe('ByBlock')
  })
})

describe('a text of many lines', () => {
  test('is as wide as its grip says', () => {
    // 40 on paper at a ratio of 100 puts the edge at 4000.
    const text = makeMulti({ content: '10 10 10 10', width: 40 })
    expect(round(text.getGripPoints()[1])).toEqual([4000, 0])
    text.moveGripPointsAt(1, { x: 2000, y: 300 })
    expect(text.customedProps.width).toBeCloseTo(20)
    text.setProperty('textAlign', 'CENTER')
    // Centred, the edge is half the width away: 500 / 0.5 / 100 gives 10, and 10 × 100 × 0.5 leads
    // back to 500.
    text.moveGripPointsAt(1, { x: 500, y: 0 })
    expect([text.customedProps.width, round(text.getGripPoints()[1])]).toEqual([10, [500, 0]])
    // adapteText beats the width of 9 given with it, and the angle lands on the entity.
    text.editEntityByUIParams({ textHeight: '5', adapteText: true, width: '9', textContent: '1', drawingRotate: 90 })
    expect(text.attrs).toMatchObject({ rotate: 90, customedProps: { width: 0, fontSize: 5, content: '1' } })
    // A height that is no number keeps the 5 from the edit before.
    text.editEntityByUIParams({ textHeight: 'high', width: '9', textContent: '1' })
    expect(text.customedProps).toMatchObject({ width: 9, fontSize: 5 })
  })

  test('lines stand apart as they are told', () => {
    const model = (lineSpacingFactor?: number) => makeMulti({ lineSpacingFactor }).getTextModel().attrs
    // Without spacing this is 1 / 1.6666, and 0.6666 more makes it 1.
    expect(model().lineSpacingFactor).toBeCloseTo(0.6)
    expect(model(0.6666).lineSpacingFactor).toBeCloseTo(1)
    expect(model().width).toBe(0)
  })

  test('takes the look of a single line, but keeps its own alignment', () => {
    const text = makeMulti({ textAlign: 'RIGHT', width: 40, lineSpacingFactor: 1 })
    // The colour of the entity arrives among the parameters, and the width and spacing that a
    // single line lacks are cleared.
    text.format(make({ fontSize: 7 }, { color: '5', rotate: 30 }))
    expect(text.customedProps).toMatchObject({ fontSize: 7, textAlign: 'RIGHT', color: '5' })
    expect([text.attrs.rotate, text.customedProps.width, text.customedProps.lineSpacingFactor]).toEqual([
      30,
      undefined,
      undefined,
    ])
  })
})
