/*
 * Runs the wires in a fake editor, partly through whole commands with clicks and typed text,
 * partly by calling the entity itself. Each test stores its wires by number, lets something happen
 * and compares the paths of the wires that the drawing then holds. The editor is made anew before
 * each test, so the helpers that store or read wires work only inside one.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import breaking from '#commands/modify/break/feature.ts'
import extend from '#commands/modify/extend/feature.ts'
import fillet from '#commands/modify/fillet/feature.ts'
import painter from '#commands/modify/formatPainter/feature.ts'
import mirror from '#commands/modify/mirror/feature.ts'
import offset from '#commands/modify/offset/feature.ts'
import trim from '#commands/modify/trim/feature.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import wires from './feature.ts'
import type { DbPlaneWiring } from './planeWiring.ts'
import { dimToStr } from './props.ts'

let editor: FakeEditor

const straight = (x1: number, y1: number, x2: number, y2: number): PolylineItem => ({
  ...{ type: 'line', startPoint: { x: x1, y: y1 }, endPoint: { x: x2, y: y2 }, startWidth: 3, endWidth: 3 },
})
/** Half round, to the left of its way from right to left. */
const round: PolylineItem = {
  ...{ type: 'arc', startPoint: { x: 500, y: 100 }, endPoint: { x: 500, y: 300 }, startWidth: 3, endWidth: 3 },
  ...{ radius: 100, isLargeArc: false, isSweep: false },
}
const wire = (index: number, ...dataArray: PolylineItem[]) =>
  editor.store('planeWiring', index, { customedProps: { loopNumber: 'WL1', type: 'BV', dataArray } }) as DbPlaneWiring

beforeEach(() => {
  // Values kept under these keys would otherwise pass from one test to the next and change what
  // fillet or offset starts with.
  for (const key of ['ChamferStorage', 'OffsetDist']) localTexts.removeItem(key)
  const commands = [breaking, extend, fillet, mirror, offset, painter, trim]
  editor = new FakeEditor([core, arc, block, line, polyline, wires, ...commands])
})

const stored = () => editor.drawing.getModelsByTypeName('planeWiring') as DbPlaneWiring[]
/**
 * One letter for the kind of piece, then its rounded start and end, such as "l 100 100 500 100, a
 * 500 100 500 300". Radius, sweep and widths don't appear, so tests that care for them look at the
 * pieces.
 */
const pathOf = ({ pieces }: DbPlaneWiring) =>
  pieces
    .map(({ type, startPoint: a, endPoint: b }) => [type[0], ...[a.x, a.y, b.x, b.y].map(Math.round)].join(' '))
    .join(', ')

// Breaking leaves out the stretch from 200 to 300, though the clicks lie a little beside the wire.
// Trimming between the edges at 400 and 500 leaves the arc as a wire of its own. The offset of 20
// lies inside the arc about (500, 200), so its radius falls from 100 to 80 and it runs from 120 to
// 280.
test.each([
  {
    ...{ cmd: 'break', acts: [[300, 103], 'f', [200, 102], [300, 97]] },
    paths: ['l 100 100 200 100', 'l 300 100 500 100, a 500 100 500 300'],
  },
  { cmd: 'trim', acts: [[450, 100]], paths: ['l 100 100 400 100', 'a 500 100 500 300'], cut: 400 },
  {
    ...{ cmd: 'offset', acts: ['20', [200, 100], [200, 200]] },
    paths: ['l 100 100 500 100, a 500 100 500 300', 'l 100 120 500 120, a 500 120 500 280'],
  },
])('$cmd: pieces and copies are wires with the same values, arcs and all', async ({ cmd, acts, paths, cut }) => {
  wire(1, straight(100, 100, 500, 100), round)
  // Only the trim case needs edges; they cross the straight piece at 400 and at 500, where the arc
  // begins.
  if (cut) for (const [i, x] of [cut, 500].entries()) editor.store('line', 2 + i, { x1: x, y1: 50, x2: x, y2: 150 })
  await editor.triggerCmd(cmd)
  for (const act of acts) {
    if (typeof act === 'string') editor.type(act)
    else editor.click((act as number[])[0], (act as number[])[1])
  }
  expect(stored().map(pathOf)).toEqual(paths)
  // A set with a single value shows that no piece or copy has lost its loop number.
  expect(new Set(stored().map(({ customedProps }) => customedProps.loopNumber))).toEqual(new Set(['WL1']))
})

test('two wires become one with a round corner; what is no wire is taken in', async () => {
  const first = wire(1, straight(100, 100, 350, 100))
  wire(2, straight(400, 130, 400, 400))
  const corner = async (radius: string, ...at: [number, number][]) => {
    await editor.triggerCmd('fillet')
    editor.type('r')
    editor.type(radius)
    for (const [x, y] of at) editor.click(x, y)
  }
  // The two wires would meet at (400, 100). A radius of 40 puts the ends of the arc at (360, 100)
  // and (400, 140), so the first wire grows by 10 and the second loses 10.
  await corner('40', [200, 100], [400, 300])
  expect(stored().map(pathOf)).toEqual(['l 100 100 360 100, a 360 100 400 140, l 400 140 400 400'])
  // The object stored first is still the joined wire, and the new arc has taken its width.
  expect([first.customedProps.type, first.pieces[1].startWidth]).toEqual(['BV', 3])
  editor.store('line', 9, { x1: 500, y1: 500, x2: 800, y2: 500 })
  // A radius of 0 makes a sharp corner: the plain line is led back from 500 to 400 and becomes the
  // last piece of the wire.
  await corner('0', [600, 500], [400, 300])
  expect(stored().map(pathOf)).toEqual(['l 100 100 360 100, a 360 100 400 140, l 400 140 400 500, l 400 500 800 500'])
})

test('grips, mirror and scale of the drawing keep arcs and widths in order', () => {
  const one = wire(1, straight(100, 100, 500, 100), round)
  one.moveGripPointsAt(2, { x: 500, y: 0 })
  // There is no grip with this number, so the path must stay as the move before left it.
  one.moveGripPointsAt(9, { x: 0, y: 0 })
  expect(pathOf(one)).toBe('l 100 100 500 0, a 500 0 500 300')
  one.mirror({ x: 0, y: 0 }, { x: 0, y: 1 })
  // Mirrored at the y axis, 500 becomes -500 and the arc turns the other way round, so its sweep
  // must flip too.
  expect(one.pieces[1]).toMatchObject({ isSweep: true, endPoint: { x: -500, y: 300 } })
  one.drawingRatioChange(50)
  expect([one.pieces[0].startWidth, one.attrs.lineTypeScale]).toEqual([1.5, 0.5])
})

test('the painter makes wires of lines and polylines, each piece in its own shape', async () => {
  // The width of 7 differs from the 3 of the polyline, so the result shows from which of them it
  // comes.
  const source = wire(1, { ...straight(0, 900, 100, 900), startWidth: 7 })
  editor.store('polylinePlus', 2, { dataArray: [straight(100, 100, 500, 100), round], closed: false })
  const [made] = source.specialFormat(editor.drawing.entities()[1]) as DbPlaneWiring[]
  expect([pathOf(made), made.customedProps.type, made.pieces[1].endWidth]).toEqual([
    'l 100 100 500 100, a 500 100 500 300',
    'BV',
    7,
  ])
})

// The pipe size 20 shows only together with a wiringMode, and a type with nothing but a layPos
// gives no label at all.
test.each([
  [
    { type: 'BV', spec: '3x2.5', wiringMode: 'SC', polingR: '20', layPos: 'WC', wireMaterialKind: '2' },
    'ZR-BV-3x2.5-SC20-WC',
  ],
  [{ type: 'BV', spec: '3x2.5', wiringMode: '', polingR: '20', wireMaterialKind: '1' }, 'BV-3x2.5'],
  [{ type: 'BV', layPos: 'WC' }, ''],
] as const)('the label of %o is "%s"', (dimension, label) => {
  expect(dimToStr(dimension)).toBe(label)
})
