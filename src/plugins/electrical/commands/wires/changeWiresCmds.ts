/*
 * Three commands that change the stacking of wires or join them. They share a jig that asks for
 * wires and a base class that runs the whole change in one commit. Each subclass supplies only a
 * label and the `change` step, which hands the wires to the layering functions.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { tell } from '#common/program/notify.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { connectWires, lowerWires, raiseWires } from '../../objects/wires/layering.ts'
import { type DbPlaneWiring, isDbPlaneWiring } from '../../objects/wires/planeWiring.ts'

interface Selected {
  wires: DbPlaneWiring[]
}

class WiresJig extends AskJig<Selected> {
  readonly questions: readonly Question<Selected>[] = [
    { key: 'wires', kind: 'objects', ask: 'electrical.wires.select', filter: isDbPlaneWiring, takesSelected: true },
  ]
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // The hint is given only for a refused Enter; other refused input passes without it.
    const isAnswered = super.canMoveToNextStage(stage, source)
    if (!isAnswered && source === 'enter') this.setHint(this.text('electrical.wires.selectFirst'))
    return isAnswered
  }
}

/** What is done to selected wires, in one step. */
abstract class ChangeWiresCmd extends BaseCmd<Selected> {
  protected abstract readonly label: string
  /** False when there was nothing to do. */
  protected abstract change(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): boolean | void

  override initJig(attrs: this['attrs']) {
    // Placed after the spread, so it overrides the value in `attrs` and keeps locked wires out of
    // the choice.
    return new WiresJig({ ...attrs, ableToEditLocked: false })
  }
  override onEnd(selected?: Selected): void {
    if (!selected) return
    // They may be others in the end.
    const wires = selected.wires.filter((wire) => !wire.isDestroyed())
    this.drawing.selectSet.reset()
    void commitChanges(this, this.label, wires, (transaction) => {
      // Compared with false itself, because raising and lowering return nothing and must not bring
      // up the warning.
      if (this.change(wires, transaction) === false) tell('electrical.wires.apart', {}, 'warning')
    })
  }
}

/** Puts wires on top of those that they cross. */
export class WireUpCmd extends ChangeWiresCmd {
  protected readonly label = 'WireUpCmd'
  protected change(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): void {
    raiseWires(wires, transaction)
  }
}

/** Puts wires below those that they cross. */
export class WireDownCmd extends ChangeWiresCmd {
  protected readonly label = 'WireDownCmd'
  protected change(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): void {
    lowerWires(wires, transaction)
  }
}

/** Makes one wire of those that hang together. */
export class WireConnectionCmd extends ChangeWiresCmd {
  protected readonly label = 'WireConnectionCmd'
  protected change(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): boolean {
    // The answer is passed on: false, when the wires could not be joined, makes the base class
    // warn.
    return connectWires(wires, transaction)
  }
}
