import { pipeline, Readable } from 'node:stream'
import { constants, createGzip } from 'node:zlib'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'

/** A browser on the server's own machine would wait for the packing and gain nothing. */
export function packOnlyForOthers(app: FastifyInstance): void {
  app.addHook('onRequest', async ({ socket: { remoteAddress = '', localAddress }, raw }) => {
    if (remoteAddress === localAddress || /^(::1$|(::ffff:)?127\.)/.test(remoteAddress))
      delete raw.headers['accept-encoding']
  })
}

const takesGzip = (request: FastifyRequest) =>
  /\bgzip\b(?!\s*;\s*q=0(\.0*)?(,|$))/.test(String(request.headers['accept-encoding']))

/** A page that takes nothing for this long won't come back, and what it reads can't be tidied up before it ends. */
const PATIENCE = 5 * 60_000

/** Records as lines of text, no faster than they are taken. */
export function sendLines(
  lines: AsyncIterable<string>,
  request: FastifyRequest,
  reply: FastifyReply,
  patience = PATIENCE,
): Readable {
  reply.type('application/x-ndjson; charset=utf-8').header('vary', 'accept-encoding')
  reply.raw.setTimeout(patience, () => reply.raw.destroy())
  const stream = Readable.from(lines, { objectMode: false })
  if (!takesGzip(request)) return stream
  reply.header('content-encoding', 'gzip')
  // What is there shall arrive, so that the page can begin.
  return pipeline(stream, createGzip({ level: 1, flush: constants.Z_SYNC_FLUSH }), () => {})
}
