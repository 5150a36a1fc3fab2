/*
 * Turns a selection into a table of quantities, with a dialog between choosing the objects and
 * placing the result. The jig keeps the place question hidden until the dialog has delivered its
 * rows, then shows the table at the pointer. On the end the command makes blocks for rows that
 * have just a sample object, builds the table again with these pictures and commits both in one
 * transaction.
 */
import { findBlock } from '#commands/block/blockNames.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { Question } from '#commands/framework/stages/askJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import type { Point } from '#geometry/base/types.ts'
import { ElecLayers } from '../../names.ts'
import { type Counted, CountJig, placeOfTable } from './countJig.ts'
import { isCounted, type StatisticRow } from './statisticRows.ts'
import { tableWithSymbols } from './symbolTable.ts'

const DIALOG = 'PLANE_STATISTIC'
/**
 * Column of the pictures, counted from 0: the one headed `symbol`.
 */
const PICTURES = 1
const headings = ['no', 'symbol', 'name', 'specification', 'unit', 'num', 'remark']

interface Answers extends Counted {
  /** As the dialog has them in the end. */
  rows: StatisticRow[]
}

class PlaneStatisticJig extends CountJig<Answers> {
  readonly questions: readonly Question<Answers>[] = [
    this.objects(isCounted),
    { ...placeOfTable, when: ({ rows }: Partial<Answers>) => rows !== undefined },
  ]

  /** Before the table is placed the dialog says what stands in it. */
  protected override complete(): boolean {
    // An empty list is an answer too; just undefined brings up the dialog.
    const isReady = this.answers.rows !== undefined
    if (!isReady) this.showDialog()
    return isReady
  }
  private showDialog(): void {
    this.signs++
    this.editor.dialogs?.showDialog(DIALOG, { drawing: this.drawing }, (event, rows?: StatisticRow[]) => {
      // The dialog may answer after the jig has ended; such an answer is dropped.
      if (!this.isRunning) return
      if (event === 'confirm') {
        // The rows must be set before asking again, because the place question looks at them. They
        // also keep a following `closed` from cancelling the command.
        this.answers.rows = rows
        this.askAgain()
      } else if (event === 'closed' && !this.answers.rows) this.cancel()
    })
  }
  override cleanup(): void {
    // Without rows the dialog may still be open, as when the command is cancelled under it.
    if (!this.answers.rows) this.editor.dialogs?.closeDialog(DIALOG)
    super.cleanup()
  }

  private table?: ReturnType<typeof tableWithSymbols>
  protected override onPoint(position: Point): void {
    // Built at the first point and kept, so later moves change just position and rotation. Rows
    // with a sample have no block yet at this stage.
    this.table ??= tableOf(this.answers.rows ?? [], this.drawing, (id) => this.text(id))
    const rotate = this.view.coordinate.currentRotate
    this.setPreviewEntity('table', this.table && { ...this.table, position, rotate, typeName: ObjectNameEnum.Table })
  }
}

function tableOf(rows: readonly StatisticRow[], drawing: DbDrawing, text: (id: string) => string) {
  // The empty second text is the cell of the picture. Order and number of the texts must match
  // `headings`.
  const texts = rows.map(({ no, name, specification, unit, num, remark }) => [
    ...[String(no), '', name, specification, unit, String(num), remark],
  ])
  const heading = headings.map((id) => text(`archElectrical.statistic.${id}`))
  return tableWithSymbols([heading, ...texts], [undefined, ...rows.map(({ preview }) => preview)], PICTURES, drawing)
}

/** A block that looks like the object, without its labels. */
function blockOf(sample: DbEntity, name: string, transaction: BatchRequestTransaction): string {
  const { drawing } = transaction
  // The name alone decides: a second count of cabinets of the same name and size takes the block
  // that is there, even if the sample looks different now.
  const known = findBlock(drawing, name)
  if (known) return known.selId
  const { customedProps, layerId } = sample.attrs
  // At the origin, unscaled and unturned, so the block doesn't inherit where or how the sample
  // stands in the plan.
  const place = { position: { x: 0, y: 0 }, sx: 1, sy: 1, sz: 1, rotate: 0 }
  const shown = drawing.createTempEntity<DbCustomBlockEntity>(sample.typeName, { customedProps, layerId, ...place })
  const options = { blockName: name, basePoint: place.position, entities: shown.explodeModel() }
  const { extract } = createDbExtractInTransaction(transaction, { ...options, actionAfterCreation: 'add' }, drawing)
  drawing.addExtract(extract)
  return extract.selId
}

/** Counts what is selected, for several floors and with allowances, and puts a table of it into the drawing. */
export default class PlaneStatisticCmd extends BaseCmd<Answers> {
  override initJig(attrs: this['attrs']) {
    return new PlaneStatisticJig(attrs)
  }
  override onEnd(answers?: Answers): Promise<unknown> | undefined {
    const { drawing } = this
    // Covers a cancelled command as well as a dialog that confirmed no rows.
    if (!answers?.rows?.length) return undefined
    const rotate = this.view.coordinate.currentRotate
    return commitChanges(this, 'PlaneStatisticCmd', [], (transaction) => {
      // Blocks come first, since tableOf takes the pictures from `preview`. A row whose sample
      // isn't found stays as it is.
      const rows = answers.rows.map((row) => {
        const sample = drawing.getObject(row.sample) as DbEntity | undefined
        return sample ? { ...row, preview: blockOf(sample, `${row.name} ${row.specification}`, transaction) } : row
      })
      const table = tableOf(rows, drawing, (id) => this.editor.intl.formatMessage({ id }))
      if (!table) return
      const layerId = upsertLayerByAttrs(transaction, ElecLayers.TEXT)
      const place = { position: answers.position, rotate, layerId }
      transaction.newEntity(ObjectNameEnum.Table, { ...newEntityAttrs(drawing), ...table, ...place })
    })
  }
}
