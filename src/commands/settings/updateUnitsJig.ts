/*
 * Turns two picked points into the angle of the direction from the first to the second. Stage 0
 * takes the start point, and stage 1 measures from it at each update.
 */
import { BaseJig } from '../framework/stages/baseJig.ts'

/** Picks the direction from which the drawing's angles are to count. */
export class UpdateUnitsJig extends BaseJig<{ angleBase: number }> {
  override onPrepare(): void {
    this.maxStage = 2
  }
  override onStartStage(stage: number): void {
    this.setUserInputControls({ ReserveMessageOnly: true })
    this.setMessage(this.text(stage ? 'cmd.rotate.specifySecondPoint' : 'noun.graphUnits.pickAngle'))
  }
  override onUpdate(stage: number): void {
    const angle = stage ? this.acquireAngle(this.startPos)?.angle : undefined
    // An update that yields no angle keeps the last one.
    if (angle !== undefined) this.data = { angleBase: angle }
    if (!stage) this.acquirePoint()
  }
  override canMoveToNextStage(stage: number): boolean {
    return stage ? this.data !== undefined : this.lastPos !== undefined
  }
  override onStopStage(stage: number): void {
    // Stage 1 measures from this point, so it has to be kept before that stage begins.
    if (!stage) this.startPos = this.lastPos
  }
}
