/*
 * Runs the pipe commands from start to end in a fake editor: parameters go in through
 * `localTexts`, clicks and keys drive the active command, and the assertions read what the drawing
 * holds afterwards. Where a test needs existing pipes, `lay` commits them directly, without a
 * drawing command. Small helpers reduce pipes, standpipes and joints to plain arrays of rounded or
 * exact numbers, so that whole drawings can be compared at once. Each test gets a new editor.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { setNotifier } from '#common/program/notify.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import texts from '#database/entities/text/feature.ts'
import standpipeLabels from '#plugins/shared/standpipe/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbCondensatePipe } from '../../objects/pipes/condensatePipe.ts'
import type { DbDividePipe } from '../../objects/pipes/dividePipe.ts'
import pipes from '../../objects/pipes/feature.ts'
import type { DbHvacStandpipe } from '../../objects/pipes/standpipe.ts'
import settings from '../../settings/feature.ts'
import commands from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([
    core,
    block,
    texts,
    hatch,
    line,
    polyline,
    multiText,
    circle,
    standpipeLabels,
    settings,
    pipes,
    commands,
  ])
})

const begin = (cmd: string, params: object = {}) => {
  // The values must be stored before the command is triggered, because it takes them up as it
  // starts. The empty default also overwrites what an earlier call left under the same name, so
  // such a run starts from the defaults of the fields.
  localTexts.setItem(`params.${cmd}`, JSON.stringify(params))
  return editor.triggerCmd(cmd)
}
const stored = () => editor.drawing.getModelsByTypeName('condensatePipe') as DbCondensatePipe[]
const standing = () => editor.drawing.getModelsByTypeName('hvacStandpipe') as DbHvacStandpipe[]
/**
 * Rounding removes floating-point residue. The order is that of the pipe, `[x1, y1, x2, y2]`, so a
 * pipe running the other way would not compare equal.
 */
const ends = ({ start, end }: DbCondensatePipe) => [start, end].flatMap(({ x, y }) => [Math.round(x), Math.round(y)])

test('each command draws its kind of pipe on the layer of that kind, over all that it crosses', async () => {
  // Three level pipes at y 300, 400 and 500. They do not touch one another, so each keeps a
  // shelter of 1.
  for (const [i, cmd] of ['waterPipeLine', 'condensatePipe', 'refrigerantPipeDraw'].entries()) {
    await begin(cmd)
    editor.click(100, 300 + 100 * i)
    editor.click(900, 300 + 100 * i)
    editor.cancelCmd()
  }
  // This one runs upright at x 500 from y 100 to 900 and crosses all three, so its shelter has to
  // be 2. Its stored kind also replaces the one that the command presets.
  await begin('condensatePipe', { pipeLine: '空热供水', insideDiameter: 40 })
  editor.click(500, 100)
  editor.click(500, 900)
  const of = ({ customedProps, attrs }: DbCondensatePipe) => {
    const { type, shelter, material } = customedProps
    return [type, shelter, material, editor.drawing.getObject(attrs.layerId)?.attrs.name]
  }
  // As sets, the two sides are compared without regard to order or to how many pipes share the
  // same values.
  expect(new Set(stored().map((pipe) => of(pipe).join(' ')))).toEqual(
    new Set([
      '空冷供水 1 热镀锌钢管 PIPE-空冷供水',
      '空冷凝水 1 UPVC管 PIPE-空冷凝水',
      '冷媒管 1 紫铜管 PIPE-冷媒管',
      '空热供水 2 热镀锌钢管 PIPE-空热供水',
    ]),
  )
  // No gas size was stored for this command, so the default of the field must have reached the
  // pipe.
  expect(stored().find(({ customedProps: { type } }) => type === '冷媒管')?.customedProps.gas).toBe(12.7)
})

test('Enter ends the chain and the next one begins; U goes back through both, and Enter without a chain ends', async () => {
  await begin('waterPipeLine')
  editor.click(100, 100)
  editor.click(500, 100)
  editor.key('Enter')
  editor.click(600, 300)
  editor.click(900, 300)
  const first = [100, 100, 500, 100]
  expect(stored().map(ends)).toEqual([first, [600, 300, 900, 300]])
  editor.inputViewController.type('u')
  await vi.waitFor(() => expect(stored().map(ends)).toEqual([first]))
  // The undo took the second pipe but left its start at (600, 300), so a single click is enough to
  // draw from there again.
  editor.click(600, 700)
  expect(stored().map(ends)).toEqual([first, [600, 300, 600, 700]])
  // The first Enter ends the running chain and leaves the command active; the second finds no
  // chain and ends the command.
  editor.key('Enter')
  expect(editor.activeCmd).toBeDefined()
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
})

test('where heights of refrigerant pipes differ stands a pipe of their sizes; U takes both back', async () => {
  await begin('refrigerantPipeDraw', { liquid: 9.53, gas: 15.88, elevation: 3 })
  editor.click(100, 100)
  editor.click(500, 100)
  // The height changes from 3 to 1 while the chain stands at (500, 100). The standpipe there
  // reaches from 1 to 3: the lower value is its bottom, although the chain goes downward.
  editor.activeCmd.jig.changeParams({ elevation: 1 })
  editor.click(500, 500)
  const [{ customedProps }] = standing()
  expect(customedProps).toMatchObject({ liquidPipe: 9.53, gasPipe: 15.88, bottomElevation: 1, topElevation: 3 })
  expect(customedProps.connectPipeIds).toHaveLength(2)
  editor.inputViewController.type('u')
  await vi.waitFor(() => expect([stored().map(ends), standing()]).toEqual([[[100, 100, 500, 100]], []]))
})

test('a standpipe for refrigerant is labelled with both sizes, one for water with its diameter', async () => {
  const place = async (params: object) => {
    await begin('waterStandpipe', params)
    editor.click(100, 100)
    editor.click(500, 500)
    editor.cancelCmd()
  }
  await place({ pipeType: '冷媒管', liquidPipe: 6.35, gasPipe: 12.7 })
  await place({ pipeType: '空冷供水', diameter: 50 })
  const labels = editor.drawing.getModelsByTypeName('standpipeDimension').map(({ attrs }) => {
    const { dimensionPrefix, pipeDim, pipeDiameter } = attrs.customedProps
    // Refrigerant labels carry their text in `pipeDim`; water labels leave it unset, and the
    // number in `pipeDiameter` is taken instead.
    return [dimensionPrefix, pipeDim ?? pipeDiameter]
  })
  expect(labels.sort()).toEqual([
    ['LGL', 50],
    ['LML', '∅6.35, ∅12.7'],
  ])
})

/**
 * Commits all given pipes in one transaction. The optional last entry is spread after the basic
 * properties and so overrides them, as with another `type`, or adds to them, as with `elevation`.
 */
const lay = (...pipes: [x1: number, y1: number, x2: number, y2: number, props?: object][]) => {
  const transaction = new BatchRequestTransaction(editor.drawing)
  for (const [x1, y1, x2, y2, more] of pipes)
    transaction.newEntity('condensatePipe', {
      customedProps: {
        ...{
          type: '空冷供水',
          shelter: 1,
          points: [
            { x: x1, y: y1 },
            { x: x2, y: y2 },
          ],
        },
        ...more,
      },
    })
  return transaction.commit('pipes')
}
const heights = () =>
  standing().map(({ position: { x, y }, customedProps: its }) => [x, y, its.bottomElevation, its.topElevation])

/**
 * `first` and `second` are argument lists for `lay`: four coordinates and perhaps properties. The
 * expected `pipes` must be listed in the order of their joined text, because the result is sorted
 * that way before the comparison.
 */
interface Case {
  what: string
  first: unknown[]
  second: unknown[]
  pipes: number[][]
  standpipes?: number[][]
}
// In the case "across the way", the first pipe ends at x 300 and the second runs upright at x 500,
// at height 3. The standpipe from 0 to 3 stands at the old end (300, 300), so the new piece
// between there and (500, 300) lies at the upper height, and the second pipe is parted where that
// piece meets it.
test.each<Case>([
  { what: 'in line', first: [100, 100, 300, 100], second: [500, 100, 700, 100], pipes: [[100, 100, 700, 100]] },
  {
    ...{ what: 'at a corner', first: [100, 100, 300, 100], second: [500, 300, 500, 700] },
    pipes: [
      [100, 100, 500, 100],
      [500, 100, 500, 700],
    ],
  },
  {
    ...{
      what: 'into the middle of one at another height',
      first: [100, 300, 900, 300],
      second: [500, 500, 500, 900, { elevation: 3 }],
    },
    ...{
      pipes: [
        [100, 300, 500, 300],
        [500, 300, 500, 900],
        [500, 300, 900, 300],
      ],
      standpipes: [[500, 300, 0, 3]],
    },
  },
  {
    ...{
      what: 'across the way of one at another height',
      first: [100, 300, 300, 300],
      second: [500, 100, 500, 900, { elevation: 3 }],
    },
    ...{
      pipes: [
        [100, 300, 300, 300],
        [500, 100, 500, 300],
        [500, 300, 300, 300],
        [500, 300, 500, 900],
      ],
      standpipes: [[300, 300, 0, 3]],
    },
  },
  {
    what: 'side by side',
    first: [100, 100, 300, 100],
    second: [100, 300, 300, 300],
    pipes: [
      [100, 100, 300, 100],
      [100, 300, 300, 300],
    ],
  },
])('pipes $what are connected, as far as they can be', async ({ first, second, pipes, standpipes = [] }) => {
  await lay(first as never, second as never)
  await editor.triggerCmd('pipeConnect')
  for (const [x1, y1, x2, y2] of [first, second] as number[][])
    editor.click((x1 + x2) / 2 + (x1 === x2 ? 0 : 20), (y1 + y2) / 2 + (x1 === x2 ? 20 : 0))
  expect(
    stored()
      .map(ends)
      .sort((a, b) => String(a).localeCompare(String(b))),
  ).toEqual(pipes)
  expect(heights()).toEqual(standpipes)
})

test('of four pipes that end in one point two in line become one that passes over the other two', async () => {
  await lay([100, 500, 900, 500], [500, 100, 500, 900])
  // Two pipes were laid, but they cross at (500, 500) at the same height and are parted there,
  // which makes four.
  expect(stored()).toHaveLength(4)
  await editor.triggerCmd('pipeConnect')
  editor.click(300, 500)
  editor.click(700, 500)
  // The upright halves are one pipe again as well, though neither was clicked: two pipes remain,
  // not three, and the connected one has the higher shelter.
  expect(
    stored()
      .map((pipe) => [...ends(pipe), pipe.customedProps.shelter])
      .sort(),
  ).toEqual([
    [100, 500, 900, 500, 2],
    [500, 100, 500, 900, 1],
  ])
})

test('whoever picks the same pipe twice hears why nothing was connected', async () => {
  const told = vi.fn()
  const restore = setNotifier({ tell: told, ask: async () => undefined })
  await lay([100, 500, 900, 500])
  await editor.triggerCmd('pipeConnect')
  editor.click(300, 500)
  editor.click(700, 500)
  // Put back before the assertions, so that a failing one does not leave the mock in place for
  // later tests.
  restore()
  expect(told).toHaveBeenCalledWith('wsd.pipe.samePipe', {}, 'info')
  expect([editor.activeCmd, stored().length]).toEqual([undefined, 1])
})

/**
 * Gives three points for each joint: the apex and the second points of `onAxis` and `beside`. Body
 * and stub together measure 340 + 200 = 540, so a stub ending at x 1800 puts the apex at 1260, and
 * the branch stub ends 100 to the side, at y 600.
 */
const joints = () =>
  (editor.drawing.getModelsByTypeName('dividePipe') as DbDividePipe[]).map(
    ({ realPts: [[apex], , , onAxis, beside] }) =>
      [apex, onAxis[1], beside[1]].map(({ x, y }) => [Math.round(x), Math.round(y)]),
  )

// The body is 340 long, its stubs 200, 100 apart.
test.each([
  {
    ...{ what: 'the middle of the main pipe', main: [0, 500, 2000, 500], branch: [1800, 500, 1800, 900] },
    joint: [
      [1260, 500],
      [1800, 500],
      [1800, 600],
    ],
    pipes: [
      [0, 500, 1260, 500],
      [1800, 500, 2000, 500],
      [1800, 600, 1800, 900],
    ],
  },
  {
    ...{ what: 'its end, from below and short of it', main: [2000, 500, 0, 500], branch: [0, 300, 0, 0] },
    joint: [
      [540, 500],
      [0, 500],
      [0, 400],
    ],
    pipes: [
      [0, 400, 0, 0],
      [2000, 500, 540, 500],
    ],
  },
])(
  'a joint parts a refrigerant pipe at $what, and leads the branch to its stub',
  async ({ main, branch, joint, pipes }) => {
    const props = { type: '冷媒管' }
    await lay([...main, props] as never, [...branch, props] as never)
    await begin('dividePipe', { arrange: 'connectPipe' })
    editor.click(1000, 500)
    // The main pipe was picked first, at (1000, 500); the branch follows at its middle, which is
    // (1800, 700) in the first case and (0, 150) in the second.
    editor.click(branch[0], (branch[1] + branch[3]) / 2)
    editor.key('Enter')
    expect(joints()).toEqual([joint])
    expect(
      stored()
        .map(ends)
        .sort((a, b) => String(a).localeCompare(String(b))),
    ).toEqual(pipes)
    await editor.undo()
    expect(joints()).toEqual([])
  },
)

test('a joint on the pointer is turned, flipped and held at its stubs by keys', async () => {
  await begin('dividePipe', { arrange: 'arbitrary' })
  editor.move(1000, 1000)
  editor.inputViewController.type('a')
  editor.inputViewController.type('t')
  editor.click(1000, 1000)
  // The joint now stands upright and is held at the end of its stub: that end lies on the click at
  // (1000, 1000), and the apex is 540 above it, at y 1540.
  expect(joints()).toEqual([
    [
      [1000, 1540],
      [1000, 1000],
      [1100, 1000],
    ],
  ])
})
