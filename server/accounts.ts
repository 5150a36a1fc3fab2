import { createHash, randomBytes } from 'node:crypto'
import { guid } from '#common/ids.ts'
import type { Db } from './db.ts'
import { Guesses, Passwords } from './passwords.ts'
import { Refusal } from './refusal.ts'

export interface User {
  key: number
  id: string
  account: string
  displayName: string
}

type UserRow = User & { password: string | null }
const withoutPassword = ({ password, ...user }: UserRow): User => user

const MAX_NAME = 100
/** A session ends when it was not used for this long. */
const SESSION_LIFE = 30 * 24 * 3600_000
/** How long a colleague has to choose a password. */
const INVITATION_LIFE = 7 * 24 * 3600_000
/** How exactly the last use is known: not every request shall write. */
const SESSION_STEP = 3600_000

const hashOf = (token: string) => createHash('sha256').update(token).digest('base64url')

/** Who may use the server, and which sessions are open. */
export class Accounts {
  /** Counts whatever ends sessions, for those who remember that one is open. */
  endings = 0
  private readonly passwords = new Passwords()
  private readonly guesses = new Guesses()
  private readonly byAccount
  private readonly first
  private readonly bySession
  private readonly touch

  constructor(private readonly db: Db) {
    const fields = 'user.key, user.id, user.account, user.display_name AS displayName'
    this.byAccount = db.prepare<[string], UserRow>(`SELECT ${fields}, user.password FROM user WHERE account = ?`)
    this.first = db.prepare<[], UserRow>(`SELECT ${fields}, user.password FROM user ORDER BY key LIMIT 1`)
    this.bySession = db.prepare<[string, number], User & { used: number }>(
      `SELECT ${fields}, used FROM session JOIN user ON user.key = session.user WHERE hash = ? AND used > ?`,
    )
    this.touch = db.prepare<[number, string]>('UPDATE session SET used = ? WHERE hash = ?')
  }

  find(account: string): User | undefined {
    const found = this.byAccount.get(account.trim())
    return found && withoutPassword(found)
  }

  async add(account: string, password: string): Promise<User> {
    const hash = await this.passwords.hash(password)
    if (this.find(account)) throw new Refusal('NAME_TAKEN', { name: account })
    return this.insert(account, hash)
  }

  private insert(account: string, password: string | null): User {
    const name = account.trim()
    if (!name || name.length > MAX_NAME || /\p{Cc}/u.test(name)) throw new Refusal('BAD_NAME', { most: MAX_NAME })
    this.db
      .prepare('INSERT INTO user (id, account, display_name, password) VALUES (?, ?, ?, ?)')
      .run(guid(), name, name, password)
    return this.find(name) as User
  }

  /** The first account is the owner's. Until it has a password only the program itself can open it. */
  ensureOwner(account: string, welcome: (owner: User) => void): void {
    this.db
      .transaction(() => {
        if (!this.first.get()) welcome(this.insert(account, null))
      })
      .immediate()
  }

  owner(): User & { hasPassword: boolean } {
    const found = this.first.get() as UserRow
    return { ...withoutPassword(found), hasPassword: found.password !== null }
  }

  /**
   * Adds an account and gives the ticket with which whoever it is for chooses its password. As long as he hasn't, there
   * is a new one for the asking.
   */
  invite(account: string): string {
    const known = this.byAccount.get(account.trim())
    if (known && (known.password !== null || known.key === this.owner().key))
      throw new Refusal('NAME_TAKEN', { name: known.account })
    const ticket = randomBytes(24).toString('base64url')
    this.db.transaction(() => {
      const { key } = known ?? this.insert(account, null)
      this.db
        .prepare('INSERT OR REPLACE INTO invitation (user, hash, until) VALUES (?, ?, ?)')
        .run(key, hashOf(ticket), Date.now() + INVITATION_LIFE)
    })()
    return ticket
  }

  /** Whom a ticket is for, until he has used it. */
  invited(ticket: string): User | undefined {
    const found = this.db
      .prepare<[string, number], { account: string }>(
        'SELECT account FROM invitation JOIN user ON user.key = invitation.user WHERE hash = ? AND until > ?',
      )
      .get(hashOf(ticket), Date.now())
    return found && this.find(found.account)
  }

  async accept(ticket: string, password: string): Promise<User> {
    const user = this.invited(ticket)
    if (!user) throw new Refusal('NOT_FOUND')
    await this.setPassword(user.account, password, () => {
      // Somebody else may have been quicker.
      if (!this.invited(ticket)) throw new Refusal('NOT_FOUND')
    })
    return user
  }

  async setPassword(account: string, password: string, check?: () => void): Promise<void> {
    const user = this.find(account)
    if (!user) throw new Refusal('ACCOUNT_NOT_FOUND', { account })
    const hash = await this.passwords.hash(password)
    this.db.transaction(() => {
      check?.()
      this.db.prepare('DELETE FROM invitation WHERE user = ?').run(user.key)
      this.db.prepare('UPDATE user SET password = ? WHERE key = ?').run(hash, user.key)
      this.db.prepare('DELETE FROM session WHERE user = ?').run(user.key)
    })()
    this.endings += 1
  }

  hasPassword({ account }: User): boolean {
    return typeof this.byAccount.get(account)?.password === 'string'
  }

  /** `address` is where the request comes from: an account is not closed to its owner when somebody else guesses. */
  async checkPassword(account: string, password: string, address = ''): Promise<User | undefined> {
    const name = account.trim()
    const who = `${name.toLowerCase()} ${address}`
    this.guesses.begin(who)
    const isRight = await this.passwords
      .isRight(password, this.byAccount.get(name)?.password, address)
      .catch((error) => {
        this.guesses.takeBack(who)
        throw error
      })
    if (!isRight) return undefined
    this.guesses.forget(who)
    return this.find(name)
  }

  /** Opens a session and gives its token, of which only a hash is kept. */
  signIn(user: User): string {
    const token = randomBytes(32).toString('base64url')
    this.db.prepare('DELETE FROM session WHERE used <= ?').run(Date.now() - SESSION_LIFE)
    this.db.prepare('INSERT INTO session (hash, user, used) VALUES (?, ?, ?)').run(hashOf(token), user.key, Date.now())
    return token
  }

  byToken(token: string | undefined): User | undefined {
    if (!token) return undefined
    const now = Date.now()
    const hash = hashOf(token)
    const found = this.bySession.get(hash, now - SESSION_LIFE)
    if (!found) return undefined
    const { used, ...user } = found
    if (now - used > SESSION_STEP)
      try {
        this.touch.run(now, hash)
      } catch (error) {
        // A full disk must not keep anybody from reading.
        console.warn('The use of a session could not be noted', error)
      }
    return user
  }

  signOut(token: string): void {
    this.db.prepare('DELETE FROM session WHERE hash = ?').run(hashOf(token))
    this.endings += 1
  }
}
