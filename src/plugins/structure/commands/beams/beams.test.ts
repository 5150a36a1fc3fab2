/*
 * Drives the beam commands and direct commits against a fake editor, then compares what the
 * drawing holds with worked coordinates. Beams are either clicked in through the command or laid
 * by a transaction, and the parting, joining and hiding of lines is expected once that commit is
 * done. Results are read in two ways: as axes from start to end, and as the drawn edge lines in a
 * fixed order.
 */
import { beforeEach, expect, test } from 'vitest'
import breaking from '#commands/modify/break/feature.ts'
import trimming from '#commands/modify/trim/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import pillars from '../../../arch/objects/pillar/feature.ts'
import { LayerFuncEnum } from '../../names.ts'
import { type DbBeam, isDbBeam } from '../../objects/beam/beam.ts'
import type { BeamProps } from '../../objects/beam/shape.ts'
import settings from '../../settings/feature.ts'
import { queueDrawn } from '../../shared/drawn.ts'
import beams from './feature.ts'

let editor: FakeEditor
// Every test starts with an editor of its own, so no beam or column carries over. The helpers
// below read the variable when they are called and so see the current one.
beforeEach(() => {
  editor = new FakeEditor([core, line, block, circle, polyline, pillars, settings, beams, breaking, trimming])
})

/**
 * Looks the beams up anew on each call, because a commit may part one beam into several or make
 * several one again.
 */
const all = () => editor.drawing.entities().filter(isDbBeam)
const spans = () => all().map(({ start, end }) => [start.x, start.y, end.x, end.y])
/** The drawn lines of a beam, rounded, each from left to right. */
const edges = (beam: DbBeam) =>
  beam
    .entities()
    .map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].map((n) => Math.round(n) + 0))
    .map(([x1, y1, x2, y2]) => (x1 < x2 || (x1 === x2 && y1 < y2) ? [x1, y1, x2, y2] : [x2, y2, x1, y1]))
    .sort((a, b) => a[1] - b[1] || a[0] - b[0])

/**
 * Four numbers stand for start x, start y, end x and end y. The width is 100 unless the props give
 * another, so edges lie 50 to either side of the axis. All beams of one call share a single
 * commit; separate calls are needed where a later beam must find an earlier one in the drawing.
 */
async function lay(...beams: ([number, number, number, number] | Partial<BeamProps>)[]): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  for (const beam of beams) {
    const props = Array.isArray(beam) ? { start: { x: beam[0], y: beam[1] }, end: { x: beam[2], y: beam[3] } } : beam
    transaction.newEntity('beam', { customedProps: { width: 100, ...props } })
  }
  await transaction.commit('test')
}

test('two clicks make a beam on the layer of its kind, and the next one begins; Esc leaves nothing', async () => {
  await editor.triggerCmd('drawBeam', { params: { width: 200, type: 'Sec', beamLineType: 'solid' } })
  editor.click(100, 100)
  editor.click(600, 100)
  // This third click only begins another beam, which Escape then drops, so one span and one batch
  // are expected.
  editor.click(100, 300)
  editor.key('Escape')
  await editor.settled()
  expect(spans()).toEqual([[100, 100, 600, 100]])
  const [beam] = all()
  expect([beam.layer?.name, beam.customedProps.width]).toEqual(['VST_BEAM_SE_CON', 200])
  expect(editor.previews.size).toBe(0)
  expect(editor.batches).toEqual(['DrawBeamCmd'])
})

test('beams that meet part and join each other; without the second one the first is whole, and undo brings it back', async () => {
  await lay([0, 0, 1000, 0])
  await lay([500, 0, 500, 600])
  expect(spans()).toEqual([
    [0, 0, 500, 0],
    [500, 0, 500, 600],
    [500, 0, 1000, 0],
  ])
  const [left, branch, right] = all()
  const { endLeftId, endRightId, startLeftId } = left.customedProps
  // An unset id may be undefined or null; both are compared as null.
  expect([endRightId, endLeftId, startLeftId ?? null]).toEqual([right.selId, branch.selId, null])
  // The upper edge opens for the branch, the lower one goes on.
  expect(edges(left)).toEqual([
    [0, -50, 500, -50],
    [0, 50, 450, 50],
  ])
  // The branch begins at y = 50, half the width of the beam it meets, and its own edges stand at
  // 500 - 50 and 500 + 50.
  expect(edges(branch)).toEqual([
    [450, 50, 450, 600],
    [550, 50, 550, 600],
  ])
  // With the branch gone nothing holds the two halves apart, and they become one beam from 0 to
  // 1000 in the same commit. One undo therefore has to restore both halves and the branch.
  const erase = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  erase.destroyEntity(branch)
  await erase.commit('erase')
  expect(spans()).toEqual([[0, 0, 1000, 0]])
  await editor.undo()
  expect(spans()).toHaveLength(3)
})

test('a secondary beam stops at the edges of a main one, also where another goes on behind it', async () => {
  await lay([0, 0, 1000, 0], { start: { x: 500, y: -400 }, end: { x: 500, y: 400 }, type: 'Sec' })
  // Neither edge of the main beam opens at x = 500, unlike where two main beams meet.
  const main = all().find(({ start }) => start.x === 0) as DbBeam
  expect(edges(main)).toEqual([
    [0, -50, 500, -50],
    [0, 50, 500, 50],
  ])
  const secondary = all().filter(({ customedProps }) => customedProps.type === 'Sec')
  // Only the y values of the edge ends count here. The set drops the doubles that the two parallel
  // edges give, and the numeric compare is needed because a plain sort would order the numbers as
  // text.
  const heights = secondary.flatMap(edges).flatMap(([, from, , to]) => [from, to])
  expect([...new Set(heights)].sort((a, b) => a - b)).toEqual([-400, -50, 50, 400])
})

test('what lies beneath another beam is left out, and neither parts the other', async () => {
  // This beam needs a commit of its own, since the next one refers to it by id. Its width of 200
  // covers x from 400 to 600, which is the gap expected in both edges of the lower beam.
  await lay({ start: { x: 500, y: -400 }, end: { x: 500, y: 400 }, width: 200 })
  const [over] = all()
  await lay({ start: { x: 0, y: 0 }, end: { x: 1000, y: 0 }, shelterIds: [over.selId] })
  expect(all()).toHaveLength(2)
  expect(edges(all()[1])).toEqual([
    [0, -50, 400, -50],
    [600, -50, 1000, -50],
    [0, 50, 400, 50],
    [600, 50, 1000, 50],
  ])
})

test('edges end at the faces of columns, also of one that comes later or moves', async () => {
  await lay([0, 0, 1000, 0])
  const [beam] = all()
  // Each change is committed separately, so the edges can be checked after every step.
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('column')
  }
  const size = { horizontalSpace: 200, verticalSpace: 200 }
  await step((transaction) => {
    // The position is the middle of the column: 200 wide at x = 0, it reaches to 100, where the
    // edges then begin. The other one reaches from 900 to 1100, so they end at 900.
    transaction.newEntity('pillar', { ...size, position: { x: 0, y: 0 } })
    // Its lower face lies in line with the edge.
    transaction.newEntity('pillar', { ...size, position: { x: 1000, y: 50 } })
  })
  expect(edges(beam)).toEqual([
    [100, -50, 900, -50],
    [100, 50, 900, 50],
  ])
  const [pillar] = editor.drawing.entities().filter(({ typeName }) => typeName === 'pillar')
  // The distance is relative to where the column stands. Moving by 300 makes it cover 200 to 400,
  // which splits both edges and gives four lines; moving on by -395 puts its middle at -95 and its
  // right face at 5.
  const move = (x: number) =>
    step((transaction) => {
      pillar.translate?.({ x, y: 0 })
      transaction.updateEntity(pillar)
    })
  await move(300)
  expect(edges(beam)[0]).toEqual([0, -50, 200, -50])
  expect(edges(beam)).toHaveLength(4)
  // It hides hardly more than the beginning.
  await move(-395)
  expect(edges(beam)[0]).toEqual([5, -50, 900, -50])
})

test('edges end at the face of a round column that is a mere outline', async () => {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  // A plain circle counts as a column here through its layer, not its type.
  queueDrawn(transaction, [{ typeName: 'circle', cx: 0, cy: 0, radius: 250, layer: LayerFuncEnum.PILLAR }])
  await transaction.commit('column')
  await lay({ start: { x: 0, y: 0 }, end: { x: 1000, y: 0 }, width: 300 })
  // 150, 200 and 250 make a right angle.
  expect(edges(all()[0])).toEqual([
    [200, -150, 1000, -150],
    [200, 150, 1000, 150],
  ])
})

test('trimmed at a line, a beam keeps its look; scaled, its width grows', async () => {
  await lay({ start: { x: 100, y: 500 }, end: { x: 900, y: 500 }, beamLineType: 'solid' })
  editor.store('line', 900, { x1: 500, y1: 100, x2: 500, y2: 900 })
  await editor.triggerCmd('trim')
  // The click lies on the upper edge, 500 + 50, to the right of the cutting line at x = 500, so
  // that side goes and the axis ends at 500.
  editor.click(700, 550)
  editor.key('Escape')
  await editor.settled()
  expect(spans()).toEqual([[100, 500, 500, 500]])
  const [beam] = all()
  expect(beam.customedProps).toMatchObject({ width: 100, beamLineType: 'solid' })
  // Scaling by 2 about the start turns the length of 400 into 800, so the end comes to 900, and
  // the width of 100 becomes 200.
  beam.scale({ x: 100, y: 500 }, 2)
  expect([spans()[0], beam.customedProps.width]).toEqual([[100, 500, 900, 500], 200])
})

test('a beam is left out where its like lies already, and whoever draws one there hears it', async () => {
  await lay([0, 0, 1000, 0])
  // Of the first beam only 1000 to 1500 is new, so just that piece is kept. The second has another
  // width, is not alike, and stays whole although it lies on the first.
  await lay([500, 0, 1500, 0], { start: { x: 0, y: 0 }, end: { x: 400, y: 0 }, width: 200 })
  expect(spans()).toEqual([
    [0, 0, 1000, 0],
    [1000, 0, 1500, 0],
    [0, 0, 400, 0],
  ])
  await editor.triggerCmd('drawBeam', { params: { width: 100, type: 'Main', beamLineType: 'dashed' } })
  editor.click(200, 0)
  // From 200 to 900 lies wholly within the beam from 0 to 1000, so the click is refused with a
  // hint and the count stays at three.
  editor.click(900, 0)
  expect(editor.inputViewController.hint).toBe('structure.beam.isThere')
  expect(all()).toHaveLength(3)
})

test('where beams meet at a sharp angle the corner between their outer edges is cut off', async () => {
  const turn = Math.PI / 18
  await lay([0, 0, 3000, 0], [0, 0, 3000 * Math.cos(turn), 3000 * Math.sin(turn)])
  const points = all().flatMap((beam) =>
    beam.entities().flatMap(({ attrs: { x1, y1, x2, y2 } }) => [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ]),
  )
  // The outer edges would meet 574 from the joint: half of a width by the sine of half the angle.
  const behind = points.filter(({ x }) => x < 0).map(({ x, y }) => Math.hypot(x, y))
  // Without this check an empty list would pass the next one, as the maximum of nothing is
  // -Infinity.
  expect(behind.length).toBeGreaterThan(0)
  expect(Math.max(...behind)).toBeLessThan(150)
})
