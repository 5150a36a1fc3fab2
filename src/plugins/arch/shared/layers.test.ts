/*
 * Checks how a purpose becomes a layer: by the drawing's standard, by the discipline a command
 * runs for, or by the built-in architecture list. Each test gets a fresh drawing whose commits go
 * to a test server.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { waterStandard } from '#common/layerStandards/water.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import core from '#database/core/feature.ts'
import { acceptingServer } from '#testing/acceptingServer.ts'
import { testDrawing } from '#testing/drawing.ts'
import {
  createPreviewLayerByFunction,
  findLayerIdByFunction,
  getLayerAttrsByType,
  KeyTailMap,
  LayerTranslateKeyEnum,
} from './layers.ts'

const { WALL_LINE, DIMENSION } = LayerTranslateKeyEnum
let drawing: DbDrawing

beforeEach(() => {
  // The shared architecture feature is not mounted, so its `findLayer` does not come between and
  // the lookup is tested directly.
  drawing = testDrawing([core], { id: `3:${'a'.repeat(32)}` })
  drawing.options.commitServer = acceptingServer()
})

test('every purpose has a layer', () => {
  // Keys and values of the enum are the same words, so a key can be looked up as a purpose.
  const without = Object.keys(LayerTranslateKeyEnum).filter((key) => !KeyTailMap.get(key))
  expect(without).toEqual([])
})

describe('the layer for what a command draws', () => {
  // Standards spell it `lineweight`; the layer record must come out with `lineWeight` 25.
  const office = { funcName: WALL_LINE, name: 'Walls', color: '4', lineType: 'DASHED', lineweight: 25, desc: '' }

  // A foreign origin outweighs the office: 'wsd' gives VWT_WALL although the office has 'Walls'.
  // The discipline answers to 'havc'; 'hvac' matches none, so the prefix falls back to that of
  // architecture.
  test.each([
    { of: 'no standard', key: WALL_LINE, name: 'VCH_WALL', lineWeight: 50 },
    { of: 'the office', key: WALL_LINE, isOffice: true, name: 'Walls', lineWeight: 25 },
    { of: 'the office, for water', key: WALL_LINE, isOffice: true, origin: 'wsd', name: 'VWT_WALL', lineWeight: 50 },
    { of: 'hvac', key: DIMENSION, origin: 'havc', name: 'VHV_DIM', lineWeight: -3 },
    { of: 'nobody, which is architecture', key: DIMENSION, origin: 'hvac', name: 'VCH_DIM', lineWeight: -3 },
  ])('of $of is $name', async ({ key, isOffice, origin, name, lineWeight }) => {
    if (isOffice) drawing.layerStandards.current = { ...waterStandard, items: [office] }
    const t = new BatchRequestTransaction(drawing)
    const id = findLayerIdByFunction(key, drawing, t, origin)
    await t.commit('test')
    expect(drawing.getObject(id as string)?.attrs).toMatchObject({ name, lineWeight })
    // A new transaction must find the layer just committed instead of making another.
    expect(findLayerIdByFunction(key, drawing, new BatchRequestTransaction(drawing), origin)).toBe(
      drawing.layers.at(-1)?.selId,
    )
  })

  test('is none for a purpose that nobody knows', () => {
    const t = new BatchRequestTransaction(drawing)
    // Without a tail the key itself is tried as one; no layer has that name, so nothing is queued.
    expect([findLayerIdByFunction('CASTLE', drawing, t), t.createItems.size]).toEqual(['', 0])
    expect(getLayerAttrsByType('CASTLE', drawing).name).toBe('')
  })
})

test('a preview finds its layer by identifier, and the drawing keeps its table', () => {
  const layer = createPreviewLayerByFunction(WALL_LINE, drawing)
  expect(drawing.layerMap.get(layer.selId)).toBe(layer)
  // The preview layer is entered in `layerMap` alone, so a cancelled command leaves no trace in
  // the layer table.
  expect(drawing.layers).not.toContain(layer)
  // The second call finds it by name among the values of `layerMap`.
  expect(createPreviewLayerByFunction(WALL_LINE, drawing)).toBe(layer)
})
