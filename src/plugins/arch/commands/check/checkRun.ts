import { formatMessage } from '#common/program/messages.ts'
import { EventManager } from '#common/events.ts'
import { tell, UserError } from '#common/program/notify.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { AreaResult, RuleItem } from './rules.ts'
import type { CheckAnswer } from './service.ts'

/** What decides which rules of the code hold. */
export interface CheckForm {
  type: string
  archType: string
  fireLevel: string
}

export interface CheckState {
  selectLength: number
  rules: readonly RuleItem[]
  /** Of all checks since the panel was opened. */
  failRules: readonly Pick<CheckAnswer, 'reason' | 'source'>[]
  /** The rule that is being checked. */
  currentValidatingIndex: number
  isStartCheck: boolean
  isRunning: boolean
  /** Per cent. */
  progress: number
}

/** What a check needs of the drawing and of the service. */
export interface CheckPort {
  identifyObject(): AreaResult[]
  checkRules(message: string, signal: AbortSignal): Promise<CheckAnswer>
  /** `previous` is where the finding before stands. */
  createDrawLine(text: string, point: Point, previous?: Bbox): Bbox
  clearSelect(): void
}

export const messageOf = ({ type, archType, fireLevel }: CheckForm, { prompt }: RuleItem): string =>
  [`工程类别：${type}，建筑类型:${archType}，耐火等级：${fireLevel}`, prompt].map((line) => `\n    ${line}`).join('')

export const findingOf = ({ prompt }: RuleItem, { reason, source }: CheckAnswer): string =>
  formatMessage('arch.check.finding', { prompt, reason, source })

/** Asks the service rule by rule and marks what fails. The panel shows how far it is. */
export class CheckRun {
  readonly changed = new EventManager()
  private asking?: AbortController
  private last?: Bbox
  private current: CheckState = {
    ...{ selectLength: 0, rules: [], failRules: [] },
    ...{ currentValidatingIndex: -1, isStartCheck: false, isRunning: false, progress: 0 },
  }

  constructor(private readonly port: CheckPort) {}

  get state(): CheckState {
    return this.current
  }
  update(changes: Partial<CheckState>): void {
    this.current = { ...this.current, ...changes }
    this.changed.dispatch()
  }

  /** The rules that the selection gives reason to check. */
  identify(): readonly RuleItem[] {
    const rules = this.port.identifyObject()[0]?.items ?? []
    this.update({ rules, currentValidatingIndex: -1, progress: 0 })
    return rules
  }

  async check(form: CheckForm): Promise<void> {
    if (this.asking) return
    const asking = new AbortController()
    this.asking = asking
    this.last = undefined
    const rules = this.identify()
    this.update({ isStartCheck: true, isRunning: true })
    try {
      for (const [i, rule] of rules.entries()) {
        this.update({ currentValidatingIndex: i })
        const answer = await this.port.checkRules(messageOf(form, rule), asking.signal)
        if (asking.signal.aborted) return
        if (!answer.isPass) this.mark(rule, answer)
        this.update({ progress: ((i + 1) / rules.length) * 100 })
      }
      this.port.clearSelect()
      if (!rules.length) tell('arch.check.nothing', {}, 'info')
    } catch (error) {
      // What was found until then stays.
      if (asking.signal.aborted) return
      if (error instanceof UserError) tell(error.messageId, error.values, 'error')
      else tell('arch.check.noAnswer', {}, 'error')
    } finally {
      this.asking = undefined
      this.update({ isRunning: false })
    }
  }

  private mark(rule: RuleItem, answer: CheckAnswer): void {
    const { reason, source } = answer
    this.last = this.port.createDrawLine(findingOf(rule, answer), rule.point, this.last)
    this.update({ failRules: [...this.current.failRules, { source, reason }] })
  }

  stop(): void {
    this.asking?.abort()
  }
}
