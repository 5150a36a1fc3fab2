/*
 * Draws four columns of different shapes on a row of axes, turns and shifts the whole plan, runs a
 * dimension command on it and compares the measured lengths with one fixed list. The plan is
 * committed first, moved in a second transaction and only then selected, so the command meets
 * geometry that already lies askew or far out. Each run builds its own editor, so no case sees
 * what another one left.
 */
import { expect, test } from 'vitest'
import { type Motion, transformModels } from '#commands/framework/previews/motion.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import polygon from '#database/entities/polygon/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { arcItem, itemsThrough } from '#geometry/polyline/items.ts'
import axisNet from '#plugins/arch/objects/annotation/axisNet/feature.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { LayerFuncEnum } from '../names.ts'
import settings from '../settings/feature.ts'
import { type Drawn, queueDrawn } from '../shared/drawn.ts'
import bars from './bars/feature.ts'
import columns from './columns/feature.ts'
import dimensions from './dimensions/feature.ts'

const p = (x: number, y: number): Point => ({ x, y })
const ring = (dataArray: PolylineItem[]): Drawn => ({ typeName: 'polylinePlus', closed: true, dataArray })
const through = (...corners: Point[]) => ring(itemsThrough(corners, true))

/** Each stands about a crossing of axes, 6000 from the next. */
const sections: Drawn[] = [
  through(p(-200, -300), p(400, -300), p(400, 300), p(-200, 300)),
  // With a corner in the middle of a side, which nobody measures.
  through(p(-100, -100), p(300, -100), p(900, -100), p(900, 100), p(100, 100), p(100, 700), p(-100, 700)),
  { typeName: 'circle', cx: 0, cy: 0, radius: 350 },
  ring([
    ...itemsThrough([p(-300, -200), p(300, -200)]),
    arcItem(p(300, -200), p(300, 200), 0, 0, false, false, 200),
    ...itemsThrough([p(300, 200), p(-300, 200)]),
    arcItem(p(-300, 200), p(-300, -200), 0, 0, false, false, 200),
  ]),
]
/**
 * Far wider than the sections, which reach at most 900 from their crossing, so neighbours never
 * touch and share only the long axis.
 */
const BAY = 6000

/** A row of columns on its axes, as it stands after a motion, with a command run on all of it. */
async function measured(command: string, motions: Motion[], params: object) {
  const editor = new FakeEditor([
    ...[...dimensionFeatures, circle, line, polygon, rect, axisNet],
    ...[settings, bars, columns, dimensions],
  ])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const step = async (fill: (transaction: BatchRequestTransaction) => void, models: readonly DbEntity[] = []) => {
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView, [...models])
    fill(transaction)
    await transaction.commit('test')
  }
  const axis = (x1: number, y1: number, x2: number, y2: number): Drawn => ({
    ...{ typeName: 'line', x1, y1, x2, y2, layer: { name: 'AXIS' } },
  })
  await step((transaction) => {
    const drawn = sections.map((section) => ({ ...section, layer: LayerFuncEnum.PILLAR }))
    // Sections are drawn about the origin and then moved to their crossings, the fourth by 3 *
    // 6000 = 18000.
    for (const [i, section] of queueDrawn(transaction, drawn).entries()) section.translate?.(p(i * BAY, 0))
    queueDrawn(transaction, [
      axis(-3000, 0, 4 * BAY, 0),
      ...sections.map((_, i) => axis(i * BAY, -3000, i * BAY, 3000)),
    ])
  })
  // Copied before the command runs, since this list later tells the dimensions it adds from what
  // was there.
  const plan = [...drawing.entities()]
  await step((transaction) => transformModels(transaction, plan, motions), plan)
  drawing.selectSet.addEntities(plan)
  await editor.triggerCmd(command, { params })
  editor.key('Enter')
  await editor.settled()
  editor.cancelCmd()
  const chains = drawing.entities().filter((entity) => !plan.includes(entity))
  // Lengths are rounded to hundredths to absorb rounding errors of the motion, and sorted because
  // neither the order of the chains nor their direction matters here. Entities without aligned
  // dimensions add nothing.
  return chains
    .flatMap(({ attrs }) => attrs.customedProps?.alignedDimensions ?? [])
    .map(({ linePoint1: a, linePoint2: b }) => Math.round(Math.hypot(a.x - b.x, a.y - b.y) * 100) / 100)
    .sort((a, b) => a - b)
}

/**
 * The turn comes first, about the origin. The shift is skewed by 0.2 radians so that x and y both
 * grow large, and is nothing when far is 0.
 */
const turned = (angle: number, far = 0): Motion[] => [
  { rotate: angle, base: p(0, 0) },
  { translate: rotateVector(p(far, far / 3), 0.2) },
]

/** From the axes on all four sides, and the corners that are seen from there. */
const figures = [
  ...[200, 400, 300, 300, 200, 400, 300, 300],
  ...[100, 900, 100, 100, 600, 100, 100, 800, 100, 700],
  ...Array.from({ length: 8 }, () => 350),
  ...[500, 500, 200, 200, 500, 500, 200, 200],
].sort((a, b) => a - b)

test.each([
  ['columnPositionDimension', { edgeCount: 4 }],
  ['wallColumnPositionAnno', { annoEdgeNumber: 4 }],
])('%s measures the same in a turned plan and far from the origin', async (command, params) => {
  // A turn of 0.0002 is almost level, yet lifts the last crossing by 18000 * 0.0002 = 3.6. At
  // 4,000,000,000 neighbouring doubles lie about 0.0000005 apart, which still leaves the
  // hundredths intact.
  for (const [angle, far] of [
    [0, 0],
    [Math.PI / 6, 0],
    [Math.PI / 2, 0],
    [0.0002, 0],
    [-1, 40_000_000],
    [0, 4_000_000_000],
    [2, 4_000_000_000],
  ])
    expect(await measured(command, turned(angle, far), params), `${angle} at ${far}`).toEqual(figures)
})
