import { Refusal } from './refusal.ts'

/**
 * Lets a few do at once what is heavy. The others wait, and when these are too many, further ones are sent away. Who asks
 * for much waits behind his own: each has his turn, and a share of the places.
 */
export class Turns {
  private running = 0
  private count = 0
  private readonly waiting = new Map<string, (() => void)[]>()

  constructor(
    private readonly atOnce: number,
    private readonly maxWaiting = 100,
    private readonly maxOfOne = Math.ceil(maxWaiting / 5),
  ) {}

  async take<T>(work: () => Promise<T>, who = ''): Promise<T> {
    if (this.running >= this.atOnce) {
      const own = this.waiting.get(who) ?? []
      if (this.count >= this.maxWaiting || own.length >= this.maxOfOne) throw new Refusal('BUSY')
      this.count += 1
      await new Promise<void>((resolve) => this.waiting.set(who, [...own, resolve]))
    } else this.running += 1
    try {
      return await work()
    } finally {
      // The place goes to the next one, if there is one.
      const next = this.next()
      if (next) next()
      else this.running -= 1
    }
  }

  private next(): (() => void) | undefined {
    for (const [who, [first, ...others]] of this.waiting) {
      // Whoever else waits comes before his next one.
      this.waiting.delete(who)
      if (others.length) this.waiting.set(who, others)
      this.count -= 1
      return first
    }
    return undefined
  }
}
