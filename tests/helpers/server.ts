import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { sessionEndpoints } from '#common/protocol/sessions.ts'
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { build } from 'vite'
import WebSocket from 'ws'
import { buildId, guid } from '#common/ids.ts'
import { type StoredTypeName, TypeEnum } from '#common/objectTypes.ts'
import { type Endpoint, endpointPath, type ShapeOf, SOCKET_PATH } from '#common/protocol/endpoints.ts'
import type { BatchItem, SessionUser, SocketMessage } from '#common/protocol/records.ts'
import { createServer, type ServerOptions } from '#server/app.ts'
import { openServices } from '#server/services.ts'

export interface TestServerOptions
  extends Partial<Pick<ServerOptions, 'dataDir' | 'port' | 'pagesDir' | 'checkService'>> {
  /** Runs it as a program of its own, which `kill()` can end at any moment. */
  process?: boolean
}

export interface TestUser {
  token: string
  user: SessionUser
}

type Member<S, K extends string> = S extends Record<K, infer V> ? V : undefined

export interface Question<E extends Endpoint> {
  path?: Member<ShapeOf<E>, 'path'>
  query?: Partial<Member<ShapeOf<E>, 'query'>>
  body?: Member<ShapeOf<E>, 'body'> | FormData
  headers?: Record<string, string>
  /** The owner's by default; null asks without one. */
  token?: string | null
}

export interface Reply<T> {
  status: number
  /** The parsed answer, or its text when it is no JSON. */
  body: T
}

/** An object for a new drawing: its type and whatever attributes matter. */
export interface TestObject {
  typeName: StoredTypeName
  [attribute: string]: unknown
}

export interface TestDrawing {
  id: string
  /** Of the layer "0". */
  layerId: string
  /** Identifiers of the given objects, in their order. */
  objects: string[]
}

export interface TestServer extends TestUser {
  url: string
  /** Of the program that it runs as. */
  readonly pid?: number
  dataDir: string
  newDrawing(objects?: TestObject[]): Promise<TestDrawing>
  /** An account that can open nothing yet; its password is its name twice, with a blank between. */
  addUser(name: string): Promise<TestUser>
  ask<E extends Endpoint>(endpoint: E, question?: Question<E>): Promise<Reply<Member<ShapeOf<E>, 'answer'>>>
  /** Commits a batch as a page would. */
  commit(
    drawingId: string,
    items: BatchItem[],
    options?: { token?: string; headers?: Record<string, string> },
  ): Promise<Reply<NonNullable<ShapeOf<typeof batchEndpoints.commitBatch>['answer']>>>
  /** A page on the co-editing socket. */
  join(drawingId: string, options?: { token?: string; sessionId?: string }): Promise<Listener>
  /** Ends the process without a warning, as a power cut would. */
  kill(): Promise<void>
  /** Starts it again on the same port and folder, closing it first when it still runs. */
  restart(): Promise<void>
  close(): Promise<void>
}

export interface Listener {
  socket: WebSocket
  /** The next message that was not taken yet. */
  next(): Promise<SocketMessage>
  /** The code with which the server ends the connection. */
  closed: Promise<number>
}

interface Running {
  url: string
  pid?: number
  port: number
  close(): Promise<void>
  kill?(): Promise<void>
}

/** The server as one file, in a folder from which it finds the installed packages and the pages. */
async function buildProgram(folder: string, pagesDir?: string): Promise<string> {
  const root = resolve(import.meta.dirname, '../..')
  await build({
    root,
    configFile: false,
    logLevel: 'error',
    build: { ssr: 'server/main.ts', outDir: join(folder, 'server'), emptyOutDir: true },
  })
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'), 'junction')
  if (pagesDir) symlinkSync(resolve(pagesDir), join(folder, 'pages'), 'junction')
  // Says what kind of module the file is.
  writeFileSync(join(folder, 'package.json'), '{"type":"module"}')
  return join(folder, 'server/main.js')
}

async function startProgram(file: string, options: ServerOptions): Promise<Running> {
  const child: ChildProcess = spawn(process.execPath, [file], {
    env: {
      ...process.env,
      PORT: String(options.port),
      DATA_DIR: options.dataDir,
      OWNER: options.owner,
      OWNER_TOKEN: options.ownerToken,
    },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const ended = once(child, 'exit')
  const end = (signal: NodeJS.Signals) => async () => {
    child.kill(signal)
    await ended
  }
  const [line] = await Promise.race([
    once(child.stdout as NodeJS.ReadableStream, 'data'),
    ended.then(() => {
      throw new Error('The server ended at once')
    }),
  ])
  const url = /http:\S+/.exec(String(line))?.[0] as string
  return { url, port: Number(new URL(url).port), pid: child.pid, close: end('SIGTERM'), kill: end('SIGKILL') }
}

/** The real drawing server on a free port, with a folder of its own. */
export async function startTestServer(options: TestServerOptions = {}): Promise<TestServer> {
  const dataDir = options.dataDir ?? mkdtempSync(join(tmpdir(), 'velmora-'))
  const programDir = options.process ? mkdtempSync(join(tmpdir(), 'velmora-program-')) : undefined
  const program = programDir && (await buildProgram(programDir, options.pagesDir))
  const ownerToken = guid()
  const start = (port: number): Promise<Running> => {
    const { pagesDir, checkService } = options
    const settings = { dataDir, port, pagesDir, owner: 'owner', ownerToken, checkService }
    return program ? startProgram(program, settings) : createServer(settings)
  }
  let running: Running | undefined = await start(options.port ?? 0)
  let isOver = false
  const { url, port } = running
  const end = async (how: 'close' | 'kill') => {
    const ending = running?.[how]
    if (running && !ending) throw new Error('Only a server with { process: true } can be killed')
    running = undefined
    await ending?.()
  }

  const ask: TestServer['ask'] = async (endpoint, { path, query, body, headers, token = owner.token } = {}) => {
    const isForm = body instanceof FormData
    const response = await fetch(
      `${url}/${endpointPath(endpoint, path, query as Record<string, string | undefined>)}`,
      {
        method: endpoint.method,
        headers: {
          ...(token === null ? {} : { authorization: `Bearer ${token}` }),
          ...(body === undefined || isForm ? {} : { 'content-type': 'application/json' }),
          ...headers,
        },
        body: isForm ? body : JSON.stringify(body),
      },
    )
    const text = await response.text()
    const isJson = response.headers.get('content-type')?.startsWith('application/json')
    return { status: response.status, body: isJson ? JSON.parse(text) : text }
  }

  const enter = async (address: string, init?: RequestInit): Promise<TestUser> => {
    const response = await fetch(url + address, { redirect: 'manual', ...init })
    const cookie = response.headers.get('set-cookie')?.split(';')[0] ?? ''
    const session = await fetch(`${url}/${sessionEndpoints.session.path}`, { headers: { cookie } })
    if (!session.ok) throw new Error(`Signing in failed with ${response.status}`)
    return session.json()
  }
  const owner = await enter(`/enter?ticket=${ownerToken}`)

  const server: TestServer = {
    ...owner,
    url,
    get pid() {
      return running?.pid
    },
    dataDir,
    ask,

    async newDrawing(objects = []) {
      const { body: drawing } = await ask(drawingEndpoints.createDrawing, { body: { name: 'Test' } })
      const { body: layer } = await ask(drawingEndpoints.createLayer, { path: { id: drawing.id }, body: { name: '0' } })
      if (!objects.length) return { id: drawing.id, layerId: layer.id, objects: [] }
      const { body: indexes } = await ask(batchEndpoints.nextIds, {
        body: { drawingId: drawing.id, num: objects.length },
      })
      const items = objects.map(({ typeName, ...attrs }, i): BatchItem => {
        const type = TypeEnum[typeName]
        const id = buildId(type, drawing.id, indexes.result[i])
        return { action: 'create', type, payload: { parent_id: drawing.id, layerId: layer.id, ...attrs, id } }
      })
      const { status, body } = await server.commit(drawing.id, items)
      if (status !== 200) throw new Error(`The drawing was refused: ${JSON.stringify(body)}`)
      return { id: drawing.id, layerId: layer.id, objects: items.map(({ payload }) => (payload as { id: string }).id) }
    },

    async addUser(name) {
      const password = `${name} ${name}`
      const services = openServices(dataDir)
      await services.accounts.add(name, password).finally(() => services.close())
      return enter('/login', { method: 'POST', body: new URLSearchParams({ account: name, password }) })
    },

    commit: (drawingId, items, { token, headers } = {}) =>
      ask(batchEndpoints.commitBatch, { query: { drawingId }, body: items, token, headers }),

    async join(drawingId, { token = owner.token, sessionId = guid() } = {}) {
      const socket = new WebSocket(`${url.replace('http', 'ws')}/${SOCKET_PATH}`)
      const messages: SocketMessage[] = []
      socket.on('message', (data) => messages.push(JSON.parse(data.toString())))
      const closed = once(socket, 'close').then(([code]) => code as number)
      await once(socket, 'open')
      socket.send(JSON.stringify({ token, drawingId, sessionId }))
      const next = async () => {
        while (!messages.length) await once(socket, 'message')
        return messages.shift() as SocketMessage
      }
      return { socket, next, closed }
    },

    kill: () => end('kill'),
    async restart() {
      await end('close')
      running = await start(port)
      // A test that took too long may have closed it meanwhile.
      if (isOver) await end('close')
    },
    async close() {
      isOver = true
      await end('close')
      if (programDir) rmSync(programDir, { recursive: true, force: true })
      if (!options.dataDir) rmSync(dataDir, { recursive: true, force: true })
    },
  }
  return server
}
