/**
 * Pairs a promise with its settlers; the executor runs synchronously, so all three are set on
 * return.
 */
export interface Deferred<T> {
  promise: Promise<T>
  resolve(value: T): void
  reject(reason: unknown): void
}

export function deferred<T>(): Deferred<T> {
  const made = {} as Deferred<T>
  made.promise = new Promise<T>((resolve, reject) => {
    made.resolve = resolve as (value: T) => void
    made.reject = reject
  })
  return made
}
