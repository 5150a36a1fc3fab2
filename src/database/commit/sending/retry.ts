import { EventManager } from '#common/events.ts'
import { statusOf } from './server.ts'

/** What the connection is doing, for whoever shows it. */
export type QueueState = 'idle' | 'sending' | 'noAnswer' | 'signIn'

/** These say no for good; everything else, and silence, means that the same request is sent again. */
const refusals = new Set([400, 403, 404, 409, 413, 422])
const FIRST_PAUSE = 500
const LONGEST_PAUSE = 15_000

/** Nobody waits for answers any more. */
export class Disposed extends Error {}

/** Repeats requests until they are answered or refused, and says how it goes. */
export class Retry {
  readonly stateChanged = new EventManager<[QueueState]>()
  private _state: QueueState = 'idle'
  private wakeUp?: () => void

  constructor(private readonly isOver: () => boolean) {}

  get state(): QueueState {
    return this._state
  }
  set state(next: QueueState) {
    if (next === this._state) return
    this._state = next
    this.stateChanged.dispatch(next)
  }

  /**
   * A batch may be what makes the server fail, so it isn't sent for longer than `failingTime`; a question isn't, and is
   * asked without end.
   */
  async insist<T>(request: () => Promise<T>, failingTime = Number.POSITIVE_INFINITY): Promise<T> {
    let failsSince: number | undefined
    for (let pause = FIRST_PAUSE; ; pause = Math.min(pause * 2, LONGEST_PAUSE)) {
      if (this.isOver()) throw new Disposed()
      try {
        const answer = await request()
        if (this.isOver()) throw new Disposed()
        return answer
      } catch (error) {
        const status = statusOf(error)
        failsSince = status === 500 ? (failsSince ?? Date.now()) : undefined
        const isHopeless = failsSince !== undefined && Date.now() - failsSince >= failingTime
        if (error instanceof Disposed || refusals.has(status as number) || isHopeless) throw error
        this.state = status === 401 ? 'signIn' : 'noAnswer'
        await this.rest(pause)
      }
    }
  }

  private rest(time: number): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, time)
      this.wakeUp = () => {
        clearTimeout(timer)
        resolve()
      }
    })
  }

  /** Somebody signed in, or the network is back: don't wait any longer. */
  wake(): void {
    this.wakeUp?.()
  }
}
