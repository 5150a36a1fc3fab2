/*
 * Tests the three ways of the area coverage command on a fake editor: drawing an outline,
 * replacing closed polylines and switching the borders. What a coverage paints is checked through
 * a renderer that records its calls. Undo shows that each command makes a single step.
 */
import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import areaCoverageClass from '#database/entities/areaCoverage/feature.ts'
import type { DbAreaCoverage } from '#database/entities/areaCoverage/areaCoverage.ts'
import blockClasses from '#database/entities/block/feature.ts'
import polygonClass from '#database/entities/polygon/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import areaCoverage from './feature.ts'

const open = () => new FakeEditor([polygonClass, blockClasses, areaCoverageClass, areaCoverage])
const coverages = ({ drawing }: FakeEditor) =>
  drawing.getModelsByTypeName(ObjectNameEnum.AreaCoverage) as DbAreaCoverage[]
const drawnBy = (coverage: DbAreaCoverage) => {
  const renderer = recordingRenderer()
  coverage.draw(renderer, renderOptions)
  // Leaves out the grouping calls, so what remains is the cover and, if shown, the border.
  return renderer.calls.filter(({ op }) => op !== 'drawSubGeometries')
}

test('an outline is drawn corner by corner and covers with the colour of the background', async () => {
  const editor = open()
  editor.triggerCmd('areaCoverage')
  editor.click(0, 0)
  editor.click(100, 0)
  editor.click(500, 500)
  // Takes back the corner at (500, 500), which the bounding box below would otherwise include.
  editor.type('u')
  editor.click(100, 100)
  // The pointer rests at (400, 0) when Enter comes; the box ending at x = 100 proves that this
  // position is not taken as a corner.
  editor.move(400, 0)
  editor.key('Enter')
  const [coverage] = coverages(editor)
  expect(coverage.bbox()).toEqual({ minX: 0, minY: 0, maxX: 100, maxY: 100 })
  const [cover, border] = drawnBy(coverage)
  // Skips the first argument and checks only colour and options.
  expect(cover.args.slice(1)).toMatchObject(['#000000', { fixColor: true }])
  expect(border.op).toBe('drawPoints')
  expect(editor.previews.size).toBe(0)
  await editor.settled()
  expect(editor.batches).toEqual(['AreaCoverageCmd'])
})

test('polylines become coverages, and the borders of all change together; each is one step', async () => {
  const editor = open()
  const points = [
    { x: 0, y: 0 },
    { x: 100, y: 0 },
    { x: 100, y: 100 },
  ]
  editor.store(ObjectNameEnum.Polygon, 1, { points })
  editor.store(ObjectNameEnum.Polygon, 2, { points: points.map(({ x, y }) => ({ x: x + 300, y })) })
  const locked = editor.store(ObjectNameEnum.Polygon, 3, { points: points.map(({ x, y }) => ({ x: x + 600, y })) })
  // The click at (650, 0) must not pick this one, so it has to survive as the only polygon.
  locked.setLocked(true)
  editor.triggerCmd('areaCoverage')
  editor.type('p')
  editor.click(50, 0)
  editor.click(350, 0)
  editor.click(650, 0)
  editor.key('Enter')
  expect(coverages(editor)).toHaveLength(2)
  expect(editor.drawing.getModelsByTypeName(ObjectNameEnum.Polygon)).toEqual([locked])

  editor.triggerCmd('areaCoverage')
  editor.type('b')
  editor.type('off')
  // One call each: the cover without its border.
  expect(coverages(editor).map((coverage) => drawnBy(coverage).length)).toEqual([1, 1])
  await editor.settled()
  await editor.undo()
  // The first undo brings back both borders at once, the second removes the coverages and restores
  // their polygons.
  expect(coverages(editor).map(({ customedProps }) => customedProps.border)).toEqual(['on', 'on'])
  await editor.undo()
  expect(coverages(editor)).toEqual([])
  expect(editor.drawing.getModelsByTypeName(ObjectNameEnum.Polygon)).toHaveLength(3)
})

test('a rectangle that was selected before becomes a coverage at once', async () => {
  const editor = open()
  const points = [
    { x: 0, y: 0 },
    { x: 100, y: 0 },
    { x: 100, y: 100 },
  ]
  editor.store(ObjectNameEnum.Polygon, 1, { points })
  editor.click(50, 0)
  editor.triggerCmd('areaCoverage')
  // With a selection made beforehand, no further click or Enter is needed.
  editor.type('p')
  expect([coverages(editor).length, editor.activeCmd]).toEqual([1, undefined])
})
