/*
 * Runs editor commands on a drawing in memory, with a simulated pointer, keyboard, view and server
 * in place of a page. A test calls `click`, `key` or `type`; pointer events go through `send` to
 * the view's listeners and, if no command was running, to the idle pointer, while keys go straight
 * to the running command. Typed text lands in `FakeInput`, which parses it into locks for length
 * and angle. A drawing made here commits to a server that agrees to everything and notes the names
 * in `batches`; `previews` and `transformed` show what would be on the screen.
 */
import { CommandTable } from '#common/program/commandTable.ts'
import { EventManager } from '#common/events.ts'
import type { Feature } from '#common/feature.ts'
import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { memoryTextStorage } from '#common/page/storage.ts'
import type { InputPort } from '#commands/framework/input/inputPort.ts'
import type { EditorHost, PointerLike, SnapHost, ViewHost } from '#commands/framework/host.ts'
import { createIdlePointer } from '#commands/framework/idle.ts'
import { InputMode } from '#commands/framework/input/vocabulary.ts'
import { HotKeySetting } from '#commands/input/hotKeySetting.ts'
import { InputLocks } from '#commands/input/locks.ts'
import { type InputUnits, parseInput } from '#commands/input/parse.ts'
import { SelectUtil } from '#commands/selection/selectUtil.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { CommitServer } from '#database/commit/sending/server.ts'
import type { DbDrawing, DrawingAttrs } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { EditorCommands } from '#editor/editor/commands.ts'
import type { CommandAttrs, ExternalUIEntry, IdlePointer } from '#editor/ports.ts'
import type { SettingType } from '#editor/settings/defaults.ts'
import { SystemSetting } from '#editor/settings/systemSetting.ts'
import { genRect } from '#geometry/base/bboxMath.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, transform } from '#geometry/base/vec.ts'
import { KeywordContextMenuView } from '#ui/overCanvas/menus/keywordContextMenu.ts'
import { testDrawing } from './drawing.ts'

/** The command line and the input at the cursor without a page: keeps the text that was typed, and the prompts. */
export class FakeInput implements InputPort {
  inputMode: InputMode = InputMode.INPUT
  readonly events = {
    onInputModeChanged: new EventManager<[InputMode]>(),
    onClickKeyWord: new EventManager<[string]>(),
    onTyped: new EventManager(),
  }
  readonly commandLineView = { angleLock: false }
  readonly locks = new InputLocks()
  /** In which the drawing reads what is typed. */
  units: () => InputUnits = () => ({})
  text = ''
  /**
   * True as long as the text was not typed by the person.
   */
  isProgram = true
  /** The next key takes the place of what stands there. */
  isSelected = false
  isDynamic = true
  prompt = ''
  hint = ''
  readonly history: string[] = []

  /**
   * Turns false through typing, and also through a lock alone, even when the text itself came from
   * the program.
   */
  get inputFromProgram(): boolean {
    return this.isProgram && !this.locks.isLocked
  }
  /** Types without Enter. What was typed into the other field beside the segment holds. */
  type(text: string): void {
    this.text = text
    this.isProgram = false
    // The mode decides how the text is read and which lock it may change.
    const { inputMode: mode, locks } = this
    const parsed = parseInput(text, this.units(), mode === InputMode.ANGLE, this.isValueAsked)
    // In length mode a number such as 50 sets the length and leaves a locked angle alone; anything
    // else releases the length. In the other modes an angle sets the angle lock, and other text
    // releases it.
    if (mode === InputMode.LENGTH) locks.length = parsed.type === 'number' ? parsed.value : undefined
    if (mode !== InputMode.LENGTH || parsed.type === 'angle')
      locks.angle = parsed.type === 'angle' ? parsed.value : undefined
    // Comes last, so that listeners find the new text and locks.
    this.events.onTyped.dispatch()
  }
  /** One after the other, each behind what stands there. */
  typeKeys(keys: string): void {
    for (const key of keys) {
      // Typing `12` gives two events, with `1` and then `12`. Selected text is dropped at the
      // first key, and the keys after it are appended again.
      const before = this.isSelected ? '' : this.text
      this.isSelected = false
      this.type(before + key)
    }
  }

  /**
   * Methods with an empty body are here because `InputPort` asks for them; without a page they
   * have nothing to show.
   */
  lock() {}
  onJigStart() {}
  onJigEnd() {
    this.resetStatus()
  }
  onCmdEnd() {
    this.prompt = ''
  }
  setInitInfo() {}
  resetStatus() {
    // Text and locks go together, so a value typed for one segment does not hold for the next.
    this.clearAcquireInput()
    this.unlock()
    this.hint = ''
  }
  /**
   * Called without a mode it keeps the present one, and then has an effect just in `INPUT`, where
   * the locks are released.
   */
  setInputMode(mode: InputMode = this.inputMode) {
    // Each field has its own text.
    if (mode !== this.inputMode) this.clearAcquireInput()
    if (mode === InputMode.INPUT) this.locks.clear()
    // Set after the comparison above, which needs the old mode.
    this.inputMode = mode
  }
  updateDynamicContent() {}
  updateCommandBar() {}
  updateCommandLineContent(content: string) {
    this.prompt = content
  }
  addHistroy(text: string) {
    this.history.push(text)
  }
  updateDynamicHint(hint: string) {
    this.hint = hint
  }
  updateCommandLineHint(hint: string) {
    this.hint = hint
  }
  clearDynamicHint() {
    this.hint = ''
  }
  clearCommandLineHint() {}
  acquireString(clear = false) {
    // Read before clearing, which would empty it.
    const { text } = this
    if (clear) this.clearAcquireInput()
    return text.trim()
  }
  /**
   * With `isProgram` false the text counts as typed by the person, though no event is sent and no
   * lock changes.
   */
  setEdgesTextInput(text: string, isProgram = true) {
    this.text = text
    this.isProgram = isProgram
  }
  clearAcquireInput() {
    this.isSelected = false
    this.text = ''
    this.isProgram = true
  }
  isValueAsked = false
  getInputObject = (text: string, { isAngle = false, isValue = false } = {}) =>
    parseInput(text, this.units(), isAngle, isValue)
  /**
   * A typed coordinate is an offset from the base point unless it is marked absolute, dynamic
   * input is off or there is no base. From (10, 5) a typed (3, 0) leads to (13, 5).
   */
  getPosition: InputPort['getPosition'] = (base, { value, coordinate }) =>
    base && coordinate !== 'absolute' && this.isDynamic ? add(base, value) : value
  getEndPos = (start: Point | undefined, mouse: Point) => this.locks.bend(start, mouse)
  getPointAt = (start: Point, mouse: Point, length: number) => this.locks.getPointAt(start, mouse, length)
  lockAngle(degrees: number) {
    this.locks.angle = degrees
  }
  unlock() {
    this.locks.clear()
  }
  /**
   * The next key given to `typeKeys` then replaces the text; `type` replaces it anyway.
   */
  setSelectionRange() {
    this.isSelected = true
  }
  updateDynamicAngle() {}
  updateDynamicLength() {}
  hideLenAndAngle() {}
  showDynamicInputBox() {}
  reserveDynamicMessage() {}
  inputFocus() {}
  switchFocus(isPoint = false) {
    // Makes `12` into `12,` so that the second coordinate can follow. Text that has a comma
    // already, or does not end in a digit, stays as it is.
    if (isPoint && /^[^,]*\d$/.test(this.text)) this.text += ','
  }
  handleKeyUp = () => true
  hideDynamicInput() {}
  showDynamicInput() {}
  dynamicInput = () => this.isDynamic
  getDynamicMessage = () => this.prompt
  inputBlur() {}
  setAsBackgroundColor() {}
  /**
   * Filled in by the constructor of `FakeEditor`, as the menu needs a view; on a `FakeInput` that
   * stands alone it is undefined.
   */
  createKeywordMenu!: InputPort['createKeywordMenu']
}

/** Drawing units are pixels; y points up in the drawing and down on the screen. */
const SCREEN: MatrixRecord = { a: 1, b: 0, c: 0, d: -1, tx: 0, ty: 1000 }

const pixelOf = (p: Point): PointerLike => {
  // The point (100, 200) comes to pixel (100, 800).
  const { x, y } = transform(p, SCREEN)
  return { clientX: x, clientY: y }
}

/** A server that takes everything. */
function agreeableServer(batches: string[]): CommitServer {
  let index = 100
  let revision = 0
  // Both kinds of ids come from this one counter, so no number is given out twice; the first is
  // 101.
  const nextIds = async (_id: string, count: number) => Array.from({ length: count }, () => ++index)
  return {
    nextIds,
    projectNextIds: nextIds,
    // Nobody else works on the drawing, so there is never anything to catch up on.
    batchesAfter: async () => [],
    commit: async ({ commandName }) => {
      // Of a commit just the command's name is kept, in the order of arrival, which is what tests
      // compare.
      batches.push(commandName)
      return { revision: ++revision, lastUpdate: '', content: [], skipped: [], missed: [] }
    },
  }
}

type Buttons = { button?: number; buttons?: number; shiftKey?: boolean; ctrlKey?: boolean }

/** An editor without a page or a canvas: commands run in it, on a real drawing, by pointer and keyboard. */
export class FakeEditor implements EditorHost {
  readonly drawing: DbDrawing
  readonly drawingView: ViewHost
  readonly inputViewController = new FakeInput()
  readonly systemSetting: SystemSetting
  readonly commands: EditorCommands
  readonly services: { commands: CommandTable }
  readonly authorizationSetting = { loadConfig() {}, filterCommand: () => true }
  readonly hotKeySetting = new HotKeySetting()
  readonly intl = { formatMessage: (id: string | { id: string }) => (typeof id === 'string' ? id : id.id) }
  readonly idlePointer: IdlePointer
  /** The names of what was sent. */
  readonly batches: string[] = []
  /** Previews on the screen. */
  readonly previews = new Set<DbEntity>()
  /** How stored entities are shown by a running command. */
  transformed: { entities: DbEntity[]; matrix: MatrixRecord | null } = { entities: [], matrix: null }
  externalUI: ExternalUIEntry[] = []
  /**
   * The clock of the simulated events in milliseconds, moved on by `event` and independent of real
   * time.
   */
  private time = 1000

  /** An opened drawing keeps the server that it came from. */
  constructor(features: Feature[], attrs: DrawingAttrs = {}, opened?: DbDrawing) {
    // For an opened drawing `features` still supplies the commands, but neither its classes nor
    // `attrs` are applied.
    this.drawing = opened ?? testDrawing(features, { id: `3:${'0'.repeat(32)}`, ...attrs })
    // Consequently `batches` stays empty for an opened drawing.
    if (!opened) Object.assign(this.drawing.options, { commitServer: agreeableServer(this.batches) })
    this.drawing.finished = true
    // A function and not a value, so a change of the drawing's units counts from the next text on.
    this.inputViewController.units = () => this.drawing.systemVariable
    const events = { systemSettingChanged: new EventManager<[any]>() }
    this.systemSetting = new SystemSetting({ drawing: this.drawing, events }, {}, memoryTextStorage())
    this.services = { commands: new CommandTable(features.flatMap((f) => f.commands ?? [])) }
    this.commands = new EditorCommands(this, () => {})
    // The view reads `this.drawing`, so it is built after that is set, and what follows relies on
    // the view in turn.
    this.drawingView = this.createView()
    this.inputViewController.createKeywordMenu = () => new KeywordContextMenuView(this.drawingView)
    this.followPreviews()
    this.idlePointer = createIdlePointer(this)
  }

  private followPreviews(): void {
    const { events } = this.drawing
    const show = (entities: DbEntity | DbEntity[]) => {
      // What counts as a preview is the status, not the event, so stored entities that are added
      // or changed are left out. The set keeps an entity once however often it is updated.
      for (const entity of [entities].flat()) if (entity.status !== 'normal') this.previews.add(entity)
    }
    events.onAddEntity.addEventListener(show)
    events.onUpdateEntity.addEventListener(show)
    events.onDestroyEntity.addEventListener((gone) => {
      for (const entity of gone) this.previews.delete(entity)
    })
    // Clearing reports no single entities, hence the whole set is emptied.
    events.onClearPreview.addEventListener(() => this.previews.clear())
  }

  private createView(): ViewHost {
    const { drawing } = this
    const pixel = ({ clientX: x, clientY: y }: PointerLike) => ({ x, y })
    // The way back from `pixelOf`: clientY 800 becomes y 200.
    const posOf = (event: PointerLike) => ({ x: event.clientX, y: SCREEN.ty - event.clientY })
    // Returns the drawing's entities wherever they lie, without regard to `viewBbox`.
    const inView = () => drawing.entities()
    const view: ViewHost = {
      editor: this,
      drawing,
      canvasElement: {} as HTMLCanvasElement,
      canvasSize: { width: 1000, height: 1000 },
      viewBbox: { minX: 0, minY: 0, maxX: 1000, maxY: 1000 },
      twistAngle: 0,
      keyShift: false,
      middleEntered: false,
      snapUtil: {
        tempTrackActive: false,
        // Hands the position back unchanged, so points land exactly where a test puts them.
        getPos: (snapPos) => ({ snapPos }),
        cleanupAllSnapStatus() {},
      } satisfies SnapHost,
      coordinate: { currentAngle: 0, currentRotate: 0, applyToPoint: (p) => p, getWCSPoint: (p) => p },
      events: {
        onMouseMove: new EventManager(),
        onMouseDown: new EventManager(),
        onMouseUp: new EventManager(),
        onDoubleClick: new EventManager(),
      },
      pageEvents: { onKeyDown: new EventManager(), onKeyUp: new EventManager() },
      viewEvents: { canvasTransformChanged: new EventManager(), pointerHeld: new EventManager() },
      getTransform: () => SCREEN,
      getTransformInActiveViewport: () => SCREEN,
      getActiveViewportMatrix: () => undefined,
      getOriginPosByEvent: pixel,
      getPosByEvent: posOf,
      getPosInViewportByEvent: posOf,
      pointInPage: (p) => transform(p, SCREEN),
      getSnapPos: (event) => ({ snapRes: { snapPos: posOf(event) } }),
      // One unit is one pixel here, so the range can be used as a length in the drawing directly.
      getSelectRect: (pos, _transform, range = 10) => genRect(pos, range),
      getSelectRectBySnapRange: (pos) => genRect(pos, 12),
      // Refers to the finished view, which exists by the time this is called.
      getSelectUtil: () => new SelectUtil(view),
      getEntitiesInScreen: inView,
      getEntitiesFiltered: inView,
      getEntitiesBrokenUp: inView,
      getEntitiesNested: inView,
      changeCursorModelPosition() {},
      setCursor() {},
      resetLeftEntered() {},
      zoomIcon() {},
      rerender() {},
      // Passed on to the drawing's own events, through which `followPreviews` hears of it.
      onUpdateEntity: (entities) => drawing.events.onUpdateEntity.dispatch(entities),
      // Accepts one entity or a list, while the listeners expect a list.
      onDestroyEntity: (entities) => drawing.events.onDestroyEntity.dispatch([entities].flat()),
      onSetModelRenderColor() {},
      onInitModelRenderColor() {},
      onSetModelRenderOpacity() {},
      showTransformed: (entities, matrix) => {
        // Only noted for the test to look at; the entities themselves are not changed by it.
        this.transformed = { entities, matrix }
      },
    }
    return view
  }

  // ----- the editor -----

  get activeCmd(): any {
    return this.commands.active
  }
  get activeCmdSpec() {
    return this.commands.activeSpec
  }
  get commandCount(): number {
    return this.commands.count
  }
  triggerCmd(cmdName: string, attrs: CommandAttrs = {}): any {
    // A command that is still running has to make room before the next one starts.
    this.commands.giveWay()
    return this.commands.start(cmdName, attrs)
  }
  cancelCmd(): void {
    this.commands.cancel()
  }
  switchActiveByType(type: SettingType, value?: boolean): void {
    this.systemSetting.switchActive(type, value)
  }
  getExternalUI(): ExternalUIEntry[] {
    return this.externalUI
  }
  getCommandIntlId = () => undefined
  undo = async (skip?: boolean): Promise<unknown> =>
    !skip && this.activeCmd?.undo ? this.activeCmd.undo() : this.commitUndo()
  /**
   * Does nothing; to redo a committed operation a test calls `commitRedo`.
   */
  redo = async (): Promise<unknown> => undefined
  commitUndo = (): Promise<boolean> =>
    this.drawing.operationHistory.undo((patches, name) =>
      new BatchRequestTransaction(this.drawing, this.drawingView).commitPatches(patches, `undo-${name}`),
    )
  commitRedo = (): Promise<boolean> =>
    this.drawing.operationHistory.redo((patches, name) =>
      new BatchRequestTransaction(this.drawing, this.drawingView).commitPatches(patches, `redo-${name}`),
    )

  /** An entity as it comes from the server. `index` is its place in the draw order. */
  store(typeName: string, index: number, attrs: object): DbEntity {
    const { drawing } = this
    // The same type and index give the same id, so a test has to use another index for each entity
    // of a type.
    const id = buildId(TypeEnum[typeName] as number, drawing.id as string, index)
    // `attrs` comes last and can replace the id as well as the parent.
    const entity = drawing.createNormalEntity(typeName, { id, parent_id: drawing.id, ...attrs })
    drawing.addEntity(entity)
    return entity
  }

  // ----- a person at work -----

  private event(at: Point, { button = 0, buttons = 0, shiftKey = false, ctrlKey = false }: Buttons = {}): PointerEvent {
    // A hand is slower than two presses that count as one.
    this.time += 300
    const rest = { button, buttons, shiftKey, ctrlKey, timeStamp: this.time, pointerType: 'mouse', preventDefault() {} }
    return { ...pixelOf(at), ...rest } as unknown as PointerEvent
  }
  /** As the view does it: the running command hears of it, without one the idle pointer. */
  private send(kind: 'onMouseDown' | 'onMouseMove' | 'onMouseUp', event: PointerEvent): void {
    // Asked before the event goes out, because the command may end on it. Otherwise the press that
    // finishes a command would also reach the idle pointer and start a selection there.
    const isIdle = !this.activeCmd
    this.drawingView.cachedMouseEvent = event
    this.drawingView.events[kind].dispatch(event)
    // The right button is kept from the idle pointer as well.
    if (!isIdle || event.button === 2) return
    if (kind === 'onMouseDown') this.idlePointer.onPointerDown(event)
    else if (kind === 'onMouseMove') this.idlePointer.onPointerMove(event)
    else this.idlePointer.onPointerUp(event)
  }
  move(x: number, y: number, buttons?: Buttons): void {
    this.send('onMouseMove', this.event({ x, y }, buttons))
  }
  press(x: number, y: number, buttons?: Buttons): void {
    this.send('onMouseDown', this.event({ x, y }, buttons))
  }
  release(x: number, y: number, buttons?: Buttons): void {
    this.send('onMouseUp', this.event({ x, y }, buttons))
  }
  click(x: number, y: number, buttons?: Buttons): void {
    // The buttons are left out here, since none is held yet while the pointer travels.
    this.move(x, y)
    this.press(x, y, buttons)
    this.release(x, y, buttons)
  }
  /** At once, without holding still first. */
  drag(from: Point, to: Point): void {
    this.press(from.x, from.y)
    // Takes back most of the 300 that the next event adds, so the move comes 50 ms after the
    // press. The release follows 300 ms after the move.
    this.time -= 250
    this.move(to.x, to.y)
    this.release(to.x, to.y)
  }
  key(key: string, more: Partial<KeyboardEvent> = {}): void {
    const event = { key, ctrlKey: false, shiftKey: false, altKey: false, metaKey: false, preventDefault() {}, ...more }
    // Holds until `keyUp('Shift')`, so pointer events in between see the key as pressed.
    if (key === 'Shift') this.drawingView.keyShift = true
    // Escape has its own entry in a command and does not reach `onKeyDown`. Without a running
    // command neither call does anything.
    if (key === 'Escape') this.activeCmd?.pressKeyEsc?.()
    else this.activeCmd?.onKeyDown?.(event as KeyboardEvent)
  }
  keyUp(key: string): void {
    if (key === 'Shift') this.drawingView.keyShift = false
    // Goes to the listeners of the page instead of the command, unlike `key`.
    this.drawingView.pageEvents.onKeyUp.dispatch({ key } as KeyboardEvent)
  }
  /** With Enter. */
  type(text: string): void {
    // The text has to be in place before Enter, on which the command reads it.
    this.inputViewController.type(text)
    this.key('Enter')
  }
  /** Until the server has answered everything. */
  settled(): Promise<unknown> {
    return this.drawing.operationHistory.whenSettled()
  }
}
