export type Listener<A extends unknown[]> = (...payload: A) => void

/** An event: listeners run at once, in the order in which they were added. */
export class EventManager<A extends unknown[] = []> {
  private listeners: { fn: Listener<A>; once: boolean }[] = []

  constructor(readonly name?: string) {}

  /** Returns the function that takes the listener off again. */
  addEventListener(fn: Listener<A>): () => void {
    if (!this.listeners.some((l) => l.fn === fn)) this.listeners = [...this.listeners, { fn, once: false }]
    return () => this.removeEventListener(fn)
  }

  onceEventListener(fn: Listener<A>): () => void {
    this.listeners = [...this.listeners, { fn, once: true }]
    return () => this.removeEventListener(fn)
  }

  /** The listener takes the place of all earlier ones. */
  replaceEventListener(fn: Listener<A>): () => void {
    this.listeners = [{ fn, once: false }]
    return () => this.removeEventListener(fn)
  }

  removeEventListener(fn: Listener<A>): void {
    this.listeners = this.listeners.filter((l) => l.fn !== fn)
  }

  removeAllEventListener(): void {
    this.listeners = []
  }

  get hasListeners(): boolean {
    return this.listeners.length > 0
  }

  /** Lists are never changed in place, so a listener may add and remove listeners while it runs. */
  dispatch(...payload: A): void {
    for (const listener of this.listeners) {
      if (listener.once) this.listeners = this.listeners.filter((l) => l !== listener)
      listener.fn(...payload)
    }
  }
}
