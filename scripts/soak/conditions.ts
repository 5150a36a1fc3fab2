/**
 * Does ordinary work as usual, and again in a plan that is turned, far from the origin or at another scale. What one sees
 * has to be the same in the plan's own frame, and after each step for whoever opens the drawing anew.
 *
 *   npm run soak -- conditions --only ducts
 */
import { parseArgs } from 'node:util'
import { setNotifier } from '#common/program/notify.ts'
import { architectureWork } from '#testing/conditions/architecture.ts'
import { ductWork } from '#testing/conditions/ducts.ts'
import { electricalWork } from '#testing/conditions/electrical.ts'
import { heatingWork } from '#testing/conditions/heating.ts'
import { structureWork } from '#testing/conditions/structure.ts'
import { compare, conditions, reopen } from '#testing/conditions/trial.ts'
import { waterWork } from '#testing/conditions/water.ts'
import { startTestServer } from '#testing/server.ts'

/** Of each step. */
const MOST_LINES = 8
const works = {
  architecture: architectureWork,
  ducts: ductWork,
  heating: heatingWork,
  electrical: electricalWork,
  water: waterWork,
  structure: structureWork,
}

const { values } = parseArgs({ options: { only: { type: 'string' } } })
setNotifier({ tell: () => undefined, ask: async () => undefined })
const server = await startTestServer()
let count = 0
for (const [name, work] of Object.entries(works).filter(([name]) => !values.only || values.only === name))
  for (const { condition, step, lines } of [
    ...(await reopen(server, work)),
    ...(await compare(server, work, Object.keys(conditions))),
  ]) {
    count++
    console.log(`\n${name}, ${condition}, after "${step}": ${lines.length} differences`)
    console.log(lines.slice(0, MOST_LINES).join('\n'))
  }
await server.close()
console.log(count ? `\n${count} steps differ` : '\nNo difference')
process.exit(count ? 1 : 0)
