import { TypeEnum } from '#common/objectTypes.ts'
import { SOCKET_PATH } from '#common/protocol/endpoints.ts'
import {
  type ChangeItem,
  type DrawingNotice,
  SOCKET_PING_TIME,
  SOCKET_SESSION_OVER,
  type SocketHello,
  type SocketMessage,
  type SocketReady,
} from '#common/protocol/records.ts'
import { getToken } from '#common/user.ts'
import type { SocketEntry } from '#database/api/socketClient.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { missingSymbols } from './records/batchItems.ts'
import { queueOf } from './requestTransaction.ts'

/** The connection over which a drawing hears of what others do in it. */

export const COEDIT_CONNECTION_SOCKET_KEY = 'coedit'

/** The name of this window among those that have the drawing open; the server sends its own batches to all others. */
export const getCoeditSessionId = (drawing: DbDrawing): string => queueOf(drawing).sessionId

/** Who asks for which drawing stands in the first message: addresses are logged. */
export const formatCoeditAddress = (url: string): string => url.replace(/^http/, 'ws')

export interface CoeditOptions {
  gateway: string
  token?(): string | undefined
  /** Notices that this layer knows nothing to do with. */
  onNotice?(notice: DrawingNotice): void
  /** Who has the drawing open, each once. */
  onPeople?(people: NonNullable<SocketReady['people']>): void
  WebSocket?: typeof WebSocket
}

/** What the socket registry needs for the drawing; it retries every 3 seconds without end. */
export function coeditEntry(drawing: DbDrawing, options: CoeditOptions): SocketEntry {
  const queue = queueOf(drawing)
  return {
    key: COEDIT_CONNECTION_SOCKET_KEY,
    url: `${options.gateway}/${SOCKET_PATH}`,
    format: formatCoeditAddress,
    retry: { interval: 3000, max: -1 },
    options: { silence: 2.5 * SOCKET_PING_TIME },
    WebSocket: options.WebSocket,
    callbacks: {
      opened: (client) => {
        const hello: SocketHello = {
          token: (options.token ?? getToken)() ?? '',
          drawingId: drawing.id as string,
          sessionId: queue.sessionId,
        }
        client.send(hello)
      },
      message: (data) => void handleCoeditMessage(drawing, data, options),
      closed: ({ code }) => {
        queue.connectionLost()
        // Whoever only looks would never hear that he was signed out; a request in vain tells the page.
        if (code === SOCKET_SESSION_OVER) queue.catchUpSoon()
      },
    },
  }
}

export async function handleCoeditMessage(
  drawing: DbDrawing,
  data: string,
  { onNotice, onPeople }: Pick<CoeditOptions, 'onNotice' | 'onPeople'> = {},
): Promise<void> {
  const message: SocketMessage = JSON.parse(data)
  const queue = queueOf(drawing)
  if ('ready' in message) {
    if (message.people) onPeople?.(message.people)
    return queue.connectionBack(message.revision, message.lastUpdate)
  }
  if (!('notice' in message)) return queue.receive(message)
  for (const { action, type, payload } of message.content) {
    const value = JSON.parse(payload)
    if (type === TypeEnum.blockReference) drawing.setEntityLock(value, action === 'lock')
    if (action === 'sync:drawing')
      drawing.externalReferenceManager?.drawingUpdateEvent?.dispatch(value?.sourceDrawingId ?? '')
  }
  onNotice?.(message)
}

// ----- what the application's handlers ask -----

export const findNewSymbolIds = (entities: Iterable<DbObject>, drawing: DbDrawing): string[] =>
  missingSymbols(
    drawing,
    [...entities].map((entity) => entity.attrs),
  )

/** Whether a batch only says how others look at the model. */
export function checkViewPortBatch(data: { content?: unknown }): boolean {
  const [first] = Array.isArray(data.content) ? (data.content as ChangeItem[]) : []
  if (first?.type !== TypeEnum.viewport) return false
  try {
    return String(JSON.parse(first.payload)?.parent_id).startsWith('3')
  } catch {
    return false
  }
}

const REVISION_STEP = 100
const REVISION_TIME = 10_000

export function waitForRevision(revision: number, drawing: Pick<DbDrawing, 'revision'>): Promise<boolean> {
  return new Promise((resolve) => {
    const end = (reached: boolean) => {
      clearInterval(step)
      clearTimeout(limit)
      resolve(reached)
    }
    const step = setInterval(() => drawing.revision === revision && end(true), REVISION_STEP)
    const limit = setTimeout(() => end(false), REVISION_TIME)
  })
}
