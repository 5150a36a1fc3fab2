/**
 * Two people change the plan of a house at random: connections break, steps meet, and are taken back and done again.
 * Whenever all is quiet, both windows and a new one must hold the same, and working out once more what follows from the
 * plan must change nothing. Tells the shortest sequence that went wrong.
 *
 *   npm run soak -- colleagues --seconds 60 --seed 7 --deeds 12
 */
import { parseArgs } from 'node:util'
import { setNotifier } from '#common/program/notify.ts'
import { randomDeeds, shortest, tryDeeds } from '#testing/colleagues.ts'
import { randoms } from '#testing/randoms.ts'
import { startTestServer } from '#testing/server.ts'

const { values } = parseArgs({
  options: {
    seconds: { type: 'string', default: '60' },
    seed: { type: 'string' },
    deeds: { type: 'string', default: '12' },
    /** With one the plan alone is tried. */
    people: { type: 'string', default: '2' },
    /** How many faults to look for before it ends. */
    faults: { type: 'string', default: '1' },
  },
})
const seed = Number(values.seed ?? Math.floor(Math.random() * 1e6))
const end = Date.now() + Number(values.seconds) * 1000

setNotifier({ tell: () => undefined, ask: async () => undefined })
const server = await startTestServer()
let rounds = 0
let failed = 0
for (; Date.now() < end && failed < Number(values.faults); rounds++) {
  const deeds = randomDeeds(
    randoms(1 + (((seed + rounds) * 1_103_515) % 2_147_483_646)),
    Number(values.deeds),
    Number(values.people),
  )
  const faults = await tryDeeds(server, deeds)
  if (!faults.length) continue
  failed++
  const few = await shortest(deeds, async (less) => (await tryDeeds(server, less)).length > 0)
  console.log(`Seed ${seed + rounds} fails with`)
  for (const { who, kind, which, where, far } of few)
    console.log(' ', 'ab'[who], kind, ...[which, where, far].map((n) => n.toFixed(3)))
  console.log((await tryDeeds(server, few)).slice(0, 6).join('\n').slice(0, 3000))
}
await server.close()
console.log(`${rounds} rounds from seed ${seed}, ${failed} went wrong`)
process.exit(failed ? 1 : 0)
