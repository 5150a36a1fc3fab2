import { MAX_SELECT_ENTITY_NUM } from '#common/limits.ts'
import { roundTo } from '#common/numbers/rounding.ts'
import { plainNumber } from '#common/page/typing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { SnapOptions } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import { pointTowards } from '#geometry/base/vec.ts'
import type { PointerLike } from '../host.ts'
import type { HintType } from '../input/inputPort.ts'
import { JigPreviews } from '../previews/jigPreviews.ts'
import { KeywordInput } from '../input/keywordInput.ts'
import { PointerInput, type PointerHost } from '../input/pointerInput.ts'
import { type AcquiredSelection, SelectionAcquirer, type SelectionOptions } from '../input/selectionAcquirer.ts'
import { getModeAfterRotate, rectOnScreen } from '#commands/selection/selectionArea.ts'
import { ConstraintSnapEnum } from '#commands/snap/kinds.ts'
import { messageText } from '../input/text.ts'
import {
  type AcquireDistanceOptions,
  type AcquirePointOptions,
  type TypedValue,
  ValueInput,
} from '../input/valueInput.ts'
import {
  defaultInputControls,
  InputMode,
  JigAcquireInputMode,
  type Keyword,
  type StepSource,
} from '../input/vocabulary.ts'

type Text = string | number | boolean

/** Keyboards that set quotes turn the first one round. */
const CALCULATOR = /^['‘’]cal$/i

/** What a jig asks of the user, by the names that every concrete jig works with. */
export abstract class JigIO<D = any> extends JigPreviews implements PointerHost {
  /** The result, as far as it is known. */
  data?: D
  /** Where the rubber band begins. */
  startPos?: Point
  /** The last point that was acquired. */
  lastPos?: Point
  nextPos?: Point
  maxSelectEntities = MAX_SELECT_ENTITY_NUM
  /** What blocks hold counts towards the limit. */
  isUseSelectNumWithChildren = false
  /** While a window is open, what it would take lights up. */
  needPreviewEffect = true
  acquireInputControls = { ...defaultInputControls }
  /** What is selected already belongs to the answer: when a command begins, and when a value beside it changes. */
  takesSelected = false
  /** A panel shows values that count as well, so that what was selected waits for Enter with them. */
  protected readonly hasValuesBeside: boolean = false
  /** Grows with all that the user can see of an answer, so that a useless one is noticed. */
  protected signs = 0
  /** What went wrong, until it is answered otherwise. */
  private fault = ''
  private lastMessage: Parameters<JigIO['setMessage']> = ['']
  private lastHistroy?: string

  readonly pointer = new PointerInput(this)
  readonly values = new ValueInput(this)
  readonly keywordInput = new KeywordInput(this)
  readonly selection = new SelectionAcquirer(this)

  /** Keywords that start an extra input in between. */
  abstract readonly virtualStageHotkeys: readonly Keyword[]
  abstract onMouseDown(event: PointerEvent): void
  abstract onMouseMove(event: PointerEvent): void
  abstract onMouseUp(event: PointerEvent): void
  abstract onKeyUp(event: KeyboardEvent): void
  abstract leftPress(event: PointerEvent): void
  abstract leftRelease(event: PointerEvent): void
  abstract onEnter(source?: StepSource): void
  abstract update(source?: StepSource): void
  abstract moveToNextStepIfPossible(source: StepSource): void
  canMoveToNextStage?(stage: number, source: StepSource): boolean

  // ----- what the parts know -----

  get mousePos(): Point | undefined {
    return this.pointer.mousePos
  }
  set mousePos(pos: Point | undefined) {
    this.pointer.mousePos = pos
  }
  get originMousePos(): Point | undefined {
    return this.pointer.originMousePos
  }
  get offsetPos(): Point | undefined {
    return this.pointer.offsetPos
  }
  get lastSnapModel(): DbEntity | undefined {
    return this.pointer.lastSnapModel
  }
  get acquireInputMode(): JigAcquireInputMode {
    return this.values.mode
  }
  get keywords(): readonly Keyword[] {
    return this.keywordInput.keywords
  }
  get acquireSelectionSetSelectUtil() {
    return this.selection.select
  }
  get lastSelectionClickPos(): Point | undefined {
    return this.selection.lastSelectionClickPos
  }
  /** Whether what lies on locked layers may be picked. */
  get ableToEditLocked(): boolean {
    return this.attrs.ableToEditLocked ?? true
  }

  // ----- asking for values: each says what the step needs and gives what is there now -----

  acquirePoint(basePoint?: Point, options?: AcquirePointOptions) {
    return this.values.acquirePoint(basePoint, options)
  }
  acquireDistance(basePoint?: Point, options?: AcquireDistanceOptions) {
    return this.values.acquireDistance(basePoint, options)
  }
  acquireAngle(basePoint?: Point) {
    return this.values.acquireAngle(basePoint)
  }

  /** Lets the user drag the grips of the preview. Gives the place of the dragged one. */
  acquireGripPoint(): Point | undefined {
    const { gripPreview, values } = this
    const { basePoint, gripPoint } = gripPreview
    if (!gripPreview.isEditing || !basePoint || !gripPoint) {
      values.mode = JigAcquireInputMode.GripPoint
      return undefined
    }
    const pointed = this.acquirePoint(basePoint, { isLengthEnough: true, extendFrom: gripPoint })?.point
    const typed = values.typed?.distance
    // A typed length counts in the direction in which the grip lies.
    const point = typed === undefined ? pointed : pointTowards(basePoint, gripPoint, typed)
    if (point) gripPreview.moveTo(point)
    return point
  }

  /**
   * What was typed for the step, or nothing. With `parseKeyword` a keyword does what it says instead; with `parseInput`
   * the text is read as the step needs it.
   */
  acquireInput({ clearInput = false, parseInput = false, parseKeyword = false } = {}): TypedValue | undefined {
    const { values } = this
    const text = values.typed?.text ?? this.inputViewController.acquireString(clearInput)
    if (!text || (parseKeyword && this.handleKeywords(text))) return undefined
    return values.typed ?? (parseInput ? values.read(text) : { text })
  }

  acquireNumber({ clearInput = true } = {}): number | undefined {
    this.askForText(JigAcquireInputMode.Number)
    const { text = '', number = Number.parseFloat(plainNumber(text)) } = this.acquireInput({ clearInput }) ?? {}
    return Number.isNaN(number) ? undefined : number
  }

  /** A typed keyword does what it says, and then there is no text. */
  acquireString(clearInput = false, skipKeywords = false): string {
    this.askForText(JigAcquireInputMode.String)
    const isEntered = this.values.typed !== undefined
    const text = this.acquireInput({ clearInput, parseKeyword: !skipKeywords })?.text ?? ''
    // Whoever takes the text out of the line has read Enter itself.
    if (text && clearInput && !isEntered) this.record('input', text)
    return text
  }

  /** Not in the fields of a segment, though there may be one. */
  private askForText(mode: JigAcquireInputMode): void {
    const { inputViewController: input, values } = this
    values.mode = mode
    if (input.inputMode !== InputMode.INPUT) input.setInputMode(InputMode.INPUT)
  }

  /** The only question that is waited for: completes when the step is confirmed. */
  acquireSelectionSet(
    target?: DbEntity[],
    candidates?: readonly DbEntity[],
    options?: SelectionOptions,
  ): Promise<AcquiredSelection> {
    this.values.mode = JigAcquireInputMode.SelectionSet
    this.inputViewController.setInputMode(InputMode.INPUT)
    this.handleInputBox()
    return this.selection.acquire(target, candidates, options)
  }

  protected withSelected(ask: () => void): void {
    const before = this.takesSelected
    this.takesSelected = true
    try {
      ask()
    } finally {
      this.takesSelected = before
    }
  }

  /** The entities between the start of the rubber band and the pointer, as a window there would take them. */
  selectByBbox(): DbEntity[] {
    const { startPos, mousePos, view } = this
    if (!startPos || !mousePos) return []
    const transform = view.getTransformInActiveViewport()
    const select = this.selection.select?.clone() ?? view.getSelectUtil()
    return select.getEntitiesInRect(rectOnScreen(startPos, mousePos, transform), {
      mode: getModeAfterRotate(startPos, mousePos, transform),
      builtinSelect: true,
    })
  }

  onSelectionChanged(count: number): void {
    if (!this.acquireInputControls.UpdateSelectedModelsTips) return
    const { customMessage } = this.selection.options
    this.setHint(customMessage?.(count) ?? this.text('tips.selectEnd', { C: count }), 'info')
  }
  onSelectionLocked(): void {
    this.setHint(this.text('tips.select.locked'))
  }
  onNothingSelected(): void {
    if (!this.isLockedAt()) this.setHint(this.text('tips.select.nothing'))
  }
  onSelectionTooLarge(): void {
    this.setHint(this.text('tips.select.tooMany', { C: this.maxSelectEntities }))
  }

  handleKeywords(text: string): boolean {
    if (CALCULATOR.test(text) && this.acquireInputMode !== JigAcquireInputMode.String) {
      // The step goes on, and takes a calculation like any other value.
      this.inputViewController.clearAcquireInput()
      this.setCommandLineMessage(`>>${this.text('expression')}:`)
    } else if (!this.keywordInput.handle(text)) return false
    // The fields went with what was typed; the next key needs them.
    this.update()
    return true
  }

  // ----- prompts -----

  /** A message; values that are message identifiers are translated too. */
  text(id: string, values?: Record<string, Text>): string {
    return messageText(this.intl, id, values)
  }

  setMessage(message: string, keywords: readonly Keyword[] = [], proposed?: Text, endMessage?: string): void {
    // A measured length would show all its digits.
    const defaultValue = typeof proposed === 'number' ? roundTo(proposed, 6) : proposed
    this.signs++
    this.lastMessage = [message, keywords, defaultValue, endMessage]
    this.keywordInput.keywords = keywords
    this.setDynamicInputMessage(message, keywords, defaultValue)
    this.setCommandLineMessage(message, keywords, defaultValue, endMessage)
  }
  setCommandLineMessage(message: string, keywords = this.keywords, defaultValue?: Text, endMessage?: string): void {
    this.keywordInput.keywords = keywords
    this.inputViewController.updateCommandLineContent(
      message,
      this.keywordInput.shown(),
      defaultValue === undefined ? undefined : String(defaultValue),
      endMessage,
    )
  }
  setDynamicInputMessage(message: string, keywords = this.keywords, defaultValue?: Text): void {
    const { inputViewController: input, values } = this
    this.keywordInput.keywords = keywords
    input.updateDynamicContent(message, this.keywordInput.shown())
    if (defaultValue === undefined || !input.dynamicInput()) return
    const { lastMessage } = this
    // What the step does with the input comes first; and by then another step may have begun.
    setTimeout(() => {
      if (!this.isRunning || lastMessage !== this.lastMessage || values.typed) return
      if (input.inputMode === InputMode.INPUT && !input.acquireString())
        input.setEdgesTextInput(String(defaultValue), true)
    })
  }
  /** What the prompt proposes. */
  protected get defaultText(): string {
    return String(this.lastMessage[2] ?? '')
  }
  /** After something else stood in its place. */
  repeatMessage(): void {
    this.setMessage(...this.lastMessage)
  }

  setHint(hint: string, type: HintType = 'error', useDynamicHint = this.inputViewController.dynamicInput()): void {
    const { inputViewController: input } = this
    this.signs++
    this.fault = type === 'info' ? '' : hint
    input.clearCommandLineHint()
    input.clearDynamicHint()
    if (useDynamicHint) input.updateDynamicHint(hint, type)
    else input.updateCommandLineHint(hint, type)
  }
  clearHint(): void {
    this.fault = ''
    this.inputViewController.clearDynamicHint()
    this.inputViewController.clearCommandLineHint()
  }
  /** Says why an answer came to nothing, unless that stands there already. */
  protected sayWhatIsMissing(source: StepSource, signs: number): void {
    if (!this.isRunning || signs !== this.signs || this.fault) return
    // A panel or an editor beside the drawing may ask alone.
    if (source === 'click' && (this.acquireInputMode === JigAcquireInputMode.Null || this.isLockedAt())) return
    const question = this.questionText
    const id =
      source === 'click' ? 'tips.click.useless' : this.values.typed ? 'tips.answer.wrong' : 'tips.answer.missing'
    if (question) this.setHint(this.text(id, { question }))
  }
  /** The prompt without what else could be chosen. */
  private get questionText(): string {
    const or = this.text('cmd.Aor', { A: '' }).trim()
    // What is offered may stand in the midst of it.
    const text = this.lastMessage[0].replace(/\s*\[\]/, '').replace(/\s*<[^<>]*>\s*$/, '')
    return (text.endsWith(or) ? text.slice(0, -or.length) : text).trim()
  }
  /** Whether something locked lies at the pointer, which the user hears. */
  isLockedAt(isMeant: (entity: DbEntity) => boolean = () => true): boolean {
    const { originMousePos: pos, view } = this
    const select = view.getSelectUtil().setFilterFunction((entity) => entity.locked && isMeant(entity))
    const isLocked = pos !== undefined && select.getEntityByPos(pos) !== undefined
    if (isLocked) this.onSelectionLocked()
    return isLocked
  }

  /** With `noRepeat` a line that the jig has just written is not written again. */
  addHistroy(text: string, { noRepeat = false } = {}): void {
    if (noRepeat && text === this.lastHistroy) return
    this.lastHistroy = text
    this.inputViewController.addHistroy(text)
  }
  setInputText(text: string): void {
    this.inputViewController.setEdgesTextInput(text, true)
  }
  /** Nothing where no input stands at the cursor. */
  setDynamicInputContent(text: string): void {
    if (this.inputViewController.dynamicInput()) this.setInputText(text)
  }
  setSelectionRange(start: number, end: number): void {
    this.inputViewController.setSelectionRange(start, end)
  }
  record(name: string, attrs?: unknown): void {
    this.editor.macroRecorder?.recordAction({ type: 'option', name, attrs })
  }

  setUserInputControls(controls: Partial<typeof defaultInputControls>): void {
    Object.assign(this.acquireInputControls, controls)
    this.handleInputBox()
  }
  protected handleInputBox(): void {
    const { inputViewController: input, acquireInputControls: controls } = this
    if (controls.ReserveMessageOnly) input.reserveDynamicMessage()
    else if (controls.HideDynamicInputInfo) input.hideLenAndAngle()
    if (!controls.ReserveMessageOnly) input.showDynamicInputBox()
  }
  setIsUseSnapControls(on: boolean): void {
    this.pointer.isUseSnap = on
  }
  /** Ortho for this jig alone, whatever the user has set. */
  updateOrthogonality(on: boolean): void {
    const { snapUtil } = this.view
    if (on) snapUtil.enableSnapOptions?.([ConstraintSnapEnum.ortho])
    else snapUtil.disableSnapOptions?.([ConstraintSnapEnum.ortho])
  }
  setCursor(name?: string, notFollowUcs?: boolean): void {
    this.view.setCursor(name, notFollowUcs)
  }

  // ----- points of the pointer -----

  getSnapOptions(): SnapOptions {
    return { startPos: this.startPos ? [this.startPos] : [], excluded: [] }
  }
  getPos(event: PointerLike, snapOptions: SnapOptions = this.getSnapOptions(), actionType?: string): Point {
    return this.pointer.getPos(event, snapOptions, actionType)
  }
}
