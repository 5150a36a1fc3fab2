/*
 * Counts the fire protection devices in a selection and places a table of them, without a dialog
 * in between. The jig asks for objects and a point, and its tableAt builds the record both for the
 * preview and for the final entity, so the two have the same content. The command then commits
 * that record on the text layer.
 */
import { paperRatio } from '#commands/draw/paperRatio.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { Question } from '#commands/framework/stages/askJig.ts'
import { $intl } from '#common/program/messages.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import type { Point } from '#geometry/base/types.ts'
import { ElecLayers } from '../../names.ts'
import { type Counted, CountJig, placeOfTable } from './countJig.ts'
import { type FireItem, fireItems, isFireDevice } from './statisticRows.ts'
import { tableWithSymbols } from './symbolTable.ts'

const headings = ['symbol', 'name', 'num']

/** The record of a table with symbol, name and number of each item. */
export function buildPreviewTableByData(
  data: readonly FireItem[],
  drawing: DbDrawing,
  position: Point,
  drawingRatio: number,
  rotate = 0,
) {
  const heading = headings.map((id) => $intl.formatMessage({ id: `archElectrical.fireStatistic.${id}` }))
  const rows = data.map(({ name, num }) => ['', name, String(num)])
  // The leading undefined belongs to the heading and keeps the symbols in step with the rows.
  // Column 0 takes the pictures, which is why each row starts with an empty text.
  const table = tableWithSymbols([heading, ...rows], [undefined, ...data.map(({ symbol }) => symbol)], 0, drawing)
  return table && { ...table, position, rotate, customedProps: { enableDrawingRatio: true, drawingRatio } }
}

class FireStatisticJig extends CountJig<Counted> {
  readonly questions: readonly Question<Counted>[] = [this.objects(isFireDevice), placeOfTable]

  tableAt({ objects = [] }: Partial<Counted>, position: Point) {
    const rotate = this.view.coordinate.currentRotate
    // The filter also narrows the entities to DbDevice, which fireItems needs.
    const items = fireItems(objects.filter(isFireDevice))
    return buildPreviewTableByData(items, this.drawing, position, paperRatio(this.drawing), rotate)
  }
  protected override onPoint(position: Point): void {
    const table = this.tableAt(this.answers, position)
    // The preview needs typeName within its record; newEntity gets the type as an argument of its
    // own.
    this.setPreviewEntity('table', table && { ...table, typeName: ObjectNameEnum.Table })
  }
}

/** Counts detectors and what else protects from fire, and puts a table of it into the drawing. */
export default class FireStatisticCmd extends BaseCmd<Counted> {
  declare jig?: FireStatisticJig

  override initJig(attrs: this['attrs']) {
    return new FireStatisticJig(attrs)
  }
  override onEnd(counted?: Counted): Promise<unknown> | undefined {
    // Built again from the final answers, so the table stands at the confirmed point and not at
    // the last previewed one.
    const table = counted && this.jig?.tableAt(counted, counted.position)
    // Ends without a commit when there are no answers or no table came out of them.
    if (!table) return undefined
    return commitChanges(this, 'fireStatisticCmd', [], (transaction) => {
      const layerId = upsertLayerByAttrs(transaction, ElecLayers.TEXT)
      transaction.newEntity(ObjectNameEnum.Table, { ...newEntityAttrs(this.drawing), ...table, layerId })
    })
  }
}
