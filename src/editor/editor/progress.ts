import type { EventManager } from '#common/events.ts'
import type { ProgressRecord } from './events.ts'

/** What the user is told while a drawing opens. Callers send only what changed. */
export class LoadingProgress {
  private last?: ProgressRecord

  constructor(private readonly event: EventManager<[ProgressRecord]>) {}

  dispatch(value: Partial<ProgressRecord> | null | undefined): void {
    if (!value) {
      this.last = undefined
      return
    }
    this.last = { percentage: 0, ...this.last, ...value }
    this.event.dispatch(this.last)
  }
}
