/*
 * Runs the tray commands, objects and settings against a fake editor and compares the resulting
 * coordinates, joints and layers. Trays come either from `begin` and `draw`, which go through the
 * drawing command and so get fittings, or from `lay`, which commits bare trays. `places` then
 * reads the trays back as sorted, rounded coordinates, and `expectWhole` checks the joints from
 * both sides. The tests share the `editor` variable, which is filled anew before each of them, and
 * the stored parameters, which `begin` overwrites before it starts the command.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbBridge } from '../../objects/trays/bridge.ts'
import type { DbBridgeCorner } from '../../objects/trays/bridgeCorner.ts'
import trays from '../../objects/trays/feature.ts'
import { getBridgeSetting } from '../../settings/trays/bridgeSetting.ts'
import settings from '../../settings/trays/feature.ts'
import { updateBridgeSetting } from '../../settings/trays/updateBridgeSetting.ts'
import { changeHorizontalOffset, getBridgeElevation } from './bridgeParams.ts'
import commands from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  // The features are registered with a new editor each time, so trays and layers of one test are
  // not in the drawing of the next.
  editor = new FakeEditor([core, block, line, polyline, hatch, settings, trays, commands])
})

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Start and end of a tray in the order in which `places` gives them, so that one list can be both
 * laid and compared.
 */
type Ends = [x1: number, y1: number, x2: number, y2: number]

/** Trays 200 wide have fittings that reach 400 from their centre. */
const begin = (params: object = {}) => {
  // The whole stored text is replaced, so a `horizontalMode` or an elevation from an earlier start
  // does not linger. The elevation is given in thousands here: 3 stands for the 3000 that `lay`
  // uses.
  localTexts.setItem('params.drawBridge', JSON.stringify({ width: 200, height: 100, elevation: 3, ...params }))
  return editor.triggerCmd('drawBridge')
}
const draw = (...points: [number, number][]) => {
  for (const [x, y] of points) editor.click(x, y)
}
const all = () => editor.drawing.getModelsByTypeName('bridge') as DbBridge[]
const corners = () => editor.drawing.getModelsByTypeName('bridgeCorner') as DbBridgeCorner[]
/** In order of where they begin: from left to right, and upwards. */
const places = () =>
  all()
    .map(({ start, end }) => [start.x, start.y, end.x, end.y].map(Math.round))
    .sort(([x1, y1], [x2, y2]) => x1 - x2 || y1 - y2)

/** Each end of a fitting is that of its tray, and both name each other. */
function expectWhole(count: number): void {
  // Gives one entry per port. An empty port, a tray that does not name this fitting, or an end
  // more than 0.001 away from the port gives false.
  const joined = corners().flatMap((corner) =>
    corner.getPartners().map((tray, port) => {
      // Found by the id of the fitting, so the link back from the tray is checked at the same
      // time.
      const end = (['start', 'end'] as const).find((stop) => tray?.partnerId(stop) === corner.selId)
      return Boolean(tray && end && samePoint(tray[end], corner.customedProps.endPoints[port].point, 1e-3))
    }),
  )
  // The length counts too: an elbow and a tee need 2 + 3 = 5 entries, and 0 passes only while no
  // fitting has a port.
  expect(joined).toEqual(Array(count).fill(true))
}
async function lay(...list: Ends[]): Promise<void> {
  // One commit for the whole list, without the drawing command, so the trays begin with no
  // fittings between them.
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  for (const [x1, y1, x2, y2] of list)
    transaction.newEntity('bridge', { customedProps: { start: p(x1, y1), end: p(x2, y2), elevation: 3000 } })
  await transaction.commit('lay')
}

test('trays are laid click by click with a fitting at each turn; pushed aside they stay joined', async () => {
  await begin()
  draw([0, 0], [3000, 0], [3000, 4000])
  // The elbow has its centre at (3000, 0), and both trays stop 400 short of it: 3000 - 400 = 2600,
  // and 0 + 400 = 400.
  expect(places()).toEqual([
    [0, 0, 2600, 0],
    [3000, 400, 3000, 4000],
  ])
  // Straight on the last one grows, and U takes that back.
  draw([3000, 5000])
  expect(places()[1]).toEqual([3000, 400, 3000, 5000])
  editor.inputViewController.type('u')
  // Typing returns before the step is taken back, so the expectation is tried again until it
  // holds.
  await vi.waitFor(() => expect(places()[1]).toEqual([3000, 400, 3000, 4000]))
  editor.cancelCmd()
  // Another one ends within the first, which it divides; one at another height passes.
  await begin()
  // The last click lies on the axis of the first tray. The tee around (1000, 0) takes 400 to each
  // side, which leaves ends at 600 and 1400, and the upright tray stops at 400.
  draw([1000, 3000], [1000, 0])
  editor.cancelCmd()
  await begin({ elevation: 4 })
  draw([500, 3000], [500, 0])
  editor.cancelCmd()
  const before = [
    [0, 0, 600, 0],
    [500, 3000, 500, 0],
    [1000, 3000, 1000, 400],
    [1400, 0, 2600, 0],
    [3000, 400, 3000, 4000],
  ]
  expect(places()).toEqual(before)
  expectWhole(5)

  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  // Since the division this is only the left part, from 0 to 600.
  const first = all().find(({ start }) => start.x === 0) as DbBridge
  first.translate(p(0, -500))
  transaction.updateEntity(first)
  await transaction.commit('push')
  // The tee moves down to (1000, -500) and takes the right part and the elbow along. The upright
  // trays keep their far ends, and only the joined ones follow: -500 + 400 = -100. The tray at x =
  // 500 has no joint and stays.
  expect(places()).toEqual([
    [0, -500, 600, -500],
    [500, 3000, 500, 0],
    [1000, 3000, 1000, -100],
    [1400, -500, 2600, -500],
    [3000, -100, 3000, 4000],
  ])
  expectWhole(5)
  // A single undo has to bring back the pushed tray together with everything that followed it.
  await editor.commitUndo()
  expect(places()).toEqual(before)
  expectWhole(5)
})

test('a tray that becomes wider moves nothing, and its fittings have mouths as wide', async () => {
  await begin()
  draw([0, 0], [3000, 0], [3000, 4000])
  editor.cancelCmd()
  const before = places()
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  all()[0].editEntityByUIParams({ width: 400 })
  transaction.updateEntity(all()[0])
  await transaction.commit('widen')
  expect(places()).toEqual(before)
  // Each mouth has the width of its own tray, 400 and 200, while the fitting as a whole takes the
  // larger one.
  const { endPoints, width } = corners()[0].customedProps
  expect([endPoints.map((end: { width: number }) => end.width), width]).toEqual([[400, 200], 400])
})

test('of another system it lies on the layer of that; raised it leaves its fittings until it is level again', async () => {
  await begin()
  draw([0, 0], [3000, 0], [3000, 4000])
  editor.cancelCmd()
  // Each change is a commit of its own, so the undo below takes back just the last one.
  const change = async (one: DbBridge | DbBridgeCorner, key: string, value: unknown) => {
    const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
    one.setProperty(key, value)
    transaction.updateEntity(one)
    await transaction.commit('change')
  }
  const layers = () => [all()[0], corners()[0]].map(({ layer }) => layer?.name)
  await change(all()[0], 'system', '消防')
  await change(corners()[0], 'system', '通信')
  expect(layers()).toEqual(['TRAY-消防', 'TRAY-通信'])
  await editor.commitUndo()
  // With the fitting's own change undone it is on its first layer again: one changed tray out of
  // two had not moved it.
  expect(layers()).toEqual(['TRAY-消防', 'TRAY-强电'])
  // The fitting goes along with the last of its trays.
  await change(all()[1], 'system', '消防')
  expect(layers()).toEqual(['TRAY-消防', 'TRAY-消防'])
  await change(all()[0], 'elevation', 3500)
  expect(all()[0].partnerId('end')).toBeUndefined()
  // The port that was left stays in the list as undefined, so the other tray keeps its index.
  expect(corners()[0].getPartners()).toEqual([undefined, all()[1]])
  await change(all()[0], 'elevation', 3000)
  expectWhole(2)
})

test('with their left side on the points all trays of a run lie to the right of them, and are scaled as a whole', async () => {
  await begin({ horizontalMode: 'top' })
  draw([0, 0], [3000, 0], [3000, 4000])
  editor.cancelCmd()
  // Half the width of 200 is the shift: the level axis lies at y = -100 and the upright one at x =
  // 3100. The elbow is centred where they meet, hence 3100 - 400 = 2700 and -100 + 400 = 300.
  expect(places()).toEqual([
    [0, -100, 2700, -100],
    [3100, 300, 3100, 4000],
  ])
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  // Trays and fitting are scaled one by one but committed together; the joints must hold although
  // each partner was changed by itself.
  for (const one of [...all(), ...corners()]) {
    one.scale(p(0, 0), 2)
    transaction.updateEntity(one)
  }
  await transaction.commit('scale')
  expect(places()).toEqual([
    [0, -200, 5400, -200],
    [6200, 600, 6200, 8000],
  ])
  expectWhole(2)
  // Two trays and one fitting, each with 200 by 100 doubled.
  expect([...all(), ...corners()].map(({ customedProps: { width, height } }) => [width, height])).toEqual(
    Array(3).fill([400, 200]),
  )
})

test('an elbow becomes a tee, and a tee a cross, where a tray is drawn out of it', async () => {
  await begin()
  draw([0, 0], [3000, 0], [3000, 3000])
  editor.cancelCmd()
  // Both new trays start in the centre of the elbow. The first adds a third port to the right, the
  // second a fourth one downwards.
  for (const to of [p(6000, 0), p(3000, -3000)]) {
    await begin()
    draw([3000, 0], [to.x, to.y])
    editor.cancelCmd()
  }
  expect(places()).toEqual([
    [0, 0, 2600, 0],
    [3000, -400, 3000, -3000],
    [3000, 400, 3000, 3000],
    [3400, 0, 6000, 0],
  ])
  expectWhole(4)
})

const run: Ends = [0, 0, 4000, 0]
// The expected ends follow from where the axes meet. For the elbow that is (5000, 0), so the run
// grows from 4000 to 4600 and the upright tray from 1000 down to 400. The tee at (2000, 0) divides
// the run at 1600 and 2400.
test.each<{ what: string; subType: string; given: Ends[]; result?: Ends[] }>([
  {
    ...{ what: 'an elbow', subType: 'cornerCross', given: [run, [5000, 1000, 5000, 4000]] },
    result: [
      [0, 0, 4600, 0],
      [5000, 400, 5000, 4000],
    ],
  },
  { what: 'no elbow of parallel trays', subType: 'cornerCross', given: [run, [0, 900, 4000, 900]] },
  {
    ...{ what: 'a tee within a tray', subType: 'threeCross', given: [run, [2000, 900, 2000, 4000]] },
    result: [
      [0, 0, 1600, 0],
      [2000, 400, 2000, 4000],
      [2400, 0, 4000, 0],
    ],
  },
  { what: 'no tee of trays that cross', subType: 'threeCross', given: [run, [2000, -900, 2000, 4000]] },
  {
    ...{ what: 'no tee of trays on one line', subType: 'threeCross' },
    given: [run, [4500, 0, 6000, 0], [7000, 0, 9000, 0]],
  },
  {
    ...{ what: 'a cross', subType: 'fourCross' },
    given: [run, [5000, 600, 5000, 4000], [6000, 0, 9000, 0], [5000, -600, 5000, -4000]],
    result: [
      [0, 0, 4600, 0],
      [5000, -400, 5000, -4000],
      [5000, 400, 5000, 4000],
      [5400, 0, 9000, 0],
    ],
  },
])('selected trays: $what', async ({ subType, given, result = given }) => {
  // A case without `result` falls back to `given` itself. The identity check in the last line
  // recognises that as a refusal, where the trays stay as laid and no ports are expected.
  await lay(...given)
  // The trays are selected before the command starts, as it gets only the kind of fitting as a
  // parameter.
  editor.drawing.selectSet.addEntities(all())
  await editor.triggerCmd('panelCornerCross', { subType })
  await editor.settled()
  expect(places()).toEqual(result)
  expectWhole(result === given ? 0 : Number({ cornerCross: 2, threeCross: 3, fourCross: 4 }[subType]))
})

test('two trays in line become one, which keeps the fittings at its outer ends; others are refused', async () => {
  await begin()
  draw([0, 0], [3000, 0], [3000, 4000])
  editor.cancelCmd()
  // The first of these lies in line with the drawn tray, with a gap of 500 between them; the
  // second runs parallel, 900 above.
  await lay([-3000, 0, -500, 0], [0, 900, 2000, 900])
  const unite = async (a: Point, b: Point) => {
    await editor.triggerCmd('unionBridge')
    draw([a.x, a.y], [b.x, b.y])
    await editor.settled()
  }
  await unite(p(-2000, 100), p(1000, 1000))
  // Two drawn and two laid trays: the parallel one was refused, so none has gone.
  expect(all()).toHaveLength(4)
  // The laid tray is clicked first and is the one that survives, so the elbow at 2600 has to pass
  // over to it from the drawn one.
  await unite(p(-2000, 100), p(1000, 100))
  expect(places()).toEqual([
    [-3000, 0, 2600, 0],
    [0, 900, 2000, 900],
    [3000, 400, 3000, 4000],
  ])
  expectWhole(2)
})

test('heights and sides as the panel says', () => {
  const height = (verticalMode: 'bottom' | 'mid' | 'top', elevation = 2.5, verticalOffset = 0) =>
    getBridgeElevation({ elevation, verticalOffset, height: 100, verticalMode })
  // The result is the underside: 2.5 becomes 2500, from which half the height of 100 is taken for
  // the middle and all of it for the top. The offset is added unscaled, 3000 + 200.
  expect([height('bottom'), height('mid'), height('top'), height('bottom', 3, 200)]).toEqual([2500, 2450, 2400, 3200])
  const sides = (['mid', 'top', 'bottom'] as const).map((horizontalMode) =>
    changeHorizontalOffset({ width: 200, horizontalOffset: 0, horizontalMode }),
  )
  // Half the width to either side, with the sign that puts the run to the right of its points for
  // `top`.
  expect(sides).toEqual([0, -100, 100])
})

test('the setting renames the layer of a system, and moves on to one that has the name already', async () => {
  await begin()
  draw([0, 0], [3000, 0])
  editor.cancelCmd()
  const { drawing } = editor
  const rows = getBridgeSetting(drawing)
  const { layer } = all()[0]
  rows[0] = { ...rows[0], layerName: 'Power trays', color: '4' }
  updateBridgeSetting(rows, drawing)
  // `layer` was fetched before the update, so these values show that the same layer was renamed
  // and not replaced by a new one.
  expect([layer?.name, layer?.attrs.color, layer?.attrs.desc]).toEqual(['Power trays', '4', '强电'])
  const again = getBridgeSetting(drawing)
  again[0] = { ...again[0], layerName: 'TRAY-填充' }
  updateBridgeSetting(again, drawing)
  const other = drawing.drawingLayers.find(({ name }) => name === 'TRAY-填充')
  // The former layer keeps its name, and only the row of the setting points to the other one.
  expect([layer?.name, getBridgeSetting(drawing)[0].layerId]).toEqual(['Power trays', other?.selId])
  // The second update must go into the setting that is stored already.
  expect(drawing.getUdosByType('bridgeSetting')).toHaveLength(1)
})
