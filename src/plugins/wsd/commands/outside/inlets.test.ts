/*
 * Runs the gully command in a fake editor with stored parameters and checks which gullies the
 * drawing holds afterwards. One test lays a row, undoes its first gully and lays it again. The
 * other selects block references and expects gullies in their stead, with position, rotation and
 * scale carried over. In both, the parameters are stored before the command is triggered, so that
 * it starts with them.
 */
import { expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import texts from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import inlets from '../../objects/inlet/feature.ts'
import pipes from '../../objects/pipe/feature.ts'
import feature from './feature.ts'

const hash = '0'.repeat(32)
const SYMBOL = `s:1:${hash}`

test('the first gully of a row may be taken back and placed anew', async () => {
  const editor = new FakeEditor([core, block, texts, circle, line, polyline, pipes, inlets, feature])
  editor.store('line', 1, { x1: 100, y1: 500, x2: 900, y2: 500 })
  localTexts.setItem('params.rainwaterInlet', JSON.stringify({ layoutWays: 'way6', distance: 300, scale: 1 }))
  // Counts anew on each call, so that it can be asked before and after an undo.
  const stored = () => editor.drawing.getModelsByTypeName('RainwaterInlet').length
  await editor.triggerCmd('rainwaterInlet')
  const placeFirst = () => {
    editor.click(200, 500)
    editor.click(200, 700)
  }
  placeFirst()
  expect(stored()).toBe(1)
  await editor.commitUndo()
  await vi.waitFor(() => expect(stored()).toBe(0))
  editor.move(400, 500)
  placeFirst()
  expect(stored()).toBe(1)
  editor.click(850, 500)
  // The run of 650 from x 200 to 850 holds two whole spacings of 300, which adds two gullies to
  // the first.
  expect(stored()).toBe(3)
})

test('gullies made of blocks and symbols lie as these did', async () => {
  const editor = new FakeEditor([core, block, texts, circle, line, polyline, pipes, inlets, feature])
  const { drawing } = editor
  const extractId = `33:${hash}:30`
  drawing.addExtract(drawing.createObject('extract', { id: extractId, name: 'Grate', parent_id: drawing.id }))
  // The negative sx mirrors the block left to right, which the gully has to keep.
  const turned = { position: { x: 100, y: 500 }, rotate: 30, sx: -2, sy: 2 }
  editor.store('blockReference', 1, { extractId, ...turned })
  editor.store('blockReference', 2, { symbolId: SYMBOL, position: { x: 700, y: 500 }, rotate: 90 })
  localTexts.setItem('params.rainwaterInlet', JSON.stringify({ layoutWays: 'way7', scale: 1 }))
  await editor.triggerCmd('rainwaterInlet')
  drawing.selectSet.addEntities(drawing.getModelsByTypeName('blockReference') as DbEntity[])
  editor.key('Enter')
  await editor.settled()
  // The blocks are replaced, not covered: none may remain beside the gullies.
  expect(drawing.getModelsByTypeName('blockReference')).toEqual([])
  // The mirrored block keeps sx -2 and also gets flipLR, while its own scale property stays 1. The
  // second reference was stored without sx and sy, and its gully gets 1 for both.
  expect(drawing.getModelsByTypeName('RainwaterInlet').map(({ attrs }) => attrs)).toMatchObject([
    { ...turned, customedProps: { blockId: extractId, scale: 1, flipLR: true, flipUD: false } },
    { position: { x: 700, y: 500 }, rotate: 90, sx: 1, sy: 1, customedProps: { symbolId: SYMBOL } },
  ])
})
