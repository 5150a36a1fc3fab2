/*
 * Lets the user choose one of a block's visibility states and stores the choice. The grip in
 * `attrs.existCommandGripPoint` feeds both classes: the jig takes the list of states from it, the
 * command the id of the block. Panel and keywords end the jig with the same pair of name and
 * value, which `onEnd` applies in a transaction.
 */
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import { commandOf } from '../framework/panels/panelJigs.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { isShut } from '../selection/suited.ts'

/** What the grip of a block with several looks brings along. */
interface VisibilityGrip {
  correlationModelId: string
  point: Point
  options: { name: string; value: string; list: string[] }
}

export interface ChosenVisibility {
  name: string
  value: string
}

/** Offers the states of a block beside its grip, or without a panel as keywords. */
export class SwitchVisibilityJig extends BaseJig<ChosenVisibility> {
  private get grip(): VisibilityGrip | undefined {
    return this.attrs.existCommandGripPoint
  }

  override onPrepare(): void {
    // Without a grip there are no states to offer; `onStartStage` tests it again before reading
    // the options.
    if (!this.grip) this.cancel()
  }

  override onStartStage(): void {
    const { grip } = this
    if (!grip) return
    const { name, value, list } = grip.options
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, TreatSpaceAsEnter: false })
    this.setIsUseSnapControls(false)
    const position = this.view.pointInPage(grip.point)
    commandOf(this)?.showExternalUI({ position, ...grip.options }, (data?: ChosenVisibility, type?: string) => {
      // The panel can answer after a keyword has already ended the jig; such a late answer is
      // dropped.
      if (!this.isRunning) return
      if (type === 'cancel') this.cancel()
      else if (type === 'apply' && data) this.end(data)
    })
    // Abbreviations count from 1, so the third state in the list is chosen by typing 3.
    const keywords = list.map((state, i) => ({
      intlId: state,
      abbreviation: String(i + 1),
      handle: () => this.end({ name, value: state }),
    }))
    this.setMessage(this.text('cmd.switchVisibility.choose', { name }), keywords, value)
  }

  override onUpdate(): void {
    this.acquireString()
  }
  /** Only a state ends it. */
  override canMoveToNextStage(): boolean {
    return false
  }
}

export class SwitchVisibilityCmd extends BaseCmd<ChosenVisibility> {
  override initJig(attrs: this['attrs']) {
    const { block } = this
    // A block that is not found still gets a jig; `onEnd` then changes nothing.
    return block && isShut(block) ? undefined : new SwitchVisibilityJig(attrs)
  }

  /**
   * Looked up anew at each access, so `onEnd` takes the block as the drawing has it by then.
   */
  private get block(): DbBlockReference | undefined {
    const grip: VisibilityGrip | undefined = this.attrs.existCommandGripPoint
    return this.drawing.getObject(grip?.correlationModelId) as DbBlockReference | undefined
  }

  override onEnd(chosen?: ChosenVisibility): void {
    const { block } = this
    if (!chosen || !block || block.isDestroyed()) return
    void commitChanges(this, 'SwitchVisibilityCmd', [block], (transaction) => {
      block.swampVisibility(chosen.name, chosen.value)
      // Cleared between the switch and the update, so that the transaction does not meet caches
      // filled for the former state.
      block.clearExtractCaches()
      transaction.updateEntity(block)
    })
  }
}
