import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { BaseChildStage } from '../framework/stages/loopStage.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import type { Keyword } from '../framework/input/vocabulary.ts'
import type { ShapeJig } from './shapeJig.ts'
import type { Step } from './steps.ts'

const isPoint = (value: unknown): value is Point => typeof value === 'object' && value !== null && 'x' in value

/** One way of drawing a shape: asks step by step, and shows what the pointer would make of the last one. */
export abstract class ShapeChildStage<
  R extends object = any,
  A extends unknown[] = any[],
  J extends ShapeJig<R, any> = ShapeJig<R, any>,
> extends BaseChildStage<J> {
  /** The shape as it would be now. */
  declare lastData?: R
  abstract readonly steps: { readonly [K in keyof A]: Step<A[K]> }
  /** What pointer and keyboard say to the present step. */
  protected answer?: unknown

  /** Nothing when these answers give no shape. */
  abstract build(...answers: A): R | undefined
  /** What is shown before the last step. */
  protected sketch?(...answers: unknown[]): PreviewRecord | undefined
  /** Whether there can be a shape that begins with these answers. */
  protected allows(..._answers: unknown[]): boolean {
    return true
  }
  /** Other ways that can take over at this step. */
  protected keywordsAt(_stage: number): Keyword[] {
    return []
  }

  override onPrepare(): void {
    this.maxStage = this.steps.length
    this.currentStage = this.ownerJig.answers.length
  }

  protected way(type: string, intlId: string, abbreviation: string): Keyword {
    return { intlId, abbreviation, handle: () => this.events.onChangeStage?.(type) }
  }

  private baseOf({ from }: Step<unknown>): Point | undefined {
    const { answers } = this.ownerJig
    return from ? from(...answers) : from === null ? undefined : answers.findLast(isPoint)
  }

  protected textOf(step: Step<unknown>): string {
    return this.ownerJig.text(step.ask)
  }

  override onStartStage(stage: number): void {
    const jig = this.ownerJig
    const step: Step<unknown> = this.steps[stage]
    this.answer = undefined
    jig.startPos = this.baseOf(step)
    jig.setIsUseSnapControls(!step.isPick)
    jig.setCursor(step.isPick ? 'rectCross10' : 'cross')
    jig.setUserInputControls({ OppositeCorner: step.isCorner === true })
    jig.inputViewController.setInputMode((jig.startPos && step.field) || jig.usualFields)
    const keywords = this.keywordsAt(stage)
    const id = keywords.length ? 'cmd.specify.AorB' : 'cmd.specify.A'
    jig.setMessage(jig.text(id, { A: this.textOf(step), B: '[]' }), keywords, step.proposal?.())
  }

  override onUpdate(stage: number): void {
    const jig = this.ownerJig
    const { answers } = jig
    this.answer = this.steps[stage].read(jig)
    const isKnown = this.answer !== undefined
    if (stage < this.maxStage - 1) {
      jig.showPreview(isKnown ? this.sketch?.(...answers, this.answer) : undefined)
      return
    }
    this.lastData = isKnown ? this.build(...([...answers, this.answer] as A)) : undefined
    jig.showPreview(this.lastData && jig.previewOf(this.lastData))
  }

  override canMoveToNextStage(stage: number): boolean {
    const { answer, ownerJig: jig } = this
    // What merely follows the pointer is no answer.
    if (answer === undefined || !(jig.nextPos || jig.values.typed)) return false
    // Neither is a second click on the same place.
    if (isPoint(answer) && jig.startPos && samePoint(answer, jig.startPos)) return false
    if (stage < this.maxStage - 1 ? this.allows(...jig.answers, answer) : this.lastData) return true
    jig.setHint(jig.text('tips.draw.impossible'))
    return false
  }

  override onStopStage(): void {
    this.ownerJig.answers.push(this.answer)
  }
}
