import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Cells, TableCellRecord } from '#database/entities/table/records.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import type { DbArchAreaLineGroup } from './areaLineGroup.ts'

const isGroup = (object: DbObject): object is DbArchAreaLineGroup => object.typeName === ArchObjectNameEnum.AreaLine

/** The cells with present values; nothing when they show them already. What leads nowhere any more stays as it is. */
function withValues(cells: Cells, values: ReadonlyMap<string, number>): TableCellRecord[][] | undefined {
  let isNew = false
  const next = cells.map((row) =>
    row.map((cell) => {
      const contents = cell.contents.map((one) => {
        const value = one.source && values.get(one.source.name)
        const content = value === undefined ? one.content : deltaOf(value.toFixed(one.source?.decimals))
        if (content === one.content) return one
        isNew = true
        return { ...one, content }
      })
      return { ...cell, contents }
    }),
  )
  return isNew ? next : undefined
}

/** Before each commit the tables of changed area lines take over their values, in the same step. */
export function followAreaLines(changes: PendingChanges): void {
  const { drawing, updateItems } = changes
  for (const group of [...updateItems.values()]) {
    if (!isGroup(group) || group.isDestroyed()) continue
    for (const id of group.customedProps.tableIds) {
      const table = drawing.getObject(id)
      if (table?.typeName !== ObjectNameEnum.Table || table.isDestroyed()) continue
      const cells = withValues(table.attrs.cells, group.getAllValues())
      if (!cells) continue
      table.replaceAttrs({ ...table.attrs, cells })
      changes.updateEntity(table)
    }
  }
}
