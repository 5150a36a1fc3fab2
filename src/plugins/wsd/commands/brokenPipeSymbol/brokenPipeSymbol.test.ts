/*
 * Runs the command on water pipes in a fake editor and follows the link between a pipe and its two
 * symbols through later commits. The first test moves, copies, detaches and deletes pipes and
 * symbols, and reads the result from the strokes the pipe draws. The second divides a pipe inside
 * its opening and checks that both symbols outlast a later change. Each step commits a transaction
 * of its own, and later steps build on the drawing that earlier ones left.
 */
import { expect, test } from 'vitest'
import { withPassives } from '#commands/framework/withPassives.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import { keepLinks } from '#database/entities/block/connectedCopies.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import pipes from '../../objects/pipe/feature.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import breaking from '../pipeLineBreak/feature.ts'
import symbols from './feature.ts'

const p = (x: number, y: number) => ({ x, y })
/**
 * Start and end x of each stroke, rounded; y is left out, so this describes level pipes only.
 */
const strokes = (pipe: DbWaterPipe) =>
  pipe
    .entities()
    .filter(({ typeName }) => typeName === 'polylinePlus')
    .map(({ attrs }) => [attrs.dataArray[0].startPoint.x, attrs.dataArray[0].endPoint.x].map(Math.round))

test('pipes are opened between two symbols, which go with them; without one of them they are whole', async () => {
  const editor = new FakeEditor([core, line, arc, polyline, hatch, block, pipes, symbols, breaking])
  const { drawing } = editor
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  const pipeItem = { type: 'line', startPoint: p(0, 0), endPoint: p(5000, 0), startWidth: 0, endWidth: 0 }
  await step((transaction) => transaction.newEntity('waterPipe', { customedProps: { pipeItem } }))
  const [pipe] = drawing.entities() as DbWaterPipe[]
  const marks = () => drawing.getModelsByTypeName('brokenPipeSymbol')

  drawing.selectSet.addEntities([pipe])
  await editor.triggerCmd('brokenPipeSymbol')
  // The gap is 10 mm on paper at 1:100, so 1000 units about the middle at 2500.
  expect(strokes(pipe)).toEqual([
    [0, 2000],
    [3000, 5000],
  ])
  // The pipe is open in its middle already, so a second run adds no symbols.
  drawing.selectSet.addEntities([pipe])
  await editor.triggerCmd('brokenPipeSymbol')
  expect(marks()).toHaveLength(2)
  // What others see without this program.
  expect(pipe.extract().entities()).toHaveLength(2)

  // Moving the pipe alone has to bring both symbols along, which makes three entities.
  const all = withPassives([pipe], 'moveCmd')
  expect(all).toHaveLength(3)
  await step((transaction) => {
    for (const one of all) {
      one.translate?.(p(1000, 0))
      transaction.updateEntity(one)
    }
  })
  expect(strokes(pipe)[1]).toEqual([4000, 6000])
  // The opening follows a symbol that slides along the pipe: its end goes from 4000 to 4500.
  await step((transaction) => {
    marks()[1].translate?.(p(500, 0))
    transaction.updateEntity(marks()[1])
  })
  expect(strokes(pipe)[1]).toEqual([4500, 6000])

  const copy = pipe.clone()
  // Only the pipe is among the copied, so the copy has no symbols of its own and is drawn whole.
  keepLinks([pipe] as DbEntity[], [copy] as DbEntity[])
  expect(strokes(copy)).toHaveLength(1)
  copy.status = 'normal'
  copy.translate(p(0, 900))
  await step((transaction) => transaction.newEntityByDbModel(copy))
  drawing.selectSet.addEntities([copy])
  await editor.triggerCmd('brokenPipeSymbol')
  // Symbols 0 and 1 belong to the pipe, 2 and 3 to the copy; the checks below rely on this order.
  expect([marks().length, strokes(copy).length]).toEqual([4, 2])
  // Taken off the pipe.
  await step((transaction) => {
    marks()[3].translate?.(p(0, 700))
    transaction.updateEntity(marks()[3])
  })
  // A symbol moved 700 off its pipe ends the pair: one symbol disappears, the copy is whole again
  // and its links are empty.
  expect([marks().length, strokes(copy).length, copy.customedProps.connectIds]).toEqual([3, 1, []])
  await step((transaction) => {
    for (const one of [copy, marks()[2]]) transaction.destroyEntity(one)
  })

  // Deleting one symbol takes the other with it and closes the pipe; a single undo brings back
  // both and the opening.
  await step((transaction) => transaction.destroyEntity(marks()[0]))
  expect([marks(), strokes(pipe)]).toEqual([[], [[1000, 6000]]])
  await editor.commitUndo()
  expect([marks().length, strokes(pipe).length]).toEqual([2, 2])
  await step((transaction) => transaction.destroyEntity(pipe))
  expect(drawing.entities()).toEqual([])
})

test('a pipe that was divided between its symbols keeps both, whatever else is changed about them', async () => {
  const editor = new FakeEditor([core, line, arc, polyline, hatch, block, pipes, symbols, breaking])
  const { drawing } = editor
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  const draw = (startPoint: object, endPoint: object) =>
    step((transaction) => {
      const pipeItem = { type: 'line', startPoint, endPoint, startWidth: 0, endWidth: 0 }
      transaction.newEntity('waterPipe', { customedProps: { pipeItem } })
    })
  await draw(p(0, 0), p(5000, 0))
  const [pipe] = drawing.entities() as DbWaterPipe[]
  drawing.selectSet.addEntities([pipe])
  await editor.triggerCmd('brokenPipeSymbol')
  // This pipe ends at (2500, 0), inside the opening from 2000 to 3000, and divides the first one
  // there.
  await draw(p(2500, 2000), p(2500, 0))
  const marks = () => drawing.getModelsByTypeName('brokenPipeSymbol')
  await step((transaction) => {
    const piece = drawing.getModelsByTypeName('waterPipe').at(-1) as DbWaterPipe
    piece.moveGripPointsAt(1, p(5000, 900))
    // The piece now rises from (2500, 0) to (5000, 900), which is 180 at x = 3000, so the symbol
    // there stays on it.
    marks()[1].translate?.(p(0, 180))
    for (const one of [piece, marks()[1]]) transaction.updateEntity(one)
  })
  // A change of colour moves nothing, yet it commits the symbols again, and neither may be dropped
  // for lying on different pieces.
  await step((transaction) => {
    for (const mark of marks()) {
      mark.replaceAttrs({ ...mark.attrs, color: '1' })
      transaction.updateEntity(mark)
    }
  })
  expect(marks()).toHaveLength(2)
})
