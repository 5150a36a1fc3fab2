/*
 * Asks for the polar angle and stores it in the snap settings. The prompt offers the current
 * value, Enter reads the answer in the drawing's angle units, and the jig ends only after a valid
 * one.
 */
import { readAngle, turnText } from '#common/numbers/numberForms.ts'
import { SettingType } from '#editor/settings/defaults.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'

/** Reads the step between the directions that the pointer follows. */
export class SetPolarAngleJig extends BaseJig {
  private get angle(): number {
    return this.editor.systemSetting.snapSetting.polar.deltaAngle.default
  }

  private get angleText(): string {
    return turnText(this.angle, this.drawing.systemVariable)
  }

  override onStartStage(): void {
    this.setUserInputControls({ ReserveMessageOnly: true, DrawAcquireInputLine: false })
    this.setMessage(`${this.text('footbar.newVal', { name: 'POLARANG' })} <${this.angleText}>`)
  }

  override onEnter(): void {
    const text = this.acquireString(true, true)
    const { angleUnits } = this.drawing.systemVariable
    // An empty answer stands for the current value shown in the prompt.
    const angle = text ? readAngle(text, { angleUnits }) : this.angle
    // The negated test also catches NaN, which fails every comparison. The jig stays open for
    // another try.
    if (!(angle >= 0 && Number.isFinite(angle))) {
      this.addHistroy(this.text('noun.inputErr'))
      return
    }
    // An unchanged value is not written, so it raises no settings event.
    if (angle !== this.angle)
      this.editor.systemSetting.updateSnapSetting(
        { polar: { deltaAngle: { default: angle } } },
        SettingType.setPolarAngle,
      )
    this.addHistroy(`POLARANG ${this.angleText}`)
    this.end()
  }
}

export default class SetPolarAngleCmd extends BaseCmd {
  override initJig(attrs: this['attrs']): BaseJig {
    return new SetPolarAngleJig(attrs)
  }
}
