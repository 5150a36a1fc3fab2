import type { EventManager } from '#common/events.ts'

/** Listeners on the events of one editor, which all end together. */
export class EventForwarding {
  private ends: (() => void)[] = []

  bind<A extends unknown[]>(source: EventManager<A>, target: EventManager<A> | ((...payload: A) => void)): void {
    const listener = typeof target === 'function' ? target : (...payload: A) => target.dispatch(...payload)
    this.ends.push(source.addEventListener(listener))
  }

  end(): void {
    for (const end of this.ends) end()
    this.ends = []
  }
}
