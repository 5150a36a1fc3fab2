import { Refusal } from './refusal.ts'

/** Lets a few do at once what is heavy. The others wait, and when these are too many, further ones are sent away. */
export class Turns {
  private running = 0
  private readonly waiting: (() => void)[] = []

  constructor(
    private readonly atOnce: number,
    private readonly maxWaiting = 100,
  ) {}

  async take<T>(work: () => Promise<T>): Promise<T> {
    if (this.running >= this.atOnce) {
      if (this.waiting.length >= this.maxWaiting) throw new Refusal('BUSY')
      await new Promise<void>((resolve) => this.waiting.push(resolve))
    } else this.running += 1
    try {
      return await work()
    } finally {
      // The place goes to the next one, if there is one.
      const next = this.waiting.shift()
      if (next) next()
      else this.running -= 1
    }
  }
}
