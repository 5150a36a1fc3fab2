import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { withContents } from '#database/entities/table/grid.ts'
import { isContentText } from '#database/entities/table/records.ts'
import { type DbTable, isDbTable } from '#database/entities/table/table.ts'
import type { TextSearchResult } from '#database/entities/text/baseText.ts'
import { getDelta } from '#database/entities/text/delta.ts'
import { replacedRuns } from '../../draw/multiText/runs.ts'

/** The content with every occurrence replaced; nothing where there is none. */
export function replacedDelta(delta: string | undefined, find: string, replacement: string): string | undefined {
  const runs = replacedRuns(getDelta(delta), find, replacement)
  return runs && JSON.stringify(runs)
}

function inCell(table: DbTable, cellIndex: number, find: string, replacement: string): ObjectAttrs | undefined {
  const cell = table.tableCells[cellIndex]?.attrs
  let isFound = false
  const contents = cell?.contents.map((content) => {
    const changed = isContentText(content) ? replacedDelta(content.content, find, replacement) : undefined
    isFound ||= changed !== undefined
    return changed === undefined ? content : { ...content, content: changed }
  })
  return isFound && contents ? { ...table.attrs, cells: withContents(table.attrs.cells, cell, contents) } : undefined
}

/** The record of the object with the text replaced; nothing when it can't be, or holds no such text. */
export function replacedAttrs(
  entity: DbEntity,
  { objectProps }: Pick<TextSearchResult, 'objectProps'>,
  find: string,
  replacement: string,
): ObjectAttrs | undefined {
  if (isDbTable(entity)) return inCell(entity, Number(objectProps?.cellIndex), find, replacement)
  if (!isDbMultiText(entity)) return undefined
  const delta = replacedDelta(entity.attrs.delta, find, replacement)
  return delta === undefined ? undefined : { ...entity.attrs, delta }
}
