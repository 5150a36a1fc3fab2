/*
 * Checks settings from storage to use: differences from the defaults, records that exist before
 * anything is stored, and the prefixes and fillings derived from them. Drawings are mounted with
 * the text and shared architecture features, since the records are created by their type names.
 * Several tests read a setting first, commit a record afterwards and read again, so the order of
 * their steps matters.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import core from '#database/core/feature.ts'
import { setUDO } from '#database/core/tables/udo.ts'
import text from '#database/entities/text/feature.ts'
import { _VCH_DIM, previewTextStyle, queueTextStyle } from '#database/styles/textStyles.ts'
import { acceptingServer } from '#testing/acceptingServer.ts'
import { testDrawing } from '#testing/drawing.ts'
import {
  type DbArchTextStyle,
  getArchSetting,
  getArchTextStyles,
  getHandleDimensionType,
  setArchSetting,
  setHandleDimensionType,
  westernFactors,
} from './archSettings.ts'
import shared from './feature.ts'
import { isFilled } from './materials.ts'
import { getNumberSetting, getNumberSettingPrefix } from './numberSetting.ts'
import { diff, getUDOFullData, setUDODiff } from '../../shared/settings/settingsDiff.ts'

let drawing: DbDrawing
beforeEach(() => {
  // A fresh drawing for each test keeps stored settings from reaching the next one.
  drawing = testDrawing([core, text, shared], { id: `3:${'a'.repeat(32)}` })
  drawing.options.commitServer = acceptingServer()
})

describe('what differs from the built-in settings', () => {
  const time = new Date(5)
  // Only changed paths remain. Arrays are compared by index, so [1, 2, 3] to [1, 5, 3] leaves { 1:
  // 5 }; a key that is gone stays as undefined; dates compare by value; the skipped key is ignored
  // at both depths.
  test.each([
    { from: { a: 1, b: { c: 2 } }, to: { a: 1, b: { c: 3 } }, is: { b: { c: 3 } } },
    { from: { a: { b: [{}] } }, to: { a: { b: [{}] } }, is: {} },
    { from: [1, 2, 3], to: [1, 5, 3], is: { 1: 5 } },
    { from: { a: 1, b: 2 }, to: { a: 1 }, is: { b: undefined } },
    { from: { a: 5, b: {} }, to: { a: {}, b: {} }, is: { a: {} } },
    { from: { a: time, b: time }, to: { a: new Date(5), b: 5 }, is: { b: 5 } },
    { from: { a: { skip: 1 } }, to: { a: { skip: 2 }, skip: 3 }, is: {} },
  ])('$to after $from', ({ from, to, is }) => {
    // The strict comparison matters for the removed key: `toEqual` would take { b: undefined } and
    // {} for the same.
    expect(diff(from, to, 'skip')).toStrictEqual(is)
  })

  test('is stored and laid over them; what is built-in again is forgotten', () => {
    const defaults = { pipe: { width: 5, colours: [1, 2, 3] }, unit: 'mm' }
    const read = () => getUDOFullData(drawing, defaults, 'ducts')
    // The last argument names the key to leave out, which is why `picture` is missing when the
    // settings are read back.
    const write = (newValue: object) => setUDODiff({ drawing }, 'ducts', { newValue, defaultVal: defaults }, 'picture')
    expect(read()).toEqual(defaults)
    write({ pipe: { width: 7, colours: [1, 9, 3] }, unit: 'm', picture: 'x' })
    expect(read()).toEqual({ pipe: { width: 7, colours: [1, 9, 3] }, unit: 'm' })
    // Changing what was read must reach neither the stored difference nor the defaults: the next
    // read still gives 7.
    read().pipe.width = 100
    expect(getUDOFullData(drawing, defaults, 'ducts', 'pipe').width).toBe(7)
    // A difference passed in replaces the stored one instead of adding to it: the colours are the
    // default [1, 2, 3], not the stored [1, 9, 3].
    expect(getUDOFullData(drawing, defaults, 'ducts', 'pipe', { pipe: { width: 1 } })).toEqual({
      width: 1,
      colours: [1, 2, 3],
    })
    // The pipe is back at its defaults, so its difference must vanish from the record and leave
    // only the unit.
    write({ ...defaults, unit: 'm' })
    expect(drawing.getUdosByType('ducts').map(({ attrs }) => attrs.properties)).toEqual([{ unit: 'm' }])
    expect(read()).toEqual({ ...defaults, unit: 'm' })
  })
})

describe('settings that each window makes for itself', () => {
  // Each call has a transaction of its own and waits for the commit, so the lines after it see the
  // stored state.
  const store = async (fill: (t: BatchRequestTransaction) => void) => {
    const t = new BatchRequestTransaction(drawing)
    fill(t)
    await t.commit('settings')
  }

  test('there is one, and a stored one takes its place', async () => {
    const own = getArchSetting(drawing)
    expect([own.properties.pointWiseDimensionMarkingType, getArchSetting(drawing)]).toEqual(['UP_ADJUST', own])
    // Set before the other record arrives, to show below that the choice outlives the exchange of
    // records.
    setHandleDimensionType(drawing, 'STATIC_DIMENSION')
    // A colleague was faster.
    const theirs = drawing.createObject('archSetting', {
      sub_type: 'archSetting',
      properties: { displayWallLine: true },
    })
    // The record made locally must give way: the drawing then lists this one alone.
    await store((t) => t.newEntityByDbModel(theirs))
    expect(drawing.getUdosByType('archSetting')).toEqual([theirs])
    expect([getArchSetting(drawing), getHandleDimensionType(drawing)]).toEqual([theirs, 'STATIC_DIMENSION'])
    // Saving a setting that is already stored must not add a second record.
    await store((t) => setArchSetting(getArchSetting(drawing), t))
    expect(drawing.getUdosByType('archSetting')).toHaveLength(1)
  })

  test('each text style has its western letters, also once it is stored', async () => {
    const named = (name: string) => drawing.createObject('textStyle', { name, fileName: 'tiny' })
    // The names differ only in case, and only the upper-case one gets the narrow factors 0.6 and
    // 0.85; the other keeps 1 and 1.
    const [narrow, even] = [named('_VCH_DIM'), named('_vch_dim')]
    await store((t) => void [narrow, even].map((style) => t.newEntityByDbModel(style)))
    const late = named('late')
    // Added without a commit, so the style has a setting while it is not yet stored.
    drawing.addTextStyle(late as never)
    const settings = getArchTextStyles(drawing)
    const factors = settings.map(({ properties: p }) => [p.textStyle, p.westernWidthFactor, p.westernHeightFactor])
    expect(factors).toEqual([
      ['_VCH_DIM', 0.6, 0.85],
      ['_vch_dim', 1, 1],
      ['late', 1, 1],
    ])
    await store((t) => t.newEntityByDbModel(late))
    expect(getArchTextStyles(drawing)).toEqual(settings)
    // Read after the commit: the setting obtained earlier must name the style by the identifier it
    // has now.
    expect(settings[2].properties.textStyleId).toBe(late.id)

    const { properties } = settings[0]
    // Has the same properties as the first setting, hence the same text style; once stored it must
    // replace that setting, so the count stays at three.
    const stored = drawing.createObject('archTextStyle', { sub_type: 'archTextStyle', properties: { ...properties } })
    await store((t) => setUDO(stored as DbArchTextStyle, t))
    expect(getArchTextStyles(drawing)).toHaveLength(3)
    expect(getArchTextStyles(drawing)).toContain(stored)
  })

  test('the first mark is as wide on the pointer as where it is placed', async () => {
    const current = drawing.createObject('textStyle', { name: 'Standard', fileName: 'tiny', standard: true })
    await store((t) => t.newEntityByDbModel(current))
    // This test has stored only 'Standard', so the factors must already be right for a style that
    // is merely previewed.
    const shown = westernFactors(drawing, previewTextStyle(drawing, _VCH_DIM))
    let placed = ''
    await store((t) => {
      // Only the identifier is kept; after the commit it must lead to the same factors as the
      // preview style.
      placed = queueTextStyle(t, _VCH_DIM).cid
    })
    expect(shown).toMatchObject({ westernWidthFactor: 0.6, westernHeightFactor: 0.85 })
    expect(westernFactors(drawing, placed)).toMatchObject(shown)
  })

  test('numbers of openings begin by their type', () => {
    expect(getNumberSettingPrefix(drawing, 'door', '普通门')).toEqual({ prefixStr: 'M', numberOrder: 'SIZE' })
    // Changes the setting without storing it; the next lookup must see the change all the same.
    getNumberSetting(drawing).updateProperties((draft) => {
      Object.assign(draft, { addLinkSymbol: true, numberRule: 'ORDER' })
    })
    // An unknown type has an empty prefix, and the link symbol is still appended, which leaves
    // '-'.
    expect(getNumberSettingPrefix(drawing, 'hole', 'nobody knows')).toEqual({ prefixStr: '-', numberOrder: 'ORDER' })
  })
})

// Concrete counts as reinforced concrete and is filled at any scale, while brick stops at 100,
// since the test is `drawingRatio < 100`. The user's choice overrides that limit, but not the
// refusal of curtain walls, which comes first. Without `isFilling` even concrete at 50 stays
// empty. Metal is filled by its material only in pillars, and only below 100.
test.each([
  { material: '混凝土', drawingRatio: 200, isFilling: true, filled: true },
  { material: '耐火砖', drawingRatio: 50, isFilling: true, filled: true },
  { material: '砖', drawingRatio: 100, isFilling: true, filled: false },
  { material: '砖', drawingRatio: 100, isFilling: true, hatchVisible: true, filled: true },
  { material: '混凝土', drawingRatio: 50, filled: false },
  { material: '玻璃幕墙', drawingRatio: 50, hatchVisible: true, filled: false },
  { material: '金属', drawingRatio: 50, isFilling: true, filled: false },
  { material: '金属', drawingRatio: 50, isFilling: true, isPillar: true, filled: true },
])('a section of $material at 1:$drawingRatio is filled: $filled', ({ filled, ...filling }) => {
  expect(isFilled(filling)).toBe(filled)
})
