/**
 * Lets the disciplines draw their work on the plan of the sample house, with the program's own objects, and stores what comes
 * of it beside each sample. To be run when the house, a design in `samplePlans/` or what objects store has changed:
 *
 *   node scripts/program.mjs scripts/samplePlans.ts [water structure ventilation]
 */
import { writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { getOrderIndex, getTypeCode } from '#common/ids.ts'
import type { Feature } from '#common/feature.ts'
import { configureApi } from '#database/api/apiService.ts'
import { openServices } from '#server/services.ts'
import type { Pen } from '#server/sample/pen.ts'
import { drawNew } from '#server/sample/sample.ts'
import { ADDED, OF_PLAN, type StoredPlan } from '#server/sample/stored.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { startTestServer } from '#testing/server.ts'
import type { Draw } from './samplePlans/step.ts'

interface Design {
  ratio: number
  /** The plan on which it is drawn, as the sample has it. */
  base: (pen: Pen, drawingId: string) => void
  steps: readonly Draw[]
}

/** The program runs bundled, two folders below. */
const root = resolve(import.meta.dirname, '../..')
const designs = import.meta.glob<{ default: Design }>('./samplePlans/*/design.ts', { eager: true })
const features = Object.values(
  import.meta.glob<{ default: Feature }>('/src/{database,commands,plugins}/**/feature.ts', { eager: true }),
).map((module) => module.default)

type Stored = Record<string, unknown> & { id: string }

/** Without the shapes that windows make of the parameters by themselves, with the letters that they have. */
function essential(records: readonly Stored[]): Stored[] {
  const made = new Set(records.filter(({ anonymous }) => anonymous).map(({ id }) => id))
  return records.flatMap(({ extractId, ...record }) => {
    if (made.has(record.id) || made.has(String(record.parent_id))) return []
    return extractId && !made.has(String(extractId)) ? { ...record, extractId } : record
  })
}

/** What differs in the plan itself, and what is new. */
function difference(before: readonly Stored[], after: readonly Stored[], drawingId: string): StoredPlan {
  const known = new Map(before.map((record) => [record.id, JSON.stringify(record)]))
  const fresh = after.filter(({ id }) => !known.has(id)).sort((a, b) => getOrderIndex(a.id) - getOrderIndex(b.id))
  const places = new Map(fresh.map(({ id }, i) => [id, `${getTypeCode(id)}:${ADDED}:${i}`]))
  const hash = drawingId.split(':')[1]
  const relative = <T>(value: T): T =>
    JSON.parse(
      JSON.stringify(value)
        .replace(new RegExp(`\\d+:${hash}:\\d+`, 'g'), (id) => places.get(id) ?? id)
        .replaceAll(`:${hash}`, `:${OF_PLAN}`),
    )
  const changes = after.flatMap((record) => {
    const former = known.get(record.id)
    if (!former || former === JSON.stringify(record)) return []
    const old = JSON.parse(former)
    const news = Object.entries(record).filter(([key, value]) => JSON.stringify(old[key]) !== JSON.stringify(value))
    const place = before.findIndex(({ id }) => id === record.id) - 1
    if (place < 0) throw new Error('The layer "0" has changed')
    return [[place, relative(Object.fromEntries(news))]]
  })
  return { changes: Object.fromEntries(changes), added: fresh.map(relative) }
}

/** An object a line. */
function written({ changes, added }: StoredPlan): string {
  const changed = Object.entries(changes).map(([place, attrs]) => `${JSON.stringify(place)}: ${JSON.stringify(attrs)}`)
  const objects = added.map((record) => JSON.stringify(record))
  return `{"changes": {\n${changed.join(',\n')}\n}, "added": [\n${objects.join(',\n')}\n]}\n`
}

const wanted = process.argv.slice(2)
const server = await startTestServer()
configureApi({ gateway: server.url, token: () => server.token })
const services = openServices(server.dataDir)
const owner = services.accounts.find('owner')
if (!owner) throw new Error('The server has no owner')
for (const [path, { default: design }] of Object.entries(designs)) {
  const key = path.split('/').at(-2) as string
  if (wanted.length && !wanted.includes(key)) continue
  const { ratio, base, steps } = design
  const holder = drawNew(services.drawings, owner, { name: key, ratio, draw: base })
  const records = async () => {
    let text = ''
    for await (const chunk of services.drawings.lines(holder)) text += chunk
    const [, ...lines] = text.trim().split('\n')
    return lines.map((line): Stored => JSON.parse(line))
  }
  const before = await records()
  const client = await openHeadless({ ...server, drawingId: holder.id, features, socket: false })
  for (const [i, step] of steps.entries()) {
    const transaction = client.transaction()
    await step(transaction)
    await transaction.commit(`step ${i}`, undefined, undefined, true)
  }
  const plan = difference(before, essential(await records()), holder.id)
  client.close()
  writeFileSync(join(root, 'server/sample', key, 'plan.json'), written(plan))
  console.log(`${key}: ${plan.added.length} objects, ${Object.keys(plan.changes).length} changes of the plan`)
}
services.close()
await server.close()
process.exit(0)
