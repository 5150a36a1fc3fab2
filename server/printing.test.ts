/*
 * Takes one plot style through its life on a running server: made, read back, changed and listed
 * beside the built-in ones. After that it tries what must be refused, namely a change to the
 * built-in `default` and three malformed styles.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { defaultPens, type PlotStyle, printingEndpoints } from '#common/protocol/printing.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const formOf = (record: object) => {
  const form = new FormData()
  form.set('data', new Blob([JSON.stringify(record)], { type: 'application/json' }))
  return form
}
const create = (record: object) => server.ask(printingEndpoints.createPlotStyle, { body: formOf(record) })

test('plot styles are made, listed and changed; the one that all have stays as it is', async () => {
  const [first, ...pens] = defaultPens()
  // The first pen gets another lineweight and an extra field; the answer must keep the 8 and drop
  // `secret`.
  const plot_data = { plot_styles: [{ ...first, lineweight: 8, secret: 1 }, ...pens] }
  // The name comes back without its outer spaces, and the owner that the body claims is ignored.
  const [made] = (await create({ name: ' thin.ctb ', owner: 'somebody else', plot_data })).body.result as PlotStyle[]
  expect(made).toMatchObject({ name: 'thin.ctb', type: 'private', owner: expect.not.stringMatching('somebody else') })
  expect(made.plot_data.plot_styles[0]).toEqual({ ...first, lineweight: 8 })

  // No name is sent here, so the check below also shows that a partial change keeps the old one.
  const changed = { plot_data: { plot_styles: [first] } }
  await server.ask(printingEndpoints.updatePlotStyle, { path: { id: made.id }, body: changed })
  const { body } = await server.ask(printingEndpoints.plotStyle, { path: { id: made.id } })
  expect(body.result).toMatchObject({ name: 'thin.ctb', ...changed })
  const names = (await server.ask(printingEndpoints.plotStyles)).body.result.map(({ name }: { name: string }) => name)
  expect(names).toEqual(['default.ctb', 'monochrome.ctb', 'thin.ctb'])

  const refused = await server.ask(printingEndpoints.updatePlotStyle, { path: { id: 'default' }, body: changed })
  expect(refused.status).toBe(403)
  // An empty name, a name without plot data, and a pen whose `screen` is a word.
  for (const wrong of [{ name: '' }, { name: 'x' }, { name: 'x', plot_data: { plot_styles: [{ screen: 'dark' }] } }])
    expect((await create(wrong)).status).toBe(400)
})
