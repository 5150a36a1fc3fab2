/*
 * Checks against a running test server that two windows on one drawing end up with the same
 * content. One window commits, the other only listens, and after each commit a third is opened
 * anew to give the expected state, which both must reach. The commits build on each other, as
 * later ones reuse the sheet, viewport and block made before. Undoing and redoing all of them
 * follows, compared in the same way at every step.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import tables from '#database/core/feature.ts'
import type { DbDrawing, LayoutLike } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import blocks from '#database/entities/block/feature.ts'
import references from '#database/entities/externalReference/feature.ts'
import layouts from '#database/entities/layout/feature.ts'
import lines from '#database/entities/line/feature.ts'
import viewports from '#database/entities/viewport/feature.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import type { BatchRequestTransaction } from './requestTransaction.ts'

let server: TestServer
let restoreNotifier: () => void
beforeAll(async () => {
  server = await startTestServer()
  restoreNotifier = setNotifier({ tell: () => undefined, ask: async () => undefined })
})
afterAll(async () => {
  restoreNotifier()
  await server.close()
})

type Owner = DbObject & { entities(): DbEntity[] }

/** Everything that a window holds, and what lies where above what. */
function stateOf(drawing: DbDrawing): unknown {
  // Differences in nestedEntities, cid and isCurrentLayer don't count between windows. The JSON
  // round trip leaves plain data, detached from the live objects.
  const recordOf = (object: DbObject) => {
    const { nestedEntities: _nested, cid: _cid, isCurrentLayer: _current, ...attrs } = object.attrs
    return JSON.parse(JSON.stringify(attrs))
  }
  // The drawing, its sheets and its blocks each list their entities in sequence, so a different
  // order fails the comparison too.
  const owners = [drawing, ...drawing.layouts, ...drawing.extracts] as Owner[]
  return {
    settings: drawing.systemVariable,
    tables: [drawing.layers, drawing.layouts, drawing.extracts, drawing.groups].map((table) => table.map(recordOf)),
    content: owners.map((owner) => [owner.id, owner.entities().map(recordOf)]),
    boxes: drawing.entities().map((entity) => entity.bbox()),
  }
}

test('sheets, viewports, blocks, references and settings are the same for everybody, also after undo and redo', async () => {
  const part = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 5, y2: 5 }])
  const { id: drawingId } = await server.newDrawing()
  const features = [tables, lines, blocks, layouts, viewports, references]
  const open = () => openHeadless({ url: server.url, token: server.token, drawingId, features })
  const [own, colleague] = [await open(), await open()]
  // Every window remembers which space it showed.
  colleague.drawing.updateAttrs((draft) => void (draft.activeId = 'elsewhere'), true)

  // The fresh window is read once; the other two are polled for up to 5 seconds, since a change
  // may still be on its way to them.
  const agree = async (step: string) => {
    const fresh = await open()
    const expected = stateOf(fresh.drawing)
    for (const { drawing } of [own, colleague])
      await expect.poll(() => stateOf(drawing), { message: step, timeout: 5000 }).toEqual(expected)
    fresh.close()
  }
  const commit = async (name: string, fill: (t: BatchRequestTransaction) => void) => {
    const transaction = own.transaction()
    fill(transaction)
    await transaction.commit(name, undefined, undefined, true)
    await agree(name)
  }

  let sheet!: LayoutLike
  let viewport!: DbEntity
  const line = { x1: 0, y1: 0, x2: 3, y2: 3 }
  await commit('sheet', (t) => {
    sheet = t.newLayout('Plan') as LayoutLike
    const window = { center: { x: 0, y: 0 }, width: 10, height: 10, innerHeight: 10, customScale: 1 }
    viewport = t.newEntity('viewport', { parent_id: sheet.selId, innerCenter: { x: 0, y: 0 }, ...window })
    t.newEntity('line', { parent_id: sheet.selId, ...line })
    t.newEntity('line', { parent_id: sheet.selId, ...line, y2: 9 })
  })
  // Skips the sheet's first entity and gives the second the sort value 99,999; the same commit
  // takes customScale of the viewport from 1 to 0.5.
  await commit('order', (t) => {
    const [, first] = sheet.entities()
    t.newUDO('sortentsTable', { parent_id: sheet.id, idSortMap: { [first.orderIndex]: 99_999 } })
    viewport.replaceAttrs({ ...viewport.attrs, customScale: 0.5 } as never)
    t.updateEntity(viewport)
  })
  await commit('block', (t) => {
    const block = own.drawing.createObject<DbObject & Owner & { setChildEntities(list: DbEntity[]): void }>('extract', {
      name: 'Chair',
      parent_id: drawingId,
    })
    // x2 comes after the spread and replaces its 3, so the two lines end at (1, 3) and (2, 3).
    block.setChildEntities([1, 2].map((x2) => own.drawing.createNormalEntity('line', { ...line, x2 })))
    t.newExtractByModel(block)
    t.newEntity('blockReference', { extractId: block.selId, position: { x: 10, y: 0 }, sx: 1, sy: 1 })
  })
  // The block changes after it was placed: the boxes compared include that of the blockReference,
  // which this commit doesn't touch itself.
  await commit('inside the block', (t) => {
    const [first, second] = (own.drawing.extracts[0] as Owner).entities()
    first.translate?.({ x: 100, y: 0 })
    t.updateEntity(first)
    t.destroyEntity(second)
  })
  await commit('reference', (t) =>
    t.newEntity('externalReference', { extractId: part.id, position: { x: 50, y: 0 }, sx: 1, sy: 1, isXref: true }),
  )
  await commit('settings', (t) => {
    own.drawing.updateAttrs((draft) => {
      draft.systemVariable = { ...draft.systemVariable, ltscale: 5 }
    })
    t.updateEntity(own.drawing)
  })
  await commit('erase', (t) => {
    t.destroyEntity(own.drawing.entities()[0])
    t.destroyEntity(own.drawing.extracts[0])
    t.destroyEntity(sheet)
  })
  // The drawing held a blockReference and then the externalReference; the erase took the first of
  // them.
  expect(own.drawing.entities().map(({ typeName }) => typeName)).toEqual(['externalReference'])

  const walk = async (step: HeadlessClient['undo'], name: string) => {
    // One step for each commit above, so adding or removing a commit means changing this number.
    for (let i = 0; i < 7; i++) {
      expect(await step()).toBe(true)
      await agree(`${name} ${i}`)
    }
  }
  await walk(own.undo, 'undo')
  // The sheet was made first and erased last: the first undo brings it back, the seventh takes it
  // away again.
  expect(own.drawing.layouts).toEqual([])
  await walk(own.redo, 'redo')
  own.close()
  colleague.close()
})
