/*
 * Lets several people edit one drawing on a server that runs for all tests here. The first test
 * gives three disciplines sixty steps each from a fixed seed and expects no faults. The second
 * sets up one clash by hand, in which queued commands come in behind a colleague's line, and
 * compares that window with one opened later.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../server.ts'
import { disciplines } from './disciplines.ts'
import { Draughtsman } from './draughtsman.ts'
import { workFast } from './fastWork.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

// `npm run soak -- days` does it for as many steps as a day has.
test.each(['beams', 'fixtures', 'risers'])(
  'the server takes all that two people do to %s while steps of both are on their way',
  async (name) => {
    const discipline = disciplines.find((one) => one.name === name) as (typeof disciplines)[number]
    const { faults } = await workFast(server, discipline, { seed: 2, steps: 60, people: 2 })
    expect(faults).toEqual([])
  },
  60_000,
)

const symbol = 's:1:extinguisher'
const p = (x: number, y: number) => ({ x, y })

test('what a command adds to a thing after it was queued is there for everybody, though a colleague was first', async () => {
  const { id } = await server.newDrawing()
  const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.5 }]
  const symbols = [{ id: symbol, description: 'Extinguisher', nestedEntities }]
  const [a, b] = [
    await Draughtsman.open(server, id, undefined, symbols),
    await Draughtsman.open(server, id, undefined, symbols),
  ]
  // From here until he comes back, his line and his extinguisher wait, so the line of b gets in
  // before both.
  a.client.leave(true)
  await a.click('drawLine', {}, p(0, 0), p(1000, 0))
  await a.click('layoutExtinguisher', { symbolId: symbol }, p(5000, 5000))
  await b.click('drawLine', {}, p(0, 2000), p(1000, 2000))
  await a.client.comeBack()
  const partsOf = ({ drawing }: Draughtsman) =>
    drawing
      .entities()
      .flatMap((one) => (one.typeName === 'line' ? [] : one.childEntities().map(({ typeName }) => typeName)))
  // Opened last and without commands of its own, it shows what the server holds, which makes it
  // the measure for a.
  const late = await Draughtsman.open(server, id, undefined, symbols)
  expect(partsOf(late)).toEqual(['polylinePlus', 'circle', 'multiText'])
  expect(partsOf(a)).toEqual(partsOf(late))
  for (const person of [a, b, late]) person.close()
})
