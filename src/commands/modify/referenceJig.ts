import type { DbEntity } from '#database/core/objects/entity.ts'
import type { CmdTypeEnum } from '#database/core/objects/enums.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { applyMotions, type Motion } from '../framework/previews/motion.ts'
import { BaseSelectThenActJig, SELECT } from '../framework/stages/selectThenActJig.ts'
import { InputMode, type Keyword, type StepSource } from '../framework/input/vocabulary.ts'

/** After the selection: the base point and how far, or how it is now and how it shall be, shown by points if need be. */
export const Ask = {
  base: 1,
  value: 2,
  reference: 3,
  referenceEnd: 4,
  wanted: 5,
  wantedStart: 6,
  wantedEnd: 7,
} as const

/** Turns or scales the selection about a point, by a value or so that something measured becomes as wanted. */
export abstract class ReferenceJig<D> extends BaseSelectThenActJig<D> {
  protected override readonly takesPassives = true
  protected abstract readonly kind: CmdTypeEnum
  protected abstract readonly prompts: Readonly<Record<'value' | 'reference' | 'wanted', string>>
  protected center: Point = { x: 0, y: 0 }
  /** What was measured of the selection. */
  protected reference?: number
  /** By how much, as it is shown now. */
  protected amount?: number
  private mark?: Point

  /** The field at the cursor that takes typing first. */
  protected abstract fieldAt(stage: number): InputMode
  /** What pointer and keyboard say to the prompt for a value. */
  protected abstract readValue(): number | undefined
  /** A typed measure; also says what kind of value is expected. */
  protected abstract readTyped(): number | undefined
  protected abstract measure(from: Point, to: Point): number
  /** What makes the wanted measure of the one that there is. */
  protected abstract amountFor(wanted: number): number | undefined
  protected abstract motions(amount: number): Motion[]
  protected abstract finish(amount: number): void
  protected abstract get valueKeywords(): Keyword[]
  protected proposal?(): number | undefined

  override onSelected(entities: DbEntity[]): void {
    this.modelContainer.setChildren(entities, this.kind)
    this.associatedDimensions.collect(entities)
  }

  /** From now on the selection stays where it is, and so does what sits on it. */
  protected leaveOriginals(): void {
    this.takeSelection('cloneCmd')
    this.resetStage()
  }

  // ----- prompts -----

  private ask(id: string, keywords: Keyword[] = [], proposal?: number): void {
    const text = this.text(keywords.length ? 'cmd.specify.AorB' : 'cmd.specify.A', { A: id, B: '[]' })
    this.setMessage(text, keywords, proposal)
  }

  override onStartAct(stage: number): void {
    const isValue = stage === Ask.value || stage === Ask.wanted
    const isSecond = stage === Ask.referenceEnd || stage === Ask.wantedEnd
    this.startPos = isValue ? this.center : isSecond ? this.mark : undefined
    this.inputViewController.setInputMode(
      isValue ? this.fieldAt(stage) : this.startPos ? InputMode.LENGTH : InputMode.INPUT,
    )
    const points = { intlId: 'cmd.reference.points', abbreviation: 'P', handle: () => this.resetStage(Ask.wantedStart) }
    const reference = { intlId: 'cmd.reference', abbreviation: 'R', handle: () => this.resetStage(Ask.reference) }
    if (stage === Ask.base) this.ask('noun.point.base')
    else if (stage === Ask.value) this.ask(this.prompts.value, [...this.valueKeywords, reference], this.proposal?.())
    else if (stage === Ask.reference) this.ask(this.prompts.reference)
    else if (stage === Ask.wanted) this.ask(this.prompts.wanted, [points])
    else this.ask(isSecond ? 'noun.point.second' : 'noun.point.first')
  }

  // ----- values -----

  override onUpdate(stage: number): void {
    if (stage === SELECT) return
    if (stage === Ask.value) this.preview(this.readValue())
    else if (stage === Ask.wanted) {
      const wanted = this.readTyped() ?? (this.cursor && this.measure(this.center, this.cursor))
      this.preview(wanted === undefined ? undefined : this.amountFor(wanted))
    } else if (stage === Ask.reference) this.readTyped()
    else {
      const point = this.acquirePoint()?.point
      if (stage === Ask.wantedEnd && point && this.mark) this.preview(this.amountFor(this.measure(this.mark, point)))
    }
  }

  /** Where the rubber band ends. */
  protected get cursor(): Point | undefined {
    const { nextPos, mousePos, startPos } = this
    return nextPos ?? (mousePos && this.inputViewController.getEndPos(startPos, mousePos))
  }

  private preview(amount: number | undefined): void {
    this.amount = amount
    const motions = amount === undefined ? [] : this.motions(amount)
    this.modelContainer.show(motions)
    this.associatedDimensions.preview((entity) => applyMotions(entity, motions))
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SELECT) return super.canMoveToNextStage(stage, source)
    const { nextPos, values, startPos, acquiredPoint: point } = this
    if (!nextPos && !values.typed) return false
    // Two points that are one measure nothing.
    if (point && startPos && samePoint(point, startPos)) return false
    if (stage === Ask.value || stage === Ask.wanted || stage === Ask.wantedEnd) return this.amount !== undefined
    return stage !== Ask.reference || point !== undefined || this.readTyped() !== undefined
  }

  override onStopAct(stage: number): void {
    const point = this.acquiredPoint
    const typed = stage === Ask.reference ? this.readTyped() : undefined
    if (stage === Ask.base && point) this.center = point
    else if (typed !== undefined) this.measured(typed)
    else if (stage === Ask.reference || stage === Ask.wantedStart) this.mark = point
    else if (stage === Ask.referenceEnd && this.mark && point) this.measured(this.measure(this.mark, point))
    else if (this.amount !== undefined) this.finish(this.amount)
  }
  private get acquiredPoint(): Point | undefined {
    return this.values.typed?.point ?? this.nextPos
  }
  private measured(value: number): void {
    this.reference = value
    this.resetStage(Ask.wanted)
  }

  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}
