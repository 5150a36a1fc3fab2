/*
 * Runs the arc command on top of ShapeJig by naming the ways an arc can be given and adding what
 * is special to arcs. Enter before the first answer switches to going on from the last entity, and
 * Ctrl turns the arc of the current stage to its other side.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ArcRecord } from '#geometry/base/types.ts'
import { findLastEntityForContinue } from '../continueFrom.ts'
import { ShapeJig, type Ways } from '../shapeJig.ts'
import type { ArcChildStage } from './arcStages.ts'
import { arcWays } from './arcWays.ts'

export class ArcJig extends ShapeJig<ArcRecord> {
  declare currentChildStage?: ArcChildStage
  readonly typeName = ObjectNameEnum.Arc
  readonly defaultWay = 's'
  readonly ways: Ways = arcWays

  /**
   * Looked up anew on each call, since the drawing may change while the command waits.
   */
  private get canContinue(): boolean {
    return findLastEntityForContinue(this.drawing.activeEntities).basePos !== undefined
  }

  override onPrepare(): void {
    // Started as continue with nothing to go on from, the stage would have no base point, so the
    // default way steps in.
    if (this.subType === 'continue' && !this.canContinue) this.changeStage(this.defaultWay)
    else super.onPrepare()
  }

  /** In place of the start the arc may go on from what was drawn last. */
  override onEnterEmpty(): void {
    const isFirst = this.childStageType === this.defaultWay && !this.answers.length
    if (isFirst && this.canContinue) this.changeStage('continue')
    else super.onEnterEmpty()
  }

  override onCtrl(released: boolean): void {
    const stage = this.currentChildStage
    // Only the press counts; taking the release too would turn the arc straight back.
    if (released || !stage) return
    stage.isReverseSweep = !stage.isReverseSweep
    this.update()
  }
}
