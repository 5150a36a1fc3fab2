/*
 * Draws small models from the front, the left and the top, and checks the lines by their total
 * length and their places. Lengths are summed because the order and the grouping of lines don't
 * matter to a drawing, while a line drawn twice or left out changes the sum.
 */
import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { placements } from '#viewer3d/tools/projection/views.ts'
import { projectParts } from './projectParts.ts'

/** Lengths of all lines together. */
const length = (lines: readonly (readonly number[])[]) =>
  lines.reduce((sum, line) => {
    // A line is a flat list of u and v in turn, so each step of two adds the stretch from the
    // point before.
    for (let i = 2; i < line.length; i += 2) sum += Math.hypot(line[i] - line[i - 2], line[i + 1] - line[i - 1])
    return sum
  }, 0)

const draw = async (model: Parameters<typeof openTestView>[0]) => {
  const { sceneView } = await openTestView(model)
  const ids = [...sceneView.meshDataMap.values()].map(({ index }) => index)
  return projectParts(sceneView, ids, placements)
}

test('a box is drawn as its outlines, each line once', async () => {
  const [front, left, top] = await draw('Box')
  // The outlines of a box of 40 × 30 × 20: 2 × (40 + 20), 2 × (30 + 20) and 2 × (40 + 30).
  expect([front, left, top].map(({ visible }) => Math.round(length(visible)))).toEqual([120, 100, 140])
  expect([front, left, top].map(({ hidden }) => Math.round(length(hidden)))).toEqual([0, 0, 0])
  // Seen from the left, y runs to the left.
  const numbers = left.visible.flat()
  const across = numbers.filter((_, i) => i % 2 === 0)
  expect([Math.min(...across), Math.max(...across)].map(Math.round)).toEqual([-30, 0])
})

test('a hole is a circle from above, and two hidden lines from the front', async () => {
  const [front, , top] = await draw('PlateWithHole')
  // The outline of the plate, 2 × (80 + 50), and the circle of a hole with radius 8.
  expect(length(top.visible)).toBeCloseTo(260 + 2 * Math.PI * 8, 0)
  expect(length(top.hidden)).toBeCloseTo(0)
  expect(length(front.visible)).toBeCloseTo(180)
  expect(length(front.hidden)).toBeCloseTo(20, 1)
  const sides = new Set(front.hidden.flat().flatMap((value, i) => (i % 2 ? [] : Math.round(value))))
  // The hole stands about 30, so its sides are at 30 - 8 and 30 + 8.
  expect([...sides].sort((a, b) => a - b)).toEqual([22, 38])
})

test('the tip of a bolt is drawn to its end on both sides, however its triangles lie', async () => {
  const [front] = await draw('Fitting')
  // Two bolts whose tips, 5 wide and 8 long, stand out 18 below the plate; the second one is turned by 20°.
  const ends = [...front.visible, ...front.hidden].flatMap((line) => {
    const points = line.flatMap((value, i) => (i % 2 ? [] : [[value, line[i + 1]]]))
    return points.slice(1).flatMap((end, i) => {
      const [[x, y], other] = [end, points[i]].sort((a, b) => a[1] - b[1])
      // Keeps lines whose lower end is at the tip, 18 + 8 = 26 down, and notes to which side they
      // rise from there.
      return y < -25.9 ? [[x, y, Math.sign(other[0] - x)].map(Math.round)] : []
    })
  })
  expect(ends.sort((a, b) => a[0] - b[0] || a[2] - b[2])).toEqual([
    [-62, -26, -1],
    [-62, -26, 1],
    [62, -26, -1],
    [62, -26, 1],
  ])
})

test('lines of a file are drawn, and its points are none', async () => {
  // The pole joins the third and fourth points, which are 5 apart, and adds this to the 10 of the
  // face.
  const obj = 'v 0 0 0\nv 10 0 0\nv 0 0 10\nv 0 5 10\no Face\nf 1 2 3\no Pole\nl 3 4\no Marks\np 1 2 4\n'
  const [, left] = await draw({ objData: new Blob([obj]) })
  // The face is seen as one line of 10.
  expect(length([...left.visible, ...left.hidden])).toBeCloseTo(15)
})
