/** Whoever asks what somebody is asking already gets the same answer. Later the question is asked afresh. */
export class PendingAnswers<T> {
  private readonly pending = new Map<string, Promise<T>>()

  ask(key: string, ask: () => Promise<T>): Promise<T> {
    const pending = this.pending.get(key)
    if (pending) return pending
    const asked = ask().finally(() => this.pending.delete(key))
    this.pending.set(key, asked)
    return asked
  }
}
