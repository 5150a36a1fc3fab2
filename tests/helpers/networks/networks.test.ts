import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { startTestServer, type TestServer } from '../server.ts'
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
