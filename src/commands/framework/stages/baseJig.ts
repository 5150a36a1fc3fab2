import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { shortcutLetter } from '#common/page/typing.ts'
import { SettingType } from '#editor/settings/defaults.ts'
import type { Point } from '#geometry/base/types.ts'
import { JigLife } from './jigLife.ts'
import { getKeyDownKey, isEnter, isSpace, KEYBOARD_KEY } from '../input/keys.ts'
import { forgetPressElsewhere, isSecondPress } from './secondPress.ts'
import type { BaseVirtualStage } from './loopStage.ts'
import { type VirtualStageClass, virtualStages } from './virtualStages.ts'
import {
  type InputControls,
  InputMode,
  JigAcquireInputMode,
  type Keyword,
  type StepSource,
} from '../input/vocabulary.ts'

/** What a jig was waiting for, kept while an extra input interrupts it. */
export interface InputOptions {
  mode: JigAcquireInputMode
  controls: InputControls
  isUseSnap: boolean
}

/** Steps whose value is a place, a length or a direction seen from the start of the rubber band. */
const followsPointer = new Set([
  JigAcquireInputMode.Point,
  JigAcquireInputMode.Distance,
  JigAcquireInputMode.Angle,
  JigAcquireInputMode.GripPoint,
])

/**
 * The interactive part of a command: numbered steps that ask for points, values and selections, show what would come,
 * and end with a result. A concrete jig defines the hooks; what it asks for inside them never waits.
 */
export abstract class BaseJig<D = any> extends JigLife<D> {
  /** Kind of the extra input that interrupts the jig. */
  virtualStageType = ''
  private hosted?: BaseVirtualStage
  private interrupter?: VirtualStageClass
  private orthoTurned = false
  /** The preview goes on following the pointer while somebody types. */
  canMouseMoveWhenInput = false

  onSpace?(): void
  onEsc?(): void
  onCtrl?(released: boolean): void

  // ----- pointer -----

  /** Works out anew what is shown for the place of the pointer. */
  update(source?: StepSource): void {
    if (!this.isRunning) return
    this.inputViewController.readPoint = this.values.pointOf
    const virtual = this.virtualStage
    if (virtual) virtual.triggerStage('onUpdate', false, source)
    else this.onUpdate?.(this.currentStage, source)
    if (!this.isRunning) return
    const { acquireInputMode: mode, inputViewController: input } = this
    input.usePointFields?.(mode === JigAcquireInputMode.Point && this.usualFields === InputMode.INPUT)
    input.isValueAsked = this.values.isValueAsked
    input.askForText?.(mode === JigAcquireInputMode.String || mode === JigAcquireInputMode.Number)
    this.showSegment()
  }

  /** The rubber band with its length and angle. */
  private showSegment(): void {
    const { startPos, lastPos, acquireInputControls: controls, inputViewController: input } = this
    const isFollowing = followsPointer.has(this.acquireInputMode) && startPos && lastPos
    const line =
      isFollowing && controls.DrawAcquireInputLine
        ? { typeName: ObjectNameEnum.Line, ...lineBetween(startPos, lastPos), lineWeight: 0, lineType: 'DASHED' }
        : undefined
    if (line || this.previews.previewEntities.has(INPUT_LINE))
      this.setPreviewEntity(INPUT_LINE, line && { ...line, color: DEFAULT_COLOR.grey })
    if (!isFollowing || controls.HideDynamicInputInfo || controls.ReserveMessageOnly || this.view.middleEntered) return
    if (input.inputMode === InputMode.INPUT) return
    const { acquireInputMode: mode, offsetPos } = this
    if (mode !== JigAcquireInputMode.Distance && !controls.UseExtendLengthDynamicInput)
      input.updateDynamicAngle(startPos, lastPos, offsetPos, mode !== JigAcquireInputMode.Angle)
    if (mode !== JigAcquireInputMode.Angle)
      input.updateDynamicLength(
        startPos,
        lastPos,
        offsetPos,
        controls.UseExtendLengthDynamicInput ? (this.values.extendFrom ?? startPos) : undefined,
      )
  }

  /** The rubber band comes back with the next move, unless the step has switched it off. */
  removeAcquireInputLine(): void {
    this.setPreviewEntity(INPUT_LINE)
  }

  /** The preview stays where it is while coordinates are being typed. */
  get stopMove(): boolean {
    const { inputViewController: input } = this
    if (this.canMouseMoveWhenInput) return false
    return input.inputMode === InputMode.INPUT && !input.inputFromProgram && input.acquireString() !== ''
  }

  onMouseDown(event: PointerEvent): void {
    this.pointer.handlePress(event)
  }
  onMouseUp(event: PointerEvent): void {
    this.pointer.handleRelease(event)
  }
  onMouseMove(event: PointerEvent): void {
    if (this.view.middleEntered) return
    if (this.acquireInputMode === JigAcquireInputMode.SelectionSet) this.selection.move(event)
    else if (this.stopMove) return
    this.getPos(event)
    forgetPressElsewhere(this)
    this.update()
  }

  leftPress(event: PointerEvent): void {
    if (this.acquireInputMode === JigAcquireInputMode.SelectionSet) this.selection.press(event)
    else if (this.acquireInputMode !== JigAcquireInputMode.GripPoint) this.takePoint(event)
    else if (this.gripPreview.press(this.view, event)) {
      // Beside the grips of the preview a press means nothing.
      this.getPos(event)
      this.update()
    }
  }

  override cancelGripPointEdit(): boolean {
    const wasEditing = super.cancelGripPointEdit()
    if (wasEditing) this.endGripEdit()
    return wasEditing
  }
  private endGripEdit(): void {
    this.gripPreview.refresh()
    this.startPos = undefined
    this.resetStage()
  }
  protected takePoint(event: PointerEvent): void {
    const wanted = this.editor.snapOverrideView?.originSetting
    const pos = this.getPos(event, undefined, 'click')
    if (wanted && this.handleSnapOverrideRestore(wanted)) return
    if (isSecondPress(this)) return
    this.nextPos = this.inputViewController.getEndPos(this.startPos, pos)
    this.record('click', `${this.nextPos.x.toFixed(6)},${this.nextPos.y.toFixed(6)}`)
    this.goOn('click')
  }
  /** A snap that was asked for this point alone ends here. True when the click missed it, so that there is no point. */
  private handleSnapOverrideRestore(wanted: unknown): boolean {
    const { editor, originMousePos, mousePos } = this
    editor.snapOverrideView?.restoreSetting()
    this.repeatMessage()
    // "None" is a wish that every click fulfils.
    const isFree = Array.isArray(wanted) && !wanted.length
    return !isFree && originMousePos?.x === mousePos?.x && originMousePos?.y === mousePos?.y
  }

  /** With a value that was clicked or typed. A step that refuses it goes back to following the pointer. */
  protected goOn(source: StepSource): void {
    const point = this.nextPos ?? this.values.typed?.point
    // Where an entity was picked is no point of the drawing.
    if (point && this.acquireInputMode === JigAcquireInputMode.Point && this.pointer.isUseSnap)
      this.inputViewController.lastPoint = point
    const { currentStage, nextPos } = this
    const { signs } = this
    this.update(source)
    if (this.isRunning) this.moveToNextStepIfPossible(source)
    if (this.isRunning && nextPos && currentStage === this.currentStage) this.beginAngle(nextPos)
    this.sayWhatIsMissing(source, signs)
    this.values.forget()
  }
  /** Where nothing says from where an angle counts, the first click does, and a second one shows the angle. */
  private beginAngle(from: Point): void {
    if (this.acquireInputMode !== JigAcquireInputMode.Angle || this.startPos) return
    this.startPos = from
    this.inputViewController.setInputMode(InputMode.ANGLE)
    this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.second' }))
  }
  leftRelease(event: PointerEvent): void {
    if (this.acquireInputMode === JigAcquireInputMode.SelectionSet) this.selection.release(event)
    else if (this.gripPreview.isDragged(this.view, event)) this.takePoint(event)
    else if (!this.acquireInputControls.FocusUpdateTextDialog) this.inputViewController.inputFocus()
  }

  /** As stairs and symbols do until they are placed. */
  get isHolding(): boolean {
    const isAsked = this.acquireInputMode === JigAcquireInputMode.Point && !this.startPos
    return isAsked && (!this.previews.isEmpty || !this.modelContainer.isEmpty)
  }

  // ----- typing -----

  /** Enter, a right click, and Space where it means the same. */
  onEnter(source: StepSource = 'enter'): void {
    const { inputViewController: input } = this
    // What merely follows the pointer was not typed.
    const isLive = input.inputFromProgram && input.inputMode !== InputMode.INPUT
    const typed = isLive ? '' : input.acquireString()
    const text = typed || this.defaultText
    if (this.handleKeywords(typed) || (!typed && text && this.handleKeywords(text))) return
    const accepted = text && this.values.accept(text)
    if (accepted && accepted !== 'aimless') {
      this.record('input', text)
      input.clearAcquireInput()
      if (accepted === 'value') this.goOn(source)
      else this.update()
      return
    }
    // A proposal that is no value for the step only describes what an empty Enter does.
    if (!accepted && (!typed || typed === this.defaultText)) {
      // First, since a step that refuses says why, and says it again.
      input.clearAcquireInput()
      this.clearHint()
      this.enterEmpty(source)
      // The fields went with it; the next key needs them.
      this.update()
      return
    }
    input.clearAcquireInput()
    // The pointer isn't held to what was refused.
    input.unlock()
    this.handleInputBox()
    if (accepted) this.setHint(this.text('tips.noDirection'))
    else if (!this.selectByWord(typed)) this.setHint(this.text('noun.inputErr'))
    this.update()
  }

  private enterEmpty(source: StepSource): void {
    this.record('enter')
    if (this.acquireInputMode === JigAcquireInputMode.SelectionSet && !this.drawing.selectSet.getSelectNum()) {
      const { canSelectAllByEnter, cancelWithoutSelection } = this.selection.options
      if (canSelectAllByEnter && this.selection.selectAll()) this.moveToNextStepIfPossible(source)
      else if (cancelWithoutSelection) {
        this.cancel()
        this.addHistroy(this.text('tips.select.none'))
      } else if (canSelectAllByEnter) this.onNothingSelected()
      if (canSelectAllByEnter || cancelWithoutSelection) return
    }
    const { signs } = this
    const { operationHistory } = this.drawing
    const last = operationHistory.actions.at(-1)
    this.onEnterEmpty(source)
    this.sayWhatIsMissing(source, signs)
    // Whoever ends a command without having made anything hears what he hears when he breaks it off.
    if (this.isFruitless && operationHistory.actions.at(-1) === last)
      this.inputViewController.addHistroy(this.text('noun.cancel'), false)
  }

  /** Enter with nothing typed and no keyword to choose. What was selected is the answer, also where an Enter would cancel. */
  onEnterEmpty(source: StepSource = 'enter'): void {
    const isChosen =
      this.acquireInputMode === JigAcquireInputMode.SelectionSet && this.drawing.selectSet.getSelectNum() > 0
    if (this.acquireInputControls.PressEnterToCancelJig && !isChosen) this.cancel()
    else this.moveToNextStepIfPossible(source)
  }

  /** Answers to a selection prompt: everything, the selection before this one, what was drawn last. */
  private selectByWord(text: string): boolean {
    if (this.acquireInputMode !== JigAcquireInputMode.SelectionSet) return false
    const word = text.toUpperCase()
    if (word === 'ALL') return this.selection.selectAll()
    if (word !== 'P' && word !== 'L') return false
    if (!this.selection.pickLastSelection(word === 'L')) {
      const text = this.text('tips.lastSelectSetEmpty')
      this.setHint(text)
      this.addHistroy(text)
    }
    return true
  }

  /** True when the jig used the key. */
  onKeyDown(event: KeyboardEvent): boolean {
    if (!this.isRunning) return false
    this.view.placePress = undefined
    const key = getKeyDownKey(event)
    if (key === KEYBOARD_KEY.SHIFT && !event.repeat) this.onShift(false)
    if (key === KEYBOARD_KEY.CTRL && !event.repeat) this.onCtrl?.(false)
    if (shortcutLetter(event) === 'a' && this.acquireInputMode === JigAcquireInputMode.SelectionSet) {
      this.selection.selectAll()
      return true
    }
    if (event.ctrlKey || event.altKey || event.metaKey) return false
    if (isEnter(event) || (isSpace(event) && this.acquireInputControls.TreatSpaceAsEnter)) {
      // A key that is held down answers one question.
      if (!event.repeat) this.onEnter()
    } else if (isSpace(event) && this.onSpace) this.onSpace()
    else if (key === KEYBOARD_KEY.TAB) this.onTab()
    else return false
    return true
  }

  onKeyUp(event: KeyboardEvent): void {
    if (!this.inputViewController.handleKeyUp(event)) return
    const key = getKeyDownKey(event)
    if (key === KEYBOARD_KEY.SHIFT) this.onShift(true)
    else if (key === KEYBOARD_KEY.CTRL) this.onCtrl?.(true)
  }

  /** Shift turns ortho over while it is held, where it isn't taking things out of a selection. */
  onShift(released: boolean): void {
    const isOn = !released && Boolean(this.cmd?.pressShiftToSwitchOrtho && this.startPos)
    if (isOn === this.orthoTurned) return
    this.orthoTurned = isOn
    this.editor.switchActiveByType(SettingType.ortho)
    if (!this.isRunning) return
    this.findPointer()
    this.update()
  }

  /** The pointer may stand for another point than before, though it hasn't moved. */
  protected override findPointer(): void {
    const { cachedMouseEvent } = this.view
    if (cachedMouseEvent && !this.stopMove) this.getPos(cachedMouseEvent)
  }

  /** From length to angle and back. */
  onTab(): void {
    const { inputViewController: input, acquireInputControls: controls } = this
    if (!this.startPos || controls.OppositeCorner) {
      input.switchFocus(this.acquireInputMode === JigAcquireInputMode.Point)
      return
    }
    // A single digit doesn't hold the pointer yet: it might have begun a keyword.
    if (!input.inputFromProgram) input.lock()
    // Of a distance or an angle there is one field alone: what is typed next takes the place of what stands there.
    if (this.acquireInputMode === JigAcquireInputMode.Distance || this.acquireInputMode === JigAcquireInputMode.Angle) {
      input.inputFocus()
      this.setSelectionRange(0, input.acquireString().length)
      return
    }
    if (controls.UseExtendLengthDynamicInput)
      input.setInputMode(input.inputMode === InputMode.LENGTH ? InputMode.EXTEND_LENGTH : InputMode.LENGTH)
    else if (input.inputMode === InputMode.LENGTH) input.setInputMode(InputMode.ANGLE)
    else if (input.inputMode === InputMode.ANGLE) input.setInputMode(InputMode.LENGTH)
    input.inputFocus()
    this.update()
  }

  pressKeyEsc(): void {
    if (!this.isRunning) return
    const { inputViewController: input } = this
    if (!input.dynamicInput() && input.commandLineView.angleLock) {
      input.unlock()
      this.update()
    } else if (this.selection.closeWindow()) return
    else if (this.cancelGripPointEdit()) return
    else if (this.interrupter && this.hosted) this.hosted.jumpStage(this.hosted.maxStage)
    else if (this.onEsc) this.onEsc()
    else this.cancel()
  }

  // ----- an extra input in between -----

  /** Only where a place is wanted; anywhere else the letters may be a name. */
  get virtualStageHotkeys(): readonly Keyword[] {
    if (this.virtualStageType || !followsPointer.has(this.acquireInputMode)) return []
    const handle = (type: string) => {
      this.virtualStageType = type
      this.update()
    }
    return [{ intlId: 'cmd.tempTrack', abbreviation: 'TT', value: 'tempTrack', handle }]
  }

  /** Asks for something of the jig's own in between. The present step then begins again, also after Esc. */
  interrupt(Stage: VirtualStageClass): void {
    this.hosted?.cancel()
    this.hosted = undefined
    this.interrupter = Stage
    this.virtualStageType = 'own'
    this.update()
  }

  /** The stage that interrupts the jig; it starts when it is first asked for. */
  get virtualStage(): BaseVirtualStage | undefined {
    const Stage = this.interrupter ?? virtualStages[this.virtualStageType]
    if (!Stage) return undefined
    if (this.hosted) return this.hosted
    const stage = new Stage(this, this.view, this.intl, {
      onEndStage: () => {
        this.hosted = undefined
        this.interrupter = undefined
        this.virtualStageType = ''
        try {
          this.resetAcquireInput()
          this.fillAcquireInputOptions(stage.originAcquireInputOptions)
        } finally {
          this.beginStage(this.currentStage, true)
          this.update()
        }
      },
    })
    this.hosted = stage
    stage.triggerStage('onStartStage')
    return stage
  }

  override moveToNextStepIfPossible(source: StepSource): void {
    const virtual = this.virtualStage
    if (!virtual && this.gripPreview.isEditing) this.endGripEdit()
    else if (!virtual) super.moveToNextStepIfPossible(source)
    else if (!virtual.canMoveToNextStage || virtual.canMoveToNextStage(virtual.currentStage, source))
      virtual.triggerStage('onStopStage')
  }

  getAcquireInputOptions(): InputOptions {
    return {
      mode: this.acquireInputMode,
      controls: { ...this.acquireInputControls },
      isUseSnap: this.pointer.isUseSnap,
    }
  }
  fillAcquireInputOptions({ mode, controls, isUseSnap }: InputOptions): void {
    this.values.mode = mode
    this.setUserInputControls(controls)
    this.setIsUseSnapControls(isUseSnap)
  }
  resetAcquireInput(): void {
    this.values.reset()
    this.inputViewController.resetStatus()
    this.inputViewController.setInputMode(this.usualFields)
  }

  override cleanup(): void {
    this.hosted?.cancel()
    this.hosted = undefined
    this.interrupter = undefined
    this.virtualStageType = ''
    this.onShift(true)
    super.cleanup()
  }
}

const INPUT_LINE = 'acquireInputLine'

const lineBetween = (from: Point, to: Point) => ({ x1: from.x, y1: from.y, x2: to.x, y2: to.y })
