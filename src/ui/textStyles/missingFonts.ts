import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { formatFontFamilyName } from '#database/entities/text/families.ts'
import type { DbFontStore, FontSource } from '#database/entities/text/fontStore.ts'
import { type DbTextStyle, isDbTextStyle } from '#database/entities/text/textStyle.ts'
import { ownStyles } from '#database/styles/tables.ts'

/** Fonts that a drawing names and nobody offers, and others in their place. */

export interface AbsentFont extends FontSource {
  /** In the form in which families are compared. */
  name: string
}

/** From missing families to those that take their place. */
export type Replacements = ReadonlyMap<string, string>

type TextUser = DbEntity & { getTextFontSet?(): Set<string> }

const fontsOf = (drawing: DbDrawing) => drawing.fontStore as DbFontStore | undefined
const stylesOf = (drawing: DbDrawing) => ownStyles<DbTextStyle>(drawing, drawing.textStyles)
const partsOf = (font: string) => font.split(',', 2).map(formatFontFamilyName)

export const hasFont = (entity: DbEntity, name: string): boolean =>
  (entity.isText && (entity as TextUser).getTextFontSet?.().has(name)) ?? false

const namesFont = ({ attrs }: DbTextStyle, name: string) =>
  [attrs.fileName, attrs.bigFontFileName].some((font) => formatFontFamilyName(font) === name)

/** Whether letters of their own look name one of the fonts. */
export const multiTextHasFont = (text: DbMultiText, names: { has(name: string): boolean }): boolean =>
  text.getDelta().some(({ attributes }) => partsOf(attributes?.font ?? '').some((name) => names.has(name)))

/** Also after an undo: what is replaced isn't missed, and what is back is. */
export function absentFontList(drawing: DbDrawing): AbsentFont[] {
  const absent = [...(fontsOf(drawing)?.absentFontMap ?? [])]
  if (!absent.length) return []
  const texts = [...drawing.dataStore.objects()].filter(isDbMultiText)
  return absent
    .filter(
      ([name]) =>
        stylesOf(drawing).some((style) => namesFont(style, name)) ||
        texts.some((text) => multiTextHasFont(text, new Set([name]))),
    )
    .map(([name, { source }]) => ({ name, source }))
}

export function updatedText(text: DbMultiText, replacements: Replacements): ObjectAttrs {
  const runs = text.getDelta().map((run) => {
    const font = run.attributes?.font
    if (!font) return run
    const parts = partsOf(font)
    if (!parts.some((name) => replacements.has(name))) return run
    const next = parts.filter(Boolean).map((name) => replacements.get(name) ?? name)
    return { ...run, attributes: { ...run.attributes, font: next.join(',') } }
  })
  return { ...text.attrs, delta: JSON.stringify(runs) }
}

export function updatedTextStyle({ attrs }: DbTextStyle, replacements: Replacements): ObjectAttrs {
  const next = { ...attrs }
  for (const key of ['fileName', 'bigFontFileName'] as const) {
    const font = replacements.get(formatFontFamilyName(attrs[key]))
    if (font) next[key] = font
  }
  return next
}

/** In every text style and text of the drawing, those in blocks and on sheets included, in one step. */
export async function replaceAllFont(drawing: DbDrawing, view: ViewHost, replacements: Replacements): Promise<void> {
  const fonts = fontsOf(drawing)
  const names = [...replacements.keys()]
  const styles = stylesOf(drawing).filter((style) => names.some((name) => namesFont(style, name)))
  const texts = [...drawing.dataStore.objects()]
    .filter(isDbMultiText)
    .filter((text) => !text.isDestroyed() && multiTextHasFont(text, replacements))
  await Promise.all([...replacements.values()].map((family) => fonts?.addFontFamily(family)))
  const changed: DbObject[] = [...styles, ...texts]
  void commitChanges({ drawing, view }, 'replaceFonts', changed, (transaction) => {
    for (const object of changed) {
      object.replaceAttrs(
        isDbTextStyle(object)
          ? updatedTextStyle(object, replacements)
          : updatedText(object as DbMultiText, replacements),
      )
      transaction.updateEntity(object)
    }
  })
}

/** Selects the texts with the font besides what is selected, and shows them all. */
export function focusFont(drawing: DbDrawing, view: { zoomExtent(entities: DbEntity[]): void }, name: string): void {
  const found = drawing.activeEntities.filter((entity) => entity.display && hasFont(entity, name))
  if (!found.length) return
  drawing.selectSet.addEntities(found)
  view.zoomExtent(found)
}
