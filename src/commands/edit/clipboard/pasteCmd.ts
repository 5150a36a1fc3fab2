/*
 * Puts clipboard contents into the drawing, in three variants that share one course. The jig reads
 * the clipboard and finds the place, onEnd commits the result as one change, and apply decides in
 * what form it is stored. The subclasses replace just the jig or just the apply step.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import type { BaseJig } from '../../framework/stages/baseJig.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { applyBlockToTransaction, applyCopyDataToTransaction, type ApplyOptions } from './applyCopyData.ts'
import { PasteJig, PasteOriginalJig, type Placed } from './pasteJig.ts'
import { releasePastedData } from './pastedData.ts'

export class PasteCmd extends BaseCmd<Placed> {
  /**
   * Typed as string because a readonly literal would fix the type to 'PasteCmd' and the subclasses
   * could not override it.
   */
  protected readonly commitName: string = 'PasteCmd'

  override initJig(attrs: this['attrs']): BaseJig | undefined {
    return this.isRefusedInBlock() ? undefined : this.createJig(attrs)
  }
  protected createJig(attrs: this['attrs']): BaseJig {
    return new PasteJig(attrs)
  }

  override onEnd(data?: Placed): void {
    if (!data) return
    const { pasted, offset } = data
    const rotate = this.view.coordinate.currentRotate
    void commitChanges(this, this.commitName, [], (transaction) =>
      this.apply(transaction, { ...pasted, offset, rotate }),
    )
    // Has to follow the commit call: objects that have an id or originAttrs by then are kept, and
    // the rest of the tables and blocks are forgotten.
    releasePastedData(pasted, this.drawing)
  }

  protected apply(transaction: BatchRequestTransaction, options: ApplyOptions): void {
    // Only a sheet without an active viewport takes viewports; in all other cases they are passed
    // as a type to ignore.
    const { activeLayout, isActiveViewPort } = this.drawing
    // Viewports exist on sheets only.
    const ignored = activeLayout && !isActiveViewPort ? [] : [ObjectNameEnum.Viewport]
    applyCopyDataToTransaction(transaction, this.drawing, options, ignored)
  }
}

export class PasteOriginalCmd extends PasteCmd {
  protected override readonly commitName = 'PasteOriginalCmd'

  protected override createJig(attrs: this['attrs']): BaseJig {
    return new PasteOriginalJig(attrs)
  }
}

export class PasteByBlockCmd extends PasteCmd {
  protected override readonly commitName = 'PasteByBlockCmd'

  protected override apply(transaction: BatchRequestTransaction, options: ApplyOptions): void {
    applyBlockToTransaction(transaction, this.drawing, options)
  }
}
