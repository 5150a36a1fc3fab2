/*
 * Copies layer standards as a user and as the one who looks after the server, and checks who sees
 * and who changes each copy. The steps build on each other: both copies are made first, then
 * listed, then changed, on one server that is started for the file.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { standardEndpoints } from '#common/protocol/standards.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

test('everybody copies standards; each is changed by whoever it belongs to', async () => {
  const { copyLayerStandard, layerStandard, layerStandards, updateLayerStandard } = standardEndpoints
  const { token } = await server.addUser('anna')
  const system = ['1', '2000002', '3', '4', '5', '7']
  const listed = async (asking: string, module?: number) => {
    const { body } = await server.ask(layerStandards, { query: { module }, token: asking })
    return body.map(({ id }) => id)
  }
  expect(await listed(token)).toEqual(system)
  const copy = (name: string, type: 'PRIVATE' | 'COMPANY', asking = token) =>
    server.ask(copyLayerStandard, { body: { source: '2000002', name, type }, token: asking })
  // The spaces around the name are dropped, and the module comes from the source that was copied.
  const { body: own } = await copy(' Mine ', 'PRIVATE')
  expect(own).toMatchObject({ name: 'Mine', owner: 'anna', module: 2 })
  expect((await copy('Ours', 'COMPANY')).status).toBe(403)
  const { body: company } = await copy('Ours', 'COMPANY', server.token)
  expect(await listed(token, 2)).toEqual([own.id, company.id, '2000002'])
  // Anna's private copy is missing even from the list of whoever looks after the server.
  expect(await listed(server.token, 2)).toEqual([company.id, '2000002'])

  // The field `more` is unknown to the protocol: the change is accepted, but the field must not
  // come back when the standard is read.
  const items = [{ ...own.items[0], name: 'Walls', color: '3', more: 'left out' }]
  const change = (id: string, asking: string) =>
    server.ask(updateLayerStandard, { path: { id }, body: { items }, token: asking })
  // Somebody else's private standard answers 404, as if it did not exist; one that the asker can
  // see but not change answers 403. Standard `1` belongs to the program, so nobody here may change
  // it.
  const answers = [
    [own.id, token, 200],
    [own.id, server.token, 404],
    [company.id, token, 403],
    [company.id, server.token, 200],
    ['1', server.token, 403],
  ] as const
  for (const [id, asking, status] of answers) expect((await change(id, asking)).status).toBe(status)
  const { body: changed } = await server.ask(layerStandard, { path: { id: own.id }, token })
  const { more: _more, ...kept } = items[0]
  expect(changed.items).toEqual([kept])
  const nameless = { path: { id: own.id }, body: { items: [{ ...kept, name: '' }] }, token }
  expect((await server.ask(updateLayerStandard, nameless)).status).toBe(400)
})
