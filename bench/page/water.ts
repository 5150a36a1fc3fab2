/*
 * Stores a net of pipes and sprinklers, then times one pass over it: finding what the first pipe
 * feeds, writing a size to each pipe, and building and committing a diagram. The net must be
 * stored completely before the clock starts, because the search begins at the pipe that starts at
 * x 0 and has to reach all the others.
 */
import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { diagramRecords, projectionOf } from '#plugins/wsd/commands/diagram/diagram.ts'
import type { DiagramParams } from '#plugins/wsd/commands/diagram/diagramFields.ts'
import { supplyBehind } from '#plugins/wsd/commands/nozzles/supply.ts'
import type { DbWaterPipe } from '#plugins/wsd/objects/pipe/waterPipe.ts'
import { now } from './clock.ts'
import type { BenchEditor } from './editor.ts'

const APART = 3000
const SYSTEM = '喷淋'
const params: DiagramParams = {
  ...{ categoryies: [SYSTEM], scaleX: 1, scaleY: 1, angle: 45 },
  ...{ markRiser: false, dimension: 'riserMask' },
}

/** A main pipe with a branch at each joint, and a sprinkler at the end of each. */
async function storeNet({ drawing, view }: BenchEditor, count: number): Promise<void> {
  const transaction = new BatchRequestTransaction(drawing, view)
  const pipe = (startPoint: Point, endPoint: Point) => {
    const pipeItem = { type: 'line', startPoint, endPoint, startWidth: 0, endWidth: 0 }
    const customedProps = { type: SYSTEM, diameter: 25, lineWeight: 0.5, drawingRatio: 100, pipeItem }
    transaction.newEntity('waterPipe', { parent_id: drawing.id, customedProps })
  }
  // Each round adds two pipes, so the count has to be even: 4 gives two main pieces, two branches
  // and two sprinklers, while 5 would store 6 pipes and fail the check on the number fed.
  for (let i = 0; i < count / 2; i++) {
    const joint = { x: (i + 1) * APART, y: 0 }
    const end = { x: joint.x, y: APART }
    pipe({ x: i * APART, y: 0 }, joint)
    pipe(joint, end)
    transaction.newEntity('nozzle', { parent_id: drawing.id, position: end, rotate: 0, sx: 1, sy: 1, sz: 1 })
  }
  void transaction.commit('net')
  await queueOf(drawing).whenEmpty()
}

/** Milliseconds of script for giving all pipes of a net their sizes, and for its diagram. */
export async function sizeAndDraw(bench: BenchEditor, count: number): Promise<number> {
  const { drawing, view } = bench
  await storeNet(bench, count)
  const pipes = drawing.entities().filter(({ typeName }) => typeName === 'waterPipe') as unknown as DbWaterPipe[]
  // Branches start at x 3000 or further, so only the first piece of the main pipe matches.
  const first = pipes.find(({ start }) => start.x === 0)
  if (!first) throw new Error('There are no pipes')

  const start = now()
  const counts = supplyBehind(first, drawing)?.counts
  if (counts?.size !== count) throw new Error(`${counts?.size} of ${count} pipes are fed`)
  const sizing = new BatchRequestTransaction(drawing, view)
  for (const [pipe, fed] of counts) {
    // A count of 8 still gives 40, and 9 gives 80.
    pipe.write({ diameter: fed > 8 ? 80 : 40 })
    sizing.updateEntity(pipe)
  }
  void sizing.commit('sizes')
  const diagram = new BatchRequestTransaction(drawing, view)
  // Well below the net, which lies between y 0 and 3000.
  const place = { x: 0, y: -10 * APART }
  for (const { typeName, ...record } of diagramRecords(pipes, projectionOf(pipes, params, place), {
    ...{ drawing, params, ratio: 100 },
  }))
    diagram.newEntity(typeName, { parent_id: drawing.id, ...record })
  void diagram.commit('diagram')
  // Taken before the queue is awaited, so it covers the script of both commits but not the wait
  // for them to finish.
  const time = now() - start
  await queueOf(drawing).whenEmpty()
  return time
}
