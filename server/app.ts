import { X509Certificate } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import type { IncomingMessage } from 'node:http'
import { type AddressInfo, BlockList, isIP } from 'node:net'
import { join } from 'node:path'
import fastifyStatic from '@fastify/static'
import fastify, { type FastifyInstance, type FastifyReply } from 'fastify'
import { SOCKET_PATH } from '#common/protocol/endpoints.ts'
import { refusalOfStatus } from '#common/protocol/refusals.ts'
import { readBodies } from './bodies.ts'
import type { Coedit } from './coedit.ts'
import { DATABASE, damageOf, type Db, isDamage, lockFolder } from './db.ts'
import { answerWhenStored } from './disk.ts'
import { packOnlyForOthers } from './lines.ts'
import { allRoutes } from './gathered.ts'
import { mend } from './mending.ts'
import { addModelPages } from './modelPages.ts'
import { addPages, showRefusal } from './pages.ts'
import { Refusal } from './refusal.ts'
import { addRoutes } from './route.ts'
import { type CheckService, openServices } from './services.ts'
import { isCrossSite } from './sessions.ts'
import { carryLogOver } from './writeAheadLog.ts'

export interface ServerOptions {
  /** Everything that the server keeps. */
  dataDir: string
  /** 0 takes any free port. */
  port: number
  /** Only this machine unless told otherwise. */
  host?: string
  /** In PEM form. With one it speaks https, and nothing else. */
  certificate?: { cert: Buffer; key: Buffer }
  /** Addresses of what stands between the server and browsers: it is believed what it says of them. */
  proxy?: string
  /** The built pages of the editor. */
  pagesDir?: string
  /** Account name of the owner, given at the first start. */
  owner?: string
  /** Ticket for `/enter?ticket=`, which signs the owner in once. */
  ownerToken?: string
  /** Without one drawings aren't checked against the building code. */
  checkService?: CheckService
}

export interface Server {
  url: string
  port: number
  /** An address that signs the owner in, once, and goes on to the given path or to the last drawing. */
  ownerSignInUrl(target?: string): string
  close(): Promise<void>
}

/** Whoever takes nothing of his answer for so long has gone. */
const PATIENCE = 5 * 60_000

/** The disk takes nothing just now. The client keeps its batch and sends it again. */
const noRoom = /^(ENOSPC|EDQUOT|SQLITE_(FULL|BUSY|IOERR|READONLY|CANTOPEN|NOMEM))/

export async function createServer(options: ServerOptions): Promise<Server> {
  mkdirSync(options.dataDir, { recursive: true })
  const unlock = lockFolder(join(options.dataDir, 'server.lock'))
  const trusts = trusted(options.proxy)
  const app = fastify({
    ...({ https: options.certificate } as object),
    trustProxy: trusts,
    routerOptions: { maxParamLength: 500 },
    // Whoever only asks for headers must not use up a ticket.
    exposeHeadRoutes: false,
    forceCloseConnections: true,
    connectionTimeout: PATIENCE,
  })
  app.addHook('onClose', async () => unlock())
  try {
    const services = openServices(options.dataDir, options.owner, options.checkService)
    // Open sockets would keep the server from closing.
    app.addHook('preClose', async () => services.coedit.close())
    app.addHook('onClose', async () => services.close())
    services.drawings.largeSteps.recover()
    const endCarrying = carryLogOver(services.db)
    app.addHook('preClose', async () => endCarrying())
    await answerWhenStored(app, services.db)
    const { sessions } = services
    if (options.ownerToken) sessions.issueTicket(options.ownerToken)

    refuseCrossSite(app)
    packOnlyForOthers(app)
    answerErrors(app, services.db)
    readBodies(app)
    addRoutes(app, services, allRoutes)
    refuseForeignFormats(app)
    addPages(app, services)
    addModelPages(app, services)
    if (options.pagesDir) serveFiles(app, options.pagesDir)
    connectSockets(app, services.coedit, trusts)

    const host = options.host ?? '127.0.0.1'
    await app.listen({ port: options.port, host })
    const { port } = app.server.address() as AddressInfo
    sessions.cookieName = `velmora-${port}`
    const everywhere = host === '0.0.0.0' || host === '::'
    const name = everywhere ? 'localhost' : host.includes(':') ? `[${host}]` : host
    const { certificate } = options
    const url = certificate ? `https://${nameIn(certificate.cert) ?? name}:${port}` : `http://${name}:${port}`
    return {
      url,
      port,
      ownerSignInUrl: (target) =>
        `${url}/enter?ticket=${sessions.issueTicket()}${target ? `&RedirectUrl=${encodeURIComponent(target)}` : ''}`,
      close: () => app.close(),
    }
  } catch (error) {
    await app.close()
    throw damageOf(error, join(options.dataDir, DATABASE))
  }
}

/** For whom the certificate is; browsers open the server by no other name. */
const nameIn = (certificate: Buffer): string | undefined =>
  /(?:^|, )DNS:([^*,]+)/.exec(new X509Certificate(certificate).subjectAltName ?? '')?.[1]

/** Whether an address is among the given ones, such as "10.0.0.5, 10.1.0.0/16". */
function trusted(given = ''): (address: string) => boolean {
  const list = new BlockList()
  for (const one of given.split(/[\s,]+/).filter(Boolean)) {
    const [address, length] = one.split('/')
    const kind = isIP(address)
    if (!kind) throw new Error(`PROXY holds the addresses of proxies, and "${one}" is none`)
    const family = kind === 6 ? 'ipv6' : 'ipv4'
    if (length === undefined) list.addAddress(address, family)
    else list.addSubnet(address, Number(length), family)
  }
  return (address) => list.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4')
}

function refuseCrossSite(app: FastifyInstance): void {
  app.addHook('onRequest', async ({ method, headers, host }) => {
    if (method !== 'GET' && method !== 'HEAD' && isCrossSite({ ...headers, host })) throw new Refusal('CROSS_SITE')
  })
}

/** What reading and writing come to when the other side closes the connection. */
const leaving = /^(ERR_STREAM_(PREMATURE_CLOSE|DESTROYED|WRITE_AFTER_END)|ECONNRESET|ECONNABORTED|EPIPE)$/

function answerErrors(app: FastifyInstance, db: Db): void {
  app.setErrorHandler((error: Error & { statusCode?: number; code?: string }, request, reply) => {
    // Whoever has met a bad spot on the disk asks again.
    if (isDamage(error) && mend(db)) return reply.redirect(request.url, 307)
    const status = noRoom.test(error.code ?? '') ? 507 : (error.statusCode ?? 500)
    const refusal = error instanceof Refusal ? error : new Refusal(refusalOfStatus(status))
    // A page that is closed in the midst of its question is no fault of anybody.
    const hasLeft = reply.raw.destroyed && leaving.test(error.code ?? '')
    if (refusal.status >= 500 && refusal !== error && !hasLeft) console.error(error)
    return refuse(reply, refusal)
  })
  app.setNotFoundHandler((request, reply) =>
    refuse(reply, new Refusal('NOT_FOUND', { path: request.url.split('?', 1)[0] })),
  )
}

/** Who reads it himself gets a page with the way back, a program its JSON. */
function refuse(reply: FastifyReply, refusal: Refusal): FastifyReply {
  const isRead = reply.request.headers.accept?.startsWith('text/html')
  return isRead ? showRefusal(reply, refusal) : reply.code(refusal.status).send(refusal.body)
}

async function notAvailable(): Promise<never> {
  throw new Refusal('NOT_AVAILABLE')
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

const FOR_GOOD = 'public, max-age=31536000, immutable'

function serveFiles(app: FastifyInstance, pagesDir: string): void {
  app.register(fastifyStatic, {
    root: pagesDir,
    // Packed at the build.
    preCompressed: true,
    index: false,
    cacheControl: false,
    // The names of built files change with their content; those of pages and fonts stay.
    setHeaders: (reply, path) => {
      const built = path.startsWith(join(pagesDir, 'assets'))
      reply.setHeader('cache-control', built ? FOR_GOOD : 'no-cache')
      reply.setHeader('vary', 'accept-encoding')
    },
  })
  keepBuiltFiles(app, join(pagesDir, 'assets'))
  if (!existsSync(join(pagesDir, 'editor.html')))
    app.get('/editor.html', (_request, reply) => reply.sendFile('index.html'))
}

/** When hundreds of people open a drawing at the same time, each asks for some 80 of these: they are read once. */
function keepBuiltFiles(app: FastifyInstance, folder: string): void {
  const names = new Set(existsSync(folder) ? readdirSync(folder) : [])
  const kept = new Map<string, Promise<Buffer>>()
  const ways = [
    ['.br', 'br'],
    ['.gz', 'gzip'],
    ['', ''],
  ]
  app.get<{ Params: { name: string } }>('/assets/:name', async ({ params: { name }, headers }, reply) => {
    const kind = /\.(js|css)$/.exec(name)?.[1]
    if (!kind || !names.has(name)) return reply.sendFile(`assets/${name}`)
    const taken = headers['accept-encoding'] ?? ''
    const [ending, way] = ways.find(([packed, by]) => taken.includes(by) && names.has(name + packed)) as string[]
    const file = name + ending
    const bytes = kept.get(file) ?? readFile(join(folder, file))
    kept.set(file, bytes)
    bytes.catch(() => kept.delete(file))
    if (way) reply.header('content-encoding', way)
    return reply
      .type(kind === 'js' ? 'text/javascript; charset=utf-8' : 'text/css; charset=utf-8')
      .headers({ 'cache-control': FOR_GOOD, vary: 'accept-encoding' })
      .send(await bytes)
  })
}

/** By which name the browser has opened the page. */
function hostOf({ headers, socket }: IncomingMessage, trusts: (address: string) => boolean): string | undefined {
  const told = trusts(socket.remoteAddress ?? '') ? headers['x-forwarded-host'] : undefined
  return [told ?? []].flat().join().split(',').pop()?.trim() || headers.host
}

function connectSockets(app: FastifyInstance, coedit: Coedit, trusts: (address: string) => boolean): void {
  app.server.on('upgrade', (request, stream, head) => {
    // Node has taken its own listener away, and what nobody hears ends the server.
    stream.on('error', () => stream.destroy())
    const path = request.url?.split('?', 1)[0]
    if (path === `/${SOCKET_PATH}` && !isCrossSite({ ...request.headers, host: hostOf(request, trusts) }))
      return coedit.connect(request, stream, head)
    stream.end(
      `HTTP/1.1 ${path === `/${SOCKET_PATH}` ? '403 Forbidden' : '404 Not Found'}\r\nconnection: close\r\n\r\n`,
    )
  })
}
