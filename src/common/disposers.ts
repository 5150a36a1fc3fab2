type Cleanup = () => void

/** Clean-up functions by name; one without a name is its own. Each runs at most once. */
export class Disposers {
  private readonly functions = new Map<unknown, Cleanup>()

  has(key: unknown): boolean {
    return this.functions.has(key)
  }

  add(fn: Cleanup): this
  add(key: unknown, fn: Cleanup): this
  add(key: unknown, fn = key as Cleanup): this {
    if (this.functions.has(key)) throw new Error(`Disposer ${key} is already defined`)
    this.functions.set(key, fn)
    return this
  }

  addAll(functions: readonly Cleanup[]): this {
    for (const fn of functions) this.add(fn)
    return this
  }

  /** Runs what stood under the key before. */
  override(key: unknown, fn: Cleanup): this {
    this.dispose(key)
    this.functions.set(key, fn)
    return this
  }

  dispose(key: unknown): this {
    const fn = this.functions.get(key)
    this.functions.delete(key)
    fn?.()
    return this
  }

  clear(): void {
    const all = [...this.functions.values()]
    this.functions.clear()
    for (const fn of all) fn()
  }
}

/** An ordered list of functions; whoever runs them honours `once`. */
export class Interceptor<F extends (...args: any[]) => unknown = (...args: any[]) => unknown> {
  private entries: { readonly fn: F; readonly once?: boolean }[] = []

  count(): number {
    return this.entries.length
  }

  /** Returns the function that takes out this entry and no other. */
  add(fn: F, once?: boolean): () => void {
    const entry = { fn, once }
    this.entries.push(entry)
    return () => {
      this.entries = this.entries.filter((other) => other !== entry)
    }
  }

  remove(fn: F): void {
    this.entries = this.entries.filter((entry) => entry.fn !== fn)
  }

  clear(): void {
    this.entries = []
  }
}
