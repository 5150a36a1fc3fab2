/*
 * Checks where labels of pipes stand and how they follow their pipe through changes, undo,
 * trimming and scaling. The tests of `besidePipe` and `getMultitextNum` are plain computations;
 * the others work on a FakeEditor that is built anew before each test. There `draw` makes a pipe
 * and `step` commits a change, and the expectations come after the commit, since it is the commit
 * that brings the labels up to date. Coordinates are in millimetres, while elevations and the
 * lengths in the texts are in metres.
 */
import { beforeEach, expect, test } from 'vitest'
import scale from '#commands/modify/scale/feature.ts'
import trim from '#commands/modify/trim/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import arrows from '#plugins/arch/objects/stairs/arrow/feature.ts'
import archShared from '#plugins/arch/shared/feature.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import pipes from '../../objects/pipe/feature.ts'
import { slopeText } from '../../objects/pipe/slope.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import type { DbPipeDiameterDimension } from '../../objects/valve/diameterDimension.ts'
import labels from '../../objects/valve/feature.ts'
import { besidePipe } from './besidePipe.ts'
import { getMultitextNum, slopeArrow } from './slopeArrow.ts'

const p = (x: number, y: number): Point => ({ x, y })
const round = ({ x, y }: Point) => [Math.round(x), Math.round(y)]

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, archShared, arrows, pipes, labels, scale, trim])
  editor.drawing.fontStore = tinyFonts()
})
/**
 * Each call is a transaction of its own, so one undo takes back what one call has done.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
async function draw(from: Point, to: Point, more: object = {}): Promise<DbWaterPipe> {
  let made: DbWaterPipe | undefined
  const pipeItem = { type: 'line', startPoint: from, endPoint: to, startWidth: 0, endWidth: 0 }
  await step((transaction) => {
    made = transaction.newEntity<DbWaterPipe>('waterPipe', { customedProps: { type: '污水', pipeItem, ...more } })
  })
  return made as DbWaterPipe
}
const look = { waterFlowDir: false, arrowOnline: false, arrowLength: 10, LabelHeight: 3.5 }

test('a label stands on the side of the pointer, half its height and the air away, at every scale', () => {
  // The pipe runs from right to left, yet the text is to read at 0 degrees, and above is meant as
  // one reads it.
  const axis = new GeoLine(p(5000, 0), p(0, 0))
  const at = (y: number, ratio: number) => besidePipe(axis, p(1000, y), { textHeight: 3.5, ratio })
  // Air of 2 and half of 3.5 make 3.75 on paper, so 375 at a ratio of 100 and 1875 at 500. How far
  // away the pointer is does not count, just its side.
  expect(round(at(900, 100).position)).toEqual([1000, 375])
  expect(round(at(-900, 500).position)).toEqual([1000, -1875])
  expect(at(1, 100).rotate).toBe(0)
})

test('slope, length and their arrow go with the pipe and tell what is true; what was written over stays', async () => {
  // A fall of 0.05 m over 10 m is a slope of 0.005.
  const pipe = await draw(p(0, 0), p(10_000, 0), { startElevation: 0.05, endElevation: 0 })
  const toldOf = { id: pipe.selId, tellsSlope: true, tellsLength: true }
  expect(slopeText(pipe, toldOf)).toBe('i = 0.005 10m')
  const dataArray = slopeArrow(pipe, look, { ratio: 100, layout: 0 })
  // An arrow of 10 on paper is 1000 long at a ratio of 100 and is centred on the pipe: from 4500
  // to 5500.
  expect([dataArray[0].startPoint, dataArray[0].endPoint].map(round)).toEqual([
    [4500, 525],
    [5500, 525],
  ])
  let arrow: DbEntity | undefined
  await step((transaction) => {
    arrow = transaction.newEntity<DbEntity>('arrowDimension', {
      dataArray,
      upText: slopeText(pipe, toldOf),
      toldOf: { ...toldOf, text: slopeText(pipe, toldOf) },
    })
  })
  await step((transaction) => {
    // The same fall over twice the length halves the slope: 0.05 / 20 = 0.0025.
    pipe.end = p(20_000, 0)
    transaction.updateEntity(pipe)
  })
  expect(arrow?.attrs.upText).toBe('i = 0.0025 20m')
  expect(round(arrow?.attrs.dataArray[0].startPoint)).toEqual([4500, 525])
  // One undo brings back the text together with the pipe, so the update of the arrow belongs to
  // the same step.
  await editor.commitUndo()
  expect(arrow?.attrs.upText).toBe('i = 0.005 10m')
  await step((transaction) => {
    // Changes the text that is shown but not the one kept in `toldOf`. The two now differ, and the
    // next change of the pipe has to leave 'falls' alone.
    arrow?.replaceAttrs({ ...arrow.attrs, upText: 'falls' })
    transaction.updateEntity(arrow as DbEntity)
  })
  await step((transaction) => {
    pipe.end = p(20_000, 0)
    transaction.updateEntity(pipe)
  })
  expect(arrow?.attrs.upText).toBe('falls')
  await step((transaction) => transaction.destroyEntity(pipe))
  expect(arrow?.isDestroyed()).toBe(true)
})

test('a pipe that others have made level has no slope left, though one was typed', async () => {
  // Both ends start at 3, so any slope seen below comes from what is typed.
  const pipe = await draw(p(0, 0), p(10_000, 0), { startElevation: 3, endElevation: 3 })
  const change = (make: () => void) =>
    step((transaction) => {
      make()
      transaction.updateEntity(pipe)
    })
  await change(() => pipe.setProperty('slope', 0.02))
  expect(slopeText(pipe, { tellsSlope: true, tellsLength: false })).toBe('i = 0.02')
  // The end goes back to the height of the start. That makes the pipe level, and the typed 0.02
  // must not outlive it.
  await change(() => pipe.setHeight('end', 3))
  expect(slopeText(pipe, { tellsSlope: true, tellsLength: false })).toBe('i = 0')
})

test('a slope arrow without a pipe tells of the one along which it is put, however far it is moved then', async () => {
  const steep = await draw(p(0, 0), p(10_000, 0), { startElevation: 0.5, endElevation: 0 })
  // This pipe crosses both arrows at x = 5000 and is nearer to them than the other, but runs
  // square to them, so they must not tell of it.
  await draw(p(5000, 300), p(5000, 9000))
  const put = async (y: number) => {
    const dataArray = [{ type: 'line', startPoint: p(4500, y), endPoint: p(5500, y), startWidth: 0, endWidth: 0 }]
    let made: DbEntity | undefined
    await step((transaction) => {
      const told = { upText: 'i = 0', toldOf: { tellsSlope: true, tellsLength: false, text: 'i = 0' } }
      made = transaction.newEntity<DbEntity>('arrowDimension', { dataArray, ...told })
    })
    return made as DbEntity
  }
  const [beside, away] = [await put(500), await put(8000)]
  // The arrow 500 away takes the slope of the steep pipe, 0.5 / 10 = 0.05. The one 8000 away finds
  // no pipe along it and keeps its text.
  expect([beside, away].map(({ attrs }) => attrs.upText)).toEqual(['i = 0.05', 'i = 0'])
  await step((transaction) => {
    beside.translate?.(p(0, 30_000))
    transaction.updateEntity(beside)
  })
  expect(beside.attrs.dataArray[0].startPoint.y).toBe(30_500)
  await step((transaction) => {
    // The arrow is now 30500 away and still follows: 0.1 / 10 = 0.01. Once made, the link does not
    // depend on the distance.
    steep.write({ startElevation: 0.1 })
    transaction.updateEntity(steep)
  })
  expect(beside.attrs.upText).toBe('i = 0.01')
})

test('a label at the end of a leader goes on pointing at its pipe', async () => {
  await draw(p(0, 0), p(10_000, 0), {})
  let label: DbPipeDiameterDimension | undefined
  await step((transaction) => {
    label = transaction.newEntity('pipeDiameterDimension', {
      position: p(2000, 0),
      customedProps: { offset: p(300, 1000) },
    }) as DbPipeDiameterDimension
  })
  await step((transaction) => {
    // Just the part of the move along the pipe reaches the foot, 2000 + 500. The end of the leader
    // takes the whole move: from (2300, 1000) to (2800, 5000).
    label?.translate(p(500, 4000))
    transaction.updateEntity(label as DbEntity)
  })
  expect([label?.position, label?.leadSecondPoint].map((place) => round(place as Point))).toEqual([
    [2500, 0],
    [2800, 5000],
  ])
})

test('the length at a pipe is that of the pipe', async () => {
  const pipe = await draw(p(0, 0), p(5000, 0))
  let label: DbEntity | undefined
  await step((transaction) => {
    // The label is given no pipe, just a position 300 beside one, and has to find it by that.
    label = transaction.newEntity<DbEntity>('pipeLengthDimension', { position: p(2000, 300), customedProps: {} })
  })
  const shown = () => String((label as DbWaterPipe).entities()[0].attrs.delta)
  expect(shown()).toContain('L=5m')
  await step((transaction) => {
    pipe.end = p(7500, 0)
    transaction.updateEntity(pipe)
  })
  expect(shown()).toContain('L=7.5m')
})

test.each([
  ['that was taken away goes to what is left of the pipe', 500, 0.1, 200],
  ['that is left stays there', 850, 0.2, 900],
])('a label beside a stretch %s', async (_what, x, length, end) => {
  // Cut at 200 and 700, the pipe loses its middle; 100 to 200 and 700 to 900 are left, 0.1 m and
  // 0.2 m long. The label at 500 is expected on the first piece, although the second is nearer.
  await draw(p(100, 500), p(900, 500))
  for (const x of [200, 700]) editor.store('line', x, { x1: x, y1: 300, x2: x, y2: 550 })
  let label: DbEntity | undefined
  await step((transaction) => {
    const customedProps = { drawingRatio: 5 }
    label = transaction.newEntity<DbEntity>('pipeLengthDimension', { position: p(x, 520), customedProps })
  })
  await editor.triggerCmd('trim')
  // Clicks between the two cutting lines, on the stretch that is to go.
  editor.click(500, 500)
  editor.cancelCmd()
  await editor.settled()
  expect(String((label as DbWaterPipe).entities()[0].attrs.delta)).toContain(`L=${length}m`)
  // The label has to stand within the piece whose length it tells: from 100 to 200, or from 700 to
  // 900.
  expect(label?.attrs.position.x).toBeLessThanOrEqual(end)
  expect(label?.attrs.position.x).toBeGreaterThanOrEqual(end - 1000 * length)
})

test.each([
  ['i = 0.003', '0.003'],
  ['DN100 i=0.003', '100'],
  ['i=.5%', '.5'],
  ['1\n2', '1'],
  ['none', undefined],
])('the number in %j', (text, number) => {
  // The first number in the text counts, even if it is not the slope: 'DN100 i=0.003' gives '100'.
  // The result is the text as written, so '.5' gets no leading zero and a percent sign is dropped,
  // and it is undefined where there is no number.
  expect(getMultitextNum(text)).toBe(number)
})

test('scaled with its pipe, a label stands at the same part of that', async () => {
  const pipe = await draw(p(100, 500), p(900, 500))
  let label: DbEntity | undefined
  await step((transaction) => {
    const customedProps = { drawingRatio: 5 }
    label = transaction.newEntity<DbEntity>('pipeLengthDimension', { position: p(600, 540), customedProps })
  })
  // Just the pipe is selected; the label has to come along by itself.
  editor.drawing.selectSet.addEntities([pipe], null, true)
  await editor.triggerCmd('scale')
  editor.click(100, 500)
  editor.type('0.5')
  await editor.settled()
  expect(String((label as DbWaterPipe).entities()[0].attrs.delta)).toContain('L=0.4m')
  // Halved about (100, 500), the pipe ends at 500 and is 0.4 m long. The label stood at 500 / 800
  // of it, so it is now at 100 + 0.625 × 400 = 350, and its distance of 40 has become 20.
  expect(round(label?.attrs.position)).toEqual([350, 520])
})
