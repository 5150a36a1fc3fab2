/*
 * Reads the list of drawings out of the HTML that the server sends, and checks the order of the
 * cards, the line under each name and the samples at the end. One server serves all tests, so
 * drawings of an earlier test stay in the owner's list; the tests look at its beginning or its
 * end. Changes go in as batches, and the command name sent with them decides whether they count.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { allSamples } from './gathered.ts'
import { samplePicture } from './sample/sample.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

async function listOf(token: string): Promise<{ name: string; about: string }[]> {
  const headers = { cookie: `velmora-${new URL(server.url).port}=${token}`, 'accept-language': 'en' }
  const text = await (await fetch(server.url, { headers })).text()
  // Names come out still escaped as in the HTML, while tags within the line below them are
  // dropped.
  return [...text.matchAll(/<b title="([^"]*)">.*?<p class="aside">(.*?)<\/p>/gs)].map(([, name, about]) => ({
    name,
    about: about.replace(/<[^>]*>/g, ''),
  }))
}

const change = (id: string, name: string, commandName: string) =>
  server.commit(id, [{ action: 'update', type: TypeEnum.drawing, payload: { id, name } }], {
    headers: { 'command-name': commandName },
  })

test('the last changed drawing stands first, and what pages do by themselves is no change', async () => {
  const drawings = [await server.newDrawing(), await server.newDrawing(), await server.newDrawing()]
  const ids = drawings.map(({ id }) => id)
  const step = (at: number, commandName: string) => change(ids[at], `Plan ${at}`, commandName)
  const names = async () => (await listOf(server.token)).slice(0, 3).map(({ name }) => name)
  for (const at of [0, 1, 2]) await step(at, 'DrawLineCmd')
  // Both cards fall back to the time of their DrawLineCmd, so the order stays 2, 1, 0. By the last
  // update alone it would be 1, 0, 2.
  await step(0, 'createStandardStyles')
  await step(1, 'buildAnew')
  expect(await names()).toEqual(['Plan 2', 'Plan 1', 'Plan 0'])
  await step(0, 'MoveCmd')
  await step(0, 'createStandardStyles')
  expect(await names()).toEqual(['Plan 0', 'Plan 2', 'Plan 1'])
})

test('cards tell with how many a drawing is shared, and from whom it comes', async () => {
  const { token } = await server.addUser('boris')
  const { id } = await server.newDrawing()
  await change(id, 'Roof & <attic>', 'RenameCmd')
  const form = new URLSearchParams({ drawing: id, account: 'boris', right: 'edit' })
  const cookie = `velmora-${new URL(server.url).port}=${server.token}`
  await fetch(`${server.url}/share`, { method: 'POST', body: form, headers: { cookie }, redirect: 'manual' })
  expect((await listOf(server.token))[0]).toEqual({
    name: 'Roof &amp; &lt;attic&gt;',
    about: expect.stringMatching(/^Today, \d\d:\d\d · shared with 1$/),
  })
  // The whole list is compared: neither the owner's other drawings nor the samples may show up for
  // this account.
  expect(await listOf(token)).toEqual([
    { name: 'Roof &amp; &lt;attic&gt;', about: expect.stringMatching(/ · from owner$/) },
  ])
})

test('each sample stands last, under its own name and with its picture', async () => {
  const shown = (await listOf(server.token)).slice(-allSamples.length)
  const wanted = allSamples.map(({ shown: { en } }) => ({ name: en[0], about: en[1] }))
  // The order of the samples among themselves is left open.
  expect(shown).toEqual(expect.arrayContaining(wanted))
  // Keys are collected, so that a failure names the samples whose picture is missing.
  const missing = allSamples.filter(
    ({ key }) => !existsSync(join(import.meta.dirname, '../public', samplePicture(key))),
  )
  expect(missing).toEqual([])
})
