/*
 * Tests the wire setting on a fake editor and the helpers for wire labels on plain values. The
 * first test runs through a whole life of the setting: wires are drawn, the table is edited and
 * stored, a layer is changed from elsewhere, and one undo takes the setting back. The other two
 * need no drawing.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import { findUDO } from '#database/core/tables/udo.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { createWires } from '../objects/wires/createWires.ts'
import wires from '../objects/wires/feature.ts'
import type { DbPlaneWiring } from '../objects/wires/planeWiring.ts'
import type { WireDimension } from '../objects/wires/props.ts'
import { openedDimension, resultOf, withCableNumber, withDimension } from './dimensions.ts'
import { defaultWireLayers } from './wireLayers.ts'
import { getWireSetting, getWireSettingFullData, setWireSettingDiff, withLayersOf } from './wireSetting.ts'

test('a drawing stores what it changes by its place; layers and wires that follow them take it over in the same step', async () => {
  const editor = new FakeEditor([core, block, line, polyline, wires])
  const { drawing, drawingView: view } = editor
  const transaction = new BatchRequestTransaction(drawing, view)
  const path = (y: number) =>
    [
      { x: 0, y },
      { x: 900, y },
    ] as const
  // Two wires on the same layer: the first keeps the layer's label, the second gets one of its own
  // and stops following. Only the first may change later.
  const [following, own] = createWires([{ path: path(0) }, { path: path(100) }], transaction)
  own.write({ spec: '9x9', annotation: 'BV-9x9', wireFollowLayer: false })
  await transaction.commit('wires')

  const edited = getWireSettingFullData(drawing)
  Object.assign(edited[0][0].attrs, { color: '30', lineWeight: 50 })
  edited[0][0].attrs.dimesion.spec = '3x6'
  // The commit inside isn't awaited, so the checks below also show that setting, layer and labels
  // have changed as soon as the call returns.
  setWireSettingDiff(drawing, view, edited)
  // Only differences from the defaults are stored, under list 0 and row 0. The type 'BV' is
  // unchanged and therefore absent.
  expect(findUDO(drawing, 'wireSetting')?.properties).toEqual({
    0: { 0: { attrs: { color: '30', lineWeight: 50, dimesion: { spec: '3x6' } } } },
  })
  expect(following.layer?.attrs).toMatchObject({ color: '30', lineWeight: 50 })
  const labels = () => [following, own].map((wire: DbPlaneWiring) => wire.customedProps.annotation)
  expect(labels()).toEqual(['BV-3x6-SC20-CC', 'BV-9x9'])
  expect(getWireSetting(drawing)[1]).toEqual(defaultWireLayers[1])

  // Somebody gives the layer another look elsewhere: its colour counts, its weight doesn't.
  const layer = following.layer
  layer?.updateAttrs((draft) => void Object.assign(draft, { color: '5', lineWeight: 9 }))
  // The stored colour is '30' and the layer now has '5', so '5' is shown. The weight stays 50
  // although the layer has 9, because weights go only from the setting to the layer.
  const [[{ attrs }]] = withLayersOf(drawing, getWireSettingFullData(drawing))
  expect([attrs.color, attrs.lineWeight]).toEqual(['5', 50])
  // The commit started above has to be finished before undo can take it back. The setting is then
  // still there, with empty properties.
  await editor.settled()
  await editor.undo()
  expect([labels()[0], findUDO(drawing, 'wireSetting')?.properties]).toEqual(['BV-3x2.5-SC20-CC', {}])
})

const label = (changes: Partial<WireDimension> = {}): WireDimension => ({
  ...{ type: 'BV', spec: '3x4', wiringMode: 'SC', polingR: '20', layPos: 'WC', wireMaterialKind: '2' },
  ...changes,
})

test('a simple label leaves out the rest, which is there again for this label alone', () => {
  const edited = { ...label(), isUseSimpleWay: true }
  const simple = resultOf(edited)
  expect(simple).toEqual(label({ wiringMode: '', polingR: '', layPos: '', wireMaterialKind: '1' }))
  // The short label alone has lost conduit and place. They return only because the edited label is
  // given as well and its result is the same; another specification, '3x6', gets nothing back.
  expect(openedDimension(simple, edited)).toEqual(edited)
  const other = label({ spec: '3x6' })
  expect(openedDimension(other, edited)).toEqual({ ...other, isUseSimpleWay: false })
})

test('labels are remembered once; specifications of weak current tell how many cables there are', () => {
  const [first, second] = [label({ layPos: '' }), label()]
  const history = withDimension(withDimension([], first), second)
  // Adding a copy of the first label changes neither length nor order, so labels are compared by
  // content and not by identity.
  expect([history, withDimension(history, { ...first })]).toEqual([
    [first, second],
    [first, second],
  ])
  // A missing number of cables becomes 1, an existing one is kept, spaces around are dropped, and
  // an empty text stays empty.
  expect(['4x0.5', '2(4x0.5)', ' 75-5 ', ''].map(withCableNumber)).toEqual(['1(4x0.5)', '2(4x0.5)', '1(75-5)', ''])
})
