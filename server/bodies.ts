import { StringDecoder } from 'node:string_decoder'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { MAX_BATCH_BYTES } from '#common/limits.ts'
import { readLargeJson, TooMuch } from './largeJson.ts'
import { readForm } from './forms.ts'
import { Refusal } from './refusal.ts'
import { askerOf } from './route.ts'
import { pause } from './slices.ts'

const MB = 1024 * 1024
/** Bytes that one account may be sending at the same time, or one address without an account: a few of the largest steps. */
const MOST_OF_ONE = 3 * MAX_BATCH_BYTES
const MOST = 400 * MB
/** Milliseconds for any body, and bytes in one of them that even a poor line carries. */
const PATIENCE = 60_000
const SLOWEST_LINE = 16
/**
 * Lists, records and short numbers take up far more of the memory than their signs. Drawings have a part for twenty signs
 * or more, and a value for six; of a text that holds nothing else a few megabytes would fill it.
 */
const SIGNS_A_PART = 8
const SIGNS_A_VALUE = 2.5
const SURELY_SMALL = 200_000
/** Of one record. With more it takes seconds to write it down. */
const MOST_FIELDS = 50_000
/** Shorter texts can't nest too deep for anybody. */
const SURELY_FLAT = 2000
/** What somebody types into a form of the server's own pages. */
const MOST_SIGNS_OF_PAGE = 64 * 1024
const PIECE = 1024 * 1024

const texts = new WeakMap<FastifyRequest, string>()

/** The JSON of a request as it came: large batches are stored without being written down anew. */
export const bodyText = (request: FastifyRequest): string | undefined => texts.get(request)

/** Bodies lie in the memory until they are answered: there is room for so many, and nobody keeps it for long. */
function limitBodies(app: FastifyInstance): void {
  const held = new Map<string, number>()
  const hold = (who: string, size: number) => {
    const now = (held.get(who) ?? 0) + size
    if (now > 0) held.set(who, now)
    else held.delete(who)
  }
  const everybody = ''
  app.addHook('preParsing', async (request, reply, payload) => {
    const { headers, raw } = request
    const { bodyLimit } = request.routeOptions
    const size = headers['transfer-encoding'] === undefined ? Number(headers['content-length'] ?? 0) : bodyLimit
    if (!size) return payload
    const late = setTimeout(() => raw.destroy(), PATIENCE + size / SLOWEST_LINE)
    // Whoever stops in the midst of it has gone.
    raw.setTimeout(PATIENCE, () => raw.destroy())
    raw.once('end', () => {
      clearTimeout(late)
      raw.socket.setTimeout(app.server.timeout)
    })
    reply.raw.once('close', () => clearTimeout(late))
    // What may be larger than any step goes to the disk as it comes; what is too large is refused without being read.
    if (bodyLimit > MAX_BATCH_BYTES || size > bodyLimit) return payload
    const who = String(askerOf(request)?.key ?? request.ip)
    if ((held.get(who) ?? 0) + size > MOST_OF_ONE || (held.get(everybody) ?? 0) + size > MOST) throw new Refusal('BUSY')
    for (const one of [who, everybody]) hold(one, size)
    reply.raw.once('close', () => {
      for (const one of [who, everybody]) hold(one, -size)
    })
    return payload
  })
}

/** What the server reads: JSON, the forms of its own pages, and files in forms. */
export function readBodies(app: FastifyInstance): void {
  limitBodies(app)
  const parse = app.getDefaultJsonParser('error', 'error')
  app.addContentTypeParser<Buffer>(
    'application/json',
    { parseAs: 'buffer' },
    async (request: FastifyRequest, body: Buffer) => {
      const text = await textIn(body)
      texts.set(request, text)
      const parsePiece = (piece: string): unknown => {
        let found: unknown
        parse(request, piece, (error, value) => {
          if (error) throw error
          found = value
        })
        return found
      }
      if (text.length < SURELY_FLAT) return parsePiece(text)
      const most = {
        parts: Math.max(SURELY_SMALL, text.length / SIGNS_A_PART),
        values: Math.max(SURELY_SMALL, text.length / SIGNS_A_VALUE),
        fields: MOST_FIELDS,
      }
      return readLargeJson(text, parsePiece, undefined, most).catch((error) => {
        throw error instanceof TooMuch ? new Refusal('TOO_LARGE') : new Refusal('REQUEST_FAIL', { field: 'body' })
      })
    },
  )
  app.addContentTypeParser<string>(
    'application/x-www-form-urlencoded',
    { parseAs: 'string', bodyLimit: MOST_SIGNS_OF_PAGE },
    async (_request: FastifyRequest, body: string) => new URLSearchParams(body),
  )
  app.addContentTypeParser<Buffer>(
    'multipart/form-data',
    { parseAs: 'buffer' },
    async (request: FastifyRequest, body: Buffer) => readForm(body, request.headers['content-type']),
  )
}

/** Letters beyond the Latin ones take long to read. */
async function textIn(body: Buffer): Promise<string> {
  const decoder = new StringDecoder()
  let text = decoder.write(body.subarray(0, PIECE))
  for (let at = PIECE; at < body.length; at += PIECE) {
    await pause()
    text += decoder.write(body.subarray(at, at + PIECE))
  }
  text += decoder.end()
  // The parser would skip this sign, and whoever reads the text later would stumble over it.
  return text.startsWith('\uFEFF') ? text.slice(1) : text
}
