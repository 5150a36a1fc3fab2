/** Results for pairs of objects, kept as long as both objects are. */
export class WeakmapCache<A extends object = object, B extends object = object, R = unknown> {
  private results = new WeakMap<A, WeakMap<B, R>>()

  /** A result without a value isn't kept. */
  get(key1: A, key2: B, compute: () => R): R {
    let row = this.results.get(key1)
    if (!row) this.results.set(key1, (row = new WeakMap()))
    let result = row.get(key2)
    if (result === undefined) {
      result = compute()
      row.set(key2, result)
    }
    return result
  }

  clear(): void {
    this.results = new WeakMap()
  }
}
