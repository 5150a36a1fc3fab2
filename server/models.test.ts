/*
 * Checks models from the upload to the viewer's data: how a file's kind is recognised, how forms
 * are read, and what the endpoints and joined pages answer. Apart from the direct calls of
 * modelKindOf and readFormFile, the tests talk to one server that is started once for all of them.
 * What a test stores stays there for the later ones, so models are looked up by name, and the
 * tests that add coordinate systems and reference objects use different samples, Box and Fitting.
 */
import { Readable } from 'node:stream'
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  modelEndpoints,
  type ReferenceCSData,
  type ReferenceObjData,
  REFERENCES_CHANGED,
} from '#common/protocol/models.ts'
import { findModel, listModels } from '#testing/models.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { readFormFile } from './formFile.ts'
import { modelKindOf } from './routes/models.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const bytes = (text: string) => new TextEncoder().encode(text)
/**
 * A binary STL has 80 bytes of header, the number of triangles as a little-endian 32-bit integer,
 * and 50 bytes for each triangle. Two triangles make 84 + 100 = 184 bytes, here all zero but for
 * the number.
 */
const binaryStl = (triangles: number) => {
  const file = new Uint8Array(84 + 50 * triangles)
  new DataView(file.buffer).setUint32(80, triangles, true)
  return file
}

// modelKindOf gets the bytes alone, without a file name. The file of several bodies has 184 + 134
// bytes though its first number speaks of two triangles, so a longer file must pass; the one cut
// to 150 bytes is shorter than its number demands and must not. "very nice models" begins with a v
// like an OBJ's corner, but no coordinates follow.
test.each([
  { what: 'a GLB', file: bytes('glTF\x02\0\0\0'), kind: 'glb' },
  { what: 'a binary STL', file: binaryStl(2), kind: 'stl' },
  { what: 'a binary STL of several bodies', file: Buffer.concat([binaryStl(2), binaryStl(1)]), kind: 'stl' },
  { what: 'a binary STL that was cut off', file: binaryStl(2).subarray(0, 150), kind: undefined },
  { what: 'an STL of text', file: bytes('solid part\n facet normal 0 0 1\n'), kind: 'stl' },
  { what: 'an OBJ', file: bytes('# made by hand\no part\nv 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\n'), kind: 'obj' },
  { what: 'a picture', file: bytes('\x89PNG\r\n\x1a\n\0\0'), kind: undefined },
  { what: 'any text', file: bytes('very nice models'), kind: undefined },
  { what: 'nothing', file: bytes(''), kind: undefined },
])('$what is known by what it holds', ({ file, kind }) => expect(modelKindOf(file)).toBe(kind))

/**
 * The cookie's name contains the server's port. An empty string isn't replaced by the default, so
 * passing '' uploads as a stranger. Redirects aren't followed, or the 303 would be hidden behind
 * the list's own answer.
 */
const upload = (name: string, text: string, cookie = `velmora-${new URL(server.url).port}=${server.token}`) => {
  const body = new FormData()
  body.set('file', new File([text], name))
  return fetch(`${server.url}/models`, { method: 'POST', body, headers: { cookie }, redirect: 'manual' })
}

test('an uploaded file is listed and comes back as it was; what is none is refused', async () => {
  const file = 'v 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\n'
  expect((await upload('My <b>part.obj', file)).status).toBe(303)
  expect((await upload('part.obj', 'no model')).status).toBe(422)
  expect((await upload('part.obj', file, '')).status).toBe(401)
  // The page holds the name escaped, and without its ending, while the endpoint below answers it
  // as it was typed. The text is plain ASCII, so its length is also its size in bytes.
  const id = await findModel(server, 'My &lt;b&gt;part')
  const { body } = await server.ask(modelEndpoints.model, { path: { id } })
  expect(body.result).toEqual({ id, name: 'My <b>part', kind: 'obj', size: file.length })
  expect((await server.ask(modelEndpoints.modelContent, { path: { id } })).body).toBe(file)
})

test('a file that comes in many pieces is kept as it was', async () => {
  // Longer than a piece, and with what looks like a border in it.
  const file = `v 0 0 0\r\n--\r\n------\r\n${'v 1 0 0\n'.repeat(400_000)}`
  // About 3.2 million bytes, sent as a real form by fetch.
  expect((await upload('large.obj', file)).status).toBe(303)
  const { body } = await server.ask(modelEndpoints.modelContent, { path: { id: await findModel(server, 'large') } })
  // Compared beforehand, so that a failure reports a mere false and not millions of characters.
  expect(String(body) === file).toBe(true)

  // The cuts fall inside a header's name, inside the empty line before the content and inside the
  // line break before the closing border. The reader must hold back the \r after x until the next
  // piece shows that it belongs to the border, yet give out \r\n-- as content because x follows
  // it. In the file name, %22 stands for a quotation mark.
  const parts = [
    ...['--edge\r\nContent-Dispo', 'sition: form-data; name="file"; filename="a%22b.obj"\r\n\r', '\nv 0 0'],
    ...[' 0\r\n--', 'x\r', '\n--edge', '--\r\n'],
  ]
  const form = await readFormFile(
    Readable.from(parts.map((text) => Buffer.from(text))),
    'multipart/form-data; boundary=edge',
  )
  let content = ''
  for await (const piece of form.bytes) content += Buffer.from(piece).toString()
  expect([form.name, content]).toEqual(['a"b.obj', 'v 0 0 0\r\n--x'])
})

test('a new server has samples, which are no drawings', async () => {
  const names = [...(await listModels(server)).keys()]
  expect(names).toEqual(expect.arrayContaining(['Fitting', 'Plate with hole']))
  const { body } = await server.ask(modelEndpoints.modelContent, { path: { id: await findModel(server, 'Box') } })
  expect(body).toMatchObject({ name: 'Box', triangulations: expect.anything() })
  // A drawing has an id too, but the endpoint for models must not find it.
  const { status } = await server.ask(modelEndpoints.model, { path: { id: (await server.newDrawing()).id } })
  expect(status).toBe(404)
})

test('one coordinate system is in use, whoever chose it last', async () => {
  const path = { id: await findModel(server, 'Box') }
  const system = (name: string, applied: boolean) => ({ name, applied, ucsType: 1 }) as ReferenceCSData
  const add = (body: unknown) => server.ask(modelEndpoints.addCoordinateSystem, { path, body: body as ReferenceCSData })
  const { body: first } = await add(system('WCS', true))
  await add(system('UCS_1', true))
  // Answers the names of all systems in use, so that two at once would show up as well.
  const inUse = async () => {
    const { body } = await server.ask(modelEndpoints.coordinateSystems, { path })
    return body.result.filter(({ applied }) => applied).map(({ name }) => name)
  }
  expect(await inUse()).toEqual(['UCS_1'])
  // The identifier of WCS, which was added first and then displaced by UCS_1. Applying it again
  // displaces UCS_1 in turn, and deleting it puts nothing in its place.
  const record = first.result
  await server.ask(modelEndpoints.changeCoordinateSystem, { path: { ...path, record }, body: system('WCS', true) })
  expect(await inUse()).toEqual(['WCS'])
  await server.ask(modelEndpoints.deleteCoordinateSystem, { path: { ...path, record } })
  expect(await inUse()).toEqual([])

  expect((await add({ name: 'Long', text: 'x'.repeat(70_000) })).status).toBe(413)
  // Sent by hand, since JSON.stringify would write an infinite number as null. JSON.parse reads
  // 1e999 as Infinity, which has to be refused.
  const endless = await fetch(`${server.url}/${modelEndpoints.addCoordinateSystem.path.replace(':id', path.id)}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${server.token}`, 'content-type': 'application/json' },
    body: '{"name":"Endless","matrix":[1e999]}',
  })
  expect(endless.status).toBe(400)
})

test('other pages that show a model hear of changed reference objects, and of a refused one nobody does', async () => {
  const path = { id: await findModel(server, 'Fitting') }
  const [own, other] = await Promise.all(['own', 'other'].map((sessionId) => server.join(path.id, { sessionId })))
  // Takes the first message of each page before anything is changed, so both have joined by then.
  await Promise.all([own.next(), other.next()])
  const add = (sessionId: string, name: string) =>
    server.ask(modelEndpoints.addReferenceObject, { path, query: { sessionId }, body: { name } as ReferenceObjData })
  expect((await add('own', '')).status).toBe(400)
  await add('own', 'Point')
  await add('other', 'Axis')
  // Each gets only what the other one did.
  for (const page of [own, other]) {
    // Point is added before Axis, so if a page were told of its own change, 'own' would meet that
    // message first and fail below.
    let message = await page.next()
    // Who has the model open is told as well.
    while ('ready' in message) message = await page.next()
    expect(message).toMatchObject({ commandName: REFERENCES_CHANGED, sessionId: page === own ? 'other' : 'own' })
    page.socket.close()
  }
})
