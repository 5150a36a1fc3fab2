/** Remembers things without keeping them alive: what nobody else holds any more is gone from here too. */
export class WeakList<T extends object> {
  private readonly known = new WeakSet<T>()
  private refs: WeakRef<T>[] = []
  private tidyAt = 16

  add(one: T): void {
    if (this.known.has(one)) return
    this.known.add(one)
    this.refs.push(new WeakRef(one))
    if (this.refs.length < this.tidyAt) return
    this.refs = this.refs.filter((ref) => ref.deref())
    this.tidyAt = Math.max(16, 2 * this.refs.length)
  }

  *[Symbol.iterator](): Iterator<T> {
    for (const ref of this.refs) {
      const one = ref.deref()
      if (one) yield one
    }
  }
}
