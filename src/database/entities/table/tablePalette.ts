/*
 * Prepares what a property palette offers for tables and their cells. One part turns the block
 * contents of a single cell into select options, which have the shape that the cell's property
 * group takes. Another appends an output scale switch to a given routine group and follows it with
 * the position group.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { pointItems, shapeGroup } from '../base/propertyRows.ts'
import type { DbTableCell } from './cell.ts'
import { isContentBlock } from './records.ts'

export interface BlockOption {
  value: string
  label: string
  labelIntlId: string
}

/** The blocks in the cell, when it is one cell. */
export function blockOptions(drawing: DbDrawing, cells: readonly DbTableCell[]): BlockOption[] {
  // With no cell or several cells the list stays empty, since the options describe one cell's
  // contents.
  const contents = cells.length === 1 ? cells[0].attrs.contents.filter(isContentBlock) : []
  return contents.flatMap(({ extractId }) => {
    const id = extractId as string
    // An identifier is tried as an object first and as a symbol second. When neither is found, the
    // empty array makes flatMap drop the entry.
    const block = drawing.getObject(id) ?? drawing.getSymbol(id)
    return block ? { value: id, label: block.attrs.name ?? '', labelIntlId: '' } : []
  })
}

export const tableGroups = (routine: PropertyGroup): PropertyGroup[] => [
  {
    groupIntlId: 'noun.routine',
    items: [
      ...routine.items,
      {
        name: 'customedProps.enableDrawingRatio',
        intlId: 'noun.enableOutputScale',
        kind: 'select',
        reload: true,
        options: [
          { value: true, labelIntlId: 'noun.yes' },
          { value: false, labelIntlId: 'noun.no' },
        ],
      },
    ],
  },
  shapeGroup(pointItems('position.x', 'position.y', 'noun.property.positionPointCoordinates')),
]

export const cellGroup = (options: BlockOption[]): PropertyGroup => ({
  groupIntlId: 'noun.tableCell',
  items: [{ name: 'propertyBlockExtractId', intlId: 'noun.extract', kind: 'select', options, nonCommit: true }],
})
