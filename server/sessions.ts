import { randomBytes } from 'node:crypto'
import type { FastifyReply, FastifyRequest } from 'fastify'
import type { Accounts, User } from './accounts.ts'

const COOKIE_LIFE = 30 * 24 * 3600
/** Whoever starts the server opens it soon; in a terminal or a history the address stays for long. */
const TICKET_LIFE = 24 * 3600_000

/** How a request shows which session it belongs to. */
export class Sessions {
  /** Servers on several ports of one machine share its cookies. */
  cookieName = 'velmora'
  /** With the time at which each ends. */
  private readonly tickets = new Map<string, number>()

  constructor(private readonly accounts: Accounts) {}

  /** By the header; the cookie alone opens pages and gives them their token, it does no work. */
  userOf(request: FastifyRequest, tokenInQuery = false): User | undefined {
    return this.accounts.byToken(this.tokenOf(request, tokenInQuery))
  }

  tokenOf(request: FastifyRequest, tokenInQuery = false): string | undefined {
    const query = tokenInQuery ? (request.query as { Authorization?: unknown }).Authorization : undefined
    return /^(?:Bearer |Basic-)(\S+)$/.exec(String(request.headers.authorization ?? query ?? ''))?.[1]
  }

  cookieOf(request: FastifyRequest): string | undefined {
    const pairs = (request.headers.cookie ?? '').split(';').map((pair) => pair.trim().split('='))
    return pairs.find(([name]) => name === this.nameFor(request))?.[1]
  }

  /** Browsers let no page without https write over a secure cookie, so each has its own. */
  private nameFor({ protocol }: FastifyRequest): string {
    return protocol === 'https' ? `${this.cookieName}-secure` : this.cookieName
  }

  signIn(reply: FastifyReply, user: User): void {
    this.setCookie(reply, this.accounts.signIn(user), COOKIE_LIFE)
  }

  signOut(reply: FastifyReply, tokens: (string | undefined)[]): void {
    for (const token of tokens) if (token) this.accounts.signOut(token)
    this.setCookie(reply, '', 0)
  }

  private setCookie(reply: FastifyReply, value: string, age: number): void {
    const { request } = reply
    const secure = request.protocol === 'https' ? '; Secure' : ''
    const name = this.nameFor(request)
    reply.header('set-cookie', `${name}=${value}; Path=/; Max-Age=${age}; HttpOnly; SameSite=Lax${secure}`)
  }

  /** A ticket signs the owner in once, without a password. */
  issueTicket(ticket = randomBytes(24).toString('base64url')): string {
    this.tickets.set(ticket, performance.now() + TICKET_LIFE)
    return ticket
  }

  signInWithTicket(reply: FastifyReply, owner: User, ticket: string): boolean {
    const until = this.tickets.get(ticket)
    if (until === undefined || until < performance.now()) return false
    // With a full disk this fails, and the ticket is still needed.
    this.signIn(reply, owner)
    return this.tickets.delete(ticket)
  }
}

/** Browsers name the page that a request comes from; programs that name none are not lured into sending it. */
export function isCrossSite(headers: {
  origin?: string
  host?: string
  'sec-fetch-site'?: string | string[]
}): boolean {
  // Behind the development page the host is another one, but the browser knows that both are the same place.
  if (headers['sec-fetch-site'] === 'same-origin') return false
  if (!headers.origin) return headers['sec-fetch-site'] === 'cross-site'
  return !URL.canParse(headers.origin) || new URL(headers.origin).host !== headers.host
}

/** The way back after signing in: a path of this server, or the front page. */
export function pathInside(target: string | undefined): string {
  const base = 'http://inside.invalid'
  if (!target?.startsWith('/') || !URL.canParse(target, base)) return '/'
  const url = new URL(target, base)
  const path = url.pathname + url.search + url.hash
  return url.origin === base && !path.startsWith('//') ? path : '/'
}
