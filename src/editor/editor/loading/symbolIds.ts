/*
 * Walks a drawing record and gathers the ids of the library symbols it refers to, each once and in
 * the order found. One set is handed down through block definitions, nested entities, arrays and
 * table cells, and each layout is searched like a drawing of its own and then merged in. Listeners
 * get the set along with each record and may add ids that this walk doesn't know.
 */
import { recordsIn } from '#common/objects.ts'
import { getTypeCode, isFrameId, isSymbolId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { readArrayData } from '#database/entities/array/arrayData.ts'

/** The library symbols that a drawing record uses, which have to be fetched before its objects are built. */

type Announce = (found: { type: 'entity' | 'drawing'; data: ObjectAttrs; idSet: Set<string> }) => void

const arrays = new Set<number>([TypeEnum.rectArray, TypeEnum.pathArray, TypeEnum.polarArray])

function addSymbolId(idSet: Set<string>, id: unknown): void {
  if (isSymbolId(id)) idSet.add(id)
}

/**
 * Items of an array can be arrays themselves, so it calls itself for as long as there is inner
 * data.
 */
function addArrayDataSymbolIds(idSet: Set<string>, record: ObjectAttrs): void {
  for (const { attrs } of readArrayData(record.dataArray)) {
    addSymbolId(idSet, attrs.symbolId)
    if (attrs.dataArray) addArrayDataSymbolIds(idSet, attrs)
  }
}

/**
 * Cells come as rows of cells. Wrapping them first lets flat(2) turn [[cell]] into [cell], and a
 * value that is no list at all becomes a single item instead of failing.
 */
export function addTableCellBlockIds(idSet: Set<string>, attrs: ObjectAttrs): void {
  // Nobody has checked the record yet: a damaged one must not keep the drawing from opening.
  for (const cell of recordsIn([attrs.cells].flat(2)))
    for (const content of recordsIn(cell.contents)) addSymbolId(idSet, content.extractId)
}

export function getSymbolIdsByNestedEntities(idSet: Set<string>, list: unknown, announce: Announce): void {
  for (const record of recordsIn(list)) {
    addSymbolId(idSet, record.symbolId)
    if (record.nestedEntities) getSymbolIdsByNestedEntities(idSet, record.nestedEntities, announce)
    // Records without a type code of their own get it from their id. The symbol of a custom block
    // is added whatever its form, while the other places take only ids that pass isSymbolId.
    const type = record.typeCode ?? getTypeCode(record.id)
    if (arrays.has(type)) addArrayDataSymbolIds(idSet, record)
    else if (type === TypeEnum.table) addTableCellBlockIds(idSet, record)
    else if (type === TypeEnum.customBlockEntity && record.customedProps?.symbolId)
      idSet.add(record.customedProps.symbolId)
    announce({ type: 'entity', data: record, idSet })
  }
}

export function getSymbolIds(data: ObjectAttrs, announce: Announce): string[] {
  const references = recordsIn(data.blockReferences)
  // Title blocks first: they are large and the first thing that the user looks for.
  const idSet = new Set<string>(references.map((r) => r.symbolId).filter(isFrameId))
  // Adding a title block again leaves it in front, since a set keeps the place of the first
  // insertion.
  for (const reference of references) addSymbolId(idSet, reference.symbolId)
  for (const definition of recordsIn(data.extracts)) {
    for (const reference of recordsIn(definition.graphics?.blockReferences)) addSymbolId(idSet, reference.symbolId)
    getSymbolIdsByNestedEntities(idSet, definition.nestedEntities, announce)
  }
  for (const layout of recordsIn(data.layouts)) for (const id of getSymbolIds(layout, announce)) idSet.add(id)
  getSymbolIdsByNestedEntities(idSet, data.nestedEntities, announce)
  // Comes before the set is copied into the result, so that ids added by the listener are returned
  // too.
  announce({ type: 'drawing', data, idSet })
  return [...idSet]
}
