/*
 * Drives the commands that make and extend chains of dimensions, and compares the measured points
 * and the two ends of the dimension line with what is expected. Steps are written as short lists
 * of clicks, keys and typed texts, and one helper plays them in order. The helpers read the shared
 * editor when they are called, so they also work after a test has put another one in its place.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbAlignedDimension } from '#database/entities/dimension/aligned/alignedDimension.ts'
import type { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import ContinueDimensionCmd from './continueDimensionCmd.ts'
import { ContinueDimensionJig } from './continueDimensionJig.ts'
import feature from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, feature])
  editor.drawing.fontStore = tinyFonts()
})

type Act = string | [x: number, y: number]
/** "Escape" and "undo" are keys, other texts are typed, places clicked. */
async function act(...acts: Act[]): Promise<void> {
  for (const one of acts) {
    if (typeof one !== 'string') editor.click(...one)
    else if (one === 'Escape' || one === 'Enter') editor.key(one)
    else if (one === 'undo') {
      await editor.undo()
      // Lets promise callbacks that are already queued run before the next act.
      await Promise.resolve()
    } else editor.type(one)
  }
}
const chains = () => editor.drawing.getModelsByTypeName('continueDimension') as DbContinueDimension[]
/**
 * Three decimals remove floating point noise. Adding 0 turns -0 into 0, which toEqual would tell
 * apart: -0.0001 rounds to -0 first.
 */
const round = (n: number) => Math.round(n * 1000) / 1000 + 0
const places = (chain: DbContinueDimension) => ({
  measured: chain.getLinePoints().map(({ x, y }) => [round(x), round(y)]),
  ends: chain.getHeadPoints().map(({ x, y }) => [round(x), round(y)]),
})
/**
 * The expected form of a level chain measured at y 100: level([100, 220, 300]) has three measured
 * points, and its dimension line runs from 100 to 300 at y 150.
 */
const level = (xs: number[], y = 150) => ({
  measured: xs.map((x) => [x, 100]),
  ends: [
    [xs[0], y],
    [xs[xs.length - 1], y],
  ],
})

const start: Act[] = [
  [100, 100],
  [300, 100],
  [250, 150],
]
// Every case has to end in the same chain, whatever the order of the clicks. Points beside the
// line, such as 220, 130, count by their foot on it. In the last case the first two undos leave
// just the point at 100, so the second point and the place of the line are given again.
test.each([
  { what: 'points between and beyond, beside the line', acts: [...start, [220, 130], [400, 90], [50, 170], 'Enter'] },
  {
    what: 'the same point again adds nothing',
    acts: [...start, [220, 100], [400, 100], [220, 130], [50, 100], 'Enter'],
  },
  {
    what: 'Enter first fixes the dimension line that is shown, and Esc ends the chain',
    acts: [...start.slice(0, 2), 'move', 'Enter', [220, 100], [50, 100], [400, 100], 'Escape'],
  },
  {
    what: 'points taken back one by one',
    acts: [
      [100, 100],
      [150, 100],
      [120, 130],
      [170, 100],
      'undo',
      'undo',
      ...start.slice(1),
      [50, 100],
      [90, 100],
      'undo',
      [220, 100],
      [400, 100],
      'Enter',
    ],
  },
] as { what: string; acts: Act[] }[])('$what', async ({ acts }) => {
  await editor.triggerCmd('continueDimension')
  for (const one of acts) {
    // Moves without a click, so that Enter finds a dimension line shown at y 150.
    if (one === 'move') editor.move(250, 150)
    else await act(one)
  }
  expect([editor.activeCmd, editor.previews.size]).toEqual([undefined, 0])
  expect(places(chains()[0])).toEqual(level([50, 100, 220, 300, 400]))
  await editor.settled()
  // The whole chain is one batch, which is why a single undo removes it below.
  expect(editor.batches).toEqual(['ContinueDimensionCmd'])
  await editor.undo()
  expect(chains()).toEqual([])
})

test('typed lengths, a fixed direction, and nothing at all', async () => {
  await editor.triggerCmd('continueDimension')
  await act([100, 100], 'H')
  // H keeps the direction level, so the pointer gives just the side here: 200 leads from x 100 to
  // 300. Then 50 with the pointer above puts the dimension line at y 150, and 100 with the pointer
  // beyond 300 adds the point at 400.
  editor.move(150, 180)
  await act('200')
  editor.move(200, 180)
  await act('50')
  editor.move(600, 120)
  await act('100', 'Enter')
  expect(places(chains()[0])).toEqual(level([100, 300, 400]))
  await editor.triggerCmd('continueDimension')
  // Who gives up before the dimension line has its place wants none.
  await act([100, 100], [300, 100], 'Escape')
  expect([editor.activeCmd, chains().length]).toEqual([undefined, 1])
  await editor.triggerCmd('continueDimension')
  await act([100, 100], 'Escape')
  expect([editor.activeCmd, chains().length]).toEqual([undefined, 1])
})

test('Enter at the dimension line, with the pointer still on what is measured, puts it beside that', async () => {
  // Above, and on the left of what is upright, in whichever order the ends were clicked.
  for (const [a, b, side] of [
    [
      [100, 100],
      [300, 100],
      [0, 1],
    ],
    [
      [300, 100],
      [100, 100],
      [0, 1],
    ],
    [
      [100, 400],
      [100, 100],
      [-1, 0],
    ],
  ] as [Act, Act, [number, number]][])
    for (const acts of [
      ['Enter', 'Escape'],
      ['40', 'Enter'],
    ]) {
      await editor.triggerCmd('continueDimension')
      await act(a, b, ...acts)
      const { measured, ends } = places(chains().at(-1) as DbContinueDimension)
      // The way from the first measured point to its end of the dimension line. With letters 3.5
      // high, Enter alone gives 10.5, upwards for level points and to the left for upright ones; a
      // typed 40 replaces that distance and keeps the side.
      const [x, y] = [0, 1].map((i) => ends[0][i] - measured[0][i])
      // Three times the height of the letters.
      const away = acts[0] === '40' ? 40 : 3 * 3.5
      expect([x, y]).toEqual(side.map((part) => part * away + 0))
    }
})

test('a chain gets more points, each a step of its own that can be taken back at once', async () => {
  await editor.triggerCmd('continueDimension')
  await act(...start, 'Enter')
  const [chain] = chains()
  await editor.settled()
  await editor.triggerCmd('updateContinueDimension')
  // The first click picks the chain by its dimension line; the other three add 220, 400 and 50.
  await act([200, 150], [220, 170], [400, 140], [50, 150])
  expect(places(chain)).toEqual(level([50, 100, 220, 300, 400]))
  await editor.settled()
  // Takes back the point at 50, the last one added, while the command goes on.
  await act('undo')
  await editor.settled()
  expect(places(chain)).toEqual(level([100, 220, 300, 400]))
  // A length counts from the end that the pointer lies beyond.
  editor.move(30, 150)
  // The pointer at x 30 lies to the left of the end at 100, so the new point is at 100 - 25 = 75.
  await act('25')
  expect(places(chain)).toEqual(level([75, 100, 220, 300, 400]))
  await act('xyz')
  expect(editor.inputViewController.hint).toBe('noun.inputErr')
  await act('Enter')
  await editor.settled()
  expect(editor.activeCmd).toBe(undefined)
  // The command is over, and this undo still takes back one point, the one at 75, and not all that
  // the command added.
  await editor.undo()
  expect(places(chain)).toEqual(level([100, 220, 300, 400]))
})

test('a chain of the architecture edition comes with its styles; one that is given up leaves nothing', async () => {
  class ArchCmd extends ContinueDimensionCmd {
    override initJig(attrs: this['attrs']) {
      return new ContinueDimensionJig({ ...attrs, editionType: 'arch' })
    }
  }
  editor = new FakeEditor([...dimensionFeatures, { commands: [{ name: 'arch', cmd: ArchCmd }] }])
  editor.drawing.fontStore = tinyFonts()
  const other = `3:${'b'.repeat(32)}`
  const { drawing } = editor
  // The test's own drawing stands in as the referenced one, under the id that the foreign style
  // below names as its parent.
  drawing.externalReferenceManager = { externalReferenceDrawing: new Map([[other, drawing]]) } as never
  const styles = () => [...editor.drawing.dimensionStyles, ...editor.drawing.textStyles].map(({ attrs }) => attrs.name)
  const before = styles()
  await editor.triggerCmd('arch')
  await act([100, 100], 'Escape')
  expect(styles()).toEqual(before)
  // One that a referenced drawing has is not meant.
  const foreign = { id: `5:${'b'.repeat(32)}:9`, parent_id: other, name: '_VCH_ARCH', allDim: { arrow: { size: 7 } } }
  drawing.dimensionStyles.push(drawing.createObject('dimensionStyle', foreign))
  await editor.triggerCmd('arch')
  await act(...start, 'Enter')
  expect(styles()).toEqual(expect.arrayContaining(['_VCH_ARCH', '_VCH_DIM_C']))
  // Both styles have the same name, so the parent id tells them apart. The chain has to use the
  // drawing's own style, with an arrow size of 100 instead of 7.
  const style = drawing.dimensionStyles.find(({ attrs }) => attrs.name === '_VCH_ARCH' && attrs.parent_id !== other)
  expect(chains()[0].items[0]).toMatchObject({ styleId: style?.selId, dimensionInfo: { arrow: { size: 100 } } })
  await editor.settled()
  expect(editor.batches).toEqual(['ContinueDimensionCmd'])
})

test('chains between two axes stay where they are when these are made longer, and follow one that is moved', async () => {
  // Upright axes from y 0 to 1000. The chains measure them at y 100, which is between their ends
  // and not at one of them.
  const axes = [100, 300].map((x, i) => editor.store('line', i + 1, { x1: x, y1: 0, x2: x, y2: 1000 }))
  // The second one measures the axes as well, and not the chain that ends at the same points.
  for (const y of [150, 250]) {
    await editor.triggerCmd('continueDimension')
    await act(...start.slice(0, 2), [250, y], 'Enter')
    await editor.settled()
  }
  // Changes all the given axes in one commit, so the chains never see one axis turned and the
  // other not yet.
  const change = async (...changed: [axis: number, attrs: object][]) => {
    const transaction = new BatchRequestTransaction(editor.drawing)
    for (const [i, attrs] of changed) {
      axes[i].replaceAttrs({ ...axes[i].attrs, ...attrs })
      transaction.updateEntity(axes[i])
    }
    await transaction.commit('change')
  }
  // The axes grow at their upper ends, and the measured points have to stay at y 100 instead of
  // moving up in proportion.
  await change([0, { y2: 1600 }], [1, { y2: 1600 }])
  expect(chains().map(places)).toEqual([level([100, 300]), level([100, 300], 250)])
  await change([1, { x1: 350, x2: 350 }])
  expect(chains().map(places)).toEqual([level([100, 350]), level([100, 350], 250)])
  // Turned by a right angle about the origin, both measure the same as before.
  await change([0, { x1: 0, y1: 100, x2: -1600, y2: 100 }], [1, { x1: 0, y1: 350, x2: -1600, y2: 350 }])
  // Compares differences instead of places: the axes now lie at y 100 and 350, so each distance is
  // 0 across and 250 up.
  const measured = chains().map(({ attrs }) =>
    attrs.customedProps.alignedDimensions.map(({ linePoint1: a, linePoint2: b }: any) =>
      [b.x - a.x, b.y - a.y].map(Math.round),
    ),
  )
  expect(measured).toEqual([[[0, 250]], [[0, 250]]])
})

test('in a plan that is turned upside down its texts are not', async () => {
  // Half a turn of the view, given in radians and in degrees.
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI, currentRotate: 180 })
  await editor.triggerCmd('continueDimension')
  await act(...start, 'Enter')
  const [part] = chains()[0].entities() as DbAlignedDimension[]
  // Text at 180 degrees in the drawing reads upright here, because the turned view adds another
  // half turn.
  expect(part.toGeoDimension().getTextAngle()).toBeCloseTo(180)
})
