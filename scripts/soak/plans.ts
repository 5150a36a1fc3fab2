/**
 * Changes the plan of a house at random, as one person or as several whose connections break, and works out every figure
 * by itself after each step. Of each round that goes wrong it tells the fewest steps that still do.
 *
 *   npm run soak -- plans --seed 1 --rounds 100 --steps 50 --people 2
 */
import { parseArgs } from 'node:util'
import { setNotifier } from '#common/program/notify.ts'
import { trialOf } from '#testing/plans/steps.ts'
import { shortest, tellFault, tryPlan } from '#testing/plans/trial.ts'
import { startTestServer } from '#testing/server.ts'

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    rounds: { type: 'string', default: '100' },
    steps: { type: 'string', default: '50' },
    /** Without it half of the rounds have two. */
    people: { type: 'string' },
    /** Tells what a fault comes from; takes a minute for each. */
    shrink: { type: 'string', default: 'yes' },
  },
})
const first = Number(values.seed ?? Math.floor(Math.random() * 1e6))
const rounds = Number(values.rounds)
setNotifier({ tell: () => undefined, ask: async () => undefined })

const server = await startTestServer()
const found = new Map<string, number>()
const begun = Date.now()
for (let seed = first; seed < first + rounds; seed++) {
  const people = values.people ? Number(values.people) : 1 + (seed % 2)
  const trial = trialOf(seed, Number(values.steps), people)
  const fault = await tryPlan(server, trial)
  if (!fault) continue
  found.set(fault.check, (found.get(fault.check) ?? 0) + 1)
  console.log(`\nSeed ${seed}, ${people === 1 ? 'one person' : `${people} people`}, step ${fault.index + 1}`)
  const least =
    values.shrink === 'yes' ? await shortest(server, trial, fault) : { trial: { ...trial, turns: [] }, fault }
  console.log(tellFault(least.fault, least.trial))
}
await server.close()
console.log(`\n${rounds} rounds from seed ${first} in ${Math.round((Date.now() - begun) / 1000)} s`)
for (const [check, count] of found) console.log(`${check}: false in ${count}`)
process.exit(found.size ? 1 : 0)
