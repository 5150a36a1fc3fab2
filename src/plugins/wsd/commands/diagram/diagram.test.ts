/*
 * Checks the projection by itself, then a whole diagram drawn in a fake editor. The second test
 * commits a small plan as one step, feeds its pipes through `pipesShown`, `projectionOf` and
 * `diagramRecords`, and commits the records as another step. It then compares the drawn pipes,
 * valve and label with coordinates worked out by hand. The last lines need that order of steps, as
 * one undo has to leave just the plan.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import labels from '#plugins/shared/standpipe/feature.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import pipes from '../../objects/pipe/feature.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import standpipes from '../../objects/standpipe/feature.ts'
import valves from '../../objects/valve/feature.ts'
import { diagramRecords, isPlanPipe, pipesShown, projectionOf } from './diagram.ts'
import type { DiagramParams } from './diagramFields.ts'
import { project } from './projection.ts'

const p = (x: number, y: number): Point => ({ x, y })
const round = ({ x, y }: Point) => [Math.round(x), Math.round(y)]
const params: DiagramParams = {
  ...{ categoryies: ['给水'], scaleX: 1, scaleY: 1, angle: 45 },
  ...{ markRiser: true, dimension: 'riserMask' },
}

test('into the plan runs at a slant, and a metre of height is a metre', () => {
  const projection = { origin: p(100, 100), place: p(0, 0), meanHeight: 1.5, scaleX: 2, scaleY: 1, angle: 45 }
  // 1000 into the plan at 45° gives 1000 × 0.707 = 707 both ways; the height equals the mean and
  // adds nothing.
  expect(round(project(p(100, 1100), 1.5, projection))).toEqual([707, 707])
  // 200 across at scale 2 gives 400, and half a metre below the mean height gives -500.
  expect(round(project(p(300, 100), 1, projection))).toEqual([400, -500])
})

test('a plan becomes a diagram whose pipes meet their standpipe, with valves and labels, as one step', async () => {
  const editor = new FakeEditor([...dimensionFeatures, pipes, labels, standpipes, valves])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  // Each call is a transaction of its own, and so one step for undo.
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  const pipe = (from: Point, to: Point, height: number, type = '给水') => ({
    ...{ type, startElevation: height, endElevation: height },
    pipeItem: { type: 'line', startPoint: from, endPoint: to, startWidth: 0, endWidth: 0 },
  })
  await step((transaction) => {
    // The third pipe belongs to another system than the one in `params`, so it must not reach the
    // diagram.
    for (const customedProps of [
      pipe(p(0, 0), p(4000, 0), 1),
      pipe(p(4000, 0), p(4000, 2000), 3),
      pipe(p(0, 500), p(9000, 500), 2, '污水'),
    ])
      transaction.newEntity('waterPipe', { customedProps })
    const riser = transaction.newEntity('wsdStandpipe', {
      ...{ position: p(4000, 0), rotate: 0, sx: 1, sy: 1, sz: 1 },
      customedProps: { type: '给水', bottomElevation: 0, topElevation: 4, number: '1', diameter: 50 },
    })
    const label = transaction.newEntity('standpipeDimension', {
      customedProps: {
        ...{ startPoint: p(4000, 0), turnPoint: p(4500, 500), endPoint: p(5500, 500), standPipeId: riser.selId },
        ...{ dimensionPrefix: 'JL', standpipeNumber: '1', pipeDiameter: 50 },
      },
    })
    // Standpipe and label name each other. The label needs the id of the standpipe first, so its
    // own id is written back afterwards.
    riser.replaceAttrs({ ...riser.attrs, customedProps: { ...riser.attrs.customedProps, dimensionIds: [label.selId] } })
    const size = { sx: 1, sy: 1, sz: 1 }
    transaction.newEntity('baseWsdValve', { ...size, position: p(1000, 0), rotate: 0, customedProps: {} })
  })

  const allPipes = () => drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[]
  const plan = pipesShown(allPipes().filter(isPlanPipe), params)
  expect(plan).toHaveLength(2)
  const before = drawing.getModelsByTypeName('wsdStandpipe').length
  await step((transaction) => {
    const records = diagramRecords(plan, projectionOf(plan, params, p(50_000, 0)), { drawing, params, ratio: 100 })
    for (const { typeName, ...record } of records) transaction.newEntity(typeName, record)
  })

  const drawn = allPipes().filter((one) => one.customedProps.systemGeneration)
  // Rounded and sorted, so the order in which pipes come out of the drawing does not matter.
  const spans = drawn.map(({ start, end }) => [...round(start), ...round(end)].join(' ')).sort()
  // The plan reaches from 0 to 4000 and from 0 to 2000, and lies at 2 m on average.
  expect(spans).toEqual([
    '47293 -1707 51293 -1707',
    '51293 -1707 51293 293',
    '51293 -2707 51293 -1707',
    '51293 293 51293 1293',
    '51293 293 52707 1707',
  ])
  // In the diagram a standpipe is drawn as a pipe, so the number of standpipes stays the same.
  expect(drawing.getModelsByTypeName('wsdStandpipe')).toHaveLength(before)
  const [, valve] = drawing.getModelsByTypeName('baseWsdValve') as any[]
  expect(round(valve.position)).toEqual([48_293, -1707])
  // The record leaves the valve without a pipe; the link to a drawn one is there after the commit.
  expect(drawn.map(({ selId }) => selId)).toContain(valve.customedProps.pipeId)
  const [, label] = drawing.getModelsByTypeName('standpipeDimension') as any[]
  expect(round(label.customedProps.startPoint)).toEqual([51_293, -2707])
  expect(label.customedProps.standPipeId).toBeUndefined()

  // Another one is drawn from the plan alone, and one undo takes all of it away.
  expect(allPipes().filter(isPlanPipe)).toHaveLength(3)
  await editor.commitUndo()
  expect(allPipes()).toHaveLength(3)
})
