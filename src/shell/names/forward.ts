import * as http from 'node:http'
import type { ClientRequest, IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import * as https from 'node:https'
import type { Socket } from 'node:net'
import type { Duplex } from 'node:stream'
import { APP_ORIGIN } from '../protocol.ts'

/** After this long without a connection the server counts as out of reach. */
const CONNECT_TIME = 10_000

/** Servers close connections that lie idle, some after five seconds, and a request must not meet that. */
const options = { keepAlive: true, timeout: 4000 }
const ways = {
  'http:': { ask: http.request, agent: new http.Agent(options) },
  'https:': { ask: https.request, agent: new https.Agent(options) },
}

const ownOrigin = ({ headers }: IncomingMessage) => `http://${headers.host}`

/** The request as a page of the server itself would send it. What comes from other origins stays marked as that. */
function headersFor(request: IncomingMessage, server: URL): IncomingHttpHeaders {
  const headers = { ...request.headers, host: server.host }
  const own = ownOrigin(request)
  if (headers.origin === own) headers.origin = server.origin
  if (headers.referer?.startsWith(`${own}/`)) headers.referer = server.origin + headers.referer.slice(own.length)
  return headers
}

/** Only the program's own window may show the pages of a server in a frame. */
function framePolicy(policies: string | string[] | undefined): string[] {
  const others = [policies ?? []].flat().flatMap((policy) =>
    policy
      .split(';')
      .filter((rule) => !/^\s*frame-ancestors\b/i.test(rule))
      .join(';')
      .trim(),
  )
  return [...others.filter(Boolean), `frame-ancestors ${APP_ORIGIN}`]
}

/** What the browser is told: the name of the server in this program, and cookies for that name alone. */
function headersBack({ headers }: IncomingMessage, request: IncomingMessage, server: URL): IncomingHttpHeaders {
  const back: IncomingHttpHeaders & Record<string, string | string[] | undefined> = { ...headers }
  delete back['x-frame-options']
  delete back['strict-transport-security']
  back['content-security-policy'] = framePolicy(headers['content-security-policy']) as never
  back['set-cookie'] = headers['set-cookie']?.map((cookie) => cookie.replace(/;\s*domain=[^;]*/i, ''))
  if (!back['set-cookie']) delete back['set-cookie']
  const { location } = headers
  if (location && URL.canParse(location) && new URL(location).origin === server.origin)
    back.location = ownOrigin(request) + location.slice(new URL(location).origin.length)
  return back
}

function ask(request: IncomingMessage, server: URL): ClientRequest {
  const way = ways[server.protocol as keyof typeof ways]
  const asked = way.ask(server, {
    agent: way.agent,
    method: request.method,
    path: request.url,
    headers: headersFor(request, server),
  })
  const timer = setTimeout(() => asked.destroy(new Error('The server does not answer')), CONNECT_TIME)
  const isThere = () => clearTimeout(timer)
  asked.on('socket', (socket: Socket) =>
    socket.connecting ? socket.once(server.protocol === 'https:' ? 'secureConnect' : 'connect', isThere) : isThere(),
  )
  asked.on('close', isThere)
  return asked
}

/** Hands a request on to a drawing server. `onFail` answers when that is out of reach. */
export function forward(request: IncomingMessage, reply: ServerResponse, server: URL, onFail: () => void): void {
  const asked = ask(request, server)
  asked.on('response', (answer) => {
    try {
      // Without the words of its status, which may hold any sign.
      reply.writeHead(answer.statusCode ?? 502, headersBack(answer, request, server))
    } catch {
      // A status or a header that nobody may send on: whatever answers there, it is no drawing server.
      asked.destroy()
      return onFail()
    }
    answer.pipe(reply)
    // Half an answer is none.
    answer.on('error', () => reply.destroy())
  })
  asked.on('error', () => (reply.headersSent ? reply.destroy() : onFail()))
  reply.on('close', () => asked.destroy())
  request.pipe(asked)
}

/** Hands a socket on to a drawing server. */
export function forwardSocket(request: IncomingMessage, stream: Duplex, head: Buffer, server: URL): void {
  const asked = ask(request, server)
  const end = () => {
    stream.destroy()
    asked.destroy()
  }
  const write = ({ statusCode, statusMessage, rawHeaders }: IncomingMessage) => {
    const lines = rawHeaders.flatMap((name, i) => (i % 2 ? [] : [`${name}: ${rawHeaders[i + 1]}`]))
    stream.write([`HTTP/1.1 ${statusCode} ${statusMessage}`, ...lines, '', ''].join('\r\n'))
  }
  asked.on('upgrade', (answer, upstream, first) => {
    write(answer)
    upstream.on('error', end).on('close', end)
    stream.on('close', () => upstream.destroy())
    if (first.length) stream.write(first)
    if (head.length) upstream.write(head)
    upstream.pipe(stream).pipe(upstream)
  })
  // A refusal; the browser only wants to know that there is no socket.
  asked.on('response', (answer) => {
    write(answer)
    stream.end()
    answer.resume()
  })
  asked.on('error', end)
  stream.on('error', end).on('close', end)
  asked.end()
}
