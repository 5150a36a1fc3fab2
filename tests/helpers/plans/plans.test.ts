import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../server.ts'
import { trialOf } from './steps.ts'
import { tellFault, tryPlan } from './trial.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

// Many steps on a busy machine take their time. `npm run soak -- plans --people P --seed N --rounds 1` tells the fewest steps of one that fails.
test.each([
  [3, 1],
  [6, 1],
  [9, 1],
  [8, 2],
  [18, 2],
  [224, 2],
  [235, 2],
])(
  'a plan that is changed at random states no false figure: round %i, people %i',
  async (seed, people) => {
    const trial = trialOf(seed, 30, people)
    const fault = await tryPlan(server, trial)
    expect(fault && tellFault(fault, trial)).toBeUndefined()
  },
  180_000,
)
