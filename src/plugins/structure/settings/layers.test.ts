/*
 * Checks how structure commands get their layers and styles: which standard answers for a purpose,
 * when a standard without items is read, and when a style is made anew. Every test starts with a
 * new FakeEditor. Layers and styles are queued in a BatchRequestTransaction, and the drawing is
 * asked for them by id only after its commit has been called.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { EventManager } from '#common/events.ts'
import { structureStandard } from '#common/layerStandards/structure.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import dimension from '#database/entities/dimension/feature.ts'
import text from '#database/entities/text/feature.ts'
import { layerStandardManager } from '#database/layers/standards.ts'
import type { ActiveCmdSpec } from '#editor/editor/events.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { findLayerIdByFunction as findArchLayer } from '../../arch/shared/layers.ts'
import { followStructureStandard } from '../menu/follow.ts'
import menu from '../menu/feature.ts'
import { LayerFuncEnum } from '../names.ts'
import { STRUCTURE_TEXT_STYLES } from './defaults.ts'
import settings from './feature.ts'
import { findLayerIdByFunction } from './layers.ts'
import { getStructureLayerStandard, getStructureTextStyle } from './settings.ts'
import { queueStructureDimensionStyle, queueStructureTextStyle } from './styles.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, dimension, text, settings])
  // The menu feature isn't in the list given to the editor, so its premount is called by hand.
  void menu.premount?.(editor as never)
})

/**
 * Only the purpose and the name differ from a built-in item, so the name found tells which
 * standard has answered.
 */
const office = { ...structureStandard.items[0], funcName: '结构-主梁', name: 'Office beams' }

test('every purpose has a layer of its own name', () => {
  const missing = Object.values(LayerFuncEnum).filter((key) => !structureStandard.items.some((i) => i.funcName === key))
  expect(missing).toEqual([])
})

// The columns are the case, the purpose asked for, whether the drawing stores its own standard,
// the origin and the layer name expected. The stored standard holds main beams alone, so secondary
// beams fall through to the built-in one.
test.each([
  ['the built-in standard', '结构-主梁', false, undefined, 'S-BEAM'],
  ['the standard of the drawing', '结构-主梁', true, undefined, 'Office beams'],
  ['the built-in one for what that lacks', '结构-次梁', true, undefined, 'VST_BEAM_SE'],
  ['structure for borrowed tools', 'DIMENSION', false, 'structure', 'VST_DIM'],
  ['architecture for what structure has no layer for', 'CLOUD_LINE', false, 'structure', 'VCH_CLOUD'],
  ['water on its behalf', 'DIMENSION', true, 'wsd', 'VWT_DIM'],
])('a layer of %s', (_of, key, hasOwn, origin, name) => {
  const { drawing } = editor
  if (hasOwn) getStructureLayerStandard(drawing).updateProperties((draft) => void (draft.items = [office]))
  // With an origin the finders of structure and architecture must both give the same layer;
  // without one only the structure's is asked.
  for (const find of origin === undefined ? [findLayerIdByFunction] : [findLayerIdByFunction, findArchLayer]) {
    const transaction = new BatchRequestTransaction(drawing)
    const id = find(key, drawing, transaction, origin)
    // The promise isn't awaited, so the layer has to be in the drawing as soon as commit returns.
    void transaction.commit('layer')
    expect(drawing.getObject(id as string)?.attrs.name).toBe(name)
  }
  // Where both finders ran, the second must have reused the layer that the first one made.
  expect(drawing.layers.filter((layer) => layer.name === name)).toHaveLength(1)
})

test('a standard without items is read when a command of the structure starts', async () => {
  const read = vi.spyOn(layerStandardManager, 'getLayerStandardById').mockResolvedValue({
    ...structureStandard,
    items: [office],
  })
  const activeCmdChanged = new EventManager<[ActiveCmdSpec | undefined]>()
  const getCmd = (name: string) => ({ discipline: name === 'drawBeam' ? 'structure' : undefined })
  followStructureStandard({ drawing: editor.drawing, events: { activeCmdChanged }, getCmd })
  // Neither the end of a command nor a command without discipline and subType may cause a read.
  activeCmdChanged.dispatch(undefined)
  activeCmdChanged.dispatch({ cmd: 'drawLine' })
  expect(read).not.toHaveBeenCalled()
  // Here the subType alone marks the command as structural, since getCmd gives drawLine no
  // discipline.
  activeCmdChanged.dispatch({ cmd: 'drawLine', subType: 'structure' })
  await vi.waitFor(() => expect(getStructureLayerStandard(editor.drawing).properties.items).toEqual([office]))
  activeCmdChanged.dispatch({ cmd: 'drawBeam' })
  // The items are stored by now, so drawBeam causes no second read. The single call used the
  // default identifier.
  expect(read.mock.calls).toEqual([['7']])
})

test('styles come with what uses them; a text style that is gone counts as missing', async () => {
  const { drawing } = editor
  const first = new BatchRequestTransaction(drawing)
  const style = queueStructureDimensionStyle(first)
  await first.commit('styles')
  const [textStyle] = drawing.textStyles.filter(({ attrs }) => attrs.name === 'VMDS_DIM')
  expect([style.attrs.name, style.attrs.allDim?.text?.textStyleId]).toEqual(['_VCH_STRU', textStyle.selId])

  // The label entry points at the text style for dimensions on purpose: getting that one back
  // proves that the stored id counts, not the name.
  const label = { ...STRUCTURE_TEXT_STYLES[1], textStyleId: textStyle.selId }
  getStructureTextStyle(drawing).updateProperties((draft) => void (draft.items = [label]))
  const second = new BatchRequestTransaction(drawing)
  expect(queueStructureTextStyle(second, 'LABEL')).toBe(textStyle.selId)
  second.destroyEntity(textStyle)
  await second.commit('erase')
  const third = new BatchRequestTransaction(drawing)
  const made = queueStructureTextStyle(third, 'LABEL')
  await third.commit('again')
  expect(drawing.getObject(made)?.attrs.name).toBe('VMDS_LABEL')
})
