/*
 * Joins the command line, the input at the cursor and the locks of one editor behind a single
 * port. Prompts go out to both views. What is typed at the cursor may first hold the pointer;
 * then, as with text typed in the bar, it is announced without its content, which listeners fetch
 * with acquireString. Pointer moves, a resized bar and new messages lead to placing the box at the
 * cursor again. onJigStart opens the asking, onJigEnd drops locks, readers and texts, and onCmdEnd
 * brings back the idle prompt.
 */
import { normalizeDegrees } from '#common/numbers/angles.ts'
import { getDegreeToParser } from '#common/numbers/angleUnits.ts'
import { EventManager } from '#common/events.ts'
import { getDecimalToParser } from '#common/numbers/linearUnits.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { distance, polar } from '#geometry/base/vec.ts'
import type { EditorHost } from '#commands/framework/host.ts'
import type { HintType, InputPort, KeywordMenu, ShownKeyword, TypedPoint } from '#commands/framework/input/inputPort.ts'
import { InputMode } from '#commands/framework/input/vocabulary.ts'
import { InputLocks } from '#commands/input/locks.ts'
import type { ParsedInput } from '#commands/input/parse.ts'
import { InputType } from './baseInputView.ts'
import type { CommandLineBox } from './commandLineBox.ts'
import { CommandLineView } from './commandLineView.ts'
import { KeywordContextMenuView } from '../menus/keywordContextMenu.ts'
import { SnapInfoBox } from '../snapInfoBox.ts'
import { DynamicInputView } from './dynamicInputView.ts'
import './input.css'
import { setThemeMode } from './themeMode.ts'
import type { TextField } from './textField.ts'
import { swallowEnterBehind, TypingKeys } from './typingKeys.ts'

/**
 * Both precisions are fallbacks for drawings whose variables don't set their own.
 */
const LENGTH_PRECISION = 4
const ANGLE_PRECISION = 2
/** In milliseconds. */
const PANELS_KEPT = 250

/**
 * Merges the property into the shared interface for the type checker alone; nothing happens here
 * at run time.
 */
declare module '#common/feature.ts' {
  interface FeatureHosts {
    input: InputViewController
  }
}

/** The command line and the input at the cursor of one editor, and the only way to both. */
export class InputViewController implements InputPort {
  inputMode: InputMode = InputMode.INPUT
  readonly events = {
    onInputModeChanged: new EventManager<[InputMode]>(),
    onClickKeyWord: new EventManager<[string]>(),
    onTyped: new EventManager(),
  }
  readonly snapInfo: SnapInfoBox
  readonly commandLineView: CommandLineView
  readonly dynamicInputView: DynamicInputView
  private readonly locks: InputLocks
  private readonly keys: TypingKeys
  /** The prompt while nothing runs. */
  private initInfo = ''
  /** Enters the history when the next prompt takes its place. */
  private lastHistroy = ''
  /**
   * Turns a typed point into a position while lock works out what to hold. It belongs to one step
   * and is dropped by resetStatus, as is isValueAsked; without it a typed point locks no position.
   */
  readPoint?: (typed: TypedPoint) => Point
  isValueAsked?: boolean
  lastPoint?: Point
  /** The length that an extension is added to. */
  private extendedFrom?: number
  /** The pointer in canvas pixels, once it was there. */
  private pointer?: Point
  /**
   * Measured on first use and kept until the canvas transform changes, so that pointer moves don't
   * cause a layout.
   */
  private size?: Point
  private panels: { areas: readonly Bbox[]; until: number } = { areas: [], until: 0 }
  private isEnabled = true
  /** Commands that only switch something ask for nothing. */
  private isAsking = false

  constructor(readonly editor: EditorHost) {
    const view = editor.drawingView
    const owner = view.canvasElement.parentElement as HTMLElement
    this.snapInfo = new SnapInfoBox(view)
    // Passed as a function, since the user's axes may be turned later and the angle has to be the
    // current one at each use. The getters for canvas size and panels below are handed over in the
    // same way.
    this.locks = new InputLocks(() => view.coordinate.currentAngle)
    this.dynamicInputView = new DynamicInputView(
      editor,
      owner,
      () => this.canvasSize,
      () => this.panelAreas,
    )
    this.commandLineView = new CommandLineView(editor, owner)
    // The title of a choice holds its abbreviation, so that is what listeners receive, not the
    // words shown. currentTarget is the whole item even when the click hit the span with the
    // letters.
    this.commandLineView.setClickInfoEvent(({ currentTarget }) =>
      this.events.onClickKeyWord.dispatch((currentTarget as HTMLElement).title),
    )
    this.dynamicInputView.setInputHandler((hadText) => this.onTyped(hadText))
    this.commandLineBox.edgesText.onTyped.addEventListener(() => this.typed())
    // A longer prompt makes the bar higher, also under a pointer that rests.
    this.commandLineBox.resized.addEventListener(() => this.follow())
    this.nameFields()
    this.followIdlePrompt()
    this.keys = new TypingKeys(this)
    view.pageEvents.onKeyDown.addEventListener((event) => this.keys.onKeyDown(event))
    view.events.onMouseMove.addEventListener((event) => this.follow(view.getOriginPosByEvent(event)))
    view.viewEvents.canvasTransformChanged.addEventListener(() => {
      this.size = undefined
    })
    // Starts in the same state as after a command: no name, no hint, the idle prompt, and a bar
    // shown according to the settings. It needs both views, so it comes last.
    this.onCmdEnd()
  }

  get commandLineBox(): CommandLineBox {
    return this.commandLineView.getWidget()
  }

  /** For whoever hears the page read out: what a field is for, and what the command asks. */
  private nameFields(): void {
    const { angleLength, box } = this.dynamicInputView
    const { ANGLE, EXTEND_LENGTH, LENGTH } = angleLength.fields
    const line = this.text('cmd.switchCommandBar')
    const names: readonly [string, ...(TextField | undefined)[]][] = [
      [line, this.commandLineBox.edgesText, box.edgesText, box.edgesText2],
      [`${line}: ${this.text('word.angle')}`, ANGLE],
      [`${line}: ${this.text('word.length')}`, LENGTH, EXTEND_LENGTH],
    ]
    // The second line at the cursor exists only where its feature is switched on, so missing
    // fields are skipped.
    for (const [name, ...fields] of names) for (const field of fields) if (field) field.name = name
    this.commandLineBox.inputInfo.setAttribute('role', 'status')
  }

  /** The invitation to type makes room for whoever does. */
  private followIdlePrompt(): void {
    const { el } = this.commandLineBox.edgesText
    const show = (text: string) => {
      // While a command runs, the prompt is its own and neither click nor blur may replace it. The
      // text goes straight to the bar, past updateCommandLineContent, so the invitation doesn't
      // get into the history.
      if (!this.editor.activeCmd) this.commandLineBox.updateMessage(text)
    }
    el.addEventListener('click', () => show(''))
    el.addEventListener('blur', () => show(this.idlePrompt))
  }
  private get idlePrompt(): string {
    return this.initInfo || this.text('tips.typeCommand')
  }

  /** The corner, where the page begins, is the place of panels. */
  private get offsetPos(): Point {
    // Until the pointer has been over the canvas, the middle stands in for it: 500, 300 on a
    // canvas of 1000 by 600.
    const { x, y } = this.canvasSize
    return this.pointer ?? { x: x / 2, y: y / 2 }
  }
  private get canvasSize(): Point {
    const { canvasElement: canvas } = this.editor.drawingView
    this.size ??= { x: canvas.clientWidth, y: canvas.clientHeight }
    return this.size
  }
  /** Panels move seldom, and asking the page where they are at every move would be dear. */
  private get panelAreas(): readonly Bbox[] {
    const now = performance.now()
    // Areas are measured again at the first request after they have run out, so a panel that was
    // moved may be taken for its old place for up to PANELS_KEPT. They are relative to the canvas,
    // like the pointer.
    if (now > this.panels.until) {
      const { canvasElement: canvas } = this.editor.drawingView
      const { left, top } = canvas.getBoundingClientRect()
      const areas = Array.from(canvas.ownerDocument.querySelectorAll('.floating-panel'), (panel): Bbox => {
        const box = panel.getBoundingClientRect()
        return { minX: box.left - left, minY: box.top - top, maxX: box.right - left, maxY: box.bottom - top }
      })
      this.panels = { areas, until: now + PANELS_KEPT }
    }
    return this.panels.areas
  }
  /**
   * Called without a pixel, it places the box again at the last known one. A hidden box isn't
   * moved, but the pointer is still remembered, and showDynamicInputBox uses it later.
   */
  private follow(pixel = this.pointer): void {
    this.pointer = pixel
    if (this.dynamicInputView.box.isShown) this.placeDynamicInput()
  }
  private placeDynamicInput(): void {
    const { x, y } = this.canvasSize
    const isHolding = this.editor.activeCmd?.isHolding ?? false
    this.dynamicInputView.updateDynamicPos(this.offsetPos, this.commandLineBox.areaIn(x, y), isHolding)
  }
  private text(id: string): string {
    return this.editor.intl.formatMessage(id)
  }

  /** Switches both views off, as for looking through versions. */
  toggleEnable(on: boolean): void {
    // Has to be set first: updateCommandBar reads it for the bar, and showDynamicInputBox refuses
    // to open while it is false, even in the middle of a step.
    this.isEnabled = on
    if (!on) this.dynamicInputView.hide()
    this.updateCommandBar()
  }
  get enabled(): boolean {
    return this.isEnabled
  }
  /** Follows the settings. */
  updateCommandBar(): void {
    // The bar needs both the switch and the user's setting. The box at the cursor has its own
    // setting and comes back here only while a step is asking.
    this.commandLineBox.el.hidden = !this.isEnabled || !this.editor.systemSetting.basicSystemSetting.regular.commandBar
    if (!this.dynamicInput()) this.dynamicInputView.hide()
    else if (this.isAsking) this.showDynamicInputBox()
  }
  /** The drawing is closed, and the place where the views stood is for the next one. */
  destroy(): void {
    this.dynamicInputView.destroy()
    this.snapInfo.destroy()
    this.commandLineBox.el.remove()
  }

  createKeywordMenu(): KeywordMenu {
    return new KeywordContextMenuView(this.editor.drawingView)
  }

  // ----- life of a command -----

  onJigStart(title?: string): void {
    this.isAsking = true
    // Where a panel asks for everything, no step has a prompt, and the invitation to type is out of place.
    this.commandLineBox.updateMessage('')
    const { activeCmdSpec } = this.editor
    // A title counts only while a command is known; otherwise the name is emptied. Without a
    // title, the message id is made from the command, as 'cmd.line' for 'line'.
    this.commandLineBox.setCommandName(activeCmdSpec ? this.text(title ?? `cmd.${activeCmdSpec.cmd}`) : '')
    this.showDynamicInputBox()
  }
  onJigEnd(): void {
    this.isAsking = false
    // Takes back what the step has set: locks, typed text, hint, and the ways to read a point or
    // value. The mode changes afterwards, so its listeners find the locks already released.
    this.resetStatus()
    this.setInputMode(InputMode.INPUT)
    this.askForText(false)
    this.dynamicInputView.updateContent('')
    this.dynamicInputView.hide()
  }
  onCmdEnd(): void {
    this.commandLineBox.setCommandName('')
    this.clearCommandLineHint()
    // This call moves the last prompt of the command into the history and keeps the idle one as
    // the next entry. Emptying lastHistroy must therefore come after it, or the last prompt would
    // be lost and the idle one recorded.
    this.updateCommandLineContent(this.idlePrompt)
    // Nobody asked for anything.
    this.lastHistroy = ''
    this.updateCommandBar()
    // The editor still knows the command that is just ending.
    this.dynamicInputView.hide()
  }
  setInitInfo(text: string): void {
    this.initInfo = text
  }
  resetStatus(): void {
    this.unlock()
    this.clearAcquireInput()
    this.clearCommandLineHint()
    this.readPoint = undefined
    this.isValueAsked = undefined
  }

  // ----- prompts -----

  setInputMode(mode?: InputMode, commandLineMessage?: string, dynamicInputMessage?: string): void {
    // Without a mode the current one stays, no event goes out, and both views are given it again.
    // Listeners run before the new texts are shown and before the locks below are cleared.
    if (mode) {
      this.inputMode = mode
      this.events.onInputModeChanged.dispatch(mode)
    }
    if (commandLineMessage !== undefined) this.updateCommandLineContent(commandLineMessage)
    if (dynamicInputMessage !== undefined) this.updateDynamicContent(dynamicInputMessage)
    // In this mode neither angle nor length is typed on its own, so both are released. A locked
    // position stays until unlock or the next lock.
    if (this.inputMode === InputMode.INPUT) {
      this.locks.angle = undefined
      this.locks.length = undefined
    }
    this.commandLineView.setInputMode(this.inputMode)
    this.dynamicInputView.setInputMode(this.inputMode)
  }

  updateCommandLineContent(
    content: string,
    keyWords: readonly ShownKeyword[] = [],
    defaultValue?: string,
    endMessage?: string,
  ): void {
    this.commandLineBox.updateMessage(content, keyWords, defaultValue, endMessage)
    // Still the previous prompt, which is replaced only at the end of this method. A prompt thus
    // enters the history once it is over, and an empty one is left out.
    if (this.lastHistroy) this.commandLineBox.addHistroy(this.lastHistroy)
    const choices = ` [${keyWords.map(({ title }) => title).join('/')}] `
    // Most prompts end with their choices, and don't say so.
    const prompt = content.includes('[]') ? content : `${content.trimEnd()}[]`
    // 'Next point' with Close and Undo is kept as 'Next point [Close/Undo] '. The bar builds its
    // choices as elements, so the history needs this plain text of its own.
    this.lastHistroy = keyWords.length ? prompt.replace('[]', choices) : content
  }
  addHistroy(text: string, isNews = true): void {
    this.commandLineBox.addHistroy(text)
    // An open history already shows the new line, so it pops up only while the list is closed.
    if (isNews && this.commandLineBox.histroyList.hidden) this.commandLineBox.pop(text)
  }
  updateDynamicContent(message: string, keyWords?: readonly ShownKeyword[]): void {
    this.dynamicInputView.updateContent(message, keyWords)
    // Another message can change the size of the box, so its place is worked out again even if the
    // pointer rests.
    this.follow()
  }
  getWidget(): CommandLineBox {
    return this.commandLineBox
  }
  getDynamicMessage(): string {
    return this.dynamicInputView.getMessage()
  }
  updateDynamicHint(hint: string, type?: HintType): void {
    this.dynamicInputView.updateHint(hint, type)
  }
  clearDynamicHint(): void {
    // Updating a hint measures the box, which is spared when there is none to remove.
    if (!this.dynamicInputView.box.hasHint) return
    this.updateDynamicHint('')
  }
  updateCommandLineHint(hint: string, type?: HintType): void {
    this.commandLineBox.setHint(hint, type)
  }
  clearCommandLineHint(): void {
    this.updateCommandLineHint('')
  }

  // ----- what is typed -----

  dynamicInput(): boolean {
    return this.editor.systemSetting.dynamicInputSetting.isActive
  }

  /** The field that takes the next key. */
  get field() {
    const { edgesText } = this.commandLineBox
    // The answer changes with focus and settings, so a method that works on one field in several
    // steps should fetch it once, as setEdgesTextInput does.
    return !this.dynamicInput() || edgesText.hasFocus ? edgesText : this.dynamicInputView.field
  }

  getEdgesTextInput(): string {
    // Text in the bar goes first; the field at the cursor is asked only when the bar is empty and
    // dynamic input is on.
    return this.commandLineView.getInputValue() || (this.dynamicInput() ? this.dynamicInputView.getInputValue() : '')
  }
  acquireString(clear = false): string {
    const text = this.getEdgesTextInput()
    if (clear) this.clearAcquireInput()
    return text
  }
  setEdgesTextInput(text: string, isProgram = true): void {
    const { field } = this
    // A hidden element can't take the focus, so the field is shown before anything else is done
    // with it.
    field.hidden = false
    field.set(text, isProgram)
    field.wantsKeyboard()
    field.focus(isProgram)
  }
  setSelectionRange(start: number, end: number): void {
    this.field.el.setSelectionRange(start, end)
  }
  clearAcquireInput(): void {
    this.commandLineBox.edgesText.set('')
    this.dynamicInputView.reset()
    // The hot key was found from the text that is now gone, so it goes too.
    this.editor.hotKeySetting.currentHotkey = undefined
  }
  getDynamicInputSource() {
    return this.dynamicInputView.source
  }
  get inputFromProgram(): boolean {
    // Anything typed in the bar is the user's, and so is a value at the cursor once an angle or
    // length is locked, whatever its source says.
    if (!this.dynamicInput() || this.commandLineBox.edgesText.value) return false
    return (
      this.getDynamicInputSource() === 'program' && this.locks.angle === undefined && this.locks.length === undefined
    )
  }

  /** A first letter may begin a keyword; what is longer holds the pointer. */
  private onTyped(hadText: boolean): void {
    // Typing 12 holds nothing at the 1, since the field was empty before, and locks at the 2.
    // Emptying the field frees the pointer again. The locks are settled before typed tells the
    // listeners.
    const { field } = this.dynamicInputView
    if (!field.value) {
      this.unlock()
      field.set('')
    } else if (hadText) this.lock()
    this.typed()
  }
  private typed(): void {
    const { activeCmd, hotKeySetting } = this.editor
    // A command takes some letters at once, and the input method would write them a second time.
    if (activeCmd && this.field.isComposing) return
    const text = this.getEdgesTextInput()
    if (!activeCmd) {
      // Without a command the text is matched against the hot keys at every change, so the hot key
      // on record fits what stands in the field now.
      hotKeySetting.currentHotkey = hotKeySetting.find(text)
      this.clearCommandLineHint()
      // What was begun at the cursor has been taken back.
      if (!text) this.hideDynamicInput()
    }
    this.events.onTyped.dispatch()
    // The text is read again after the listeners ran. If it differs, one of them has taken it at
    // once, without Enter, and an Enter typed out of habit must not count for the next step.
    if (activeCmd && text && this.getEdgesTextInput() !== text) swallowEnterBehind(this.field.el.ownerDocument)
  }

  /** The pointer keeps to what stands in the field. */
  lock(): void {
    const { inputMode, locks, dynamicInputView: view } = this
    // Reads only the field at the cursor; the bar's text locks nothing here.
    const parsed = view.getInputObject(view.getInputValue(), { isValue: this.isValueAsked })
    const type = view.getInputType(parsed)
    // An extension is typed without the part that is there already: with extendedFrom at 100, a
    // typed 25 locks the length at 125. A plain length adds 0.
    const known = type === InputType.extendLength ? (this.extendedFrom ?? 0) : 0
    const isLength = type === InputType.length || type === InputType.extendLength
    locks.position = parsed.type === 'point' ? this.readPoint?.(parsed) : undefined
    // Each mode sets only its own lock, so a length held earlier survives while the angle is
    // typed. Text that doesn't fit the mode clears that lock instead of keeping an old value.
    if (inputMode === InputMode.ANGLE) locks.angle = type === InputType.angle ? Number(parsed.value) : undefined
    else if (inputMode !== InputMode.INPUT) locks.length = isLength ? known + Number(parsed.value) : undefined
  }
  lockAngle(degrees: number): void {
    this.locks.angle = degrees
    this.commandLineView.angleLock = true
  }
  unlock(): void {
    this.locks.clear()
    this.commandLineView.angleLock = false
  }

  getInputObject(text: string, { isAngle = false, isValue = false } = {}): ParsedInput {
    return this.dynamicInputView.getInputObject(text, { isAngle, isValue })
  }
  getPosition(base: Point | undefined, { value, coordinate }: TypedPoint): Point {
    return this.dynamicInputView.getPosition(base, value, coordinate)
  }
  getEndPos(start: Point | undefined, mouse: Point): Point {
    return this.locks.bend(start, mouse)
  }
  getPointAt(start: Point, mouse: Point, length: number): Point {
    return this.locks.getPointAt(start, mouse, length)
  }

  // ----- fields beside the segment -----

  /** The angle between the segment and the user's x axis; beside a length always the smaller one. */
  updateDynamicAngle(start: Point, end: Point, offsetPos?: Point, isIncluded = true): void {
    if (!this.dynamicInput() || !this.isEnabled) return
    const { drawing, drawingView: view } = this.editor
    const { angleUnits, anglePrecision = ANGLE_PRECISION, angleDir, angleBase } = drawing.systemVariable
    const axis = view.coordinate.currentAngle
    // Counted from the user's x axis: with the axis at 30 degrees, a segment at 120 gives 90. A
    // locked angle is relative to the same axis and is shown in place of the measured one. With
    // isIncluded, 270 is shown as 90.
    const turn = normalizeDegrees(this.locks.angle ?? toDegree(directionAngle(start, end) - axis))
    const shown = isIncluded && turn >= 180 ? 360 - turn : turn
    const text = getDegreeToParser(angleUnits)(shown, anglePrecision, angleDir, angleBase)
    this.dynamicInputView.renderAngle(text, offsetPos ?? view.pointInPage(end), {
      originPoint: view.pointInPage(start),
      targetPoint: view.pointInPage(end),
      pointA: view.pointInPage(polar(start, distance(start, end), axis)),
      isIncluded,
    })
  }
  /** With `extendBase` also by how much the segment is longer than up to there. */
  updateDynamicLength(start: Point, end: Point, _offsetPos?: Point, extendBase?: Point): void {
    if (!this.dynamicInput() || !this.isEnabled) return
    // Remembered for lock, which adds a typed extension to it, and cleared when no base is given.
    // With the base at 100 and the end at 125, the fields show a length of 125 and an extension of
    // 25.
    this.extendedFrom = extendBase && distance(start, extendBase)
    const { drawing, drawingView: view } = this.editor
    const { linearUnits, linearPrecision = LENGTH_PRECISION } = drawing.systemVariable
    const format = (value: number) => getDecimalToParser(linearUnits)(value, linearPrecision)
    const lengthValue = distance(start, end)
    const extendLengthText = this.extendedFrom === undefined ? undefined : format(lengthValue - this.extendedFrom)
    const content = { lengthText: format(lengthValue), lengthValue, extendLengthText }
    this.dynamicInputView.renderLength(content, view.pointInPage(start), view.pointInPage(end))
  }
  hideLenAndAngle(): void {
    // The fields go with the mode, and so do the locks on angle and length.
    this.setInputMode(InputMode.INPUT)
  }
  showDynamicInputBox(): void {
    if (!this.isEnabled || !this.dynamicInput()) return
    // Placed before it is shown, so it doesn't flash up where it was last. A box already in view
    // is kept in place by follow.
    if (!this.dynamicInputView.box.isShown) this.placeDynamicInput()
    this.dynamicInputView.show()
  }
  reserveDynamicMessage(): void {
    this.hideLenAndAngle()
    this.dynamicInputView.box.edgesText.hidden = true
    this.showDynamicInputBox()
  }
  usePointFields(on: boolean): void {
    this.dynamicInputView.usePointFields(on)
  }
  askForText(on: boolean): void {
    this.dynamicInputView.box.edgesText.isAsked = on
  }
  showDynamicInput(): void {
    this.showDynamicInputBox()
  }
  hideDynamicInput(): void {
    this.dynamicInputView.hide()
  }

  // ----- focus -----

  /** A step without a field takes the keyboard only when somebody types. */
  inputFocus(): void {
    if (!this.field.hidden) this.keys.focus()
  }
  inputBlur(): void {
    this.field.el.blur()
  }
  /** From one coordinate to the other; where none is typed, between the cursor and the bar. */
  switchFocus(isPoint = false): void {
    const { edgesText } = this.commandLineBox
    // The fields at the cursor come first, unless the bar has the focus; if one of them could take
    // over, the switch is done.
    if (!edgesText.hasFocus && this.dynamicInputView.switchField()) return
    const typed = this.acquireString()
    // A typed '12' becomes '12,' and waits for the second coordinate, marked as the user's own
    // text. '12,5' has its comma and '<45' is an angle, so for these the focus moves on, as it
    // does for values the program filled in.
    if (isPoint && !this.inputFromProgram && /^[^,，<]*\d$/.test(typed)) {
      this.setEdgesTextInput(`${typed},`, false)
      return
    }
    if (edgesText.hasFocus) this.dynamicInputView.field.focus()
    else edgesText.focus()
  }
  handleKeyUp(event: KeyboardEvent): boolean {
    if (event.key === 'Tab' || event.key === '<') event.preventDefault()
    return true
  }

  setAsBackgroundColor(color: string): void {
    this.commandLineView.setAsBackgroundColor(color)
    setThemeMode(this.editor.drawingView.canvasElement.parentElement as HTMLElement, color)
  }
}
