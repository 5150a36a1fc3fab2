/*
 * Runs the jig and carries out its one result on the view's coordinate service. The world, a
 * restored system and a defined one go straight to `switchTo`, which commits by itself. Saving and
 * deleting touch a table as well, so they share one transaction, which is committed here.
 */
import { tell } from '#common/program/notify.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { DbUCS } from '#database/core/tables/ucs.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { COMMIT_NAME, type Coordinate } from './coordinate.ts'
import { UcsJig, type UcsResult } from './ucsJig.ts'

/** Sets the axes in which the user works. */
export default class UcsCmd extends BaseCmd<UcsResult> {
  private get coordinate(): Coordinate {
    return this.view.coordinate as Coordinate
  }

  override initJig(attrs: this['attrs']): UcsJig | undefined {
    const { drawing, coordinate } = this
    // Paper has no axes of its own.
    if (drawing.activeLayout && !drawing.isActiveViewPort) {
      tell('tips.ucs.onlyModel', {}, 'warning')
      return undefined
    }
    const source = { current: coordinate.currentUCS, saved: drawing.UCSs as DbUCS[] }
    return new UcsJig({ ...attrs, source })
  }

  override onEnd(result?: UcsResult): void {
    const { coordinate, drawing } = this
    // Without a result the system in use stays as it is.
    if (!result) return
    if (result.do === 'world') coordinate.switchTo(undefined)
    else if (result.do === 'restore') coordinate.switchTo(result.ucs)
    else if (result.do === 'define')
      coordinate.switchTo(new DbUCS({ ...coordinate.emptyUnnamedUCS, ...result.axes }, drawing))
    else this.changeSaved(result)
  }

  private changeSaved(result: Extract<UcsResult, { do: 'save' | 'delete' }>): void {
    const { coordinate, drawing, view } = this
    const transaction = new BatchRequestTransaction(drawing, view)
    if (result.do === 'save') {
      // With no system in use the axes of the world are saved: origin (0, 0), x direction (1, 0).
      const { origin, xDir, yDir } = coordinate.currentUCS?.attrs ?? coordinate.emptyUnnamedUCS
      const saved = transaction.newUCS({ name: result.name, origin, xDir, yDir, isCurrent: false })
      // Given the transaction, `switchTo` only queues its changes, so creating and switching are
      // undone together.
      if (saved) coordinate.switchTo(saved as DbUCS, transaction)
    } else {
      // Must come before the destruction, or the view would go on working in a system that is
      // gone.
      if (coordinate.currentUCS === result.ucs) coordinate.switchTo(undefined, transaction)
      transaction.destroyEntity(result.ucs)
    }
    void transaction.commit(COMMIT_NAME)
  }
}
