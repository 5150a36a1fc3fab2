import { createHash, randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { EventManager } from '#common/events.ts'
import type { PackagedDrawing } from '../packages/packagedDrawing.ts'
import { APP_HOST, APP_ORIGIN } from '../protocol.ts'
import { serverAddress } from '../servers/hosts.ts'
import { sendFile } from './files.ts'
import { forward, forwardSocket } from './forward.ts'

const PACKAGES = '/packages/'

/**
 * Answers for the names that only the window of this program knows: the program's own pages under one, each drawing
 * server under one of its own, which stays the same, so the browser keeps their cookies and storage apart and for good.
 */
export class NameServer {
  /** Whether the last page that was wanted of a drawing server came. */
  readonly reached = new EventManager<[isOnline: boolean]>()
  private readonly servers = new Map<string, URL>()
  private readonly packages = new Map<string, string>()
  private readonly drawings = new Map<string, PackagedDrawing>()
  private readonly http: Server = createServer((request, reply) => {
    // A damaged package or a request that breaks off must not end the program.
    this.answer(request, reply).catch((error) => {
      console.warn(error)
      if (reply.headersSent) reply.destroy()
      else reply.writeHead(500).end()
    })
  })

  constructor(private readonly pages: string) {
    this.http.on('upgrade', (request: IncomingMessage, stream, head) => {
      const server = this.servers.get(request.headers.host ?? '')
      if (server) forwardSocket(request, stream, head, server)
      else stream.destroy()
    })
  }

  async listen(): Promise<number> {
    this.http.listen(0, '127.0.0.1')
    await once(this.http, 'listening')
    return (this.http.address() as AddressInfo).port
  }

  close(): void {
    this.http.close()
    this.http.closeAllConnections()
  }

  private nameOf(text: string): string {
    return `${createHash('sha256').update(text).digest('hex').slice(0, 16)}.velmora.localhost`
  }

  /** The origin under which the window sees a drawing server. */
  originOf(host: string): string {
    const name = this.nameOf(host)
    this.servers.set(name, new URL(serverAddress(host)))
    return `http://${name}`
  }

  /** The address of a server's page as the window sees it, and back. Others stay as they are. */
  toWindow(url: string, host: string): string {
    const { origin } = new URL(url)
    return origin === new URL(serverAddress(host)).origin ? this.originOf(host) + url.slice(origin.length) : url
  }
  fromWindow(url: string): string {
    const { host, origin, href } = new URL(url)
    const server = this.servers.get(host)
    return server ? server.origin + href.slice(origin.length) : url
  }

  /** The address of an unpacked package. Nobody else on this machine can guess it. */
  offerPackage(folder: string): string {
    const known = [...this.packages].find(([, offered]) => offered === folder)?.[0]
    const key = known ?? randomUUID()
    this.packages.set(key, folder)
    return `${PACKAGES}${key}/`
  }
  /** The address of an unpacked drawing. What the browser keeps of it is found again when it is opened anew. */
  offerDrawing(drawing: PackagedDrawing): string {
    const name = this.nameOf(drawing.key)
    this.drawings.set(name, drawing)
    return `http://${name}${drawing.address}`
  }
  folderOf(address: string): string | undefined {
    if (URL.canParse(address)) return this.drawings.get(new URL(address).host)?.folder
    return this.packages.get(address.slice(PACKAGES.length).split('/', 1)[0])
  }

  private async answer(request: IncomingMessage, reply: ServerResponse): Promise<void> {
    const { host = '', 'sec-fetch-mode': mode } = request.headers
    const server = this.servers.get(host)
    const isPage = mode === 'navigate'
    if (server) {
      let isThere = true
      if (isPage) reply.once('finish', () => this.reached.dispatch(isThere))
      forward(request, reply, server, () => {
        isThere = false
        // Pages that are open already know what to do without a connection.
        if (!isPage) return reply.destroy()
        const back = encodeURIComponent(`http://${host}${request.method === 'GET' ? request.url : '/'}`)
        reply.writeHead(303, { location: `${APP_ORIGIN}/?key=nothing&back=${back}` }).end()
      })
      return
    }
    const drawing = this.drawings.get(host)
    // Whoever comes by another name was sent here by somebody else's page.
    if ((host !== APP_HOST && !drawing) || !URL.canParse(request.url ?? '', APP_ORIGIN))
      return void reply.writeHead(421).end()
    let path: string
    try {
      path = decodeURIComponent(new URL(request.url ?? '', APP_ORIGIN).pathname)
    } catch {
      return void reply.writeHead(400).end()
    }
    if (drawing) return drawing.answer(request, reply, this.pages)
    const folder = path.startsWith(PACKAGES) && this.folderOf(path)
    if (folder) await sendFile(reply, folder, path.split('/').slice(3).join('/'), true)
    else await sendFile(reply, this.pages, path === '/' ? 'shell.html' : path)
  }
}
