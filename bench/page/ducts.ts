import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { pointTowards } from '#geometry/base/vec.ts'
import { median, now, repeats } from './clock.ts'
import type { BenchEditor } from './editor.ts'

const STEP = 3000
const WIDTH = 400
/** From the corner of an elbow to its mouth. */
const REACH = WIDTH + 50
/** In one run, with an elbow between each two. */
const IN_RUN = 10
/** Runs in one step: the server takes no larger ones. */
const IN_STEP = 50
const PUSHES = repeats(50)

/** Runs that go up and down in steps. */
async function storeRuns({ drawing, view }: BenchEditor, first: number, end: number): Promise<void> {
  const transaction = new BatchRequestTransaction(drawing, view)
  const make = (typeName: string, customedProps: object) =>
    transaction.newEntity(typeName, { parent_id: drawing.id, customedProps })
  for (let run = first; run < end; run++) {
    const corner = (i: number): Point => ({
      x: Math.ceil(i / 2) * STEP,
      y: 2 * run * STEP + (Math.floor(i / 2) % 2) * STEP,
    })
    for (let i = 0; i < IN_RUN; i++) {
      const [from, to] = [corner(i), corner(i + 1)]
      const start = i ? pointTowards(from, to, REACH) : from
      const end = i < IN_RUN - 1 ? pointTowards(to, from, REACH) : to
      make('airDuct', { start, end, width: WIDTH })
      if (i === IN_RUN - 1) continue
      const endPoints = [from, corner(i + 2)].map((far) => ({ point: pointTowards(to, far, REACH), width: WIDTH }))
      make('airDuctElbow', { position: to, endPoints })
    }
  }
  void transaction.commit('ducts')
  await queueOf(drawing).whenEmpty()
}

/** Milliseconds of script for committing the push of one duct, with its elbows, its neighbours and their flanges. */
export async function pushDuct(bench: BenchEditor, count: number): Promise<number> {
  const { drawing, view } = bench
  const runs = count / IN_RUN
  for (let run = 0; run < runs; run += IN_STEP) await storeRuns(bench, run, Math.min(run + IN_STEP, runs))
  const ducts = drawing.entities().filter(({ typeName }) => typeName === 'airDuct')
  const duct = ducts[4]
  const times: number[] = []
  for (let i = 0; i < PUSHES; i++) {
    const transaction = new BatchRequestTransaction(drawing, view)
    const start = now()
    duct.translate?.({ x: 0, y: i % 2 ? -WIDTH : WIDTH })
    transaction.updateEntity(duct)
    void transaction.commit('duct')
    times.push(now() - start)
    await queueOf(drawing).whenEmpty()
  }
  return median(times)
}
