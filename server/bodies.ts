import type { FastifyInstance, FastifyRequest } from 'fastify'
import { mustBe } from './refusal.ts'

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
    parse(request, text, done)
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
