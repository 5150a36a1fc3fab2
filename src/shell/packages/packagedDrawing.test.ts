/*
 * Packs a drawing from a test server, shuts that server down, then opens the unpacked package
 * through the name server and compares both contents. The steps of the first test build on each
 * other: whatever is read after the shutdown can only come from the package. Later steps damage
 * that package on purpose, so checks of its content belong before them. `root` holds the package
 * file and the unpacked folder, and is also the pages folder of the name server.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { type IncomingMessage, request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { packedFiles } from '#common/protocol/drawingPackages.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { contentOf, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { drawingIn, packageOf } from '#ui/files/drawingPackage.ts'
import { NameServer } from '../names/nameServer.ts'
import { PackagedDrawing } from './packagedDrawing.ts'
import { unzip } from './unzip.ts'

let server: TestServer
let names: NameServer
let root: string
beforeAll(async () => {
  root = mkdtempSync(join(tmpdir(), 'velmora-packaged-'))
  server = await startTestServer()
  names = new NameServer(root)
})
afterAll(async () => {
  names.close()
  // The first test closes this server itself; this call matters when it fails before that.
  await server.close()
  rmSync(root, { recursive: true, force: true })
})

test('a drawing goes into a package, and comes out of it without its server', async () => {
  const body = new FormData()
  body.set('file', new File(['picture'], 'plan.png'))
  const path = (await server.ask(fileEndpoints.uploadFile, { body: body as never })).body.data
  const { id: drawingId } = await server.newDrawing([{ typeName: 'oleImage', href: path }])
  const here = await openHeadless({ url: server.url, token: server.token, drawingId, socket: false })
  const line = await here.line(0, 0, 100, 50)
  await here.line(5, 5, 6, 6)
  // A move is stored beside the record.
  line.translate({ x: 1000, y: 0 })
  const step = here.transaction()
  step.updateEntity(line)
  // Not answered yet when the package is made.
  const moved = step.commit('move')
  await here.api.insertImage({ drawingId, path })

  const file = join(root, 'House.vmd')
  const packed = await packageOf(here.drawing, here.api.http)
  writeFileSync(file, Buffer.from(await packed.arrayBuffer()))
  await moved
  // A page reads it as well, to compare it with what it shows.
  const lines = (await drawingIn(packed))?.nestedEntities
  // The line ended at x 100 and was moved by 1000, so 1100 shows that the package holds the move
  // and not just the first record.
  expect(lines).toContainEqual(expect.objectContaining({ id: line.id, x2: 1100 }))
  expect(await drawingIn(new Blob(['any file']))).toBeUndefined()
  // Taken while the first client is still open, to be compared with what the package gives.
  const content = contentOf(here.drawing)
  here.close()
  await server.close()

  const port = await names.listen()
  const folder = await unzip(file, { vmd: join(root, 'vmd'), v3d: root })
  // `open` checks the package and makes its key, and `offerDrawing` registers the name made from
  // that key. Requests for the name are answered only after both.
  const url = new URL(names.offerDrawing(await PackagedDrawing.open(folder)))
  expect(url.searchParams.get('drawing')).toBe(drawingId)
  expect(names.folderOf(url.href)).toBe(folder)
  // The window finds this machine under every name.
  const ask = (async (input, { method = 'GET', headers, body } = {}) => {
    // Only the path and the query of the address count. `host` is set after the caller's headers,
    // because it is what leads the name server to this drawing.
    const { pathname, search } = new URL(String(input))
    const answer = await new Promise<IncomingMessage>((resolve, reject) =>
      request({
        port,
        host: '127.0.0.1',
        method,
        path: pathname + search,
        headers: { ...(headers as Record<string, string>), host: url.host },
      })
        .on('response', resolve)
        .on('error', reject)
        .end(body),
    )
    const { statusCode: status, headers: told } = answer
    return new Response(await buffer(answer), { status, headers: told as Record<string, string> })
  }) as typeof fetch
  // Any token will do, since `PackagedDrawing` never looks at it. There is no socket to connect to
  // either.
  const there = await openHeadless({ url: url.origin, token: 'any', drawingId, fetch: ask, socket: false })
  expect(contentOf(there.drawing)).toEqual(content)
  expect([...content.values()]).toContainEqual(expect.objectContaining({ x1: 1000, x2: 1100 }))
  expect(await there.api.http.call(fileEndpoints.images, { path: { id: drawingId } })).toMatchObject([{ path }])
  const picture = await ask(there.api.http.url(`${fileEndpoints.fileByPath.path}?path=${path}`))
  expect([picture.headers.get('content-type'), await picture.text()]).toEqual(['image/png', 'picture'])
  // Nothing beside the package can be had, and nothing in it be changed.
  const secret = await ask(there.api.http.url(`${fileEndpoints.fileByPath.path}?path=../../../House.vmd`))
  // `sendFile` gives 404 for a path that ends up outside the folder of the package.
  expect(secret.status).toBe(404)
  await expect(there.api.createHistoryVersion(drawingId, { name: '1', description: '' })).rejects.toThrow()
  // A file that is damaged fails alone, and so does a request that breaks off.
  vi.spyOn(console, 'warn').mockReturnValue()
  // A lone brace is no JSON. Files are read anew for each request, so the damage shows although
  // the drawing was opened before, and the name server turns the error into a 500.
  writeFileSync(join(folder, packedFiles.images), '{')
  const images = () => ask(there.api.http.url(fileEndpoints.images.path.replace(':id', encodeURIComponent(drawingId))))
  expect((await images()).status).toBe(500)
  const { method, path: symbols } = symbolEndpoints.symbols
  // Promises 100 bytes, of which only one is sent, so the answer is still waiting for the rest of
  // the body when the connection breaks.
  const headers = { host: url.host, 'content-length': 100 }
  const broken = request({ port, host: '127.0.0.1', method, path: `/${symbols}`, headers }).on('error', () => undefined)
  broken.write('{')
  // Broken off any sooner, the request might never reach the name server and the test would show
  // nothing.
  await vi.waitFor(() => expect(broken.socket?.bytesWritten).toBeGreaterThan(0))
  broken.destroy()
  // The same 500 as before shows that the name server is still running.
  expect((await images()).status).toBe(500)
  there.close()
})

test('what holds no drawing is refused', async () => {
  // Valid JSON, but without `drawingInfos`, so there is no identifier to accept.
  writeFileSync(join(root, 'info.json'), '{"id":"m","name":"A model"}')
  await expect(PackagedDrawing.open(root)).rejects.toThrow()
})
