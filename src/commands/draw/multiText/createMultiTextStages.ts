import { ObjectNameEnum } from '#common/objectTypes.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/types.ts'
import { BaseChildStage } from '../../framework/loopStage.ts'
import { InputMode, type Keyword } from '../../framework/vocabulary.ts'
import type { CreateMultiTextJig } from './createMultiTextJig.ts'

const oneDecimal = (value: number) => Math.round(value * 10) / 10
const SAMPLE = deltaOf('Abc')

/** Asks for the place, where the editor then opens. */
export class CreateMultiTextChildStage extends BaseChildStage<CreateMultiTextJig> {
  private way(type: string, intlId: string, abbreviation: string): Keyword {
    return { intlId, abbreviation, handle: () => this.events.onChangeStage?.(type) }
  }

  override onStartStage(): void {
    const { ownerJig: jig } = this
    jig.startPos = undefined
    jig.setUserInputControls({ DrawAcquireInputLine: false })
    this.setMessage(jig.text('cmd.specify.Aor', { A: 'noun.point.insert' }), [
      this.way('height', 'cmd.text.height', 'H'),
      this.way('width', 'cmd.text.width', 'W'),
      this.way('rotate', 'cmd.text.rotate', 'R'),
      this.way('lineSpacing', 'cmd.text.lineSpacing', 'L'),
    ])
  }
  /** Letters in the size that the text will have. */
  override onUpdate(): void {
    const { ownerJig: jig } = this
    const position = this.acquirePoint()?.point
    const sample = { ...jig.textRecord, position, delta: SAMPLE, typeName: ObjectNameEnum.MultiText }
    if (position) jig.setPreviewEntity('text', sample)
  }
  override onStopStage(): void {
    const point = this.acquirePoint()?.point
    if (!point) return
    this.events.onChangeStartPos?.(point)
    this.events.onOpenEditor?.()
  }
}

/** Asks for one value of the text, and shows it while the pointer moves. */
abstract class ValueStage extends BaseChildStage<CreateMultiTextJig> {
  protected abstract readonly noun: string
  protected abstract readonly key: 'width' | 'fontSize' | 'rotate' | 'lineSpacingFactor'
  protected abstract read(): number | undefined
  protected value?: number

  /** The rubber band begins where the pointer is: there is no text yet that could be measured. */
  protected begin(): void {
    const { ownerJig: jig } = this
    const from: Point | undefined = jig.data.position ?? jig.mousePos
    jig.startPos = from && { ...from }
    jig.setCursor('cross')
  }

  override onStartStage(): void {
    this.value = undefined
    this.begin()
    this.ask()
  }
  private ask(): void {
    const { ownerJig: jig, value } = this
    const shown = value === undefined ? '' : ` <${value.toFixed(1)}>`
    this.setMessage(jig.text('cmd.specify.A', { A: `${jig.text(this.noun)}${shown}` }))
  }
  override onUpdate(): void {
    const value = this.read()
    if (value === undefined || value === this.value) return
    this.value = value
    this.ask()
  }
  override canMoveToNextStage(): boolean {
    return this.value !== undefined
  }
  override onStopStage(): void {
    if (this.value !== undefined) this.ownerJig.data[this.key] = oneDecimal(this.value)
    this.events.onChangeStage?.('')
  }
}

abstract class DistanceStage extends ValueStage {
  protected override begin(): void {
    super.begin()
    this.ownerJig.setUserInputControls({ HideDynamicInputInfo: true })
  }
  protected override read(): number | undefined {
    return this.ownerJig.acquireDistance()?.distance
  }
  override canMoveToNextStage(): boolean {
    return oneDecimal(this.value ?? 0) > 0
  }
}

export class CreateMultiTextChildStageWidth extends DistanceStage {
  protected readonly noun = 'noun.width.default'
  protected readonly key = 'width'
  /** 0 takes the width away again. */
  override canMoveToNextStage(): boolean {
    return (this.value ?? -1) >= 0
  }
}

export class CreateMultiTextChildStageHeight extends DistanceStage {
  protected readonly noun = 'noun.height.default'
  protected readonly key = 'fontSize'
}

export class CreateMultiTextChildStageRotate extends ValueStage {
  protected readonly noun = 'noun.angle.rotation'
  protected readonly key = 'rotate'
  protected override begin(): void {
    super.begin()
    this.ownerJig.inputViewController.setInputMode(InputMode.ANGLE)
  }
  protected override read(): number | undefined {
    return this.ownerJig.acquireAngle()?.angle
  }
}

export class CreateMultiTextChildStageLineSpacing extends ValueStage {
  protected readonly noun = 'noun.property.lineSpacing'
  protected readonly key = 'lineSpacingFactor'
  protected override begin(): void {
    this.ownerJig.startPos = undefined
    this.ownerJig.setUserInputControls({ HideDynamicInputInfo: true })
  }
  protected override read(): number | undefined {
    this.ownerJig.acquireNumber({ clearInput: false })
    return this.ownerJig.values.typed?.number
  }
  override canMoveToNextStage(): boolean {
    return oneDecimal(this.value ?? 0) > 0
  }
}

/** The editor has the word. */
export class EditingStage extends BaseChildStage<CreateMultiTextJig> {
  override canMoveToNextStage(): boolean {
    return false
  }
}
