import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { HistoryAction } from '#database/core/drawing/history.ts'

interface Made<T> {
  before: T
  /** Nothing when nothing had to be stored. */
  step?: HistoryAction
}

/** What comes of going back one step. */
interface Back<T> {
  /** How it was before the step; nothing when something else is taken back first, such as a setting. */
  before?: T
  /** A step of the drawing has to be undone. */
  isStored: boolean
}

/** The steps of a command that draws one after the other, so that undo takes back exactly these. */
export class OwnSteps<T> {
  private readonly made: Made<T>[] = []
  /** Steps of this run, and what else is being taken back. */
  private readonly known = new WeakSet<HistoryAction>()

  constructor(private readonly drawing: DbDrawing) {}

  get isEmpty(): boolean {
    return !this.made.length
  }

  /** `store` commits the step. */
  add(before: T, store: () => void): void {
    const { operationHistory } = this.drawing
    const previous = operationHistory.actions.at(-1)
    store()
    const last = operationHistory.actions.at(-1)
    const step = last === previous ? undefined : last
    if (step) this.known.add(step)
    this.made.push({ before, step })
  }

  /** Nothing when there is no step of this run any more. */
  back(): Back<T> | undefined {
    const { actions } = this.drawing.operationHistory
    const isKept = ({ step }: Made<T>) => !step || actions.includes(step)
    // The server may have refused some.
    while (this.made.length && !isKept(this.made[this.made.length - 1])) this.made.pop()
    const last = this.made.at(-1)
    if (!last) return undefined
    const since = last.step ? actions.slice(actions.indexOf(last.step) + 1) : []
    // What else was changed meanwhile, such as the setting, goes first.
    const other = since.findLast((step) => !this.known.has(step))
    if (other) {
      this.known.add(other)
      return { isStored: true }
    }
    this.made.pop()
    return { before: last.before, isStored: last.step !== undefined }
  }
}
