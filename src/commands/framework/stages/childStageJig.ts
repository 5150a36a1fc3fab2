import { BaseJig } from './baseJig.ts'
import type { BaseChildStage } from './loopStage.ts'
import type { StepSource } from '../input/vocabulary.ts'

/** A jig with several ways of doing one thing: one child stage at a time asks and previews, keywords swap it. */
export abstract class BaseChildStageJig<D = any> extends BaseJig<D> {
  currentChildStage?: BaseChildStage
  /** So many stages the jig asks for itself before the child stage takes over. */
  ownStages = 0
  private type = ''
  private isStopping = false

  /** Makes the stage for a way of doing it, with what the jig wants to hear of it. */
  abstract createChildStage(type: string): BaseChildStage | undefined

  get subType(): string {
    return this.attrs.subType ?? ''
  }
  get childStageType(): string {
    return this.type
  }
  set childStageType(type: string) {
    this.changeStage(type)
  }

  changeStage(type: string): void {
    const previous = this.currentChildStage
    previous?.cancel()
    this.type = type
    const stage = this.createChildStage(type)
    stage?.setStepMode(type)
    this.currentChildStage = stage?.start()
    // The first one starts with the jig; and one that is just ending starts the next anyway.
    if (!previous || !this.isRunning || this.isStopping || !this.isChilds(this.currentStage)) return
    // Whoever chooses another way before he has answered anything still means what he had selected.
    this.withSelected(() => this.resetStage())
    if (this.selection.isAnswered) this.answerBySelected()
  }

  private isChilds(stage: number): boolean {
    return stage >= this.ownStages && this.currentChildStage !== undefined
  }

  override onStartStage(stage: number, repeat?: boolean): void {
    if (this.isChilds(stage)) this.currentChildStage?.triggerStage('onStartStage', repeat)
  }
  override onUpdate(stage: number, source?: StepSource): void {
    if (this.isChilds(stage)) this.currentChildStage?.triggerStage('onUpdate', false, source)
  }
  override onStopStage(stage: number): void {
    if (!this.isChilds(stage)) return
    this.isStopping = true
    this.currentChildStage?.triggerStage('onStopStage')
    this.isStopping = false
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const child = this.isChilds(stage) ? this.currentChildStage : undefined
    return !child?.canMoveToNextStage || child.canMoveToNextStage(child.currentStage, source)
  }
  /** A stage that reads the typed text itself gets every Enter. */
  override onEnter(source?: StepSource): void {
    const child = this.isChilds(this.currentStage) ? this.currentChildStage : undefined
    if (child?.onEnter && !this.virtualStage) child.onEnter()
    else super.onEnter(source)
  }
  override onEnterEmpty(source?: StepSource): void {
    const child = this.isChilds(this.currentStage) ? this.currentChildStage : undefined
    if (child?.onEnterEmpty) child.onEnterEmpty()
    else super.onEnterEmpty(source)
  }

  override cleanup(): void {
    this.currentChildStage?.cancel()
    super.cleanup()
  }
}
