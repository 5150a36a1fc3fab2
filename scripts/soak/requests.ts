/**
 * One account sends the largest and oddest requests that it can think of, to every endpoint that there is, while a
 * colleague works. He must never wait for more than a second, the server must not fail or end, and its memory stays
 * bounded.
 *
 *   npm run soak -- requests --seconds 60 --seed 7 --most 10000
 *
 * New endpoints are covered by themselves: what they take is learned from the names in their file, from what the server
 * says is missing, and from what it has accepted before. `large` has what nobody would find by chance.
 */
import { execFileSync, fork } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { parseArgs } from 'node:util'
import WebSocket from 'ws'
import { TypeEnum } from '#common/objectTypes.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { SOCKET_PATH } from '#common/protocol/endpoints.ts'
import type { SocketHello } from '#common/protocol/records.ts'
import type { User } from '#server/accounts.ts'
import type { Holder } from '#server/drawings.ts'
import { openServices } from '#server/services.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { diceOf, type Report, type Start, sendOddThings } from '../oddRequests.ts'

const { values } = parseArgs({
  options: {
    seconds: { type: 'string', default: '90' },
    seed: { type: 'string' },
    most: { type: 'string', default: '10000' },
  },
})
const seconds = Number(values.seconds)
const most = Number(values.most)
const seed = Number(values.seed ?? 1 + Math.floor(Math.random() * 1e6))

const LONGEST_WAIT = 1000
const LONGEST_TURN = 100
const DEAF = 40
/** Megabytes. */
const MOST_MEMORY = 2000

const { chance, below, pick } = diceOf(seed)

/** Strangers who hang up in the midst of a word, and stop in the midst of a body. */
async function breakOff(url: string, isOver: () => boolean): Promise<void> {
  const { port, hostname } = new URL(url)
  while (!isOver()) {
    const socket = connect(Number(port), hostname)
    socket.on('error', () => undefined)
    const start = `GET /${pick([SOCKET_PATH, 'other'])} HTTP/1.1\r\nhost: x\r\nconnection: upgrade\r\nupgrade: websocket\r\n`
    const origin = chance(0.5) ? 'origin: http://other\r\n' : ''
    const body = 'POST /login HTTP/1.1\r\nhost: x\r\ncontent-type: application/json\r\ncontent-length: 900000\r\n\r\n['
    socket.write(chance(0.7) ? `${start}${origin}\r\n` : body)
    await wait(below(20))
    socket.resetAndDestroy()
  }
}

interface Wait {
  what: string
  from: number
  to: number
  /** Milliseconds without those in which other programs had the processor. */
  time: number
}

/** How long the main threads of some programs had work and no processor, where the system counts it. */
function starved(...programs: (number | undefined)[]): number {
  try {
    const waits = programs.map((pid) =>
      Number(readFileSync(`/proc/${pid}/task/${pid}/schedstat`, 'utf8').split(' ')[1]),
    )
    return waits.reduce((sum, wait) => sum + wait / 1e6, 0)
  } catch {
    return 0
  }
}

/** The colleague, who draws, opens his drawing and looks for another one. */
async function workBeside(server: TestServer, faults: string[], isOver: () => boolean): Promise<Wait[]> {
  const { id, objects } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
  const change = () => [{ action: 'update' as const, type: TypeEnum.line, payload: { id: objects[0], x1: below(100) } }]
  const work = {
    draws: () => server.commit(id, change()),
    'opens his drawing': () => server.ask(drawingEndpoints.loadDrawing, { path: { id } }),
    'looks for a drawing': () => server.ask(drawingEndpoints.drawings),
  }
  const waits: Wait[] = []
  while (!isOver()) {
    for (const [what, ask] of Object.entries(work)) {
      const [from, before] = [Date.now(), starved(server.pid, process.pid)]
      const { status } = await ask().catch((error) => ({ status: String(error.cause ?? error) }))
      const to = Date.now()
      waits.push({ what, from, to, time: Math.round(to - from - (starved(server.pid, process.pid) - before)) })
      if (status !== 200 && faults.length < 20) faults.push(`the colleague ${what}, and is answered ${status}`)
    }
    await wait(20)
  }
  return waits
}

async function watchMemory(server: TestServer, isOver: () => boolean): Promise<number> {
  let largest = 0
  while (!isOver()) {
    const kilobytes = Number(execFileSync('ps', ['-o', 'rss=', '-p', String(server.pid)]))
    largest = Math.max(largest, kilobytes / 1024)
    await wait(500)
  }
  return Math.round(largest)
}

/** A model of the account's own, which only a form takes. */
async function addModel(url: string, token: string): Promise<string> {
  const headers = { cookie: `velmora-${new URL(url).port}=${token}` }
  const body = new FormData()
  body.set('file', new Blob(['v 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\n']), 'odd.obj')
  const page = await (await fetch(`${url}/models`, { method: 'POST', headers, body })).text()
  return decodeURIComponent(/model=([^"&]+)/.exec(page)?.[1] ?? '')
}

/** The owner's sample in tiles: nobody can send one. */
function shareTiles({ dataDir, user }: TestServer, member: string): string {
  const services = openServices(dataDir)
  try {
    const { accounts, drawings } = services
    const models = drawings.list(accounts.find(user.account) as User, 'model')
    const { id } = models.find(({ name }) => name === 'Sample hall') as { id: string }
    drawings.shareWith(drawings.find(id) as Holder, accounts.find(member) as User, 'edit')
    return id
  } finally {
    services.close()
  }
}

/** The rule is a tenth of a second for one request. Several may come in the same turn. */
function tellOfThread(file: string): void {
  const turns: { time: number; work: string[] }[] = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : []
  console.log(`The server's thread was kept for ${turns[0]?.time ?? 0} ms at most`)
  for (const { time, work } of turns) if (time > LONGEST_TURN) console.log(`${time} ms: ${work.join('; ')}`)
}

async function main(): Promise<string[]> {
  // Stands in for whoever knows the building code.
  const checks = createServer((_, answer) => answer.end('{}')).listen(0, '127.0.0.1')
  await once(checks, 'listening')
  process.env.CHECK_SERVICE = `http://127.0.0.1:${(checks.address() as AddressInfo).port}`
  process.env.CHECK_AUTHORIZATION = 'soak'
  const folder = mkdtempSync(join(tmpdir(), 'velmora-thread-'))
  process.env.THREAD_REPORT = join(folder, 'thread.json')
  const watch = pathToFileURL(resolve('scripts/watchThread.mjs'))
  process.env.NODE_OPTIONS = `${process.env.NODE_OPTIONS ?? ''} --import ${watch}`
  const server = await startTestServer({ process: true })
  const faults: string[] = []
  try {
    const { token } = await server.addUser('mallory')
    const { body: drawing } = await server.ask(drawingEndpoints.createDrawing, { token, body: { name: 'Odd' } })
    const shared = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
    await server.ask(drawingEndpoints.setAccess, {
      path: { id: shared.id },
      body: { isPublic: false, members: [{ account: 'mallory', right: 'edit' }] },
    })
    const { url } = server
    const model = await addModel(url, token)
    const start: Start = {
      url,
      token,
      drawing: drawing.id,
      project: String(drawing.project_id),
      model,
      tiled: shareTiles(server, 'mallory'),
      shared: shared.id,
    }

    const sender = fork(fileURLToPath(import.meta.url), process.argv.slice(2), {
      env: { ...process.env, ODD_REQUESTS: JSON.stringify(start) },
    })
    let isOver = false
    const ended = once(sender, 'exit').then(() => {
      isOver = true
    })
    const reported = Promise.race([once(sender, 'message').then(([report]) => report as Report), ended])
    const [report, waits, memory] = await Promise.all([
      reported,
      workBeside(server, faults, () => isOver),
      watchMemory(server, () => isOver),
      breakOff(url, () => isOver),
    ])
    if (!report) return [...faults, 'nobody sent anything odd']

    console.table(report.figures)
    const longest = Math.max(...waits.map(({ time }) => time))
    const { asked, figures, refusals } = report
    console.log(
      `${asked.length} requests; the colleague waited for ${longest} ms at most; the server took ${memory} MB`,
    )
    const never = Object.entries(figures).filter(([, { accepted }]) => !accepted)
    for (const [name] of never) console.log(`${name} never accepted anything, the last time with ${refusals[name]}`)
    for (const { what, from, to, time } of waits) {
      if (time <= LONGEST_WAIT) continue
      const beside = asked.filter((one) => one.from < to && one.to > from)
      const names = beside.map(({ name, signs }) => `${name} (${signs} signs)`).join(', ')
      faults.push(`the colleague ${what} for ${time} ms, beside ${names}`)
    }
    if (memory > MOST_MEMORY) faults.push(`the server takes ${memory} MB`)
    return [...faults, ...report.faults]
  } finally {
    checks.close()
    await server.close()
    tellOfThread(process.env.THREAD_REPORT)
    rmSync(folder, { recursive: true })
  }
}

/** Pages that have its drawings open and are told of every step. Only one of each hears it. */
async function listen({ url, token, drawing, shared }: Start): Promise<void> {
  for (const drawingId of [drawing, shared])
    for (let i = 0; i < DEAF; i++) {
      const socket = new WebSocket(`${url.replace('http', 'ws')}/${SOCKET_PATH}`)
      socket.on('error', () => undefined)
      await once(socket, 'open')
      socket.send(JSON.stringify({ token, drawingId, sessionId: `listens ${i}` } satisfies SocketHello))
      if (i) socket.pause()
    }
}

if (process.env.ODD_REQUESTS) {
  const start: Start = JSON.parse(process.env.ODD_REQUESTS)
  await listen(start)
  const report = await sendOddThings(start, { seed, seconds, most })
  process.send?.(report, () => process.exit(0))
} else {
  console.log(`Seed ${seed}, ${seconds} seconds`)
  const faults = await main().catch((error) => [String(error?.stack ?? error)])
  if (faults.length) console.error(`Seed ${seed} failed:\n- ${faults.slice(0, 30).join('\n- ')}`)
  process.exit(faults.length ? 1 : 0)
}
