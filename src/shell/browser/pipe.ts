/*
 * Sends requests to the browser as JSON and matches its answers to them by number. A request's
 * promise waits in a map until an answer with its id settles it, or until the input closes and all
 * that still wait are rejected. Messages without an id are events and go to the listeners.
 */
import type { Readable, Writable } from 'node:stream'
import { EventManager } from '#common/events.ts'

export type Params = Record<string, any>

export interface BrowserEvent {
  method: string
  params: Params
  /** Which page or frame it is about; none for the browser itself. */
  sessionId?: string
}

interface Waiting {
  resolve(result: Params): void
  reject(error: Error): void
}

/** Speaks to the browser over the two streams that it opens for whoever starts it. */
export class BrowserPipe {
  readonly event = new EventManager<[BrowserEvent]>()
  private readonly waiting = new Map<number, Waiting>()
  private count = 0
  private rest: Buffer[] = []

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    input.on('data', (bytes: Buffer) => this.take(bytes))
    // A stream error without a listener would be thrown; the close handler fails the requests.
    input.on('error', () => undefined)
    output.on('error', () => undefined)
    input.on('close', () => {
      for (const { reject } of this.waiting.values()) reject(new Error('The browser has ended'))
      this.waiting.clear()
    })
  }

  send(method: string, params: Params = {}, sessionId?: string): Promise<Params> {
    const id = ++this.count
    return new Promise((resolve, reject) => {
      this.waiting.set(id, { resolve, reject })
      // JSON escapes control characters, so a zero byte can only be the end of a message.
      this.output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })
  }

  /** Messages end with a zero, and come in pieces. */
  private take(bytes: Buffer): void {
    let from = 0
    for (let end = bytes.indexOf(0); end >= 0; end = bytes.indexOf(0, from)) {
      // Decoded only when whole, so a character split between two pieces survives.
      this.read(Buffer.concat([...this.rest, bytes.subarray(from, end)]).toString())
      this.rest = []
      from = end + 1
    }
    if (from < bytes.length) this.rest.push(bytes.subarray(from))
  }

  private read(text: string): void {
    const { id, error, result, ...event } = JSON.parse(text)
    if (id === undefined) {
      this.event.dispatch(event)
      return
    }
    // An answer whose id nobody waits for is dropped.
    const waiting = this.waiting.get(id)
    this.waiting.delete(id)
    if (error) waiting?.reject(new Error(error.message))
    else waiting?.resolve(result)
  }
}
