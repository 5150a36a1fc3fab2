/*
 * Asks for openings and an insertion point and turns the openings into a table of texts: one
 * heading row, then the rows that scheduleRows has counted. The jig holds the two questions and
 * builds the table from the answers so far. The command only supplies the jig and leaves the rest
 * to TableCmd.
 */
import { tableOfTexts } from '#commands/edit/clipboard/tableText.ts'
import type { Question } from '#commands/framework/stages/askJig.ts'
import type { Point } from '#geometry/base/types.ts'
import { type DbCustomDoorWindow, isDbCustomDoorWindow } from '../../../objects/opening/opening.ts'
import { TableCmd, TableJig } from '../../shared/tableCmd.ts'
import { scheduleRows } from './scheduleRows.ts'

interface Schedule {
  openings: DbCustomDoorWindow[]
  position: Point
}

const headings = ['number', 'width', 'height'].map((name) => `arch.doorWindow.${name}`)

class DoorWindowTableJig extends TableJig<Schedule> {
  readonly questions: readonly Question<Schedule>[] = [
    {
      key: 'openings',
      kind: 'objects',
      ask: 'arch.opening.selectForTable',
      filter: isDbCustomDoorWindow,
      options: this.takesAll,
      takesSelected: true,
    },
    { key: 'position', kind: 'point', ask: this.text('cmd.specify.A', { A: 'noun.point.insert' }) },
  ]

  /**
   * Answers may still be missing, and without openings the table is its heading row alone. The
   * count heading has to stay last, as scheduleRows ends each row with the count.
   */
  protected build({ openings = [] }: Partial<Schedule>) {
    const heading = [...headings, 'arch.opening.count'].map((id) => this.text(id))
    return tableOfTexts([heading, ...scheduleRows(openings)], this.drawing)
  }
}

/** The drawing's doors, windows and holes as a table by their numbers. */
export default class DoorWindowTableCmd extends TableCmd<Schedule> {
  protected readonly label = 'doorWindowTableCmd'

  override initJig(attrs: this['attrs']) {
    return new DoorWindowTableJig(attrs)
  }
}
