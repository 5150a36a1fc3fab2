import type { EventManager } from '#common/events.ts'

/** Listeners on the events of one editor by name, which all end together. */
export class EventForwarding {
  readonly _eventProxy = new Map<string, () => void>()

  /** A second listener under the same name takes the place of the first. */
  bind<A extends unknown[]>(source: EventManager<A>, key: string, listener: (...payload: A) => void): void {
    this._eventProxy.get(key)?.()
    this._eventProxy.set(key, source.addEventListener(listener))
  }

  end(): void {
    for (const end of this._eventProxy.values()) end()
    this._eventProxy.clear()
  }
}
