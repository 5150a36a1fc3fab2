import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import { median, now, repeats } from './clock.ts'
import type { BenchEditor } from './editor.ts'

const APART = 1000
const MOVES = repeats(50)
/** It still crosses the same pipe, and doesn't come to lie on another one, with which it would become one. */
const STEP = APART / 10

/** Level pipes below, upright ones at another height above: each is drawn interrupted where others cross it. */
async function storePipes({ drawing, view }: BenchEditor, count: number): Promise<void> {
  const transaction = new BatchRequestTransaction(drawing, view)
  for (let i = 0; i < count / 2; i++) {
    const [x, y] = [(i % 50) * APART, Math.floor(i / 50) * APART]
    for (const [elevation, across, up] of [
      [0, APART / 2, 0],
      [3, 0, APART / 2],
    ]) {
      const middle = { x: x + APART / 4, y: y + APART / 4 }
      const startPoint = { x: middle.x - across / 2, y: middle.y - up / 2 }
      const endPoint = { x: middle.x + across / 2, y: middle.y + up / 2 }
      const heights = { startElevation: elevation, endElevation: elevation }
      const pipeItem = { type: 'line', startPoint, endPoint, startWidth: 0, endWidth: 0 }
      const customedProps = { type: '给水', diameter: 25, lineWeight: 0.5, drawingRatio: 100, ...heights, pipeItem }
      transaction.newEntity('waterPipe', { parent_id: drawing.id, customedProps })
    }
  }
  void transaction.commit('pipes')
  await queueOf(drawing).whenEmpty()
}

/** Milliseconds of script for committing the move of one pipe, gaps in others and all. */
export async function movePipe(bench: BenchEditor, count: number): Promise<number> {
  const { drawing, view } = bench
  await storePipes(bench, count)
  const pipe = drawing.entities().find(({ attrs }) => attrs.customedProps?.startElevation === 3)
  if (!pipe) throw new Error('There are no pipes')
  const times: number[] = []
  for (let i = 0; i < MOVES; i++) {
    const transaction = new BatchRequestTransaction(drawing, view)
    const start = now()
    pipe.translate?.({ x: i % 2 ? -STEP : STEP, y: 0 })
    transaction.updateEntity(pipe)
    void transaction.commit('pipe')
    times.push(now() - start)
    if (pipe.isDestroyed() || queueOf(drawing).isEmpty) throw new Error('Nothing was moved')
    await queueOf(drawing).whenEmpty()
  }
  return median(times)
}
