/*
 * Runs column detailing against a fake editor and counts what stands in the drawing afterwards.
 * The first test builds details directly and asks formerDetail which entities belong to an
 * outline; the other two run the anyWallColumn command twice on the same outline. Comparing the
 * drawing after both runs shows whether a detail was replaced, kept or doubled. Each setup is
 * committed before anything looks for it.
 */
import { expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { setNotifier } from '#common/program/notify.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import settings from '../../../settings/feature.ts'
import { queueDrawn } from '../../../shared/drawn.ts'
import { queueStructureDimensionStyle } from '../../../settings/styles.ts'
import bars from '../feature.ts'
import { buildStructureClass, makeMuscleCamp } from '../rebar.ts'
import { formerDetail } from './formerDetail.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Counter-clockwise from the lower left corner at (x, 0), so square(600, 600) shares the side x =
 * 600 with square(0, 600).
 */
const square = (x: number, side: number) => itemsThrough([p(x, 0), p(x + side, 0), p(x + side, side), p(x, side)], true)

test('what was built for an outline is found when that is smaller now; the neighbour and the user keep theirs', async () => {
  const editor = new FakeEditor([...dimensionFeatures, settings])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  const build = async (x: number) => {
    const before = new Set(drawing.entities())
    const dataArray = square(x, 600)
    const detail = new buildStructureClass(editor).buildStructure({ dataArray })
    // This way of drawing puts the columnDetail mark on each entity, and formerDetail passes over
    // entities without it.
    await step((transaction) => buildStructureClass.updateStructureLayerId(detail, drawing, transaction))
    return drawing.entities().filter((entity) => !before.has(entity))
  }
  const own = await build(0)
  await build(600)
  let outline!: DbEntity
  await step((transaction) => {
    // The tie's centre (300, 300) still lies within the smaller outline, though the tie reaches
    // beyond 450. The search therefore has to go by the tie's box and not by the outline's. The
    // neighbour's tie has its centre at (900, 300), outside.
    outline = transaction.newEntity(ObjectNameEnum.PolylinePlus, { closed: true, dataArray: square(0, 450) })
    // A bar that the user has added.
    queueDrawn(transaction, [makeMuscleCamp(p(300, 300), drawing)])
  })
  // A tie, 4 bars on each side and 2 dimensions.
  expect(own).toHaveLength(15)
  // Compared as sets, since order doesn't matter. The user's bar lies within the tie but has no
  // mark, so it must be missing here.
  expect(new Set(formerDetail(outline))).toEqual(new Set(own))
})

// Replacing leaves one detail of 15 entities, drawing over leaves two, and no answer leaves the
// old one alone.
test.each([
  { answer: 'word.replace', left: 15 },
  { answer: 'structure.bars.drawOver', left: 30 },
  { answer: undefined, left: 15 },
])('a detail of unknown origin is not drawn over without a question: $answer', async ({ answer, left }) => {
  const editor = new FakeEditor([...dimensionFeatures, settings, bars])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
  const dataArray = square(0, 600)
  const outline = transaction.newEntity(ObjectNameEnum.PolylinePlus, { closed: true, dataArray }) as DbEntity
  const { structures, dimensions } = new buildStructureClass(editor).buildStructure({ dataArray })
  const styleId = queueStructureDimensionStyle(transaction).selId
  // Queued without the columnDetail mark, so formerDetail finds nothing and the detail counts as
  // foreign. Ties come first in structures, which makes before[0] the old tie.
  const before = queueDrawn(transaction, [...structures, ...dimensions.map((one) => ({ ...one, styleId }))])
  await transaction.commit('test')
  const ask = vi.fn(async () => answer)
  const back = setNotifier({ tell() {}, ask })
  for (const times of [1, 2]) {
    drawing.selectSet.addEntities([outline])
    await editor.triggerCmd('anyWallColumn')
    editor.key('Enter')
    // Once answered, the second run finds a marked detail and must not ask again. Without an
    // answer nothing marked was drawn, so the question comes in both runs.
    await expect.poll(() => ask.mock.calls.length).toBe(answer ? 1 : times)
    await editor.settled()
    const detail = drawing.entities().filter((entity) => entity !== outline)
    expect(detail).toHaveLength(left)
    // The count alone can't tell old from new when 15 are left; the old tie's identity can.
    expect(detail.includes(before[0])).toBe(answer !== 'word.replace')
  }
  back()
})

test('a turned column of two legs, reinforced again, has its dimensions once', async () => {
  const editor = new FakeEditor([...dimensionFeatures, settings, bars])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
  const corners = [p(0, 0), p(2000, 0), p(2000, 200), p(200, 200), p(200, 2000), p(0, 2000)]
  // Turned by 30 degrees, no side runs along the drawing's axes. Dimensions beside the legs then
  // fall within the upright box of the outline, where a search by that box would miss them.
  const dataArray = itemsThrough(
    corners.map((corner) => rotateVector(corner, Math.PI / 6)),
    true,
  )
  const outline = transaction.newEntity(ObjectNameEnum.PolylinePlus, { closed: true, dataArray }) as DbEntity
  await transaction.commit('test')
  const counts: number[] = []
  for (const _ of [1, 2]) {
    drawing.selectSet.addEntities([outline])
    await editor.triggerCmd('anyWallColumn')
    editor.key('Enter')
    await editor.settled()
    counts.push(drawing.entities().length)
  }
  // Two runs that draw nothing would also give equal counts, so the first must have drawn
  // something.
  expect(counts[0]).toBeGreaterThan(20)
  expect(counts[1]).toBe(counts[0])
})
