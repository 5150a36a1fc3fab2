/*
 * Runs the multi-pipe command in a FakeEditor and compares the pipes left in the drawing with
 * expected coordinates. begin stores the rows as the command's parameters and starts it; clicks,
 * letters and typed numbers then drive it as a user would. drawn turns the stored pipes into
 * sorted strings, so the order in which rows are stored doesn't matter. lay puts pipes into the
 * drawing beforehand, for the tests that run along them or lead out of them.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbCondensatePipe } from '../../../objects/pipes/condensatePipe.ts'
import pipes from '../../../objects/pipes/feature.ts'
import settings from '../../../settings/feature.ts'
import commands from './feature.ts'
import { addItem } from './rows.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, block, line, polyline, multiText, circle, settings, pipes, commands])
})

/**
 * The first spacing counts for nothing and the others add up, so the rows lie 0, 100 and 150 from
 * the clicked line.
 */
const three = [
  { pipeLine: '空冷供水', pipelineSpacing: 0 },
  { pipeLine: '空冷回水', pipelineSpacing: 100 },
  { pipeLine: '空冷凝水', pipelineSpacing: 50 },
]
const begin = (pipeInfo: object[] = three, more: object = {}) => {
  // The parameters have to be stored before the command is triggered. The whole text is replaced,
  // so nothing of an earlier test's rows or distance is left.
  localTexts.setItem('params.multiPipeDraw', JSON.stringify({ pipeInfo, ...more }))
  return editor.triggerCmd('multiPipeDraw')
}
const key = (letter: string) => editor.inputViewController.type(letter)
/** By the kind of each pipe. */
const drawn = () =>
  (editor.drawing.getModelsByTypeName('condensatePipe') as DbCondensatePipe[])
    .map(({ start, end, customedProps: { type } }) =>
      [type, ...[start, end].map(({ x, y }) => `${Math.round(x)} ${Math.round(y)}`)].join(', '),
    )
    .sort()

test('rows turn together: each ends at its own corner; U straightens the last corner', async () => {
  await begin()
  editor.click(100, 100)
  editor.click(900, 100)
  const first = ['空冷供水, 100 100, 900 100', '空冷凝水, 100 250, 900 250', '空冷回水, 100 200, 900 200']
  expect(drawn()).toEqual(first)
  // Going up, the rows lie to the left, at x 900, 800 and 750. The second one ran to 900, 200 and
  // is now cut back to 800, 200, where its new line begins.
  editor.click(900, 800)
  expect(drawn()).toEqual([
    ...['空冷供水, 100 100, 900 100', '空冷供水, 900 100, 900 800'],
    ...['空冷凝水, 100 250, 750 250', '空冷凝水, 750 250, 750 800'],
    ...['空冷回水, 100 200, 800 200', '空冷回水, 800 200, 800 800'],
  ])
  // They cross none but the rows before, which are shorter now.
  const pipes = editor.drawing.getModelsByTypeName('condensatePipe') as DbCondensatePipe[]
  expect(new Set(pipes.map(({ customedProps }) => customedProps.shelter))).toEqual(new Set([1]))
  key('u')
  // Undo runs on after the key returns, so the drawing is polled until the first segment has its
  // full length again.
  await vi.waitFor(() => expect(drawn()).toEqual(first))
  // So near behind the corner no place is left for the other rows.
  editor.click(900, 150)
  // Straight back there is no corner.
  editor.click(300, 100)
  // Neither click stored anything. At 900, 150 the second row would begin at y 200 and end at y
  // 150, against the way of the bundle.
  expect(drawn()).toEqual(first)
  // A refused click leaves the corner open, so one further on still adds a segment for each of the
  // three rows.
  editor.click(900, 500)
  expect(drawn()).toHaveLength(6)
})

test('the other side is chosen with a letter, before the first end', async () => {
  await begin(three.slice(0, 2))
  editor.click(100, 500)
  // Going right, the second row would lie at y 600; on the other side it lies at y 400.
  key('e')
  editor.click(900, 500)
  expect(drawn()).toEqual(['空冷供水, 100 500, 900 500', '空冷回水, 100 400, 900 400'])
})

/**
 * The default kind is none of those in the drawn rows, so a test can tell laid pipes from new ones
 * by the start of their text.
 */
const lay = (...lines: [x1: number, y1: number, x2: number, y2: number, type?: string][]) => {
  const transaction = new BatchRequestTransaction(editor.drawing)
  for (const [x1, y1, x2, y2, type = '空热供水'] of lines) {
    const points = [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ]
    transaction.newEntity('condensatePipe', { customedProps: { type, shelter: 1, points } })
  }
  return transaction.commit('pipes')
}

test('along pipes they run beside them, on the side of the pointer, and meet at the corner', async () => {
  await lay([100, 100, 900, 100], [900, 100, 900, 900])
  await begin(three.slice(0, 2), { distance: 50 })
  // With no point set yet this letter makes the bundle follow pipes, whereas after the first point
  // it changes the side.
  key('e')
  editor.click(500, 120)
  // The same pipe again leads nowhere.
  editor.click(500, 120)
  // The pointer is left of the upward pipe, so the first row lies 50 from it at x 850 and the
  // second at x 750. They meet the earlier rows at y 150 and y 250.
  editor.click(880, 500)
  expect(drawn().filter((pipe) => pipe.startsWith('空冷'))).toEqual([
    ...['空冷供水, 100 150, 850 150', '空冷供水, 850 150, 850 900'],
    ...['空冷回水, 100 250, 750 250', '空冷回水, 750 250, 750 900'],
  ])
})

test('led out of pipes they are of their kind and as far apart, unless a distance is typed', async () => {
  await lay([100, 100, 900, 100, '空热供水'], [100, 180, 900, 180, '空热回水'])
  const lead = async (spacing?: string) => {
    await begin()
    key('f')
    editor.drawing.selectSet.addEntities(
      (editor.drawing.getModelsByTypeName('condensatePipe') as DbCondensatePipe[]).filter(
        ({ start }) => start.x === 100,
      ),
    )
    editor.key('Enter')
    // The distance is typed after the pipes are confirmed and before the click that says where
    // they leave.
    if (spacing) editor.type(spacing)
    editor.click(500, 100)
    editor.click(500, 900)
    editor.cancelCmd()
    // The led-out pipes end at y 900 and the laid ones at y 100 or 180, so the ending tells them
    // apart.
    return drawn().filter((pipe) => pipe.endsWith(' 900'))
  }
  // The laid pipes are 80 apart, which puts the second row at x 420; it begins at y 180, on its
  // own pipe.
  expect(await lead()).toEqual(['空热供水, 500 100, 500 900', '空热回水, 420 180, 420 900'])
  // One undo has to take back both pipes, or the second run would find four.
  await editor.undo()
  expect(await lead('200')).toEqual(['空热供水, 500 100, 500 900', '空热回水, 300 180, 300 900'])
})

test('out of more standpipes than there were rows, also when a letter then says how they cross', async () => {
  const transaction = new BatchRequestTransaction(editor.drawing)
  const sizes = { diameter: 50, liquidPipe: 9.53, gasPipe: 15.88 }
  const standpipes = [100, 200, 400].map((y) =>
    transaction.newEntity<DbEntity>('hvacStandpipe', {
      ...{ position: { x: 100, y }, customedProps: { type: '冷媒管', bottomElevation: 0, topElevation: 3, ...sizes } },
    }),
  )
  await transaction.commit('standpipes')
  await begin(three.slice(0, 2))
  key('f')
  editor.drawing.selectSet.addEntities(standpipes)
  editor.key('Enter')
  // The letter must not bring back the two rows of the parameters: three pipes are still expected.
  key('d')
  editor.click(900, 100)
  // The standpipes lie 0, 100 and 300 across the way, and the rows keep these uneven gaps.
  expect(drawn()).toEqual([100, 200, 400].map((y) => `冷媒管, 100 ${y}, 900 ${y}`))
  const [{ customedProps }] = editor.drawing.getModelsByTypeName('condensatePipe') as DbCondensatePipe[]
  expect(customedProps).toMatchObject({ liquid: 9.53, gas: 15.88 })
})

test('a new row is of the next kind, as far away as the last one', () => {
  // The spacing of a first row means nothing, so the second row gets the default of 150 instead of
  // a copied 0.
  expect(addItem(three.slice(0, 1))).toEqual([three[0], { pipeLine: '空冷回水', pipelineSpacing: 150 }])
  expect(addItem(three.slice(0, 2))[2]).toEqual({ pipeLine: '空热供水', pipelineSpacing: 100 })
  // This is the last kind in the list, so there is no next one and the new row repeats it.
  expect(addItem([three[2]])[1].pipeLine).toBe('空冷凝水')
})
