/*
 * Drives the standpipe commands through a fake editor, with clicks, keys and typed values, and
 * checks the models that end up in the drawing. The tests follow the numbering through labels,
 * undo and changes of system, then placement beside walls, the change of height of a pipe, and the
 * edit of a placed standpipe. Parameters reach the jig through local storage, so they have to be
 * written before the command starts.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import labels from '#plugins/shared/standpipe/feature.ts'
import type { DbStandpipeDimension } from '#plugins/shared/standpipe/standpipeDimension.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import walls from '../../../arch/objects/wall/feature.ts'
import arch from '../../../arch/shared/feature.ts'
import pipes from '../../objects/pipe/feature.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import standpipes from '../../objects/standpipe/feature.ts'
import type { DbWsdStandpipe } from '../../objects/standpipe/wsdStandpipe.ts'
import feature from './feature.ts'

let editor: FakeEditor
// A fresh editor for each test keeps models and undo history apart.
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, arch, walls, pipes, labels, standpipes, feature])
  editor.drawing.fontStore = tinyFonts()
})
/**
 * Stores the parameters first, then triggers the command, which starts out from them.
 */
const start = (params: object) => {
  localTexts.setItem('params.wsdStandpipe', JSON.stringify(params))
  return editor.triggerCmd('wsdStandpipe')
}
const placed = () => editor.drawing.getModelsByTypeName('wsdStandpipe') as DbWsdStandpipe[]
/**
 * Rounded, so that floating point remainders don't break the comparison of places.
 */
const places = () => placed().map(({ position: { x, y } }) => [Math.round(x), Math.round(y)])

test('two clicks place a standpipe with its label; Esc leaves it without one, and the next Esc ends', async () => {
  await start({ pipeType: '污水', number: '9', isDimension: true, buildingCode: '2#', numberMap: { 污水: '9' } })
  // The first click sets the standpipe and the second its label. Together they make one action in
  // the history, as checked below.
  editor.click(300, 300)
  editor.click(600, 500)
  const [standpipe] = placed()
  const [label] = editor.drawing.getModelsByTypeName('standpipeDimension') as DbStandpipeDimension[]
  expect(label.getEditTexts().map((text) => text.getNormalString())).toEqual(['2#-WL-9', 'DN100'])
  expect([label.customedProps.standPipeId, standpipe.customedProps.dimensionIds]).toEqual([
    standpipe.selId,
    [label.selId],
  ])
  expect(editor.drawing.getObject(standpipe.attrs.layerId)).toMatchObject({ name: 'VWT-污水-立管' })
  expect(editor.drawing.operationHistory.actions).toHaveLength(1)

  editor.click(100, 100)
  editor.key('Escape')
  expect(places()).toEqual([
    [300, 300],
    [100, 100],
  ])
  // 9 went to the labelled standpipe and 10 to the one left without a label, so 11 is next.
  expect(editor.activeCmd.jig.params).toMatchObject({ number: '11', numberMap: { 污水: '11' } })
  editor.activeCmd.jig.changeParams({ pipeType: '雨水' })
  // Each system counts for itself: 雨水 has no standpipe yet and begins at 1.
  expect(editor.activeCmd.jig.params.number).toBe('1')
  editor.key('Escape')
  expect(editor.activeCmd).toBeUndefined()
})

test('a number that was taken back after its command comes again, but for one that somebody has typed since', async () => {
  await start({ pipeType: '污水', isDimension: false })
  for (const x of [300, 600, 900]) editor.click(x, 300)
  editor.key('Escape')
  // Two undos leave only number 1. waitFor polls until the drawing has caught up with each undo.
  for (const left of [2, 1]) {
    await editor.commitUndo()
    await vi.waitFor(() => expect(placed()).toHaveLength(left))
  }
  // Triggered directly, because start would write over the parameters left by the first run.
  await editor.triggerCmd('wsdStandpipe')
  expect(editor.activeCmd.jig.params.number).toBe('2')
  editor.click(600, 300)
  expect(placed().map(({ customedProps }) => customedProps.number)).toEqual(['1', '2'])
  // Typed after 2 was used. The undo below frees 2, yet the typed 8 is what comes back.
  editor.activeCmd.jig.changeParams({ number: '8' })
  editor.key('Escape')
  await editor.commitUndo()
  await editor.triggerCmd('wsdStandpipe')
  expect(editor.activeCmd.jig.params.number).toBe('8')
})

test('numbers belong to their drawing and come back with undo; a label tells the system of its standpipe', async () => {
  // numberedIn names a drawing other than this one, so the stored 9 is dropped and 1 is offered.
  await start({
    pipeType: '污水',
    number: '9',
    isDimension: true,
    numberMap: { 污水: '9' },
    numberedIn: { drawing: 'x' },
  })
  const { jig } = editor.activeCmd
  expect(jig.params.number).toBe('1')
  editor.click(300, 300)
  // The system changes between the two clicks of one standpipe. Its label still reads WL-1, after
  // the 污水 it was placed with.
  jig.changeParams({ pipeType: '给水' })
  editor.click(600, 500)
  const [label] = editor.drawing.getModelsByTypeName('standpipeDimension') as DbStandpipeDimension[]
  expect(label.getEditTexts()[0].getNormalString()).toBe('WL-1')
  // 给水 has used no number and stays at 1, while 污水 has moved on to 2.
  expect(jig.params).toMatchObject({ number: '1', numberMap: { 污水: '2' } })

  await editor.commitUndo()
  await vi.waitFor(() => expect(placed()).toEqual([]))
  editor.move(500, 500)
  expect(jig.params).toMatchObject({ number: '1', numberMap: { 污水: '1' } })
})

test('whoever clicks a standpipe that stands there gives it a label, and none is made on it', async () => {
  await start({ pipeType: '污水', isDimension: false })
  // Two standpipes without labels take numbers 1 and 2.
  editor.click(300, 300)
  editor.click(300, 500)
  editor.activeCmd.jig.changeParams({ isDimension: true })
  // Hits the first standpipe, so the next click places its label. No third one is made, and the
  // next number stays 3.
  editor.click(300, 300)
  editor.click(600, 500)
  expect(places()).toEqual([
    [300, 300],
    [300, 500],
  ])
  const [label] = editor.drawing.getModelsByTypeName('standpipeDimension') as DbStandpipeDimension[]
  expect(label.getEditTexts()[0].getNormalString()).toBe('WL-1')
  expect([placed()[0].customedProps.dimensionIds, editor.activeCmd.jig.params.number]).toEqual([[label.selId], '3'])

  editor.activeCmd.jig.changeParams({ isDimension: false })
  editor.click(300, 500)
  // With labels off, a click on a standpipe has nothing to add and ends in a hint.
  expect(editor.inputViewController.hint).toBe('standpipe.isThere')
  // Above it another one may begin.
  editor.activeCmd.jig.changeParams({ bottomElevation: 3, topElevation: 6 })
  editor.click(300, 500)
  expect(places()).toHaveLength(3)
})

// In the first case the place is half the border away from the click: 500 + 600 / 2 = 800 and 500
// - 400 / 2 = 300.
test.each([
  {
    where: 'anywhere',
    at: [500, 500],
    place: [800, 300],
    more: { borderWidth: 600, borderHeight: 400, arrangePosition: 0 },
  },
  // The wall is 100 wide on each side, and the standpipe 50 off its face.
  { where: 'alongTheWall', at: [400, 190], place: [400, 250] },
  { where: 'alongTheWall', at: [400, 20], place: [400, -50] },
  { where: 'inTheWallCorner', at: [250, 190], place: [250, 250] },
  { where: 'alongTheWall', at: [700, 800], place: undefined },
])('it stands $where, clicked at $at', async ({ where, at: [x, y], place, more }) => {
  const wall = (index: number, end: object) =>
    editor.store('wall', index, {
      customedProps: { type: 'line', start: { x: 100, y: 100 }, end, leftWidth: 100, rightWidth: 100, partnerIds: [] },
    })
  // The axis at y 100 puts the faces at 0 and 200. A distance of 50 gives 250 for a click near the
  // upper face and -50 near the lower one.
  wall(1, { x: 900, y: 100 })
  // Meets the first wall at (100, 100). Their inner faces cross at (200, 200), so 50 off both is
  // (250, 250).
  wall(2, { x: 100, y: 900 })
  await start({ pipeType: '给水', isDimension: false, arrangementType: where, distanceToWall: 50, ...more })
  editor.click(x, y)
  expect(places()).toEqual(place ? [place] : [])
  // The click at (700, 800) is 500 from the nearest face, so nothing is placed and a hint says
  // why.
  if (!place) expect(editor.inputViewController.hint).toBe('standpipe.noWall')
})

test('a pipe goes on at another height behind a place, and one undo takes it back', async () => {
  editor.store('waterPipe', 1, {
    customedProps: {
      ...{ type: '给水', startElevation: 3, endElevation: 3, connectIds: [] },
      pipeItem: {
        ...{ type: 'line', startWidth: 0, endWidth: 0 },
        ...{ startPoint: { x: 100, y: 100 }, endPoint: { x: 900, y: 100 } },
      },
    },
  })
  // A plain sort compares the rows as text, which is enough to put 100 before 500.
  const spans = () =>
    (editor.drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[])
      .map((pipe) => [pipe.start.x, pipe.end.x, pipe.elevation, pipe.endElevation])
      .sort()
  await editor.triggerCmd('buckleElbowUpDown')
  editor.click(500, 100)
  // 200 lies on the start side of the joint at 500, so that half moves and the other stays at 3.
  editor.click(200, 100)
  // The refused height leaves the question open, so 1.5 can be typed right after it.
  editor.type('3')
  expect(editor.inputViewController.hint).toBe('arch.buckleElbowUpDown.sameElevation')
  editor.type('1.5')
  expect(spans()).toEqual([
    [100, 500, 1.5, 1.5],
    [500, 900, 3, 3],
  ])
  const [{ position, customedProps }] = placed()
  // The standpipe fills the gap between the two heights and is connected to both halves.
  expect([position.x, customedProps.bottomElevation, customedProps.topElevation]).toEqual([500, 1.5, 3])
  expect(customedProps.connectPipeIds).toHaveLength(2)

  await editor.commitUndo()
  await vi.waitFor(() => expect(spans()).toEqual([[100, 900, 3, 3]]))
  expect(placed()).toEqual([])
})

test('a placed standpipe goes to the layer of another system, which the drawing gets when it lacks it', async () => {
  await start({ pipeType: '给水', isDimension: false, arrangementType: 'anywhere' })
  editor.click(300, 300)
  editor.cancelCmd()
  const [standpipe] = placed()
  await editor.triggerCmd('updateStandpipe', { entity: standpipe })
  // Calls onEnd directly with the changes a user would make. layerName selects the layer and isn't
  // stored among the props, and the type stays 给水 although the layer belongs to 中水.
  editor.activeCmd.onEnd({ original: standpipe, changes: { layerName: 'VWT-中水-立管', diameter: 80 } })
  expect(standpipe.layer).toMatchObject({ name: 'VWT-中水-立管' })
  expect(standpipe.customedProps).toMatchObject({ diameter: 80, type: '给水' })
  expect('layerName' in standpipe.customedProps).toBe(false)
})
