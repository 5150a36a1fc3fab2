/*
 * Checks how steps sent to a drawing are stored, answered, repeated and refused, by talking to a
 * running server through its endpoints. One server serves all tests, and each test makes a drawing
 * of its own, so none depends on what another left in a drawing. Usually a test commits items,
 * looks at the answer, and then loads the drawing again to compare what was really stored. Two
 * tests also open the server's data directory a second time, to set small limits for the log or to
 * make the database fail. Whatever they leave in that database is met by the tests that follow.
 */
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { settingEndpoints } from '#common/protocol/settings.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { MATRIX_PATCH_CODE, STEPS_CODE, TypeEnum } from '#common/objectTypes.ts'
import type { BatchItem, StoredRecord } from '#common/protocol/records.ts'
import { BatchLog } from './batchLog.ts'
import { Batches } from './batches.ts'
import { openServices } from './services.ts'
import { startTestServer, type TestDrawing, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

/**
 * Gives the whole record, so the same call serves as what is sent and as what is expected after
 * loading. The height `y` tells one version of a line from another.
 */
const lineAt = (id: string, y: number, more = {}): StoredRecord => ({ id, x1: 0, y1: y, x2: 10, y2: y, ...more })
const create = (payload: StoredRecord): BatchItem => ({ action: 'create', type: TypeEnum.line, payload })
const update = (payload: StoredRecord): BatchItem => ({ action: 'update', type: TypeEnum.line, payload })
/**
 * Unlike the other two, a deletion carries the bare identifier as its payload, not a record.
 */
const destroy = (payload: string): BatchItem => ({ action: 'destroy', type: TypeEnum.line, payload })

/**
 * The identifiers in `objects` come in the order given here, so the first is the line at height 1
 * and the second the one at height 2.
 */
const twoLines = () =>
  server.newDrawing([
    { typeName: 'line', x1: 0, y1: 1, x2: 10, y2: 1 },
    { typeName: 'line', x1: 0, y1: 2, x2: 10, y2: 2 },
  ])

/** The drawing's own record, and its lines by identifier. */
async function load(drawing: TestDrawing) {
  const { body } = await server.ask(drawingEndpoints.loadDrawing, { path: { id: drawing.id } })
  // The stream holds one JSON text per line, with the drawing's own record first and its objects
  // after it.
  const [record, ...objects] = String(body)
    .trim()
    .split('\n')
    .map((line): StoredRecord => JSON.parse(line))
  // The type is the first part of an identifier. The filter is needed because even a new drawing
  // holds other objects, such as its layer.
  const lines = objects.filter(({ id }) => id.startsWith(`${TypeEnum.line}:`))
  return { record, lines: new Map(lines.map((line) => [line.id, line])) }
}

test('a new drawing has the layer that everything is drawn on', async () => {
  const { body: drawing } = await server.ask(drawingEndpoints.createDrawing, { body: { name: 'Roof' } })
  const { body } = await server.ask(drawingEndpoints.loadDrawing, { path: { id: drawing.id } })
  const [, layer] = String(body).trim().split('\n')
  expect(JSON.parse(layer)).toMatchObject({ parent_id: drawing.id, name: '0', isCurrentLayer: true })
})

test('a batch is applied in order, keeps unknown fields and raises the revision', async () => {
  const drawing = await twoLines()
  const [first, second] = drawing.objects
  const before = (await load(drawing)).record
  // The order matters for the first two items, which name the same object: deleting empties its
  // record and creating fills it again, while the reverse would leave one line. The last one
  // deletes an index that has no row, which changes nothing and, unlike an update of such an
  // object, is not refused.
  const { body } = await server.commit(drawing.id, [
    destroy(first),
    create(lineAt(first, 7, { plugin: { depth: 3 } })),
    update(lineAt(second, 8)),
    destroy(`${TypeEnum.line}:${drawing.id.split(':')[1]}:999`),
  ])

  const { record, lines } = await load(drawing)
  expect([...lines.values()]).toEqual([lineAt(first, 7, { plugin: { depth: 3 } }), lineAt(second, 8)])
  expect(body.revision).toBe((before.revision as number) + 1)
  // Times in ISO form sort as text in the order of time. A step gets at least the previous time
  // plus one millisecond, so this holds even when both fall into the same one.
  expect(body.lastUpdate > (before.lastUpdate as string)).toBe(true)
  expect([record.revision, record.lastUpdate]).toEqual([body.revision, body.lastUpdate])
})

// Index 4711 is near enough to the indexes handed out to pass the check of its range, and is
// refused because the update finds no row, not even a deleted one. An identifier without an index
// stands for the drawing itself, which can be updated but not deleted.
test.each([
  { of: 'an object that never was', status: 422, bad: (hash: string) => update(lineAt(`4:${hash}:4711`, 1)) },
  {
    of: 'an object far above all others',
    status: 422,
    // 2 ** 49 lies far beyond the next index plus 1,000,000, where `placesIn` stops. Were it
    // stored, the next index would be raised above it, and numbering would go on from there.
    bad: (hash: string) => create(lineAt(`4:${hash}:${2 ** 49}`, 1)),
  },
  { of: 'an object of another drawing', status: 422, bad: () => create(lineAt(`4:${'ab'.repeat(16)}:1`, 1)) },
  { of: 'an object without a name', status: 400, bad: () => create({} as StoredRecord) },
  { of: 'the drawing itself', status: 422, bad: (hash: string) => destroy(`3:${hash}`) },
])('a batch that changes $of is refused as a whole', async ({ status, bad }) => {
  const drawing = await twoLines()
  const before = await load(drawing)
  // The valid deletion comes first, so a refusal of the second item while the batch is applied has
  // to undo a change already made.
  const reply = await server.commit(drawing.id, [destroy(drawing.objects[0]), bad(drawing.id.split(':')[1])])
  expect(reply.status).toBe(status)
  expect(reply.body).toMatchObject({ error: { message: expect.any(String) }, fieldErrors: expect.any(Array) })
  // This compares the drawing's record too, so neither the revision nor the time of the last
  // change may have moved.
  expect(await load(drawing)).toEqual(before)
})

test('an answer with changes alone leaves out what was stored as it came', async () => {
  const drawing = await twoLines()
  const renamed: BatchItem = { action: 'update', type: TypeEnum.drawing, payload: { id: drawing.id, name: 'New name' } }
  const batch = [update(lineAt(drawing.objects[0], 5)), renamed]
  // With `changed` the sender gets back what differs from what it sent. The line is stored as it
  // came, but the drawing's record is put together anew by the server, so that item remains in the
  // answer.
  const headers = { answer: 'changed', 'batch-id': 'two' }
  const { body } = await server.commit(drawing.id, batch, { headers })
  expect(body.content.map(({ type }) => type)).toEqual([TypeEnum.drawing])
  const again = await server.commit(drawing.id, batch, { headers })
  // The repetition is answered from the log, and there both items are told, although the same
  // header was sent.
  expect(again.body.content).toHaveLength(2)
  expect((await load(drawing)).lines.get(drawing.objects[0])).toEqual(lineAt(drawing.objects[0], 5))
})

test('what an undo tells of later steps is handed on, and neither stored nor a use of what it names', async () => {
  const drawing = await server.newDrawing([{ typeName: 'layer', name: 'Walls' }])
  const [layer] = drawing.objects
  // The payload mentions the layer, but as news about another step. Such an item goes into the
  // content of the batch without any object being written.
  const told = { id: 'steps', revision: 1, changes: [{ id: 'x', before: { layerId: layer } }] }
  const before = await load(drawing)
  const revision = before.record.revision as number
  expect((await server.commit(drawing.id, [{ action: 'update', type: STEPS_CODE, payload: told }])).status).toBe(200)
  const { body } = await server.ask(batchEndpoints.batchesAfter, {
    path: { id: drawing.id },
    query: { after: revision },
  })
  expect(body[0].content.map(({ payload }) => JSON.parse(payload))).toEqual([told])
  expect((await load(drawing)).lines).toEqual(before.lines)
  // The sender claims to know the drawing as it was before the step above, so that step counts as
  // missed and is compared with the deletion. Had the mention of the layer been taken for a use,
  // the answer would say `overtaken` and the layer would stay.
  const headers = { revision: String(revision), overtaken: 'tell' }
  const gone: BatchItem = { action: 'destroy', type: TypeEnum.layer, payload: layer }
  expect((await server.commit(drawing.id, [gone], { headers })).body.overtaken).toBeUndefined()
})

test('a repeated batch is answered again and not applied again', async () => {
  const drawing = await twoLines()
  const [first] = drawing.objects
  const headers = { 'batch-id': 'one' }
  const answer = await server.commit(drawing.id, [update(lineAt(first, 5))], { headers })
  await server.commit(drawing.id, [update(lineAt(first, 6))])
  // The name of the batch is looked up before anything is applied, and the whole reply is the same
  // as the first, with its old revision.
  expect(await server.commit(drawing.id, [update(lineAt(first, 5))], { headers })).toEqual(answer)
  const { record, lines } = await load(drawing)
  // A height of 5 would mean that the repetition was written over the later step.
  expect(lines.get(first)?.y1).toBe(6)
  expect(record.revision).toBe(answer.body.revision + 1)
})

test('an update of an object that somebody deleted is left out and named; creating it again brings it back', async () => {
  const drawing = await twoLines()
  const [first, second] = drawing.objects
  // Deleting empties the record but keeps the row. This is how the server can tell an object that
  // was deleted, whose update is skipped, from one that never existed, whose update is refused
  // with the whole batch.
  await server.commit(drawing.id, [destroy(first)])
  const { body } = await server.commit(drawing.id, [update(lineAt(first, 5)), update(lineAt(second, 6))])
  expect(body.skipped).toEqual([first])
  expect(body.content).toHaveLength(1)
  expect([...(await load(drawing)).lines.keys()]).toEqual([second])
  // Creating writes into the row that was kept, so the old identifier can be used again.
  await server.commit(drawing.id, [create(lineAt(first, 1))])
  expect([...(await load(drawing)).lines.keys()]).toEqual([first, second])
})

test('nothing stays behind on a sheet that somebody deletes while another one draws on it', async () => {
  const { id } = await server.newDrawing()
  const hash = id.split(':')[1]
  // The indexes from 100 on are chosen here and not asked for; they are accepted because they lie
  // less than 1,000,000 above the next one.
  const sheet = `${TypeEnum.layout}:${hash}:100`
  const on = (index: number) => create({ id: `4:${hash}:${index}`, parent_id: sheet })
  const { body: made } = await server.commit(id, [create({ id: sheet, parent_id: id }), on(101)])
  await server.commit(id, [on(102)])
  // Whoever deletes the sheet has seen the first line only.
  const known = { revision: String(made.revision + 1), captured: String(made.revision) }
  const { body } = await server.commit(id, [destroy(sheet), destroy(`4:${hash}:101`)], { headers: known })
  expect(body.content.map(({ action }) => action)).toEqual(['destroy', 'destroy', 'destroy'])
  const { body: late } = await server.commit(id, [on(103)])
  // The creation is skipped because its sheet has a row with an empty record. Stored without the
  // sheet, the line would turn up in model space.
  expect(late.skipped).toEqual([`4:${hash}:103`])
  const lines = String((await server.ask(drawingEndpoints.loadDrawing, { path: { id } })).body)
  expect(lines).not.toContain(sheet)
  // Taking the deletion back brings the sheet with its content.
  const { body: back } = await server.commit(id, [on(101), create({ id: sheet, parent_id: id })])
  expect(back.skipped).toEqual([])
})

test('the answer brings the batches that the sender missed', async () => {
  const drawing = await twoLines()
  const [first, second] = drawing.objects
  const { revision } = (await load(drawing)).record
  const known = { revision: String(revision) }
  await server.commit(drawing.id, [update(lineAt(first, 5))], { headers: { 'command-name': 'MoveCmd' } })
  const { body } = await server.commit(drawing.id, [update(lineAt(second, 6))], { headers: known })
  expect(body.missed).toHaveLength(1)
  expect(body.missed[0]).toMatchObject({ revision: body.revision - 1, commandName: 'MoveCmd', username: 'owner' })
  // Payloads in an answer are JSON texts inside the JSON, so they have to be parsed once more.
  expect(JSON.parse(body.missed[0].content[0].payload)).toEqual(lineAt(first, 5))

  const after = (value: number) =>
    server.ask(batchEndpoints.batchesAfter, { path: { id: drawing.id }, query: { after: value } as { after: number } })
  const all = await after(revision as number)
  expect(all.body?.map((batch) => batch.revision)).toEqual([body.revision - 1, body.revision])
  // Knowing the present revision gives an empty list. One above it can't come from this state of
  // the data and is refused, as the next line checks.
  expect((await after(body.revision)).body).toEqual([])
  expect((await after(body.revision + 1)).status).toBe(410)
})

test('a page that comes back after the data were put back from a copy has to load the drawing anew', async () => {
  const drawing = await twoLines()
  const draw = async (y: number) => (await server.commit(drawing.id, [update(lineAt(drawing.objects[0], y))])).body
  // The elements are evaluated from left to right, so the record is loaded before the two steps.
  // For the last state the time is compared with that of the drawing, for the earlier ones with
  // what the log holds.
  const states = [(await load(drawing)).record, await draw(5), await draw(6)]
  const after = async (revision: number, lastUpdate: string) => {
    const query = { after: revision, lastUpdate }
    return (await server.ask(batchEndpoints.batchesAfter, { path: { id: drawing.id }, query })).status
  }
  // The page has seen a step of the same number that the copy didn't hold.
  for (const { revision, lastUpdate } of states as { revision: number; lastUpdate: string }[])
    expect([await after(revision, lastUpdate), await after(revision, '2020-01-01T00:00:00.000Z')]).toEqual([200, 410])
})

test.each([
  { of: 'number', limits: { count: 2, size: 10_000 } },
  { of: 'size', limits: { count: 100, size: 250 } },
])('old batches are dropped by $of, and a late repetition is still not applied again', async ({ limits }) => {
  const drawing = await twoLines()
  const [first] = drawing.objects
  const { db, accounts, drawings, close } = openServices(server.dataDir)
  // The same database as the server's, but with a log that keeps very little, so four steps are
  // enough to have some dropped.
  const batches = new Batches(db, drawings, new BatchLog(db, limits))
  const commit = (y: number) =>
    batches.commit(accounts.owner(), drawing.id, {
      batchId: `batch ${y}`,
      sessionId: '',
      commandName: '',
      items: [update(lineAt(first, y))],
    }).answer
  const answers = [1, 2, 3, 4].map(commit)
  const holder = drawings.open(accounts.owner(), drawing.id, 'read')
  // A revision is refused when the one after it is no longer kept, so this throws once the second
  // batch is gone. Asking after the third, as below, needs just the fourth.
  expect(() => batches.after(holder, answers[0].revision)).toThrow(expect.objectContaining({ status: 410 }))
  const { status, body } = await server.ask(batchEndpoints.batchesAfter, {
    path: { id: drawing.id },
    query: { after: answers[2].revision },
  })
  expect([status, body.length]).toEqual([200, 1])
  // The log still knows the name of the batch but not its content, so the answer's content is put
  // together from the items that were sent again.
  expect(commit(1)).toEqual(answers[0])
  close()
  expect((await load(drawing)).lines.get(first)?.y1).toBe(4)
})

test('what the disk does not take is not told as stored', async () => {
  const { id } = await server.newDrawing()
  const { db, close } = openServices(server.dataDir)
  // Like a full disk this fails only when a change is stored for good.
  const failAfter = (change: string) =>
    db.exec(`CREATE TRIGGER late AFTER ${change} BEGIN INSERT INTO late VALUES (-1); END`)
  // No holder has the key -1, but the reference is deferred: the insert by the trigger succeeds
  // and the error comes when the transaction is committed. The trigger lies in the database
  // itself, so it also fires for what the server writes.
  db.exec('CREATE TABLE late (holder INTEGER REFERENCES holder DEFERRABLE INITIALLY DEFERRED)')
  const quiet = vi.spyOn(console, 'error').mockReturnValue()
  try {
    failAfter('UPDATE OF next_index ON holder')
    // Numbers told before the commit would be handed out a second time later, since the raised
    // `next_index` was not kept.
    expect((await server.ask(batchEndpoints.nextIds, { body: { drawingId: id, num: 1 } })).status).toBe(500)
    // Both triggers have the same name, so the first must go before the second can be made.
    db.exec('DROP TRIGGER late')
    failAfter('INSERT ON user_setting')
    const body = { type: 'late', settingInfo: '{}' }
    expect((await server.ask(settingEndpoints.addUserSetting, { body })).status).toBe(500)
  } finally {
    // The other tests use this database too, and with the trigger left in place their writes could
    // fail.
    db.exec('DROP TRIGGER late; DROP TABLE late')
    quiet.mockRestore()
    close()
  }
})

test('each object counts once, and a step that names more than anybody can select is refused', async () => {
  const drawing = await twoLines()
  const [first] = drawing.objects
  const index = Number(first.split(':')[2])
  const move = (list: number[]): BatchItem => ({
    action: 'update',
    type: MATRIX_PATCH_CODE,
    payload: { id: drawing.id, offset: [5, 0], moved: { [TypeEnum.line]: list } },
  })
  expect((await server.commit(drawing.id, [move([index, index, index])])).status).toBe(200)
  // Three mentions of one line move it by 5, not by 15, and are stored as one.
  expect((await load(drawing)).record.moves).toEqual([{ offset: [5, 0], moved: { [TypeEnum.line]: [index] } }])
  // Here repetitions do count: 300,000 mentions are refused although they all name a single line.
  // The same goes for as many single items in the next line.
  expect((await server.commit(drawing.id, [move(Array(300_000).fill(index))])).status).toBe(413)
  expect((await server.commit(drawing.id, Array(300_000).fill(destroy(first)))).status).toBe(413)
})

test('a matrix lasts until its entity is written again', async () => {
  const drawing = await twoLines()
  const [first, second] = drawing.objects
  // Six numbers are required, all finite. These leave size and direction alone and shift by 30 and
  // 40.
  const move = (id: string): BatchItem => ({
    action: 'update',
    type: MATRIX_PATCH_CODE,
    payload: { id, parent_id: drawing.id, array: [1, 0, 0, 1, 30, 40] },
  })
  const matrices = async () => (await server.ask(drawingEndpoints.matrices, { path: { id: drawing.id } })).body
  await server.commit(drawing.id, [move(first), move(second)])
  expect(await matrices()).toEqual({ [first]: '[1,0,0,1,30,40]', [second]: '[1,0,0,1,30,40]' })
  // Writing a record makes the server forget the move of that object, even though the line is
  // written at the place it had. The other line keeps its matrix.
  await server.commit(drawing.id, [update(lineAt(first, 1))])
  expect(await matrices()).toEqual({ [second]: '[1,0,0,1,30,40]' })
})

test('objects that are moved alike are moved as a whole, and the stream says how far each stands from its record', async () => {
  const drawing = await twoLines()
  const [first, second] = drawing.objects
  const indexOf = (id: string) => Number(id.split(':')[2])
  const move = (x: number, indexes: number[]): BatchItem => ({
    action: 'update',
    type: MATRIX_PATCH_CODE,
    payload: { id: drawing.id, offset: [x, 0.5], moved: { [TypeEnum.line]: indexes } },
  })
  const both = [indexOf(first), indexOf(second)]
  await server.commit(drawing.id, [move(10, both)])
  await server.commit(drawing.id, [{ action: 'destroy', type: TypeEnum.line, payload: first }])
  // The first line was deleted in between, so it is skipped and the rest is moved. Its offsets add
  // up: 10 + 5 = 15 and 0.5 + 0.5 = 1.
  const { body } = await server.commit(drawing.id, [move(5, both)])
  expect(body.skipped).toEqual([first])
  expect(JSON.parse(body.content[0].payload).moved).toEqual({ [TypeEnum.line]: [both[1]] })
  expect((await load(drawing)).record.moves).toEqual([{ offset: [15, 1], moved: { [TypeEnum.line]: [both[1]] } }])
  // A deleted object is merely left out of a move, but one that never existed has the whole move
  // refused, including the line that is there.
  expect((await server.commit(drawing.id, [move(5, [both[1], 999_999])])).status).toBe(422)
  // JSON knows no NaN and writes null in its place, so the offset doesn't arrive as a number.
  expect((await server.commit(drawing.id, [move(Number.NaN, both)])).status).toBe(400)
  expect((await load(drawing)).record.moves).toMatchObject([{ offset: [15, 1] }])
})

test('order indexes are never handed out twice, nor are those that a batch brought along', async () => {
  const drawing = await twoLines()
  const hash = drawing.id.split(':')[1]
  const take = async (num: number) =>
    (await server.ask(batchEndpoints.nextIds, { body: { drawingId: drawing.id, num } })).body?.result
  // The three requests run at the same time, and 3 + 1 + 200 makes 204 different indexes when none
  // is handed out twice.
  const blocks = await Promise.all([take(3), take(1), take(200)])
  const taken = blocks.flat() as number[]
  expect(new Set(taken).size).toBe(204)
  const next = Math.max(...taken) + 1
  // This index was not asked for. Storing it raises the next index to one above it, so the next
  // one handed out is `next + 1` and not `next` again.
  await server.commit(drawing.id, [create(lineAt(`4:${hash}:${next}`, 1))])
  expect(await take(1)).toEqual([next + 1])
})

test('the older form of a batch does the same', async () => {
  const drawing = await twoLines()
  const [first, second] = drawing.objects
  // In this form the drawing is named in a header, and records come as texts within the JSON. They
  // must end up stored just like records sent as objects.
  const { body } = await server.ask(batchEndpoints.commitBatch3, {
    headers: { drawing_id: drawing.id },
    body: {
      sessionId: 'page',
      commandName: 'fix',
      drawingRevision: 0,
      data: [
        { action: 'destroy', type: TypeEnum.line, payload: first },
        { action: 'update', type: TypeEnum.line, payload: JSON.stringify(lineAt(second, 9)) },
      ],
    },
  })
  expect(body?.content.map(({ action }) => action)).toEqual(['destroy', 'update'])
  expect([...(await load(drawing)).lines.values()]).toEqual([lineAt(second, 9)])
})

test('the drawing record is changed by a batch, but not what the server answers for', async () => {
  const drawing = await twoLines()
  const { record } = await load(drawing)
  await server.commit(drawing.id, [
    {
      action: 'update',
      type: TypeEnum.drawing,
      payload: { ...record, name: 'Renamed', revision: 77, ownerId: 'me', project_id: drawing.id },
    },
  ])
  // Of what was sent, the name alone has an effect. The revision rises by one as with any stored
  // step and doesn't become 77, and owner and project remain as they were.
  expect((await load(drawing)).record).toEqual({
    ...record,
    name: 'Renamed',
    revision: (record.revision as number) + 1,
    lastUpdate: expect.any(String),
  })
})

test('a step that comes in parts is stored as a whole, once, or not at all', async () => {
  const drawing = await twoLines()
  const { body: indexes } = await server.ask(batchEndpoints.nextIds, { body: { drawingId: drawing.id, num: 3 } })
  const ids = indexes.result.map((index) => `${TypeEnum.line}:${drawing.id.split(':')[1]}:${index}`)
  const before = (await load(drawing)).record.revision as number
  const query = { drawingId: drawing.id }
  // Parts are numbered from 0 and belong together by the name of their batch.
  const part = (batchId: string, number: number, items: BatchItem[]) =>
    server.ask(batchEndpoints.commitPart, { query, body: items, headers: { 'batch-id': batchId, part: `${number}` } })
  // The last piece comes as an ordinary commit, and `parts` says how many were sent ahead of it.
  // With 2, parts 0 and 1 must have arrived.
  const last = (batchId: string, items: BatchItem[], parts = 2) =>
    server.commit(drawing.id, items, { headers: { 'batch-id': batchId, parts: `${parts}` } })

  await part('large', 0, [create(lineAt(ids[0], 5))])
  // One got lost: the sender is told to begin anew.
  expect((await last('large', [create(lineAt(ids[2], 7))])).status).toBe(503)
  // Part 0 has arrived, but nothing of it may show in the drawing before the step is complete.
  expect((await load(drawing)).lines.size).toBe(2)

  // Part 0 isn't sent again here, and its line at height 5 is still expected below: the refused
  // attempt must not have discarded it.
  await part('large', 1, [create(lineAt(ids[1], 6)), destroy(drawing.objects[0])])
  const { body: answer } = await last('large', [create(lineAt(ids[2], 7))])
  // Three requests make one step, so the revision rises by one.
  expect(answer.revision).toBe(before + 1)
  const stored = [...(await load(drawing)).lines.values()].map(({ y1 }) => y1)
  // Of the lines at 1 and 2 the first was deleted in part 1, and 5, 6 and 7 were added by the
  // three pieces. Sorting as text is enough for single digits.
  expect(stored.sort()).toEqual([2, 5, 6, 7])

  // A part that can't be stored takes the others with it.
  await part('bad', 0, [update(lineAt(ids[0], 50))])
  // `1:0:1` doesn't have the form of an identifier, whose middle part has 32 hexadecimal digits.
  // The update to 50 in the part before it is valid by itself and must be undone with it, so the
  // height stays 5.
  expect((await last('bad', [create(lineAt('1:0:1', 8))], 1)).status).toBe(422)
  expect((await load(drawing)).lines.get(ids[0])?.y1).toBe(5)
})
