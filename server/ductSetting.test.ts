/*
 * Runs the duct setting endpoints against a started server: two writes are accepted, two refused,
 * and the last read shows that the refused ones left the stored text alone.
 */
import { expect, test } from 'vitest'
import { ductSettingEndpoints } from '#common/protocol/ductSetting.ts'
import { startTestServer } from '#testing/server.ts'

test('each account has its duct setting; what is no JSON or too long is refused and changes nothing', async () => {
  const server = await startTestServer()
  const ask = () => server.ask(ductSettingEndpoints.ductSetting, {})
  const put = (ductSetting: string) => server.ask(ductSettingEndpoints.setDuctSetting, { body: { ductSetting } })
  expect((await ask()).body).toEqual({ result: {} })
  const difference = { systemLayers: { 0: { layers: { 0: { layerName: 'A "duct"' } } } } }
  await put('{}')
  await put(JSON.stringify(difference))
  expect((await put('{"systemLayers":')).status).toBe(422)
  // JSON.stringify adds two quotes, so the setting is 1,048,578 characters long.
  expect((await put(JSON.stringify('x'.repeat(1024 * 1024)))).status).toBe(413)
  const { result } = (await ask()).body
  // The text read back wraps the accepted object in data, and the '{}' written before it is gone.
  expect(JSON.parse(result.ductSetting as string)).toEqual({ data: difference })
  await server.close()
})
