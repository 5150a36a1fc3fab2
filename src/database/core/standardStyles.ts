/*
 * Supplies the styles a drawing falls back on for dimensions, leaders, tables and texts.
 * `initDrawingWithStandards` adds standard dimension and leader styles to the drawing's lists,
 * while the collection getters make a temporary style when a list is empty and report it in
 * `isCreate`. Of those getters, only the one for dimensions puts its style into the drawing's
 * list.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from './drawing.ts'
import type { DbObject } from './object.ts'
import type { ObjectAttrs } from './record.ts'

/** The styles that a drawing without any of its own receives. */

export function getStandardStyleAttrs(drawing: DbDrawing, list: DbObject[], typeName?: string): ObjectAttrs {
  // A flag is set only when no style in the list has it. An empty list gives STANDARD with both
  // flags true; a list with just a STANDARD that is standard but not current gives STANDARD_2 with
  // `standard` false and `current` true.
  const attrs = {
    name: list.some((style) => style.attrs.name === 'STANDARD') ? 'STANDARD_2' : 'STANDARD',
    standard: !list.some((style) => style.attrs.standard),
    current: !list.some((style) => style.attrs.current),
  }
  if (typeName !== ObjectNameEnum.TableStyle) return attrs
  return { ...drawing.options.standardTableStyleAttrs?.(), ...attrs }
}

export function initDrawingWithStandards(drawing: DbDrawing): void {
  const made: DbObject[] = []
  for (const [table, typeName] of [
    [drawing.dimensionStyles, ObjectNameEnum.DimensionStyle],
    [drawing.mLeaderStyles, ObjectNameEnum.MLeaderStyle],
  ] as const) {
    const attrs = getStandardStyleAttrs(drawing, table)
    // A table that already has a standard style is left alone, so a second run adds nothing to it.
    if (!attrs.standard || !drawing.classes.isRegisteredClass(typeName)) continue
    const style = drawing.createObject(typeName, { ...attrs, parent_id: drawing.id })
    table.push(style)
    made.push(style)
  }
  if (made.length) drawing.options.createStandardStyles?.(made)
}

type Collection<K extends string> = { [key in K]: DbObject[] } & { isCreate: boolean }

/** The first call in a drawing without dimension styles gives it one, which later calls find. */
export function getDimensionCollection(drawing: DbDrawing): Collection<'dimensionCollection'> {
  const list = drawing.dimensionStyles
  // Must be read before the push, after which the list is no longer empty.
  const isCreate = !list.length
  if (isCreate)
    list.push(
      drawing.createTempEntity<DbObject>(ObjectNameEnum.DimensionStyle, {
        name: 'Standard',
        standard: true,
        current: true,
      }),
    )
  return { dimensionCollection: list, isCreate }
}

/**
 * The made style goes into a new array, not the given one, so while the given list stays empty
 * each call makes another.
 */
function orMade(list: DbObject[], make: () => DbObject): { list: DbObject[]; isCreate: boolean } {
  return list.length ? { list, isCreate: false } : { list: [make()], isCreate: true }
}

const standard = { name: 'STANDARD', standard: true, current: true }

export function getMLeaderCollection(drawing: DbDrawing): Collection<'mleaderCollection'> {
  const { list, isCreate } = orMade(drawing.mLeaderStyles, () =>
    drawing.createTempEntity<DbObject>(ObjectNameEnum.MLeaderStyle, { ...standard }),
  )
  return { mleaderCollection: list, isCreate }
}

export function getTableCollection(drawing: DbDrawing): Collection<'tableCollection'> {
  const { list, isCreate } = orMade(drawing.tableStyles, () =>
    drawing.createTempEntity<DbObject>(ObjectNameEnum.TableStyle, {
      ...drawing.options.standardTableStyleAttrs?.(),
      ...standard,
    }),
  )
  return { tableCollection: list, isCreate }
}

export function getTextCollection(drawing: DbDrawing): Collection<'textCollection'> {
  // The option is spread last here, unlike for tables, so a name or flag in it replaces the
  // standard one.
  const { list, isCreate } = orMade(drawing.textStyles, () =>
    drawing.createTempEntity<DbObject>(ObjectNameEnum.TextStyle, {
      ...standard,
      ...drawing.options.defaultTextStyleAttrs?.(),
    }),
  )
  return { textCollection: list, isCreate }
}

export function getStandardMLeader(drawing: DbDrawing): DbObject | null {
  const foreign = drawing.externalReferenceManager?.externalReferenceDrawing
  return drawing.mLeaderStyles.find((s) => s.attrs.standard && !foreign?.has(s.attrs.parent_id ?? '')) ?? null
}

type DimensionStyle<Info> = DbObject & { getDimensionStyleInfoByType(typeName?: string): Info }

/** The look that a style gives a type of dimension. An identifier that names no style gives the standard one. */
export function getDimensionInfoById<Info extends DbObject>(
  drawing: DbDrawing,
  styleId: string | undefined,
  typeName?: string,
): Info {
  const styles = getDimensionCollection(drawing).dimensionCollection
  // A temporary style wins over a listed one with the same identifier. The first style is the last
  // resort, and the getter above makes sure there is one.
  const style =
    (styleId && (drawing.tempDimensionStyleMap.get(styleId) ?? styles.find((s) => s.selId === styleId))) ||
    (styles.find((s) => s.attrs.standard) ?? styles[0])
  return (style as DimensionStyle<Info>).getDimensionStyleInfoByType(typeName)
}
