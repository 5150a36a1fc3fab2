/*
 * Drives the pipe commands through a fake editor, with clicks, typed lengths and keys, and checks
 * what the drawing then holds. Parameters are put into local storage before the command starts, as
 * if left from an earlier use. The tests cover chains and undo, overlapping and crossing pipes,
 * sheets, lengthening, standpipes between heights, and editing. The expected counts include pipes
 * that were split where another one joins them.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import layout from '#database/entities/layout/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import pipes from '../../objects/pipe/feature.ts'
import texts from '#database/entities/text/feature.ts'
import standpipes from '../../objects/standpipe/feature.ts'
import { type DbWsdStandpipe, isWsdStandpipe } from '../../objects/standpipe/wsdStandpipe.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { getPipelineSettingFullData, setPipelineSettingDiff, SHOWS_WIDTH } from '../../settings/pipelineSetting.ts'
import command from './feature.ts'

let editor: FakeEditor
// A new editor for each test, so no pipe or standpipe is carried over.
beforeEach(async () => {
  editor = new FakeEditor([core, block, layout, texts, line, polyline, multiText, circle, pipes, standpipes, command])
})

const draw = (params: object) => {
  // Has to be stored before the command is triggered, which takes its starting values from there.
  localTexts.setItem('params.waterPipe', JSON.stringify(params))
  return editor.triggerCmd('waterPipe')
}
/**
 * These are the pipes of the model; those on a sheet are not among them, which the test with the
 * sheet relies on.
 */
const stored = () => editor.drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[]
/**
 * Start and end as four rounded numbers, in the direction in which the pipe is stored.
 */
const spans = () => stored().map(({ start, end }) => [start, end].flatMap(({ x, y }) => [Math.round(x), Math.round(y)]))

test('a chain of pipes, each a step; U takes back exactly the last, also after a change of the setting', async () => {
  await draw({ pipeLine: '污水', pipeDiameter: 110, elevation: -0.5 })
  editor.click(100, 100)
  editor.click(500, 100)
  // Changes the chain while it is being drawn: the first pipe keeps 110 and the next two get 160.
  editor.activeCmd.jig.changeParams({ pipeDiameter: 160 })
  editor.click(500, 500)
  // The cursor gives the direction and the typed number the length, so the pipe ends at 700 and
  // not at 900.
  editor.move(900, 500)
  editor.type('200')
  const all = [
    [100, 100, 500, 100],
    [500, 100, 500, 500],
    [500, 500, 700, 500],
  ]
  expect(spans()).toEqual(all)
  expect(stored().map(({ customedProps }) => customedProps.diameter)).toEqual([110, 160, 160])
  const [pipe] = stored()
  expect(pipe.customedProps).toMatchObject({ type: '污水', material: 'HDPE双壁波纹管', endElevation: -0.5 })
  expect(editor.drawing.getObject(pipe.attrs.layerId)).toMatchObject({ name: 'VWT-污水-管线' })

  // A change of the setting is a step of its own. The undo below takes back that step and must
  // leave all three pipes.
  const setting = getPipelineSettingFullData(editor.drawing)
  setting.isShowPipeWidth = false
  setPipelineSettingDiff(editor.drawing, undefined, setting)
  await editor.undo()
  await editor.settled()
  expect(spans()).toEqual(all)
  // Twice, without waiting for the server.
  editor.inputViewController.type('u')
  editor.inputViewController.type('u')
  // Two of the three segments are gone, and the chain goes on from (500, 100), the end of the one
  // that is left.
  await vi.waitFor(() => expect(spans()).toEqual(all.slice(0, 1)))
  editor.click(500, 900)
  expect(spans()[1]).toEqual([500, 100, 500, 900])
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
})

test('a pipe drawn along others of its system fills what is open between them, and lies on none', async () => {
  const drawAlong = async (params: object, from: number, to: number) => {
    await draw({ pipeLine: '喷淋', elevation: 2.7, ...params })
    editor.click(from, 100)
    editor.click(to, 100)
    editor.cancelCmd()
  }
  // Leaves 200 to 300 covered from right to left and 500 to 700 covered. Drawing from 100 to 600
  // then adds just 100 to 200 and 300 to 500.
  await drawAlong({}, 300, 200)
  await drawAlong({}, 500, 700)
  await drawAlong({}, 100, 600)
  // Sorted as text, because the order in which the pieces are stored does not matter here.
  const lying = () => spans().map(String).sort()
  const level = ['100,100,200,100', '300,100,200,100', '300,100,500,100', '500,100,700,100']
  expect(lying()).toEqual(level)
  // Nothing is open there, but for another system.
  await drawAlong({}, 150, 650)
  expect(lying()).toEqual(level)
  await drawAlong({ pipeLine: '消防' }, 150, 650)
  expect(lying()).toEqual([...level, '150,100,650,100'].sort())
  // From the end of the last one, which would go on into it.
  await drawAlong({ pipeLine: '消防' }, 800, 900)
  // Starts at the end of the pipe from 150 to 650 and in its direction. Still, the open stretch
  // from 650 to 800 becomes a pipe of its own, and 800 to 900 is taken already.
  await drawAlong({ pipeLine: '消防' }, 650, 900)
  expect(lying()).toEqual([...level, '150,100,650,100', '650,100,800,100', '800,100,900,100'].sort())
})

test('the first pipe of a drawing is drawn as wide or as thin as its draughtsman had them last', async () => {
  // Set before the first pipe is drawn, since that is when a drawing without pipes takes over the
  // user's last choice.
  localTexts.setItem(SHOWS_WIDTH, 'false')
  await draw({ pipeLine: '给水' })
  editor.click(100, 100)
  editor.click(500, 100)
  localTexts.removeItem(SHOWS_WIDTH)
  expect(stored()[0].getDisplayWidth()).toBe(0)
  const [{ attrs }] = stored()[0].entities()
  expect(attrs.dataArray[0].startWidth).toBe(0)
  // The chain must also go on after the stored choice has been removed.
  editor.click(500, 500)
  expect(stored()).toHaveLength(2)
})

test.each([
  { riserPattern: 'pipeliningUp', shelter: 3, count: 3 },
  { riserPattern: 'pipeliningDown', shelter: -1, count: 3 },
  // Of the two it joins the one of its rank.
  { riserPattern: 'generatingQuad', shelter: 2, count: 5 },
])(
  'where it crosses pipes of rank 0 and 2, $riserPattern gives it rank $shelter',
  async ({ shelter, count, ...how }) => {
    // Upright pipes that the new one crosses at y 500, in the middle of their length.
    const pipe = (x: number, rank: number) =>
      editor.store('waterPipe', x, {
        customedProps: {
          ...{ type: '给水', shelter: rank, connectIds: [] },
          pipeItem: { type: 'line', startPoint: { x, y: 100 }, endPoint: { x, y: 900 }, startWidth: 0, endWidth: 0 },
        },
      })
    pipe(300, 0)
    pipe(600, 2)
    await draw({ pipeLine: '给水', ...how })
    editor.click(100, 500)
    editor.click(900, 500)
    // Five when joined: the pipe of rank 0 stays whole, while the one of rank 2 and the new one
    // are each split in two. Passing over or under splits none, which leaves three.
    expect(stored()).toHaveLength(count)
    expect(stored().at(-1)?.customedProps.shelter).toBe(shelter)
  },
)

test('on a sheet pipes meet each other, and not those of the model', async () => {
  const params = { pipeLine: '给水', elevation: 0 }
  await draw(params)
  editor.click(100, 500)
  editor.click(900, 500)
  editor.cancelCmd()
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  transaction.newLayout('A3')
  await transaction.commit()
  // From here on the commands draw on the sheet.
  editor.drawing.activeLayoutIndex = 0
  // Another height than in the model on purpose: if the model's pipe at 0 were met, a standpipe
  // would appear on the sheet.
  await draw({ ...params, elevation: 3 })
  editor.click(100, 500)
  editor.click(900, 500)
  editor.click(900, 900)
  editor.cancelCmd()
  await draw({ ...params, elevation: 3 })
  // Crosses the level pipe of the sheet at its own height, so both are split and no standpipe is
  // needed.
  editor.click(500, 100)
  editor.click(500, 900)
  editor.cancelCmd()
  const { layouts } = editor.drawing
  const [inModel] = stored()
  const standing = () => layouts[0].entities().filter(isWsdStandpipe)
  expect(spans()[0]).toEqual([100, 500, 900, 500])
  expect(inModel.parentId).toBe(editor.drawing.id)
  // One pipe in the model, still whole. On the sheet there are two halves of the level pipe, two
  // of the crossing one and the upright one at 900, five in all.
  expect([stored().length, layouts[0].entities().length, standing().length]).toEqual([1, 5, 0])
  // One that joins two heights belongs to the sheet as well, and ties their pipes.
  await draw({ ...params, elevation: 1 })
  editor.click(900, 900)
  editor.click(1200, 900)
  expect(standing().map(({ lineIds }) => lineIds.length)).toEqual([2])
})

test('a pipe that is drawn on in its direction becomes longer; what closes a gap in line is drawn', async () => {
  const params = { pipeLine: '给水', pipeDiameter: 25, elevation: 3 }
  // The second pair lengthens the first pipe at its end, and the fourth lengthens the third at its
  // start. They meet at 400 and stay two pipes.
  for (const [from, to] of [
    [100, 300],
    [300, 400],
    [600, 900],
    [600, 400],
  ]) {
    await draw(params)
    editor.click(from, 100)
    editor.click(to, 100)
    editor.cancelCmd()
  }
  expect(spans().sort()).toEqual([
    [100, 100, 400, 100],
    [400, 100, 900, 100],
  ])
  // In line with the last pipe but of another diameter, so it is not lengthened and a third pipe
  // is made.
  await draw({ ...params, pipeDiameter: 50 })
  editor.click(900, 100)
  editor.click(950, 100)
  expect(spans()).toHaveLength(3)
})

test('where heights differ a standpipe stands; one that is there grows, and one undo takes segment and standpipe', async () => {
  // One row per standpipe: x, number, bottom, top and how many pipes it ties.
  const standing = () =>
    (editor.drawing.getModelsByTypeName('wsdStandpipe') as DbWsdStandpipe[])
      .map(({ position, customedProps }) => {
        const { number, bottomElevation, topElevation, connectPipeIds } = customedProps
        return [position.x, number, bottomElevation, topElevation, connectPipeIds.length]
      })
      .sort()
  await draw({ pipeLine: '给水', pipeDiameter: 25, elevation: 3 })
  editor.click(100, 100)
  editor.click(500, 100)
  // The second segment starts 2 m below the end of the first, so a standpipe from 1 to 3 has to
  // join them.
  editor.activeCmd.jig.changeParams({ elevation: 1 })
  editor.click(500, 500)
  expect(standing()).toEqual([[500, '1', 1, 3, 2]])
  editor.cancelCmd()

  // A branch from the middle of the upper one, and one more into the first standpipe, from below.
  await draw({ pipeLine: '给水', pipeDiameter: 25, elevation: 2 })
  // Begins below the middle of the upper pipe, which is split there. The new standpipe therefore
  // ties three pipes: two halves and the branch.
  editor.click(300, 100)
  editor.click(300, 500)
  editor.cancelCmd()
  await draw({ pipeLine: '给水', pipeDiameter: 25, elevation: 0 })
  editor.click(900, 100)
  // Arrives at height 0 where a standpipe from 1 to 3 is standing. That one is extended to 0 and
  // keeps its number.
  editor.click(500, 100)
  expect(standing()).toEqual([
    [300, '2', 2, 3, 3],
    [500, '1', 0, 3, 3],
  ])
  // The two halves of the first pipe, the second segment of the chain, the branch and the last
  // one.
  expect(spans()).toHaveLength(5)
  await editor.undo()
  await vi.waitFor(() => expect(spans()).toHaveLength(4))
  // The standpipe has to shrink back along with the segment that made it grow.
  expect(standing()[1]).toEqual([500, '1', 1, 3, 2])
})

test('the label and the flow of a placed pipe are shown on the layers of its system', async () => {
  await draw({ pipeLine: '污水', pipeDiameter: 110 })
  editor.click(100, 500)
  editor.click(900, 500)
  editor.cancelCmd()
  const [pipe] = stored()
  await editor.triggerCmd('updateWaterPipe', { entity: pipe })
  // Hands over the edits directly, as the panel would on closing a field. The label must also
  // follow the later change of diameter.
  editor.activeCmd.onEnd({ original: pipe, changes: { labelPipeDim: true, showPipeFlow: true } })
  editor.activeCmd.onEnd({ original: pipe, changes: { diameter: 160 } })
  editor.activeCmd.onEnd({ original: pipe, changes: { color: '1' } })
  // A colour belongs to the attributes of the entity and must not end up among the pipe's own
  // properties.
  expect([pipe.attrs.color, 'color' in pipe.customedProps]).toEqual(['1', false])
  const { text, textLayer, dimensionLayerId } = pipe.customedProps
  expect(text?.delta).toContain('DN160')
  const named = [textLayer, dimensionLayerId, text?.textStyleId].map((id) => editor.drawing.getObject(id ?? ''))
  expect(named).toMatchObject([{ name: 'TEXT_污水' }, { name: 'VWT-污水-标注' }, { attrs: { name: '_VWT_TEXT' } }])
})

test('the repeated command takes the pipe that is selected, or says that it wants one', async () => {
  await draw({ pipeLine: '污水', pipeDiameter: 110 })
  for (const x of [100, 900]) editor.click(x, 500)
  editor.cancelCmd()
  const { selectSet } = editor.drawing
  const [pipe] = stored()
  // An entity of the wrong kind: with it selected the command has to ask for a pipe.
  const line = editor.store('line', 99, { x1: 0, y1: 0, x2: 9, y2: 0 })
  selectSet.addEntities([line])
  await editor.triggerCmd('updateWaterPipe')
  expect(editor.inputViewController).toMatchObject({
    hint: 'tips.selected.unsuitable',
    prompt: 'help.selectObjects.oneOf',
  })
  editor.cancelCmd()
  selectSet.addEntities([pipe])
  await editor.triggerCmd('updateWaterPipe')
  // The very same object is expected, not a copy.
  expect(editor.activeCmd.jig.entity).toBe(pipe)
})
