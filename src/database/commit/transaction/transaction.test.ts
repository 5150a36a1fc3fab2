/*
 * Runs transactions against a small drawing and a server that accepts what it gets, both new for
 * each test. Most tests draw something through a committed transaction, change it in a second one,
 * and then compare the drawing, the batches that the server has received, or the history. The
 * plain classes at the top stand in for title blocks, block definitions and parametric objects
 * with as little behaviour as the passes need. The last tests cover neighbours of the transaction:
 * syncing records, grips of groups, the check of outgoing identifiers and the clearing of offline
 * copies.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { createObjectClassManager } from '#common/program/classManager.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ClassRegistry } from '#database/core/drawing/drawing.ts'
import { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbObject } from '#database/core/objects/object.ts'
import { GroupSnapDisplayMode } from '#database/core/drawing/selectSet.ts'
import tables from '#database/core/feature.ts'
import { acceptingServer } from '#testing/acceptingServer.ts'
import { PlainLine } from '#testing/headlessClient.ts'
import { BatchRequestTransaction, cleanOfflineDrawingStorage } from '../requestTransaction.ts'
import { memoryStore } from '#common/page/storage.ts'
import { verifyCommitData } from '../sending/verify.ts'

const hash = 'a'.repeat(32)
let drawing: DbDrawing
let server: ReturnType<typeof acceptingServer>

/**
 * Keeps its children in a plain array and counts as the template of the drawing, so it serves both
 * the test of late labels and the one of the moved title block.
 */
class PlainFrame extends PlainLine {
  static override readonly typeName = 'frame'
  static override readonly drawingAttributeName = undefined as never
  isDrawingTemplate = true
  private texts: DbEntity[] = []
  override childEntities() {
    return this.texts
  }
  override setChildEntities(list: DbEntity[]) {
    this.texts = list
  }
}

/** A definition as small as it gets. */
class PlainBlock extends DbObject {
  static override readonly typeName = 'extract'
  static override readonly drawingAttributeName = 'extracts'
  private content: DbEntity[] = []
  entities() {
    return this.content
  }
  setChildEntities(list: DbEntity[]) {
    this.content = list
  }
}

/** Draws as many lines as its parameter says. */
class Comb extends PlainLine {
  static override readonly typeName = 'comb'
  static override readonly drawingAttributeName = undefined as never
  /**
   * Nothing in this class raises the flag: a test that changes `teeth` has to set it as well.
   */
  needUpdateAnonymous = false
  updateCustomedProps(): void {}
  /**
   * One upright line per tooth at x = 0, 1, 2 and so on; `teeth` = 3 ends at x = 2. Each call
   * makes new lines.
   */
  private build(): DbEntity[] {
    const line = (i: number) => this.drawing.createNormalEntity('line', { x1: i, y1: 0, x2: i, y2: 1 })
    return Array.from({ length: this.attrs.teeth }, (_, i) => line(i))
  }
  /**
   * The first call builds the block and notes its `cid` in `extractId`, so that later calls find
   * the same block instead of building a second one. After the commit `extractId` holds the
   * identifier from the server.
   */
  extract(): PlainBlock {
    const known = this.drawing.getObject(this.attrs.extractId) as PlainBlock | undefined
    if (known) return known
    const block = this.drawing.createObject<PlainBlock>('extract', { anonymous: true })
    block.setChildEntities(this.build())
    this.replaceAttrs({ ...this.attrs, extractId: block.cid }, true)
    return block
  }
  getAnonymousBlockEntities = () => this.build()
  deleteAnonymousBlock(): void {}
}

// History, batches and tables must start empty, as the tests count them from zero.
beforeEach(() => {
  const classes = createObjectClassManager()
  for (const cls of [...(tables.classes ?? []), PlainLine, PlainFrame, PlainBlock]) classes.registerModel(cls)
  // Custom classes are registered under their own name, which the comb repeats in its
  // `customType`.
  classes.registerCustomClass('comb', Comb)
  server = acceptingServer()
  drawing = new DbDrawing({ id: `3:${hash}` }, null, {
    classes: classes as unknown as ClassRegistry,
    commitServer: server,
  })
})

const transaction = (models?: DbEntity[]) => new BatchRequestTransaction(drawing, null, models)
/**
 * Spans x to x + 1 at y = 0, so lines with neighbouring numbers touch at their ends.
 */
const newLine = (t: BatchRequestTransaction, x = 0) => t.newEntity('line', { x1: x, y1: 0, x2: x + 1, y2: 0 })

/**
 * The commit is awaited, so the lines that come back have their identifiers and later steps treat
 * them as stored.
 */
async function draw(count: number): Promise<DbEntity[]> {
  const t = transaction()
  const lines = Array.from({ length: count }, (_, i) => newLine(t, i))
  await t.commit('line')
  return lines
}
async function group(members: DbEntity[]) {
  const t = transaction()
  const made = t.newGroup({ ids: members.map((m) => m.selId), name: 'g' })
  await t.commit('group')
  return made
}

describe('what a transaction queues', () => {
  // Follows one line that is only queued and one that is stored, since the same calls must end
  // differently for them.
  test('an object stands in one list: a creation beats a deletion, a deletion an update', async () => {
    const [line] = await draw(1)
    const t = transaction()
    const fresh = newLine(t)
    t.updateEntity(fresh)
    expect(t.updateItems.size).toBe(0)
    // The server has never heard of this line, so taking back its creation is enough and no
    // deletion is queued.
    t.destroyEntity(fresh)
    expect([t.createItems.size, t.destroyItems.size, fresh.isDestroyed()]).toEqual([0, 0, true])

    t.updateEntity(line)
    // Written into the map by hand to bring about the clash: the same `cid` now stands under
    // updates and deletions.
    t.destroyItems.set(line.cid, line)
    t.handleActionItemsClash()
    expect([t.updateItems.size, t.destroyItems.size]).toEqual([0, 1])
    t.createItems.set(line.cid, line)
    t.handleActionItemsClash()
    expect([t.createItems.size, t.destroyItems.size]).toEqual([1, 0])
  })

  // The lines start at 0..1, 1..2 and 2..3. The new one lies at 1..2, the second stored one goes,
  // and the third moves by 100 to 102..103, so the first box must find two lines and the second
  // box one.
  test('what a step finds is what will be there after it', async () => {
    const [stays, goes, moves] = await draw(3)
    const t = transaction()
    const fresh = newLine(t, 1)
    t.destroyEntity(goes)
    moves.translate?.({ x: 100, y: 0 })
    t.updateEntity(moves)
    const at = (minX: number, maxX: number) => t.searchEntities({ minX, minY: -1, maxX, maxY: 1 })
    expect(at(0, 4)).toEqual([stays, fresh])
    expect(at(101, 104)).toEqual([moves])
    // What was found once is changed again, and a new one goes.
    fresh.translate?.({ x: 200, y: 0 })
    // Queued once more after the shift from 1..2 to 201..202; the search before has already
    // measured it at its old place.
    t.updateEntity(fresh)
    t.destroyEntity(moves)
    expect([at(0, 104), at(201, 204)]).toEqual([[stays], [fresh]])
  })

  // The label is added after the frame was queued, once to a new frame and once to a stored one.
  // Both times nobody queues the label itself: the commit has to find it among the children.
  test('what comes to an object after it was queued is stored with it, once', async () => {
    const t = transaction()
    const frame = t.newEntity('frame', { x1: 0, y1: 0, x2: 1, y2: 1 })
    const label = (x1: number) => drawing.createTempEntity<DbEntity>('line', { x1, y1: 0, x2: 9, y2: 0 })
    frame.addChildEntities([label(1)])
    await t.commit('frame')
    const change = transaction()
    change.updateEntity(frame)
    frame.addChildEntities([label(2)])
    await change.commit('label')
    // Keeps the creations of each batch apart. The second batch may hold just the second label,
    // which shows that the first one isn't created again.
    const created = server.batches.map(({ items }) =>
      items.flatMap(({ action, payload }) => (action === 'create' ? [payload] : [])),
    )
    expect(created[0]).toMatchObject([{ id: frame.id }, { x1: 1, parent_id: frame.id }])
    expect(created[1]).toMatchObject([{ x1: 2, parent_id: frame.id }])
  })

  // Names are compared with the layers of the drawing as well as with those queued in the same
  // transaction: a stored name gives null, a queued one gives the queued layer.
  test('one layer for one name', () => {
    drawing.createLayer({ id: `7:${hash}:1`, name: 'Walls' }, true)
    const t = transaction()
    expect(t.newLayer({ name: 'Walls' })).toBeNull()
    const layer = t.newLayer({ name: 'Doors' })
    expect(t.newLayer({ name: 'Doors' }, false)).toBe(layer)
    expect(t.newLayerByModel(drawing.createLayer({ name: 'Doors' }))).toBe(layer)
    // Captured by the step before and not named by the server yet: undoing this step must not delete it.
    const waiting = drawing.createLayer({ name: 'Stairs' }, true)
    // From here on the layer counts as captured although it has no identifier yet, so the
    // transaction must hand it back without entering it among its own creations.
    waiting.setAttrsToOrigin()
    expect(t.newLayerByModel(waiting)).toBe(waiting)
    expect(t.createItems.has(waiting.cid)).toBe(false)
  })

  test('names of referenced drawings are free here', () => {
    // The keys of this map are identifiers of drawings; a plot setting whose `parent_id` is among
    // them doesn't block its name.
    drawing.externalReferenceManager = { externalReferenceDrawing: new Map([['3:other', drawing]]) }
    const plot = (parent_id: string) => drawing.createObject('plotSetting', { name: 'A1', parent_id })
    drawing.plotSettings.push(plot('3:other'))
    expect(transaction().newPlotSetting({ name: 'A1' })).not.toBeNull()
    // The same name under the drawing's own identifier does block it.
    drawing.plotSettings.push(plot(drawing.id as string))
    expect(transaction().newPlotSetting({ name: 'A1' })).toBeNull()
  })

  // Only the position changes, yet both scales must arrive in the drawing too, because the three
  // values are copied together.
  test('a moved title block takes the template place of the drawing with it', async () => {
    const t = transaction()
    const frame = t.newEntity('frame', { x1: 0, y1: 0, x2: 1, y2: 1, position: { x: 0, y: 0 }, sx: 2, sy: 3 })
    await t.commit('frame')
    frame.updateAttrs((draft) => {
      draft.position = { x: 7, y: 8 }
    })
    const move = transaction()
    move.updateEntity(frame)
    await move.commit('move')
    expect(drawing.attrs).toMatchObject({ templatePos: { x: 7, y: 8 }, templateSx: 2, templateSy: 3 })
    // Two records leave: the change of the frame, and that of the drawing which followed from it.
    expect(server.batches.at(-1)?.items.map((item) => item.type)).toEqual([39, 3])
  })
})

describe('groups', () => {
  // The group starts as a, b, c. Replacing a takes it out and puts its successor at the end, which
  // gives b, c and the new line. The copies of b and c leave that group alone and end up together
  // in a second one without a name.
  test('a replaced member stays, copies of members make a group of their own', async () => {
    const [a, b, c] = await draw(3)
    const first = await group([a, b, c])
    const t = transaction()
    const [instead, copyB, copyC] = [newLine(t, 10), newLine(t, 11), newLine(t, 12)]
    // Entered directly because `cloneEntityGroup` notes its pairs as copies, with `isReplace`
    // false.
    t.oldNewEntityMap.set(a, { entity: instead, isReplace: true })
    t.destroyEntity(a)
    t.cloneEntityGroup(b, copyB)
    t.cloneEntityGroup(c, copyC)
    await t.commit('change')
    expect(first.attrs.ids).toEqual([b.id, c.id, instead.id])
    const [, second] = drawing.groups
    expect(second.attrs).toMatchObject({ ids: [copyB.id, copyC.id], name: '', description: '' })
    expect(drawing.getEntityParentGroups(copyB)).toEqual([second])
  })

  // Each deletion is a step of its own, so it takes two undos to get both lines back: the first
  // restores b and the group, the second restores a.
  test('a group loses deleted members, goes with the last one, and comes back with them', async () => {
    const [a, b] = await draw(2)
    const made = await group([a, b])
    const erase = async (line: DbEntity) => {
      const t = transaction([line])
      t.destroyEntity(line)
      await t.commit('erase')
    }
    await erase(a)
    expect(made.attrs.ids).toEqual([b.id])
    await erase(b)
    expect(drawing.groups).toEqual([])
    // The history hands over the patches and a new transaction commits them, so an undo runs
    // through the same commit as a command.
    const undo = () => drawing.operationHistory.undo((p, name) => transaction().commitPatches(p, `undo-${name}`))
    await undo()
    await undo()
    const [back] = drawing.groups
    expect(back.attrs.ids).toEqual([a.id, b.id])
    // Exactly one group per line: a restored group that was entered twice would show here.
    expect(drawing.entities().map((e) => drawing.getEntityParentGroups(e))).toEqual([[back], [back]])
  })
})

test('the block that an object generates is stored, renewed, deleted and brought back with it', async () => {
  const undo = () => drawing.operationHistory.undo((p, name) => transaction().commitPatches(p, `undo-${name}`))
  // Counts just those lines of the block that the drawing finds under their identifier as the very
  // same object. A line that is drawn but can't be looked up lowers the number; without a comb the
  // result is undefined.
  const teethOf = () => {
    const [comb] = drawing.entities() as Comb[]
    return comb
      ?.extract()
      .entities()
      .filter((e) => drawing.getObject(e.id) === e).length
  }
  const t = transaction()
  const comb = t.newEntity<Comb>('comb', { x1: 0, y1: 0, x2: 1, y2: 1, teeth: 3, customType: 'comb' })
  await t.commit('comb')
  // The comb, its block and three lines.
  expect(server.batches[0].items).toHaveLength(1 + 1 + 3)
  expect(comb.attrs.extractId).toBe(drawing.extracts[0].id)

  comb.updateAttrs((draft) => {
    draft.teeth = 5
  })
  comb.needUpdateAnonymous = true
  const change = transaction()
  change.updateEntity(comb)
  await change.commit('change')
  expect(teethOf()).toBe(5)
  // Has to bring back the three old lines of the block along with the old parameter.
  await undo()
  expect([teethOf(), comb.attrs.teeth]).toEqual([3, 3])

  const erase = transaction()
  erase.destroyEntity(comb)
  await erase.commit('erase')
  expect([drawing.entities().length, drawing.extracts.length]).toEqual([0, 0])
  await undo()
  expect(teethOf()).toBe(3)
  // The change and the deletion are undone already, so this one takes back the creation of the
  // comb, and its block must go with it.
  await undo()
  expect([drawing.entities().length, drawing.extracts.length]).toEqual([0, 0])
})

test('undo keeps up with what is drawn while its answer is on the way', async () => {
  await draw(1)
  const history = drawing.operationHistory
  const undone = history.undo((p, name) => transaction().commitPatches(p, `undo-${name}`))
  // One turn of the event loop lets the undo get under way before the next line is drawn.
  await new Promise((resolve) => setTimeout(resolve))
  const later = draw(1)
  await Promise.all([undone, later])
  // The first line is gone and the second one stands. Its step is the only one left in the
  // history, and drawing it has ended the chance to redo.
  expect([drawing.entities().length, history.actions.length, history.canRedo]).toEqual([1, 1, false])
})

// The creation comes before the deletion of the same identifier. If the deletion cleared the
// lookup by identifier alone, the new object would be in the drawing but could not be found.
test('an object that comes back under the identifier of one that goes is found again', async () => {
  const [line] = await draw(1)
  const { attrs } = line
  const back = drawing.createNormalEntity('line', attrs)
  BatchRequestTransaction.syncEntity(drawing, [
    { action: 'create', type: 'line', payload: attrs, entity: back },
    { action: 'destroy', type: 'line', payload: attrs, entity: line },
  ])
  expect(drawing.entities()).toEqual([back])
  expect(drawing.getObject(attrs.id)).toBe(back)
})

// The commit is deliberately not awaited until a line is picked, so the grip is made while the
// group has only its `cid`. When the identifier arrives, the grip must move to it; a second key
// left behind would survive the reset.
test('the grip of a group picked before it has its identifier stays the only one', async () => {
  const t = transaction()
  const lines = [newLine(t), newLine(t, 1)]
  const made = t.newGroup({ name: '', description: '', ids: lines.map((line) => line.cid) })
  const committed = t.commit('group')
  const { selectSet } = drawing
  selectSet.groupSnapDisplayMode = GroupSnapDisplayMode.CenterSnap
  selectSet.addEntity(lines[0])
  expect(made.id).toBeUndefined()
  await committed
  expect([...selectSet.gripPointMap.keys()]).toEqual([made.id])
  selectSet.reset()
  expect(selectSet.gripPointMap.size).toBe(0)
})

// A `cid` in place of an identifier is one kind of report, the hash of another drawing the other.
// Three of the four records name the other hash but two reports of it are expected, so a foreign
// hash isn't reported in every record.
test('identifiers that must not leave are reported', () => {
  const found: string[] = []
  const other = 'b'.repeat(32)
  const item = (type: string, payload: object) => ({
    action: 'create' as const,
    type,
    payload: JSON.stringify(payload),
  })
  const items = [
    item('line', { layerId: 'c12' }),
    item('line', { id: `4:${other}:1` }),
    item('extract', { id: `33:${other}:1`, sourceDrawingId: `3:${other}` }),
    { action: 'destroy' as const, type: 'line', payload: `4:${other}:2` },
  ]
  verifyCommitData(items, drawing, 'PasteCmd', (_, label) => found.push(label))
  expect(found).toEqual(['cid to id', 'hash', 'hash'])
})

// The copy of 14 days stays and that of 16 goes. One without a date goes too, and a key without
// the prefix is left alone whatever it holds.
test('offline copies are kept for 15 days after their last merge', async () => {
  const store = memoryStore()
  const daysAgo = (days: number) => new Date(Date.now() - days * 24 * 3600_000).toISOString()
  await store.set('offline-drawing:a', { id: 'a', last_update: daysAgo(14) })
  await store.set('offline-drawing:b', { id: 'b', last_update: daysAgo(16) })
  await store.set('offline-drawing:c', { id: 'c' })
  await store.set('other', {})
  await cleanOfflineDrawingStorage(store)
  expect(await store.keys()).toEqual(['offline-drawing:a', 'other'])
})
