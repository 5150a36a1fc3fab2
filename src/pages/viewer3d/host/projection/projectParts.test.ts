import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { placements } from '#viewer3d/tools/projection/views.ts'
import { projectParts } from './projectParts.ts'

/** Lengths of all lines together. */
const length = (lines: readonly (readonly number[])[]) =>
  lines.reduce((sum, line) => {
    for (let i = 2; i < line.length; i += 2) sum += Math.hypot(line[i] - line[i - 2], line[i + 1] - line[i - 1])
    return sum
  }, 0)

const draw = async (model: string) => {
  const { sceneView } = await openTestView(model)
  const ids = [...sceneView.meshDataMap.values()].map(({ index }) => index)
  return projectParts(sceneView, ids, placements)
}

test('a box is drawn as its outlines, each line once', async () => {
  const [front, left, top] = await draw('Box')
  expect([front, left, top].map(({ visible }) => Math.round(length(visible)))).toEqual([120, 100, 140])
  expect([front, left, top].map(({ hidden }) => Math.round(length(hidden)))).toEqual([0, 0, 0])
  // Seen from the left, y runs to the left.
  const numbers = left.visible.flat()
  const across = numbers.filter((_, i) => i % 2 === 0)
  expect([Math.min(...across), Math.max(...across)].map(Math.round)).toEqual([-30, 0])
})

test('a hole is a circle from above, and two hidden lines from the front', async () => {
  const [front, , top] = await draw('PlateWithHole')
  expect(length(top.visible)).toBeCloseTo(260 + 2 * Math.PI * 8, 0)
  expect(length(top.hidden)).toBeCloseTo(0)
  expect(length(front.visible)).toBeCloseTo(180)
  expect(length(front.hidden)).toBeCloseTo(20, 1)
  const sides = new Set(front.hidden.flat().flatMap((value, i) => (i % 2 ? [] : Math.round(value))))
  expect([...sides].sort((a, b) => a - b)).toEqual([22, 38])
})
