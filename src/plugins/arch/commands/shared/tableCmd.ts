import type { tableOfTexts } from '#commands/edit/clipboard/tableText.ts'
import { isOnSheet } from '#commands/draw/paperRatio.ts'
import { AskJig } from '#commands/framework/stages/askJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchCmd } from './archCmd.ts'

type Table = ReturnType<typeof tableOfTexts>

/** Asks what a table is to list, and for its place. */
export abstract class TableJig<T extends { position: Point }> extends AskJig<T> {
  private table?: Table
  /** A sheet lists what is in the model. Nobody can click that there, but Enter takes all. */
  protected readonly takesAll = {
    canSelectAllByEnter: true,
    ...(isOnSheet(this.drawing) && { initModels: this.drawing.entities() }),
  }

  protected abstract build(listed: Partial<T>): Table

  /** As it will lie there. */
  tableAt(listed: Partial<T>, position: Point) {
    this.table ??= this.build(listed)
    const rotate = this.view.coordinate.currentRotate
    return this.table && { ...this.table, position, rotate, typeName: ObjectNameEnum.Table }
  }
  protected override onPoint(point: Point): void {
    this.setPreviewEntity('table', this.tableAt(this.answers, point))
  }
}

export abstract class TableCmd<T extends { position: Point }> extends ArchCmd<T> {
  protected override readonly layerFunction = LayerTranslateKeyEnum.PUB_TAB
  declare jig?: TableJig<T>

  override onEnd(listed?: T): Promise<unknown> | undefined {
    const table = listed && this.jig?.tableAt(listed, listed.position)
    return table ? this.place([table]) : undefined
  }
}
