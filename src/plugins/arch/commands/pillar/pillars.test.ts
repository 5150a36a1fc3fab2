/*
 * Runs the pillar commands against a fake editor, from the click to the stored record, in small
 * drawings whose coordinates can be worked out by hand. `wall` and `editor.store` lay out what is
 * there, `triggerCmd` starts a command, clicks, keys and typed text feed it, and `placed` or
 * `standing` read back what came of it. Where a test looks at `batches` or needs the stored
 * result, it awaits `settled()` first. The test of leg lengths needs no editor, since it calls the
 * functions directly.
 */
import { beforeEach, expect, test } from 'vitest'
import { SnapUtil } from '#commands/snap/snapUtil.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import pillars from '../../objects/pillar/feature.ts'
import type { PillarLeg } from '../../objects/pillar/geoCornerPillar.ts'
import type { DbPillar } from '../../objects/pillar/pillar.ts'
import walls from '../../objects/wall/feature.ts'
import shared from '../../shared/feature.ts'
import { handleLengthChange, pillarLengthList } from './corner/cornerLegs.ts'
import commands from './feature.ts'

let editor: FakeEditor
/**
 * Counts on through all tests. Only the editor is made anew for each, so ids stay unique within a
 * drawing but must not be expected to start at 1.
 */
let index = 0

beforeEach(() => {
  editor = new FakeEditor([core, line, arc, circle, hatch, block, multiText, shared, walls, pillars, commands])
})

/**
 * Faces lie at the widths to either side of the line from start to end. Left of the direction of
 * travel is up for a wall that runs to the right, so widths of 30 and 10 at y 200 fill 190 to 230.
 */
const wall = (start: [number, number], end: [number, number], widths = [10, 10]) => {
  const at = ([x, y]: [number, number]) => ({ x, y })
  const [leftWidth, rightWidth] = widths
  return editor.store('wall', ++index, { customedProps: { start: at(start), end: at(end), leftWidth, rightWidth } })
}
const standing = (type = 'pillar') =>
  editor.drawing.entities().filter(({ typeName }) => typeName === type) as DbPillar[]
/**
 * Rounded to whole units, because slanted axes and turned shifts leave fractions.
 */
const placed = () =>
  standing().map(({ attrs: { position, rotate } }) => [position.x, position.y, rotate].map(Math.round))
const params = { horizontalSpace: 40, verticalSpace: 40 }

test('pillars turn with a slanted axis, and none stands in another one', async () => {
  const layer = editor.drawing.createLayer({ name: 'DOTE' })
  editor.drawing.addLayer(layer)
  // 30 degrees, and square to it.
  for (const [x2, y2] of [
    [100 + 173.2051, 200],
    [50, 100 + 86.6025],
  ])
    editor.store('line', ++index, { x1: 100, y1: 100, x2, y2, layerId: layer.selId })
  // Without an axis the angle is 15, but at the slanted ones it is replaced by 30. The line at 120
  // degrees gives 30 as well, since 120 % 90 is 30. The shift of 5 moves x alone, as the user's
  // axes are level here.
  await editor.triggerCmd('drawPillar', { params: { ...params, rotate: 15, lateralAxis: 5 } })
  editor.click(100, 100)
  // This one would have its middle at 125, 110 and overlap the 40 wide pillar at 105, 100, so it
  // is refused and leaves no batch.
  editor.click(120, 110)
  expect(editor.inputViewController.hint).toBe('arch.pillar.errorTips')
  editor.click(500, 500)
  // An axis that nobody sees turns nothing.
  for (const axis of editor.drawing.getModelsByTypeName('line') as DbEntity[]) axis.setCustomDisplay(false)
  // Halfway along the first line, which is hidden by now: the pillar keeps its own 15 degrees, and
  // x is 186.6 + 5, rounded to 192.
  editor.click(100 + 86.6025, 150)
  expect(placed()).toEqual([
    [105, 100, 30],
    [505, 500, 15],
    [192, 150, 15],
  ])
  editor.key('Escape')
  await editor.settled()
  expect(editor.batches).toEqual(new Array(3).fill('DrawPillarCmd'))
})

test('a pillar stands on the axis of a wall, not on its face, and where a grid line crosses the wall on that', async () => {
  const view = editor.drawingView
  const snapUtil = new SnapUtil(view)
  const getSnapPos: typeof view.getSnapPos = (event, _isUsed, options, action) => ({
    snapRes: snapUtil.getPos(view.getPosByEvent(event), 1, options, action),
  })
  Object.assign(view, { snapUtil, getSnapPos })
  wall([100, 500], [900, 500], [5, 5])
  editor.store('line', ++index, { x1: 600, y1: 100, x2: 600, y2: 900 })
  await editor.triggerCmd('drawPillar', { params })
  // The faces are at 495 and 505, so this click is nearer to a face than to the axis at 500. The
  // next one is 4 off the grid line too and has to find the crossing at 600, 500.
  editor.click(300, 504)
  editor.click(596, 504)
  expect(placed()).toEqual([
    [300, 500, 0],
    [600, 500, 0],
  ])
})

test('closed outlines become pillars of their shape', async () => {
  const round = editor.store('circle', ++index, { cx: 300, cy: 300, radius: 50 })
  // An open line among the selected objects encloses nothing and yields no pillar.
  editor.store('line', ++index, { x1: 0, y1: 0, x2: 90, y2: 0 })
  await editor.triggerCmd('drawPillar', { params: { isSpecialPillar: true } })
  editor.type('all')
  editor.key('Enter')
  expect(placed()).toEqual([[300, 300, 0]])
  const { minX, maxX } = standing()[0].bbox()
  expect([minX, maxX].map(Math.round)).toEqual([250, 350])
  // The outline is used up by the pillar that replaces it.
  expect(round.isDestroyed()).toBe(true)
})

test('selected pillars are aligned to the face of a wall together', async () => {
  wall([100, 500], [900, 500])
  for (const x of [200, 600]) editor.store('pillar', ++index, { ...params, position: { x, y: 400 } })
  await editor.triggerCmd('pillarAlignWall')
  // First the face of the wall, then the pillars, then the edge of one of them that is to meet the
  // face. The move is 490 - 380 = 110, so the middles go from 400 to 510.
  editor.click(400, 492)
  editor.type('all')
  editor.key('Enter')
  editor.click(205, 380)
  expect(editor.inputViewController.hint).toBe('')
  // Their lower edge at 380 went to the lower face at 490.
  expect(placed()).toEqual([
    [200, 510, 0],
    [600, 510, 0],
  ])
  await editor.settled()
  // Both pillars move in a single batch, and the command stays active for the next wall.
  expect(editor.batches).toEqual(['MoveCmd'])
  expect(editor.activeCmd).toBeDefined()
})

test('a corner pillar stands where the middles of its walls meet, with a leg along each', async () => {
  wall([200, 200], [900, 200], [30, 10])
  wall([200, 200], [200, 900])
  await editor.triggerCmd('drawCornerPillar')
  editor.click(210, 205)
  editor.key('Enter')
  const [pillar] = standing('customCornerPillar')
  const { position, dataArray } = pillar.attrs.customedProps as { position: object; dataArray: PillarLeg[] }
  // The first wall fills y 190 to 230, so its middle is at 210 and not on its axis at 200. The
  // second is even about x 200. Each leg runs 500 from there and is as wide as its wall.
  expect(position).toEqual({ x: 200, y: 210 })
  expect(dataArray.map(({ endPoint, width }) => [endPoint.x, endPoint.y, width].map(Math.round))).toEqual([
    [700, 210, 40],
    [200, 710, 20],
  ])
})

test('a pillar in a wall is as thick as that, and where walls meet as thick as both', async () => {
  wall([200, 200], [900, 200], [30, 10])
  wall([200, 200], [200, 900])
  await editor.triggerCmd('drawStructurePillar')
  // About 11 from the joint at 200, 200, which is within the 20 of the crossing wall, so the
  // pillar goes to the joint: 20 along the first wall and 40 across it. At x 600 only one wall
  // counts, which makes it 40 square.
  editor.click(210, 205)
  await editor.settled()
  editor.click(600, 205)
  await editor.settled()
  // Never on another one.
  editor.click(605, 205)
  expect(editor.inputViewController.hint).toBe('arch.pillar.errorTips')
  expect(
    standing().map(({ attrs }) => [attrs.position.x, attrs.position.y, attrs.horizontalSpace, attrs.verticalSpace]),
  ).toEqual([
    [200, 210, 20, 40],
    [600, 210, 40, 40],
  ])
  // The wall is divided where it stands.
  expect(editor.drawing.entities().filter(({ typeName }) => typeName === 'wall')).toHaveLength(3)
})

test('a leg is never shorter than its corner, and grows again from there', () => {
  const leg = { startPoint: { x: 0, y: 0 }, endPoint: { x: 0, y: 500 }, width: 200 }
  // The length told is that of the leg plus its corner: 500 + 240 = 740.
  const state = { dataArray: [leg], extraDis: [240], opening: [leg] }
  expect(pillarLengthList(state)).toEqual([740])
  // 100 is less than the corner's 240, so the leg shrinks to nothing and the answer is false. It
  // has no direction of its own then, yet 640 must bring it back along y, to 640 - 240 = 400.
  expect(handleLengthChange(0, 100, state)).toBe(false)
  expect([pillarLengthList(state), state.dataArray[0].endPoint]).toEqual([[240], leg.startPoint])
  expect(handleLengthChange(0, 640, state)).toBe(true)
  expect(state.dataArray[0].endPoint).toEqual({ x: 0, y: 400 })
})

test('the angle of a pillar counts from the axes of the user, when it is placed and when it is changed', async () => {
  // The same turn of the user's axes twice, in radians and in degrees.
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 6, currentRotate: 30 })
  await editor.triggerCmd('drawPillar', { params: { ...params, rotate: 15 } })
  editor.click(500, 500)
  editor.cancelCmd()
  await editor.settled()
  const told: unknown[] = []
  const showDialog = (
    _key: string,
    inputs: { params: { rotate: number } },
    hear: (event: string, data: object) => void,
  ) => {
    told.push(inputs.params.rotate)
    // Answers only after `showDialog` has returned, as a person would. The pillar was stored at 30
    // + 15 = 45, the panel shows 45 - 30 = 15, and the 0 confirmed here is stored as 0 + 30 = 30.
    queueMicrotask(() => hear('confirm', { ...inputs.params, rotate: 0 }))
    return {}
  }
  Object.assign(editor, { dialogs: { showDialog, closeDialog: () => undefined } })
  await editor.triggerCmd('updatePillar', { entity: standing()[0] })
  await editor.settled()
  expect([told, standing()[0].attrs.rotate]).toEqual([[15], 30])
})
