import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbEntity } from '../objects/entity.ts'
import type { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import { enterTable, leaveTable } from './tables.ts'

/** The block definitions and library symbols of a drawing. */

export function addSymbol(drawing: DbDrawing, id: string, record: ObjectAttrs): DbObject | undefined {
  if (!drawing.classes.isRegisteredClass(ObjectNameEnum.Symbol)) return undefined
  // Its entities look it up by name, as they do any other owner.
  const symbol = drawing.createObject(ObjectNameEnum.Symbol, record.id === id ? record : { ...record, id })
  drawing.dataStore.addSymbol(id, symbol)
  return symbol
}

export function addExtract(drawing: DbDrawing, definition: DbObject): void {
  enterTable(drawing, definition)
  drawing.commitObject(definition)
}

export function removeExtract(drawing: DbDrawing, definition: DbObject): void {
  leaveTable(drawing, definition)
}

/** The references in model space that show a definition, a symbol or another drawing themselves. */
export const getUseSelfBlocks = (drawing: DbDrawing, id: string): DbEntity[] =>
  drawing.entities().filter(({ attrs }) => attrs.extractId === id || attrs.symbolId === id)
