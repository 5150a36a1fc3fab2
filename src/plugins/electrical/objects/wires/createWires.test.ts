/*
 * Checks how wires are laid through `createWires`: the gaps where they cross, their ends at
 * devices, their layer and label, and that none is laid twice. Each test gets a fresh editor, lays
 * wires by committed transactions and then compares coordinates. `spans` reads the wires as they
 * are stored, `shownSpans` the parts that are drawn once gaps are cut out, so a cut wire counts
 * once in the first and several times in the second.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import device from '#database/entities/device/feature.ts'
import layout from '#database/entities/layout/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { createWires, type WireSegment } from './createWires.ts'
import wires from './feature.ts'
import type { DbPlaneWiring } from './planeWiring.ts'

const LAMP = `s:1:${'a'.repeat(32)}`

let editor: FakeEditor
// At a drawing ratio of 100, 1 mm on paper is 100 units in the model; the expected gaps and widths
// rest on this.
beforeEach(() => {
  editor = new FakeEditor([core, block, circle, device, layout, line, polyline, symbol, wires], {
    systemVariable: { drawingRatio: 100 },
  })
  // As large as it stands there, with a place for wires at each side.
  const ports = [1, 0, -1, 0].map((x, i) => ({ x, y: [0, 1, 0, -1][i] }))
  // The circle passes through the four ports, so the places for wires lie exactly on the edge of
  // the lamp.
  const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 1 }]
  editor.drawing.addSymbol(LAMP, { id: LAMP, ports, nestedEntities })
})

/**
 * Scaled by 200, the ports lie 200 from the centre: a wire between lamps at 0 and 3000 runs from
 * 200 to 2800.
 */
const lamp = (index: number, x: number, y: number) =>
  editor.store('device', index, { symbolId: LAMP, position: { x, y }, sx: 200, sy: 200, sz: 1, rotate: 0 })

const at = (x: number, y: number): Point => ({ x, y })
const straight = (x1: number, y1: number, x2: number, y2: number, more: Partial<WireSegment> = {}): WireSegment => ({
  path: [at(x1, y1), at(x2, y2)],
  ...more,
})

/**
 * One call is one transaction and one step, so a single undo takes back everything that it laid
 * and cut.
 */
async function lay(...segments: WireSegment[]): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  createWires(segments, transaction)
  await transaction.commit('wires')
}
const stored = () => editor.drawing.getModelsByTypeName('planeWiring') as DbPlaneWiring[]
/**
 * From the start of the first piece to the end of the last, rounded, and sorted by the y and then
 * the x of the start, so the order of laying doesn't matter.
 */
const spans = () =>
  stored()
    .map(({ pieces }) => [pieces[0].startPoint, pieces[pieces.length - 1].endPoint])
    .map((ends) => ends.flatMap(({ x, y }) => [Math.round(x), Math.round(y)]))
    .sort((a, b) => a[1] - b[1] || a[0] - b[0])

/** What one sees of them. */
const shown = () => stored().flatMap((wire) => wire.entities().map(({ attrs }) => attrs.dataArray as PolylineItem[]))
/**
 * Not sorted, unlike `spans`; tests with several parts sort them or look for one among them.
 */
const shownSpans = () =>
  shown().map((items) =>
    [items[0].startPoint, items[items.length - 1].endPoint].flatMap(({ x, y }) => [Math.round(x), Math.round(y)]),
  )

/**
 * The level wire that several tests cross.
 */
const lower = straight(0, 1000, 4000, 1000)

test.each([
  { name: 'over', wiringPosition: 0 as const, whole: [2000, 0, 2000, 2000] },
  { name: 'under', wiringPosition: 1 as const, whole: [0, 1000, 4000, 1000] },
])('a wire laid $name another one leaves that on top whole and a gap of 1 mm to each side', async (position) => {
  // The wires cross at 2000,1000. With 100 to each side, the upright one is left up to 900 and
  // from 1100 when it lies under, the level one up to 1900 and from 2100 when it doesn't.
  const { wiringPosition, whole } = position
  await lay(lower)
  await lay(straight(2000, 0, 2000, 2000, { wiringPosition }))
  expect(stored()).toHaveLength(2)
  const parts = wiringPosition
    ? [
        [2000, 0, 2000, 900],
        [2000, 1100, 2000, 2000],
      ]
    : [
        [0, 1000, 1900, 1000],
        [2100, 1000, 4000, 1000],
      ]
  expect(shownSpans().sort()).toEqual([whole, ...parts].sort())
  // The gap in the first wire goes with the second one, as both belong to the same step.
  await editor.undo()
  expect(shownSpans()).toEqual([[0, 1000, 4000, 1000]])
})

test('nothing is cut where wires meet, where the new one says so, and where nothing would be left', async () => {
  await lay(lower)
  // In turn: one that begins on the lower wire, one that begins at its end, and one that crosses
  // it but asks for no gap.
  await lay(
    straight(2000, 1000, 2000, 2000),
    straight(4000, 1000, 5000, 0),
    straight(3000, 0, 3000, 2000, { wiringPosition: 2 }),
  )
  expect(stored()).toHaveLength(4)
  // The gap would reach from 900 to 1100 and swallow the short wire from 900 to 1050, so that
  // stays whole: six wires, six parts.
  await lay(straight(900, 3000, 1050, 3000), straight(1000, 2500, 1000, 3500))
  expect(shown()).toHaveLength(6)
  expect(shownSpans()).toContainEqual([900, 3000, 1050, 3000])
})

test('gaps that overlap become one, go round corners, and leave arcs as bent as they were', async () => {
  // A half circle about 1000,0 that passes through 1000,1000; the line then goes on downwards from
  // 2000,0.
  const half: PolylineItem = {
    ...{ type: 'arc', startPoint: at(0, 0), endPoint: at(2000, 0), startWidth: 0, endWidth: 0 },
    ...{ radius: 1000, isLargeArc: false, isSweep: true },
  }
  const on: PolylineItem = {
    type: 'line',
    startPoint: at(2000, 0),
    endPoint: at(2000, -1000),
    startWidth: 0,
    endWidth: 0,
  }
  await lay({ path: [half, on] })
  await lay(straight(1000, 500, 1000, 1500), straight(1050, 500, 1050, 1500), straight(1500, -50, 2500, -50))
  const bent = shown().filter(([piece]) => piece.type === 'arc')
  expect(bent.map((pieces) => pieces.length)).toEqual([1, 1])
  // The last gap begins at 50 on the round piece.
  const [left, right] = bent.map(([piece]) => piece)
  expect([left, right]).toMatchObject([{ radius: 1000 }, { radius: 1000 }])
  // On a radius of 1000 a gap of 100 is an angle of 0.1, so the left part ends at about x = 900.
  expect(left.endPoint.x).toBeCloseTo(1000 - 1000 * Math.sin(0.1))
  expect(right.startPoint.x).toBeCloseTo(1000 + 1000 * Math.sin(Math.asin(0.05) + 0.1), 1)
  // Of the 100 before the third crossing, 50 lie on the line and 50 on the arc, an angle of 0.05.
  // The 100 after it end at y = -150, where the rest of the line begins.
  expect(right.endPoint.x).toBeCloseTo(1000 + 1000 * Math.cos(0.05))
  expect(shownSpans()).toContainEqual([2000, -150, 2000, -1000])
})

test('a wire begins and ends at the edges of lamps, and one that runs through a lamp is parted by it', async () => {
  const lamps = [0, 3000, 6000].map((x, i) => lamp(i + 1, x, 0))
  // Both ends lie inside lamps but off their centres, and are led to the ports at 200 and 5800.
  // The lamp in the middle takes out 2800 to 3200.
  await lay(straight(20, 10, 6010, -30))
  expect(spans()).toEqual([
    [200, 0, 2800, 0],
    [3200, 0, 5800, 0],
  ])
  // With connection type 0 a wire keeps the points it was given. The second one lies wholly inside
  // the first lamp and is left as it is.
  await lay(straight(0, 0, 0, 2000, { connectionType: 0 }), straight(50, 0, 80, 40))
  expect(spans()).toEqual(
    expect.arrayContaining([
      [0, 0, 0, 2000],
      [50, 0, 80, 40],
    ]),
  )
  expect(lamps.every((one) => one.attrs.rotate === 0)).toBe(true)
})

test('wires lie on the layer of their kind, with its width, loop number and label', async () => {
  // The first has no category and gets the current layer and its loop number; the second names its
  // category, and its own loop number wins over that of the layer.
  await lay(lower, straight(0, 0, 1000, 0, { category: '消防报警', loopNumber: 'S7' }))
  const looks = stored().map(({ layer, customedProps }) => [
    layer?.name,
    customedProps.loopNumber,
    customedProps.annotation,
    customedProps.dataArray[0].startWidth,
  ])
  expect(looks).toEqual([
    ['WIRE-照明', 'WL1', 'BV-3x2.5-SC20-CC', 30],
    ['WIRE-消防报警', 'S7', 'NH-RVS-2x1.5-SC20-CC', 30],
  ])
})

test('on a sheet wires cut each other, in its own millimetres, and none of the model', async () => {
  await lay(lower)
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  transaction.newLayout('A3')
  await transaction.commit()
  // From here on wires are laid on the sheet, where 1 mm is one unit: the gap at 20 reaches from
  // 19 to 21 instead of 100 to each side.
  editor.drawing.activeLayoutIndex = 0
  await lay(straight(0, 1000, 40, 1000))
  await lay(straight(20, 0, 20, 2000))
  expect(spans()).toEqual([[0, 1000, 4000, 1000]])
  const drawn = editor.drawing.layouts[0].entities() as DbPlaneWiring[]
  const items = drawn.flatMap((wire) => wire.entities().flatMap(({ attrs }) => attrs.dataArray as PolylineItem[]))
  expect(items.map(({ startPoint, endPoint }) => [startPoint.x, endPoint.x]).sort()).toEqual([
    [0, 19],
    [20, 20],
    [21, 40],
  ])
})

test('a wire is not laid on its like, from whichever end; of a longer one only what is missing', async () => {
  for (const [i, x] of [0, 3000, 6000].entries()) lamp(i + 1, x, 0)
  // The second is the first one reversed, and is recognised although both are laid in the same
  // step.
  await lay(straight(0, 0, 3000, 0), straight(3000, 0, 0, 0))
  expect(spans()).toHaveLength(1)
  // A copy, because comparing the live list with itself would prove nothing.
  const steps = [...editor.drawing.operationHistory.actions]
  await lay(straight(0, 0, 3000, 0), straight(3000, 0, 0, 0))
  // There is nothing to take back.
  expect(editor.drawing.operationHistory.actions).toEqual(steps)
  // The lamp at 3000 parts this into two ways; the first is there already, so only 3200 to 5800 is
  // laid.
  await lay(straight(0, 0, 6000, 0))
  const both = [
    [200, 0, 2800, 0],
    [3200, 0, 5800, 0],
  ]
  expect(spans()).toEqual(both)
  // Another circuit takes the same way.
  await lay(straight(0, 0, 3000, 0, { loopNumber: 'S7' }), straight(0, 0, 3000, 0, { category: '消防报警' }))
  // Another loop number or another layer makes a wire a different one, so both are added to the
  // two that were there.
  expect(spans()).toHaveLength(4)
  await editor.undo()
  expect(spans()).toEqual(both)
})

test('wires go with devices that are moved without them', async () => {
  const [left, right] = [lamp(1, 0, 0), lamp(2, 4000, 0)]
  await lay(straight(0, 0, 4000, 0), straight(4000, 0, 4000, 3000), straight(4000, 0, 8000, 0, { connectionType: 0 }))
  const ends = () =>
    stored().map(({ pieces: [{ startPoint: a, endPoint: b }] }) => [a.x, a.y, b.x, b.y].map(Math.round).join(' '))
  // Only the devices passed in are moved; wires that depend on them must be brought along by the
  // commit.
  const move = async (by: Point, ...entities: DbEntity[]) => {
    const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
    for (const entity of entities) {
      entity.translate?.(by)
      transaction.updateEntity(entity)
    }
    await transaction.commit('move')
  }
  // To the places that are nearest to the other ends. The last one ends where it was clicked.
  await move(at(0, 5000), right)
  // From 200,0 the port at 4000,4800 is about 6122 away and the one at 3800,5000 about 6161, so
  // the wire changes to the lower port.
  expect(ends()).toEqual(['200 0 4000 4800', '4000 4800 4000 3000', '4000 0 8000 0'])
  await editor.undo()
  expect(ends()).toEqual(['200 0 3800 0', '4000 200 4000 3000', '4000 0 8000 0'])
  await move(at(0, 1000), left, right)
  expect(ends()[0]).toBe('200 1000 3800 1000')
  // With the wires, so far that one begins where the other lamp had its place for it.
  await move(at(4000, 0), left, right, ...stored())
  // Wires moved along with their lamps shift by 4000 once, not a second time for following them.
  expect(ends()[0]).toBe('4200 1000 7800 1000')
})
