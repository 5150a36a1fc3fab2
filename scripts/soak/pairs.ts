/**
 * Two people have one drawing open, and each changes something. Where the order of the two changes doesn't matter, one
 * of them takes his back: then the drawing must look as if only the other had worked; as if both had when he does it
 * again; and as at first when both take theirs back. Tries all pairs of ordinary changes in drawings of all disciplines.
 * Tells each pair after which any window shows something else.
 *
 *   npm run soak -- pairs                                        all of them, by three processes
 *   npm run soak -- pairs --scene ducts --pair "branch,line far away" --mode away
 *   npm run soak -- pairs --objects 5000 --steps 600 --every 25  in a large drawing, on a busy day
 */
import { fork } from 'node:child_process'
import { existsSync } from 'node:fs'
import { parseArgs } from 'node:util'
import { type Fault, modes, tellFaults, Trials } from '#testing/pairs/pairs.ts'
import { scenes } from '#testing/scenes/scenes.ts'
import type { Scene } from '#testing/scenes/scene.ts'
import { startTestServer } from '#testing/server.ts'

const { values } = parseArgs({
  options: {
    /** One drawing; without it all. */
    scene: { type: 'string' },
    /** Names of changes, with a comma between. With one it is tried with all others. */
    pair: { type: 'string' },
    /** connected, away, back or later; see `modes`. */
    mode: { type: 'string' },
    workers: { type: 'string', default: '3' },
    /** How many further objects the drawing has, and how many steps a third person makes before the first undo. */
    objects: { type: 'string', default: '0' },
    steps: { type: 'string', default: '0' },
    /** Only every so manieth pair. */
    every: { type: 'string', default: '1' },
  },
})

/** Nothing that is stored here has to last, so nobody waits for a disk. */
const MEMORY = '/dev/shm'

/** What a process does at a time: two changes in both orders. */
interface Job {
  scene: string
  pair: readonly [string, string]
}
interface Answer {
  tried: number
  /** The faults of each false order. */
  wrong: Fault[][]
}

const chosenModes = modes.filter((mode) => !values.mode || mode === values.mode)

async function work(): Promise<void> {
  const server = await startTestServer()
  let trials: Trials | undefined
  const tryBoth = async ({ scene: name, pair: [x, y] }: Job): Promise<Answer> => {
    const scene = scenes.find((one) => one.name === name)
    if (!scene) throw new Error(`There is no drawing "${name}"`)
    const crowd = { objects: Number(values.objects), steps: Number(values.steps) }
    if (trials?.scene !== scene) trials = await Trials.of(server, scene, crowd)
    if (!(await trials.commute(x, y))) return { tried: 0, wrong: [] }
    const wrong: Fault[][] = []
    for (const [first, second] of [
      [x, y],
      [y, x],
    ]) {
      const faults: Fault[] = []
      for (const mode of chosenModes) faults.push(...(await trials.try(first, second, mode)))
      if (faults.length) wrong.push(faults)
    }
    return { tried: 2, wrong }
  }
  process.on('message', async (job: Job) => {
    const { scene, pair } = job
    const failed = (error: unknown): Answer => {
      const about = { scene, first: pair[0], second: pair[1], mode: modes[0], stages: ['error'] }
      return { tried: 2, wrong: [[{ ...about, text: String((error as Error)?.stack ?? error) }]] }
    }
    process.send?.(await tryBoth(job).catch(failed))
  })
  const end = () => void server.close().then(() => process.exit(0))
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, end)
  process.on('disconnect', end)
  process.send?.('ready')
}

function jobsOf({ name: scene, deeds }: Scene): Job[] {
  const wanted = values.pair?.split(',').map((name) => name.trim()) ?? []
  const names = Object.keys(deeds)
  const pairs = names.flatMap((x, i) => names.slice(i + 1).map((y) => [x, y] as const))
  return pairs
    .filter((pair) => wanted.every((name) => pair.includes(name)))
    .filter((_, i) => i % Number(values.every) === 0)
    .map((pair) => ({ scene, pair }))
}

/** What one cause does in many pairs is mostly told in the same words. */
function mostFrequent(faults: readonly Fault[]): [string, number][] {
  const counts = new Map<string, number>()
  for (const { text } of faults) counts.set(text, (counts.get(text) ?? 0) + 1)
  return [...counts].sort((a, b) => b[1] - a[1]).slice(0, 8)
}

async function lead(): Promise<void> {
  const begun = Date.now()
  const chosen = scenes.filter(({ name }) => !values.scene || name === values.scene)
  const jobs = chosen.flatMap(jobsOf)
  const counts = new Map(chosen.map(({ name }) => [name, { tried: 0, wrong: [] } as Answer]))
  const serve = async () => {
    const env = { ...process.env, PAIRS_WORKER: '1', ...(existsSync(MEMORY) && { TMPDIR: MEMORY }) }
    const worker = fork(process.argv[1], process.argv.slice(2), { env })
    let job: Job | undefined
    await new Promise<void>((resolve, reject) => {
      worker.on('exit', (code) => (code || job ? reject(new Error(`A process ended with ${code}`)) : resolve()))
      worker.on('message', (answer: Answer | 'ready') => {
        const count = job && counts.get(job.scene)
        if (answer !== 'ready' && count) {
          count.tried += answer.tried
          count.wrong.push(...answer.wrong)
          for (const faults of answer.wrong) console.log(tellFaults(faults))
        }
        job = jobs.shift()
        if (job) worker.send(job)
        else worker.disconnect()
      })
    })
  }
  await Promise.all(Array.from({ length: Math.min(Number(values.workers), jobs.length) }, serve))
  console.log(`\nAfter ${Math.round((Date.now() - begun) / 1000)} s`)
  for (const [name, { tried, wrong }] of counts) {
    const all = wrong.flat()
    const byMode = modes.map((mode) => `${all.filter((one) => one.mode === mode).length} ${mode}`)
    console.log(`${name}: ${wrong.length} of ${tried} pairs are false (${byMode.join(', ')})`)
    for (const [text, count] of mostFrequent(all)) console.log(`  ${count} times ${text}`)
  }
  process.exit([...counts.values()].some(({ wrong }) => wrong.length) ? 1 : 0)
}

await (process.env.PAIRS_WORKER ? work() : lead())
