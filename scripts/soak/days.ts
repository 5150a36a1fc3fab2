/**
 * Two people work in one drawing as fast as they can, for as many steps as a day has, in each discipline. Nothing that
 * they do may be refused, and in the end both windows must hold what a new one does.
 *
 *   npm run soak -- days --only risers --seed 7 --steps 4000 --people 3
 */
import { parseArgs } from 'node:util'
import { disciplines } from '#testing/networks/disciplines.ts'
import { workFast } from '#testing/networks/fastWork.ts'
import { startTestServer } from '#testing/server.ts'

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    /** In all drawings together. */
    steps: { type: 'string', default: '4000' },
    only: { type: 'string' },
    people: { type: 'string', default: '2' },
  },
})
const seed = Number(values.seed ?? Math.floor(Math.random() * 1e6))
const chosen = disciplines.filter(({ name }) => !values.only || values.only === name)
const steps = Math.ceil(Number(values.steps) / chosen.length)

const server = await startTestServer()
let failed = 0
for (const discipline of chosen) {
  const begun = Date.now()
  const { faults } = await workFast(server, discipline, { seed, steps, people: Number(values.people) })
  failed += faults.length
  console.log(
    `${discipline.name}: ${steps} steps in ${Math.round((Date.now() - begun) / 1000)} s, ${faults.length} faults`,
  )
  for (const fault of faults.slice(0, 5)) console.log(`  ${fault}`)
}
await server.close()
console.log(`Seed ${seed}: ${failed} faults`)
process.exit(failed ? 1 : 0)
