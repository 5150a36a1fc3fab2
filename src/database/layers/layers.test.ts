import { beforeEach, describe, expect, test, vi } from 'vitest'
import { structureStandard } from '#common/layerStandards/structure.ts'
import { ApiService } from '#database/api/apiService.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import core from '#database/core/feature.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import xref from '#database/entities/externalReference/feature.ts'
import line from '#database/entities/line/feature.ts'
import { acceptingServer } from '#testing/acceptingServer.ts'
import { testDrawing } from '#testing/drawing.ts'
import { convertExtractFrameEntities } from './frames.ts'
import { LayerTranslateKeyEnum } from './functions.ts'
import { getLayerId, updateLayers, upsertLayerByAttrs } from './layers.ts'
import {
  findMecLayerIdByFunction,
  groupByType,
  initLayerStandard,
  layerStandardManager,
  updateLayerByLayerStandard,
} from './standards.ts'

/**
 * One letter makes a whole drawing id, so that a test can tell the drawings apart by it.
 */
const idOf = (letter: string) => `3:${letter.repeat(32)}`

/** "a" shows "b", which shows "c"; each has a layer "Walls". */
async function openNested(): Promise<DbDrawing> {
  const recordOf = (letter: string, next?: string): ObjectAttrs => ({
    id: idOf(letter),
    name: letter.toUpperCase(),
    layers: [{ id: `7:${letter.repeat(32)}:1`, parent_id: idOf(letter), name: 'Walls', color: '1' }],
    nestedEntities: next
      ? [{ id: `39:${letter.repeat(32)}:2`, parent_id: idOf(letter), extractId: idOf(next), position: { x: 0, y: 0 } }]
      : [],
  })
  // The chain ends at "c", which shows nothing. "a" thus reaches the layer of "c" through two
  // references, not one.
  const records = { a: recordOf('a', 'b'), b: recordOf('b', 'c'), c: recordOf('c') }
  const drawing = testDrawing([core, line, block, xref], { id: idOf('a') })
  drawing.options.commitServer = acceptingServer(100)
  // The letter is read back out of the id: '3:bbb…'.slice(2, 3) is 'b'. The cast is there for the
  // type alone, as "c" is asked for in the same way.
  drawing.options.getDrawingDataById = async (id) => ({ drawing: records[id.slice(2, 3) as 'b'] })
  await drawing.loadDrawing(records.a)
  return drawing
}

describe('layers by name', () => {
  let drawing: DbDrawing
  beforeEach(() => {
    drawing = testDrawing([core], { id: idOf('a') })
    drawing.options.commitServer = acceptingServer()
  })

  test('one layer comes of many questions, and goes with its deletion', async () => {
    const t = new BatchRequestTransaction(drawing)
    // An empty colour and a weight of 0 count as not given, so the layer gets '7' and -3, as the
    // list after the commit shows.
    const id = getLayerId(drawing, { name: 'Pipes', color: '', lineWeight: 0 }, t)
    // The layer is found by its name before anything is committed, and the colour '5' is dropped
    // because an existing layer stays as it is.
    expect(upsertLayerByAttrs(t, { name: 'Pipes', color: '5' })).toBe(id)
    // Without a name getLayerId falls back to 'layer'.
    const unnamed = getLayerId(drawing, {}, t)
    await t.commit('test')
    expect(drawing.layers.map(({ name, attrs }) => [name, attrs.color, attrs.lineWeight])).toEqual([
      ['Pipes', '7', -3],
      ['layer', '7', -3],
    ])
    const next = new BatchRequestTransaction(drawing)
    // The identifier given out before the commit still leads to the layer afterwards. It may
    // differ from the layer's present id, which is why both are ruled out at the end.
    const pipes = drawing.getObject(id as string)
    expect(getLayerId(drawing, { name: 'Pipes' }, next)).toBe(pipes?.id)
    next.destroyEntity(pipes)
    await next.commit('test')
    const last = new BatchRequestTransaction(drawing)
    // A destroyed layer no longer counts as found, so the same name now yields a new layer with an
    // id of its own.
    expect([id, pipes?.id, unnamed]).not.toContain(getLayerId(drawing, { name: 'Pipes' }, last))
  })
})

test('what changes in referenced drawings is kept by the references, and taken back with them', async () => {
  const drawing = await openNested()
  const stateOf = () => drawing.layers.map(({ name, frozen }) => [name, frozen])
  const [reference] = drawing.entities()
  const t = new BatchRequestTransaction(drawing)
  // All three layers are changed, but they are sorted by owner: the drawing's own 'Walls' comes
  // back as a layer, the two foreign ones as the reference that keeps their state. That reference
  // is listed once although it stands for both.
  const { layersToUpdate, entitiesToUpdate } = updateLayers(drawing.layers, drawing, { frozen: true })
  expect(layersToUpdate.map(({ name }) => name)).toEqual(['Walls'])
  expect(entitiesToUpdate).toEqual([reference])
  // updateLayers queues nothing itself. Both lists have to go into one transaction, so that a
  // single undo takes back the own layer and the foreign ones together.
  for (const object of [...layersToUpdate, ...entitiesToUpdate]) t.updateEntity(object)
  await t.commit('freezeLayer')
  const all = ['Walls', 'B|Walls', 'C|Walls']
  expect(stateOf()).toEqual(all.map((name) => [name, true]))
  await drawing.operationHistory.undo((patches) => new BatchRequestTransaction(drawing).commitPatches(patches))
  expect(stateOf()).toEqual(all.map((name) => [name, false]))
  await drawing.operationHistory.redo((patches) => new BatchRequestTransaction(drawing).commitPatches(patches))
  expect(stateOf()).toEqual(all.map((name) => [name, true]))
})

test('a title block gives its lines and the texts that are to be filled in', () => {
  const drawing = testDrawing([core, line, block, annotation], { id: idOf('a'), name: 'Plan' })
  // The size carries a unit and the text belongs to another parent. The size is to arrive as the
  // number 5, and the parent is to be dropped.
  const text = { format: '{{drawing}}', position: { x: 1, y: 2 }, fontSize: '5mm', parent_id: 'elsewhere' }
  const { entities, edit } = convertExtractFrameEntities(drawing, {
    nestedEntities: [{ id: `4:${'a'.repeat(32)}:9`, x1: 0, y1: 0, x2: 420, y2: 0 }],
    annos: [text],
  })
  // Lines have an x2 and texts a fontSize, so one expression shows the telling value of either.
  // The entities of the block come before its texts.
  expect(entities.map(({ typeName, attrs }) => [typeName, attrs.x2 ?? attrs.fontSize])).toEqual([
    ['line', 420],
    ['annotation', 5],
  ])
  expect(entities[1].attrs.parent_id).toBeUndefined()
  expect(edit).toEqual({ drawing: 'Plan' })
})

describe('standards', () => {
  const item = { funcName: 'DIMENSION', name: 'Sizes', color: '4', lineType: 'DASHED', lineweight: 25, desc: 'new' }
  const standard = { id: '9', name: 'Office', type: 'PRIVATE' as const, module: 2, items: [item] }

  test('layers of the names in the standard take its look, and tools find theirs by what they are for', () => {
    const drawing = testDrawing([core], { id: idOf('a') })
    const add = (attrs: LayerAttrs) => drawing.createLayer(attrs, true)
    // The colour already agrees with the standard and the line type does not, which is enough for
    // the layer to be updated.
    const sizes = add({ name: 'Sizes', color: '4', lineType: 'Continuous', lineWeight: 50 })
    // Names are compared with their case, so this layer is not touched by the item 'Sizes'.
    add({ name: 'sizes', color: '1' })
    const t = new BatchRequestTransaction(drawing)
    // While the drawing has no current standard, the mechanical one answers for the function, and
    // it leads to another layer.
    expect(findMecLayerIdByFunction(LayerTranslateKeyEnum.DIMENSION, drawing, t)).not.toBe(sizes.selId)
    layerStandardManager.setCurrentLayerStandard(drawing, standard)
    expect(findMecLayerIdByFunction(LayerTranslateKeyEnum.DIMENSION, drawing, t)).toBe(sizes.selId)
    expect(updateLayerByLayerStandard(drawing)).toEqual([sizes])
    // Colour, line type and description are taken over. The weight stays at 50 although the item
    // says 25.
    expect(sizes.attrs).toMatchObject({ lineType: 'DASHED', desc: 'new', lineWeight: 50 })
    // Once colour and line type agree, a different description alone does not make a layer count
    // as changed.
    expect(updateLayerByLayerStandard(drawing, { ...standard, items: [{ ...item, desc: 'other' }] })).toEqual([])
  })

  test('a picker lists them by whose they are', () => {
    const groups = groupByType([structureStandard, standard], true, standard)
    // The groups come in a fixed order, and one without standards stays in the list with nothing
    // in it.
    expect(groups.map(({ type, layers }) => [type, layers.map(({ id }) => id)])).toEqual([
      ['PRIVATE', ['9']],
      ['COMPANY', []],
      ['SYSTEM', ['7']],
    ])
    expect(groups[0].layers[0].label).toMatch(/ - Office$/)
  })

  // A project's first discipline decides: [5, 1] gives '5', and the word 'mechanical' gives
  // '2000002'. A standard of the drawing's own goes before that, and if it can't be read the
  // project's is used.
  test.each([
    { of: 'a mechanical project', modules: ['mechanical'], current: '2000002' },
    { of: 'a water project', modules: [5, 1], current: '5' },
    { of: 'a project without a discipline', modules: [], current: undefined },
    { of: 'a drawing with one of its own', modules: [5], own: '9', current: '9' },
    { of: 'a drawing whose own is gone', modules: [5], own: 'gone', current: '5' },
  ])('$of follows $current', async ({ modules, own, current }) => {
    vi.spyOn(console, 'warn').mockImplementation(() => undefined)
    // The answer carries the id that was asked for, so the id of the current standard tells which
    // request won.
    vi.spyOn(ApiService.instance, 'getLayerStandardById').mockImplementation(async (id) => {
      if (id === 'gone') throw new Error('gone')
      return { ...standard, id }
    })
    const drawing = testDrawing([core], { id: idOf('a'), ...(own && { standardLayer: { id: own } }) })
    drawing.project.updateAttrs((draft) => {
      draft.modules = modules as string[]
    })
    await initLayerStandard({ drawing })
    expect(layerStandardManager.getDrawingLayerStandard(drawing)?.id).toBe(current)
  })
})
