/*
 * Exercises editing the content of a block in place, against a test server and with one or two
 * headless clients on the same drawing. A typical test builds a drawing with workshop, opens an
 * insertion with startIn, changes the copies that then lie in the drawing, saves or discards, and
 * compares the clients after together has let them catch up. The server, the API service and the
 * notifier are shared by the whole file, and so is told, which collects notices until a test
 * empties it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { apiServiceShape, RestfulApiService } from '#database/api/apiService.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import { createDimAssocInTransactionAndUpdateRelatedEntities } from '#database/entities/dimension/association.ts'
import type { DbDimension } from '#database/entities/dimension/dimension.ts'
import radial from '#database/entities/dimension/radial/feature.ts'
import layout from '#database/entities/layout/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { contentOf, type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { type DbRack, racks } from '#testing/rack.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { BlockEditSession } from './blockEditSession.ts'
import { replaceContent } from './blockLock.ts'

const features = [...dimensionFeatures, radial, layout, symbol, racks]
/**
 * Taken when the module loads, before beforeAll puts the service for the test server in its place,
 * so that afterAll can put it back.
 */
const before = apiServiceShape.service
/**
 * Ids of the notices for the user, from whichever client they come. A test sees what earlier ones
 * have left here unless it empties the list with splice(0) first.
 */
const told: string[] = []
let server: TestServer
let restore: () => void

beforeAll(async () => {
  server = await startTestServer()
  apiServiceShape.service = new RestfulApiService({ gateway: server.url, token: () => server.token })
  restore = setNotifier({ tell: (id) => told.push(id), ask: async () => undefined })
})
afterAll(async () => {
  restore()
  apiServiceShape.service = before
  await server.close()
})

const open = (drawingId: string): Promise<HeadlessClient> =>
  openHeadless({ url: server.url, token: server.token, drawingId, features })

/**
 * Waits until the clients have caught up with each other. The queues are emptied first, because
 * what still waits in them can raise the revision; the highest one is then the goal. With
 * revisions 4 and 3 it polls until both are at 4.
 */
async function together(...clients: HeadlessClient[]): Promise<void> {
  for (const { queue } of clients) await queue.whenEmpty()
  const revision = Math.max(...clients.map(({ drawing }) => drawing.revision))
  await expect.poll(() => clients.map(({ drawing }) => drawing.revision)).toEqual(clients.map(() => revision))
}

/**
 * Rounded to six decimals, as scaling and turning leave small errors. Adding 0 turns -0 into 0,
 * which toEqual would tell apart.
 */
const ends = ({ attrs }: DbEntity) => [attrs.x1, attrs.y1, attrs.x2, attrs.y2].map((n) => Math.round(n * 1e6) / 1e6 + 0)

/** Two people, and a block of two lines that is inserted twice: as it was drawn, and twice as large, turned and moved. */
async function workshop() {
  const { id } = await server.newDrawing()
  const anna = await open(id)
  const lines = [await anna.line(0, 0, 10, 0), await anna.line(0, 5, 10, 5)]
  const t = anna.transaction()
  const { extract, blockReference: first } = createDbExtractInTransaction(
    t,
    { blockName: 'Beam', basePoint: { x: 0, y: 0 }, entities: lines },
    anna.drawing,
  )
  // A point (x, y) of the block lies at (100 - 2y, 2x) here: it is doubled, turned to (-2y, 2x)
  // and moved by 100. The line from (0, 5) to (10, 5) thus runs from (90, 0) to (90, 20).
  // Backwards, (X, Y) becomes (Y / 2, (100 - X) / 2), which gives the numbers expected after
  // editing through this insertion.
  const second = t.newEntity<DbBlockReference>('blockReference', {
    extractId: extract.selId,
    position: { x: 100, y: 0 },
    sx: 2,
    sy: 2,
    rotate: 90,
  })
  await t.commit('block')
  const ben = await open(id)
  return { anna, ben, extract: extract as DbExtract, first: first as DbBlockReference, second }
}

/**
 * Lines that lie in the drawing itself, not those inside definitions. While a block is open its
 * copies are among them; after saving they are gone again.
 */
const drawn = ({ drawing }: HeadlessClient) => drawing.entities().filter(({ typeName }) => typeName === 'line')
/**
 * Gives undefined when the session is refused, for instance because another client has the block
 * open.
 */
const startIn = async ({ drawing }: HeadlessClient, id: string | undefined, more = {}) => {
  const session = new BlockEditSession(drawing)
  const isOpen = await session.start({ reference: drawing.getObject(id) as DbBlockReference, ...more })
  return isOpen ? session : undefined
}

test('what comes into an edited block is open to whatever follows the step, and the rest of the drawing is locked', async () => {
  const { anna, first, second } = await workshop()
  const locked: boolean[] = []
  // A follower sees the pending changes of a step with the entities it creates. Their state is
  // noted at that moment, as it may be different later.
  const look = ({ createItems }: PendingChanges) => {
    for (const made of createItems.values()) if (made instanceof DbEntity) locked.push(made.locked)
  }
  anna.drawing.followers.add(look, 'notes')
  await startIn(anna, first.id)
  await anna.line(0, 9, 10, 9)
  // Two entries come from the lines that are copied in when the block is opened, the third from
  // the line drawn after that.
  expect(locked).toEqual([false, false, false])
  expect(second.locked).toBe(true)
})

test('a new attribute begins with its value in every insertion, also on sheets; values of others stay', async () => {
  const { anna, ben, first, second, extract } = await workshop()
  const t = anna.transaction()
  const layout = t.newLayout('A3')
  const onSheet = t.newEntity<DbBlockReference>('blockReference', {
    parent_id: layout.selId,
    extractId: extract.selId,
    position: { x: 0, y: 0 },
    edit: { SCALE: '1:50' },
  })
  await t.commit('insert')
  const session = (await startIn(anna, first.id)) as BlockEditSession
  const change = anna.transaction()
  // SHEET is new to the insertions. SCALE has a value of its own on the sheet already, which the
  // 1:100 from the attribute must not overwrite.
  for (const [name, format] of Object.entries({ SHEET: 'Plan', SCALE: '1:100' }))
    change.newEntity('annotation', { name, format, position: { x: 0, y: 0 } })
  await change.commit('attributes')
  await session.save()
  await together(anna, ben)
  const values = () =>
    [first, second, onSheet].map(({ id }) => (ben.drawing.getObject(id) as DbBlockReference).attrs.edit)
  const usual = { SHEET: 'Plan', SCALE: '1:100' }
  expect(values()).toEqual([usual, usual, { SHEET: 'Plan', SCALE: '1:50' }])
  await anna.undo()
  await together(anna, ben)
  expect(values()).toEqual([{}, {}, { SCALE: '1:50' }])
})

test('dimensions on lines of a block tell their new length when it is saved, at every insertion', async () => {
  const { anna, ben, first, second } = await workshop()
  const t = anna.transaction()
  const p = (x: number, y: number) => ({ x, y })
  const measured = [
    { insertion: first, from: p(0, 5), to: p(10, 5) },
    // Twice as large, and turned by a quarter.
    { insertion: second, from: p(90, 0), to: p(90, 20) },
  ]
  const dimensions = measured.map(({ insertion, from, to }) => {
    const ends = { linePoint1: from, linePoint2: to, dimLinePoint: to }
    const dimension = t.newEntity<DbDimension>('alignedDimension', ends)
    // Both ends of the dimension are tied to the insertion, not to a line inside the block, so the
    // new length has to be found through the insertion.
    const refs = [0, 1].map(() => ({ assocIds: [insertion.selId] }))
    createDimAssocInTransactionAndUpdateRelatedEntities(dimension, [insertion], t, refs)
    return dimension
  })
  await t.commit('measure')
  const session = (await startIn(anna, first.id)) as BlockEditSession
  const [, upper] = drawn(anna)
  const change = anna.transaction()
  // In the first insertion, block and drawing coordinates agree. The line grows from 10 to 16,
  // which the second insertion shows at double size as 32.
  upper.replaceAttrs({ ...upper.attrs, x2: 16 })
  change.updateEntity(upper)
  await change.commit('change')
  await session.save()
  await together(anna, ben)
  const lengths = ({ drawing }: HeadlessClient) =>
    dimensions.map(({ id }) =>
      Math.round(Number((drawing.getObject(id) as DbDimension).getPropertyByKey('measurement'))),
    )
  expect([anna, ben].map(lengths)).toEqual([
    [16, 32],
    [16, 32],
  ])
  await anna.undo()
  expect(lengths(anna)).toEqual([10, 20])
  for (const client of [anna, ben]) client.close()
})

test('what was measured in an open block names nothing afterwards that only this window knows', async () => {
  const { anna, ben, first, extract } = await workshop()
  const session = (await startIn(anna, first.id)) as BlockEditSession
  const [lower] = drawn(anna)
  const t = anna.transaction()
  const ends = { linePoint1: { x: 0, y: 0 }, linePoint2: { x: 10, y: 0 }, dimLinePoint: { x: 10, y: -3 } }
  const dimension = t.newEntity<DbDimension>('alignedDimension', ends)
  // The dimension is tied to a copy, whose id is known to this client alone. Stored with the
  // block, that id would point at nothing for the other client, so reactorIds has to be empty in
  // the end.
  const refs = [0, 1].map(() => ({ assocIds: [lower.selId] }))
  createDimAssocInTransactionAndUpdateRelatedEntities(dimension, [lower], t, refs)
  await t.commit('measure')
  await session.save()
  await together(anna, ben)
  const inside = (ben.drawing.getObject(extract.id) as DbExtract).entities()
  expect(inside.map(({ typeName, attrs }) => [typeName, attrs.reactorIds ?? []])).toEqual([
    ['line', []],
    ['line', []],
    ['alignedDimension', []],
  ])
  for (const client of [anna, ben]) client.close()
})

test('the radius of a circle in a block is told anew when the block is saved', async () => {
  const { anna, first, second } = await workshop()
  const session = (await startIn(anna, first.id)) as BlockEditSession
  const draw = anna.transaction()
  draw.newEntity('circle', { cx: 5, cy: 2, radius: 1 })
  await draw.commit('draw')
  await session.save()

  const t = anna.transaction()
  // The centre (5, 2) lies at (100 - 2 * 2, 2 * 5) = (96, 10) in the second insertion, and the
  // point (6, 2) on the circle at (96, 12).
  const measured = [
    { insertion: first, center: { x: 5, y: 2 }, chordPoint: { x: 6, y: 2 } },
    { insertion: second, center: { x: 96, y: 10 }, chordPoint: { x: 96, y: 12 } },
  ]
  const dimensions = measured.map(({ insertion, center, chordPoint }) => {
    const dimension = t.newEntity<DbDimension>('radialDimension', { center, chordPoint })
    const refs = [{ assocIds: [insertion.selId] }]
    createDimAssocInTransactionAndUpdateRelatedEntities(dimension, [insertion], t, refs)
    return dimension
  })
  await t.commit('measure')
  const again = (await startIn(anna, first.id)) as BlockEditSession
  const circle = anna.drawing.entities().find(({ typeName }) => typeName === 'circle') as DbEntity
  const change = anna.transaction()
  // The centre moves to (4, 2) and the point on the circle to (5.5, 2), which rounds to 6 in the
  // first insertion. In the second they lie at (96, 8) and (96, 11).
  circle.replaceAttrs({ ...circle.attrs, cx: 4, radius: 1.5 })
  change.updateEntity(circle)
  await change.commit('change')
  await again.save()
  const told = dimensions.map(({ attrs: { center, chordPoint } }) =>
    [center, chordPoint].flatMap(({ x, y }) => [x, y].map(Math.round)),
  )
  expect(told).toEqual([
    [4, 2, 6, 2],
    [96, 8, 96, 11],
  ])
  anna.close()
})

test('what is drawn in an open block is in all its insertions once it is saved, as one step', async () => {
  const { anna, ben, extract, first: other, second } = await workshop()
  const atFirst = contentOf(anna.drawing)
  const revision = ben.drawing.revision
  const session = (await startIn(anna, second.id)) as BlockEditSession
  expect(drawn(anna).map(ends)).toEqual([
    [100, 0, 100, 20],
    [90, 0, 90, 20],
  ])
  // The insertion being edited is hidden, since its copies take its place; the other one stays
  // visible but locked.
  const [kept, gone] = drawn(anna)
  // Everything else is shut meanwhile.
  expect([kept.locked, other.locked, other.display, second.display]).toEqual([false, true, true, false])
  expect(await startIn(ben, second.id)).toBeUndefined()
  expect(told.splice(0)).toEqual(['tips.blockEditError'])

  const t = anna.transaction()
  t.destroyEntity(gone)
  // Two units up in the drawing are one unit along x in the block, so the line is stored from (1,
  // 0) to (11, 0). The circle goes from radius 4 to 2, with its centre at the origin.
  kept.translate?.({ x: 0, y: 2 })
  t.updateEntity(kept)
  t.newEntity('circle', { cx: 100, cy: 0, radius: 4 })
  await t.commit('change')
  await anna.undo()
  await anna.redo()
  // The steps inside the session, undo and redo included, stay with this client: the revision of
  // the other one must not move before the save.
  await ben.queue.whenEmpty()
  expect(ben.drawing.revision).toBe(revision)

  // Read before saving, because the changed line has to keep the id it had in the definition
  // rather than return as a new entity.
  const [line] = extract.entities()
  await session.save()
  await together(anna, ben)
  expect(drawn(anna)).toEqual([])
  for (const { drawing } of [anna, ben]) {
    const [first, round, ...others] = (drawing.getObject(extract.id) as DbExtract).entities()
    expect([first.id, ends(first), others]).toEqual([line.id, [1, 0, 11, 0], []])
    expect([round.attrs.cx, round.attrs.cy, round.attrs.radius].map((n) => Math.round(n * 1e6) / 1e6 + 0)).toEqual([
      0, 0, 2,
    ])
  }
  expect(contentOf(ben.drawing)).toEqual(contentOf(anna.drawing))
  // The lock may be released a little after the save, hence the polling. The session that succeeds
  // is discarded, so that it doesn't hold the block.
  await expect.poll(() => startIn(ben, second.id)).toBeTruthy()
  await BlockEditSession.of(ben.drawing)?.discard()

  // One undo is enough for the whole session, however many steps it had.
  await anna.undo()
  await together(anna, ben)
  expect(contentOf(anna.drawing)).toEqual(atFirst)
  expect(contentOf(ben.drawing)).toEqual(atFirst)
})

test('a block that is left without saving leaves the drawing as it was, new layers included', async () => {
  const { anna, ben, first } = await workshop()
  const atFirst = contentOf(anna.drawing)
  const tables = () => {
    const { layers, extracts, dataStore } = anna.drawing
    // Whatever is left of the copies would keep the layers on which it lies.
    const there = [...dataStore.objects()].filter((object) => !object.isDestroyed())
    return [layers.length, extracts.length, anna.drawing.entities().length, there.length]
  }
  const counted = tables()
  // Noted before the session, since discarding must not leave a step that could be undone.
  const { canUndo } = anna.drawing.operationHistory
  const session = (await startIn(anna, first.id)) as BlockEditSession
  const zero = anna.drawing.layers[0]
  const t = anna.transaction()
  const layer = t.newLayer({ name: 'Bolts' })
  t.newEntity('line', { x1: 0, y1: 0, x2: 1, y2: 1, layerId: layer?.selId })
  t.newEntity('rack', { position: { x: 5, y: 5 }, layerId: layer?.selId })
  zero.updateAttrs((draft) => {
    draft.color = '3'
  })
  t.updateEntity(zero)
  await t.commit('more')
  expect(session.isChanged).toBe(true)
  await session.discard()
  expect([contentOf(anna.drawing), tables()]).toEqual([atFirst, counted])
  expect(anna.drawing.operationHistory.canUndo).toBe(canUndo)
  // What comes next brings nothing of it along.
  await anna.line(7, 7, 8, 8)
  await together(anna, ben)
  expect(contentOf(ben.drawing)).toEqual(contentOf(anna.drawing))
  // The layer Bolts was discarded, so the commit that follows must not carry it to the other
  // client.
  expect(ben.drawing.layers).toHaveLength(counted[0])
})

test('what a colleague does to the same parts meanwhile stays, and comes into no other block', async () => {
  const { anna, ben, extract, second } = await workshop()
  const session = (await startIn(anna, second.id)) as BlockEditSession
  const [part] = drawn(anna)
  part.translate?.({ x: 0, y: 2 })
  const t = anna.transaction()
  t.updateEntity(part)
  await t.commit('move')

  // The definition's own version of the line that is being moved as a copy. The save has to merge
  // the two changes: the move from one side, the colour from the other.
  const [his] = (ben.drawing.getObject(extract.id) as DbExtract).entities()
  const paint = ben.transaction()
  his.replaceAttrs({ ...his.attrs, color: '#00ff00' })
  paint.updateEntity(his)
  await paint.commit('paint')
  await ben.line(50, 50, 60, 60)
  await expect.poll(() => drawn(anna)).toHaveLength(3)
  // It stands outside the open block.
  expect(
    drawn(anna)
      .filter(({ locked }) => locked)
      .map(ends),
  ).toEqual([[50, 50, 60, 60]])
  await session.save()
  await together(anna, ben)
  // This entity was fetched before the save and is read again here, so the save has to change it
  // in place, not put another in its stead. The one line left in the drawing is the colleague's.
  expect([ends(his), his.attrs.color, drawn(anna).length]).toEqual([[1, 0, 11, 0], '#00ff00', 1])
  expect(contentOf(ben.drawing)).toEqual(contentOf(anna.drawing))
})

test('objects with parameters and layers that are new in a block arrive with it', async () => {
  const { anna, ben, extract, first } = await workshop()
  const session = (await startIn(anna, first.id)) as BlockEditSession
  const t = anna.transaction()
  const layer = t.newLayer({ name: 'Shelves' })
  t.newEntity('rack', { position: { x: 5, y: 5 }, layerId: layer?.selId })
  const [zero] = anna.drawing.layers
  const { color } = zero.attrs
  zero.replaceAttrs({ ...zero.attrs, color: '3' })
  t.updateEntity(zero)
  await t.commit('rack')
  await session.save()
  await together(anna, ben)
  const [, , rack] = (ben.drawing.getObject(extract.id) as DbExtract).entities()
  expect([rack.attrs.customType, rack.layer?.name, ben.drawing.layers[0].attrs.color]).toEqual(['rack', 'Shelves', '3'])
  await anna.undo()
  // Undo removes the new layer along with the content and gives the old layer its colour back.
  expect([zero.attrs.color, anna.drawing.layers]).toEqual([color, [zero]])
  await anna.redo()
  await together(anna, ben)
  expect(contentOf(ben.drawing)).toEqual(contentOf(anna.drawing))

  const again = (await startIn(anna, first.id)) as BlockEditSession
  // The copy in the drawing is another object than the rack in the definition, so it is looked up
  // by its type.
  const copy = anna.drawing.entities().find(({ attrs }) => attrs.customType === 'rack') as DbRack
  copy.updateCustomedProps((props) => {
    props.shelves = 5
  })
  const more = anna.transaction()
  more.updateEntity(copy)
  await more.commit('shelves')
  await again.save()
  await together(anna, ben)
  const changed = ben.drawing.getObject(rack.id) as DbRack
  // The parameter and the look made from it have to agree: five shelves, five entities.
  expect([changed.customedProps.shelves, changed.extract().entities().length]).toEqual([5, 5])
  expect(contentOf(ben.drawing)).toEqual(contentOf(anna.drawing))
  // A client that opens the drawing afresh shows that the server has stored the same content.
  expect(contentOf((await open(anna.drawing.id as string)).drawing)).toEqual(contentOf(anna.drawing))
})

test('undo and redo give objects with parameters their look in an open block, too', async () => {
  const { anna, extract, first } = await workshop()
  const make = anna.transaction()
  make.newEntity('rack', { parent_id: extract.selId, position: { x: 5, y: 5 } })
  await make.commit('rack')
  await startIn(anna, first.id)
  const rack = anna.drawing.entities().find(({ attrs }) => attrs.customType === 'rack') as DbRack
  const looks = [rack.isWhole]
  const change = async (fill: () => void) => {
    const t = anna.transaction()
    fill()
    t.updateEntity(rack)
    await t.commit('change')
    looks.push(rack.isWhole)
  }
  await change(() => rack.updateCustomedProps((props) => void (props.shelves = 5)))
  await change(() => rack.translate({ x: 1, y: 1 }))
  // After two changes, these go back twice, forward once and back again. They are called detached
  // from their client, so undo and redo must not rely on this.
  for (const again of [anna.undo, anna.undo, anna.redo, anna.undo]) {
    await again()
    looks.push(rack.isWhole)
  }
  // One look at the start, two after the changes and four from undo and redo. Comparing whole
  // lists shows which of them failed.
  expect(looks).toEqual(looks.map(() => true))
})

test('an insertion of a library symbol becomes a block of the drawing when it was changed', async () => {
  const { id } = await server.newDrawing()
  const symbolId = `s:1:${'b'.repeat(32)}`
  const record = {
    id: symbolId,
    layers: [{ name: 'Glass', color: '4' }],
    nestedEntities: [
      { typeName: 'line', x1: 0, y1: 0, x2: 5, y2: 0, layerId: 'Glass' },
      { typeName: 'line', x1: 0, y1: 1, x2: 5, y2: 1, layerId: 'Glass' },
    ],
  }
  await server.ask(symbolEndpoints.saveSymbols, { body: [record] })
  const anna = await open(id)
  anna.drawing.addSymbol(symbolId, record)
  const t = anna.transaction()
  const window = t.newEntity<DbBlockReference>('blockReference', { symbolId, position: { x: 10, y: 0 } })
  const measured = { linePoint1: { x: 10, y: 1 }, linePoint2: { x: 15, y: 1 }, dimLinePoint: { x: 15, y: 3 } }
  const dimension = t.newEntity<DbDimension>('alignedDimension', measured)
  const refs = [0, 1].map(() => ({ assocIds: [window.selId] }))
  createDimAssocInTransactionAndUpdateRelatedEntities(dimension, [window], t, refs)
  await t.commit('symbol')

  const untouched = (await startIn(anna, window.id, { name: 'Window' })) as BlockEditSession
  expect(drawn(anna).map((entity) => [ends(entity), entity.layer?.name])).toEqual([
    [[10, 0, 15, 0], 'Glass'],
    [[10, 1, 15, 1], 'Glass'],
  ])
  // Saved without a change, the insertion goes on using the symbol, and no block named Window
  // comes into being.
  await untouched.save()
  expect([window.attrs.symbolId, anna.drawing.extracts, drawn(anna)]).toEqual([symbolId, [], []])

  // What the user didn't choose belongs to the new block as well.
  const only = new Set([window.definitionEntities()[0].selId])
  const session = (await startIn(anna, window.id, { name: 'Window', only })) as BlockEditSession
  await anna.line(10, 5, 15, 5)
  // Second in the list, hence the line at y = 1, although the set holds just the other one. Its
  // new end at 18 is 8 away from the insertion at x = 10, which gives (8, 1) in the block.
  const [, upper] = drawn(anna)
  const change = anna.transaction()
  upper.replaceAttrs({ ...upper.attrs, x2: 18 })
  change.updateEntity(upper)
  await change.commit('change')
  await session.save()
  const saved = await open(id)
  expect(saved.drawing.getObject(dimension.id)?.attrs.linePoint2).toEqual({ x: 18, y: 1 })
  const reference = saved.drawing.getObject(window.id) as DbBlockReference
  expect([reference.attrs.symbolId, reference.extract().attrs.name]).toEqual([undefined, 'Window'])
  expect(reference.definitionEntities().map(ends)).toEqual([
    [0, 0, 5, 0],
    [0, 1, 8, 1],
    [0, 5, 5, 5],
  ])
})

test('blocks that are made in an open block, blocks inside others and blocks on sheets', async () => {
  const { anna, ben, extract, first } = await workshop()
  const session = (await startIn(anna, first.id)) as BlockEditSession
  const [line] = drawn(anna)
  const t = anna.transaction()
  const { blockReference: inner } = createDbExtractInTransaction(
    t,
    { blockName: 'Bolt', basePoint: { x: 0, y: 0 }, entities: [line] },
    anna.drawing,
  )
  await t.commit('bolt')
  await session.save()
  await together(anna, ben)
  const bolt = (ben.drawing.getObject(extract.id) as DbExtract).entities().find((e) => e.typeName === 'blockReference')
  // The insertion of Bolt is stored under another id than the one it had in the session; its name
  // shows that it still belongs to the right block.
  expect([bolt?.id === inner?.id, (bolt as DbBlockReference).extract().attrs.name]).toEqual([false, 'Bolt'])
  expect(contentOf(ben.drawing)).toEqual(contentOf(anna.drawing))

  // Through the second insertion, which is twice as large and turned.
  const outer = anna.drawing.entities().find((e) => e.attrs.rotate === 90) as DbBlockReference
  const nested = outer.definitionEntities().find((e) => e.typeName === 'blockReference')
  // The nested insertion lies in a definition that is inserted more than once, so the outer
  // insertion is passed along to tell where the content stands in the drawing.
  const inside = (await startIn(anna, nested?.id, { within: [outer] })) as BlockEditSession
  expect(drawn(anna).map(ends)).toEqual([[100, 0, 100, 20]])
  // By the reverse conversion, (100, 0) becomes (0, 0) and (96, 0) becomes (0, 2), the ends that
  // are expected in Bolt.
  await anna.line(100, 0, 96, 0)
  await inside.save()
  await together(anna, ben)
  const [, added] = ben.drawing.extracts.flatMap((e) => (e.attrs.name === 'Bolt' ? (e as DbExtract).entities() : []))
  expect(ends(added)).toEqual([0, 0, 0, 2])

  const onSheet = anna.transaction()
  const sheet = onSheet.newLayout('A3')
  const title = onSheet.newEntity('blockReference', {
    extractId: extract.selId,
    position: { x: 0, y: 0 },
    parent_id: sheet.selId,
  })
  await onSheet.commit('sheet')
  // Makes the sheet the active space, so that the new line is drawn there beside the content of
  // the block.
  anna.drawing.activeLayoutIndex = 0
  const paper = (await startIn(anna, title.id)) as BlockEditSession
  await anna.line(0, 9, 9, 9)
  const [layout] = anna.drawing.layouts
  // The title insertion is locked. The three open entities are the remaining line, the insertion
  // of Bolt and the line just drawn.
  expect(layout.entities().map(({ locked }) => locked)).toEqual([true, false, false, false])
  await paper.save()
  await together(anna, ben)
  expect(layout.entities()).toEqual([title])
  expect(contentOf(ben.drawing)).toEqual(contentOf(anna.drawing))
})

test('blocks that colleagues have put into each other can still be edited', async () => {
  const { anna, extract, first } = await workshop()
  const t = anna.transaction()
  const outside = t.newEntity('line', { x1: 0, y1: 0, x2: 5, y2: 5 })
  const options = { blockName: 'Bolt', basePoint: { x: 0, y: 0 }, entities: [outside] }
  const { extract: bolt } = createDbExtractInTransaction(t, options, anna.drawing)
  const position = { x: 3, y: 3 }
  // Beam gets an insertion of Bolt, and Bolt one of Beam. Code that follows insertions downwards
  // without noting where it has been wouldn't come to an end here.
  t.newEntity('blockReference', { extractId: bolt.selId, position, parent_id: extract.selId })
  t.newEntity('blockReference', { extractId: extract.selId, position, parent_id: bolt.selId })
  await t.commit('both')
  const session = (await startIn(anna, first.id)) as BlockEditSession
  await anna.line(0, 9, 9, 9)
  await session.save()
  // The two lines from the start and the new one; the filter leaves the insertion of Bolt out.
  expect(extract.entities().filter(({ typeName }) => typeName === 'line')).toHaveLength(3)
})

test('a block gets no other content while somebody edits it; what was lost all the same comes back when it is saved', async () => {
  const { anna, ben, extract, second } = await workshop()
  const his = ben.drawing.getObject(extract.id) as DbExtract
  // Called directly, this goes past the lock that replaceContent heeds. The test needs both ways.
  const empty = () => {
    const t = ben.transaction()
    for (const entity of [...his.entities()]) t.destroyEntity(entity)
    return t.commit('replace')
  }
  const session = (await startIn(anna, second.id)) as BlockEditSession
  const [part] = drawn(anna)
  part.translate?.({ x: 0, y: 2 })
  const t = anna.transaction()
  t.updateEntity(part)
  await t.commit('move')

  await replaceContent(ben.drawing, his.selId, empty)
  expect([told.splice(0), his.entities().length]).toEqual([['tips.blockEditError'], 2])
  // Without a connection he can't be told.
  await empty()
  await expect.poll(() => extract.entities()).toEqual([])
  await session.save()
  await together(anna, ben)
  // The moved line comes back because it was changed in the session. The second line, which was
  // left alone there, stays deleted.
  expect(his.entities().map(ends)).toEqual([[1, 0, 11, 0]])
  expect(contentOf(ben.drawing)).toEqual(contentOf(anna.drawing))
  // The block is free again.
  await expect.poll(async () => replaceContent(ben.drawing, his.selId, empty).then(() => his.entities())).toEqual([])
  // Attempts that were refused during the polling may have left notices, which later tests would
  // find.
  told.splice(0)
  await expect.poll(() => startIn(anna, second.id)).toBeTruthy()
})

test('whoever edits a block that a colleague takes away hears of it, and keeps what he has drawn', async () => {
  const { anna, ben, extract, first } = await workshop()
  const session = (await startIn(anna, first.id)) as BlockEditSession
  await anna.line(0, 9, 10, 9)
  told.splice(0)
  const t = ben.transaction()
  // The insertions go as well as the definition, so the session has neither to return to. The list
  // is copied first, as destroying may change it.
  for (const insertion of [...ben.drawing.entities()]) t.destroyEntity(insertion)
  t.destroyEntity(ben.drawing.getObject(extract.id) as DbExtract)
  await t.commit('undo')
  await expect.poll(() => told).toEqual(['tips.block.deletedMeanwhile'])

  await session.save()
  await together(anna, ben)
  // Here the whole block is restored, its unchanged lines included, whereas a block that had
  // merely been emptied got just the changed line back.
  const [block] = ben.drawing.extracts as DbExtract[]
  expect([block.attrs.name, block.entities().map(ends)]).toEqual([
    'Beam',
    [
      [0, 0, 10, 0],
      [0, 5, 10, 5],
      [0, 9, 10, 9],
    ],
  ])
  expect(contentOf(ben.drawing)).toEqual(contentOf(anna.drawing))
  expect(told).toHaveLength(1)
})

test('a dimension in a block goes on measuring the line beside it: when the block is edited, and when it is exploded', async () => {
  const { id } = await server.newDrawing()
  const anna = await open(id)
  const line = await anna.line(0, 0, 4000, 0)
  const t = anna.transaction()
  const points = { linePoint1: { x: 0, y: 0 }, linePoint2: { x: 4000, y: 0 }, dimLinePoint: { x: 4000, y: 500 } }
  const dimension = t.newEntity<DbDimension>('alignedDimension', points)
  const refs = [0, 1].map(() => ({ assocIds: [line.selId] }))
  createDimAssocInTransactionAndUpdateRelatedEntities(dimension, [line], t, refs)
  await t.commit('measure')
  const make = anna.transaction()
  const options = { blockName: 'Beam', basePoint: { x: 0, y: 0 }, entities: [line, dimension] }
  const { blockReference } = createDbExtractInTransaction(make, options, anna.drawing)
  await make.commit('block')
  // Looks the line up with each call, because it is the copy in the open block the first time and
  // a part of the exploded block the second.
  const pull = async (x2: number) => {
    const change = anna.transaction()
    const [pulled] = drawn(anna)
    pulled.replaceAttrs({ ...pulled.attrs, x2 })
    change.updateEntity(pulled)
    await change.commit('pull')
  }
  const lengthIn = (entities: DbEntity[]) =>
    (entities.find((one) => one.isDimension) as DbDimension).toGeoDimension().getMeasurement()

  const session = (await startIn(anna, blockReference?.id)) as BlockEditSession
  await pull(5000)
  expect(lengthIn(anna.drawing.entities())).toBe(5000)
  await session.save()
  const ben = await open(id)
  const [shown] = ben.drawing.entities() as DbBlockReference[]
  expect(lengthIn(shown.entities())).toBe(5000)

  const explode = anna.transaction()
  // The parts are added while the insertion stays in the drawing. The dimension among them has to
  // follow the new line, not the one in the definition.
  for (const part of blockReference?.explodeModel() ?? []) explode.newEntityByDbModel(part)
  await explode.commit('explode')
  await pull(6000)
  expect(lengthIn(anna.drawing.entities())).toBe(6000)
})

test('undo in an open block takes back what was done there, and no stored step of the same name', async () => {
  const { anna, first } = await workshop()
  const draw = async (y: number) => {
    const t = anna.transaction()
    t.newEntity('line', { x1: 0, y1: y, x2: 10, y2: y })
    await t.commit('draw')
  }
  // This step and the one in the session are both committed as 'draw', so an undo that went by the
  // name could hit the wrong one.
  await draw(50)
  const session = (await startIn(anna, first.id)) as BlockEditSession
  await draw(9)
  await anna.undo()
  // The line at 50 is still there, the one at 9 is gone, and those at 0 and 5 are the copies.
  expect(drawn(anna).map(({ attrs }) => attrs.y1)).toEqual([50, 0, 5])
  await session.discard()
  anna.close()
})

test('what is drawn in an open block stands where it was drawn, though a colleague moves the insertion meanwhile', async () => {
  const { anna, ben, extract, first } = await workshop()
  const session = await startIn(anna, first.id)
  const drawing = anna.transaction()
  drawing.newEntity('line', { x1: 0, y1: 8, x2: 10, y2: 8 })
  await drawing.commit('line')
  const moving = ben.transaction()
  const insertion = ben.drawing.getObject(first.id) as DbBlockReference
  insertion.translate({ x: 300, y: 0 })
  moving.updateEntity(insertion)
  await moving.commit('move')
  // The move has to reach the editing client before it saves, or the case wouldn't come up. Its
  // revision is therefore awaited separately.
  await together(ben)
  await expect.poll(() => anna.drawing.revision).toBe(ben.drawing.revision)
  await session?.save()
  await together(anna, ben)
  const block = ben.drawing.getObject(extract.id) as DbExtract
  // Had the line been converted back by the moved position of the insertion, it would run from
  // (-300, 8) to (-290, 8).
  expect(block.entities().map(ends)).toContainEqual([0, 8, 10, 8])
  for (const one of [anna, ben]) one.close()
})
