/*
 * Checks break lines from the attrs to what is drawn: the size and place of the zigzags, grips and
 * stretching, trimming, and the covering of what lies outside or inside a shape. Each test makes
 * its entities through a committed transaction in a fresh editor and reads them back. Most lines
 * run from x 0 to 3000 at y 0, so expected figures can be worked out by hand. The covering is read
 * from the mesh calls that a recording renderer collects.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { MeshOptions } from '#database/core/objects/renderer.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import shared from '../../../shared/feature.ts'
import type { DbBreakLineDimension } from './breakLineDimension.ts'
import feature from './feature.ts'

const p = (x: number, y: number): Point => ({ x, y })

/**
 * Made anew for each test, since a covering outside depends on which other entities are in the
 * drawing.
 */
let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
})
const along = (end: number, breakNum = 1, y = 0) => ({ start: p(0, y), end: p(end, y), breakNum })
async function make(attrs: object = {}): Promise<DbBreakLineDimension> {
  const t = new BatchRequestTransaction(editor.drawing)
  const line = t.newEntity<DbBreakLineDimension>('breakLine', { dataArray: [along(3000)], ...attrs })
  await t.commit('test')
  return line
}
/** How far the lines reach above and below, which tells the size of the breaks. */
const spread = (line: DbBreakLineDimension) => {
  // Adding 0 turns a -0 from rounding into 0, which `toEqual` would tell apart.
  const { minY, maxY } = line.bbox()
  return [Math.round(minY) + 0, Math.round(maxY) + 0]
}

// A zigzag reaches 150 to each side at 1:100 and half of that at 1:50. The lines of a pair lie 2 ×
// 100 / 2 = 100 from the axis, which makes 250. The last number counts the entities, so a hidden
// plain side is missing from it.
test.each<[string, object, number[], number]>([
  ['one break', {}, [-150, 150], 1],
  ['too short for it', { dataArray: [along(100)] }, [0, 0], 1],
  ['at 1:50', { drawingRatio: 50 }, [-75, 75], 1],
  ['a pair on both sides of its axis', { dimensionType: 'DOUBLEBREAK' }, [-250, 250], 2],
  ['a plain side', { dataArray: [along(3000), along(3000, 0, -900)] }, [-900, 150], 2],
  ['without it', { dataArray: [along(3000), along(3000, 0, -900)], hideSide: true }, [-150, 150], 1],
])('a break line with %s', async (_, attrs, expected, count) => {
  const line = await make(attrs)
  expect([spread(line), line.entities().length]).toEqual([expected, count])
})

test('three breaks share the line evenly', async () => {
  // The middles are at 1/6, 3/6 and 5/6 of 3000, so at 500, 1500 and 2500, and each zigzag reaches
  // 100 to both sides of its own.
  const points = (await make()).toGeoSymbolDimension().getBreakPoints(p(0, 0), p(3000, 0), 3)
  expect(points.map(({ x }) => Math.round(x))).toEqual(
    [0, [400, 450, 550, 600], [1400, 1450, 1550, 1600], [2400, 2450, 2550, 2600], 3000].flat(),
  )
})

test.each<[string, number, Point, Point, Point]>([
  ['its start', 0, p(0, 500), p(0, 500), p(3000, 0)],
  ['its middle', 1, p(1500, 500), p(0, 500), p(3000, 500)],
  ['its end', 2, p(5000, 0), p(0, 0), p(5000, 0)],
])('a line that is dragged at %s', async (_, index, to, start, end) => {
  const line = await make()
  line.moveGripPointsAt(index, to)
  expect(line.attrs.dataArray).toEqual([{ start, end, breakNum: 1 }])
  // The box holds all three grips, yet the middle one is not offered for stretching.
  const inside = line.getSelectPoints({ x: -9000, y: 9000, width: 18_000, height: 18_000 })
  expect(inside.map((point) => point.index)).toEqual([0, 2])
  // With both ends taken the line moves as a whole, so start and end get the same 100.
  line.updateStretchModel(inside, p(0, 100))
  expect(line.attrs.dataArray[0]).toMatchObject({ start: p(start.x, start.y + 100), end: p(end.x, end.y + 100) })
})

test('a piece is cut out of a single line alone', async () => {
  const [line, pair] = [await make(), await make({ dimensionType: 'DOUBLEBREAK' })]
  // The place projects to 1500 on the line. Of the stops 0, 1000, 2000, 2500 and 3000 its
  // neighbours are 1000 and 2000.
  const cut = line.getTrimTwoPoints(p(1500, 90), [p(1000, 0), p(2000, 0), p(2500, 0)])
  expect(cut).toEqual([p(1000, 0), p(2000, 0)])
  expect(line.getTrimResult(cut).map(({ attrs }) => attrs.dataArray)).toEqual([
    [along(1000)],
    [{ start: p(2000, 0), end: p(3000, 0), breakNum: 1 }],
  ])
  // Without intersections there is no stretch to cut, and a pair is refused even with one.
  expect([line.getTrimTwoPoints(p(1500, 0), []), pair.getTrimTwoPoints(p(1500, 0), [p(1000, 0)])]).toEqual([[], []])
})

test('a closed break line hides what lies inside, or what it cuts as far as that reaches; a pair hides its strip', async () => {
  const corners = [p(0, 0), p(3000, 0), p(3000, 2000), p(0, 2000)]
  const dataArray = corners.map((start, i) => ({ start, end: corners[(i + 1) % 4], breakNum: 0 }))
  const t = new BatchRequestTransaction(editor.drawing)
  t.newEntity('line', { x1: 1000, y1: 1000, x2: 9000, y2: 1000 })
  // Nothing is cut of what lies beside it.
  t.newEntity('line', { x1: 0, y1: 5000, x2: 20_000, y2: 5000 })
  await t.commit('test')
  const shape = await make({ dataArray, dimensionType: 'MULTIPLEBREAK' })
  const covered = (line: DbBreakLineDimension) => {
    const renderer = recordingRenderer()
    line.draw(renderer, renderOptions)
    const meshes = renderer.calls.filter(({ op }) => op === 'drawMeshPoints')
    return meshes.map(({ args: [points, , look] }) => [
      getBboxFromPoints(points as Point[]).maxX,
      (look as MeshOptions).holes,
    ])
  }
  // `cutOuter` is still null, which covers nothing although the shape is closed.
  expect(covered(shape)).toEqual([])
  shape.setProperty('cutOuter', false)
  expect(covered(shape)).toEqual([[3000, []]])
  shape.setProperty('cutOuter', true)
  // The crossing line reaches 9000, and the margin at 1:100 adds 100. The hole begins at index 4,
  // behind the four corners of the outer ring.
  expect(covered(shape)).toEqual([[9100, [4]]])
  shape.translate(p(500, 0))
  // The shape moves by 500 while the crossing line stays. A ring worked out anew would end at
  // 9100, so 9600 shows that the stored one moved along.
  expect([covered(shape), shape.bbox().maxX]).toEqual([[[9600, [4]]], 9600])
  shape.setProperty('cutOuter', 'none')
  expect(covered(shape)).toEqual([])
  // A single line has no inside, while the strip between the lines of a pair can be covered.
  expect(covered(await make({ cutOuter: false }))).toEqual([])
  expect(covered(await make({ cutOuter: false, dimensionType: 'DOUBLEBREAK' }))).toEqual([[3000, []]])
})
