/*
 * The tests drive the two editing commands through a fake editor with clicks, keys and panel
 * answers, and look at the session that results. Before each test a fresh drawing gets the blocks
 * Leaf and Tree, an even insertion of Tree and a distorted one of Leaf. The lock call of the
 * service is replaced, so that locks are granted at once and noted in a list. Sessions open
 * asynchronously, which is why their state is polled.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { apiServiceShape, RestfulApiService } from '#database/api/apiService.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import annotation from '#database/entities/annotation/feature.ts'
import blockClasses from '#database/entities/block/feature.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import line from '#database/entities/line/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import type { ExternalResult } from '#editor/ports.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import blocks from '../feature.ts'
import { BlockEditSession } from './blockEditSession.ts'
import type { ExtractTree } from './refEditJig.ts'

const hash = '0'.repeat(32)
let editor: FakeEditor
let outer: DbBlockReference
let locks: string[]

/** A block of two lines, one in each of two insertions in another block, which is inserted at (100, 100). */
beforeEach(() => {
  editor = new FakeEditor([core, line, annotation, blockClasses, symbol, blocks])
  const { drawing } = editor
  // The service belongs to a shared object that outlives the test, so the old one is kept and put
  // back by the function returned at the end, which Vitest runs after each test.
  const before = apiServiceShape.service
  apiServiceShape.service = new RestfulApiService('http://nowhere')
  locks = []
  vi.spyOn(apiServiceShape.service, 'entityLockNotify').mockImplementation(async ({ data: [{ action, payload }] }) => {
    locks.push(`${action} ${payload}`)
    return { status: 'success' }
  })
  const define = (index: number, name: string, records: object[]) => {
    const id = `33:${hash}:${index}`
    // Entities are numbered on from their block: Leaf at 20 holds 21 and 22, Tree at 30 holds 31.
    // Indexes passed to define must leave room for that, or ids collide. A record with x1 gets the
    // prefix of a line, any other that of an insertion.
    const nestedEntities = records.map((record, i) => ({
      ...record,
      id: `${'x1' in record ? 4 : 39}:${hash}:${index + i + 1}`,
    }))
    drawing.addExtract(drawing.createObject('extract', { id, name, parent_id: drawing.id, nestedEntities }))
    return id
  }
  const leaf = define(20, 'Leaf', [
    { typeName: 'line', x1: 0, y1: 0, x2: 50, y2: 0 },
    { typeName: 'line', x1: 0, y1: 40, x2: 50, y2: 40 },
  ])
  // Turned by 90 degrees, the line from (0, 40) to (50, 40) runs from (-40, 0) to (-40, 50). With
  // Tree at (100, 100) it is seen from (60, 100) to (60, 150), which the expectations below rely
  // on.
  const tree = define(30, 'Tree', [
    { typeName: 'blockReference', extractId: leaf, position: { x: 0, y: 0 }, rotate: 90 },
  ])
  outer = editor.store('blockReference', 40, { extractId: tree, position: { x: 100, y: 100 } }) as DbBlockReference
  // Its factors 2 and 1 differ, so it counts as distorted. Its lower line reaches from (500, 500)
  // to (600, 500), under the click at (550, 500).
  editor.store('blockReference', 41, { extractId: leaf, position: { x: 500, y: 500 }, sx: 2, sy: 1 })
  return () => {
    apiServiceShape.service = before
  }
})

const openLines = () => {
  const lines = editor.drawing.entities().filter(({ typeName }) => typeName === 'line')
  // Adding 0 turns the -0 that rounding can give into 0; toEqual tells the two apart.
  return lines.map(({ attrs }: DbEntity) => [attrs.x1, attrs.y1, attrs.x2, attrs.y2].map((n) => Math.round(n) + 0))
}
const session = () => BlockEditSession.of(editor.drawing)

test('a click opens a block, and never one that is distorted', async () => {
  await editor.triggerCmd('editBlockInPlace')
  editor.click(550, 500)
  expect(editor.activeCmd).toBeDefined()
  expect(editor.inputViewController.hint).toBe('noun.editblock.distorted')
  editor.click(100, 120)
  await expect.poll(() => session()?.state).toBe('open')
  expect(locks).toEqual([`lock ${outer.attrs.extractId}`])
  // One block at a time.
  await editor.triggerCmd('editBlockInPlace')
  expect(editor.activeCmd).toBeUndefined()
  await editor.triggerCmd('refClose')
  await expect.poll(() => session()).toBeUndefined()
  // Nothing was changed, so closing gives the lock back and sends no batch.
  expect([locks.at(-1), editor.batches]).toEqual([`unlock ${outer.attrs.extractId}`, []])
})

test('a panel lists the blocks inside, and the chosen one opens where it is seen', async () => {
  let tree: ExtractTree | undefined
  let answer: (data: object, type: ExternalResult) => void = () => undefined
  editor.externalUI = [
    {
      cmd: 'editBlockInPlace',
      externalUI: {
        showModal: ({ extractTree }, changed) => {
          tree = extractTree
          answer = changed
        },
      },
    },
  ]
  await editor.triggerCmd('editBlockInPlace')
  editor.click(100, 120)
  expect([tree?.blockName, tree?.children.map(({ blockName }) => blockName)]).toEqual(['Tree', ['Leaf']])
  const blockId = tree?.children[0].blockId
  answer({ blockId }, 'apply')
  // The box of 50 by 40 stands upright after the turn: 40 wide and 50 high, with its right edge at
  // x = 100.
  expect([...editor.previews].map((entity) => entity.bbox())).toEqual([{ minX: 60, minY: 100, maxX: 100, maxY: 150 }])
  answer({ blockId, mode: 'ALL' }, 'confirm')
  await expect.poll(() => session()?.state).toBe('open')
  expect(openLines()).toEqual([
    [100, 100, 100, 150],
    [60, 100, 60, 150],
  ])
})

test('of some parts only these are open', async () => {
  editor.drawing.selectSet.reset()
  await editor.triggerCmd('editBlockInPlace')
  editor.type('P')
  editor.click(100, 120)
  // Tree holds a single entity, the insertion of Leaf, so one preview copy is expected.
  const [leaf] = outer.definitionEntities()
  await vi.waitFor(() => expect(editor.previews.size).toBe(1))
  editor.click(60, 120)
  editor.key('Enter')
  await expect.poll(() => session()?.state).toBe('open')
  expect([session()?.workingSet, leaf.display]).toEqual([[leaf], false])
})
