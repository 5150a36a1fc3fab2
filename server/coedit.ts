import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type RawData, type WebSocket, WebSocketServer } from 'ws'
import type { DrawingRight } from '#common/protocol/endpoints.ts'
import {
  type DrawingBatch,
  type DrawingNotice,
  SOCKET_SESSION_OVER,
  type SocketHello,
  type SocketReady,
  SOCKET_PING_TIME,
} from '#common/protocol/records.ts'
import type { Accounts, User } from './accounts.ts'
import { SMALL, textsOf } from './batchTexts.ts'
import type { Drawings, Holder } from './drawings.ts'
import { Refusal } from './refusal.ts'
import { inSlices } from './slices.ts'
import { inTime } from './written.ts'

const NOT_ALLOWED = 1008
/** The page comes back, and asks what it may do now. */
const RIGHT_CHANGED = 3001
const HELLO_TIME = 10_000
/** A page that takes nothing any more catches up when it comes back. */
const MAX_WAITING_BYTES = 256 * 1024 * 1024
/** How long a block stays locked for a page whose connection is lost. */
const LOCK_TIME = 30_000
const GATHERING_TIME = 100
/** Blocks that one account keeps locked in a drawing; a page edits one at a time. */
const MOST_LOCKS = 100
/** The page comes back after a while. */
const FAILED = 1011
/** How long a page is trusted without asking the database, which another process may have changed. */
const TRUST_TIME = 60_000

interface Guest {
  socket: WebSocket
  /** What the socket stands on. */
  stream: Duplex
  token: string
  user: User
  sessionId: string
  answered: boolean
  /** What the page was told that it may do. */
  access: DrawingRight
  /** When session and right were last looked up, and how far changes of either had been counted then. */
  checked?: { at: number; changes: number }
}

interface Lock {
  sessionId: string
  user: User
  /** By the clock that nobody sets. */
  seen: number
}

/** Nobody asked for this, so nobody gets an answer: what fails is told here, and ends nothing else. */
function attempt(work: () => void, socket?: WebSocket): void {
  try {
    work()
  } catch (error) {
    console.error(error)
    socket?.close(FAILED, 'The server failed')
  }
}

/** The pages that have a drawing open: each gets what the others change. */
export class Coedit {
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 })
  private readonly rooms = new Map<string, Set<Guest>>()
  /** By drawing, then by block reference. */
  private readonly locks = new Map<string, Map<string, Lock>>()
  /** Those that are still to hear of something long: what comes after it waits. */
  private readonly busyRooms = new Map<ReadonlySet<Guest>, Promise<void>>()
  /** Those whose people will be told. */
  private readonly changedRooms = new Set<ReadonlySet<Guest>>()
  private readonly pings = setInterval(() => this.ping(), SOCKET_PING_TIME)

  constructor(
    private readonly accounts: Accounts,
    private readonly drawings: Drawings,
  ) {
    this.pings.unref()
  }

  /** A connection counts for nothing until its first message says who asks for which drawing. */
  connect(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    this.sockets.handleUpgrade(request, stream, head, (socket) => {
      socket.on('error', () => socket.terminate())
      const waiting = setTimeout(() => socket.close(NOT_ALLOWED, 'No greeting'), HELLO_TIME)
      socket.once('close', () => clearTimeout(waiting))
      socket.once('message', (data) => {
        clearTimeout(waiting)
        attempt(() => this.admit(socket, stream, data), socket)
      })
    })
  }

  private admit(socket: WebSocket, stream: Duplex, data: RawData): void {
    const hello = readHello(data)
    const user = hello && this.accounts.byToken(hello.token)
    const drawing = hello && this.drawings.find(hello.drawingId)
    const access = user && drawing && this.drawings.access(user, drawing)
    if (!hello) socket.close(NOT_ALLOWED, 'This is no greeting')
    else if (!user) socket.close(SOCKET_SESSION_OVER, 'The session is over')
    else if (!drawing || !access) socket.close(NOT_ALLOWED, 'You may not open this drawing')
    else this.enter({ socket, stream, access, user }, hello, drawing)
  }

  private enter(
    known: Pick<Guest, 'socket' | 'stream' | 'user' | 'access'>,
    { token, sessionId }: SocketHello,
    drawing: Holder,
  ): void {
    const guest: Guest = { ...known, token, sessionId, answered: true }
    const { socket, user } = guest
    const room = this.rooms.get(drawing.id) ?? new Set()
    if (!isIn(room, user)) this.tellPeople(room, drawing.id)
    this.rooms.set(drawing.id, room.add(guest))
    socket.on('pong', () => {
      guest.answered = true
    })
    socket.on('close', () => {
      room.delete(guest)
      if (room.size === 0 && this.rooms.get(drawing.id) === room) this.rooms.delete(drawing.id)
      if (!isIn(room, user)) this.tellPeople(room, drawing.id)
      for (const lock of this.locks.get(drawing.id)?.values() ?? [])
        if (lock.sessionId === guest.sessionId) lock.seen = performance.now()
    })
    socket.send(readyText(drawing, room))
  }

  /** Soon and once: after a break of the network everybody comes back at the same time. */
  private tellPeople(room: Set<Guest>, drawingId: string): void {
    if (!room.size || this.changedRooms.has(room)) return
    this.changedRooms.add(room)
    const tell = () => {
      this.changedRooms.delete(room)
      // By now the last one may have left, or the server be closed.
      const drawing = this.rooms.get(drawingId) === room && this.drawings.find(drawingId)
      if (!drawing) return
      // They would ask for what is on its way to them.
      if (this.busyRooms.has(room)) return this.tellPeople(room, drawingId)
      const text = readyText(drawing, room)
      for (const guest of room) guest.socket.send(text)
    }
    setTimeout(() => attempt(tell), GATHERING_TIME).unref()
  }

  /**
   * Tells everybody who has the drawing open, except the page that it comes from. What it tells is stored already, and
   * whoever doesn't hear it asks when he next learns where the drawing stands.
   */
  handOn(message: DrawingBatch | DrawingNotice, sender: User): void {
    const room = this.rooms.get(message.drawingId)
    // Most often the sender is alone.
    if (!room || [...room].every((guest) => isFrom(message, sender, guest))) return
    const before = this.busyRooms.get(room)
    const isLong = message.content.reduce((sum, { payload }) => sum + payload.length, 0) > SMALL
    /** All get the same bytes: of texts each connection would hold a copy of its own until it is read. */
    const telling = (pieces: readonly Buffer[]) => {
      const drawing = this.drawings.find(message.drawingId)
      return (guest: Guest) => {
        if (drawing && !isFrom(message, sender, guest) && this.mayStay(guest, drawing)) send(guest, pieces)
      }
    }
    if (!before && !isLong) {
      attempt(() => room.forEach(telling([Buffer.from(JSON.stringify(message))])))
      return
    }
    const tell = async () => {
      await before
      const pieces: Buffer[] = []
      for await (const piece of inTime(textsOf(message))) pieces.push(Buffer.from(piece))
      if (this.rooms.get(message.drawingId) === room) await inSlices([...room], telling(pieces))
    }
    const told = tell()
      .catch((error) => console.error(error))
      .finally(() => {
        if (this.busyRooms.get(room) === told) this.busyRooms.delete(room)
      })
    this.busyRooms.set(room, told)
  }

  /** Sessions end and rights are taken back while a drawing is open. */
  private mayStay(guest: Guest, drawing: Holder): boolean {
    const at = performance.now()
    const changes = this.accounts.endings + this.drawings.sharings
    if (guest.checked?.changes === changes && at - guest.checked.at < TRUST_TIME) return true
    const user = this.accounts.byToken(guest.token)
    if (!user) guest.socket.close(SOCKET_SESSION_OVER, 'The session is over')
    else {
      const access = this.drawings.access(user, drawing)
      if (access === guest.access) {
        guest.checked = { at, changes }
        return true
      }
      if (access) guest.socket.close(RIGHT_CHANGED, 'What you may do with this drawing has changed')
      else guest.socket.close(NOT_ALLOWED, 'You may not open this drawing')
    }
    return false
  }

  /** Pages that may do more or less than before learn it at once. */
  rightsChanged(drawing: Holder): void {
    for (const guest of [...(this.rooms.get(drawing.id) ?? [])]) this.mayStay(guest, drawing)
  }

  /** Takes a block for one page, so that nobody else edits it in place. False when another page has it. */
  lock(drawingId: string, blockId: string, sessionId: string, user: User): boolean {
    const locks = this.locks.get(drawingId) ?? new Map<string, Lock>()
    const held = locks.get(blockId)
    if (held && !isSame(held, sessionId, user) && this.isHeld(drawingId, held)) return false
    const own = [...locks.values()].filter((lock) => lock.user.key === user.key)
    if (!held && own.length >= MOST_LOCKS) throw new Refusal('TOO_MANY', { most: MOST_LOCKS })
    this.locks.set(drawingId, locks.set(blockId, { sessionId, user, seen: performance.now() }))
    return true
  }

  unlock(drawingId: string, blockId: string, sessionId: string, user: User): void {
    const locks = this.locks.get(drawingId)
    const held = locks?.get(blockId)
    if (!locks || !held) return
    if (!isSame(held, sessionId, user)) throw new Refusal('BLOCK_LOCKED', { name: held.user.displayName })
    locks.delete(blockId)
    if (locks.size === 0) this.locks.delete(drawingId)
  }

  private isHeld(drawingId: string, lock: Lock): boolean {
    const guests = [...(this.rooms.get(drawingId) ?? [])]
    return (
      guests.some((guest) => isSame(lock, guest.sessionId, guest.user)) || performance.now() - lock.seen < LOCK_TIME
    )
  }

  /** Pages can't see a ping, so each is told where its drawing stands: one that slept notices what it missed. */
  private ping(): void {
    for (const [id, room] of this.rooms) attempt(() => this.pingRoom(id, room))
    for (const [drawingId, locks] of this.locks) {
      for (const [blockId, lock] of locks) if (!this.isHeld(drawingId, lock)) locks.delete(blockId)
      if (!locks.size) this.locks.delete(drawingId)
    }
  }

  private pingRoom(id: string, room: ReadonlySet<Guest>): void {
    for (const guest of [...room]) {
      if (!guest.answered) cutOff(guest)
      guest.answered = false
      guest.socket.ping()
    }
    const drawing = this.busyRooms.has(room) ? undefined : this.drawings.find(id)
    for (const guest of drawing ? [...room] : [])
      if (this.mayStay(guest, drawing as Holder)) guest.socket.send(readyText(drawing as Holder, room))
  }

  close(): void {
    clearInterval(this.pings)
    this.rooms.clear()
    for (const socket of this.sockets.clients) socket.terminate()
    this.sockets.close()
  }
}

const isSame = (lock: Lock, sessionId: string, user: Pick<User, 'key'>) =>
  lock.sessionId === sessionId && lock.user.key === user.key

/** Without a reason each of the many things that wait there would get one of its own, and that takes long. */
const cutOff = ({ stream }: Guest) => stream.destroy(new Error('The page hears nothing'))

function send(guest: Guest, pieces: readonly Buffer[]): void {
  if (guest.socket.bufferedAmount > MAX_WAITING_BYTES) cutOff(guest)
  else
    for (const [i, piece] of pieces.entries()) guest.socket.send(piece, { binary: false, fin: i === pieces.length - 1 })
}

const isFrom = ({ sessionId }: DrawingBatch | DrawingNotice, { key }: User, guest: Guest) =>
  guest.user.key === key && guest.sessionId !== '' && guest.sessionId === sessionId

const isIn = (room: ReadonlySet<Guest>, { key }: User) => [...room].some(({ user }) => user.key === key)

function readyText({ id, revision, lastUpdate }: Holder, room: ReadonlySet<Guest>): string {
  const people = new Map([...room].map(({ user: { id, displayName } }) => [id, { id, displayName }]))
  const ready: SocketReady = { ready: true, drawingId: id, revision, lastUpdate, people: [...people.values()] }
  return JSON.stringify(ready)
}

function readHello(data: RawData): SocketHello | undefined {
  try {
    const hello = JSON.parse(data.toString())
    const texts = [hello.token, hello.drawingId, hello.sessionId ?? '']
    if (texts.every((text) => typeof text === 'string')) return { ...hello, sessionId: hello.sessionId ?? '' }
  } catch {}
  return undefined
}
