import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { UnitKinds, type UnitKind } from '../../names.ts'
import { FittingJig } from './fittingJig.ts'
import { isRefused, type Planned, storeFitting } from './plans.ts'

/** What each command makes, and what undo calls its steps. */
const commands: Record<string, readonly [kind: UnitKind, label: string]> = {
  airDuctElbow: [UnitKinds.elbow, 'AirDuctElbowCmd'],
  reducer: [UnitKinds.reducer, 'ReducerCmd'],
  threeWay: [UnitKinds.airDuctTee, 'ThreeWayCmd'],
  airDuctFourWay: [UnitKinds.airDuctFour, 'AirDuctFourWayCmd'],
}

/** Joins ducts with a fitting, or places one. The ducts come to its mouths by themselves. */
export default class FittingCmd extends BaseCmd<Planned> {
  private readonly made = commands[this.attrs.cmdName ?? ''] ?? commands.airDuctElbow

  override initJig(attrs: this['attrs']) {
    return new FittingJig(attrs, this.made[0])
  }
  override onEnd(planned?: Planned): Promise<unknown> | undefined {
    if (!planned || isRefused(planned)) return undefined
    return commitChanges(this, this.made[1], [], (transaction) => void storeFitting(transaction, planned))
  }
}
