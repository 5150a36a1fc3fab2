import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import { enterTable } from './tables.ts'

/** The styles that a drawing without any of its own receives. */

export function getStandardStyleAttrs(drawing: DbDrawing, list: DbObject[], typeName?: string): ObjectAttrs {
  const attrs = {
    name: list.some((style) => style.attrs.name === 'STANDARD') ? 'STANDARD_2' : 'STANDARD',
    standard: !list.some((style) => style.attrs.standard),
    current: !list.some((style) => style.attrs.current),
  }
  if (typeName !== ObjectNameEnum.TableStyle) return attrs
  return { ...drawing.options.standardTableStyleAttrs?.(), ...attrs }
}

/** For a transaction the object joins its table when the batch is applied, so `addToTable` stays false. */
export function createTableObject(
  drawing: DbDrawing,
  typeName: string,
  attrs: ObjectAttrs,
  addToTable: boolean,
): DbObject {
  const object = drawing.createObject(typeName, { parent_id: drawing.id, ...attrs })
  if (addToTable) enterTable(drawing, object)
  return object
}

export function initDrawingWithStandards(drawing: DbDrawing): void {
  const made: DbObject[] = []
  // The one that stood in while the drawing was built gives way to one that is stored.
  drawing.dimensionStyles = drawing.dimensionStyles.filter(({ status }) => status !== 'temp')
  for (const [table, typeName] of [
    [drawing.dimensionStyles, ObjectNameEnum.DimensionStyle],
    [drawing.mLeaderStyles, ObjectNameEnum.MLeaderStyle],
  ] as const) {
    const attrs = getStandardStyleAttrs(drawing, table)
    if (!attrs.standard || !drawing.classes.isRegisteredClass(typeName)) continue
    made.push(createTableObject(drawing, typeName, attrs, true))
  }
  if (made.length) drawing.options.createStandardStyles?.(made)
}

type Collection<K extends string> = { [key in K]: DbObject[] } & { isCreate: boolean }

/** The first call in a drawing without dimension styles gives it one, which later calls find. */
export function getDimensionCollection(drawing: DbDrawing): Collection<'dimensionCollection'> {
  const list = drawing.dimensionStyles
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

const standardOf = (styles: DbObject[]): DbObject => styles.find((s) => s.attrs.standard) ?? styles[0]

export const getStandardDimension = (drawing: DbDrawing): DbObject =>
  standardOf(getDimensionCollection(drawing).dimensionCollection)
export const getStandardTable = (drawing: DbDrawing): DbObject =>
  standardOf(getTableCollection(drawing).tableCollection)

type DimensionStyle<Info> = DbObject & { getDimensionStyleInfoByType(typeName?: string): Info }

/** The look that a style gives a type of dimension. An identifier that names no style gives the standard one. */
export function getDimensionInfoById<Info extends DbObject>(
  drawing: DbDrawing,
  styleId: string | undefined,
  typeName?: string,
): Info {
  // One that comes in the same step as what uses it is in no list yet.
  const named = styleId ? drawing.getObject(styleId) : undefined
  const style =
    (styleId && drawing.tempDimensionStyleMap.get(styleId)) ||
    (named?.typeName === ObjectNameEnum.DimensionStyle && named) ||
    drawing.dimensionStyles.find((s) => s.selId === styleId) ||
    getStandardDimension(drawing)
  return (style as DimensionStyle<Info>).getDimensionStyleInfoByType(typeName)
}
