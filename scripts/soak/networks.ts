/**
 * Changes pipes, ducts, wires, trays, beams and columns at random, and works out by itself after each step what is
 * written beside them and where they meet. Of each round that goes wrong it tells the fewest steps that still do.
 *
 *   npm run soak -- networks --only water --seed 1 --rounds 100 --steps 40 --people 2
 */
import { parseArgs } from 'node:util'
import { setNotifier } from '#common/program/notify.ts'
import { disciplines } from '#testing/networks/disciplines.ts'
import { shortest, stepsOf, tellFault, tryNetwork } from '#testing/networks/trial.ts'
import { startTestServer } from '#testing/server.ts'

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    rounds: { type: 'string', default: '20' },
    steps: { type: 'string', default: '40' },
    /** One discipline; without it all. */
    only: { type: 'string' },
    /** Each takes back his own steps, beside what the other one does. */
    people: { type: 'string', default: '1' },
    /** Tells what a fault comes from; takes a while for each. */
    shrink: { type: 'string', default: 'yes' },
  },
})
const first = Number(values.seed ?? Math.floor(Math.random() * 1e6))
const rounds = Number(values.rounds)
setNotifier({ tell: () => undefined, ask: async () => undefined })

const server = await startTestServer()
const found = new Map<string, number>()
const begun = Date.now()
for (const discipline of disciplines.filter(({ name }) => !values.only || values.only === name))
  for (let seed = first; seed < first + rounds; seed++) {
    const steps = stepsOf(discipline, seed, Number(values.steps), Number(values.people))
    const fault = await tryNetwork(server, discipline, steps)
    if (!fault) continue
    const name = `${discipline.name}, ${fault.check}`
    found.set(name, (found.get(name) ?? 0) + 1)
    console.log(`\nSeed ${seed}, step ${fault.index + 1}`)
    const least = values.shrink === 'yes' ? await shortest(server, discipline, steps, fault) : { fault, steps: [] }
    console.log(tellFault(least.fault, discipline, least.steps))
  }
await server.close()
console.log(`\n${rounds} rounds from seed ${first} in ${Math.round((Date.now() - begun) / 1000)} s`)
for (const [check, count] of found) console.log(`${check}: false in ${count}`)
process.exit(found.size ? 1 : 0)
