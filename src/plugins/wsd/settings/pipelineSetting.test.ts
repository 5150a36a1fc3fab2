/*
 * Checks how systems find their layers in the default setting, and what happens to a drawing when
 * its setting is edited. Lookups go through the setting in force, so an edit shows in them without
 * further calls. The last test builds up step by step: a layer, an edit, the defaults put back,
 * then an undo.
 */
import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import { wsdLineTypeMap } from '#database/core/tables/lineTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { defaultPipelineSetting } from './defaults.ts'
import { PipelineKind } from './kinds.ts'
import { pipelineLayerId } from '../../shared/settings/settingLayers.ts'
import {
  getPipelineLayer,
  getPipelineSetting,
  getPipelineSettingFullData,
  gettextLayer,
  setPipelineSettingDiff,
} from './pipelineSetting.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core])
})

// "给水泵房" equals no category or layer name, so the second search takes it for what it begins with.
// Groups must match in full, hence nothing for "管".
test.each([
  ['管线', ' 给水 ', 'VWT-给水-管线'],
  ['管线', '给水泵房', 'VWT-给水-管线'],
  ['管线', '压力污水', 'VWT-压力污水-管线'],
  ['其他', 'VWT_TEXT', 'VWT_TEXT'],
  ['其他', '消火栓', 'VWT-消火栓-其他'],
  ['管线', '电', undefined],
  ['管', '给水', undefined],
])('the layer in %s for %s', (group, kind, name) => {
  expect(getPipelineLayer(group, kind, editor.drawing)?.layerName).toBe(name)
})

test('every system has a line type, a code of its own and a text layer', () => {
  const codes = defaultPipelineSetting.pipelines.map(({ props }) => props[0].dimCode)
  expect(new Set(codes).size).toBe(26)
  for (const kind of Object.values(PipelineKind)) {
    expect(wsdLineTypeMap.has(getPipelineLayer('管线', kind, editor.drawing)?.lineType ?? '')).toBe(true)
    // With "TEXT_" in front the word neither equals nor begins with its category, so only the
    // layer name can match.
    expect(gettextLayer(`TEXT_${kind}`, editor.drawing)?.category).toBe(kind)
  }
})

test('a drawing stores what differs, and its layers of the same name follow; a value put back is stored no more', async () => {
  const { drawing } = editor
  const made = new BatchRequestTransaction(drawing)
  pipelineLayerId(defaultPipelineSetting.pipelineLayers[0].layers[0], made)
  await made.commit()
  // Counted once the layer exists, to show that the edit changes layers without adding one.
  const count = drawing.layers.length

  const edited = getPipelineSettingFullData(drawing)
  const [supply, hot] = edited.pipelineLayers[0].layers
  // The last two values are left out before the comparison, so they are missing from what is
  // stored below.
  Object.assign(supply, { color: '5', lineWeight: 0.35, displayName: 'Water supply', lineTypePreview: 'data:' })
  hot.lineWeight = -1
  setPipelineSettingDiff(drawing, undefined, edited)
  expect(getPipelineLayer('管线', '给水', drawing)).toMatchObject({ color: '5', layerName: 'VWT-给水-管线' })
  expect(drawing.layers.find(({ name }) => name === 'VWT-给水-管线')?.attrs).toMatchObject({
    color: '5',
    lineWeight: 35,
  })
  expect(drawing.layers).toHaveLength(count)
  const [stored] = drawing.getUdosByType('wsdPipelineSetting')
  // The keys are positions in the lists: group 0, layers 0 and 1.
  expect(stored.attrs.properties).toEqual({
    pipelineLayers: { 0: { layers: { 0: { color: '5', lineWeight: 0.35 }, 1: { lineWeight: -1 } } } },
  })
  expect(getPipelineSetting(new FakeEditor([core]).drawing)).toBe(defaultPipelineSetting)

  setPipelineSettingDiff(drawing, undefined, structuredClone(defaultPipelineSetting) as typeof edited)
  expect(stored.attrs.properties).toEqual({})
  const colors = () => [
    getPipelineLayer('管线', '给水', drawing)?.color,
    drawing.layers.find(({ name }) => name === 'VWT-给水-管线')?.attrs.color,
  ]
  expect(colors()).toEqual(['3', '3'])
  // One step for both.
  await editor.undo()
  expect(colors()).toEqual(['5', '5'])
})
