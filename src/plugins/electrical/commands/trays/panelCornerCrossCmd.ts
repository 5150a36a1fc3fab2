/*
 * Joins selected trays by one fitting. The `subType` picks a planner, which checks the number and
 * position of the trays and finds the centre; `join` then turns the trays into legs and has the
 * fitting planned. Each planner answers with a plan or with a message key, and only a plan is
 * committed.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { tell } from '#common/program/notify.ts'
import type { Point } from '#geometry/base/types.ts'
import { type DbBridge, isDbBridge, isPtOnBridge } from '../../objects/trays/bridge.ts'
import { checkFourCrossByFourBridgeAuth, checkTwoBridgeAuth, crossingOf, findParalellTwoBridge } from './bridgeTests.ts'
import { type CornerPlan, type Leg, legFrom, legTo, planCorner, storeCorner } from './corners.ts'

type Planned = CornerPlan | string

/** The trays end at the centre, where none of them may have a fitting; others go on at both sides of it. */
function join(center: Point | undefined, trays: readonly DbBridge[], through: readonly Leg[] = []): Planned {
  if (!center) return 'electrical.tray.parallel'
  const legs = trays.map((tray) => legFrom(tray, center))
  // The leg's far point is compared by identity, so `legFrom` has to hand back the very point that
  // `tray.start` gives. If that is the far one, the tray's `end` is at the centre and must be
  // free.
  const isTaken = trays.some((tray, i) => tray.partnerId(legs[i].far === tray.start ? 'end' : 'start'))
  return isTaken ? 'electrical.tray.taken' : planCorner(center, [...through, ...legs], trays[0].drawing)
}

function teeOf(trays: readonly DbBridge[]): Planned {
  if (trays.length < 2 || trays.length > 3 || (trays.length === 2 && !checkTwoBridgeAuth(trays)))
    return 'archElectrical.cantMakeThreeCornerCross'
  if (trays.length === 3) {
    const ordered = findParalellTwoBridge(trays)
    // All three trays end at the centre here, so each of them needs a free end there.
    return ordered ? join(crossingOf(ordered[0], ordered[2]), ordered) : 'archElectrical.failMakeThreeCross'
  }
  // The check above has made sure that the lines cross and that exactly one of the two trays
  // contains the crossing, so both casts hold.
  const center = crossingOf(trays[0], trays[1]) as Point
  const main = trays.find((tray) => isPtOnBridge(tray, center)) as DbBridge
  const branch = trays.filter((tray) => tray !== main)
  // The main tray runs through uncut: it gives a leg to each side and is not asked for a free end.
  return join(center, branch, [legTo(main.start, main), legTo(main.end, main)])
}

function crossOf(trays: readonly DbBridge[]): Planned {
  const center = checkFourCrossByFourBridgeAuth(trays)
  return center ? join(center, trays) : 'archElectrical.cantMakeFourCornerCross'
}

const ELBOW = 'cornerCross'
const plans: Readonly<Record<string, (trays: readonly DbBridge[]) => Planned>> = {
  [ELBOW]: (trays) =>
    trays.length === 2 ? join(crossingOf(trays[0], trays[1]), trays) : 'archElectrical.cantMakePanelCornerCross',
  threeCross: teeOf,
  fourCross: crossOf,
}

interface Selected {
  trays: DbBridge[]
}

/** Takes what is selected; without anything it asks. */
class PanelCornerCrossJig extends AskJig<Selected> {
  readonly questions: readonly Question<Selected>[] = [
    { key: 'trays', kind: 'objects', ask: 'electrical.tray.select', filter: isDbBridge, takesSelected: true },
  ]
  private get subType(): string {
    return this.attrs.subType ?? ELBOW
  }
  override onPrepare(): void {
    const { data } = this.drawing.selectSet
    // For an elbow anything but trays in the selection is refused; a tee or cross goes on as long
    // as there is one tray.
    const isMixed = this.subType === ELBOW && data.some((one) => !isDbBridge(one))
    // An empty list fails the count in every planner, so this call yields the refusal text of the
    // wanted fitting.
    if (data.length && (isMixed || !data.some(isDbBridge))) this.refuse(plans[this.subType]([]) as string)
    else super.onPrepare()
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const isAnswered = super.canMoveToNextStage(stage, source)
    if (!isAnswered && source === 'enter') this.setHint(this.text('electrical.tray.nothing'))
    return isAnswered
  }
  private refuse(message: string): void {
    this.drawing.selectSet.reset()
    tell(message, {}, 'warning')
    this.cancel()
  }
}

/** Joins trays that are there by an elbow, a tee or a cross, as its `subType` says. */
export default class PanelCornerCrossCmd extends BaseCmd<Selected> {
  override initJig(attrs: this['attrs']) {
    return new PanelCornerCrossJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(selected?: Selected): Promise<unknown> | undefined {
    if (!selected) return undefined
    // Trays destroyed since they were picked no longer count, which can turn a valid choice into a
    // refusal.
    const trays = selected.trays.filter((tray) => !tray.isDestroyed())
    this.drawing.selectSet.reset()
    const plan = plans[this.attrs.subType ?? ELBOW](trays)
    if (typeof plan === 'string') {
      tell(plan, {}, 'warning')
      return undefined
    }
    // The first tray lends the fitting its layer, system and height.
    return commitChanges(this, 'PanelCornerCrossCmd', trays, (transaction) => storeCorner(plan, trays[0], transaction))
  }
}
