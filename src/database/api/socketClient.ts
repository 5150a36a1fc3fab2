/*
 * Holds WebSocket connections under keys and opens them again after a loss. SocketManager.add
 * builds a SocketClient, wires its listeners and connects; what the client reports then goes to
 * the entry's callbacks first and to the manager's own events after. The open, message and close
 * handlers compare their socket with the client's current one, so a replaced or abandoned
 * connection reports nothing more. Order matters twice: the next attempt is scheduled before a
 * loss is reported, and the attempt count is cleared only after an opening is reported.
 */
import { EventManager } from '#common/events.ts'

const descriptions: Readonly<Record<number, string>> = {
  1000: '正常关闭',
  1001: '端点正在离开',
  1002: '协议错误',
  1003: '接收到不支持的数据类型',
  1005: '未收到状态',
  1006: '异常关闭',
  1007: '无效的帧载荷数据',
  1008: '违反策略',
  1009: '消息过大',
  1010: 'mandatory 扩展失败',
  1011: '服务器内部错误',
  3000: '用户掉线',
}

export interface CloseDetails {
  code: number
  description: string
  wasClean: boolean
}

/**
 * An empty reason falls through to the table, an unlisted code to the last text: 1006 without a
 * reason gives '异常关闭', 4000 without one gives '未知原因'.
 */
export const getCloseReasonDetails = (event: Pick<CloseEvent, 'code' | 'reason' | 'wasClean'>): CloseDetails => ({
  code: event.code,
  description: event.reason || (descriptions[event.code] ?? '未知原因'),
  wasClean: event.wasClean,
})

export interface RetryRule {
  /** Milliseconds between two attempts. */
  interval?: number
  /** -1 means without limit. */
  max?: number
  /** Says nothing of a lost connection while attempts go on. */
  ignoreClosedEvent?: boolean
}

interface RetryState extends Required<RetryRule> {
  /** Attempts since the connection was last open. */
  count: number
  timer: ReturnType<typeof setTimeout> | 0
}

export interface SocketOptions {
  format?(url: string): string
  options?: {
    timeout?: number
    /** Milliseconds without a message after which the connection counts as lost. */
    silence?: number
    [key: string]: unknown
  }
  retry?: RetryRule
  WebSocket?: typeof WebSocket
}

const DEFAULT_INTERVAL = 3 * 60_000
const DEFAULT_MAX = 5
const DEFAULT_TIMEOUT = 10_000

const createEvents = () => ({
  opened: new EventManager<[socket: WebSocket]>(),
  message: new EventManager<[data: string]>(),
  closed: new EventManager<[details: CloseDetails]>(),
})
type SocketEvents = ReturnType<typeof createEvents>
export type SocketListeners = {
  [N in keyof SocketEvents]?: SocketEvents[N] extends EventManager<infer A> ? (...payload: A) => void : never
}

/** One connection that opens itself again after a loss. */
export class SocketClient {
  readonly events = createEvents()
  private funcs?: SocketListeners
  url = ''
  opts: SocketOptions = {}
  retry?: RetryState
  socket?: WebSocket

  init(url: string, opts: SocketOptions = {}): this {
    if (!url) throw new Error('SocketClient init fail, url is empty')
    if (this.url) this.destory()
    this.url = url
    this.opts = { ...opts, options: { timeout: DEFAULT_TIMEOUT, ...opts.options } }
    const { retry } = opts
    // Only -1 survives as a negative limit; -5 becomes 0, which allows no attempt at all. Without
    // a rule this stays undefined and the first loss is final.
    this.retry = retry && {
      interval: retry.interval ?? DEFAULT_INTERVAL,
      max: retry.max === -1 ? -1 : Math.max(0, retry.max ?? DEFAULT_MAX),
      ignoreClosedEvent: retry.ignoreClosedEvent ?? true,
      count: 0,
      timer: 0,
    }
    return this
  }

  initEvents(funcs?: SocketListeners): this {
    const names = Object.keys(this.events) as (keyof SocketEvents)[]
    for (const name of names) {
      const earlier = this.funcs?.[name]
      if (earlier) this.events[name].removeEventListener(earlier as never)
      const next = funcs?.[name]
      if (next) this.events[name].addEventListener(next as never)
    }
    this.funcs = funcs && { ...funcs }
    return this
  }

  connect(): this {
    const { format, options, WebSocket: Socket = WebSocket } = this.opts
    const socket = new Socket(format?.(this.url) ?? this.url)
    this.socket = socket
    // A socket that isn't open in time is closed; its close event then runs through lose and
    // counts as a failed attempt.
    const limit = setTimeout(() => socket.close(), options?.timeout)
    let silence: ReturnType<typeof setTimeout> | undefined
    const listen = () => {
      clearTimeout(silence)
      if (!options?.silence) return
      silence = setTimeout(() => {
        // Nobody at the other end may answer the goodbye either.
        lose({ code: 1006, reason: '', wasClean: false })
        socket.close()
      }, options.silence)
    }
    const lose = (event: Pick<CloseEvent, 'code' | 'reason' | 'wasClean'>) => {
      clearTimeout(limit)
      clearTimeout(silence)
      // Each socket reports its loss once. After the silence timer, destory or a newer connect,
      // its late close event ends here and starts no further attempt.
      if (this.socket !== socket) return
      this.socket = undefined
      this.tryAgain()
      this.events.closed.dispatch(getCloseReasonDetails(event))
    }
    socket.onopen = () => {
      clearTimeout(limit)
      if (this.socket !== socket) return
      listen()
      this.events.opened.dispatch(socket)
      if (this.retry) this.retry.count = 0
    }
    socket.onmessage = ({ data }) => {
      if (this.socket !== socket) return
      listen()
      this.events.message.dispatch(String(data))
    }
    // A close always follows; without a listener some platforms end the program.
    socket.onerror = () => undefined
    socket.onclose = lose
    return this
  }

  /**
   * The count rises when an attempt starts, not when it fails. With max 2, losses at count 0 and 1
   * schedule an attempt, while the loss at count 2 schedules none and leaves isTrying false.
   */
  private tryAgain(): void {
    const { retry } = this
    if (!retry || (retry.max !== -1 && retry.count >= retry.max)) return
    retry.timer = setTimeout(() => {
      retry.timer = 0
      retry.count++
      this.connect()
    }, retry.interval)
  }

  get isTrying(): boolean {
    return Boolean(this.retry?.timer)
  }

  /**
   * Nothing is queued: unless the socket is open (readyState 1) the message is dropped and the
   * caller gets false.
   */
  send(message: unknown): boolean {
    if (this.socket?.readyState !== 1) return false
    this.socket.send(typeof message === 'string' ? message : JSON.stringify(message))
    return true
  }

  /**
   * The socket is let go before it is closed, so its close event reaches no listener. The url and
   * the retry rule go too, so init must run before another connect.
   */
  destory(): void {
    const { socket } = this
    this.socket = undefined
    if (this.retry) clearTimeout(this.retry.timer || undefined)
    this.retry = undefined
    this.url = ''
    socket?.close()
  }
}

export interface SocketEntry extends SocketOptions {
  key: string
  url: string
  callbacks?: {
    opened?(client: SocketClient, socket: WebSocket): void
    message?(data: string, client: SocketClient): void
    /** At every loss, also while attempts go on. */
    closed?(details: CloseDetails): void
  }
}

export interface SocketOpened {
  key: string
  client: SocketClient
  socket: WebSocket
}

/** The connections of a page by key. */
export class SocketManager {
  static readonly instance = new SocketManager()
  private readonly clients = new Map<string, SocketClient>()
  readonly events = {
    opened: new EventManager<[SocketOpened]>(),
    reopend: new EventManager<[SocketOpened & { retry: Readonly<RetryState> }]>(),
    closed: new EventManager<[{ key: string; client: SocketClient; details: CloseDetails }]>(),
  }

  /**
   * An earlier connection under the same key is ended first, without a closed event. A retry rule
   * given here wins over that of the entry.
   */
  add(entry: SocketEntry, { retry = entry.retry }: { retry?: RetryRule } = {}): SocketClient {
    this.remove(entry.key)
    const { key, url, callbacks, ...options } = entry
    const client = new SocketClient().init(url, { ...options, retry })
    client.initEvents({
      opened: (socket) => {
        const opened = { key, client, socket }
        callbacks?.opened?.(client, socket)
        // A first opening that needed a second attempt also has a count above 0 and is told as
        // reopend. The state is copied because the count is reset right after.
        if (client.retry?.count) this.events.reopend.dispatch({ ...opened, retry: { ...client.retry } })
        else this.events.opened.dispatch(opened)
      },
      message: (data) => callbacks?.message?.(data, client),
      closed: (details) => {
        callbacks?.closed?.(details)
        // With ignoreClosedEvent this goes out only when no further attempt is due, such as after
        // the last one that max allows.
        if (!(client.retry?.ignoreClosedEvent && client.isTrying)) this.events.closed.dispatch({ key, client, details })
      },
    })
    this.clients.set(key, client)
    return client.connect()
  }

  get(key: string): SocketClient | undefined {
    return this.clients.get(key)
  }

  remove(key: string): void {
    this.clients.get(key)?.destory()
    this.clients.delete(key)
  }
}
