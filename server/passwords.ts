import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { Refusal } from './refusal.ts'
import { Turns } from './turns.ts'

/** Hashing is slow on purpose. More at a time would hold up everybody's files, which need the same threads. */
const AT_ONCE = 2

const MIN_LENGTH = 8

export class Passwords {
  private readonly turns: Turns
  /** How long the last check took, with its wait for a turn. */
  private usualTime?: number

  constructor(maxWaiting?: number) {
    this.turns = new Turns(AT_ONCE, maxWaiting)
  }

  async hash(password: string, who?: string): Promise<string> {
    if (password.length < MIN_LENGTH) throw new Refusal('SHORT_PASSWORD')
    const salt = randomBytes(16)
    return `${salt.toString('base64url')}:${(await this.derive(password, salt, who)).toString('base64url')}`
  }

  /**
   * Without a stored hash it takes as long as with a wrong password, so that nobody learns which accounts exist. But it
   * takes nobody's turn: invented names come by the thousand. `who` asks has his share of the turns.
   */
  async isRight(password: string, stored: string | null | undefined, who?: string): Promise<boolean> {
    if (!stored && this.usualTime !== undefined) {
      await wait(this.usualTime)
      return false
    }
    const [salt, expected] = (stored ?? `${'A'.repeat(22)}:`).split(':')
    const start = performance.now()
    const given = await this.derive(password, Buffer.from(salt, 'base64url'), who)
    this.usualTime = performance.now() - start
    const wanted = Buffer.from(expected, 'base64url')
    return wanted.length === given.length && timingSafeEqual(wanted, given)
  }

  private derive(password: string, salt: Buffer, who?: string): Promise<Buffer> {
    const options = { N: 2 ** 15, r: 8, p: 1, maxmem: 2 ** 27 }
    return this.turns.take(
      () =>
        new Promise((resolve, reject) =>
          scrypt(password.normalize('NFKC'), salt, 32, options, (error, key) => (error ? reject(error) : resolve(key))),
        ),
      who,
    )
  }
}

const FREE_TRIES = 5
const FIRST_PAUSE = 1000
const LONGEST_PAUSE = 15 * 60_000
/** Nobody fills the memory with invented names. */
const MAX_REMEMBERED = 10_000

/** Slows down whoever guesses: after some wrong tries each further one takes twice as long to be allowed. */
export class Guesses {
  private readonly tries = new Map<string, { count: number; until: number }>()

  constructor(private readonly now: () => number = () => performance.now()) {}

  /** Counts a try before its password is known to be wrong, so that many at once count as well. */
  begin(who: string): void {
    const now = this.now()
    const { count, until } = this.tries.get(who) ?? { count: 0, until: 0 }
    if (now < until) throw new Refusal('TOO_MANY_TRIES', { seconds: Math.ceil((until - now) / 1000) })
    const pause = count < FREE_TRIES - 1 ? 0 : Math.min(LONGEST_PAUSE, FIRST_PAUSE * 2 ** (count - FREE_TRIES + 1))
    // Whoever tried last stands at the end.
    this.tries.delete(who)
    this.tries.set(who, { count: count + 1, until: now + pause })
    const [oldest] = this.tries.keys()
    if (this.tries.size > MAX_REMEMBERED) this.tries.delete(oldest)
  }

  /** Nobody looked at the password. */
  takeBack(who: string): void {
    const { count } = this.tries.get(who) ?? { count: 0 }
    if (count > 1) this.tries.set(who, { count: count - 1, until: 0 })
    else this.tries.delete(who)
  }

  forget(who: string): void {
    this.tries.delete(who)
  }
}
