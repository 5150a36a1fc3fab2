/*
 * Asks which axes are to lie level on the screen and turns the model view to them. The jig brings
 * each answer down to one angle in radians: that of the current axes, 0 for the world, or one
 * worked out from a saved UCS that is found by its name. The command then turns the view, stores
 * the twist with the drawing and records a step that can be undone and redone.
 */
import { tell } from '#common/program/notify.ts'
import type { DbUCS } from '#database/core/tables/ucs.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import type { Keyword } from '../framework/input/vocabulary.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { storeTwist, turnView } from './turn.ts'
import { isSameView, movableView, showView, viewState } from './viewState.ts'

interface Plan {
  /** Of the x axis that is to point to the right, in radians. */
  angle: number
}

const NAME = 1

/** Asks for the axes in which the plan is to be seen upright. */
class PlanJig extends BaseJig<Plan> {
  private get saved(): DbUCS[] {
    return this.drawing.UCSs as DbUCS[]
  }

  override onStartStage(stage: number): void {
    this.setUserInputControls({
      ReserveMessageOnly: true,
      DrawAcquireInputLine: false,
      TreatSpaceAsEnter: stage !== NAME,
    })
    if (stage === NAME) {
      this.setMessage(this.text('cmd.ucs.askName'))
      return
    }
    const { currentAngle } = this.view.coordinate
    const keywords: Keyword[] = [
      {
        intlId: 'cmd.plan.current',
        abbreviation: 'C',
        isDefault: true,
        handle: () => this.end({ angle: currentAngle }),
      },
      { intlId: 'cmd.ucs.world', abbreviation: 'W', handle: () => this.end({ angle: 0 }) },
    ]
    if (this.saved.length)
      keywords.push({ intlId: 'cmd.plan.saved', abbreviation: 'S', handle: () => this.resetStage(NAME) })
    this.setMessage(this.text('cmd.plan.axes'), keywords)
  }
  override onUpdate(stage: number): void {
    if (stage === NAME) this.acquireString(false, true)
  }
  override canMoveToNextStage(stage: number): boolean {
    // The first question is left only through its keywords, which end the jig or go on to NAME.
    if (stage !== NAME) return false
    const name = this.values.typed?.text.trim().toLowerCase()
    const ucs = this.saved.find(({ attrs }) => attrs.name?.toLowerCase() === name)
    // The direction of the x axis gives the angle: an xDir of (0, 1) becomes π/2, and a quarter
    // turn clockwise then lays that axis to the right.
    if (ucs) this.data = { angle: Math.atan2(ucs.attrs.xDir.y, ucs.attrs.xDir.x) }
    else this.setHint(this.text('tips.ucs.unknown'))
    return ucs !== undefined
  }
  override onStopStage(): void {
    this.end(this.data)
  }
}

/** Turns the plan so that its axes, or others, stand upright on the screen. */
export default class PlanCmd extends BaseCmd<Plan> {
  override initJig(attrs: this['attrs']): PlanJig {
    return new PlanJig(attrs)
  }

  override onEnd(plan?: Plan): void {
    const view = movableView(this.editor)
    const { drawing } = this
    if (!plan) return
    // Paper isn't turned, and what viewports show belongs to their sheets.
    if (drawing.activeLayout) {
      tell('tips.plan.onSheet')
      return
    }
    const before = viewState(view)
    turnView(view, plan.angle)
    // The view has its new twist by now, so the one from before is handed over to tell whether
    // there is a change to store.
    storeTwist(view, before.twistAngle)
    const after = viewState(view)
    if (isSameView(before, after)) return
    const show = (state: typeof before) => () => {
      // Read before showView, which may overwrite it: storeTwist compares the two.
      const { twistAngle } = view
      if (showView(view, state)) storeTwist(view, twistAngle)
    }
    drawing.operationHistory.recordOperation(show(after), show(before), 'PlanCmd')
  }
}
