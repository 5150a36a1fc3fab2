import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { tell } from '#common/program/notify.ts'
import type { Point } from '#geometry/base/types.ts'
import { OwnSteps } from '#plugins/shared/placing/ownSteps.ts'
import { createWires, type WireSegment } from '../../objects/wires/createWires.ts'
import { WiringJig } from './wiringJig.ts'

class PlaneWiringJig extends WiringJig {
  private readonly steps = new OwnSteps<Point>(this.drawing)

  protected get canStepBack(): boolean {
    return !this.steps.isEmpty
  }
  protected lay(segment: WireSegment, from: Point): void {
    this.steps.add(from, () => void this.submit([segment]))
  }

  /** Answers whether a step of the drawing has to be undone; nothing when there is nothing to take back here. */
  stepBack(): boolean | undefined {
    if (this.dropOpen()) return false
    const back = this.steps.back()
    if (back) {
      if (back.before) this.goOnFrom(back.before)
      return back.isStored
    }
    if (!this.from) return undefined
    this.goOnFrom(undefined)
    return false
  }
}

/** Every wire is a step of its own, with all that it changes in those that it crosses. */
export default class PlaneWiringCmd extends BaseCmd<WireSegment[]> {
  declare jig?: PlaneWiringJig

  override initJig(attrs: this['attrs']) {
    return new PlaneWiringJig(attrs)
  }
  override onEnd(segments?: WireSegment[]): Promise<unknown> | undefined {
    if (!segments) return undefined
    const committed = commitChanges(this, 'PlaneWiringCmd', [], (transaction) => {
      if (!createWires(segments, transaction).length) tell('electrical.wires.isThere', {}, 'info')
    })
    this.view.snapUtil.clearViewBbox?.()
    return committed
  }
  override undo(): void {
    const isStored = this.jig?.stepBack()
    if (isStored === undefined) this.cancel()
    if (isStored !== false) void this.editor.undo(true)
  }
}
