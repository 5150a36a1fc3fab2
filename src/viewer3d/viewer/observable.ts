import { EventManager } from '#common/events.ts'

/** A value that tells when it changes. Panels read it with `useObservable`. */
export class Observable<T> {
  readonly changed = new EventManager<[value: T]>()

  constructor(private current: T) {}

  get value(): T {
    return this.current
  }

  set value(value: T) {
    if (Object.is(value, this.current)) return
    this.current = value
    this.changed.dispatch(value)
  }
}
