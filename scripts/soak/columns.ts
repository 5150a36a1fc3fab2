/**
 * Draws calculated columns at random, close together, turned, in one book or in two that are merged, lets the program make
 * their table, and works out by itself whether each column gets what its texts ask.
 *
 *   npm run soak -- columns --seed 1 --rounds 100
 */
import { parseArgs } from 'node:util'
import { setNotifier } from '#common/program/notify.ts'
import { buildingOf, tellBuilding, tryColumns } from '#testing/networks/books.ts'
import { startTestServer } from '#testing/server.ts'

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    rounds: { type: 'string', default: '100' },
  },
})
const first = Number(values.seed ?? Math.floor(Math.random() * 1e6))
const rounds = Number(values.rounds)
setNotifier({ tell: () => undefined, ask: async () => undefined })

const server = await startTestServer()
const begun = Date.now()
let wrong = 0
let unknown = 0
for (let seed = first; seed < first + rounds; seed++) {
  const building = buildingOf(seed)
  const { weak, unread } = await tryColumns(server, building)
  // Where texts stand between two columns the program may say that it doesn't know.
  unknown += unread.length
  if (weak.length) wrong++
  if (weak.length || unread.length)
    console.log(`\nSeed ${seed}: ${[...weak, ...unread].join('\n')}\n${tellBuilding(building)}`)
}
await server.close()
const seconds = Math.round((Date.now() - begun) / 1000)
console.log(
  `\n${rounds} rounds from seed ${first} in ${seconds} s: ${wrong} with weak columns, ${unknown} columns unread`,
)
process.exit(wrong ? 1 : 0)
