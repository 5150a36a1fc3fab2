import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { startTestServer, type TestServer } from '../server.ts'
import type { Discipline } from './discipline.ts'
import { disciplines } from './disciplines.ts'
import { stepsOf, tellFault, tryNetwork } from './trial.ts'

let server: TestServer
let restore = () => {}
beforeAll(async () => {
  restore = setNotifier({ tell: () => undefined, ask: async () => undefined })
  server = await startTestServer()
})
afterAll(async () => {
  restore()
  await server.close()
})

// `npm run soak -- networks --only NAME --seed N --rounds 1 --steps 25` tells the fewest steps of one that fails.
test.each(disciplines.map((discipline) => [discipline.name, discipline] as const))(
  'what stands on %s and is written beside them follows every change',
  async (_name, discipline) => {
    for (const seed of [1, 2]) {
      const steps = stepsOf(discipline, seed, 25)
      const fault = await tryNetwork(server, discipline, steps)
      expect(fault && tellFault(fault, discipline, steps)).toBeUndefined()
    }
  },
  180_000,
)

test.each([
  ['water', 201],
  ['ducts', 120],
  ['trays', 121],
])('two people change %s, and each takes back his own steps', async (name, seed) => {
  const discipline = disciplines.find((one) => one.name === name) as Discipline
  const steps = stepsOf(discipline, seed, 25, 2)
  const fault = await tryNetwork(server, discipline, steps)
  expect(fault && tellFault(fault, discipline, steps)).toBeUndefined()
})
