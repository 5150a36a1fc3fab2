/*
 * Checks hiding, detail views and rain-water pipes by running their commands on a fake editor.
 * Horizontal lines serve as the objects to be hidden or enlarged. Hiding is read from the
 * `display` flag of the lines, whereas details and pipes are read from the entities that the
 * commands add. Each test gets a new editor, so no object or selection carries over.
 */
import { beforeEach, expect, test } from 'vitest'
import layout from '#database/entities/layout/feature.ts'
import type { DbLayout } from '#database/entities/layout/layout.ts'
import rect from '#database/entities/rect/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { DbModelViewport } from '#database/entities/viewport/modelViewport.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import pipes from '../../../objects/details/feature.ts'
import shared from '../../../shared/feature.ts'
import feature from './feature.ts'
import { getHiddenEntities } from './hidden.ts'

let editor: FakeEditor
beforeEach(() => {
  // The set drops a feature that is also among `dimensionFeatures`, so none is registered twice.
  editor = new FakeEditor([...new Set([...dimensionFeatures, rect, viewport, layout]), shared, pipes, feature])
})
const line = (index: number, y: number, more: object = {}) =>
  editor.store('line', index, { x1: 100, y1: y, x2: 900, y2: y, ...more })

test('objects are hidden, or all others; a click brings one back, Enter the rest', async () => {
  const lines = [100, 200, 300].map((y, i) => line(i + 1, y))
  const shown = () => lines.map(({ display }) => display)
  // The selection exists before the command starts, so it acts at once without asking for objects.
  editor.drawing.selectSet.addEntities([lines[0]])
  await editor.triggerCmd('localShow')
  expect(shown()).toEqual([true, false, false])
  await editor.triggerCmd('showHide')
  // The click hits the third line, which is hidden but can still be picked while this command
  // runs. Another line is still hidden, so the command goes on.
  editor.click(500, 300)
  expect(shown()).toEqual([true, false, true])
  expect(editor.activeCmd).toBeDefined()
  editor.key('Enter')
  expect(shown()).toEqual([true, true, true])
  editor.drawing.selectSet.addEntities([lines[1]])
  await editor.triggerCmd('localHide')
  expect(shown()).toEqual([true, false, true])
  expect(getHiddenEntities(lines)).toEqual([lines[1]])
  // Hiding is a step of its own and can be undone like a change of the drawing.
  await editor.undo()
  expect(shown()).toEqual([true, true, true])
})

test('a detail shows its part of the drawing larger, where it was clicked', async () => {
  line(1, 100)
  await editor.triggerCmd('insertModelViewport')
  // The corners span 200 by 200 around 100, 100. Twice as large that is 400 by 400, and centred on
  // the click at 600, 600 it reaches from 400 to 800.
  editor.click(0, 0)
  editor.click(200, 200)
  editor.type('2')
  editor.click(600, 600)
  const detail = editor.drawing.entities()[1]
  expect(detail.attrs).toMatchObject({ scale: 2, sourcePosition: { x: 100, y: 100 }, locked: true })
  expect(detail.bbox()).toMatchObject({ minX: 400, minY: 400, maxX: 800, maxY: 800 })
})

test('on a sheet a detail shows the part of the model that is seen there', async () => {
  const { drawing } = editor
  line(1, 100)
  const sheet = drawing.createObject<DbLayout>('layout', { id: `32:${'0'.repeat(32)}:9`, parent_id: drawing.id })
  drawing.layouts.push(sheet)
  // 1:2, with the model's origin at 200, 200 on the paper.
  const border = { type: 'rect', attrs: { x: 200, y: 700, width: 500, height: 500 } }
  // The view shows 1000 of the model on 500 of paper. Model point 500, 500 lies at 450, 450, so
  // the origin comes to 450 - 500 × 0.5 = 200.
  const view = { width: 500, height: 500, innerHeight: 1000, customScale: 0.5, twistAngle: 0 }
  const centers = { center: { x: 450, y: 450 }, innerCenter: { x: 500, y: 500 } }
  const attrs = { ...view, ...centers, border: JSON.stringify(border), parent_id: sheet.id }
  drawing.addEntity(drawing.createNormalEntity('viewport', attrs))
  drawing.activeLayoutIndex = 0
  await editor.triggerCmd('insertModelViewport')
  // Both corners lie outside the view, which covers 200 to 700 on the sheet, so there is no model
  // to show.
  editor.click(20, 20)
  editor.click(40, 40)
  expect(editor.inputViewController.hint).toBe('arch.detail.noView')
  editor.cancelCmd()
  await editor.triggerCmd('insertModelViewport')
  // An area of 40 by 40 on paper becomes 160 by 160 when four times larger, which is 80 to each
  // side of 850. The model line at 100 lies at 200 + 100 × 0.5 = 250 on paper, the middle between
  // 230 and 270.
  editor.click(300, 230)
  editor.click(340, 270)
  editor.type('4')
  editor.click(850, 850)
  const detail = sheet.entities().find(({ typeName }) => typeName === 'modelViewport') as DbModelViewport
  expect(detail.bbox()).toMatchObject({ minX: 770, minY: 770, maxX: 930, maxY: 930 })
  // The line at the height of 100 runs through its middle.
  expect(detail.entities().map((one) => one.attrs.y1)).toEqual([850])
})

test('a rain-water pipe goes on until Enter and never crosses itself', async () => {
  await editor.triggerCmd('facadeRainWaterPipe', { params: { diameter: 20 } })
  for (const [x, y] of [
    [500, 990],
    [500, 300],
    [800, 300],
    [800, 500],
    [200, 500],
  ])
    editor.click(x, y)
  // The last point would lead the pipe along y = 500 through its first stretch at x = 500, so it
  // is refused and the input stays open.
  expect(editor.inputViewController.hint).toBe('arch.rainPipe.crosses')
  editor.key('Enter')
  const [pipe] = editor.drawing.entities()
  // Three stretches remain after the refused point, each with two side lines, hence 6.
  expect([pipe.attrs.customedProps.dataArr.length, pipe.layer?.attrs.name]).toEqual([6, 'VCH_RAIN_PIPE'])
})
