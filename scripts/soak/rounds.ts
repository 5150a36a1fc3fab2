/**
 * Three to five people change one drawing, and all of them take everything back, in whatever order: then the drawing has to
 * be as it was. Tells the fewest deeds after which it isn't.
 *
 *   npm run soak -- rounds --scene water --seed 7 --rounds 100 --steps 5
 */
import { parseArgs } from 'node:util'
import { type Round, roundOf, tellRound, Trials } from '#testing/pairs/pairs.ts'
import { scenes } from '#testing/scenes/scenes.ts'
import { startTestServer } from '#testing/server.ts'

const { values } = parseArgs({
  options: {
    scene: { type: 'string' },
    seed: { type: 'string' },
    rounds: { type: 'string', default: '20' },
    steps: { type: 'string', default: '5' },
  },
})
const seed = Number(values.seed ?? Math.floor(Math.random() * 1e6))

/** Leaves out one deed after the other as long as something is still wrong. */
async function shortest(trials: Trials, round: Round): Promise<Round> {
  for (let i = round.deeds.length - 1; i >= 0; i--) {
    const less = { ...round, deeds: round.deeds.filter((_, k) => k !== i) }
    if (less.deeds.length && (await trials.tryRound(less))) return shortest(trials, less)
  }
  return round
}

const server = await startTestServer()
let failed = 0
for (const scene of scenes.filter(({ name }) => !values.scene || name === values.scene)) {
  const trials = await Trials.of(server, scene)
  let wrong = 0
  for (let i = 0; i < Number(values.rounds); i++) {
    const round = roundOf(scene, seed + i, 3 + (i % 3), Number(values.steps))
    if (!(await trials.tryRound(round))) continue
    wrong++
    const least = await shortest(trials, round)
    console.log(`${scene.name}, seed ${seed + i}: ${await trials.tryRound(least)}\n  ${tellRound(least)}`)
  }
  console.log(`${scene.name}: ${wrong} of ${values.rounds} rounds are false`)
  failed += wrong
}
await server.close()
process.exit(failed ? 1 : 0)
