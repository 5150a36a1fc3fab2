/*
 * Adds symbols to a drawing's data store and keeps its list of extracts up to date.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from './drawing.ts'
import type { DbObject } from './object.ts'
import type { ObjectAttrs } from './record.ts'

/** The block definitions and library symbols of a drawing. */

export function addSymbol(drawing: DbDrawing, id: string, record: ObjectAttrs): DbObject | undefined {
  if (!drawing.classes.isRegisteredClass(ObjectNameEnum.Symbol)) return undefined
  // The id passed in wins over the record's own; a differing record is copied, not changed.
  const symbol = drawing.createTempEntity<DbObject>(
    ObjectNameEnum.Symbol,
    record.id === id ? record : { ...record, id },
  )
  drawing.dataStore.addSymbol(id, symbol)
  return symbol
}

export function addExtract(drawing: DbDrawing, definition: DbObject): void {
  // Compared by identity, so a second object with equal attributes is added too.
  if (!drawing.extracts.includes(definition)) drawing.extracts.push(definition)
  drawing.commitObject(definition)
}

export function removeExtract(drawing: DbDrawing, definition: DbObject): void {
  drawing.extracts = drawing.extracts.filter((known) => known !== definition)
}
