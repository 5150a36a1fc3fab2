/*
 * Measures how long the page's script works on a wire that is drawn across twenty others. A
 * drawing is first filled with level wires in stacks, and the wiring command is started only when
 * the drawing's queue is empty. Then the command is handed one upright path for each stack, and
 * the time of that call is noted. At the end the wires are counted, so that a run without the
 * expected gaps throws instead of giving a figure.
 */
import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import type { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { median, now, repeats } from './clock.ts'
import type { BenchEditor } from './editor.ts'

const APART = 1000
/** Above each other, for one wire to cross. */
const IN_STACK = 20
const WIRES = repeats(9)

/** Stacks of level wires, fifty beside each other. */
async function storeWires({ drawing, view }: BenchEditor, count: number): Promise<void> {
  const transaction = new BatchRequestTransaction(drawing, view)
  for (let i = 0; i < count; i++) {
    const stack = Math.floor(i / IN_STACK)
    const x = (stack % 50) * APART
    // Fifty stacks make a band, and a band takes twice its height. Wire 1023 is in stack 51: x is
    // 1000 and y is (40 + 3) * 1000 = 43000.
    const y = (Math.floor(stack / 50) * 2 * IN_STACK + (i % IN_STACK)) * APART
    const ends = { startPoint: { x, y }, endPoint: { x: x + 0.8 * APART, y } }
    const dataArray = [{ type: 'line', ...ends, startWidth: 30, endWidth: 30 }]
    transaction.newEntity('planeWiring', { parent_id: drawing.id, customedProps: { dataArray, drawingRatio: 100 } })
  }
  void transaction.commit('wires')
  await queueOf(drawing).whenEmpty()
}

/** Milliseconds of script for a wire that is drawn across twenty others, with the gaps that it makes. */
export async function drawAcross(bench: BenchEditor, count: number): Promise<number> {
  const { drawing, editor } = bench
  await storeWires(bench, count)
  await editor.triggerCmd('planeWiring')
  const command = editor.activeCmd as { onEnd(segments: object[]): unknown } | undefined
  const times: number[] = []
  for (let stack = 0; stack < WIRES; stack++) {
    const x = (stack + 0.4) * APART
    // Stack 0 has wires from x 0 to 800 at heights 0 to 19000. The path at x 400 from -500 to
    // 19500 meets all twenty and ends before the next band.
    const path = [-0.5, IN_STACK - 0.5].map((row) => ({ x, y: row * APART }))
    const start = now()
    void command?.onEnd([{ path, wiringPosition: 0 }])
    // Taken before the queue is awaited, so what is still queued after the call stays out of the
    // figure.
    times.push(now() - start)
    await queueOf(drawing).whenEmpty()
  }
  const wires = drawing.entities().filter(({ typeName }) => typeName === 'planeWiring') as DbCustomBlockEntity[]
  const crossed = wires.filter((wire) => wire.entities().length > 1)
  if (wires.length !== count + WIRES || crossed.length !== WIRES * IN_STACK)
    throw new Error(`Of ${wires.length} wires ${crossed.length} have gaps, and not those that were crossed`)
  editor.cancelCmd()
  return median(times)
}
