/*
 * Places a table that lists rooms with their areas. The jig asks for rooms or groups of rooms and
 * then for an insertion point. The answers are flattened to single rooms, turned into rows of text
 * by spaceRows and from there into a table, whose cells are merged last.
 */
import { tableOfTexts } from '#commands/edit/clipboard/tableText.ts'
import type { Question } from '#commands/framework/stages/askJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { mergeCells } from '#database/entities/table/grid.ts'
import type { Point } from '#geometry/base/types.ts'
import { type DbRoom, isDbRoom } from '../../../objects/spaces/room.ts'
import { DbRoomGroup } from '../../../objects/spaces/roomGroup.ts'
import { TableCmd, TableJig } from '../../shared/tableCmd.ts'
import { spaceRows } from './spaceRows.ts'

interface Listed {
  spaces: DbEntity[]
  position: Point
}

/**
 * A group stands for its rooms. The set drops a room that was picked both by itself and through
 * its group, so it gets one row.
 */
const roomsIn = (spaces: readonly DbEntity[]): DbRoom[] => [
  ...new Set(
    spaces.flatMap((space) => (space instanceof DbRoomGroup ? space.getRooms() : isDbRoom(space) ? space : [])),
  ),
]

class AreaTableJig extends TableJig<Listed> {
  readonly questions: readonly Question<Listed>[] = [
    {
      key: 'spaces',
      kind: 'objects',
      ask: 'arch.spaceTable.select',
      filter: (entity) => isDbRoom(entity) || entity instanceof DbRoomGroup,
      options: this.takesAll,
      takesSelected: true,
    },
    { key: 'position', kind: 'point', ask: this.text('cmd.specify.A', { A: 'noun.point.insert' }) },
  ]

  /**
   * The answers can be partial, so without chosen spaces the list is empty.
   */
  protected build({ spaces = [] }: Partial<Listed>) {
    const headings = {
      floor: this.text('kind.floor'),
      suite: this.text('kind.suite'),
      number: this.text('word.number'),
      room: this.text('kind.room'),
      area: this.text('arch.room.area'),
    }
    const { rows, merged } = spaceRows(this.drawing, roomsIn(spaces), {
      headings,
      total: this.text('arch.spaceTable.total'),
    })
    const table = tableOfTexts(rows, this.drawing)
    // The ranges count rows and columns of the same rows the table was made from. They are applied
    // one after another, each to the cells the last merge returned.
    return table && { ...table, cells: merged.reduce(mergeCells, table.cells) }
  }
}

/** A table of rooms with their areas, by storeys and suites. */
export default class AreaTableCmd extends TableCmd<Listed> {
  protected readonly label = 'areaTableCmd'

  override initJig(attrs: this['attrs']) {
    return new AreaTableJig(attrs)
  }
}
