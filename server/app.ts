import { existsSync, mkdirSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import fastifyStatic from '@fastify/static'
import fastify, { type FastifyInstance, type FastifyRequest } from 'fastify'
import { MAX_BATCH_BYTES } from '#common/limits.ts'
import { SOCKET_PATH } from '#common/protocol/endpoints.ts'
import type { ErrorBody } from '#common/protocol/records.ts'
import type { Coedit } from './coedit.ts'
import { lockFolder } from './db.ts'
import { addPages } from './pages.ts'
import { Refusal } from './refusal.ts'
import { batchRoutes } from './routes/batches.ts'
import { readJson } from './routes/bodyText.ts'
import { drawingRoutes } from './routes/drawings.ts'
import { fileRoutes } from './routes/files.ts'
import { fontRoutes } from './routes/fonts.ts'
import { addRoutes } from './routes/route.ts'
import { sessionRoutes } from './routes/sessions.ts'
import { symbolRoutes } from './routes/symbols.ts'
import { openServices } from './services.ts'
import { isCrossSite } from './sessions.ts'

export interface ServerOptions {
  /** Everything that the server keeps. */
  dataDir: string
  /** 0 takes any free port. */
  port: number
  /** Only this machine unless told otherwise. */
  host?: string
  /** The built pages of the editor. */
  pagesDir?: string
  /** Account name of the owner, given at the first start. */
  owner?: string
  /** Ticket for `/enter?ticket=`, which signs the owner in once. */
  ownerToken?: string
}

export interface Server {
  url: string
  port: number
  /** An address that signs the owner in, once, and goes on to the given path or to the last drawing. */
  ownerSignInUrl(target?: string): string
  close(): Promise<void>
}

const MAX_FILE_BYTES = 256 * 1024 * 1024

/** The disk takes nothing just now. The client keeps its batch and sends it again. */
const noRoom = /^(ENOSPC|EDQUOT|SQLITE_(FULL|BUSY|IOERR|READONLY|CANTOPEN|NOMEM))/

const codes: Record<number, string> = {
  400: 'REQUEST_FAIL',
  401: 'UNAUTHORIZE',
  403: 'FORBIDDEN',
  404: 'NOT_FOUND',
  410: 'NOT_FOUND',
}

const errorBody = (status: number, message: string, fieldErrors: unknown[] = []): ErrorBody => ({
  error: { code: codes[status] ?? String(status), message },
  fieldErrors,
})

export async function createServer(options: ServerOptions): Promise<Server> {
  mkdirSync(options.dataDir, { recursive: true })
  const unlock = lockFolder(join(options.dataDir, 'server.lock'))
  const app = fastify({
    routerOptions: { maxParamLength: 500 },
    // Whoever only asks for headers must not use up a ticket.
    exposeHeadRoutes: false,
    forceCloseConnections: true,
  })
  app.addHook('onClose', async () => unlock())
  try {
    const services = openServices(options.dataDir, options.owner)
    // Open sockets would keep the server from closing.
    app.addHook('preClose', async () => services.coedit.close())
    app.addHook('onClose', async () => services.close())
    const { sessions } = services
    if (options.ownerToken) sessions.issueTicket(options.ownerToken)

    refuseCrossSite(app)
    answerErrors(app)
    readJson(app)
    readForms(app)
    addRoutes(
      app,
      services,
      {
        ...sessionRoutes(services),
        ...drawingRoutes(services),
        ...batchRoutes(services),
        ...fileRoutes(services),
        ...fontRoutes(services),
        ...symbolRoutes(services),
      },
      {
        bodyLimits: {
          commitBatch: MAX_BATCH_BYTES,
          commitBatch3: MAX_BATCH_BYTES,
          saveSymbols: MAX_FILE_BYTES,
          uploadFile: MAX_FILE_BYTES,
        },
        tokenInQuery: new Set(['fileByPath', 'fileById']),
      },
    )
    refuseForeignFormats(app)
    addPages(app, services)
    if (options.pagesDir) serveFiles(app, options.pagesDir)
    connectSockets(app, services.coedit)

    const host = options.host ?? '127.0.0.1'
    await app.listen({ port: options.port, host })
    const { port } = app.server.address() as AddressInfo
    sessions.cookieName = `velmora-${port}`
    const everywhere = host === '0.0.0.0' || host === '::'
    const url = `http://${everywhere ? 'localhost' : host.includes(':') ? `[${host}]` : host}:${port}`
    return {
      url,
      port,
      ownerSignInUrl: (target) =>
        `${url}/enter?ticket=${sessions.issueTicket()}${target ? `&RedirectUrl=${encodeURIComponent(target)}` : ''}`,
      close: () => app.close(),
    }
  } catch (error) {
    await app.close()
    throw error
  }
}

function refuseCrossSite(app: FastifyInstance): void {
  app.addHook('onRequest', async (request) => {
    if (request.method !== 'GET' && request.method !== 'HEAD' && isCrossSite(request.headers))
      throw new Refusal(403, 'Another site may not change anything here')
  })
}

function answerErrors(app: FastifyInstance): void {
  app.setErrorHandler((error: Error & { statusCode?: number; code?: string }, _request, reply) => {
    if (error instanceof Refusal)
      return reply.code(error.status).send(errorBody(error.status, error.message, error.details))
    const status = noRoom.test(error.code ?? '') ? 507 : (error.statusCode ?? 500)
    if (status >= 500) console.error(error)
    return reply.code(status).send(errorBody(status, status === 500 ? 'The server failed' : error.message))
  })
  app.setNotFoundHandler((request, reply) =>
    reply.code(404).send(errorBody(404, `There is nothing at ${request.url.split('?', 1)[0]}`)),
  )
}

function readForms(app: FastifyInstance): void {
  app.addContentTypeParser<string>(
    'application/x-www-form-urlencoded',
    { parseAs: 'string' },
    async (_request: FastifyRequest, body: string) => new URLSearchParams(body),
  )
  app.addContentTypeParser<Buffer>(
    'multipart/form-data',
    { parseAs: 'buffer' },
    async (request: FastifyRequest, body: Buffer) => {
      const form = new Response(body as Buffer<ArrayBuffer>, {
        headers: { 'content-type': String(request.headers['content-type']) },
      })
      return form.formData().catch(() => {
        throw new Refusal(400, 'This is no form')
      })
    },
  )
}

async function notAvailable(): Promise<never> {
  throw new Refusal(501, 'not available')
}

/** Import and export of other programs' files. */
function refuseForeignFormats(app: FastifyInstance): void {
  for (const url of [
    '/uie/api/v1.0/sdk/*',
    '/uie/api/v1.0/vmd/*',
    '/uie/api/v1.0/drawing/upload',
    '/uie/api/v1.0/drawing/copy',
    '/api/v1.0/thumbnail/*',
  ])
    app.all(url, { onRequest: notAvailable }, notAvailable)
}

function serveFiles(app: FastifyInstance, pagesDir: string): void {
  app.register(fastifyStatic, {
    root: pagesDir,
    index: false,
    cacheControl: false,
    // The names of built files change with their content; those of pages and fonts stay.
    setHeaders: (reply, path) => {
      const built = path.startsWith(join(pagesDir, 'assets'))
      reply.setHeader('cache-control', built ? 'public, max-age=31536000, immutable' : 'no-cache')
    },
  })
  if (!existsSync(join(pagesDir, 'editor.html')))
    app.get('/editor.html', (_request, reply) => reply.sendFile('index.html'))
}

function connectSockets(app: FastifyInstance, coedit: Coedit): void {
  app.server.on('upgrade', (request, stream, head) => {
    const path = request.url?.split('?', 1)[0]
    if (path === `/${SOCKET_PATH}` && !isCrossSite(request.headers)) return coedit.connect(request, stream, head)
    stream.end(
      `HTTP/1.1 ${path === `/${SOCKET_PATH}` ? '403 Forbidden' : '404 Not Found'}\r\nconnection: close\r\n\r\n`,
    )
  })
}
