/*
 * Collects points clicked in the drawing and hands them to the `picked` callback in the command's
 * attributes. The jig repeats one stage: each stop adds the current point to the list, and an
 * empty Enter ends with that list. Cancelling calls `picked` without an argument.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'

/** A circle about a dot. */
const MARK = 6

class ConnectionsJig extends BaseJig<Point[]> {
  private readonly places: Point[] = []
  private at?: Point

  override onStartStage(): void {
    this.setMessage(this.text('makeDevice.nextConnection'))
  }
  override onUpdate(): void {
    this.at = this.acquirePoint()?.point
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return this.at !== undefined && (source === 'click' || this.values.typed !== undefined)
  }
  override onStopStage(): void {
    const { at, places } = this
    if (at) {
      // The length before the push gives each mark its own key: place0, then place1.
      this.setPreviewEntity(`place${places.length}`, { typeName: ObjectNameEnum.Point, ...at, pointType: MARK })
      places.push(at)
    }
    this.resetStage(0)
  }
  override onEnterEmpty(): void {
    this.end(this.places)
  }
}

/** Asks where others are joined to a new device. `picked` gets the places, or nothing when the user has given up. */
export default class DeviceConnectionsCmd extends BaseCmd<Point[]> {
  override initJig(attrs: this['attrs']) {
    return new ConnectionsJig(attrs)
  }
  override onEnd(places?: Point[]): void {
    this.attrs.picked?.(places)
  }
  /**
   * Without an argument the device dialog keeps its earlier connections; an empty list would
   * replace them.
   */
  override onCancel(): void {
    this.attrs.picked?.()
  }
}
