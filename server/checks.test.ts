/*
 * Runs the server against a small check service that each test starts for itself, and looks at
 * what comes back through the server's own endpoints. Service and server are closed by
 * onTestFinished, so they also end when an expectation fails.
 */
import { expect, onTestFinished, test } from 'vitest'
import { checkEndpoints } from '#common/protocol/checks.ts'
import { settingEndpoints } from '#common/protocol/settings.ts'
import { startCheckService } from '#testing/checkService.ts'
import { startTestServer } from '#testing/server.ts'

const body = { message: 'Stairs' }

test('questions reach the service with the authorization of the server, and its events come back as they are', async () => {
  const service = await startCheckService(() => ({ isPass: true }))
  onTestFinished(() => service.close())
  const server = await startTestServer({ checkService: service })
  onTestFinished(() => server.close())
  const told = await server.ask(checkEndpoints.startCheckChat, { body })
  // The stream is compared as plain text, so a changed line break or a lost event shows.
  expect([told.status, told.body]).toEqual([
    200,
    'event: created\ndata: {"conversation_id":"c1","chat_id":"0"}\n\nevent: done\ndata: [DONE]\n\n',
  ])
  // These are the ids that the created event above has told.
  const query = { conversation_id: 'c1', chat_id: '0' }
  const { body: messages } = await server.ask(checkEndpoints.checkChatMessages, { query })
  expect(messages?.data?.[1].content).toBe('{"isPass":true}')
  expect((await server.ask(settingEndpoints.systemSetting)).body?.result.archCheck).toBe(true)
})

test.each([
  ['without a service', undefined, 503, 'NO_CHECK_SERVICE'],
  ['with one that refuses', { address: '', authorization: 'wrong' }, 502, 'CHECK_SERVICE_FAILED'],
])('%s a question is answered with the reason', async (_name, wrong, status, code) => {
  const service = await startCheckService(() => ({}))
  onTestFinished(() => service.close())
  // Undefined stays undefined, which starts a server without a service. Otherwise the address is
  // filled in here, as it is known only once the service runs.
  const server = await startTestServer({ checkService: wrong && { ...wrong, address: service.address } })
  onTestFinished(() => server.close())
  const answer = await server.ask(checkEndpoints.startCheckChat, { body })
  expect([answer.status, answer.body]).toMatchObject([status, { error: { code } }])
  // The setting tells whether a service is configured, not whether it accepts the server: it is
  // true even for the wrong authorization.
  expect((await server.ask(settingEndpoints.systemSetting)).body?.result.archCheck).toBe(wrong !== undefined)
})
