import { EventManager } from '#common/events.ts'
import { tell } from '#common/program/notify.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type {
  CommandAttrs,
  CommandExternalInterface,
  ExternalCheck,
  ExternalResult,
  ExternalUIAttrs,
  RunningCommand,
} from '#editor/ports.ts'
import type { BaseJig } from './stages/baseJig.ts'
import type { EditorHost, ViewHost } from './host.ts'
import type { JigOwner } from './previews/jigPreviews.ts'
import { BaseStatus } from './stages/status.ts'
import { JigAcquireInputMode } from './input/vocabulary.ts'

/** Attributes that mean nothing to a panel. */
const ownAttrs = new Set([
  'defaultProps',
  'cancelCmd',
  'cmd',
  'view',
  'drawing',
  'maxStage',
  'ableToEditLocked',
  'externalUI',
])

type JigAttrs = CommandAttrs & { cmd: JigOwner }

/** The base of all commands: a jig collects what is needed, `onEnd` writes it into the drawing in one transaction. */
export abstract class BaseCmd<D = any> extends BaseStatus implements RunningCommand, JigOwner {
  readonly endEvent = new EventManager()
  resetSelectSetIfExceedLimit = true
  clearPreviewWhenEnded = false
  clearPreviewWhenCancelled = true
  activeState = false
  /** False for commands that use Shift for something else. */
  pressShiftToSwitchOrtho = true
  /** The command's own record: the one it was started with may be used again. */
  attrs: JigAttrs
  jig?: BaseJig
  readonly view: ViewHost
  readonly drawing: DbDrawing
  externalUI?: CommandExternalInterface
  private isSettled = false

  constructor(
    readonly editor: EditorHost,
    attrs: CommandAttrs = {},
  ) {
    super()
    this.view = editor.drawingView
    this.drawing = editor.drawing
    this.attrs = { ...attrs, cmd: this }
  }

  /** Nothing when the command needs no interaction. */
  initJig(_attrs: JigAttrs): BaseJig | undefined | void {}
  /** For commands that would break a block that is being edited in place: tells the user so. */
  protected isRefusedInBlock(): boolean {
    if (!this.drawing.editingBlockRef) return false
    const cmd = this.editor.intl.formatMessage(`cmd.${this.attrs.cmdName}`)
    tell('noun.editblock.notAllowCommand', { cmd }, 'warning')
    return true
  }
  onStart(): void {}
  /** Receives the result of the jig, or nothing. */
  onEnd(_data?: D): void | Promise<unknown> {}
  onCancel(): void {}
  /** Only commands that step back inside themselves have these. */
  undo?(): void
  redo?(): void

  // ----- life -----

  execute(): void | Promise<unknown> {
    this.externalUI = this.findExternalUI()
    const check = this.checkAttrsByExternalUI()
    return check instanceof Promise ? check.then((answer) => this.begin(answer)) : this.begin(check)
  }

  private begin({ skipUI, cancelCmd }: CheckAnswer): void | Promise<void> {
    if (skipUI) return this.executeJig()
    this.showExternalUI({}, (data, result) => {
      if (result === 'apply' || result === 'confirm') this.executeJig(data)
      else if (!this.jig && cancelCmd) this.cancel()
    })
  }

  executeJig(attrs: CommandAttrs = {}): void | Promise<void> {
    if (this.isCleanup || this.jig) return
    this.attrs = { ...this.attrs, ...attrs, cmd: this }
    const jig = this.initJig(this.attrs)
    if (!jig) {
      this.endWithoutJig()
      return
    }
    this.jig = jig
    this.status = 'running'
    this.view.placePress = undefined
    jig.start()
  }

  protected endWithoutJig(): void {
    this.onEnd()
    this.status = 'stoped'
    // Whoever shows the running command sees this one too; the next key already belongs to the next one.
    queueMicrotask(() => this.settle())
  }

  /** What has merely begun goes on, since the user may decide to stay. */
  leave(): void {
    if (this.externalUI?.onEsc?.() === true) return
    if (this.jig?.isRunning && this.jig.confirmed?.() !== undefined) this.cancel()
  }

  /** Esc, another command, or the command itself. */
  cancel(): void {
    if (this.editor.activeCmd === this) {
      // It comes back here once it has forgotten the command.
      this.editor.cancelCmd(true)
      return
    }
    // What has ended is not cancelled, also while its result is still being written.
    if (this.isCleanup || this.isStoped || this.jig?.isStoped) return
    const kept = this.jig?.isRunning ? this.jig.confirmed?.() : undefined
    if (kept !== undefined) {
      this.jig?.end(kept)
      return
    }
    this.status = 'cleanup'
    this.isSettled = true
    if (this.jig) this.jig.abandon()
    else this.onCancel()
    this.externalUI?.onCancel?.()
    this.externalUI?.onCleanup?.()
  }

  giveWay(): Promise<void> | undefined {
    return this.jig?.isRunning ? this.jig.giveWay?.() : undefined
  }

  settle(data?: unknown): void {
    if (this.isSettled) return
    this.isSettled = true
    this.status = 'stoped'
    try {
      this.externalUI?.onEnd?.(data)
      this.externalUI?.onCleanup?.()
    } finally {
      this.endEvent.dispatch()
    }
  }

  /** Starts a command when this one is over, unless the user has started something by then. */
  restartCmd(key: string, attrs: CommandAttrs = {}, after?: Promise<unknown>): void {
    const { editor } = this
    this.endEvent.onceEventListener(() => {
      const { commandCount } = editor
      const start = (done: unknown) => {
        if (!done || editor.commandCount !== commandCount) return
        const { placePress } = this.view
        editor.triggerCmd(key, attrs)
        // For the hand it is one command that goes on.
        this.view.placePress = placePress
      }
      if (after) after.then(start)
      else start(true)
    })
  }

  // ----- keys -----

  get isPicking(): boolean {
    return this.jig?.acquireInputMode === JigAcquireInputMode.SelectionSet
  }

  get isHolding(): boolean {
    return this.jig?.isHolding ?? false
  }

  onKeyDown(event: KeyboardEvent): boolean {
    const isUsed = this.jig?.onKeyDown(event) ?? false
    if (isUsed) event.preventDefault()
    return isUsed
  }

  takesKey(event: KeyboardEvent): boolean {
    return this.externalUI?.onEarlyKey?.(event) ?? false
  }

  pressKeyEsc(): void {
    if (this.externalUI?.onEsc?.() === true) return
    if (this.jig?.isRunning) this.jig.pressKeyEsc()
    else this.cancel()
  }

  triggerTempTrack(): void {
    if (!this.jig) return
    this.jig.virtualStageType = 'tempTrack'
    this.jig.update()
  }
  cancelTempTrack(): void {
    this.jig?.virtualStage?.cancel()
    if (this.jig) this.jig.virtualStageType = ''
  }

  // ----- panels -----

  protected findExternalUI(): CommandExternalInterface | undefined {
    const { attrs, editor } = this
    if (attrs.externalUI) return attrs.externalUI
    const { cmdName } = attrs
    const isMeant = (entry: { isExternalCmd?(name: string, attrs: CommandAttrs): boolean }) =>
      entry.isExternalCmd?.(cmdName, attrs) ?? true
    return editor.getExternalUI(cmdName).find(isMeant)?.externalUI
  }

  getExternalUIAttrs(): ExternalUIAttrs {
    const { view, drawing, editor } = this
    const rest = Object.entries(this.attrs).filter(([key]) => !ownAttrs.has(key))
    return { view, drawing, editor, ...(rest.length && { attrs: Object.fromEntries(rest) }) }
  }

  /** Whether the attributes are enough to begin without the panel. */
  checkAttrsByExternalUI(): CheckAnswer | Promise<CheckAnswer> {
    const { checkAttrs } = this.externalUI ?? {}
    if (!checkAttrs) return { skipUI: true, cancelCmd: false }
    const answer = checkAttrs.call(this.externalUI, this.getExternalUIAttrs())
    return answer instanceof Promise ? answer.then(readCheck) : readCheck(answer)
  }

  /** Gives what the panel offers to the command while it is open. */
  showExternalUI(props: Record<string, unknown> = {}, callback?: (data: any, type: ExternalResult) => void): unknown {
    return this.externalUI?.showModal?.({ ...this.getExternalUIAttrs(), ...props }, (data, type) => {
      if (!this.isCleanup) callback?.(data, type)
    })
  }
  /** To a panel that is open already. */
  sendExternalUI(data: Record<string, unknown>): void {
    this.showExternalUI(data)
  }
  hideExternalUI(modalName?: string): void {
    this.externalUI?.hideModal?.(modalName)
  }
}

type CheckAnswer = Exclude<ExternalCheck, boolean | undefined>

const readCheck = (answer: ExternalCheck): CheckAnswer =>
  typeof answer === 'object' ? answer : { skipUI: answer ?? false, cancelCmd: true }

/** A command without a jig: it prepares, does its work, and is over. */
export abstract class EmptyCmd<D = any> extends BaseCmd<D> {
  onInitJig?(): void | Promise<void>

  override executeJig(attrs: CommandAttrs = {}): void | Promise<void> {
    this.attrs = { ...this.attrs, ...attrs, cmd: this }
    const ready = this.onInitJig?.()
    const end = () => {
      if (!this.isCleanup) this.endWithoutJig()
    }
    return ready instanceof Promise ? ready.then(end) : end()
  }
}
