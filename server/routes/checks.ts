/*
 * Forwards two requests to an outside HTTP service and relays what comes back: starting a chat,
 * answered as an event stream piped on unparsed, and listing the messages of a chat, answered as
 * JSON. Both handlers check their input first and then go through `askService`, which adds the
 * credentials and turns a failed call into a Refusal.
 */
import { Readable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { checkEndpoints } from '#common/protocol/checks.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { type Call, routes } from '../route.ts'
import type { CheckService } from '../services.ts'

const MAX_MESSAGE = 10_000
/** For a whole answer, in milliseconds. */
const PATIENCE = 5 * 60_000

type Asking = Pick<Call, 'reply'> & { path: string; body?: object }

/** Its authorization leaves this function in a header alone, and no error names it. */
async function askService(service: CheckService | undefined, { reply, path, body }: Asking): Promise<Response> {
  if (!service?.address || !service.authorization) throw new Refusal('NO_CHECK_SERVICE')
  // Whoever has closed the page needs no answer.
  const left = new AbortController()
  reply.raw.once('close', () => left.abort())
  // The signal governs the body as well as the headers, so a closed page or the end of PATIENCE
  // also stops a stream that is still being piped.
  const answer = await fetch(service.address.replace(/\/+$/, '') + path, {
    method: body ? 'POST' : 'GET',
    headers: { authorization: service.authorization, 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
    redirect: 'error',
    signal: AbortSignal.any([left.signal, AbortSignal.timeout(PATIENCE)]),
  }).catch(() => undefined)
  // A network error, an abort or a redirect arrives here as undefined, an HTTP error as an answer
  // whose `ok` is false. The unread body of the latter is cancelled to release its connection.
  if (answer?.ok) return answer
  await answer?.body?.cancel()
  throw new Refusal('CHECK_SERVICE_FAILED')
}

export default routes({
  endpoints: checkEndpoints,
  handlers: ({ checkService }) => ({
    startCheckChat: async ({ body, reply }) => {
      mustBe(typeof body?.message === 'string' && body.message.length <= MAX_MESSAGE, 'message')
      const { message } = body
      const answer = await askService(checkService, { reply, path: '/v3/chat', body: { message, stream: true } })
      reply.type('text/event-stream; charset=utf-8').header('x-content-type-options', 'nosniff')
      return answer.body ? Readable.fromWeb(answer.body as ReadableStream) : Readable.from([])
    },

    checkChatMessages: async ({ query, reply }) => {
      mustBe(query.conversation_id && query.chat_id, 'chat_id')
      const { conversation_id, chat_id } = query
      const path = `/v3/chat/message/list?${new URLSearchParams({ conversation_id, chat_id })}`
      const answer = await askService(checkService, { reply, path })
      try {
        // An answer with a good status may still fail to be JSON, or break off while it is read.
        return await answer.json()
      } catch {
        throw new Refusal('CHECK_SERVICE_FAILED')
      }
    },
  }),
})
