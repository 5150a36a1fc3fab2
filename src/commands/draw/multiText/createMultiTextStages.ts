/*
 * Asks for the place of a new text and, on the way, for its height, width, rotation, line spacing
 * or alignment. The place stage is the hub: its keywords switch to a value stage, which writes one
 * attribute into the jig's `data` and switches back with the stage name ''. Once a place is given,
 * it is stored and the editor opens. Value stages share one cycle: `begin` sets up the input,
 * `read` fetches the value on each update, and `onStopStage` stores it.
 */
import { type Alignment, deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseChildStage } from '../../framework/stages/loopStage.ts'
import { InputMode, type Keyword } from '../../framework/input/vocabulary.ts'
import type { CreateMultiTextJig } from './createMultiTextJig.ts'

/**
 * 2.46 becomes 2.5, and 0.04 becomes 0, which the stages that need a positive value then refuse.
 */
const oneDecimal = (value: number) => Math.round(value * 10) / 10
const SAMPLE = deltaOf('Abc')

/**
 * The keys are also the names under which the jig looks up its stages, so both tables have to
 * agree.
 */
const wayKeywords = {
  height: { intlId: 'word.height', abbreviation: 'H' },
  width: { intlId: 'word.width', abbreviation: 'W' },
  rotate: { intlId: 'word.turn', abbreviation: 'R' },
  lineSpacing: { intlId: 'cmd.text.lineSpacing', abbreviation: 'L' },
  alignment: { intlId: 'cmd.text.alignment', abbreviation: 'J' },
} as const satisfies Record<string, Keyword>
export type TextWay = keyof typeof wayKeywords

/** Asks for the place, where the editor then opens. */
export class CreateMultiTextChildStage extends BaseChildStage<CreateMultiTextJig> {
  private get keywords(): Keyword[] {
    return this.ownerJig.ways.map((way) => ({
      ...wayKeywords[way],
      handle: () => this.events.onChangeStage?.(way),
    }))
  }

  override onStartStage(): void {
    const { ownerJig: jig } = this
    // A value stage may have left its own start point in the jig.
    jig.startPos = undefined
    jig.setUserInputControls({ DrawAcquireInputLine: false })
    this.setMessage(jig.text('cmd.specify.Aor', { A: 'noun.point.insert' }), this.keywords)
  }
  /** Letters in the size that the text will have. */
  override onUpdate(): void {
    const { ownerJig: jig } = this
    const position = this.acquirePoint()?.point
    if (position) jig.showText({ ...jig.textRecord, position, delta: SAMPLE })
  }
  /** What merely follows the pointer is no answer. */
  override canMoveToNextStage(): boolean {
    const { nextPos, values } = this.ownerJig
    return Boolean(nextPos || values.typed)
  }
  override onStopStage(): void {
    const point = this.acquirePoint()?.point
    if (!point) return
    // The place has to be stored first, because opening the editor reads the jig's `data` for the
    // attributes of the text.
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
    // Without a place or a pointer this stays undefined, and `onUpdate` tries again.
    jig.startPos = from && { ...from }
    jig.setCursor('cross')
  }

  override onStartStage(): void {
    this.value = undefined
    this.begin()
    this.setMessage(this.promptWith())
  }
  private promptWith(value?: number): string {
    const { ownerJig: jig, noun } = this
    const shown = value === undefined ? '' : ` <${value.toFixed(1)}>`
    return jig.text('cmd.specify.A', { A: `${jig.text(noun)}${shown}` })
  }
  override onUpdate(): void {
    // The pointer may not have been anywhere yet.
    if (!this.ownerJig.startPos) this.begin()
    const value = this.read()
    if (value === undefined || value === this.value) return
    // Kept unrounded; only the prompt and `onStopStage` round it.
    this.value = value
    // The command line would keep every place of the pointer in its history.
    if (value) this.ownerJig.setDynamicInputMessage(this.promptWith(value))
  }
  override canMoveToNextStage(): boolean {
    return this.value !== undefined
  }
  /** Where nothing was shown either, everything stays as it was. */
  override onEnterEmpty(): void {
    if (this.canMoveToNextStage()) this.ownerJig.moveToNextStepIfPossible('enter')
    else this.events.onChangeStage?.('')
  }
  override onStopStage(): void {
    // Without a value the attribute is left untouched, so its former value or the default holds.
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
    // Tested after rounding, since the rounded value is what gets stored: 0.04 would be stored as
    // 0 and is refused, 0.05 becomes 0.1 and passes.
    return oneDecimal(this.value ?? 0) > 0
  }
}

export class CreateMultiTextChildStageWidth extends DistanceStage {
  protected readonly noun = 'noun.width.default'
  protected readonly key = 'width'
  /** 0 takes the width away again. */
  override canMoveToNextStage(): boolean {
    // No value counts as -1 and is refused, unlike a given 0.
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
    // Relative to the current coordinate system: the jig's `textRecord` adds the view's rotation,
    // so 30 in a view turned by 15 gives 45.
    return this.ownerJig.acquireAngle()?.angle
  }
}

export class CreateMultiTextChildStageLineSpacing extends ValueStage {
  protected readonly noun = 'noun.property.lineSpacing'
  protected readonly key = 'lineSpacingFactor'
  protected override begin(): void {
    // Leaves out the base method, as a factor has no start point. Since `startPos` stays
    // undefined, `onUpdate` calls this every time, so it must be harmless to repeat.
    this.ownerJig.startPos = undefined
    this.ownerJig.setUserInputControls({ HideDynamicInputInfo: true })
  }
  protected override read(): number | undefined {
    this.ownerJig.acquireNumber({ clearInput: false })
    // Undefined until a number is typed, so moving the pointer gives no value.
    return this.ownerJig.values.typed?.number
  }
  override canMoveToNextStage(): boolean {
    return oneDecimal(this.value ?? 0) > 0
  }
}

/** Which part of the text stands at its place. */
export class TextAlignmentStage extends BaseChildStage<CreateMultiTextJig> {
  override onStartStage(): void {
    const { ownerJig: jig } = this
    const choose = (alignment: Alignment) => {
      jig.data.alignment = alignment
      this.events.onChangeStage?.('')
    }
    const keyword = (intlId: string, abbreviation: string, value: Alignment): Keyword => {
      // The fallback must match the default in the jig's `textRecord`, or the prompt would mark
      // the wrong choice.
      return { intlId, abbreviation, value, handle: choose, isDefault: value === (jig.data.alignment ?? 'start') }
    }
    jig.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true })
    this.setMessage(jig.text('cmd.text.alignment'), [
      keyword('word.left', 'L', 'start'),
      keyword('cmd.text.center', 'C', 'middle'),
      keyword('word.right', 'R', 'end'),
    ])
  }
  override canMoveToNextStage(): boolean {
    // Only a keyword answers here, and `choose` changes the stage itself.
    return false
  }
}

/** The editor has the word. */
export class EditingStage extends BaseChildStage<CreateMultiTextJig> {
  /**
   * A click must not finish the command while the text is being written; the jig ends it when the
   * editor reports back.
   */
  override canMoveToNextStage(): boolean {
    return false
  }
}
