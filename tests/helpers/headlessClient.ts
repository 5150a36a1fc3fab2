import WebSocket from 'ws'
import { createObjectClassManager } from '#common/program/classManager.ts'
import type { Feature } from '#common/feature.ts'
import { isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { type KeyValueStore, memoryStore } from '#common/page/storage.ts'
import { RestfulApiService } from '#database/api/apiService.ts'
import { SocketManager } from '#database/api/socketClient.ts'
import { coeditEntry } from '#database/commit/coedit.ts'
import type { TransactionQueue } from '#database/commit/sending/queue.ts'
import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import { restServer } from '#database/commit/sending/restServer.ts'
import type { CommitServer } from '#database/commit/sending/server.ts'
import { type ClassRegistry, DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity, type EntityAttrs } from '#database/core/objects/entity.ts'
import { DbLayer } from '#database/core/tables/layer.ts'
import { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { toWire } from '#database/wire/records.ts'
import type { Point } from '#geometry/base/types.ts'

export interface LineAttrs extends EntityAttrs {
  x1: number
  y1: number
  x2: number
  y2: number
}

/** As much of a line as storing, finding and moving one takes. */
export class PlainLine extends DbEntity<LineAttrs> {
  static override readonly typeName: string = ObjectNameEnum.Line
  static override readonly drawingAttributeName = 'lines'

  override get standsByRecord(): boolean {
    return true
  }
  override calculateBbox() {
    const { x1, y1, x2, y2 } = this.attrs
    return { minX: Math.min(x1, x2), minY: Math.min(y1, y2), maxX: Math.max(x1, x2), maxY: Math.max(y1, y2) }
  }
  override translate({ x, y }: Point): void {
    const { x1, y1, x2, y2 } = this.attrs
    this.replaceAttrs({ ...this.attrs, x1: x1 + x, y1: y1 + y, x2: x2 + x, y2: y2 + y })
  }
}

export class PlainArc extends DbEntity {
  static override readonly typeName = ObjectNameEnum.Arc
  static override readonly drawingAttributeName = 'arcs'
}

export class PlainGroup extends DbObject {
  static override readonly typeName = ObjectNameEnum.Group
  static override readonly drawingAttributeName = 'groups'
  static override readonly refs = [{ path: 'ids[]' }]
}

export interface HeadlessOptions {
  url: string
  token: string
  drawingId: string
  /** Unsent batches of this browser; a second client with the same store is the page opened again. */
  store?: KeyValueStore
  fetch?: typeof fetch
  /** Whose classes the client knows, in place of the plain ones here. */
  features?: readonly Feature[]
  socket?: boolean
  /** Of the library; the server has none. */
  symbols?: readonly (ObjectAttrs & { id: string })[]
  /** Stands between the client and its server. */
  wrap?(server: CommitServer): CommitServer
}

/** A page without a screen: the real database and the real connection, in plain Node. */
export interface HeadlessClient {
  drawing: DbDrawing
  queue: TransactionQueue
  api: RestfulApiService
  sockets: SocketManager
  transaction(): BatchRequestTransaction
  line(x1: number, y1: number, x2: number, y2: number): Promise<PlainLine>
  undo(): Promise<boolean>
  redo(): Promise<boolean>
  /** Without a connection: what he does waits, and he hears of nobody. */
  readonly isAway: boolean
  /** Whether the page has noticed it, or waits for an answer still. */
  leave(isNoticed?: boolean): void
  /** What he did meanwhile is sent, and he hears of the others. */
  comeBack(): Promise<void>
  /** Hears of others from now on, when it was opened without a socket. */
  listen(): void
  /** Whether others have done anything. Only for clients without a socket. */
  hear(): Promise<boolean>
  close(): void
}

/** Between a client and its server. */
class Connection {
  private gate?: { open(): void; opened: Promise<void> }

  get isCut(): boolean {
    return this.gate !== undefined
  }
  cut(): void {
    if (this.gate) return
    let open = () => {}
    const opened = new Promise<void>((resolve) => {
      open = resolve
    })
    this.gate = { open, opened }
  }
  mend(): void {
    this.gate?.open()
    this.gate = undefined
  }
  readonly through =
    <A extends unknown[], R>(ask: (...about: A) => Promise<R>) =>
    async (...about: A): Promise<R> => {
      await this.gate?.opened
      return ask(...about)
    }
}

export async function openHeadless(options: HeadlessOptions): Promise<HeadlessClient> {
  const classes = createObjectClassManager()
  for (const cls of options.features?.flatMap((f) => f.classes ?? []) ?? [PlainLine, PlainArc, PlainGroup, DbLayer])
    classes.registerModel(cls)
  for (const cls of options.features?.flatMap((f) => f.customClasses ?? []) ?? []) classes.registerModel(cls, false)
  const token = () => options.token
  const api = new RestfulApiService({ gateway: options.url, token, fetch: options.fetch })
  const connection = new Connection()
  const { through } = connection
  const { commit, batchesAfter, nextIds, projectNextIds } = restServer(api)
  const server = {
    ...{ commit: through(commit), batchesAfter: through(batchesAfter) },
    ...{ nextIds: through(nextIds), projectNextIds: through(projectNextIds) },
  }
  const info = await api.files.getDrawingFromPartial({ drawingId: options.drawingId })
  const drawing = await DbDrawing.openDrawing(info.drawing, info.project ?? null, false, [...(options.symbols ?? [])], {
    classes: classes as unknown as ClassRegistry,
    commitServer: options.wrap?.(server) ?? server,
    getDrawingDataById: (drawingId) => api.files.getDrawingFromPartial({ drawingId }),
    unsentStore: options.store ?? memoryStore(),
  })
  const queue = queueOf(drawing)
  queue.receive = through(queue.receive.bind(queue))
  const sockets = new SocketManager()
  const listen = () =>
    sockets.add(
      coeditEntry(drawing, {
        gateway: options.url,
        token,
        WebSocket: WebSocket as unknown as typeof globalThis.WebSocket,
      }),
      { retry: { interval: 200, max: -1 } },
    )
  if (options.socket !== false) listen()
  const transaction = () => new BatchRequestTransaction(drawing)
  const hear = async () => {
    const batches = await queue.server.batchesAfter(drawing.id as string, drawing.revision)
    // A step may have left since that was asked; its answer tells of it.
    for (const batch of batches) if (batch.sessionId !== queue.sessionId) await queue.receive(batch)
    await queue.whenEmpty()
    return batches.length > 0
  }
  let isNoticed = false
  return {
    drawing,
    queue,
    api,
    sockets,
    transaction,
    listen,
    async line(x1, y1, x2, y2) {
      const t = transaction()
      const line = t.newEntity<PlainLine>(ObjectNameEnum.Line, { x1, y1, x2, y2 })
      await t.commit('line', undefined, undefined, true)
      return line
    },
    undo: () => drawing.operationHistory.undo((p, name) => transaction().commitPatches(p, `undo-${name}`)),
    redo: () => drawing.operationHistory.redo((p, name) => transaction().commitPatches(p, `redo-${name}`)),
    get isAway() {
      return connection.isCut
    },
    leave(notices = false) {
      connection.cut()
      isNoticed = notices
      if (notices) queue.connectionLost()
    },
    async comeBack() {
      connection.mend()
      if (isNoticed) queue.connectionBack()
      isNoticed = false
      await queue.whenEmpty()
      await hear()
    },
    hear,
    close() {
      sockets.remove('coedit')
      queue.dispose()
    },
  }
}

/** Everybody is connected, and has heard everything. Only now do new objects have their names. */
export async function meet(clients: readonly HeadlessClient[]): Promise<void> {
  for (const client of clients) await client.comeBack()
  for (let behind = clients; behind.length; ) {
    const latest = Math.max(...clients.map(({ drawing }) => drawing.revision))
    behind = clients.filter(({ drawing }) => drawing.revision < latest)
    // Who hears of something may have to write what follows from it.
    for (const client of behind) await client.hear()
  }
}

/** Who has added the same moves in another order has other last digits. */
const toMillionth = (_key: string, value: unknown) =>
  typeof value === 'number' ? Math.round(value * 1e6) / 1e6 : value

/**
 * All objects as a client holds them, also those in blocks and on sheets, by identifier, in the form in which two
 * clients can be compared.
 */
export function contentOf(drawing: DbDrawing): Map<string, ObjectAttrs> {
  const objects = [...drawing.dataStore.objects()].filter((object) => isId(object.id) && !object.isDestroyed())
  return new Map(
    objects.map((object) => {
      const {
        cid: _cid,
        isCurrentLayer: _current,
        ...attrs
      } = JSON.parse(JSON.stringify(toWire(object.attrs), toMillionth))
      return [object.selId, attrs]
    }),
  )
}
