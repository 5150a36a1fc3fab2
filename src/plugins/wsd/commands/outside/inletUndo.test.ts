/*
 * Drives the gully command through a fake editor along one horizontal line. After an undo the
 * command keeps running, and the same two clicks have to place a first gully again, from which a
 * row can then go on.
 */
import { expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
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

test('the first gully of a row may be taken back and placed anew', async () => {
  const editor = new FakeEditor([core, block, texts, circle, line, polyline, pipes, inlets, feature])
  editor.store('line', 1, { x1: 100, y1: 500, x2: 900, y2: 500 })
  localTexts.setItem('params.rainwaterInlet', JSON.stringify({ layoutWays: 'way6', distance: 300, scale: 1 }))
  const stored = () => editor.drawing.getModelsByTypeName('RainwaterInlet').length
  await editor.triggerCmd('rainwaterInlet')
  const placeFirst = () => {
    editor.click(200, 500)
    editor.click(200, 700)
  }
  placeFirst()
  expect(stored()).toBe(1)
  await editor.commitUndo()
  // The count is polled, as the gully may leave the drawing a little after the undo resolves.
  await vi.waitFor(() => expect(stored()).toBe(0))
  editor.move(400, 500)
  placeFirst()
  expect(stored()).toBe(1)
  editor.click(850, 500)
  // From x 200 to 850 there is room for two more spacings of 300, at 500 and 800, so one gully
  // becomes three.
  expect(stored()).toBe(3)
})
