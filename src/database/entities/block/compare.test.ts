import { expect, test } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { testDrawing } from '#testing/drawing.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import circle from '../circle/feature.ts'
import layout from '../layout/feature.ts'
import line from '../line/feature.ts'
import viewport from '../viewport/feature.ts'
import { compareDrawing, compareDrawingXref, compareSheets } from './compare.ts'
import block from './feature.ts'

const [HASH_A, HASH_B] = ['a', 'b'].map((letter) => letter.repeat(32))

/** A plan as the server stores it; a version of it has another name in every identifier. */
async function plan(hash: string, change: (records: Record<string, any>) => void = () => undefined) {
  const id = (type: number, index: number) => `${type}:${hash}:${index}`
  const owner = `3:${hash}`
  const segment = (index: number, x: number, more = {}) => ({
    typeName: 'line',
    id: id(4, index),
    parent_id: owner,
    layerId: id(7, 1),
    x1: x,
    y1: 0,
    x2: x,
    y2: 100,
    ...more,
  })
  const records = {
    walls: { id: id(7, 1), parent_id: owner, name: 'Walls' },
    doors: { id: id(7, 2), parent_id: owner, name: 'Doors' },
    first: segment(3, 0, { reactorIds: [id(4, 90)] }),
    second: segment(4, 50),
    door: { id: id(33, 5), parent_id: owner, name: 'Door', nestedEntities: [segment(6, 0), segment(7, 10)] },
    placed: { typeName: 'blockReference', id: id(39, 8), extractId: id(33, 5), position: { x: 200, y: 0 } },
  }
  change(records)
  const { walls, doors, first, second, door, placed } = records
  const drawing = testDrawing([core, line, circle, block], { id: owner })
  await drawing.loadDrawing({
    id: owner,
    layers: [walls, doors],
    extracts: [door],
    nestedEntities: [first, second, placed].filter(Boolean),
  } as any)
  return drawing
}

const places = (entities: DbEntity[]) => entities.map((entity) => entity.bbox().minX)
const both = (a: DbDrawing, b: DbDrawing) => [places(compareDrawing(a, b)), places(compareDrawing(b, a))]

test.each<{ of: string; change?: (records: Record<string, any>) => void; gone: number[]; come: number[] }>([
  { of: 'nothing', gone: [], come: [] },
  { of: 'who follows a line', change: ({ first }) => delete first.reactorIds, gone: [], come: [] },
  {
    of: 'the number of an object that was drawn again',
    change: ({ second }) => (second.id = second.id.replace(/4$/, '40')),
    gone: [],
    come: [],
  },
  { of: 'a line that was moved', change: ({ second }) => (second.x1 = second.x2 = 70), gone: [50], come: [70] },
  { of: 'a colour', change: ({ second }) => (second.color = '1'), gone: [50], come: [50] },
  {
    of: 'the layer',
    change: ({ second, doors }) => (second.layerId = doors.id),
    gone: [50],
    come: [50],
  },
  { of: 'a deleted line', change: (records) => delete records.second, gone: [50], come: [] },
  {
    of: 'what a block shows, within the same bounds',
    change: ({ door }) => (door.nestedEntities[1].y2 = 99.5),
    gone: [200],
    come: [200],
  },
  { of: 'a turned block', change: ({ placed }) => (placed.rotate = 180), gone: [200], come: [190] },
])('between two versions differs $of', async ({ change, gone, come }) => {
  expect(both(await plan(HASH_A), await plan(HASH_B, change))).toEqual([gone, come])
})

test('sheets are compared with those of the same number, with their windows onto the model', async () => {
  const open = async (hash: string, { name = 'A1', x = 0, scale = 0.01 }) => {
    const id = `3:${hash}`
    const sheetId = `${TypeEnum.layout}:${hash}:2`
    const on = { parent_id: sheetId }
    const drawing = testDrawing([core, line, layout, viewport], { id })
    const view = { typeName: 'viewport', id: `${TypeEnum.viewport}:${hash}:3`, ...on, center: { x: 500, y: 50 } }
    const nestedEntities = [
      { ...view, width: 100, height: 50, customScale: scale },
      { typeName: 'line', id: `4:${hash}:4`, ...on, x1: x, y1: 0, x2: x, y2: 100 },
    ]
    await drawing.loadDrawing({ id, layouts: [{ id: sheetId, parent_id: id, name, nestedEntities }] } as any)
    return drawing
  }
  const before = await open(HASH_A, {})
  const onSheet = (a: DbDrawing, b: DbDrawing) => [...compareSheets(a, b).values()].map(places)
  expect(onSheet(before, await open(HASH_B, { name: 'Plan' }))).toEqual([[]])
  expect(onSheet(before, await open(HASH_B, { x: 20 }))).toEqual([[0]])
  expect(onSheet(before, await open(HASH_B, { scale: 0.02 }))).toEqual([[450]])
})

test('likes are found by area, also of layers that carry the name of their drawing', async () => {
  const first = await plan(HASH_A)
  const second = await plan(HASH_B, ({ walls, second }) => {
    walls.name = 'Site|Walls'
    second.x1 = second.x2 = 70
  })
  const found = compareDrawingXref(first.entities(), second.dataStore)
  expect(found.map(({ entity, compared }) => places([entity, compared]))).toEqual([
    [0, 0],
    [200, 200],
  ])
  expect(compareDrawingXref(first.entities(), undefined)).toEqual([])
})

test('dimensions that one window has drawn and the other has not are the same', async () => {
  const open = async (hash: string) => {
    const id = `3:${hash}`
    const drawing = testDrawing(dimensionFeatures, { id })
    const points = { linePoint1: { x: 0, y: 0 }, linePoint2: { x: 300, y: 0 }, dimLinePoint: { x: 300, y: 80 } }
    await drawing.loadDrawing({
      id,
      nestedEntities: [{ typeName: 'alignedDimension', id: `61:${hash}:1`, parent_id: id, ...points }],
    } as any)
    return drawing
  }
  const [drawn, untouched] = [await open(HASH_A), await open(HASH_B)]
  const [dimension] = drawn.entities()
  const guessed = dimension.bbox()
  dimension.draw(recordingRenderer(), renderOptions)
  expect(dimension.bbox()).not.toEqual(guessed)
  expect([compareDrawing(drawn, untouched), compareDrawing(untouched, drawn)]).toEqual([[], []])
})
