import { EventManager } from '#common/events.ts'
import type { DrawingNotice } from '#common/protocol/records.ts'
import type { SocketManager } from '#database/api/socketClient.ts'
import { COEDIT_CONNECTION_SOCKET_KEY, coeditEntry } from '#database/commit/coedit.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'

export interface CoeditingHost {
  readonly coeditEnabled: boolean
  readonly appSetting: { readonly isUseWebSocket: boolean }
  /** The address of the server. */
  readonly gateway: string
  readonly events: { readonly notice: EventManager<[DrawingNotice]> }
}

/** The connection over which the open drawing hears of what others do. There is one for the page. */
export class Coediting {
  /** When the connection went away; nothing while it is there, or none is wanted. */
  lostSince?: number
  readonly connectionChanged = new EventManager<[isLost: boolean]>()
  /** Who has the drawing open, oneself among them. */
  people: readonly { id: string; displayName: string }[] = []
  readonly peopleChanged = new EventManager()
  private drawing?: DbDrawing

  constructor(
    private readonly host: CoeditingHost,
    private readonly sockets: SocketManager,
  ) {}

  start(drawing?: DbDrawing): void {
    if (!this.host.coeditEnabled) return
    this.stop()
    // Until it is loaded, a drawing can't take what others change.
    if (!drawing?.id || !drawing.finished || !this.host.appSetting.isUseWebSocket) return
    this.drawing = drawing
    const entry = coeditEntry(drawing, {
      gateway: this.host.gateway,
      onNotice: (notice) => this.host.events.notice.dispatch(notice),
      onPeople: (people) => {
        this.people = people
        this.peopleChanged.dispatch()
      },
    })
    const { opened, closed, ...callbacks } = entry.callbacks ?? {}
    const isCurrent = () => this.drawing === drawing
    this.sockets.add({
      ...entry,
      callbacks: {
        ...callbacks,
        opened: (client, socket) => {
          opened?.(client, socket)
          if (isCurrent()) this.setLost(false)
        },
        closed: (details) => {
          closed?.(details)
          if (isCurrent()) this.setLost(true)
        },
      },
    })
  }

  stop(): void {
    this.drawing = undefined
    this.sockets.remove(COEDIT_CONNECTION_SOCKET_KEY)
    this.setLost(false)
  }

  private setLost(isLost: boolean): void {
    if (isLost === (this.lostSince !== undefined)) return
    this.lostSince = isLost ? Date.now() : undefined
    this.connectionChanged.dispatch(isLost)
  }
}
