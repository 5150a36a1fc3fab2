import { Disposers } from '#common/disposers.ts'
import { tell } from '#common/program/notify.ts'
import { JigIO } from './jigIO.ts'
import { StageMachine } from './stageMachine.ts'
import { defaultInputControls, InputMode, JigAcquireInputMode, type StepSource } from '../input/vocabulary.ts'

export interface PrepareOptions {
  /** The prompt while nothing is asked. */
  initInfo?: string
  initialStage?: number
  maxStage?: number
  [key: string]: unknown
}

type Finished<D> = { resolve(data: D | undefined): void; reject(reason: unknown): void }

/** The numbered steps of a jig, its start and its two ends. */
export abstract class JigLife<D = any> extends JigIO<D> {
  /** Message identifier; without one it is called after the command. */
  readonly title?: string
  protected readonly stages = new StageMachine({
    isRunning: () => this.isRunning,
    canMove: (stage, source) => !this.canMoveToNextStage || Boolean(this.canMoveToNextStage(stage, source)),
    stop: (stage) => {
      if (this.selection.isActive) this.selection.confirm()
      this.onStopStage(stage)
    },
    start: (stage, repeat) => {
      this.resetStageStatus()
      this.beginStage(stage, repeat)
    },
    update: (source) => {
      if (source !== 'click') this.findPointer()
      this.update(source)
    },
    end: () => this.end(this.data),
  })
  /** It has ended without a result. */
  protected isFruitless = false
  private readonly ends = new Disposers()
  private finished?: Finished<D>

  protected abstract findPointer(): void

  // ----- hooks of a concrete jig -----

  /** Before anything else; the fields of the class are set by then. */
  onInitialized?(attrs: this['attrs']): void
  onPrepare?(options: PrepareOptions): void
  onStartStage(_stage: number, _repeat?: boolean): void {}
  /** At every move of the pointer and whenever a value is typed. */
  onUpdate?(stage: number, source?: StepSource): void
  onStopStage(_stage: number): void {}
  onCancel?(): void
  onCleanup?(): void
  undo?(): void
  /** Does first what was clicked and has to wait, if there is anything; the next command begins when it has cancelled itself. */
  giveWay?(): Promise<void> | undefined
  /** What the user has confirmed so far. It stays when the command is broken off, as if Enter had ended it. */
  confirmed?(): D | undefined

  // ----- stages -----

  get initialStage(): number {
    return this.stages.initial
  }
  set initialStage(stage: number) {
    this.stages.initial = stage
  }
  get currentStage(): number {
    return this.stages.current
  }
  set currentStage(stage: number) {
    this.stages.current = stage
  }
  /** Without a limit a jig goes on until Enter or Esc. */
  get maxStage(): number {
    return this.stages.max
  }
  set maxStage(count: number) {
    this.stages.max = count
  }

  moveToNextStepIfPossible(source: StepSource): void {
    this.stages.next(source)
  }

  /** Starts a stage anew, or another one. */
  resetStage(stage = this.currentStage): void {
    this.signs++
    this.stages.jump(stage)
  }
  jumpStage(stage: number): void {
    this.resetStage(stage)
  }

  resetStageStatus(): void {
    this.clearHint()
    this.selection.stop()
    this.values.reset()
    this.acquireInputControls = { ...defaultInputControls }
    this.inputViewController.resetStatus()
    this.inputViewController.setInputMode(this.usualFields)
  }

  /** A length and an angle, where there is a point from which they count; of a corner both coordinates. */
  get usualFields(): InputMode {
    return this.startPos && !this.acquireInputControls.OppositeCorner ? InputMode.LENGTH : InputMode.INPUT
  }
  /** A stage says where it counts from when it starts; the fields at the cursor follow, unless it has chosen them. */
  protected beginStage(stage: number, repeat?: boolean): void {
    const { usualFields: before, inputViewController: input } = this
    this.onStartStage(stage, repeat)
    const { HideDynamicInputInfo: isHidden, ReserveMessageOnly: isMessage } = this.acquireInputControls
    const isSelecting = this.acquireInputMode === JigAcquireInputMode.SelectionSet
    if (!this.isRunning || isHidden || isMessage || isSelecting || input.inputMode !== before) return
    if (this.usualFields !== before) input.setInputMode(this.usualFields)
  }

  // ----- life -----

  start(): void {
    this.startNotUpdate()
    if (this.isRunning) this.beginAtPointer()
    this.sayLeftOut()
  }

  private beginAtPointer(): void {
    const { cachedMouseEvent } = this.view
    if (cachedMouseEvent && !this.mousePos) this.pointer.rest(cachedMouseEvent)
    this.update()
    if (this.selection.isAnswered) this.answerBySelected()
  }

  /** What takes a single pick needs no Enter after it. */
  protected answerBySelected(): void {
    if (!this.hasValuesBeside || this.selection.options.maxSelectionCount) this.moveToNextStepIfPossible('enter')
    else this.onSelectionChanged(this.drawing.selectSet.getSelectNum())
  }

  /** Of what was selected before the command. */
  private sayLeftOut(): void {
    const { leftOut } = this.selection
    if (!leftOut.length) return
    this.selection.leftOut = []
    if (this.isRunning) this.setHint(leftOut.map(([id, values]) => this.text(id, values)).join(' '), 'warn')
    else for (const [id, values] of leftOut) tell(id, values, 'warning')
  }

  /** Starts the jig and completes with its result; rejects when it is cancelled. */
  run(): Promise<D | undefined> {
    return new Promise((resolve, reject) => {
      this.finished = { resolve, reject }
      this.start()
    })
  }

  startNotUpdate(): void {
    if (this.isPaused) {
      this.status = 'running'
      this.onStartStage(this.currentStage, true)
      return
    }
    if (this.status !== 'inited') return
    this.status = 'running'
    this.onInitialized?.(this.attrs)
    this.pointer.bind()
    const { events } = this.inputViewController
    this.ends.addAll([
      events.onTyped.addEventListener(() => this.isRunning && this.followTyping()),
      this.view.viewEvents.canvasTransformChanged.addEventListener(() => this.isRunning && this.followView()),
      events.onClickKeyWord.addEventListener((letters) => this.onClickKeyWord(letters)),
    ])
    this.setCursor(this.view.keyShift ? 'remove' : 'cross')
    const isTooMuch = this.cmd?.resetSelectSetIfExceedLimit && this.resetSelectSetIfExceedLimit()
    this.prepare()
    // A command may have all it needs already, and end here.
    if (!this.cmd || !this.isRunning) return
    this.withSelected(() => this.beginStage(this.currentStage))
    // A new step takes the hints of the last one away.
    if (isTooMuch) this.onSelectionTooLarge()
    this.cmd?.onStart()
  }

  /** Chooses a keyword of the prompt by its letters. */
  onClickKeyWord(letters: string): void {
    if (this.isRunning) this.handleKeywords(letters)
  }

  /** What the pointer snaps to and what stands beside it are measured in pixels. */
  private followView(): void {
    if (!this.view.middleEntered) this.findPointer()
    this.update()
  }

  private followTyping(): void {
    // A selection goes on counting; any other hint was about what had been typed before.
    if (this.acquireInputMode !== JigAcquireInputMode.SelectionSet) this.clearHint()
    const text = this.inputViewController.acquireString()
    if (this.keywordInput.isComplete(text)) this.onClickKeyWord(text)
    else this.update()
  }

  prepare(options: PrepareOptions = {}): void {
    const merged = { initInfo: '', initialStage: this.initialStage, maxStage: this.maxStage, ...options }
    this.initialStage = merged.initialStage
    this.maxStage = merged.maxStage
    this.resetStageStatus()
    this.onPrepare?.(merged)
    // There may have been nothing to do.
    if (!this.isRunning) return
    this.currentStage = this.initialStage
    this.inputViewController.setInitInfo(merged.initInfo)
    this.inputViewController.onJigStart(this.title)
    this.view.snapUtil.activeCmdName = this.cmd?.attrs.cmdName
  }

  /** True when the selection was too large, and is empty now. */
  private resetSelectSetIfExceedLimit(): boolean {
    const { selectSet } = this.drawing
    const count = this.isUseSelectNumWithChildren ? selectSet.getSelectNumWithChildren() : selectSet.getSelectNum()
    if (count <= this.maxSelectEntities) return false
    selectSet.reset()
    return true
  }

  /** Hands the result to the command. Whatever happens there, the jig is over afterwards. */
  end(data?: D): void {
    if (this.isStoped) return
    const { cmd, finished } = this
    const isEmpty = data === undefined || (Array.isArray(data) && !data.length)
    this.isFruitless = isEmpty || (this.confirmed !== undefined && this.confirmed() === undefined)
    this.status = 'stoped'
    if (this.selection.isActive) this.selection.confirm()
    this.inputViewController.onJigEnd()
    this.cleanup()
    try {
      if (finished) finished.resolve(data)
      else cmd?.onEnd(data)
    } finally {
      this.cmd = undefined
      if (!finished) {
        if (cmd?.clearPreviewWhenEnded) this.drawing.clearPreviewContainer()
        this.inputViewController.onCmdEnd()
        cmd?.settle(data)
      }
    }
  }

  /** Hands data to the command while the jig goes on. */
  async submit(data?: D): Promise<void> {
    this.signs++
    await this.cmd?.onEnd(data)
  }

  cancel(): void {
    // The editor has to know; it comes back here when it has forgotten the command.
    if (this.cmd?.jig === this && this.editor.activeCmd === (this.cmd as unknown)) this.cmd.cancel()
    else this.abandon()
  }

  /** Stops without a result and leaves nothing behind. */
  abandon(): void {
    if (this.isStoped) return
    const { cmd, finished } = this
    this.onCancel?.()
    this.status = 'stoped'
    const { snapOverrideView } = this.editor
    if (snapOverrideView?.isShow) snapOverrideView.hide()
    if (snapOverrideView?.originSetting) snapOverrideView.restoreSetting()
    this.inputViewController.addHistroy(this.text('noun.cancel'), false)
    if (cmd?.clearPreviewWhenCancelled) this.drawing.clearPreviewContainer()
    this.inputViewController.onJigEnd()
    this.cleanup()
    if (finished) finished.reject(new Error('cancelled'))
    else {
      cmd?.onCancel()
      this.inputViewController.onCmdEnd()
    }
    this.view.resetLeftEntered()
    this.cmd = undefined
  }

  /** What the user does from now on is meant for another command. */
  protected stopListening(): void {
    this.pointer.unbind()
    this.ends.clear()
  }

  cleanup(): void {
    this.stopListening()
    this.selection.stop()
    this.clearPreviews()
    this.view.snapUtil.cleanupAllSnapStatus()
    this.view.snapUtil.resetSnapOptions?.()
    this.setCursor()
    this.onCleanup?.()
  }
}
