import type { Point } from '#geometry/base/types.ts'
import { BaseVirtualStage } from './loopStage.ts'

/** Asks for one point from which guide lines run. */
export class TempTrackVirtualStage extends BaseVirtualStage {
  declare data?: Point

  private setActive(on: boolean): void {
    this.view.snapUtil.tempTrackActive = on
    this.drawing.events.onTempTrackStatusChange.dispatch(on)
  }

  override onPrepare(): void {
    this.maxStage = 1
    this.setMessage(this.ownerJig.text('tips.typeTrackPoint'))
    this.setActive(true)
  }

  override onUpdate(): void {
    this.data = this.acquirePoint()?.point ?? this.data
  }

  override onEndStage(needEnd?: boolean): void {
    const { ownerJig, data } = this
    // A polyline tracks its own vertices.
    if (data && ownerJig.startPos && ownerJig.cmd?.attrs.cmdName !== 'drawPolyline')
      this.view.snapUtil.addTemporaryTrackingPoint?.(data)
    this.setActive(false)
    super.onEndStage(needEnd)
  }

  override onCleanup(): void {
    this.setActive(false)
  }
}

export type VirtualStageClass = new (...args: ConstructorParameters<typeof BaseVirtualStage>) => BaseVirtualStage

/** The extra inputs by the name under which a jig asks for them. */
export const virtualStages: Readonly<Record<string, VirtualStageClass>> = {
  tempTrack: TempTrackVirtualStage,
}
