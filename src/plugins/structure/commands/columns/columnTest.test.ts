/*
 * Checks how isColumn judges entities by type and layer, and that columnOutline gives
 * counter-clockwise corners in the coordinates of the drawing. A fresh fake drawing with the
 * layers COLUMN and Else is set up before each test. The helpers store entities in it under
 * running numbers, on one of these layers or wrapped in a block, and the stored entity goes to the
 * function under test.
 */
import { beforeEach, expect, test } from 'vitest'
import { buildId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import { getLayerId } from '#database/layers/layers.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import pillar from '../../../arch/objects/pillar/feature.ts'
import { columnOutline, isColumn } from './columnTest.ts'

let editor: FakeEditor
let next: number
let layerIds: Record<string, string | undefined>
beforeEach(() => {
  editor = new FakeEditor([core, block, circle, hatch, line, polyline, rect, pillar])
  next = 100
  const transaction = new BatchRequestTransaction(editor.drawing)
  const layerOf = (name: string) => getLayerId(editor.drawing, { name }, transaction)
  layerIds = { COLUMN: layerOf('COLUMN'), Else: layerOf('Else') }
  void transaction.commit('layers')
})

const make = (typeName: string, attrs: object) => editor.store(typeName, next++, attrs)
/**
 * Its y is the upper edge, so it covers 0, 0 to 600, 400.
 */
const square = { typeName: ObjectNameEnum.Rect, x: 0, y: 400, width: 600, height: 400, angle: 0 }
const pillarAt = { typeName: 'pillar', position: { x: 0, y: 0 }, shape: 'circle', radius: 300 }
const onLayer = ({ typeName, ...attrs }: { typeName: string }, name: string) =>
  make(typeName, { ...attrs, layerId: layerIds[name] })
/** At 1000, 0 and turned by a quarter. */
function blockOf(name: string, ...content: { typeName: string }[]): DbEntity {
  const { drawing } = editor
  // The content has no layerId, so isColumn has to fall back on the layer of the block.
  const extract = drawing.createExtract({ id: buildId(33, drawing.id as string, next++), nestedEntities: content })
  drawing.extracts.push(extract)
  const place = { position: { x: 1000, y: 0 }, sx: 1, sy: 1, rotate: 90 }
  return onLayer({ typeName: ObjectNameEnum.BlockReference, extractId: extract.selId, ...place } as never, name)
}

// The flags are the answers for judgedBy 'content', the default, and 'block'. Columns are made by
// functions, as the table is built before beforeEach has given an editor. With two squares in a
// block, innermost gives nothing, so neither way finds a column.
test.each([
  ['a rectangle on a layer of columns', () => onLayer(square, 'COLUMN'), true, true],
  ['one on another layer', () => onLayer(square, 'Else'), false, false],
  ['a line', () => onLayer({ typeName: 'line', x1: 0, y1: 0, x2: 9, y2: 0 } as never, 'COLUMN'), false, false],
  ['a pillar', () => onLayer(pillarAt, 'Else'), true, true],
  ['a block around an outline', () => blockOf('COLUMN', square), true, true],
  ['a block around two', () => blockOf('COLUMN', square, square), false, false],
  ['a block around a pillar', () => blockOf('Else', pillarAt), true, false],
])('%s', (_what, column, byContent, byBlock) => {
  const entity = column()
  expect(isColumn(entity, { layers: ['COLUMN'] })).toBe(byContent)
  expect(isColumn(entity, { layers: ['COLUMN'], judgedBy: 'block' })).toBe(byBlock)
})

test('where columns are hatches, outlines are none', () => {
  const filled = { layers: ['COLUMN'], isFilled: true }
  const hatch = { typeName: ObjectNameEnum.Hatch, patternName: 'SOLID', hatchAreas: [] }
  // The pillar passes before its layer and isFilled are looked at.
  expect([square, hatch, pillarAt].map((one) => isColumn(onLayer(one, 'COLUMN'), filled))).toEqual([false, true, true])
})

test('outlines run counter-clockwise, as they stand in the drawing', () => {
  const clockwise = [
    [0, 0],
    [0, 500],
    [300, 500],
    [300, 200],
    [600, 200],
    [600, 0],
  ].map(([x, y]) => ({ x, y }))
  const ell = make(ObjectNameEnum.PolylinePlus, { dataArray: itemsThrough(clockwise), closed: true })
  // Drawn clockwise, the signed area is negative, so the sides are reversed; the first corner
  // stays first.
  expect(columnOutline(ell)?.points).toEqual([0, 5, 4, 3, 2, 1].map((i) => clockwise[i]))
  // 600 × 400 above its corner, turned about the origin of the block.
  const corners = columnOutline(blockOf('COLUMN', square))?.points.map(({ x, y }) => [Math.round(x), Math.round(y)])
  // The quarter turn takes x, y to 1000 - y, x, so 600, 400 lands on 600, 600. Without a
  // comparator toSorted goes by text, which puts 1000 before 600.
  expect(corners?.toSorted()).toEqual([
    [1000, 0],
    [1000, 600],
    [600, 0],
    [600, 600],
  ])
  const round = columnOutline(onLayer(pillarAt, 'Else'))
  // Two arcs with one centre and radius count as a circle, whose points are the corners of its box
  // from the lower left.
  expect(round).toMatchObject({ circle: { radius: 300 }, items: { length: 2 } })
  expect(round?.points[0]).toEqual({ x: -300, y: -300 })
})
