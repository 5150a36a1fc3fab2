import { getTypeCode } from '#common/ids.ts'
import { takeOut } from '#common/lists.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import { DbEntity } from '../objects/entity.ts'
import type { DbObject } from '../objects/object.ts'

type Table =
  | 'layers'
  | 'layerGroups'
  | 'extracts'
  | 'groups'
  | 'layouts'
  | 'viewports'
  | 'textStyles'
  | 'dimensionStyles'
  | 'mLeaderStyles'
  | 'tableStyles'
  | 'plotSettings'
  | 'UCSs'
  | 'UDOs'
  | 'dimAssocs'

const tables: Readonly<Record<number, Table>> = {
  [TypeEnum.layer]: 'layers',
  [TypeEnum.layerGroup]: 'layerGroups',
  [TypeEnum.extract]: 'extracts',
  [TypeEnum.group]: 'groups',
  [TypeEnum.layout]: 'layouts',
  [TypeEnum.textStyle]: 'textStyles',
  [TypeEnum.dimensionStyle]: 'dimensionStyles',
  [TypeEnum.mLeaderStyle]: 'mLeaderStyles',
  [TypeEnum.tableStyle]: 'tableStyles',
  [TypeEnum.plotSetting]: 'plotSettings',
  [TypeEnum.ucs]: 'UCSs',
  [TypeEnum.udo]: 'UDOs',
  [TypeEnum.dimAssoc]: 'dimAssocs',
}

/** The table of the drawing in which an object stands; graphics have none. */
export function tableOf(drawing: DbDrawing, object: DbObject): DbObject[] | undefined {
  const { typeName, attrs } = object
  if (typeName === ObjectNameEnum.Viewport)
    return !attrs.parent_id || attrs.parent_id === drawing.id ? drawing.viewports : undefined
  const code = getTypeCode(attrs.id)
  const key = tables[Number.isNaN(code) ? (TypeEnum[typeName] ?? 0) : code]
  // Settings objects have type names of their own.
  return key
    ? (drawing[key] as DbObject[])
    : 'sub_type' in attrs && !(object instanceof DbEntity)
      ? drawing.UDOs
      : undefined
}

/** Tables of thousands, which only these functions fill: looking for an object there would take longer than making it. */
const isLong = (drawing: DbDrawing, table: readonly DbObject[]): boolean =>
  table === drawing.extracts || table === drawing.dimAssocs

/** Some classes enter themselves when they are created; this makes sure of it for all. */
export function enterTable(drawing: DbDrawing, object: DbObject): void {
  const table = tableOf(drawing, object)
  if (!table || (isLong(drawing, table) ? object.isInTable : table.includes(object))) return
  object.isInTable = true
  // A sheet that comes back stands where it stood, as whoever opens the drawing then sees it.
  const next = table === drawing.layouts ? table.findIndex((one) => one.orderIndex > object.orderIndex) : -1
  table.splice(next < 0 ? table.length : next, 0, object)
}

export function leaveTable(drawing: DbDrawing, object: DbObject): void {
  leaveTables(drawing, [object])
}

/** Thousands of objects with blocks of their own may go at once. */
export function leaveTables(drawing: DbDrawing, objects: readonly DbObject[]): void {
  const leaving = new Map<DbObject[], Set<DbObject>>()
  for (const object of objects) {
    const table = tableOf(drawing, object)
    if (!table) continue
    object.isInTable = false
    const gone = leaving.get(table)
    if (gone) gone.add(object)
    else leaving.set(table, new Set([object]))
  }
  for (const [table, gone] of leaving) takeOut(table, gone)
}
