/*
 * Joins two parallel ducts with a bend, picked one after the other. The jig has a single stage
 * that it runs again and again; whether `first` is set tells which of the two picks is under way.
 * After the second pick it asks `joinBeside` for a plan and submits it, or shows the message that
 * came back, and then starts over. The command stores each submitted plan in one commit.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { tell } from '#common/program/notify.ts'
import { UnitKinds } from '../../names.ts'
import { type DbAirDuct, isDbAirDuct } from '../../objects/ducts/airDuct.ts'
import type { Point } from '#geometry/base/types.ts'
import { FittingValuesJig } from './fittingValuesJig.ts'
import { type BendPlan, joinBeside, storeBend } from './joining.ts'

interface Bend {
  plan: BendPlan
  /** The duct that goes on in the bend. */
  first: DbAirDuct
}

/** Asks for a duct at the end that goes on, then for the parallel one into which it is led. */
class ZigZagBendJig extends FittingValuesJig<Bend> {
  private first?: { duct: DbAirDuct; near: Point }

  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text(this.first ? 'hvac.zigZag.second' : 'hvac.zigZag.first'))
    void this.acquireSelectionSet([], undefined, {
      ...{ isReset: true, hideSelectedGripPoints: true, cancelWithoutSelection: true },
      ...{ onlySelectByClick: true, maxSelectionCount: 1 },
      // Read at the time of filtering: on the second pick it keeps the first duct from being
      // joined to itself.
      filterFunction: (entity) => isDbAirDuct(entity) && entity !== this.first?.duct,
    })
  }
  override canMoveToNextStage(_stage: number, _source: StepSource): boolean {
    return this.drawing.selectSet.getSelectNum() === 1
  }
  override onStopStage(): void {
    const { first, params, drawing } = this
    const [duct] = drawing.selectSet.data as DbAirDuct[]
    // The place of the click goes to `joinBeside` along with the ducts; where none is known, the
    // duct's end stands in.
    if (!first) this.first = { duct, near: this.lastSelectionClickPos ?? duct.end }
    else {
      // Cleared before planning, so a refused pair starts again from the first duct just as a
      // finished one does.
      this.first = undefined
      const { currShape, calcWay, elbowAngle: angle, length, curvRadius } = params
      // Only one of the two measures is passed on: with `calcWay` at 'length' the angle is left
      // out, otherwise the length is.
      const wish = { style: params[currShape], curvRadius, ...(calcWay === 'length' ? { length } : { angle }) }
      const plan = joinBeside([first.duct, duct], first.near, wish)
      if (typeof plan === 'string') tell(plan, {}, 'warning')
      else void this.submit({ plan, first: first.duct })
    }
    // A duct left in the selection would already meet the count of 1 that ends a stage.
    drawing.selectSet.reset()
    this.resetStage(0)
  }
  /**
   * The first Escape takes back the picked duct, the next one leaves the command.
   */
  override onEsc(): void {
    if (!this.first) this.cancel()
    else {
      this.first = undefined
      this.resetStage(0)
    }
  }
}

/** Leads a duct into a parallel one beside it. */
export default class ZigZagBendCmd extends BaseCmd<Bend> {
  override initJig(attrs: this['attrs']) {
    return new ZigZagBendJig(attrs, UnitKinds.zElbow)
  }
  override onEnd(bend?: Bend): Promise<unknown> | undefined {
    if (!bend) return undefined
    const { plan, first } = bend
    return commitChanges(this, 'ZigZagBendCmd', [], (transaction) => storeBend(transaction, plan, first))
  }
}
