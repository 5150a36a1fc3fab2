import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { withContents } from '#database/entities/table/grid.ts'
import { isContentText } from '#database/entities/table/records.ts'
import { type DbTable, isDbTable } from '#database/entities/table/table.ts'
import type { TextSearchResult } from '#database/entities/text/baseText.ts'
import { getDelta } from '#database/entities/text/delta.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import { replacedRuns } from '../../draw/multiText/runs.ts'
import { type ChangedRecord, isWritingAt, type TextTarget, textTargetOf } from '../../draw/multiText/textTarget.ts'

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

/** A single line, or a text that a leader or a mark holds, where it can be written anew by hand as well. What is measured stays true. */
function heldText(entity: DbEntity, { textBBox }: TextSearchResult): TextTarget | undefined {
  if (entity.isDimension || isDbMultiText(entity) || isDbTable(entity)) return undefined
  const at = centerPos(textBBox)
  return isWritingAt(entity, at) ? textTargetOf(entity, at) : undefined
}

export const canBeReplaced = (entity: DbEntity, hit: TextSearchResult): boolean =>
  hit.canEdit || heldText(entity, hit) !== undefined

/** What changes when the text is replaced, each with its record; nothing when it can't be, or isn't there any more. */
export function replacedRecords(
  entity: DbEntity,
  hit: TextSearchResult,
  find: string,
  replacement: string,
): ChangedRecord[] {
  if (isDbTable(entity)) {
    const attrs = inCell(entity, Number(hit.objectProps?.cellIndex), find, replacement)
    return attrs ? [[entity, attrs]] : []
  }
  const held = heldText(entity, hit)
  const attrs = held?.attrs ?? (isDbMultiText(entity) ? entity.attrs : undefined)
  const delta = replacedDelta(attrs?.delta, find, replacement)
  if (delta === undefined) return []
  return held ? held.changed({ ...attrs, delta }) : [[entity, { ...entity.attrs, delta }]]
}
