/*
 * Asks a running server for uploaded files, built pages, fonts and symbols, partly through the
 * endpoints and partly with plain fetch, where headers or the exact address matter. The pages come
 * from a temporary folder that is filled before the server starts and removed after it has closed.
 * Tests also write straight into the data folder of the server to set up what a request should or
 * should not find. They share both folders, so a file put there or removed stays so for the tests
 * after it.
 */
import { fileEndpoints } from '#common/protocol/files.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { createHash } from 'node:crypto'
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { endpointPath } from '#common/protocol/endpoints.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
const pagesDir = mkdtempSync(join(tmpdir(), 'velmora-pages-'))
beforeAll(async () => {
  mkdirSync(join(pagesDir, 'app/static/fonts'), { recursive: true })
  mkdirSync(join(pagesDir, 'assets'))
  writeFileSync(join(pagesDir, 'assets/editor-1a2b.js'), 'a script')
  writeFileSync(join(pagesDir, 'index.html'), 'the editor')
  writeFileSync(join(pagesDir, 'app/static/fonts/txt.ttf'), 'a font')
  server = await startTestServer({ pagesDir })
})
afterAll(async () => {
  await server.close()
  rmSync(pagesDir, { recursive: true })
})

const pixel = Buffer.from('iVBORw0KGgo=', 'base64')

async function upload(name: string, bucket = 'image-2d-file') {
  const body = new FormData()
  body.set('file', new Blob([pixel]), name)
  body.set('bucket', bucket)
  return server.ask(fileEndpoints.uploadFile, { body })
}

test('an uploaded picture is shown to whoever is signed in, and listed with its drawing', async () => {
  const path = (await upload('../../plan.PNG')).body?.data ?? ''
  // Of the name that was sent just the ending survives, in lower case; 32 hex digits replace the
  // rest, so the '../../' has no effect on the place.
  expect(path).toMatch(/^image-2d-file\/[0-9a-f]{32}\.png$/)
  const address = `${server.url}/${endpointPath(fileEndpoints.fileByPath, {}, { path })}`
  // The token stands in the address because an img element cannot send a header of its own. The
  // address already has its path as a query, hence the '&'.
  const response = await fetch(`${address}&inline=true&Authorization=Basic-${server.token}`)
  expect(response.headers.get('content-type')).toBe('image/png')
  expect(Buffer.from(await response.arrayBuffer())).toEqual(pixel)
  expect((await fetch(address)).status).toBe(401)

  // Opened as a page it could hold a form that a click sends in the name of whoever looks at it.
  expect(response.headers.get('content-security-policy')).toMatch(/^sandbox;.* form-action 'none'$/)
  // A browser sends the origin 'null' from a sandboxed page. Cookies are shared by all ports of a
  // host, so the port in the name keeps servers on one machine apart.
  const headers = { cookie: `velmora-${new URL(server.url).port}=${server.token}`, origin: 'null' }
  const sent = await fetch(`${server.url}/share`, { method: 'POST', headers, body: new URLSearchParams() })
  expect(sent.status).toBe(403)

  const { id } = await server.newDrawing()
  const image = await server.ask(fileEndpoints.insertImage, { body: { drawingId: id, path } })
  const md5 = createHash('md5').update(pixel).digest('hex')
  expect(image.body?.result.md5).toBe(md5)
  expect((await server.ask(fileEndpoints.images, { path: { id } })).body).toEqual([{ path, md5 }])
})

test('no path leads out of the folder', async () => {
  // The link lies inside the folder but leads to its parent, so 'link/secret.png' has no '..' in
  // it and still names a file outside.
  symlinkSync(server.dataDir, join(server.dataDir, 'files/link'))
  // The file has to exist, or a 404 would prove nothing.
  writeFileSync(join(server.dataDir, 'secret.png'), 'secret')
  const paths = [
    '../secret.png',
    '/../secret.png',
    'link/secret.png',
    join(server.dataDir, 'secret.png'),
    '..',
    '',
    'a\0b',
  ]
  for (const path of [...paths, 'image-2d-file/../../secret.png', '..%2Fsecret.png']) {
    const { status } = await server.ask(fileEndpoints.fileByPath, { query: { path } })
    // The path is part of the compared text so that a failure tells which one got through.
    expect(`${path} ${status}`).toBe(`${path} 404`)
  }
  expect((await upload('a.png', '../outside')).status).toBe(400)
  // fetch resolves plain '..' parts before it sends an address, but leaves '..%2f' as it is, so
  // this one reaches the server unchanged.
  expect((await fetch(`${server.url}/app/static/..%2f..%2f..%2f..%2fetc/passwd`)).status).toBeGreaterThanOrEqual(400)
})

test('the pages, their fonts, and what is not there yet', async () => {
  const get = async (path: string) => (await fetch(server.url + path)).text()
  // The folder holds no editor.html: the content of index.html is answered, whatever the query
  // says.
  expect(await get('/editor.html?key=editor&drawing=3')).toBe('the editor')
  expect(await get('/app/static/fonts/txt.ttf')).toBe('a font')
  const refused = await fetch(`${server.url}/uie/api/v1.0/sdk/dwg/import/drawing/me`, { method: 'POST', body: 'x' })
  expect([refused.status, await refused.json()]).toMatchObject([501, { error: { code: 'NOT_AVAILABLE' } }])
  expect(await (await fetch(`${server.url}/api/nothing`)).json()).toMatchObject({ error: { code: 'NOT_FOUND' } })
})

test('browsers keep built files for good, and ask for everything else again', async () => {
  const kept = async (path: string) => (await fetch(server.url + path)).headers.get('cache-control')
  // A built file has a mark in its name that changes with its content, so a copy can be kept
  // without asking; a font keeps its name and must be asked for again.
  expect(await kept('/assets/editor-1a2b.js')).toContain('immutable')
  expect(await kept('/app/static/fonts/txt.ttf')).toBe('no-cache')
  // The disk is asked once for all people.
  rmSync(join(pagesDir, 'assets/editor-1a2b.js'))
  // The file is gone from the disk by now, so the bytes and their type come from the memory of the
  // server.
  const again = await fetch(`${server.url}/assets/editor-1a2b.js`)
  expect([await again.text(), again.headers.get('content-type')]).toEqual([
    'a script',
    'text/javascript; charset=utf-8',
  ])
  expect((await fetch(`${server.url}/assets/editor-9z.js`)).status).toBe(404)
})

test('fonts and symbols of the server', async () => {
  // Without recursive this throws if the folder is there already, so no earlier test may create
  // it.
  mkdirSync(join(server.dataDir, 'files/fonts'))
  writeFileSync(join(server.dataDir, 'files/fonts/Plan.ttf'), 'a font')
  const { body: fonts } = await server.ask(fileEndpoints.fonts, { query: { isSystem: true } })
  expect(fonts).toEqual({ private: [], company: [], system: [expect.objectContaining({ name: 'Plan.ttf' })] })
  expect((await server.ask(fileEndpoints.fileByPath, { query: { path: fonts?.system[0].path } })).status).toBe(200)

  const symbol = { id: `s:25:${'0f'.repeat(16)}`, name: 'Frame', nestedEntities: [] }
  const { token } = await server.addUser('carl')
  const save = (name: string, by?: string) =>
    server.ask(symbolEndpoints.saveSymbols, { body: [{ ...symbol, name }], token: by })
  expect((await save('Frame')).status).toBe(200)
  // The first account to save the id owns it; another one cannot overwrite it.
  expect((await save('Taken over', token)).status).toBe(403)
  const found = await server.ask(symbolEndpoints.symbols, {
    body: { ids: [symbol.id, `u:1:${'00'.repeat(16)}`] },
    token,
  })
  // The second account may read the symbol, still under its first name, and the unknown id is left
  // out instead of leaving a gap.
  expect(found.body).toEqual([symbol])
})
