import type { FastifyInstance, FastifyRequest } from 'fastify'

const texts = new WeakMap<FastifyRequest, string>()

/** The JSON of a request as it came: large batches are stored without being written down anew. */
export const bodyText = (request: FastifyRequest): string | undefined => texts.get(request)

export function readJson(app: FastifyInstance): void {
  const parse = app.getDefaultJsonParser('error', 'error')
  app.addContentTypeParser<string>('application/json', { parseAs: 'string' }, (request, body, done) => {
    texts.set(request, body)
    parse(request, body, done)
  })
}
