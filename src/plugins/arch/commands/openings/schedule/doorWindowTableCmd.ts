import { tableOfTexts } from '#commands/edit/clipboard/tableText.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { type DbCustomDoorWindow, isDbCustomDoorWindow } from '../../../objects/opening/opening.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { scheduleRows } from './scheduleRows.ts'

interface Schedule {
  openings: DbCustomDoorWindow[]
  position: Point
}

const headings = ['number', 'width', 'height'].map((name) => `arch.doorWindow.${name}`)

class DoorWindowTableJig extends AskJig<Schedule> {
  private table?: ReturnType<typeof tableOfTexts>

  readonly questions: readonly Question<Schedule>[] = [
    {
      key: 'openings',
      kind: 'objects',
      ask: 'arch.opening.selectForTable',
      filter: isDbCustomDoorWindow,
      options: { canSelectAllByEnter: true },
      takesSelected: true,
    },
    { key: 'position', kind: 'point', ask: this.text('cmd.specify.A', { A: 'noun.point.insert' }) },
  ]

  /** As it will lie there. */
  tableAt(openings: readonly DbCustomDoorWindow[], position: Point) {
    const heading = [...headings, 'arch.opening.count'].map((id) => this.text(id))
    this.table ??= tableOfTexts([heading, ...scheduleRows(openings)], this.drawing)
    return this.table && { ...this.table, position, rotate: this.view.coordinate.currentRotate }
  }
  protected override onPoint(point: Point): void {
    const table = this.tableAt(this.answers.openings ?? [], point)
    this.setPreviewEntity('table', table && { ...table, typeName: ObjectNameEnum.Table })
  }
}

/** The drawing's doors, windows and holes as a table by their numbers. */
export default class DoorWindowTableCmd extends ArchCmd<Schedule> {
  protected readonly label = 'doorWindowTableCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.PUB_TAB
  declare jig?: DoorWindowTableJig

  override initJig(attrs: this['attrs']) {
    return new DoorWindowTableJig(attrs)
  }
  override onEnd(schedule?: Schedule): Promise<unknown> | undefined {
    const table = schedule && this.jig?.tableAt(schedule.openings, schedule.position)
    return table ? this.place([{ ...table, typeName: ObjectNameEnum.Table }]) : undefined
  }
}
