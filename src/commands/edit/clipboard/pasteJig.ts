/*
 * Reads the clipboard while the user may already be pointing, then shows the copies under the
 * pointer until they are placed. Reading runs unawaited from onPrepare, so onUpdate and onCancel
 * can come before there is anything to place; `pasted` tells the two states apart. The result is
 * the pasted data with an offset, and the entities themselves keep their copied coordinates.
 */
import { tell } from '#common/program/notify.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { commandOf } from '../../framework/panels/panelJigs.ts'
import { lowerLeft } from '../../framework/lowerLeft.ts'
import { canCopy } from '../../framework/stepSize.ts'
import { takeOwnBlocks } from './applyCopyData.ts'
import { type PastedData, releasePastedData } from './pastedData.ts'
import { checkExtractNames, readCopyData } from './readCopyData.ts'

export interface Placed {
  pasted: PastedData
  /** From where the entities were copied to where they are put. */
  offset: Point
}

/** Shows what stands on the clipboard under the pointer until it has a place. */
export class PasteJig extends BaseJig<Placed> {
  protected pasted?: PastedData
  /** Clicked or typed while the clipboard was still being read. */
  private earlyPlace?: Point

  override onPrepare(): void {
    this.maxStage = 1
    void this.read()
  }

  private async read(): Promise<void> {
    const { drawing } = this
    const pasted = await readCopyData(this.editor, this.attrs.copyData)
    // When the jig stopped during the reading, onCancel found `pasted` unset and could release
    // nothing, so it is done here.
    if (!this.isRunning) {
      if (pasted) releasePastedData(pasted, drawing)
      return
    }
    if (!pasted?.entities.length) {
      tell('cmd.paste.nothingToPaste', {}, 'info')
      this.cancel()
      return
    }
    if (pasted.isHeldByCorner) pasted.pos = lowerLeft(pasted.entities, this.view.coordinate.currentAngle)
    // Must be set before the cancel below, because onCancel releases what it finds in this field.
    this.pasted = pasted
    if (!canCopy(pasted.entities)) {
      this.cancel()
      return
    }
    // Besides reporting a clash, checkExtractNames enters identical blocks in pasted.equalExtract,
    // so it has to run even if no question follows.
    if (checkExtractNames(pasted, drawing)) pasted.replaceSameNameBlock = await this.askToReplace()
    // A cancel during the question has already released the data through onCancel.
    if (!this.isRunning) return
    takeOwnBlocks(pasted, drawing)
    queueOf(drawing).expectObjects(pasted.entities.length + pasted.tables.length)
    this.onRead(pasted)
  }

  /** One question for all blocks whose names are taken. Without an answer the drawing keeps its own. */
  private askToReplace(): Promise<boolean> {
    const cmd = commandOf(this)
    return new Promise((resolve) => {
      if (cmd?.externalUI?.showModal) cmd.showExternalUI({}, (answer) => resolve(answer === true))
      else resolve(false)
    })
  }

  protected onRead(pasted: PastedData): void {
    const { earlyPlace } = this
    if (earlyPlace) {
      // A place given early ends the jig without a preview. With pos (10, 5) and a click at (30,
      // 25) the offset is (20, 20).
      this.end({ pasted, offset: sub(earlyPlace, pasted.pos) })
      return
    }
    this.modelContainer.setChildren(pasted.entities)
    this.update()
  }

  override onStartStage(): void {
    this.setCursor('rectCross0')
    this.setUserInputControls({ ReserveMessageOnly: true, PressEnterToCancelJig: true })
    this.setMessage(this.text('cmd.image.setPoint'))
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    const { pasted } = this
    // Until the data is there, a click or typed value is only remembered, and onRead makes use of
    // it later.
    if (!pasted && (this.nextPos || this.values.typed)) this.earlyPlace = point
    if (!point || !pasted) return
    const offset = sub(point, pasted.pos)
    // The offset is taken from the copied position each time, so moves of the pointer don't add
    // up.
    this.modelContainer.setPosition(offset)
    this.data = { pasted, offset }
  }

  override canMoveToNextStage(): boolean {
    // Without data there is no offset to hand on, so a click during the reading doesn't finish the
    // stage.
    return this.data !== undefined
  }

  override onCancel(): void {
    if (this.pasted) releasePastedData(this.pasted, this.drawing)
  }
}

/** Leaves everything where it was copied. */
export class PasteOriginalJig extends PasteJig {
  protected override onRead(pasted: PastedData): void {
    // Ends as soon as the data is read, whatever place was clicked before; the question about
    // blocks has been settled in read by then.
    this.end({ pasted, offset: { x: 0, y: 0 } })
  }
}
