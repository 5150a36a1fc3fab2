import type { FastifyInstance, FastifyRequest } from 'fastify'
import { readLargeJson } from './largeJson.ts'
import { mustBe, Refusal } from './refusal.ts'

/** Longer texts are read in pieces. */
const LARGE = 512 * 1024

const texts = new WeakMap<FastifyRequest, string>()

/** The JSON of a request as it came: large batches are stored without being written down anew. */
export const bodyText = (request: FastifyRequest): string | undefined => texts.get(request)

/** What the server reads: JSON, the forms of its own pages, and files in forms. */
export function readBodies(app: FastifyInstance): void {
  const parse = app.getDefaultJsonParser('error', 'error')
  app.addContentTypeParser<string>('application/json', { parseAs: 'string' }, (request, body, done) => {
    // The parser skips this sign, and whoever reads the text later would stumble over it.
    const text = body.replace(/^\uFEFF/, '')
    texts.set(request, text)
    if (text.length < LARGE) return void parse(request, text, done)
    const parsePiece = (piece: string): unknown => {
      let found: unknown
      parse(request, piece, (error, value) => {
        if (error) throw error
        found = value
      })
      return found
    }
    readLargeJson(text, parsePiece).then(
      (value) => done(null, value),
      () => done(new Refusal('REQUEST_FAIL', { field: 'body' })),
    )
  })
  app.addContentTypeParser<string>(
    'application/x-www-form-urlencoded',
    { parseAs: 'string' },
    async (_request: FastifyRequest, body: string) => new URLSearchParams(body),
  )
  app.addContentTypeParser<Buffer>(
    'multipart/form-data',
    { parseAs: 'buffer' },
    async (request: FastifyRequest, body: Buffer) => {
      const headers = { 'content-type': String(request.headers['content-type']) }
      const form = await new Response(body as Buffer<ArrayBuffer>, { headers }).formData().catch(() => undefined)
      mustBe(form, 'body')
      return form
    },
  )
}
