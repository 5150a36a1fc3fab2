/*
 * Checks how water pipes behave in a drawing once steps are committed: where they are interrupted,
 * divided and joined, and how labels, flow and blocks follow them. Most tests lay pipes with draw,
 * change them inside step, and compare what all, spans or strokes then report. Joints and gaps are
 * looked at after a commit, so a change that is only made on an object isn't enough for them.
 * Coordinates are in drawing units, and stored heights are in metres.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import breaking from '#commands/modify/break/feature.ts'
import trimming from '#commands/modify/trim/feature.ts'
import { feature } from '#common/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { DbBaseDevice, lineRefs } from '#plugins/shared/lines/device.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { getPipelineSettingFullData, setPipelineSettingDiff } from '../../settings/pipelineSetting.ts'
import pipes from './feature.ts'
import type { WaterPipeProps } from './props.ts'
import type { DbWaterPipe } from './waterPipe.ts'

const p = (x: number, y: number): Point => ({ x, y })

/** Hides 300 of its pipe. */
class DbCock extends DbBaseDevice<{ pipeId: string }> {
  /**
   * The name under which a step creates it with newEntity.
   */
  static override readonly typeName = 'testCock'
  /**
   * Names the attribute that holds the id of its pipe; refs below has to name the same one.
   */
  static override readonly lineField = 'pipeId'
  static override readonly refs = lineRefs('pipeId')
  override isLikePillar(): boolean {
    return false
  }
  /**
   * The whole opening, half of it on either side: at 7000 it reaches from 6850 to 7150.
   */
  override gapOn(_line: ConnectionLine): number {
    return 300
  }
}

let editor: FakeEditor
// Each test gets an empty drawing of its own, so the order of entities that all returns depends on
// that test alone.
beforeEach(() => {
  // The cock is registered like a plugin's class, since the drawing has to know a type before it
  // can create one.
  const cocks = feature({ customClasses: [DbCock] })
  editor = new FakeEditor([core, line, arc, polyline, hatch, multiText, block, pipes, cocks, breaking, trimming])
})

/**
 * One call is one commit, and so one entry to undo if it has changed something. The fill callback
 * isn't awaited, so it has to make its changes synchronously.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
type Span = [x1: number, y1: number, x2: number, y2: number]
/**
 * Leaves out what the tests don't care about, so heights, rank and width are those of the default
 * pipe: all 0. The system is the same one unless more names another.
 */
const straight = ([x1, y1, x2, y2]: Span, more: Partial<WaterPipeProps> = {}) => ({
  type: '给水',
  pipeItem: { type: 'line', startPoint: p(x1, y1), endPoint: p(x2, y2), startWidth: 0, endWidth: 0 },
  ...more,
})
/**
 * Returns the objects as they were created. A joint may divide or merge them during the commit, so
 * tests about joints ask all or spans afterwards.
 */
const draw = async (...list: ReturnType<typeof straight>[]): Promise<DbWaterPipe[]> => {
  const made: DbWaterPipe[] = []
  // The pipes of one call share a commit, so they meet each other within the same step.
  await step((transaction) => {
    for (const customedProps of list) made.push(transaction.newEntity<DbWaterPipe>('waterPipe', { customedProps }))
  })
  return made
}
/**
 * In the order of the drawing, on which the expected lists and indexes such as all()[2] rely.
 */
const all = () => editor.drawing.entities().filter((entity): entity is DbWaterPipe => entity.typeName === 'waterPipe')
/**
 * Rounded, because points that come from dividing a pipe may be off by a fraction.
 */
const spans = () => all().map(({ start, end }) => [start.x, start.y, end.x, end.y].map(Math.round))
/** The strokes that are seen, along x or y. */
const strokes = (pipe: DbWaterPipe, along: 'x' | 'y' = 'x') =>
  pipe
    .entities()
    .filter(({ typeName }) => typeName === 'polylinePlus')
    .map(({ attrs }) => [attrs.dataArray[0].startPoint[along], attrs.dataArray[0].endPoint[along]].map(Math.round))
/**
 * Counts what is stored for the pipe, in contrast to strokes, which looks at what is shown.
 */
const storedStrokes = (pipe: DbWaterPipe) => pipe.extract().entities().length

describe('crossings', () => {
  // Lies at height 0 with rank 0, so each case below differs from it only by what the second pipe
  // is given.
  const main = straight([0, 0, 10_000, 0])
  const high = { startElevation: 3, endElevation: 3 }

  // Height decides first and rank only between level pipes. The gap reaches 50 to either side at
  // 1:100 and 25 at 1:50, plus half the width of the upper pipe: a line weight of 1 is 100 wide,
  // so 50 + 50 gives 1900 to 2100. Level pipes of different systems don't interrupt each other
  // when their ranks are equal.
  test.each([
    [
      'higher',
      high,
      {},
      [
        [0, 1950],
        [2050, 10_000],
      ],
    ],
    [
      'higher, though it ranks lower',
      high,
      { shelter: -1 },
      [
        [0, 1950],
        [2050, 10_000],
      ],
    ],
    [
      'level, of a higher rank',
      {},
      { shelter: 1 },
      [
        [0, 1950],
        [2050, 10_000],
      ],
    ],
    ['lower', { startElevation: -1, endElevation: -1 }, { shelter: 1 }, [[0, 10_000]]],
    [
      'higher and wide',
      high,
      { lineWeight: 1 },
      [
        [0, 1900],
        [2100, 10_000],
      ],
    ],
    [
      'higher at 1:50',
      high,
      { drawingRatio: 50 },
      [
        [0, 1975],
        [2025, 10_000],
      ],
    ],
    ['of another system and level', {}, { type: '污水' }, [[0, 10_000]]],
  ])('a pipe is interrupted where another passes, %s', async (_how, heights, more, seen) => {
    // The second pipe crosses at x = 2000, which is the middle of the expected gaps.
    const [pipe] = await draw(main, straight([2000, -500, 2000, 500], { ...heights, ...more }))
    expect(strokes(pipe)).toEqual(seen)
    // The stored content is the whole pipe.
    expect(storedStrokes(pipe)).toBe(1)
  })

  // The gap isn't stored with the lower pipe, so it has to follow whatever happens to the upper
  // one, including changes that are taken back.
  test('after a move, undo, erasing and another height of either', async () => {
    const [lower] = await draw(main)
    expect(strokes(lower)).toEqual([[0, 10_000]])
    const [upper] = await draw(straight([2000, -500, 2000, 500], high))
    expect(strokes(lower)).toHaveLength(2)
    // Only the upper pipe is reported as changed; the lower one still has to show its gap around
    // 5000 instead of 2000.
    await step((transaction) => {
      upper.translate(p(3000, 0))
      transaction.updateEntity(upper)
    })
    expect(strokes(lower)).toEqual([
      [0, 4950],
      [5050, 10_000],
    ])
    // The upper pipe is back at 2000, and the gap with it.
    await editor.commitUndo()
    expect(strokes(lower)).toEqual([
      [0, 1950],
      [2050, 10_000],
    ])
    // Properties take millimetres, so 4000 is 4 m and lies above the 3 m of the other pipe. Now
    // the upright one is opened, from -50 to 50 along y.
    await step((transaction) => {
      lower.setProperty('startElevation', 4000)
      lower.setProperty('endElevation', 4000)
      transaction.updateEntity(lower)
    })
    expect([strokes(lower), strokes(upper, 'y')]).toEqual([
      [[0, 10_000]],
      [
        [-500, -50],
        [50, 500],
      ],
    ])
    // Brings the first pipe back below the other, so that erasing the upper one has a gap to
    // close.
    await editor.commitUndo()
    await step((transaction) => transaction.destroyEntity(upper))
    expect(strokes(lower)).toEqual([[0, 10_000]])
    await editor.commitUndo()
    expect(strokes(lower)).toHaveLength(2)
  })

  test('gaps that overlap leave nothing between them; one that only ends there opens none', async () => {
    // With a width of 100 each gap reaches 100 to either side: 200 to 400 and 300 to 500, which
    // together make 200 to 500. The third pipe starts on the main at y = 0 and doesn't cross it.
    const upright = (x: number, from = -500) => straight([x, from, x, 500], { ...high, lineWeight: 1 })
    const [pipe] = await draw(main, upright(300), upright(400), upright(6000, 0))
    expect(strokes(pipe)).toEqual([
      [0, 200],
      [500, 10_000],
    ])
  })

  test('a round pipe is opened where the other one crosses its curve', async () => {
    // A half circle around the origin through (0, 1000), where the upright pipe crosses it.
    const pipeItem = {
      ...{
        type: 'arc',
        startPoint: p(1000, 0),
        endPoint: p(-1000, 0),
        radius: 1000,
        isLargeArc: false,
        isSweep: false,
      },
      ...{ startWidth: 0, endWidth: 0 },
    }
    const [pipe] = await draw({ type: '给水', pipeItem } as never, straight([0, 500, 0, 2000], high))
    const seen = strokes(pipe)
    expect(seen).toHaveLength(2)
    // Sorted because the arc runs from right to left. The opening is 50 to either side of x = 0,
    // as on a straight pipe.
    expect(seen.flat().sort((a, b) => a - b)).toEqual([-1000, -50, 50, 1000])
  })
})

describe('joints', () => {
  test('pipes of one system and height divide each other, and are whole again without the third', async () => {
    // Falls by 1 over 10,000, so at x = 4000 it is at 2 - 0.4 = 1.6, the height of the branch. At
    // another height the two wouldn't meet.
    await draw(straight([0, 0, 10_000, 0], { startElevation: 2, endElevation: 1 }))
    const [branch] = await draw(straight([4000, 0, 4000, 3000], { startElevation: 1.6, endElevation: 1.6 }))
    expect(spans()).toEqual([
      [0, 0, 4000, 0],
      [4000, 0, 4000, 3000],
      [4000, 0, 10_000, 0],
    ])
    // Both halves take the height at the joint, which keeps the fall of the whole pipe; closeTo
    // allows for the interpolation.
    expect(all().map(({ customedProps: { startElevation, endElevation } }) => [startElevation, endElevation])).toEqual([
      [2, expect.closeTo(1.6)],
      [1.6, 1.6],
      [expect.closeTo(1.6), 1],
    ])
    // Waste water that ends at the same place is none of their business.
    await draw(straight([4000, 0, 4000, -3000], { type: '污水', startElevation: 1.6, endElevation: 1.6 }))
    // The waste water pipe still ends at this place, yet it doesn't keep the halves apart.
    await step((transaction) => transaction.destroyEntity(branch))
    expect(spans()).toEqual([
      [0, 0, 10_000, 0],
      [4000, 0, 4000, -3000],
    ])
    // The outer ends give their heights to the merged pipe, so dividing and merging loses nothing.
    expect(all()[0].customedProps).toMatchObject({ startElevation: 2, endElevation: 1 })
  })

  test('one that passes over joins only where it ends', async () => {
    await draw(straight([0, 0, 10_000, 0]))
    // The higher rank lets the first one cross at 2000 without a joint. The second one ends on the
    // main at 6000 and divides it in spite of its rank.
    await draw(straight([2000, -500, 2000, 500], { shelter: 1 }), straight([6000, 0, 6000, 500], { shelter: 1 }))
    expect(spans()).toEqual([
      [0, 0, 6000, 0],
      [2000, -500, 2000, 500],
      [6000, 0, 6000, 500],
      [6000, 0, 10_000, 0],
    ])
  })

  test('a pipe that gets the height of its continuation is one with it', async () => {
    const [first] = await draw(
      straight([0, 0, 5000, 0], { startElevation: 1, endElevation: 1 }),
      straight([5000, 0, 9000, 0]),
    )
    // Both ends are changed before the commit, so the pipe is level with its continuation when
    // joints are looked for.
    await step((transaction) => {
      for (const key of ['startElevation', 'endElevation']) first.setProperty(key, 0)
      transaction.updateEntity(first)
    })
    expect(spans()).toEqual([[0, 0, 9000, 0]])
  })

  test('a valve opens its pipe, stays with its half and goes with it', async () => {
    const [pipe] = await draw(straight([0, 0, 10_000, 0]))
    // It is given only a position, and the pipe at that place opens for it.
    await step((transaction) => transaction.newEntity('testCock', { position: p(7000, 0) }))
    expect(strokes(pipe)).toEqual([
      [0, 6850],
      [7150, 10_000],
    ])
    // Divides the pipe at 4000, so the valve at 7000 now belongs to the right half, which comes
    // last in the drawing.
    await draw(straight([4000, 0, 4000, 3000]))
    expect(all().map((one) => strokes(one))).toEqual([
      [[0, 4000]],
      expect.anything(),
      [
        [4000, 6850],
        [7150, 10_000],
      ],
    ])
    // Erasing the half takes its valve along, and a single undo brings back both, with the
    // opening.
    await step((transaction) => transaction.destroyEntity(all()[2]))
    expect(editor.drawing.getModelsByTypeName('testCock')).toHaveLength(0)
    await editor.commitUndo()
    expect(strokes(all()[2])).toEqual([
      [4000, 6850],
      [7150, 10_000],
    ])
  })
})

test('a block shows its pipes interrupted, wherever it stands, and gives them back whole', async () => {
  await draw(straight([1000, 0, 5000, 0]), straight([2000, -500, 2000, 500], { startElevation: 3, endElevation: 3 }))
  await step((transaction) => {
    // The base point becomes the origin of the block, so the pipe from 1000 to 5000 runs from 0 to
    // 4000 inside and its gap lies around 1000.
    const options = { blockName: 'bath', basePoint: p(1000, 0), entities: all() }
    editor.drawing.addExtract(createDbExtractInTransaction(transaction, options, editor.drawing).extract)
  })
  const [block] = editor.drawing.entities()
  const inside = (editor.drawing.extracts.find(({ attrs }) => attrs.name === 'bath') as DbExtract).entities()
  expect(strokes(inside[0] as DbWaterPipe)).toEqual([
    [0, 950],
    [1050, 4000],
  ])
  // Doubled about (1000, 0), the end at 5000 goes to 9000 and the crossing at 2000 goes to 3000.
  block.scale?.(p(1000, 0), 2)
  const parts = block.explodeModel?.() ?? []
  await step((transaction) => {
    for (const part of parts) transaction.newEntityByDbModel(part)
    transaction.destroyEntity(block)
  })
  // Two entries mean that the parts came out as whole pipes and not as the strokes that were seen.
  expect(spans()).toEqual([
    [1000, 0, 9000, 0],
    [3000, -1000, 3000, 1000],
  ])
  // The gap is still 50 to either side after scaling, because it is worked out anew for the
  // exploded pipes.
  expect(strokes(all()[0])).toEqual([
    [1000, 2950],
    [3050, 9000],
  ])
})

test('corners of wide pipes are closed, but not where three meet', async () => {
  // A line weight of 1 is 100 wide at 1:100, so each band reaches 50 to either side of its axis.
  const wide = { lineWeight: 1 }
  const [pipe] = await draw(straight([0, 0, 1000, 0], wide), straight([1000, 0, 1000, 1000], wide))
  const corners = () => pipe.entities().filter(({ typeName }) => typeName === 'hatch')
  expect(corners()).toHaveLength(1)
  // The square that neither band covers: the first one ends at x = 1000 and the second one begins
  // at y = 0.
  expect(corners()[0].bbox()).toEqual({ minX: 1000, minY: -50, maxX: 1050, maxY: 0 })
  await draw(straight([1000, 0, 1500, -800], wide))
  expect(corners()).toHaveLength(0)
  // Without widths there is nothing to close, and everything is drawn anew.
  const setting = { ...getPipelineSettingFullData(editor.drawing), isShowPipeWidth: false }
  setPipelineSettingDiff(editor.drawing, undefined, setting)
  // Read right after the setting was changed, without a step in between, so the stored content has
  // to be renewed by the setting itself.
  expect(pipe.extract().entities()[0].attrs.dataArray[0].startWidth).toBe(0)
})

describe('label and flow', () => {
  const label = { alignment: 'middle', verticalMode: 2, rotate: 0 }
  // Puts the label on the object outside of a step. Tests that need it in the drawing's own state
  // commit the pipe afterwards.
  const labelled = async (span: Span) => {
    const [pipe] = await draw(straight(span, { diameter: 25, labelPipeDim: true }))
    pipe.updateDiameterDimTxt({ ...label, fontSize: 350 } as never)
    return pipe
  }
  // The label stands 450 to the left of the direction in which the pipe runs, so reversing the
  // pipe moves it to the other side. It is still turned by 0 and not by 180, which keeps it
  // readable.
  test.each<[Span, Point, number]>([
    [[0, 0, 10_000, 0], p(5000, 450), 0],
    [[10_000, 0, 0, 0], p(5000, -450), 0],
    [[0, 10_000, 0, 0], p(450, 5000), 90],
  ])('of a pipe along %j it stands at %j', async (span, place, rotate) => {
    const { text } = (await labelled(span)).customedProps
    expect(text?.position.x).toBeCloseTo(place.x)
    expect(text?.position.y).toBeCloseTo(place.y)
    expect(text?.rotate).toBeCloseTo(rotate)
    expect(text?.delta).toContain('DN25')
  })

  test('it turns with a dragged end, and stays when one end is dragged onto the other', async () => {
    const pipe = await labelled([0, 0, 10_000, 0])
    await step((transaction) => transaction.updateEntity(pipe))
    // Grip 2 is the end of the pipe. Now it runs upwards, so its left side is at negative x.
    pipe.moveGripPointsAt(2, p(0, 10_000), undefined, pipe.clone())
    expect(pipe.customedProps.text?.position.x).toBeCloseTo(-450)
    expect(pipe.customedProps.text?.position.y).toBeCloseTo(5000)
    const before = pipe.customedProps
    pipe.moveGripPointsAt(2, p(0, 0), undefined, pipe.clone())
    // Compares identity: a pipe without length is refused before anything is written, so not even
    // an equal copy appears.
    expect(pipe.customedProps).toBe(before)
  })

  test('a parallel copy has its own', async () => {
    const [copy] = (await labelled([0, 0, 10_000, 0])).getOffsetCurves(1000) as DbWaterPipe[]
    // The copy lies 1000 higher, and its label keeps the distance: 1000 + 450.
    expect(copy.customedProps.text?.position).toEqual({ x: expect.closeTo(5000), y: expect.closeTo(1450) })
  })

  test('it keeps its size and its distance when the pipe is scaled or mirrored', async () => {
    const pipe = await labelled([0, 0, 10_000, 0])
    pipe.scale(p(0, 0), 0.2)
    // The middle moves from 5000 to 1000, but the distance of 450 isn't scaled along.
    expect(pipe.customedProps.text).toMatchObject({ position: { x: expect.closeTo(1000), y: expect.closeTo(450) } })
    pipe.mirror(p(0, 0), p(1000, 0))
    expect(pipe.customedProps.text).toMatchObject({ position: { x: expect.closeTo(1000), y: expect.closeTo(-450) } })
  })

  test('in the line of its pipe it goes with that, and one that has lost its place is there again', async () => {
    const pipe = await labelled([0, 0, 10_000, 0])
    const { text } = pipe.customedProps
    // At y = 0 the label stands on the axis itself, where it was put on purpose, so moving the
    // pipe mustn't push it 450 aside.
    pipe.write({ text: { ...text, position: p(3000, 0), rotate: 0 } })
    pipe.translate(p(0, 500))
    expect(pipe.customedProps.text?.position).toEqual(p(3000, 500))
    // Without usable coordinates the label goes to the middle of its pipe, (-900, 2000), and is
    // turned along it.
    const lost = { ...text, position: { x: null, y: null }, rotate: 0 } as never
    const [old] = await draw(straight([-900, 0, -900, 4000], { labelPipeDim: true, text: lost }))
    expect(old.customedProps.text).toMatchObject({ position: p(-900, 2000), rotate: 90 })
  })

  test('it is as large as the drawing wants, and is read along the axes in which it was written', async () => {
    const [pipe] = await draw(straight([0, 0, 0, 9000], { drawingRatio: 50 }))
    pipe.editEntityByUIParams({ labelPipeDim: true })
    // Letters are 350 high by default at 1:100, so at 1:50 they are 175.
    expect(pipe.customedProps.text?.fontSize).toBe(175)
    // Seen from a system turned by 180, 270 reads like 90, so the label isn't upside down there
    // and keeps its angle.
    pipe.write({ text: { ...pipe.customedProps.text, layout: 180, rotate: 270 } as never })
    pipe.translate(p(100, 0))
    expect(pipe.customedProps.text?.rotate).toBe(270)
  })

  // The branches leave pieces from 0 to 2000, 2000 to 8000 and 8000 to 10,000. The label at 5000
  // belongs to the middle one, and the others mustn't repeat it.
  test('only the piece beside which it stands shows it', async () => {
    const pipe = await labelled([0, 0, 10_000, 0])
    await step((transaction) => transaction.updateEntity(pipe))
    await draw(straight([2000, 0, 2000, 3000]), straight([8000, 0, 8000, 3000]))
    const shown = all().filter(({ customedProps }) => customedProps.labelPipeDim)
    expect(shown.map(({ start, end }) => [start.x, end.x])).toEqual([[2000, 8000]])
    expect(shown[0].customedProps.text?.position).toEqual({ x: expect.closeTo(5000), y: expect.closeTo(450) })
  })

  // The labels start in the middle of their branches, at 2000 and -2000. Where the main passes
  // one, its middle ends up 490 beyond the main: 2500 + 490 = 2990. In the last case the main
  // stops at 3100 + 200 = 3300, so the label goes to 3790 although the branch ends at 4000.
  test.each([
    [[1500], 2000, -2000],
    // Pushed over it the label goes to the nearest place beside the rest of its pipe.
    [[2500], 2990, -2000],
    [[-2500], 2000, -2990],
    // Longer than that it reaches beyond the free end, not over the main.
    [[3100, 200], 3790, -2000],
  ])('a main that moves by %j along its branches leaves each of them its label', async (ways, upper, lower) => {
    await draw(straight([0, 0, 9000, 0], { diameter: 100 }), straight([3000, -4000, 3000, 4000], { diameter: 25 }))
    const crossing = (pipe: DbWaterPipe) => pipe.start.x === pipe.end.x
    await step((transaction) => {
      for (const pipe of all().filter(crossing)) {
        pipe.editEntityByUIParams({ labelPipeDim: true })
        transaction.updateEntity(pipe)
      }
    })
    // Each way is a step of its own, so the second one starts from where the label was left by the
    // first.
    for (const by of ways)
      await step((transaction) => {
        // The main is divided at the branches, so both of its pieces have to move within the same
        // step.
        for (const pipe of all().filter((one) => !crossing(one))) {
          pipe.translate(p(0, by))
          transaction.updateEntity(pipe)
        }
      })
    const main = ways.reduce((sum, by) => sum + by)
    const branches = all().filter(crossing)
    expect(branches.map(({ start, end }) => [start.y, end.y]).sort(([a], [b]) => a - b)).toEqual([
      [-4000, main],
      [main, 4000],
    ])
    // Yields the flag instead of a place if a branch has lost its label, so the comparison below
    // fails for it.
    const places = branches.map(({ customedProps: { labelPipeDim, text } }) => labelPipeDim && text?.position.y)
    expect(places.sort((a, b) => Number(a) - Number(b))).toEqual([expect.closeTo(lower), expect.closeTo(upper)])
  })

  test('the opposite flow turns the pipe round, and back', async () => {
    const [pipe] = await draw(straight([0, 0, 1000, 0], { startElevation: 2, endElevation: 1 }))
    const before = pipe.customedProps
    pipe.setProperty('flowDirection', 'endPointToStartPoint')
    // The start is now the former end, and the elevation reported is that of the new start.
    expect([pipe.start.x, pipe.elevation]).toEqual([1000, 1])
    pipe.setProperty('flowDirection', 'startPointToEndPoint')
    expect(pipe.customedProps).toMatchObject({ pipeItem: before.pipeItem, startElevation: 2, endElevation: 1 })
  })
})

test('a mirrored arc runs the other way round; mirrored twice it is as before', async () => {
  const pipeItem = {
    type: 'arc',
    startPoint: p(1000, 0),
    endPoint: p(0, 1000),
    radius: 1000,
    isLargeArc: false,
    isSweep: false,
  }
  const [pipe] = await draw({ type: '给水', pipeItem } as never)
  // Mirrored at the y axis, so x changes its sign. The sweep has to flip as well, or the arc would
  // bulge to the other side.
  pipe.mirror(p(0, 0), p(0, 1))
  expect(pipe.customedProps.pipeItem).toMatchObject({ isSweep: true, radius: 1000, startPoint: { x: -1000 } })
  pipe.mirror(p(0, 0), p(0, 1))
  expect(pipe.customedProps.pipeItem).toMatchObject({ isSweep: false, startPoint: { x: 1000 } })
  pipe.scale(p(0, 0), 2)
  expect(pipe.customedProps.pipeItem).toMatchObject({ radius: 2000 })
})

describe('pipes of one system, height and line are one', () => {
  /** A run of 9000 with branches at 3000 and 6000. */
  const layRun = () => draw(straight([0, 0, 9000, 0]), straight([3000, 0, 3000, 3000]), straight([6000, 0, 6000, 3000]))
  // Takes the pieces along y = 0 by their left and right ends, so the direction of a piece doesn't
  // matter. The third number is the height.
  const run = () =>
    all()
      .filter(({ start, end }) => start.y === 0 && end.y === 0)
      .map(({ start, end, elevation }) => [Math.min(start.x, end.x), Math.max(start.x, end.x), elevation])
      .sort(([a], [b]) => a - b)
  const pieces = [
    [0, 3000, 0],
    [3000, 6000, 0],
    [6000, 9000, 0],
  ]

  // Whatever is laid over the run is cut down to what is new. Drawn out to 12,000, the first piece
  // ends at 3000 again and the last one takes the rest. A copy in the same place leaves nothing,
  // but one at a height of 1 stays, because it is another pipe.
  test.each<[string, (transaction: BatchRequestTransaction) => void, number[][]]>([
    [
      'a piece is drawn out over the next ones, and beyond them',
      (transaction) => {
        const [first] = all().filter(({ start, end }) => start.x === 0 && end.y === 0)
        first.end = p(12_000, 0)
        transaction.updateEntity(first)
      },
      [...pieces.slice(0, 2), [6000, 12_000, 0]],
    ],
    [
      'another is laid over all of it, against its direction',
      (transaction) => void transaction.newEntity('waterPipe', { customedProps: straight([8000, 0, -1000, 0]) }),
      [[-1000, 0, 0], ...pieces],
    ],
    [
      'a piece is copied in its place',
      (transaction) => void transaction.newEntity('waterPipe', { customedProps: straight([3000, 0, 6000, 0]) }),
      pieces,
    ],
    [
      'but not at another height',
      (transaction) =>
        void transaction.newEntity('waterPipe', {
          customedProps: straight([3000, 0, 6000, 0], { startElevation: 1, endElevation: 1 }),
        }),
      [pieces[0], pieces[1], [3000, 6000, 1], pieces[2]],
    ],
  ])('%s', async (_, fill, expected) => {
    await layRun()
    const { actions } = editor.drawing.operationHistory
    // Remembered to tell whether the step was recorded. An undo after an unrecorded one would take
    // back the laying of the run.
    const before = actions.length
    await step(fill)
    expect(run()).toEqual(expected)
    // What has changed nothing is no step.
    if (actions.length > before) await editor.commitUndo()
    // Whether undone or never recorded, the run has to be the same three pieces as at the
    // beginning.
    expect(run()).toEqual(pieces)
  })
})

test('pipes that begin at one height pass each other where one has risen meanwhile', async () => {
  // They cross halfway, where the second one has risen from 0 to 3 while the first is still at 0.
  // Comparing only the heights at their starts would join them into four pieces.
  await draw(straight([0, 0, 2000, 0]), straight([1000, -1000, 1000, 1000], { startElevation: 0, endElevation: 6 }))
  expect(spans()).toHaveLength(2)
})
