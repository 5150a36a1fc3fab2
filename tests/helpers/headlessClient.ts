import WebSocket from 'ws'
import { createObjectClassManager } from '#common/program/classManager.ts'
import type { Feature } from '#common/feature.ts'
import { isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { type KeyValueStore, memoryStore } from '#common/page/storage.ts'
import { RestfulApiService } from '#database/api/apiService.ts'
import { SocketManager } from '#database/api/socketClient.ts'
import { coeditEntry } from '#database/commit/coedit.ts'
import type { TransactionQueue } from '#database/commit/queue.ts'
import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import { restServer } from '#database/commit/restServer.ts'
import type { CommitServer } from '#database/commit/server.ts'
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
  close(): void
}

export async function openHeadless(options: HeadlessOptions): Promise<HeadlessClient> {
  const classes = createObjectClassManager()
  for (const cls of options.features?.flatMap((f) => f.classes ?? []) ?? [PlainLine, PlainArc, PlainGroup, DbLayer])
    classes.registerModel(cls)
  for (const cls of options.features?.flatMap((f) => f.customClasses ?? []) ?? []) classes.registerModel(cls, false)
  const token = () => options.token
  const api = new RestfulApiService({ gateway: options.url, token, fetch: options.fetch })
  const server = restServer(api)
  const info = await api.files.getDrawingFromPartial({ drawingId: options.drawingId })
  const drawing = await DbDrawing.openDrawing(info.drawing, info.project ?? null, false, [], {
    classes: classes as unknown as ClassRegistry,
    commitServer: options.wrap?.(server) ?? server,
    getDrawingDataById: (drawingId) => api.files.getDrawingFromPartial({ drawingId }),
    unsentStore: options.store ?? memoryStore(),
  })
  const queue = queueOf(drawing)
  const sockets = new SocketManager()
  if (options.socket !== false)
    sockets.add(
      coeditEntry(drawing, {
        gateway: options.url,
        token,
        WebSocket: WebSocket as unknown as typeof globalThis.WebSocket,
      }),
      { retry: { interval: 200, max: -1 } },
    )
  const transaction = () => new BatchRequestTransaction(drawing)
  return {
    drawing,
    queue,
    api,
    sockets,
    transaction,
    async line(x1, y1, x2, y2) {
      const t = transaction()
      const line = t.newEntity<PlainLine>(ObjectNameEnum.Line, { x1, y1, x2, y2 })
      await t.commit('line', undefined, undefined, true)
      return line
    },
    undo: () => drawing.operationHistory.undo((p, name) => transaction().commitPatches(p, `undo-${name}`)),
    redo: () => drawing.operationHistory.redo((p, name) => transaction().commitPatches(p, `redo-${name}`)),
    close() {
      sockets.remove('coedit')
      queue.dispose()
    },
  }
}

/**
 * All objects as a client holds them, also those in blocks and on sheets, by identifier, in the form in which two
 * clients can be compared.
 */
export function contentOf(drawing: DbDrawing): Map<string, ObjectAttrs> {
  const objects = [...drawing.dataStore.objects()].filter((object) => isId(object.id) && !object.isDestroyed())
  return new Map(
    objects.map((object) => {
      const { cid: _cid, isCurrentLayer: _current, ...attrs } = JSON.parse(JSON.stringify(toWire(object.attrs)))
      return [object.selId, attrs]
    }),
  )
}
