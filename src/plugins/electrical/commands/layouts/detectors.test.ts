/*
 * Checks the detector command on a FakeEditor: how a chosen symbol changes the parameters, how
 * many detectors fill a region, and how an offset is turned. Each test gets a new drawing with
 * three symbols that differ in id and description only.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import device from '#database/entities/device/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbSensation } from '../../objects/devices/sensation.ts'
import devices from '../../objects/devices/feature.ts'
import wires from '../../objects/wires/feature.ts'
import command from './feature.ts'

const [SMOKE, HEAT, OWN] = ['a', 'b', 'c'].map((letter) => `s:1:${letter.repeat(32)}`)

let editor: FakeEditor
beforeEach(() => {
  localTexts.removeItem('params.warmSmokeSensation')
  editor = new FakeEditor([
    ...[core, annotation, block, circle, device, line, polyline, symbol, viewport, devices, wires, command],
  ])
  const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.01 }]
  // The descriptions make the difference: the first two name a smoke and a heat detector, while
  // 'Siren' names neither and so leaves the parameters alone.
  const names = { [SMOKE]: '感烟探测器', [HEAT]: '感温探测器', [OWN]: 'Siren' }
  for (const [id, description] of Object.entries(names))
    editor.drawing.addSymbol(id, { id, description, nestedEntities })
})
const all = () => editor.drawing.getModelsByTypeName('sensation') as DbSensation[]

test('the picture sets kind, radius and area; one that says nothing leaves them', async () => {
  await editor.triggerCmd('warmSmokeSensation', { params: { symbolId: SMOKE } })
  const { jig } = editor.activeCmd
  const values = () => {
    const { modelType, sensationR, protectArea, maxSpace } = jig.params
    return { modelType, sensationR, protectArea, maxSpace }
  }
  // The largest spacing follows from the radius: √2 × 3.6 is 5.09 when rounded to two places, and
  // √2 × 5.8 is 8.2.
  const heat = { modelType: 1, sensationR: 3.6, protectArea: 20, maxSpace: 5.09 }
  jig.changeParams({ symbolId: HEAT })
  expect(values()).toEqual(heat)
  jig.changeParams({ symbolId: OWN })
  expect(values()).toEqual(heat)
  jig.changeParams({ symbolId: SMOKE })
  expect(values()).toEqual({ modelType: 0, sensationR: 5.8, protectArea: 60, maxSpace: 8.2 })
  jig.changeParams({ symbolId: HEAT })
  // 12 m by 8 m are 96 m².
  editor.click(0, 0)
  editor.click(12_000, 8000)
  // At 5.09 m apart, 12 m need three columns and 8 m two rows. The area asks for 96 / 20, so at
  // least five detectors, and the smallest grid that meets both has six.
  expect(all().map(({ kind, props }) => [kind, props.sensationR])).toEqual(Array(6).fill([1, 3.6]))
})

test('the offset of a detector is read along the axes of its user', async () => {
  Object.assign(editor.drawingView.coordinate, { currentRotate: 90 })
  const params = { symbolId: SMOKE, isAuto: false, layoutModes: 'free', offestX: 300, offestY: 100 }
  await editor.triggerCmd('warmSmokeSensation', { params })
  editor.click(500, 500)
  const [{ x, y }] = all().map(({ attrs }) => attrs.position)
  // Turned by 90°, the offset 300, 100 becomes -100, 300 in the drawing, which leads from 500, 500
  // to 400, 800.
  expect([x, y].map(Math.round)).toEqual([400, 800])
})
