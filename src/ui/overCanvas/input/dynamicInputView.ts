import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { EditorHost } from '#commands/framework/host.ts'
import type { HintType, ShownKeyword } from '#commands/framework/input/inputPort.ts'
import { InputMode } from '#commands/framework/input/vocabulary.ts'
import { AngleLengthElement, type ShownAngle } from './angleLengthElement.ts'
import { BaseInputView } from './baseInputView.ts'
import { DynamicInputBox } from './dynamicInputBox.ts'
import { placeOfAngle, placeOfLength, TWO_FIELDS } from './fieldPlaces.ts'
import type { InputSource, TextField } from './textField.ts'

/** From the pointer to the lower edge of a prompt above it, in pixels. */
const ABOVE = 46

/** What the user types at the cursor. */
export class DynamicInputView extends BaseInputView {
  readonly box: DynamicInputBox
  readonly angleLength: AngleLengthElement
  private message = ''
  private pointer: Point = { x: 0, y: 0 }
  /** By the command line. */
  private covered?: Bbox
  private prompt?: Bbox
  private isHolding = false

  constructor(
    editor: EditorHost,
    owner: HTMLElement,
    /** Width and height of the canvas in pixels. */
    private readonly size: () => Point,
    /** What lies over the canvas, and over the prompt. */
    private readonly panels: () => readonly Bbox[],
  ) {
    super(editor)
    this.box = new DynamicInputBox(owner.ownerDocument)
    this.angleLength = new AngleLengthElement(owner.ownerDocument)
    owner.append(this.angleLength.el, this.box.el)
  }

  /** Runs whenever the user has changed a text. */
  setInputHandler(handle: (hadText: boolean) => void): void {
    this.box.edgesText.onTyped.addEventListener((hadText) => {
      this.goOnAfterComma()
      handle(hadText)
    })
    this.box.edgesText2?.onTyped.addEventListener(handle)
    this.angleLength.onTyped.addEventListener((_mode, hadText) => handle(hadText))
  }

  /** The field that takes typing. */
  get field(): TextField {
    const { edgesText, edgesText2 } = this.box
    if (this.inputMode !== InputMode.INPUT && !this.angleLength.isHidden) return this.angleLength.activeField
    return this.secondField && edgesText2?.hasFocus ? edgesText2 : edgesText
  }

  // ----- a field for each coordinate -----

  private get secondField(): TextField | undefined {
    const { edgesText2 } = this.box
    return edgesText2?.hidden ? undefined : edgesText2
  }
  usePointFields(on: boolean): void {
    const { edgesText2 } = this.box
    if (edgesText2) edgesText2.hidden = !on || this.inputMode !== InputMode.INPUT
  }
  /** False when there is only one. */
  switchField(): boolean {
    const { secondField } = this
    const next = secondField?.hasFocus ? this.box.edgesText : secondField
    next?.focus(true)
    return next !== undefined
  }
  private goOnAfterComma(): void {
    const { edgesText } = this.box
    if (!this.secondField || edgesText.isComposing || !/[,，]$/.test(edgesText.value)) return
    edgesText.set(edgesText.value.slice(0, -1), false)
    this.secondField.focus(true)
  }

  get source(): InputSource {
    return this.secondField?.source === 'user' ? 'user' : this.field.source
  }

  getInputSource(): InputSource {
    return this.source
  }

  getInputValue(clear = false): string {
    const second = this.secondField?.value
    const text = second ? `${this.box.edgesText.value},${second}` : this.field.value
    if (clear) this.setInputValue('')
    return text
  }
  setInputValue(text: string, isProgram = true): void {
    this.field.set(text, isProgram)
  }

  override setInputMode(mode: InputMode): void {
    super.setInputMode(mode)
    if (mode === InputMode.INPUT) this.angleLength.hide()
    else this.angleLength.activate(mode)
    this.box.edgesText.hidden = mode !== InputMode.INPUT
    if (mode !== InputMode.INPUT) this.usePointFields(false)
  }

  // ----- where it stands -----

  /**
   * Below the pointer; where there is no room, or the bar covers the edge, above it and its angle. What hangs on the
   * pointer needs that place: then the prompt is short, and stands on the other side. A panel sends it across.
   */
  updateDynamicPos(pointer: Point, covered?: Bbox, isHolding = this.isHolding): void {
    this.pointer = pointer
    this.covered = covered
    this.isHolding = isHolding
    const { box } = this
    box.isBrief = isHolding
    const { x, y } = pointer
    const { x: width, y: height } = this.size()
    const room = Math.max(90, box.width + 10)
    const right = Math.min(x, width - room)
    const before = Math.max(0, x - 20 - box.width)
    const areaAt = (left: number): Bbox => {
      const isOver = covered && left + room > covered.minX && left < covered.maxX && y < covered.maxY
      const lowest = (isOver ? covered.minY : height - 10) - 20 - box.messageHeight
      const above = Math.max(0, y - ABOVE - box.messageHeight)
      const minY = 10 + (isHolding || y > lowest ? Math.min(above, lowest) : y)
      return { minX: left + 10, minY, maxX: left + 10 + box.width, maxY: minY + box.messageHeight }
    }
    const areas = (isHolding ? [before, right] : [right, before]).map(areaAt)
    const panels = this.panels()
    this.prompt = areas.find((area) => !panels.some((panel) => boxesMeet(panel, area))) ?? areas[0]
    box.updatePos({ x: this.prompt.minX, y: this.prompt.minY })
  }

  /** What the fields keep clear of. */
  private get taken(): Bbox[] {
    const { box, prompt, covered } = this
    return [box.isShown ? prompt : undefined, covered].filter((area) => area !== undefined)
  }

  renderAngle(text: string, offsetPos: Point, angle: ShownAngle): void {
    this.angleLength.setAngleContent(text, placeOfAngle(offsetPos, this.taken, this.size()), angle)
  }

  renderLength(content: Parameters<AngleLengthElement['setLengthContent']>[0], start: Point, end: Point): void {
    const height = content.extendLengthText === undefined ? undefined : TWO_FIELDS
    this.angleLength.setLengthContent(content, placeOfLength(start, end, this.taken, this.size(), height))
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
    // It makes the prompt higher, which may stand above the pointer.
    if (this.box.isShown) this.updateDynamicPos(this.pointer, this.covered)
  }

  show(): void {
    this.box.isShown = true
  }
  hide(): void {
    this.box.isShown = false
    this.angleLength.hide()
  }
  /** Nothing typed. */
  reset(): void {
    this.box.edgesText.set('')
    this.box.edgesText2?.set('')
    this.angleLength.reset()
    this.box.updateHint('')
  }

  destroy(): void {
    this.box.el.remove()
    this.angleLength.el.remove()
  }
}
