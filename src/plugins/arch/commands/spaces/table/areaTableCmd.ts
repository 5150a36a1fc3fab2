import { tableOfTexts } from '#commands/edit/clipboard/tableText.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { mergeCells } from '#database/entities/table/grid.ts'
import type { Point } from '#geometry/base/types.ts'
import { type DbRoom, isDbRoom } from '../../../objects/spaces/room.ts'
import { DbRoomGroup } from '../../../objects/spaces/roomGroup.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { spaceRows } from './spaceRows.ts'

interface Listed {
  spaces: DbEntity[]
  position: Point
}

const roomsIn = (spaces: readonly DbEntity[]): DbRoom[] => [
  ...new Set(
    spaces.flatMap((space) => (space instanceof DbRoomGroup ? space.getRooms() : isDbRoom(space) ? space : [])),
  ),
]

class AreaTableJig extends AskJig<Listed> {
  private table?: ReturnType<typeof tableOfTexts>

  readonly questions: readonly Question<Listed>[] = [
    {
      key: 'spaces',
      kind: 'objects',
      ask: 'arch.spaceTable.select',
      filter: (entity) => isDbRoom(entity) || entity instanceof DbRoomGroup,
      options: { canSelectAllByEnter: true },
      takesSelected: true,
    },
    { key: 'position', kind: 'point', ask: this.text('cmd.specify.A', { A: 'noun.point.insert' }) },
  ]

  /** As it will lie there. */
  tableAt(spaces: readonly DbEntity[], position: Point) {
    this.table ??= this.build(roomsIn(spaces))
    return this.table && { ...this.table, position, rotate: this.view.coordinate.currentRotate }
  }
  private build(rooms: readonly DbRoom[]) {
    const headings = {
      floor: this.text('kind.floor'),
      suite: this.text('kind.suite'),
      number: this.text('arch.room.number'),
      room: this.text('kind.room'),
      area: this.text('arch.room.area'),
    }
    const { rows, merged } = spaceRows(this.drawing, rooms, { headings, total: this.text('arch.spaceTable.total') })
    const table = tableOfTexts(rows, this.drawing)
    return table && { ...table, cells: merged.reduce(mergeCells, table.cells) }
  }
  protected override onPoint(point: Point): void {
    const table = this.tableAt(this.answers.spaces ?? [], point)
    this.setPreviewEntity('table', table && { ...table, typeName: ObjectNameEnum.Table })
  }
}

/** A table of rooms with their areas, by storeys and suites. */
export default class AreaTableCmd extends ArchCmd<Listed> {
  protected readonly label = 'areaTableCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.PUB_TAB
  declare jig?: AreaTableJig

  override initJig(attrs: this['attrs']) {
    return new AreaTableJig(attrs)
  }
  override onEnd(listed?: Listed): Promise<unknown> | undefined {
    const table = listed && this.jig?.tableAt(listed.spaces, listed.position)
    return table ? this.place([{ ...table, typeName: ObjectNameEnum.Table }]) : undefined
  }
}
