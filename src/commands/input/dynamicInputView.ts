/*
 * Joins the box at the cursor and the fields beside a segment into one place for typing. The input
 * mode decides which text field is read and written, so callers need not know where the user
 * types. Messages and hints go to the box alone, while the render methods fill and place the
 * fields of the segment. Positions are canvas pixels, and the canvas size is asked for anew at
 * each placement.
 */
import type { Point } from '#geometry/types.ts'
import { midPoint } from '#geometry/vec.ts'
import type { HintType, ShownKeyword } from '../framework/inputPort.ts'
import { InputMode } from '../framework/vocabulary.ts'
import { AngleLengthElement } from './angleLengthElement.ts'
import { DynamicInputBox } from './dynamicInputBox.ts'
import type { InputSource, TextField } from './textField.ts'

/** What the user types at the cursor. */
export class DynamicInputView {
  readonly box: DynamicInputBox
  readonly angleLength: AngleLengthElement
  inputMode: InputMode = InputMode.INPUT
  private message = ''

  constructor(
    owner: HTMLElement,
    /** Width and height of the canvas in pixels. */
    private readonly size: () => Point,
  ) {
    this.box = new DynamicInputBox(owner.ownerDocument)
    this.angleLength = new AngleLengthElement(owner.ownerDocument)
    owner.append(this.angleLength.el, this.box.el)
  }

  /** Runs whenever the user has changed a text. */
  setInputHandler(handle: (hadText: boolean) => void): void {
    this.box.edgesText.onTyped.addEventListener(handle)
    this.angleLength.onTyped.addEventListener((_mode, hadText) => handle(hadText))
  }

  /** The field that takes typing. */
  get field(): TextField {
    // In a mode other than INPUT the box still serves until a render call has shown one of the
    // segment's fields.
    return this.inputMode === InputMode.INPUT || this.angleLength.isHidden
      ? this.box.edgesText
      : this.angleLength.activeField
  }

  get source(): InputSource {
    return this.field.source
  }

  getInputValue(clear = false): string {
    const text = this.field.value
    // The text has to be read first, because clearing writes to the same field.
    if (clear) this.setInputValue('')
    return text
  }
  setInputValue(text: string, isProgram = true): void {
    this.field.set(text, isProgram)
  }

  setInputMode(mode: InputMode): void {
    this.inputMode = mode
    // Activating a field doesn't show it; that happens at the next renderAngle or renderLength.
    if (mode === InputMode.INPUT) this.angleLength.hide()
    else this.angleLength.activate(mode)
    this.box.edgesText.hidden = mode !== InputMode.INPUT
  }

  // ----- where it stands -----

  updateDynamicPos({ x, y }: Point): void {
    const { x: width, y: height } = this.size()
    // Leaves room at the right and lower edges: on a canvas 800 wide, an x of 750 becomes 710.
    this.box.updatePos({ x: Math.min(x, width - 90), y: Math.min(y, height - 30 - this.box.messageHeight) })
  }

  renderAngle(text: string, offsetPos: Point): void {
    this.angleLength.setAngleContent(text, { x: offsetPos.x + 14, y: offsetPos.y - 30 }, this.size())
  }

  /** Halfway along the segment. */
  renderLength(content: Parameters<AngleLengthElement['setLengthContent']>[0], start: Point, end: Point): void {
    const { x, y } = midPoint(start, end)
    // Half of the field's width of 72 is 36, which centres it: a middle at (200, 150) puts it at
    // (164, 158).
    this.angleLength.setLengthContent(content, { x: x - 36, y: y + 8 }, this.size())
  }

  // ----- messages -----

  updateContent(message: string, keyWords?: readonly ShownKeyword[]): void {
    this.message = message
    this.box.updateContent(message, keyWords)
  }
  getMessage(): string {
    return this.message
  }
  updateHint(hint: string, type?: HintType): void {
    this.box.updateHint(hint, type)
  }

  show(): void {
    this.box.isShown = true
  }
  hide(): void {
    this.box.isShown = false
    // These fields are no children of the box, so they must be hidden separately, and show()
    // doesn't bring them back.
    this.angleLength.hide()
  }
  /** Nothing typed. */
  reset(): void {
    this.box.edgesText.set('')
    this.angleLength.reset()
    this.box.updateHint('')
  }

  destroy(): void {
    this.box.el.remove()
    this.angleLength.el.remove()
  }
}
