/*
 * Checks how dimension styles are completed, assigned, described and written back. The tests run
 * the real style functions, those that need a drawing on one from FakeEditor, whose batches show
 * what was stored. Completed records from getAllDim serve as the common ground: fields,
 * differences and changes are all worked out from them.
 */
import { expect, test } from 'vitest'
import type { DbDimensionStyle } from '#database/entities/dimension/dimensionStyle.ts'
import dimensionFeature from '#database/entities/dimension/feature.ts'
import { DimensionStyleUses, type StyleOverrides, styleDefaults } from '#database/entities/dimension/style.ts'
import {
  createDefaultDimensionStyle,
  modifyDimensionStyle,
  newlyBuildDimensionStyle,
} from '#database/styles/dimensionStyles.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import leaderFeature from '../leaderStyles/feature.ts'
import { leaderControls, leaderFields } from '../leaderStyles/fields.ts'
import { leaderDefaults, type LeaderInfo } from '#database/entities/mleader/style.ts'
import { assignStyle, shownStyle } from '../styles/selectedStyles.ts'
import { getDifferentValues } from './differences.ts'
import feature from './feature.ts'
import { sectionsOf, styleGroupNames } from './fields.ts'
import { changesOf, getAllDim, groupsOf, valuesOf } from './values.ts'

// Covers the cases that completing has to tell apart: given values, an unknown key, null for a
// part and null for a whole group.
test('a whole record keeps what is set, drops what nobody knows and has the usual values for the rest', () => {
  const record = {
    text: { height: 5, textStyleId: 'notes', textAlign: 'level', strange: 1 },
    line: { extendLine: { fixLength: 2.5 }, dimensionLine: null },
    fit: null,
  } as unknown as StyleOverrides
  // Text and line are taken out because they differ; whatever is left, including the fit given as
  // null, must equal the defaults.
  const { line, text, ...rest } = getAllDim(record)
  const { line: usualLine, text: usualText, ...usual } = styleDefaults
  expect(rest).toEqual(usual)
  // The unknown key must be gone, and angleTextAlign takes over "level" from textAlign because the
  // record doesn't give it.
  expect(text).toEqual({
    ...usualText,
    height: 5,
    textStyleId: 'notes',
    textAlign: 'level',
    angleTextAlign: 'level',
  })
  // The switch wasn't given, so it follows from the length: 2.5 is not below 0, hence true.
  expect(line).toEqual({
    dimensionLine: usualLine.dimensionLine,
    extendLine: { ...usualLine.extendLine, fixLength: 2.5, fixedLengthDimLine: true },
  })
  // Holds only while the defaults obey the derived rules themselves, so a change to them must keep
  // both pairs in step.
  expect(getAllDim(null)).toEqual(styleDefaults)
})

test('the selected dimensions get another style in one step; with none selected the current one is shown', async () => {
  const editor = new FakeEditor([...dimensionFeatures])
  const { drawing, drawingView: view } = editor
  const standard = await createDefaultDimensionStyle(drawing)
  const other = await newlyBuildDimensionStyle(drawing, null, undefined, { name: 'Other', allDim: {} })
  const shown = () => shownStyle(drawing, drawing.dimensionStyles, 'getDimStyleIdKey')
  const points = { linePoint1: { x: 0, y: 0 }, linePoint2: { x: 9, y: 0 }, dimLinePoint: { x: 9, y: 5 }, rotation: 0 }
  // Two dimensions, of which the first gets the other style below, so that the selection starts
  // out mixed.
  const made = [2, 3].map((id) => editor.store('rotatedDimension', id, points))
  made[0].replaceAttrs({ ...made[0].attrs, styleId: other.selId })
  await editor.settled()
  // Forgets the batches of the preparation, so that the last check sees the assignment alone.
  editor.batches.length = 0
  // The entries are evaluated in order: the shown style is read before the assignment is tried,
  // which returns false as nothing is selected.
  expect([shown(), assignStyle(drawing, view, 'getDimStyleIdKey', other.selId)]).toEqual([standard.selId, false])

  for (const dimension of made) drawing.selectSet.addEntity(dimension)
  // The two selected dimensions differ in style, so there is no single one to show.
  expect(shown()).toBeUndefined()
  expect(assignStyle(drawing, view, 'getDimStyleIdKey', other.selId)).toBe(true)
  expect([shown(), made.map(({ attrs }) => attrs.styleId)]).toEqual([other.selId, [other.selId, other.selId]])
  await editor.settled()
  // One batch for both dimensions means that the change is a single step.
  expect(editor.batches).toEqual(['updateDimStyleId'])
})

// Guards the link between the defaults, the controls and the messages, which are joined only by
// strings built at run time.
test('every value of a style has a field with a name, and every choice its text', () => {
  const messages = { ...dimensionFeature.messages, ...feature.messages, ...leaderFeature.messages }
  const groups = getAllDim(null)
  const dimensionRows = styleGroupNames.flatMap((group) => sectionsOf(group, groups)).flatMap(({ fields }) => fields)
  // A fixed count, so that a value added to or lost from the defaults is noticed; adapt it
  // together with them.
  expect(dimensionRows).toHaveLength(89)
  const leaderRows = Object.keys(leaderControls).flatMap((group) =>
    leaderFields(group as keyof LeaderInfo, leaderDefaults),
  )
  for (const { name, message, control, value } of [...dimensionRows, ...leaderRows]) {
    // The id is wrapped in an array because a plain string would be read as a nested path at its
    // dots.
    expect(messages, name).toHaveProperty([message])
    // Only lists of choices have a length; a range such as { min: 0 } is skipped.
    if (typeof control !== 'object' || !('length' in control)) continue
    for (const option of control) expect(messages, name).toHaveProperty([option.message])
    // The default must be one of the choices, or the field would start with nothing chosen.
    expect(control.map((option) => option.value)).toContain(value)
  }
})

test('a style is described by what sets it apart', () => {
  // Drops the first part of an id, so "noun.yes" becomes "yes" and "dimensionStyle.group.text"
  // becomes "group.text".
  const text = (id: string) => id.split('.').slice(1).join('.')
  const own = getAllDim({ text: { height: 5, textStyleId: '7' }, line: { extendLine: { hideLine1: true } } })
  // The order follows the fields, not the record: textStyleId comes before height although it was
  // given after it.
  expect(getDifferentValues(getAllDim(null), own, text, (id) => `style ${id}`)).toEqual([
    'line.extendLine: hideLine1 = yes',
    'group.text: textStyleId = style 7, height = 5',
  ])
  expect(getDifferentValues(own, own, text)).toEqual([])
})

test('one kind of dimensions gets values of its own, and only what was changed is written', async () => {
  const { drawing } = new FakeEditor([...dimensionFeatures])
  const style: DbDimensionStyle = await createDefaultDimensionStyle(drawing)
  await modifyDimensionStyle(drawing, null, style, { allDim: { text: { height: 5 } }, radius: { arrow: { size: 1 } } })
  const values = valuesOf(style)
  // Values that were read and not touched must yield no changes, although allDim is whole here and
  // stored in part.
  expect(changesOf(style, values)).toEqual({})
  // The radius record gives only the arrow size; the height of 5 comes through from allDim.
  expect(groupsOf(values, DimensionStyleUses.RADIUS)).toMatchObject({ text: { height: 5 }, arrow: { size: 1 } })

  const linear = getAllDim({ text: { height: 7 } })
  // The linear record is whole, yet only its height departs from what is shown, so only that may
  // be written. Null takes the radius record away.
  await modifyDimensionStyle(drawing, null, style, changesOf(style, { ...values, linear, radius: null }))
  const { allDim, linear: own, radius } = style.attrs
  expect({ allDim, own, radius }).toEqual({
    allDim: { text: { height: 5 } },
    own: { text: { height: 7 } },
    radius: null,
  })
  const heightOf = (typeName: string) => style.getDimensionStyleInfoByType(typeName).getText().height
  // A rotated dimension reads the linear record, hence 7; a radial one falls back to the 5 of
  // allDim.
  expect(['rotatedDimension', 'radialDimension'].map(heightOf)).toEqual([7, 5])
})
