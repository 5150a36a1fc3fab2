/*
 * Drives the duct commands through a fake editor and checks which ducts and fittings come out.
 * Every test starts with a fresh editor; begin stores the panel's parameters and starts the
 * drawing command, draw clicks points, and ductsNow and kinds read the result back from the
 * drawing. The command keeps taking points, each joined to the last, until cancel ends it, so
 * ducts that are to stay apart need a cancel and a new begin between them.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import layout from '#database/entities/layout/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import ducts from '../../objects/ducts/feature.ts'
import type { DbAirDuct } from '../../objects/ducts/airDuct.ts'
import fittings from '../../objects/fittings/feature.ts'
import settings from '../../settings/feature.ts'
import commands from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, block, layout, line, polyline, settings, ducts, fittings, commands])
})

/** Ducts 40 wide have elbows that reach 90 from their corner. */
const begin = (params: object = {}, attrs: object = {}) => {
  // Stored before the command is triggered, so that it starts with them. A test names only what
  // differs from a duct 40 wide and 20 high.
  localTexts.setItem('params.drawAirDuct', JSON.stringify({ width: 40, height: 20, ...params }))
  return editor.triggerCmd('drawAirDuct', attrs)
}
const draw = (...points: [number, number][]) => {
  for (const [x, y] of points) editor.click(x, y)
}
const round = ({ x, y }: { x: number; y: number }) => [Math.round(x), Math.round(y)]
/**
 * Each duct becomes [x1, y1, x2, y2], rounded so that a mouth worked out as 409.9999 still equals
 * 410.
 */
const ductsNow = () =>
  (editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[]).map(({ start, end }) => [
    ...round(start),
    ...round(end),
  ])
/**
 * Flanges are left out along with the ducts, so an empty list means that no fitting was made.
 */
const kinds = () =>
  editor.drawing
    .entities()
    .map(({ typeName }: DbEntity) => typeName)
    .filter((type) => type !== 'airDuct' && type !== 'flange')

test('each click draws a duct with the fitting that it needs; U takes back the last', async () => {
  await begin()
  // The corner lies at (500, 100). The elbow takes 90 off both ducts: 500 - 90 = 410 and 100 + 90
  // = 190.
  draw([100, 100], [500, 100], [500, 600])
  expect([ductsNow(), kinds()]).toEqual([
    [
      [100, 100, 410, 100],
      [500, 190, 500, 600],
    ],
    ['airDuctElbow'],
  ])
  // Straight on the last one grows.
  draw([500, 800])
  expect(ductsNow()[1]).toEqual([500, 190, 500, 800])
  editor.inputViewController.type('u')
  // A typed key takes effect later, so the drawing is asked until it agrees.
  await vi.waitFor(() => expect(ductsNow()[1]).toEqual([500, 190, 500, 600]))
  editor.inputViewController.type('u')
  // With the second duct its elbow goes too, and the first reaches its corner at 500 again.
  await vi.waitFor(() => expect([ductsNow(), kinds()]).toEqual([[[100, 100, 500, 100]], []]))
})

test.each([
  { alignment: 'left', excluded: 1 },
  { alignment: 'center', excluded: 0 },
])('where the $alignment lies on the clicked points, the next click meets these', async ({ alignment, excluded }) => {
  await begin({ alignment })
  draw([100, 100], [500, 100])
  // With the left side on the points the axis lies 20 beside them, half of the width; with the
  // center it runs through them.
  expect(editor.activeCmd?.jig?.getSnapOptions().excluded).toHaveLength(excluded)
})

const main = () => draw([100, 500], [900, 500])
const cancel = () => editor.cancelCmd()
/**
 * Takes the first entity of the type, so a test should have just one of them when it asks.
 */
const gripOf = (type: string, index: number) => {
  const entity = editor.drawing.getModelsByTypeName(type)[0] as DbAirDuct
  return entity.getCommandGripPoints()[index]
}

test('a branch begins or ends within a duct, which is divided; ducts at another height pass', async () => {
  await begin()
  main()
  cancel()
  // A tee of these widths ends 90, 40 and 90 away from its centre.
  for (const path of [
    [500, 500, 500, 900],
    [300, 100, 300, 500],
  ]) {
    // The first path begins on the main duct, the second ends on it.
    await begin()
    draw([path[0], path[1]], [path[2], path[3]])
    cancel()
  }
  // This one starts on the axis of the main duct but at another height, so it keeps its full
  // length and gets no fitting.
  await begin({ centerLineElevation: 4 })
  draw([700, 500], [700, 900])
  const all = ductsNow()
  expect(kinds()).toEqual(['airDuctTee', 'airDuctTee'])
  // Two tees divide the main duct into three; with two branches and the one that passes that makes
  // six.
  expect(all).toHaveLength(6)
  // What is left between the tees must still have a length, and the outer ends must not have
  // moved.
  const onMain = all.filter(([, y1, , y2]) => y1 === 500 && y2 === 500)
  expect(onMain.map(([x1, , x2]) => x2 - x1).every((length) => length > 0)).toBe(true)
  expect([Math.min(...onMain.map(([x1]) => x1)), Math.max(...onMain.map(([, , x2]) => x2))]).toEqual([100, 900])
  expect(all).toContainEqual([700, 500, 700, 900])
})

test('from its corner an elbow becomes a tee, from its centre a tee a four-way', async () => {
  await begin()
  draw([100, 500], [500, 500], [500, 900])
  cancel()
  // Whatever the panel said last, it becomes as wide and lies as high as the others.
  await begin({ width: 60, centerLineElevation: 4 }, { existCommandGripPoint: gripOf('airDuctElbow', 2) })
  // The pointer says which of the two ducts goes straight on.
  draw([900, 480])
  cancel()
  // From the corner (500, 500) the click lies 400 along one way and only 20 along the other, so
  // the new duct runs on y = 500 and the duct down to y = 900 becomes the branch.
  expect([kinds(), ductsNow().length]).toEqual([['airDuctTee'], 3])
  const ducts = editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[]
  // A single entry means that all three agree in width and height.
  expect(new Set(ducts.map(({ width, customedProps }) => `${width} ${customedProps.centerLineElevation}`)).size).toBe(1)
  await begin({}, { existCommandGripPoint: gripOf('airDuctTee', 3) })
  // A tee is open only opposite its branch, so the click at x = 480 is drawn onto x = 500.
  draw([480, 100])
  expect([kinds(), ductsNow().length]).toEqual([['airDuctFourWay'], 4])
  expect(ductsNow().map((duct) => duct.slice(2))).toContainEqual([500, 100])
})

// The second case is 30 long where the elbow alone needs 90, the third leads back into the first
// duct. Both are refused and leave that duct as it was.
test.each([
  ['another width straight on gets a reducer', { width: 60 }, [[800, 500]], ['reducer'], 2],
  ['a duct shorter than its elbow', {}, [[400, 530]], [], 1],
  ['back over itself', {}, [[200, 500]], [], 1],
])('%s', async (_name, changes, points, expected, count) => {
  await begin()
  draw([100, 500], [400, 500])
  // Changed while the command runs: the duct already drawn keeps its width of 40.
  editor.activeCmd.jig.changeParams(changes)
  draw(...(points as [number, number][]))
  expect([kinds(), ductsNow().length]).toEqual([expected, count])
})

test('a branch leaves the side also of a short, wide duct; none runs from an end to the same end', async () => {
  await begin()
  draw([100, 500], [300, 500])
  cancel()
  await begin({}, { existCommandGripPoint: gripOf('airDuct', 2) })
  draw([200, 900])
  cancel()
  expect([kinds(), ductsNow().length]).toEqual([['airDuctTee'], 3])
  await begin()
  draw([800, 500], [800, 300])
  cancel()
  const before = ductsNow()
  await begin()
  // Both points lie within 10, a quarter of the width, of the end at (800, 500): 8 and about 6
  // away. Nothing would be left between the two ends.
  draw([792, 500], [796, 496])
  expect(ductsNow()).toEqual(before)
})

test('its left side lies on the clicked points', async () => {
  // The axes lie 20 to the side, on y = 480 and x = 520, and meet in (520, 480). The elbow takes
  // 90 off each, which gives 430 and 570.
  await begin({ alignment: 'left' })
  draw([100, 500], [500, 500], [500, 900])
  expect(ductsNow()).toEqual([
    [100, 480, 430, 480],
    [520, 570, 520, 900],
  ])
})

test('a side on the clicked points stays there where the width changes, and when the ducts are moved', async () => {
  await begin({ alignment: 'left', width: 80 })
  draw([100, 500], [500, 500])
  editor.activeCmd.jig.changeParams({ width: 40 })
  draw([900, 500])
  // The left side of a duct that runs to the right: 460 + 40 for the wide one, 480 + 20 for the
  // narrow one, both 500.
  const sides = () =>
    (editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[]).map(({ start, end, width }) =>
      [start, end].map(({ y }) => Math.round(y + width / 2)),
    )
  expect([kinds(), sides()]).toEqual([
    ['reducer'],
    [
      [500, 500],
      [500, 500],
    ],
  ])
  cancel()
  const [first] = editor.drawing.getModelsByTypeName('airDuct')
  // Only the first duct is moved here; the reducer and the second duct have to follow.
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'move', [first], (transaction) => {
    first.translate?.({ x: 0, y: 100 })
    transaction.updateEntity(first)
  })
  expect([kinds(), sides().flat()]).toEqual([['reducer'], [600, 600, 600, 600]])
})

test('a round duct that is made rectangular in its panel has the height that the panel shows then', async () => {
  await begin({ crossSectionType: 'circle' })
  draw([100, 500], [900, 500])
  cancel()
  const [duct] = editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[]
  const showDialog = vi.fn()
  Object.assign(editor, { dialogs: { showDialog, closeDialog: vi.fn() } })
  await editor.triggerCmd('updateAirDuct', { entity: duct })
  // The second argument holds the values that the panel shows, the third is called as the panel
  // does when the user changes one.
  const [, { params }, callback] = showDialog.mock.calls[0]
  callback('change', { crossSectionType: 'rect' })
  await editor.settled()
  expect(duct.customedProps).toMatchObject({ crossSectionType: 'rect', width: 40, height: params.height })
})

test('a duct that begins beside the end of a slanted one, where its axis meets that end, turns off with an elbow', async () => {
  await begin()
  draw([100, 500], [500, 100])
  cancel()
  await begin()
  // The line y = 500 crosses the slanted axis in (100, 500), its very end. Dividing the duct there
  // would leave a piece without length.
  draw([115, 500], [900, 500])
  cancel()
  expect(kinds()).toEqual(['airDuctElbow'])
  // A direction taken from a piece without length would show up here as NaN.
  expect(ductsNow().flat().every(Number.isFinite)).toBe(true)
})
