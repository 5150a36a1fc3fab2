/*
 * Starts real servers on temporary data and talks to them over HTTP, HTTPS and WebSocket as
 * browsers and an administrator would. The first two tests call `createServer` themselves, because
 * certificate, host and proxy are what they vary; the others go through `startTestServer` and its
 * helpers. The tests share one temporary folder, where each takes its own names, and it is removed
 * at the end. Each test closes the servers that it has started.
 */
import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { get } from 'node:https'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import WebSocket from 'ws'
import { TypeEnum } from '#common/objectTypes.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { SOCKET_PATH } from '#common/protocol/endpoints.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import { makeCertificate } from '#testing/certificate.ts'
import { startTestServer } from '#testing/server.ts'
import { createServer } from './app.ts'
import { backUp } from './backup.ts'

/** What an administrator does, and what stands between an office and its server. */

const folder = mkdtempSync(join(tmpdir(), 'velmora-office-'))
afterAll(() => rmSync(folder, { recursive: true }))

test('with a certificate it speaks https under the name that stands there', async () => {
  const certificate = makeCertificate('office.test')
  const server = await createServer({ dataDir: join(folder, 'secure'), port: 0, host: '0.0.0.0', certificate })
  expect(server.url).toBe(`https://office.test:${server.port}`)
  const { pathname, search } = new URL(server.ownerSignInUrl('/'))
  const ca = certificate.cert
  const options = { host: '127.0.0.1', servername: 'office.test', port: server.port, path: pathname + search, ca }
  // `resume()` throws the body away, so that the connection doesn't stay busy when the server
  // closes. A missing cookie becomes the text "undefined", which the pattern below rejects.
  const cookie = await new Promise<string>((resolve, reject) =>
    get(options, (answer) => resolve(String(answer.resume().headers['set-cookie']))).on('error', reject),
  )
  expect(cookie).toMatch(/^velmora-\d+-secure=.*; Secure$/)
  await expect(fetch(`http://127.0.0.1:${server.port}/login`)).rejects.toThrow()
  await server.close()
})

test('what a proxy says of the host and the sender counts when the owner has named it', async () => {
  const ask = async (proxy?: string) => {
    const server = await createServer({ dataDir: join(folder, 'behind'), port: 0, proxy })
    const headers = { origin: 'https://cad.example', 'x-forwarded-host': 'cad.example', 'x-forwarded-proto': 'https' }
    const socket = new WebSocket(`${server.url.replace('http', 'ws')}/${SOCKET_PATH}`, { headers })
    const isOpen = await new Promise((resolve) =>
      socket.on('open', () => resolve(true)).on('error', () => resolve(false)),
    )
    // This account has no right password, so 401 means that the request got as far as the password
    // check, and 403 that it was turned away before.
    const body = new URLSearchParams({ account: 'x', password: 'x' })
    const { status } = await fetch(`${server.url}/login`, { method: 'POST', headers, body })
    await server.close()
    return [isOpen, status]
  }
  expect(await ask()).toEqual([false, 403])
  expect(await ask('10.0.0.5')).toEqual([false, 403])
  expect(await ask('10.0.0.5, 127.0.0.0/8')).toEqual([true, 401])
  await expect(ask('my proxy')).rejects.toThrow('PROXY')
})

test('a copy made while people draw is whole, and a wrong folder is not begun', async () => {
  const server = await startTestServer()
  const { id, objects } = await server.newDrawing([
    { typeName: 'line', x1: 0 },
    { typeName: 'line', x1: 0 },
  ])
  const form = new FormData()
  form.set('file', new Blob(['a picture']), 'a.png')
  const path = String((await server.ask(fileEndpoints.uploadFile, { body: form })).body?.data)
  let isOver = false
  /** Both lines always move together. */
  const draw = async () => {
    // Each commit gives both lines the same `x1`: 1, then 2, and so on. A copy that caught half a
    // commit would show two different values.
    for (let x1 = 1; !isOver; x1++)
      await server.commit(
        id,
        objects.map((one) => ({ action: 'update', type: TypeEnum.line, payload: { id: one, x1 } })),
      )
  }
  // Not awaited here, so that commits go on while the copies are made. It is awaited after
  // `isOver` is set, which lets the last commit finish before the server closes.
  const drawing = draw()
  const copies = [1, 2, 3].map((n) => join(folder, `copy ${n}`))
  for (const copy of copies) await backUp(server.dataDir, copy)
  isOver = true
  await drawing
  await expect(backUp(server.dataDir, copies[0])).rejects.toThrow('holds something already')
  await server.close()

  for (const dataDir of copies) {
    const copy = await startTestServer({ dataDir })
    const { body } = await copy.ask(drawingEndpoints.loadDrawing, { path: { id } })
    const lines = String(body).trim().split('\n')
    // The answer is one JSON object per line, and those without `x1` are not the lines drawn here.
    const [one, other] = lines.map((line) => JSON.parse(line)).filter(({ x1 }) => x1 !== undefined)
    expect(other.x1).toBe(one.x1)
    expect((await copy.ask(fileEndpoints.fileByPath, { query: { path } })).status).toBe(200)
    await copy.close()
  }

  const empty = join(folder, 'empty')
  await expect(backUp(empty, join(folder, 'of nothing'))).rejects.toThrow('holds no drawings')
  // The refused backup must create neither the source folder that it looked for nor its target.
  expect([existsSync(empty), readdirSync(folder).includes('of nothing')]).toEqual([false, false])
})

test('everybody signs out and changes his own password; a stranger learns of no drawing', async () => {
  const server = await startTestServer()
  await server.newDrawing()
  await server.addUser('anna')
  const cookieOf = (response: Response) => String(response.headers.get('set-cookie')).split(';')[0]
  // With `redirect: 'manual'` the 303 and its cookie can be read; otherwise fetch would follow it
  // and give the status of the next page.
  const send = (path: string, fields: Record<string, string>, cookie = '') =>
    fetch(server.url + path, {
      method: 'POST',
      redirect: 'manual',
      headers: { cookie },
      body: new URLSearchParams(fields),
    })
  const signIn = async (password: string) => send('/login', { account: 'anna', password })
  const isIn = async (cookie: string) =>
    (await fetch(server.url, { redirect: 'manual', headers: { cookie } })).status === 200

  // Two sessions of the same account, as from two browsers.
  const [here, elsewhere] = [cookieOf(await signIn('anna anna')), cookieOf(await signIn('anna anna'))]
  expect((await send('/password', { present: 'wrong', password: 'another one' }, here)).status).toBe(401)
  expect((await send('/password', { present: 'anna anna', password: 'short' }, here)).status).toBe(400)
  const changed = await send('/password', { present: 'anna anna', password: 'another one' }, here)
  const now = cookieOf(changed)
  // The session that changed the password goes on under a new cookie, while the other one has
  // ended.
  expect([changed.status, await isIn(now), await isIn(elsewhere)]).toEqual([303, true, false])
  expect([(await signIn('anna anna')).status, (await signIn('another one')).status]).toEqual([401, 303])
  await send('/logout', {}, now)
  expect(await isIn(now)).toBe(false)

  const entrance = await fetch(`${server.url}/enter`, { redirect: 'manual' })
  expect(entrance.headers.get('location')).toBe('/login?RedirectUrl=%2F')
  await server.close()
})
