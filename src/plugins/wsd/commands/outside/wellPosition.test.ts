/*
 * Runs the command for position marks of wells in a fake editor, with the direction of north
 * picked first and a click that misses the well.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import texts from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import positions from '../../../arch/objects/annotation/position/feature.ts'
import shared from '../../../arch/shared/feature.ts'
import wells from '../../objects/well/feature.ts'
import feature from './feature.ts'

test('where north is may be shown beside all wells; the mark itself needs one', async () => {
  const editor = new FakeEditor([
    core,
    block,
    texts,
    multiText,
    circle,
    line,
    polyline,
    shared,
    positions,
    wells,
    feature,
  ])
  editor.store('layoutWell', 1, { position: { x: 500, y: 500 }, rotate: 0, sx: 100, sy: 100 })
  await editor.triggerCmd('wellPosition')
  // Switches to picking north: the next two clicks, from (100, 100) to (200, 200), give the
  // direction of 45 degrees expected below.
  editor.inputViewController.type('n')
  editor.click(100, 100)
  editor.click(200, 200)
  // No well lies here, so this click must be refused and not become the start of a mark.
  editor.click(900, 900)
  editor.click(500, 500)
  editor.click(700, 700)
  expect(editor.drawing.getModelsByTypeName('positionDimension').map(({ attrs }) => attrs)).toMatchObject([
    { startPoint: { x: 500, y: 500 }, turnPoint: { x: 700, y: 700 }, positionRotate: 45 },
  ])
})
