import type { TestServer } from '../server.ts'
import { type Condition, differences, Plan, type Seen } from './plan.ts'

/** Ordinary work, step after step. */
export type Work = Readonly<Record<string, (plan: Plan) => Promise<unknown>>>

export const conditions: Readonly<Record<string, Condition>> = {
  'turned by 30°': { turn: 30 },
  'turned by 45°': { turn: 45 },
  'turned by 90°': { turn: 90 },
  'at site coordinates': { shift: { x: 40_000_123.4, y: 31_000_456.7 } },
  'turned at site coordinates': { turn: 30, shift: { x: 40_000_123.4, y: 31_000_456.7 } },
  'moved there meanwhile': { shift: { x: 40_000_123.4, y: 31_000_456.7 }, isMeanwhile: true },
  // The other way round upright texts would be read from the other side.
  'turned meanwhile': { turn: -30, isMeanwhile: true },
  'in a block meanwhile': { isPacked: true, isMeanwhile: true },
  'moved in a block meanwhile': { isPacked: true, shift: { x: 20_000, y: 3000 }, isMeanwhile: true },
  'turned in a block meanwhile': { isPacked: true, turn: -30, isMeanwhile: true },
  'in an open block meanwhile': { isOpen: true, isMeanwhile: true },
  'mirrored and back meanwhile': { isMirrored: true, isMeanwhile: true },
  'at 1:50': { ratio: 50 },
}

/** What one sees after each step. */
async function record(server: TestServer, work: Work, condition: Condition = {}): Promise<Map<string, Seen[]>> {
  const plan = await Plan.open(server, condition)
  const found = new Map<string, Seen[]>()
  try {
    const steps = Object.entries(work)
    const moment = condition.isMeanwhile ? Math.floor(steps.length / 2) : 0
    for (const [i, [name, step]] of steps.entries()) {
      if (i === moment) await plan.layElsewhere(condition)
      await step(plan)
      if (i === steps.length - 1) await plan.finish()
      found.set(name, plan.see())
    }
    return found
  } finally {
    plan.close()
  }
}

/** After which step somebody who opens the drawing anew sees another plan. */
export async function reopen(server: TestServer, work: Work): Promise<Difference[]> {
  const plan = await Plan.open(server, {})
  const found: Difference[] = []
  let known = new Set<string>()
  try {
    for (const [name, step] of Object.entries(work)) {
      await step(plan)
      const lines = differences(plan.see(), await plan.seeAnew(), true)
      const fresh = lines.filter((line) => !known.has(line))
      if (fresh.length) found.push({ condition: 'opened anew', step: name, lines: fresh })
      known = new Set(lines)
    }
    return found
  } finally {
    plan.close()
  }
}

export interface Difference {
  condition: string
  step: string
  lines: readonly string[]
}

/** Does the same work as usual and under each condition, and tells after which step the plan is another one. */
export async function compare(server: TestServer, work: Work, names: readonly string[]): Promise<Difference[]> {
  const usual = await record(server, work)
  const found: Difference[] = []
  for (const condition of names) {
    const { ratio } = conditions[condition]
    // What has a size on paper lies elsewhere beside the model then.
    const isPlaced = ratio === undefined
    const now = await record(server, work, conditions[condition])
    let known = new Set<string>()
    for (const [step, seen] of usual) {
      const lines = differences(seen, now.get(step) ?? [], isPlaced)
      const fresh = lines.filter((line) => !known.has(line))
      if (fresh.length) found.push({ condition, step, lines: fresh })
      known = new Set(lines)
    }
  }
  return found
}
