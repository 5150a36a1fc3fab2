/*
 * Lets the user click two trays and merges them into one. The jig repeats its single stage until
 * it has two different trays and then hands them to `onEnd`. There the outermost ends are worked
 * out, and the pair is refused with a warning if it is not level, not in line or has a fitting in
 * between. Otherwise the first tray is stretched over both and the second destroyed, in one
 * transaction.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, dot, negate, sub, unit } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { tell } from '#common/program/notify.ts'
import { SAME_WAY } from '#plugins/shared/joints/axis.ts'
import { type DbBridge, isDbBridge } from '../../objects/trays/bridge.ts'
import { areInLine } from './bridgeTests.ts'

interface Picked {
  firstBridge: DbBridge
  secondBridge: DbBridge
}

/** Two trays, one click each. */
class UnionBridgeJig extends BaseJig<Picked> {
  private readonly picked: DbBridge[] = []
  /**
   * The tray under the latest click, set by `canMoveToNextStage` and added to `picked` by
   * `onStopStage`.
   */
  private pointed?: DbBridge

  override onPrepare(): void {
    this.drawing.selectSet.reset()
  }
  override onStartStage(): void {
    this.setIsUseSnapControls(false)
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
    this.setMessage(this.text(`archElectrical.select${this.picked.length ? 'Second' : 'First'}Bridge`))
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (source !== 'click') return false
    const point = this.acquirePoint()?.point
    const select = this.view.getSelectUtil().setFilterFunction((one) => isDbBridge(one) && !one.locked)
    const tray = point && select.getEntityByPos(point)
    // A tray that is already picked counts as none, since the second one is destroyed in the end
    // and must not be the first.
    this.pointed = isDbBridge(tray) && !this.picked.includes(tray) ? tray : undefined
    if (!this.pointed && !this.isLockedAt(isDbBridge)) this.setHint(this.text('electrical.tray.pickTray'))
    return this.pointed !== undefined
  }
  override onStopStage(): void {
    if (this.pointed) this.picked.push(this.pointed)
    const [firstBridge, secondBridge] = this.picked
    // After the first tray stage 0 starts again, and its message then asks for the second.
    if (secondBridge) this.end({ firstBridge, secondBridge })
    else this.resetStage(0)
  }
}

/** The ends that are furthest apart, from left to right, or upwards. */
function outerEnds(trays: readonly DbBridge[]): [Point, Point] {
  const ends = trays.flatMap(({ start, end }) => [start, end])
  const way = unit(sub(ends[1], ends[0]))
  // For a nearly upright tray the sign of x means little, so y decides the direction.
  const isUpright = Math.abs(way.x) < SAME_WAY
  const forth = (isUpright ? way.y : way.x) < 0 ? negate(way) : way
  // Sorted by their place along the direction: trays from -3000 to -500 and from 0 to 2600 give
  // -3000 and 2600, whichever way each was drawn.
  ends.sort((a, b) => dot(sub(a, b), forth))
  return [ends[0], ends[ends.length - 1]]
}

/** Makes one tray of two in line. The first keeps what it is, and fittings at their outer ends stay joined. */
export default class UnionBridgeCmd extends BaseCmd<Picked> {
  override initJig(attrs: this['attrs']) {
    return new UnionBridgeJig(attrs)
  }

  override onEnd(picked?: Picked): Promise<unknown> | undefined {
    if (!picked) return undefined
    const { firstBridge: first, secondBridge: second } = picked
    const [start, end] = outerEnds([first, second])
    const isOuter = (point: Point) => Math.min(distance(point, start), distance(point, end)) < 1e-3
    // A fitting at an inner end would lie in the middle of the merged tray, so one such joint is
    // enough to refuse.
    const isHeld = [first, second].some((tray) =>
      (['start', 'end'] as const).some((stop) => tray.partnerId(stop) && !isOuter(tray[stop])),
    )
    const isLevel = first.customedProps.elevation === second.customedProps.elevation
    const refusal =
      !isLevel || !areInLine(first, second) ? 'electrical.tray.notInLine' : isHeld ? 'electrical.tray.between' : ''
    if (refusal) {
      tell(refusal, {}, 'warning')
      return undefined
    }
    return commitChanges(this, 'UnionBridgeCmd', [first, second], (transaction) => {
      first.setByGeoLine(new GeoLine(start, end))
      // Has to happen while the second tray still exists, as its joints pass to the first.
      first.takeOver(second)
      transaction.updateEntity(first)
      transaction.destroyEntity(second)
    })
  }
}
