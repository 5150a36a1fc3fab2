/*
 * Checks the duct and pipeline settings in a fake editor: which layer a kind and part get, what an
 * edit does to stored data, layers and drawn widths, and how a user's former setting enters a new
 * drawing. Each test starts from a fresh editor. The helpers commit one duct and read back its
 * line widths and the stored duct setting, so the tests compare results and not calls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DbUser } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbUDO } from '#database/core/tables/udo.ts'
import { hvacLineTypeMap, lineTypeMap } from '#database/core/tables/lineTypes.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbAirDuct } from '../objects/ducts/airDuct.ts'
import ducts from '../objects/ducts/feature.ts'
import { ductLayerIds } from '../objects/ducts/look.ts'
import { DEFAULT_AIR_DUCT_SETTING, defaultPipelineSetting } from './defaults.ts'
import { getAirDuctSettingByKey, getPipelineLayer, initAirDuctSetting, setAirDuctSettingDiff } from './ductSetting.ts'
import settings from './feature.ts'
import { getPipelineLayerSetting, getPipelineProps, setIsShowHvacPipeWidth } from './pipelineSetting.ts'

let editor: FakeEditor
const newEditor = () => new FakeEditor([core, block, line, polyline, ducts, settings])
beforeEach(() => {
  editor = newEditor()
})
// The user's data is kept apart from the editor, so a new editor alone would not remove it before
// the next test.
afterEach(() => DbUser.removeData())

const drawDuct = async ({ drawing }: FakeEditor) => {
  const transaction = new BatchRequestTransaction(drawing)
  // The layers are asked for in the duct's own transaction. The main one goes to the entity, the
  // others into its customedProps.
  const { layerId, ...lines } = ductLayerIds('送风', '风管单线', transaction)
  const ends = { start: { x: 0, y: 0 }, end: { x: 2000, y: 0 } }
  const duct = transaction.newEntity<DbAirDuct>('airDuct', {
    layerId,
    customedProps: { ...lines, lineType: '送风', width: 400, ...ends },
  })
  await transaction.commit('duct')
  return duct as DbAirDuct
}
/**
 * A set, so neither the number of lines nor their order matters, only which widths occur.
 */
const widths = (duct: DbAirDuct) => new Set(duct.entities().map(({ attrs }) => attrs.dataArray[0].startWidth))
/**
 * The flag tells a setting that is saved with an id from one that is only held in memory. The
 * properties are the differences from the defaults.
 */
const stored = ({ drawing }: FakeEditor) =>
  (drawing.getUdosByType('airDuctSetting') as DbUDO[]).map(({ id, properties }) => [Boolean(id), properties])

test('every part has a layer of its own; what is unknown lies with the ducts for pressurisation', () => {
  const { drawing } = editor
  const layers = [
    ...DEFAULT_AIR_DUCT_SETTING.systemLayers.flatMap((group) => group.layers),
    ...defaultPipelineSetting.pipelines.flatMap((group) => group.layers.flatMap((kind) => kind.layers)),
  ]
  // The sizes agree only if no layer name comes twice, ducts and pipes taken together.
  expect(new Set(layers.map(({ layerName }) => layerName)).size).toBe(layers.length)
  for (const { lineType } of layers) expect(lineTypeMap.has(lineType) || hvacLineTypeMap.has(lineType)).toBe(true)
  expect(getPipelineLayer('送风', '中心线', drawing).name).toBe('DUCT-送风-中心线')
  expect(getPipelineLayer('送风', '茶几', drawing)).toMatchObject({ name: 'DUCT-加压送风管', color: 'red' })
  expect(getPipelineLayerSetting('空冷供水', '管线', drawing)?.layerName).toBe('PIPE-空冷供水')
  expect(getPipelineProps('冷媒管', drawing)?.dimCode).toBe('LM')
  expect(getPipelineProps('电', drawing)).toBeUndefined()
})

test('a changed layer changes the drawing and what lies on it, in one step; a value put back is stored no more', async () => {
  const { drawing } = editor
  const duct = await drawDuct(editor)
  const layer = () => drawing.layers.find(({ name }) => name === 'DUCT-送风管')?.attrs
  const weight = layer()?.lineWeight
  expect(widths(duct)).toEqual(new Set([0, 35]))
  const systemLayers = getAirDuctSettingByKey(drawing, 'systemLayers')
  Object.assign(systemLayers[5].layers[0], { color: '5', lineWeight: 0.5 })
  setAirDuctSettingDiff(drawing, undefined, 'systemLayers', systemLayers)
  // The difference keeps array positions as keys: group 5, its layer 0, and there just the two
  // edited fields.
  expect(stored(editor)[0][1]).toEqual({ systemLayers: { 5: { layers: { 0: { color: '5', lineWeight: 0.5 } } } } })
  // The colour reaches the drawing's layer but the line weight does not: 0.5 appears as the width
  // 50 in the duct's lines instead.
  expect([layer()?.color, layer()?.lineWeight]).toEqual(['5', weight])
  expect(widths(duct)).toEqual(new Set([0, 35, 50]))
  // One undo takes back colour and widths together, because the duct is redrawn within the step
  // that changes the setting.
  await editor.undo()
  expect([layer()?.color, widths(duct)]).toEqual(['4', new Set([0, 35])])

  setAirDuctSettingDiff(drawing, undefined, 'systemLayers', systemLayers)
  setAirDuctSettingDiff(drawing, undefined, 'systemLayers', structuredClone(DEFAULT_AIR_DUCT_SETTING).systemLayers)
  // Equal to the defaults again, the setting has no differences left, but its object stays, with
  // empty properties.
  expect(stored(editor)[0][1]).toEqual({})
  // This flag is in the pipeline setting, yet the duct follows, since a change to either setting
  // redraws the objects of both.
  setIsShowHvacPipeWidth(drawing, undefined, false)
  expect(widths(duct)).toEqual(new Set([0]))
})

test('a new drawing begins as its user had the last one, and keeps that from the first duct on', async () => {
  const { instance: api } = ApiService
  const color = { systemLayers: { 5: { layers: { 0: { color: '6' } } } } }
  const data = { ...color, dimensionSetting: { textHeight: '5.0' } }
  const answer = vi
    .spyOn(api, 'getUserDuctSetting')
    .mockResolvedValue({ result: { ductSetting: JSON.stringify({ data }) } })
  await initAirDuctSetting(editor.drawing)
  // Without a user nothing is requested.
  expect(answer).not.toHaveBeenCalled()

  DbUser.writeData({ account: 'anna' })
  await initAirDuctSetting(editor.drawing)
  // Loaded but not saved yet: there is no id, and dimensionSetting from the answer is not among
  // the properties.
  expect(stored(editor)).toEqual([[false, color]])
  await drawDuct(editor)
  // The first duct makes followSettings add the loaded setting to the same changes, which gives it
  // an id.
  expect(stored(editor)).toEqual([[true, color]])
  expect(editor.drawing.layers.find(({ name }) => name === 'DUCT-送风管')?.attrs.color).toBe('6')

  // One that was begun by somebody else stays as it is; without an answer drawing goes on.
  const begun = newEditor()
  await drawDuct(begun)
  // The order matters: the duct is there before the user's setting is asked for, so nothing is
  // taken over.
  await initAirDuctSetting(begun.drawing)
  expect(stored(begun)).toEqual([])
  answer.mockRejectedValue(new Error('offline'))
  await expect(initAirDuctSetting(newEditor().drawing)).resolves.toBeUndefined()
})
