/*
 * Tries the endpoints for stamps, signatures and files over requests to one server that is started
 * once and shared by both tests. What a test leaves behind is therefore there for the next one,
 * and the first test checks whole lists, which hold only while nobody else has added stamps. The
 * second test also writes into the data folder directly, to get a picture past the check at
 * upload.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fileEndpoints } from '#common/protocol/files.ts'
import { stampEndpoints } from '#common/protocol/stamps.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const svg = '<svg xmlns="http://www.w3.org/2000/svg"><circle r="5"/></svg>'
/**
 * The file is called `seal.svg` whatever the content is, so a refusal comes from the content or
 * the name and not from the extension. The extension matters for the second test: storage weighs
 * only what ends in `.svg`.
 */
const form = (content: string, name = 'Office') => {
  const body = new FormData()
  body.set('file', new Blob([content]), 'seal.svg')
  body.set('name', name)
  return body
}

test('everybody uses a stamp; whose it is changes it, or who looks after the server; a signature is for one alone', async () => {
  const { token } = await server.addUser('draughtsman')
  const other = (await server.addUser('surveyor')).token
  const add = (content: string, name?: string) =>
    server.ask(stampEndpoints.importStamp, { body: form(content, name), token })
  // Content that is no picture gives 400; a name of nothing but a space gives 422, though the
  // picture is good.
  expect([(await add('no picture')).status, (await add(svg, ' ')).status]).toEqual([400, 422])
  const stamp = (await add(svg)).body?.result
  const names = async (by?: string) =>
    (await server.ask(stampEndpoints.stamps, { token: by })).body?.result.map(({ name, isOwn }) => [name, isOwn])
  expect([await names(other), await names(token)]).toEqual([[['Office', false]], [['Office', true]]])

  const rename = { query: { stamp_id: stamp?.id, text: 'City' } }
  expect((await server.ask(stampEndpoints.renameStamp, { ...rename, token: other })).status).toBe(403)
  expect((await server.ask(stampEndpoints.renameStamp, { ...rename, token })).status).toBe(200)
  const remove = { query: { stamp_ids: stamp?.id } }
  expect((await server.ask(stampEndpoints.deleteStamp, { ...remove, token: other })).status).toBe(403)
  // Asked without a token, and yet it removes a stamp that the draughtsman added: this is the one
  // who looks after the server.
  expect((await server.ask(stampEndpoints.deleteStamp, remove)).status).toBe(200)
  expect(await names()).toEqual([])

  const folder = (await server.ask(stampEndpoints.addStampFolder, { body: { name: 'Offices' }, token })).body?.result
  const inside = form(svg, 'Lake')
  // The folder's id in the form puts the picture inside it. The list of stamps then shows the
  // folder `Offices` alone; `Lake` appears only when the folder is asked for.
  inside.set('parent_id', folder?.id ?? '')
  await server.ask(stampEndpoints.importStamp, { body: inside, token })
  expect(await names(other)).toEqual([['Offices', false]])
  const listed = () => server.ask(stampEndpoints.stampsInFolder, { path: { id: folder?.id } })
  expect((await listed()).body?.result).toMatchObject([{ name: 'Lake' }])
  const drop = { query: { folder_ids: folder?.id } }
  expect((await server.ask(stampEndpoints.deleteStamp, { ...drop, token: other })).status).toBe(403)
  // The answer is not looked at here. The next check shows the effect: the folder is gone, and so
  // is the stamp in it.
  await server.ask(stampEndpoints.deleteStamp, { ...drop, token })
  expect([await names(), (await listed()).body?.result]).toEqual([[], []])

  const path = (await server.ask(fileEndpoints.uploadFile, { body: form(svg), token })).body?.data
  expect((await server.ask(stampEndpoints.setSignature, { query: { file_id: 'files/none.png' }, token })).status).toBe(
    404,
  )
  await server.ask(stampEndpoints.setSignature, { query: { file_id: path }, token })
  const mine = async (by?: string) => (await server.ask(stampEndpoints.signature, { token: by })).body?.result
  expect([await mine(token), await mine()]).toEqual([{ path }, null])
})

test('a picture that would hang the pages neither comes in nor, when it is there already, goes out', async () => {
  // Each group shows the one before it ten times, and the first shows the rectangle `a-1` ten
  // times. Eight groups make 80 `use` elements in the text, but the last one alone draws 10^8
  // rectangles.
  const uses = Array.from({ length: 8 }, (_, i) => `<g id="a${i}">${`<use href="#a${i - 1}"/>`.repeat(10)}</g>`)
  const bomb = `<svg xmlns="http://www.w3.org/2000/svg"><rect id="a-1"/>${uses.join('')}</svg>`
  const body = form(bomb)
  const sent = [server.ask(stampEndpoints.importStamp, { body }), server.ask(fileEndpoints.uploadFile, { body })]
  for (const { status, body: answer } of await Promise.all(sent))
    expect([status, answer]).toMatchObject([422, { error: { code: 'HEAVY_PICTURE' } }])
  // Written past the upload, so only the check on reading can stop it. Without `recursive` this
  // needs the folder `files` to be there already.
  mkdirSync(join(server.dataDir, 'files/old'))
  writeFileSync(join(server.dataDir, 'files/old/a.svg'), bomb)
  writeFileSync(join(server.dataDir, 'files/old/b.svg'), svg)
  const get = async (path: string) => (await server.ask(fileEndpoints.fileByPath, { query: { path } })).status
  // The light picture is asked for twice, because the second time storage finds its path and time
  // of change among those it has weighed and skips the weighing.
  expect([await get('old/a.svg'), await get('old/b.svg'), await get('old/b.svg')]).toEqual([422, 200, 200])
})
