import { ask, setNotifier, tell } from '#common/program/notify.ts'

/** Keeps what the user is to be told until there is something that can show it. */
export class HeldNotices {
  private held: (() => void)[] = []

  /** `wanted` runs with each of them. Answers how one stops listening. */
  listen(wanted: () => void): () => void {
    const hold = (say: () => void) => {
      this.held.push(say)
      wanted()
    }
    return setNotifier({
      tell: (...notice) => hold(() => tell(...notice)),
      ask: (...question) => new Promise((resolve) => hold(() => resolve(ask(...question)))),
    })
  }

  readonly release = (): void => {
    const { held } = this
    this.held = []
    for (const say of held) say()
  }
}
