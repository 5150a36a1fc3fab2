import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { BaseChildStageJig } from '../framework/stages/childStageJig.ts'
import { type Continuation, findLastEntityForContinue } from './continueFrom.ts'

const FIRST_POINT = 0

/** Segment after segment from a first point. */
export abstract class ChainJig<D extends { closed: boolean }> extends BaseChildStageJig<D> {
  declare data: D
  override ownStages = 1
  /** What the first point is called. */
  protected abstract readonly firstPoint: string
  /** The next segment sets out in the direction of what was drawn last. */
  protected abstract goOnFrom(last: Continuation): void
  private snapModel?: DbEntity

  /** What has been drawn so far can be met, and its first point closes it. */
  protected offerToSnap(dataArray: readonly PolylineItem[]): void {
    if (!this.snapModel) {
      this.snapModel = this.drawing.createPreviewEntity(ObjectNameEnum.PolylinePlus, { dataArray: [] })
      this.view.snapUtil.addModelsToSnap?.(this.snapModel)
    }
    this.snapModel.replaceAttrs({ ...this.snapModel.attrs, dataArray: structuredClone(dataArray) })
  }

  override onStartStage(stage: number, repeat?: boolean): void {
    if (stage !== FIRST_POINT) super.onStartStage(stage, repeat)
    else this.setMessage(this.text('cmd.specify.A', { A: this.firstPoint }))
  }
  override onUpdate(stage: number): void {
    if (stage !== FIRST_POINT) super.onUpdate(stage)
    else this.acquirePoint()
  }
  override onStopStage(stage: number): void {
    if (stage !== FIRST_POINT) super.onStopStage(stage)
    else this.startPos = this.acquirePoint()?.point
  }

  /** Enter in place of the first point goes on from what was drawn last. */
  override onEnterEmpty(): void {
    if (this.currentStage !== FIRST_POINT) {
      super.onEnterEmpty()
      return
    }
    const last = findLastEntityForContinue(this.drawing.activeEntities)
    if (!last.basePos) {
      this.setHint(this.text('tips.draw.nothingToContinue'))
      return
    }
    this.startPos = last.basePos
    this.goOnFrom(last)
    this.resetStage(FIRST_POINT + 1)
  }

  close(): void {
    this.data.closed = true
    this.end(this.data)
  }
}
