/*
 * Checks the replacement of missing fonts, the link between text height and dimension styles, and
 * the rules for style names. The first three tests work on a fake editor with tiny fonts and go
 * through real commits, whose names gather in editor.batches. They wait for editor.settled()
 * before they read or clear that list, since commits may still be under way. The last two call
 * nameFault alone.
 */
import { expect, test } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import coreClasses from '#database/core/feature.ts'
import { contentOf } from '#database/entities/block/content.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import blockClasses from '#database/entities/block/feature.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import multiTextClass from '#database/entities/multiText/feature.ts'
import textClasses from '#database/entities/text/feature.ts'
import { createDefaultDimensionStyle } from '#database/styles/dimensionStyles.ts'
import { createTextStyle, modifyTextStyle } from '#database/styles/textStyles.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { nameFault } from '../styles/styleNames.ts'
import { absentFontList, replaceAllFont } from './missingFonts.ts'

test('missing fonts are replaced wherever they are named, in one step, and are missing again after an undo', async () => {
  const editor = new FakeEditor([textClasses, multiTextClass])
  const { drawing } = editor
  const fonts = tinyFonts()
  drawing.fontStore = fonts
  // Folder, capitals and extension are there on purpose: the style must still be found under the
  // plain name lost.
  const style = await createTextStyle(drawing, null, {
    name: 'Old',
    fileName: 'Folder/LOST.SHX',
    bigFontFileName: 'hztxt.shx',
  })
  // Four cases: a pair with a big font, another spelling, a font that isn't missing, and a run
  // without a font, which gets no attributes at all.
  const runs = ['lost.shx,gbcbig', 'Lost', 'arial', undefined].map((font) => ({
    insert: 'A',
    ...(font && { attributes: { font } }),
  }))
  const attrs = { position: { x: 0, y: 0 }, fontSize: 10, textStyleId: style.selId, delta: JSON.stringify(runs) }
  const text = editor.store(ObjectNameEnum.MultiText, 1, attrs) as DbMultiText
  await editor.settled()
  // Forgets the commits of the setup, so that the check below counts the replacement alone.
  editor.batches.length = 0
  expect(absentFontList(drawing)).toEqual([])
  // Until the store has noted a font as absent, nothing is listed, though the style names it
  // already. The family elsewhere is noted but named nowhere in the drawing, so it must stay out
  // of the list.
  for (const family of ['lost', 'elsewhere']) fonts.collectNullFont(family, 'shx')
  expect(absentFontList(drawing)).toEqual([{ name: 'lost', source: 'shx' }])

  await replaceAllFont(drawing, editor.drawingView, new Map([['lost', 'tiny']]))
  // The big font isn't in the map and keeps its extension: untouched names aren't rewritten.
  expect(style.attrs).toMatchObject({ fileName: 'tiny', bigFontFileName: 'hztxt.shx' })
  // In the pair just the first part is exchanged: lost.shx,gbcbig is split into lost and gbcbig,
  // and joined again as tiny,gbcbig.
  expect(text.getDelta().map((run) => run.attributes?.font)).toEqual(['tiny,gbcbig', 'tiny', 'arial', undefined])
  expect(absentFontList(drawing)).toEqual([])
  // replaceAllFont doesn't wait for its commit, so the list of batches is read after settling.
  await editor.settled()
  expect(editor.batches).toEqual(['replaceFonts'])
  await editor.undo()
  // The undo brings back the spelling as it was written, such as lost.shx and Lost, not the
  // compared form.
  expect(text.getDelta()).toEqual(runs)
  expect(absentFontList(drawing)).toHaveLength(1)
})

test('a height is handed on to the dimension styles with this text style, in the same step; none is not', async () => {
  const editor = new FakeEditor([...dimensionFeatures])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const notes = await createTextStyle(drawing, null, { name: 'Notes', fileName: 'tiny' })
  const dimensions = await createDefaultDimensionStyle(drawing)
  await editor.settled()
  // Ties the dimension style to the text style with a height of its own, 3, which shows whether a
  // later change reaches it.
  dimensions.replaceAttrs({ ...dimensions.attrs, allDim: { text: { textStyleId: notes.selId, height: 3 } } })
  editor.batches.length = 0
  // Zero leaves the 3 alone, whereas the 5 below takes its place.
  await modifyTextStyle(drawing, null, notes, { textSize: 0 })
  expect(dimensions.attrs.allDim?.text?.height).toBe(3)
  await modifyTextStyle(drawing, null, notes, { textSize: 5 })
  expect(dimensions.attrs.allDim?.text?.height).toBe(5)
  await editor.settled()
  // Two changes of the style give two batches, so the new height of the dimension style has no
  // step of its own.
  expect(editor.batches).toEqual(['textStyle', 'textStyle'])
})

test('in blocks too, which then show the new letters', async () => {
  const editor = new FakeEditor([coreClasses, textClasses, multiTextClass, blockClasses])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const delta = JSON.stringify([{ insert: 'A', attributes: { font: 'lost' } }])
  const nestedEntities = [{ typeName: 'multiText', delta, fontSize: 10, position: { x: 0, y: 0 } }]
  const sign = drawing.createExtract<DbExtract>({ name: 'Sign', nestedEntities })
  // Stores the definition and a reference to it in one commit, so a single undo later takes back
  // just the replacement.
  await commitChanges({ drawing, view: editor.drawingView }, 'block', [], (transaction) => {
    const { selId: extractId } = transaction.newExtractByModel(sign)
    transaction.newEntity(ObjectNameEnum.BlockReference, { extractId, position: { x: 5, y: 5 } })
  })
  await editor.settled()
  const content = contentOf(drawing.extracts[0] as DbExtract)
  // Noted before the replacement, after it and after the undo; three different values show that
  // the content was renewed both times.
  const versions = [content.version]
  await replaceAllFont(drawing, editor.drawingView, new Map([['lost', 'tiny']]))
  await editor.settled()
  versions.push(content.version)
  // Reads the entities anew on each call, so that it sees the state after the undo too.
  const fonts = () =>
    ((drawing.extracts[0] as DbExtract).entities() as DbMultiText[]).map((text) => text.getDelta()[0].attributes?.font)
  expect(fonts()).toEqual(['tiny'])
  await editor.undo()
  versions.push(content.version)
  expect(fonts()).toEqual(['lost'])
  expect(new Set(versions).size).toBe(3)
})

// A blank counts as no name, and 'NOTES ' collides with Notes because neither case nor outer
// blanks make a difference. Letters beyond Latin are allowed, a slash isn't.
test.each([
  ['Room names-2', undefined],
  ['房间_1', undefined],
  [' ', 'tips.style.noName'],
  ['NOTES ', 'styles.nameIsExist'],
  ['a/b', 'styles.nameLetters'],
])('the name "%s" of a style: %s', (name, fault) => {
  expect(nameFault(name, ['Notes'])).toBe(fault)
})

test('a dimension style is renamed to one word, with blanks around it at most', () => {
  // The third argument asks for one word: the inner blank and the hyphen fail, the underscore
  // passes. A taken name is still reported as such.
  const faults = [' Axes_2 ', 'Axes 2', 'Axes-2', 'notes'].map((name) => nameFault(name, ['Notes'], true))
  expect(faults).toEqual([undefined, 'styles.oneWord', 'styles.oneWord', 'styles.nameIsExist'])
})
