import type { Point } from '#geometry/base/types.ts'
import type { BaseJig, InputOptions } from './baseJig.ts'
import type { StepSource } from '../input/vocabulary.ts'

/** What the host of a stage wants to hear. */
export interface StageEvents {
  /** `needEnd` is true when the stage is over, and absent when a looping one has ended a round. */
  onEndStage?(needEnd?: boolean): void
  onChangeStage?(type: string): void
  onChangeStartPos?(point: Point): void
  /** The whole jig has what it needs. */
  onFinishOwnerJig?(data?: any): void
  [name: string]: ((...args: any[]) => void) | undefined
}

type Trigger = 'onUpdate' | 'onStartStage' | 'onStopStage'

/** A small machine of numbered steps that a jig takes in. It does nothing before `start`. */
export class BaseLoopStage<J extends BaseJig = BaseJig> {
  readonly initialStage = 0
  currentStage = 0
  maxStage = 1
  /** Starts again after the last step. */
  loopStage = false
  status: 'prepare' | 'runing' | 'stopped' = 'prepare'
  /** What the stage has produced. */
  data?: any

  constructor(
    readonly ownerJig: J,
    readonly view = ownerJig.view,
    readonly intl = ownerJig.intl,
    readonly events: StageEvents = {},
    /** Starts by itself when the host first asks for something; by then the fields of the class are set. */
    private readonly autoStart = false,
  ) {}

  // ----- hooks of a concrete stage -----

  onInitialized?(): void
  onPrepare?(): void
  onStartStage?(stage: number, repeat?: boolean): void
  onUpdate?(stage: number, source?: StepSource): void
  onStopStage?(stage: number): void
  canMoveToNextStage?(stage: number, source: StepSource): boolean
  onEnter?(): void
  onEnterEmpty?(): void
  onCleanup?(): void
  onEndStage(needEnd?: boolean): void {
    if (needEnd === undefined) this.events.onEndStage?.()
    else this.events.onEndStage?.(needEnd)
  }

  // ----- the jig's own facilities -----

  get drawing() {
    return this.ownerJig.drawing
  }
  get startPos(): Point | undefined {
    return this.ownerJig.startPos
  }
  set startPos(point: Point | undefined) {
    this.ownerJig.startPos = point
  }
  get mousePos(): Point | undefined {
    return this.ownerJig.mousePos
  }
  setMessage(...args: Parameters<J['setMessage']>): void {
    this.ownerJig.setMessage(...(args as Parameters<BaseJig['setMessage']>))
  }
  acquirePoint(...args: Parameters<J['acquirePoint']>) {
    return this.ownerJig.acquirePoint(...(args as Parameters<BaseJig['acquirePoint']>))
  }
  acquireDistance(...args: Parameters<BaseJig['acquireDistance']>) {
    return this.ownerJig.acquireDistance(...args)
  }
  acquireAngle(...args: Parameters<BaseJig['acquireAngle']>) {
    return this.ownerJig.acquireAngle(...args)
  }
  acquireNumber(...args: Parameters<BaseJig['acquireNumber']>) {
    return this.ownerJig.acquireNumber(...args)
  }
  acquireString(...args: Parameters<BaseJig['acquireString']>) {
    return this.ownerJig.acquireString(...args)
  }
  acquireSelectionSet(...args: Parameters<BaseJig['acquireSelectionSet']>) {
    return this.ownerJig.acquireSelectionSet(...args)
  }
  setUserInputControls(...args: Parameters<BaseJig['setUserInputControls']>): void {
    this.ownerJig.setUserInputControls(...args)
  }
  setCursor(...args: Parameters<BaseJig['setCursor']>): void {
    this.ownerJig.setCursor(...args)
  }
  clearPreview(): void {
    this.ownerJig.clearPreviews()
  }
  /** Another way of doing it takes this one's place. */
  changeStage(type: string): void {
    this.events.onChangeStage?.(type)
  }

  // ----- running -----

  get isRunning(): boolean {
    return this.status === 'runing'
  }

  start(): this {
    if (this.status !== 'prepare') return this
    this.onInitialized?.()
    this.onPrepare?.()
    this.status = 'runing'
    return this
  }

  jumpStage(value: number, triggerStart = false): void {
    if (triggerStart) {
      this.jumpStage(value)
      this.triggerStage('onStartStage')
      return
    }
    this.currentStage = Math.max(0, value)
    if (this.currentStage < this.maxStage) return
    if (this.loopStage) {
      this.onEndStage()
      this.currentStage = 0
      return
    }
    this.status = 'stopped'
    this.onEndStage(true)
    this.onCleanup?.()
  }

  triggerStage(type: Trigger, repeat?: boolean, source?: StepSource): void {
    if (this.autoStart) this.start()
    if (!this.isRunning) return
    const stage = this.currentStage
    if (type === 'onUpdate') this.onUpdate?.(stage, source)
    else if (type === 'onStartStage') this.onStartStage?.(stage, repeat)
    else if (type === 'onStopStage') {
      this.onStopStage?.(stage)
      // The hook may have ended the stage or gone somewhere itself.
      if (this.isRunning && this.currentStage === stage) this.jumpStage(stage + 1)
    }
  }

  /** Stops without a result. */
  cancel(): void {
    if (this.status === 'stopped') return
    this.status = 'stopped'
    this.onCleanup?.()
  }
}

/** A stage that a jig swaps in for one way of drawing. */
export class BaseChildStage<J extends BaseJig = BaseJig> extends BaseLoopStage<J> {
  /** What the stage would hand over now. */
  lastData?: any
  /** The way of doing it for which the jig has made the stage. */
  stepMode = ''

  setStepMode(type: string): void {
    this.stepMode = type
  }
}

/** A stage that interrupts any jig for one extra input. */
export class BaseVirtualStage extends BaseLoopStage {
  /** What the jig was waiting for. */
  readonly originAcquireInputOptions: InputOptions
  private saved?: InputOptions

  constructor(ownerJig: BaseJig, view?: BaseJig['view'], intl?: BaseJig['intl'], events?: StageEvents) {
    super(ownerJig, view, intl, events, true)
    this.originAcquireInputOptions = ownerJig.getAcquireInputOptions()
  }

  get customAcquireInputOptions(): InputOptions | undefined {
    return this.saved
  }
  saveAcquireInputOptions(value: InputOptions): void {
    this.saved = value
  }
}

/** A child stage that the jig makes when it is wanted. */
export type StageClass<J extends BaseJig = BaseJig, S = BaseChildStage> = new (
  ownerJig: J,
  view?: J['view'],
  intl?: J['intl'],
  events?: StageEvents,
  autoStart?: boolean,
) => S
