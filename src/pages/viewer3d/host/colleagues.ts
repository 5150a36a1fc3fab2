import { SOCKET_PATH } from '#common/protocol/endpoints.ts'
import { REFERENCES_CHANGED } from '#common/protocol/models.ts'
import {
  SOCKET_PING_TIME,
  type SocketHello,
  type SocketMessage,
  SOCKET_SESSION_OVER,
} from '#common/protocol/records.ts'
import { SocketClient } from '#database/api/socketClient.ts'

/** Whoever may no longer open the model. */
const NOT_ALLOWED = 1008

/**
 * Calls back when somebody else has changed reference objects of a model, and after a break, when somebody may have.
 * Returns the function that ends it.
 */
export function hearColleagues(gateway: string, hello: () => SocketHello, changed: () => void): () => void {
  let wasLost = false
  const client = new SocketClient().init(`${gateway}/${SOCKET_PATH}`, {
    format: (url) => url.replace(/^http/, 'ws'),
    retry: { interval: 3000, max: -1 },
    options: { silence: 2.5 * SOCKET_PING_TIME },
  })
  client.initEvents({
    opened: () => {
      client.send(hello())
      if (wasLost) changed()
    },
    message: (data) => {
      const message: SocketMessage = JSON.parse(data)
      if ('notice' in message && message.commandName === REFERENCES_CHANGED) changed()
    },
    closed: ({ code }) => {
      wasLost = true
      if (code === SOCKET_SESSION_OVER || code === NOT_ALLOWED) client.destory()
    },
  })
  client.connect()
  return () => client.destory()
}
