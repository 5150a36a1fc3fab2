import { UserError } from '#common/program/notify.ts'
import { checkEndpoints } from '#common/protocol/checks.ts'
import { ApiService } from '#database/api/apiService.ts'
import { parseApiServiceResponse } from '#database/api/errors.ts'

export interface CheckAnswer {
  isPass: boolean
  /** The provision that is violated. */
  reason: string
  /** The code or standard that it comes from. */
  source: string
}

interface ServerEvent {
  event: string
  data: unknown
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** The complete events in a piece of the stream. What follows the last of them goes before the next piece. */
export function extractJsonFromSSE(piece: string): { results: ServerEvent[]; remainingBuffer: string } {
  const results: ServerEvent[] = []
  const lines = piece.split('\n')
  const unfinished = lines.pop() as string
  let event = ''
  let data = ''
  let read = 0
  let done = 0
  const complete = () => {
    if (event && data) results.push({ event, data: parsed(data) })
    event = ''
    data = ''
    done = read
  }
  for (const line of lines) {
    read += line.length + 1
    const text = line.trim()
    if (!text) complete()
    else if (text.startsWith('event:')) event = text.slice('event:'.length).trim()
    else if (text.startsWith('data:')) data = text.slice('data:'.length).trim()
  }
  if (!unfinished && event && data) complete()
  return { results, remainingBuffer: piece.slice(done) }
}

const failed = () => new UserError('arch.check.noAnswer')

interface Chat {
  conversation_id: string
  chat_id: string
}
const isChat = (data: unknown): data is Chat => {
  const { conversation_id, chat_id } = (data ?? {}) as Partial<Chat>
  return typeof conversation_id === 'string' && typeof chat_id === 'string'
}

/** Completes when the service has said all that it has to say. */
async function startChat(message: string, signal: AbortSignal): Promise<Chat> {
  const { http } = ApiService.instance
  const { method, path } = checkEndpoints.startCheckChat
  const response = await http.open(method, http.url(path), { message }, {}, signal)
  if (!response.ok)
    parseApiServiceResponse({ status: response.status, data: await response.json().catch(() => undefined) })
  let chat: Chat | undefined
  let rest = ''
  const take = (piece: string) => {
    const { results, remainingBuffer } = extractJsonFromSSE(rest + piece)
    rest = remainingBuffer
    for (const { event, data } of results) {
      if (event === 'error') throw failed()
      if (isChat(data)) chat = data
    }
  }
  const reader = response.body?.pipeThrough(new TextDecoderStream()).getReader()
  for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) take(part.value)
  take('\n')
  if (!chat) throw failed()
  return chat
}

/** What the service has answered in a chat: the message after the question. */
export async function getConversationResponse(
  conversation_id: string,
  chat_id: string,
  signal?: AbortSignal,
): Promise<Record<string, unknown>> {
  const query = { conversation_id, chat_id }
  const { http } = ApiService.instance
  const { data } = await http.call(checkEndpoints.checkChatMessages, { query }, { silent: true, signal })
  const content = data?.[1]?.content
  return content ? JSON.parse(content) : {}
}

const asText = (value: unknown): string => (typeof value === 'string' ? value : '')

/** Without a verdict the exchange has failed, and says nothing about the drawing. */
export async function aiCheckRule(message: string, signal: AbortSignal): Promise<CheckAnswer> {
  const { conversation_id, chat_id } = await startChat(message, signal)
  const answer = await getConversationResponse(conversation_id, chat_id, signal)
  if (typeof answer?.isPass !== 'boolean') throw failed()
  return { isPass: answer.isPass, reason: asText(answer.reason), source: asText(answer.source) }
}
