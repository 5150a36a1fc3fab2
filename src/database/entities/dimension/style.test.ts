/*
 * Checks how a drawing resolves dimension styles, how measured values become text, and how the
 * frame scale reaches drawn dimensions. A record passes through the drawing into a style info,
 * where the use for a dimension type, its overrides and a scale are laid over the defaults in
 * turn. The formatting cases need no drawing and call the functions directly. The last case runs a
 * stored dimension through commit, undo and redo.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { setUDO } from '#database/core/tables/udo.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { testDrawing } from '#testing/drawing.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import feature from './feature.ts'
import {
  DimensionTypeEnum,
  formatByAlternateUnit,
  formatByPrimaryUnit,
  getFractionInfo,
  getPrefix,
  primaryValueRuns,
  removeZero,
} from './formatting.ts'
import { dimensionFrameScale, getFrameSetting } from './frameSetting.ts'
import type { DbRotatedDimension } from './rotated/rotatedDimension.ts'
import { type AlternateUnitGroup, type PrimaryUnitGroup, styleDefaults } from './style.ts'
import type { DbDimensionStyleInfo } from './styleInfo.ts'

let drawing: DbDrawing
// Cases push styles and change settings on the drawing, so each starts with a new one.
beforeEach(() => {
  drawing = testDrawing([feature])
})
const addStyle = (attrs: object) => {
  const style = drawing.createObject('dimensionStyle', attrs)
  drawing.dimensionStyles.push(style)
  return style
}
const resolve = (id?: string, typeName?: string) => drawing.getDimensionInfoById<DbDimensionStyleInfo>(id, typeName)

test('a drawing without styles has a standard one, with everything that dimensions read', () => {
  const info = resolve()
  // The info adds `textStyleId` from the drawing's standard text style. This drawing has none, and
  // a real id here would fail the comparison.
  expect(info.getGroups()).toEqual({ ...styleDefaults, text: { ...styleDefaults.text, textStyleId: undefined } })
  expect(drawing.dimensionStyles).toHaveLength(1)
  expect(resolve('lost').getFit().dimScale).toBe(1)
})

test('a drawing without a standard style gets stored ones once, in place of the one that stood in', () => {
  // Collects what the hook is asked to store. Two calls to set up standards must leave one entry,
  // so the second has to find the style that the first made.
  const made: string[] = []
  drawing.options.createStandardStyles = (styles) => made.push(...styles.map((s) => s.typeName))
  const standIn = resolve()
  drawing.initDrawingWithStandards()
  drawing.initDrawingWithStandards()
  expect(made).toEqual(['dimensionStyle'])
  expect(drawing.dimensionStyles.map((s) => s.status)).toEqual(['normal'])
  expect(resolve().getGroups()).toEqual(standIn.getGroups())
})

test('a style completes itself, its uses and the overrides of a dimension lie over it', () => {
  const style = addStyle({
    name: 'A',
    allDim: { text: { height: 5, textColor: '3' }, fit: { dimtmove: 2 }, primaryUnit: { linear: { precision: 1 } } },
    linear: { text: { height: 7, textColor: null } },
    radius: null,
  })
  // Without a type name just the common set applies: `dimtmove` is 2 and the other fit fields come
  // from the defaults.
  expect(resolve(style.selId).getFit()).toEqual({ ...styleDefaults.fit, dimtmove: 2 })
  // The `radius` part is null, so a radial dimension keeps the common height of 5.
  expect(resolve(style.selId, 'radialDimension').getText()).toMatchObject({
    height: 5,
    textColor: '3',
    vertical: 'top',
  })

  // Aligned dimensions use the `linear` part. Its height 7 wins over 5, while its null colour lets
  // the common '3' through.
  const info = resolve(style.selId, 'alignedDimension')
  expect(info.getText()).toMatchObject({ height: 7, textColor: '3' })
  expect(info.replace()).toBe(info)
  // The second argument is laid over the first. Null again means "not set", so the colour survives
  // a second layer.
  info.replace(
    { text: { height: 9, textColor: null }, primaryUnit: { linear: { suffix: 'mm' } } },
    { arrow: { size: 4 } },
  )
  expect(info.getText()).toMatchObject({ height: 9, textColor: '3' })
  expect(info.getArrow()).toEqual({ ...styleDefaults.arrow, size: 4 })
  // Readers live without the angular part of old records.
  expect(info.getPrimaryUnit()).toEqual({ linear: { precision: 1, suffix: 'mm' } })
  expect(formatByPrimaryUnit(30, info.getPrimaryUnit(), DimensionTypeEnum.Angular)).toBe('30°')
  // The info had height 9 laid over it, yet the shared style record must keep its 5, or other
  // dimensions would change too.
  expect(style.attrs.allDim.text.height).toBe(5)

  // Doubles 9 to 18, 4 to 8 and 1.25 to 2.5, but leaves the text gap at 0.625. Text and arrow were
  // read before, so stale cached groups would show up here.
  info.scale(2)
  expect(info.getText()).toMatchObject({ height: 18, offsetToLine: 0.625 })
  expect(info.getArrow().size).toBe(8)
  expect(info.getLine().extendLine).toMatchObject({ beyondLength: 2.5, originOffset: 1.25 })
})

test('the scale of the title block is set once and counts for dimensions', () => {
  expect(dimensionFrameScale(drawing)).toBe(1)
  const setting = getFrameSetting(drawing)
  expect(getFrameSetting(drawing)).toBe(setting)
  // The factor is the right side of the ratio divided by the left: 1:100 gives 100 and 2:1 gives
  // 0.5. A plain number counts as it is, and an empty scale as 1.
  for (const [frameScale, factor] of [
    ['1:100', 100],
    ['2:1', 0.5],
    [50, 50],
    ['', 1],
  ]) {
    setting.updateProperties((draft) => {
      draft.frameScale = frameScale
    })
    expect(dimensionFrameScale(drawing)).toBe(factor)
  }
  setting.updateProperties((draft) => {
    Object.assign(draft, { frameScale: '1:100', applyToDimension: false })
  })
  expect(dimensionFrameScale(drawing)).toBe(1)
})

const linear = (unit: Partial<PrimaryUnitGroup['linear']>): PrimaryUnitGroup => ({
  linear: { ...styleDefaults.primaryUnit.linear, ...unit },
})
/**
 * Leading suppression is on in the defaults. It is off here so that a zero part goes away just
 * where a case asks for it.
 */
const alternate = (unit: Partial<AlternateUnitGroup>): AlternateUnitGroup => ({
  ...styleDefaults.alternateUnit,
  leading: false,
  ...unit,
})

// Zeros of whole numbers stay, something must remain of 0.00, and tiny values must not turn into
// exponent notation.
test.each([
  ['0.50', true, true, '.5'],
  ['0.00', true, true, '0'],
  ['12.0', false, false, '12.0'],
  ['5.', false, false, '5'],
  ['1200', true, true, '1200'],
  ['0.0000001', false, true, '0.0000001'],
  ['-0.25', true, false, '-.25'],
])('%s without leading (%s) and trailing (%s) zeros is %s', (text, leading, trailing, expected) => {
  expect(removeZero(text, leading, trailing)).toBe(expected)
})

// With 9.96 the mantissa rounds to 10.0, so the exponent has to go up by one: 1.0E1.
test.each([
  [2, { scaleFactor: 25.4, precision: 1 }, '50.8'],
  [2.3, { round: 0.5, precision: 1 }, '2.5'],
  [30, { unitFormat: 'engineering' }, `2'-6"`],
  [8, { unitFormat: 'engineering', leading: true }, '8"'],
  [24, { unitFormat: 'engineering', trailing: true }, "2'"],
  [0, { unitFormat: 'engineering', leading: true, trailing: true }, '0"'],
  // Inches that round up to twelve are a foot.
  [23.96, { unitFormat: 'engineering', precision: 1 }, `2'-0.0"`],
  [120, { unitFormat: 'scientific', precision: 1 }, '1.2E2'],
  [9.96, { unitFormat: 'scientific', precision: 1 }, '1.0E1'],
  [2.75, { unitFormat: 'fraction', precision: 2 }, '2 3/4'],
] as const)('%s in another unit (%j) is %s', (value, unit, expected) => {
  expect(formatByAlternateUnit(value, alternate(unit as Partial<AlternateUnitGroup>))).toBe(expected)
  expect(formatByAlternateUnit(value, alternate(unit as Partial<AlternateUnitGroup>), 'angular')).toBe('')
})

test('fractions, signs and prefixes', () => {
  expect(getFractionInfo(2.75, 2)).toEqual({ integer: '2', numerator: '3', denominator: '4' })
  expect(getFractionInfo(0.5, 1)).toEqual({ integer: '', numerator: '1', denominator: '2' })
  // A hair below 2.5 must still give 2 1/2, so the fraction is rounded and not cut off.
  expect(getFractionInfo(2.4999999999, 1)).toEqual({ integer: '2', numerator: '1', denominator: '2' })
  expect(getFractionInfo(7, 3)).toEqual({ integer: '7', numerator: '', denominator: '' })
  const stacked = linear({ unitFormat: 'fraction', precision: 2 })
  expect(primaryValueRuns(1.5, stacked)).toEqual([
    { insert: '1' },
    { insert: '1', attributes: { stack: 'up', stackType: 'horizontal' } },
    { insert: '2', attributes: { stack: 'down', stackType: 'horizontal' } },
  ])
  expect(formatByPrimaryUnit(1.5, stacked)).toBe('1 1/2')
  // Two decimals give 1234.50; the trailing zero is dropped and the comma takes the place of the
  // point.
  expect(formatByPrimaryUnit(1234.5, linear({ precision: 2, decimalSeparator: ',', trailing: true }))).toBe('1234,5')
  // A text of its own around `<>` suppresses the automatic R or diameter sign, while a prefix that
  // was passed in, like '~', is kept.
  expect(getPrefix('', 'radial', 'R<> typ.')).toBe('')
  expect(getPrefix('', 'radial')).toBe('R')
  expect(getPrefix('', 'diametric', '%%c<>')).toBe('')
  expect(getPrefix('~', 'diametric', '%%c<>')).toBe('~')
  expect(getPrefix('', 'rotated')).toBe('')
})

test('dimensions are drawn anew whenever the frame scale changes, also by undo and redo', async () => {
  const editor = new FakeEditor(dimensionFeatures)
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const points = { linePoint1: { x: 0, y: 0 }, linePoint2: { x: 500, y: 0 }, dimLinePoint: { x: 500, y: 100 } }
  const dimension = editor.store('rotatedDimension', 1, points) as DbRotatedDimension
  const drawn: unknown[] = []
  // Reads the size from the edit text, where the frame scale shows: 3.5 becomes 35 at 1:10.
  const note = () => drawn.push((dimension.getEditTexts()[0].attrs as { fontSize: number }).fontSize)
  drawing.events.onUpdateEntity.addEventListener((entities) => {
    if ([entities].flat().includes(dimension)) note()
  })
  note()
  const transaction = new BatchRequestTransaction(drawing)
  const setting = getFrameSetting(drawing)
  setting.updateProperties((draft) => {
    draft.frameScale = '1:10'
  })
  // Puts the changed setting into the transaction, so that the commit below can be undone and
  // redone.
  setUDO(setting, transaction)
  await transaction.commit('frameScale')
  await editor.commitUndo()
  await editor.commitRedo()
  // One step may report the dimension more than once, so repeats of the same size are dropped
  // before the sequence is compared.
  expect(drawn.filter((size, i) => size !== drawn[i - 1])).toEqual([3.5, 35, 3.5, 35])
})
