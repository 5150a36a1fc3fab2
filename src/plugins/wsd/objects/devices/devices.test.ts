/*
 * These tests drive valves, wells, labels, sprinklers and extinguishers through a fake editor and
 * read back what the drawing then holds. Entities are made by `place`, or by `draw` for pipes, and
 * changed by `change`; these run through `step`, which fills one transaction and commits it.
 * Assertions about pipes and their devices come after that commit, when cuts, joins and links are
 * in place. A few edits are called on the entity directly, where its own state is what counts. The
 * editor is shared by the helpers and built anew before each test, so nothing carries over between
 * tests.
 */
import { beforeEach, expect, test } from 'vitest'
import trimming from '#commands/modify/trim/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import annotation from '#database/entities/annotation/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import extinguishers from '../extinguisher/feature.ts'
import pipes from '../pipe/feature.ts'
import type { DbWaterPipe } from '../pipe/waterPipe.ts'
import valves from '../valve/feature.ts'
import type { DbValve } from '../valve/valve.ts'
import wells from '../well/feature.ts'
import type { DbLayoutWell } from '../well/well.ts'
import type { DbWellDimension } from '../well/wellDimension.ts'
import type { WithFields } from '../../../shared/objects/withFields.ts'

const p = (x: number, y: number): Point => ({ x, y })
/** Four units wide, two high. */
const SYMBOL = 's:1:0123456789abcdef0123456789abcdef'

let editor: FakeEditor
beforeEach(() => {
  // A feature that the dimension set already holds is left out of the second list, so that none is
  // handed to the editor twice.
  const known = new Set(dimensionFeatures)
  const others = [annotation, symbol, pipes, valves, wells, extinguishers, trimming].filter((one) => !known.has(one))
  editor = new FakeEditor([...dimensionFeatures, ...others])
  editor.drawing.fontStore = tinyFonts()
  // Two upright strokes at x = -2 and x = 2, from y = -1 to 1, give the symbol its extent. Widths
  // expected below are multiples of these four units: at sx 100 a valve takes 400.
  const sides = [-2, 2].map((x) => ({ typeName: 'line', x1: x, y1: -1, x2: x, y2: 1 }))
  editor.drawing.addSymbol(SYMBOL, { id: SYMBOL, nestedEntities: sides })
})

/**
 * `fill` runs at once and the commit is awaited, so a caller that awaits this sees the drawing
 * after the whole transaction.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
/**
 * The pipe is placed at the origin, so the points of its line can be read as drawing coordinates.
 * `more` is spread last and can replace the type or the diameter.
 */
const draw = async (from: Point, to: Point, more: object = {}): Promise<DbWaterPipe> => {
  const pipeItem = { type: 'line', startPoint: from, endPoint: to, startWidth: 0, endWidth: 0 }
  return place<DbWaterPipe>('waterPipe', p(0, 0), { customedProps: { type: '给水', diameter: 25, pipeItem, ...more } })
}
/**
 * The entity is caught in a variable because it is made inside the callback, which has run by the
 * time `step` resolves. The cast is unchecked: the caller has to name the class that fits `type`.
 */
async function place<T extends DbEntity>(type: string, position: Point, attrs: object): Promise<T> {
  let made: DbEntity | undefined
  await step((transaction) => {
    made = transaction.newEntity(type, { position, ...attrs })
  })
  return made as T
}
/**
 * The work is done inside the transaction and before `updateEntity`, so the entity is handed over
 * in its new state.
 */
const change = (entity: DbEntity, work: () => void) =>
  step((transaction) => {
    work()
    transaction.updateEntity(entity)
  })
/**
 * Asked of the drawing each time, since valves and wells part pipes and the list changes during a
 * test.
 */
const pipesNow = () => editor.drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[]
const spans = () => pipesNow().map(({ start, end }) => `${start.x} ${start.y} – ${end.x} ${end.y}`)

test('a valve opens as much of its pipe as it is wide, also scaled, and lies along the pipe to which it is moved', async () => {
  const [level] = [await draw(p(0, 0), p(5000, 0)), await draw(p(9000, 0), p(9000, 5000))]
  // 400 is the width of the symbol at sx 100, four units times 100, which makes the horizontal
  // scale 1 at the start. Scaling by 2 gives 800, and setting the scale back to 1 gives 400 and sx
  // 100 again.
  const customedProps = { symbolId: SYMBOL, horizontalLength: 400 }
  const valve = await place<DbValve>('baseWsdValve', p(1000, 0), { sx: 100, sy: 100, rotate: 0, customedProps })
  expect([valve.lineIds, valve.gapOn(level)]).toEqual([[level.selId], 400])
  await change(valve, () => valve.scale(p(1000, 0), 2))
  expect([valve.gapOn(level), valve.panelValues()]).toEqual([800, expect.objectContaining({ horizontalScale: 2 })])
  await change(valve, () => valve.editEntityByUIParams({ horizontalScale: 1 }))
  expect([valve.gapOn(level), valve.attrs.sx]).toEqual([400, 100])
  // From 1000, 0 this leads to 9000, 2000, a point on the upright pipe, hence the 90 degrees. The
  // copy below is placed on that pipe with rotate 0 and is turned as well.
  await change(valve, () => valve.translate(p(8000, 2000)))
  expect(valve.attrs.rotate).toBeCloseTo(90)
  const copy = await place<DbValve>('baseWsdValve', p(9000, 4000), { rotate: 0, customedProps: { symbolId: SYMBOL } })
  expect(copy.attrs.rotate).toBeCloseTo(90)
})

test('a valve brings the texts of its symbol, and gives them back for those of another', async () => {
  // With a string as pattern, `replace` changes the first zero alone, which gives a second id of
  // the same form.
  const NAMED = SYMBOL.replace('0', '9')
  const anno = { name: 'size', format: 'DN50', position: p(0, 3), fontSize: 3, isVisible: true, alignment: 'middle' }
  editor.drawing.addSymbol(NAMED, { id: NAMED, nestedEntities: [], annos: [anno] })
  // The text stands at 0, 3 in the symbol. Scaled by 100 that is 0, 300, turned by 90 degrees it
  // is -300, 0, and from the valve at 1000, 0 it comes to 700, 0.
  const attrs = { sx: 100, sy: 100, rotate: 90, customedProps: { symbolId: NAMED } }
  const valve = await place<DbValve>('baseWsdValve', p(1000, 0), attrs)
  await change(valve, () => valve.takeTexts())
  const [text] = valve.childEntities()
  expect(text.attrs).toMatchObject({ format: 'DN50', position: { x: expect.closeTo(700), y: expect.closeTo(0) } })
  expect(text.attrs.fontSize).toBe(200)
  // The other symbol has no texts, so `takeTexts` returns the old text as the one to remove and
  // leaves the valve without children.
  valve.editEntityByUIParams({ symbolId: SYMBOL })
  expect(valve.takeTexts()).toEqual([text])
  expect(valve.childEntities()).toEqual([])
})

test('trimming takes a pipe with the valves on the part that goes, and undo brings both back', async () => {
  await draw(p(0, 0), p(500, 0))
  // One valve on each side of the cutting line at x = 250.
  for (const x of [100, 400])
    await place('baseWsdValve', p(x, 0), { customedProps: { symbolId: SYMBOL, horizontalLength: 4 } })
  await place('line', p(0, 0), { x1: 250, y1: -50, x2: 250, y2: 50 })
  // The ids are looked up in the drawing, so the result shows both that a valve still refers to a
  // living pipe and where that pipe now ends.
  const standing = () =>
    (editor.drawing.getModelsByTypeName('baseWsdValve') as DbValve[]).map(({ position, lineIds }) => [
      position.x,
      lineIds.map((id) => (editor.drawing.getObject(id) as DbWaterPipe).end.x),
    ])
  // The click at x = 300 picks the part from 250 to 500. The valve at 400 goes with it, and the
  // one at 100 stays on a pipe that ends at 250. The result is read after `settled`, because click
  // and key are not awaited.
  await editor.triggerCmd('trim')
  editor.click(300, 0)
  editor.key('Enter')
  await editor.settled()
  expect(standing()).toEqual([[100, [250]]])
  await editor.commitUndo()
  expect(standing()).toEqual([
    [100, [500]],
    [400, [500]],
  ])
})

test('the valve of a diagram belongs to both halves of a pipe that falls, at the height where it stands', async () => {
  await draw(p(0, 0), p(5000, 0), { startElevation: 3, endElevation: 2 })
  // The pipe falls from 3 to 2 over 5000, so at x = 2000 it is at 3 - 2000 / 5000 = 2.6, the
  // height given to the valve.
  const attrs = { sx: 100, sy: 100, symbolId: SYMBOL, customedProps: { elevation: 2.6 } }
  const valve = await place<DbEntity & WithFields>('systemValve', p(2000, 0), attrs)
  expect([valve.customedProps.elevation, valve.customedProps.connectPipeIds.length]).toEqual([2.6, 2])
})

test('the valve of a diagram parts its pipe at any height that the pipe is given, and leaves it whole', async () => {
  const pipe = await draw(p(0, 0), p(5000, 0), { startElevation: 3, endElevation: 3 })
  const attrs = { sx: 100, sy: 100, symbolId: SYMBOL, customedProps: { elevation: 3 } }
  const valve = await place<DbEntity & WithFields>('systemValve', p(2000, 0), attrs)
  expect(spans()).toEqual(['0 0 – 2000 0', '2000 0 – 5000 0'])
  // Both halves get their new height in one transaction, so they are never committed at different
  // heights.
  await step((transaction) => {
    for (const one of pipesNow()) {
      one.write({ startElevation: 1, endElevation: 1 })
      transaction.updateEntity(one)
    }
  })
  // The valve follows its pipe from 3 down to 1 and is not dropped for standing at another height.
  // It still names the pipe that was drawn first, whose id lived on when the pipe was parted.
  expect([valve.isDestroyed(), valve.customedProps.elevation, valve.customedProps.pipeId]).toEqual([
    false,
    1,
    pipe.selId,
  ])
  // Once the valve is gone nothing parts the halves, and they become one span again.
  await step((transaction) => transaction.destroyEntity(valve))
  expect(spans()).toEqual(['0 0 – 5000 0'])
})

test('a label tells the size of its pipe and goes with it', async () => {
  const pipe = await draw(p(0, 0), p(5000, 0))
  // No pipe is named here: the label finds the one that runs 400 below it.
  const label = await place<DbEntity & WithFields>('pipeDiameterDimension', p(2000, 400), {})
  // A function, because the text has to be read again after each change of the pipe.
  const shown = () => label.entities()[0].attrs.delta
  expect(shown()).toContain('DN25')
  await change(pipe, () => pipe.write({ diameter: 80 }))
  expect(shown()).toContain('DN80')
  // x = 6000 lies beyond the end of the pipe at 5000, so the label stays where it was.
  label.moveGripPointsAt(0, p(6000, 300))
  expect(label.attrs.position).toEqual(p(2000, 400))
  await step((transaction) => transaction.destroyEntity(pipe))
  expect(label.isDestroyed()).toBe(true)
})

test('the number of a well gives way to a pipe', async () => {
  // The pipes and the well share this type.
  const rain = { type: '雨水' }
  await draw(p(-5000, 0), p(5000, 0), rain)
  const attrs = { sx: 1, sy: 1, symbolId: SYMBOL, customedProps: { pipeType: '雨水', wellDiameter: 1 } }
  const well = await place<DbLayoutWell>('layoutWell', p(0, 0), attrs)
  expect(spans()).toHaveLength(2)
  // The symbol reaches two units to each side, so at 250 the outline lies 500 from the middle. The
  // number goes above it at first, since the pipes run left and right.
  await change(well, () => well.editEntityByUIParams({ wellDiameter: 250, number: 'Y1', location: '1' }))
  const place1 = well.tag?.attrs.position
  expect([place1?.x, place1?.y > 500, well.tag?.attrs.format]).toEqual([0, true, 'Y1'])
  // Up to its outline.
  await draw(p(0, 500), p(0, 5000), rain)
  // Two halves of the level pipe and the new one. That one takes the place above, so the number
  // moves below the outline.
  expect(well.lineIds).toHaveLength(3)
  expect(well.tag?.attrs.position.y).toBeLessThan(-500)
  // An empty number hides the tag but does not remove it.
  await change(well, () => well.editEntityByUIParams({ number: '' }))
  expect(well.tag?.display).toBe(false)
})

test('a grip moves a well without a number, and the number alone where it stands beside the well', async () => {
  const attrs = { sx: 250, sy: 250, symbolId: SYMBOL, customedProps: { pipeType: '雨水' } }
  const well = await place<DbLayoutWell>('layoutWell', p(0, 0), attrs)
  // The same grip index is used before and after the well gets its number, to show that its
  // meaning changes.
  const drag = () => change(well, () => well.moveGripPointsAt(0, p(1000, 0)))
  await drag()
  expect(well.position).toEqual(p(1000, 0))
  await change(well, () => well.editEntityByUIParams({ number: 'Y1', location: '1' }))
  // Grip 0 now belongs to the number: the well stays at 1000 while the number goes to 3000.
  well.moveGripPointsAt(0, p(3000, 0))
  expect([well.position, well.tag?.attrs.position]).toEqual([p(1000, 0), p(3000, 0)])
})

test('a painted sprinkler keeps its direction and its pipes', async () => {
  const attrs = { sx: 125, sy: 125, symbolId: SYMBOL }
  const model = { ...attrs, rotate: 90, customedProps: { connectMode: '上喷', relativeDrawingRatio: 250 } }
  // Source and target differ in direction, 90 against 0, and the connect mode is given to the
  // source alone, so what is copied can be told from what is kept. The expected sx of 250 is the
  // drawing ratio of the source, not the 125 both were placed with.
  const [from, to] = [await place('nozzle', p(0, 0), model), await place('nozzle', p(900, 0), { ...attrs, rotate: 0 })]
  to.format(from)
  expect(to.attrs).toMatchObject({ rotate: 0, sx: 250, customedProps: { connectMode: '上喷' } })
  expect(
    to
      .getProperty()
      .at(-1)
      ?.items.map(({ name }) => name),
  ).toContain('rotate')
})

test('the line that carries the texts of a well stays level and on the far side', async () => {
  const props = { turnPoint: p(100, 200), endPoint: p(400, 200), type: 4, serialNumber: 'Y1', bottomElevation: '-1' }
  const mark = await place<DbWellDimension>('wellDim', p(0, 0), { customedProps: props })
  // Rounded, because turning by a right angle leaves small remainders in the coordinates.
  const points = () => mark.getGripPoints().map(({ x, y }) => [x, y].map(Math.round))
  // The steps build on one another, so their order matters. The carrying line is 300 long and
  // points away from the start: with the turn at -100 it ends at -400. Turned by 90 degrees, 100,
  // 200 becomes -200, 100, yet the line stays level and ends at -500. Scaling doubles it to 600,
  // and the ratio of 50 halves it to 300 without moving the turn. Dragging the end takes over x =
  // 300 but not y = 900.
  const steps: [work: () => void, expected: number[][]][] = [
    [
      () => mark.moveGripPointsAt(1, p(-100, 200)),
      [
        [0, 0],
        [-100, 200],
        [-400, 200],
      ],
    ],
    [
      () => mark.mirror(p(0, 0), p(0, 1)),
      [
        [0, 0],
        [100, 200],
        [400, 200],
      ],
    ],
    [
      () => mark.rotate(Math.PI / 2, p(0, 0)),
      [
        [0, 0],
        [-200, 100],
        [-500, 100],
      ],
    ],
    [
      () => mark.scale(p(0, 0), 2),
      [
        [0, 0],
        [-400, 200],
        [-1000, 200],
      ],
    ],
    [
      () => mark.drawingRatioChange(50),
      [
        [0, 0],
        [-400, 200],
        [-700, 200],
      ],
    ],
    [
      () => mark.moveGripPointsAt(2, p(300, 900)),
      [
        [0, 0],
        [-400, 200],
        [300, 200],
      ],
    ],
  ]
  for (const [work, expected] of steps) {
    await change(mark, work)
    expect(points()).toEqual(expected)
  }
  // Entities without a `delta` add an empty list and drop out, which leaves the two texts to be
  // counted.
  expect(mark.entities().flatMap(({ attrs }) => attrs.delta ?? [])).toHaveLength(2)
})

test('extinguishers stand side by side about their place', async () => {
  const customedProps = { symbolId: SYMBOL, number: 4 }
  const row = await place<DbEntity & WithFields>('extinguisher', p(0, 0), { sx: 1, sy: 1, customedProps })
  // The symbols stand four units apart, centred on the place. Four of them begin at -(4 - 1) * 4 /
  // 2 = -6, three at -4, and without a row a single one stands at 0.
  const middles = () => row.entities().map(({ attrs }) => attrs.position.x)
  expect(middles()).toEqual([-6, -2, 2, 6])
  row.editEntityByUIParams({ number: 3 })
  expect(middles()).toEqual([-4, 0, 4])
  row.editEntityByUIParams({ isRow: false })
  expect(middles()).toEqual([0])
  // The palette offers the models of its kind alone.
  row.setProperty('type', '2')
  // The list is filtered and not searched, so the check also fails if there is more than one row
  // for the model.
  const rows = row
    .getProperty()
    .at(-1)
    ?.items.filter(({ name }) => name === 'model')
  expect(rows?.map(({ options }) => options?.[0].value)).toEqual(['MFT/ABC20'])
})
