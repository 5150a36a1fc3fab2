import { UserError } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { SelectionOptions } from '../input/selectionAcquirer.ts'
import type { Keyword, StepSource } from '../input/vocabulary.ts'
import { commandOf } from '../panels/panelJigs.ts'
import { BaseJig } from './baseJig.ts'

interface Asked<A> {
  /** Message identifier of the prompt, or what `text` makes of it. */
  ask: string | ((answers: Partial<A>) => string)
  /** Left out while this is false. */
  when?(answers: Partial<A>): boolean
  keywords?(): readonly Keyword[]
}

type Value<V> = Asked<any> & {
  /** What an empty Enter means. */
  proposal?(answers: any): V | undefined
  /** The message that says why a value won't do. */
  refuse?(value: V, answers: any): string | undefined
}

/** One thing that a command has to know. */
export type Question<A = any> = { key: Extract<keyof A, string> } & (
  | (Value<string> & {
      kind: 'text'
      /** Looks the text up elsewhere, and answers what is known then. The jig waits for it; a failure is told. */
      resolve?(text: string, answers: any): Promise<Partial<A>> | undefined
    })
  | (Value<number> & { kind: 'number' })
  /** By how much something turns, in degrees: typed in the unit of the drawing, or shown by two points. */
  | (Value<number> & { kind: 'angle' })
  | (Value<Point> & {
      kind: 'point'
      from?(answers: any): Point | undefined
      /** The corner opposite to `from`. */
      isCorner?: boolean
    })
  | (Asked<A> & {
      kind: 'objects'
      filter?(entity: DbEntity): boolean
      candidates?(): readonly DbEntity[]
      options?: SelectionOptions
      /** What is selected before the command is taken, though this isn't the first question. */
      takesSelected?: boolean
    })
)

/**
 * Asks one thing after the other until nothing is left to ask. Answers that the command was started with, from a panel
 * or a macro, aren't asked again.
 */
export abstract class AskJig<A extends object> extends BaseJig<A> {
  abstract readonly questions: readonly Question<A>[]
  /** What is never asked for: it is given, or a keyword changes it. */
  protected readonly settings: readonly Extract<keyof A, string>[] = []
  answers: Partial<A> = {}
  /** Of this stage: its answer may settle others as well. */
  private asked?: Question<A>
  private pointed?: Point
  private value?: unknown
  private isWaiting = false

  get question(): Question<A> | undefined {
    return this.questions.find(({ key, when }) => this.answers[key] === undefined && (when?.(this.answers) ?? true))
  }

  /** Follows the pointer while a point is asked for. */
  protected onPoint(_point: Point, _question: Question<A>): void {}
  /** The last word before the command gets the answers; false asks on. */
  protected complete(): boolean {
    return true
  }

  /** What a panel or whoever started the command has said. */
  protected take(given: Partial<A>): void {
    for (const key of [...this.questions.map((question) => question.key), ...this.settings])
      if (given[key] !== undefined) this.answers[key] = given[key]
  }

  private showPanel(): void {
    const command = commandOf(this)
    // One that is asked first has answered before the jig began.
    if (!command?.externalUI || command.externalUI.checkAttrs) return
    let isConfirmed = false
    command.showExternalUI({}, (data: Partial<A>, type) => {
      if (!this.isRunning || isConfirmed) return
      if (type === 'cancel' || type === 'closed') this.cancel()
      else {
        isConfirmed = type === 'confirm'
        this.take(data)
        this.askAgain()
      }
    })
  }

  override onPrepare(): void {
    this.take({ ...this.attrs, ...this.attrs.props })
    this.showPanel()
    // The first question takes it anyway.
    const { question: first } = this
    for (const question of this.questions)
      if (question.kind === 'objects' && question.takesSelected && question !== first) this.takeSelected(question)
    if (!this.question) this.finish()
  }

  private takeSelected({ key, filter, options }: Question<A> & { kind: 'objects' }): void {
    if (this.answers[key] !== undefined) return
    const { maxSelectionCount = Number.POSITIVE_INFINITY } = options ?? {}
    const chosen = this.drawing.selectSet.data.filter((entity) => !entity.locked && filter?.(entity) !== false)
    if (chosen.length && chosen.length <= maxSelectionCount) this.answers[key] = chosen as never
  }

  private finish(): void {
    if (this.complete()) this.end(this.answers as A)
  }

  /** Starts the present question anew, after a keyword has changed something. */
  askAgain(): void {
    const { question } = this
    if (!question) this.finish()
    else if (question !== this.asked) this.resetStage()
    else this.withSelected(() => this.resetStage())
  }

  override onStartStage(): void {
    const { question } = this
    this.asked = question
    if (!question) return
    const { ask, keywords } = question
    this.pointed = undefined
    this.value = undefined
    this.setCursor(question.kind === 'objects' ? 'rect' : 'cross')
    this.startPos = question.kind === 'point' ? question.from?.(this.answers) : undefined
    const isAngle = question.kind === 'angle'
    const isWritten = question.kind === 'text' || question.kind === 'number'
    this.setUserInputControls({
      DrawAcquireInputLine: isAngle || this.startPos !== undefined,
      OppositeCorner: question.kind === 'point' && question.isCorner === true,
      HideDynamicInputInfo: isWritten,
      TreatSpaceAsEnter: question.kind !== 'text',
      ReserveMessageOnly: question.kind === 'objects',
      UpdateSelectedModelsTips: question.kind === 'objects',
    })
    const proposal = isWritten ? question.proposal?.(this.answers) : undefined
    this.setMessage(typeof ask === 'string' ? this.text(ask) : ask(this.answers), keywords?.(), proposal)
    if (question.kind === 'objects')
      void this.acquireSelectionSet([], question.candidates?.(), {
        isReset: true,
        hideSelectedGripPoints: true,
        ...question.options,
        filterFunction: question.filter,
      })
  }

  override onUpdate(): void {
    const { question } = this
    if (question?.kind === 'text') this.acquireString(false, true)
    else if (question?.kind === 'number') this.acquireNumber({ clearInput: false })
    else if (question?.kind === 'angle') this.acquireAngle()
    else if (question?.kind === 'point') {
      this.pointed = this.acquirePoint(this.startPos)?.point
      if (this.pointed) this.onPoint(this.pointed, question)
    }
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { question, drawing } = this
    if (!question) return true
    if (this.isWaiting) return false
    if (question.kind === 'objects') {
      const count = drawing.selectSet.getSelectNum()
      return count > 0 && (source === 'enter' || count === question.options?.maxSelectionCount)
    }
    const { typed } = this.values
    if (question.kind === 'text') this.value = typed?.text.trim()
    else if (question.kind === 'number') this.value = typed?.number
    else if (question.kind === 'angle') this.value = this.acquireAngle()?.amount
    else this.value ??= this.pointed
    if (this.value === undefined) return false
    const refusal = question.refuse?.(this.value as never, this.answers)
    if (refusal) this.setHint(this.text(refusal))
    if (refusal) this.value = undefined
    return !refusal && !this.resolveNow(question.key, this.value)
  }

  /** True when the answer takes its time. */
  protected resolveNow(key: Extract<keyof A, string>, value: unknown): boolean {
    const question = this.questions.find((one) => one.key === key)
    const found = question?.kind === 'text' ? question.resolve?.(value as string, this.answers) : undefined
    if (found) void this.waitFor(found, { [key]: value } as Partial<A>)
    return found !== undefined
  }

  private async waitFor(found: Promise<Partial<A>>, answer: Partial<A>): Promise<void> {
    this.isWaiting = true
    try {
      const more = await found
      if (!this.isRunning) return
      Object.assign(this.answers, answer, more)
      this.isWaiting = false
      this.askAgain()
    } catch (error) {
      if (!(error instanceof UserError)) console.error('A question could not be answered', error)
      const { messageId, values } = error instanceof UserError ? error : new UserError('noun.inputErr')
      if (this.isRunning) this.setHint(this.text(messageId, values as Record<string, string>))
    } finally {
      this.isWaiting = false
    }
  }

  override onStopStage(): void {
    const { asked: question } = this
    if (!question) return
    this.answers[question.key] = (question.kind === 'objects' ? this.drawing.selectSet.data : this.value) as never
    // What an empty Enter has taken as a whole nobody has picked: the next Delete doesn't mean it.
    if (question.kind === 'objects' && question.options?.canSelectAllByEnter) {
      this.answers[question.key] = [...this.drawing.selectSet.data] as never
      this.drawing.selectSet.reset()
    }
    if (!this.question) this.finish()
  }

  override onEnterEmpty(source: StepSource = 'enter'): void {
    const { question } = this
    if (question?.kind === 'point') {
      const proposal = question.proposal?.(this.answers)
      if (!proposal) return
      this.value = proposal
    }
    super.onEnterEmpty(source)
  }
}
