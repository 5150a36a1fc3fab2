/*
 * Runs two or three headless clients against one test server and checks that changes made to one
 * drawing at the same moment end in the same drawing for everybody. `enter` opens a client whose
 * traffic can be held back, `same` waits until two clients have caught up and compares them, and
 * the table of cases sends its steps through `act`, a check, and then a common undo and redo. The
 * tests after it cover steps that a closed window left in its store, undoing what others already
 * use, layer names, current styles and the order of sheets. Steps have to be begun before `same`
 * is called, because it is satisfied at once by two idle clients.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { type KeyValueStore, memoryStore } from '#common/page/storage.ts'
import tables from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import blocks from '#database/entities/block/feature.ts'
import layouts from '#database/entities/layout/feature.ts'
import lines from '#database/entities/line/feature.ts'
import texts from '#database/entities/text/feature.ts'
import { contentOf, type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { DbRack, racks } from '#testing/rack.ts'
import { startTestServer, type TestObject, type TestServer } from '#testing/server.ts'
import type { BatchRequestTransaction } from '../requestTransaction.ts'
import { sendLeftBatches } from './unsent.ts'

const features = [tables, lines, texts, blocks, layouts, racks]

let server: TestServer
let restore: () => void
/**
 * Identifiers of the notices shown, from all clients of this file together, so a test that counts
 * them has to empty the list first.
 */
const told: string[] = []
beforeAll(async () => {
  server = await startTestServer()
  restore = setNotifier({ tell: (id) => told.push(id), ask: async () => undefined })
})
afterAll(async () => {
  restore()
  await server.close()
})

/** One of two people in a drawing, whose batches can be held back. */
interface Person extends HeadlessClient {
  /** Until the answer is called nothing of his leaves, and nothing of others arrives. */
  cutOff(): () => void
  step(fill: (t: BatchRequestTransaction) => void): Promise<unknown>
  change(id: string, attrs: object): Promise<unknown>
  /**
   * The name of the command whose commits are answered with status 409 before they reach the
   * server. Since `step` commits under 'step', that value refuses all changes made through `step`
   * and `change`.
   */
  refuses?: string
}

async function enter(drawingId: string, store?: KeyValueStore): Promise<Person> {
  // Undefined while connected, and then awaiting it goes straight on. During a cut it is a pending
  // promise on which commits, questions for batches and received batches wait.
  let online: Promise<unknown> | undefined
  const client = await openHeadless({
    url: server.url,
    token: server.token,
    drawingId,
    features,
    store,
    wrap: (inner) => ({
      ...inner,
      commit: async (request) => {
        await online
        // `person` is declared only after `openHeadless` has answered, so a commit sent during the
        // opening itself would throw here.
        if (request.commandName === person.refuses) throw Object.assign(new Error('No'), { status: 409 })
        return inner.commit(request)
      },
      batchesAfter: async (...about) => {
        await online
        return inner.batchesAfter(...about)
      },
    }),
  })
  const { queue } = client
  // Bound before it is replaced, because the method still needs the queue as its `this`.
  const receive = queue.receive.bind(queue)
  queue.receive = async (batch) => {
    await online
    return receive(batch)
  }
  const step: Person['step'] = (fill) => {
    const t = client.transaction()
    fill(t)
    return t.commit('step')
  }
  const person: Person = {
    ...client,
    cutOff: () => {
      let back = () => {}
      // The executor runs at once, so `back` is already the real function when it is returned.
      // Cuts don't nest: a second call replaces `online`, and the answer of either one sets it to
      // undefined.
      online = new Promise<void>((resolve) => {
        back = () => {
          online = undefined
          resolve()
        }
      })
      return back
    },
    step,
    // Lays the new attributes over those this person sees at the moment of the call. The merge is
    // shallow, so a nested value such as `customedProps` is replaced as a whole.
    change: (id, attrs) =>
      step((t) => {
        const object = client.drawing.getObject(id) as DbObject
        object.replaceAttrs({ ...object.attrs, ...attrs })
        t.updateEntity(object)
      }),
  }
  return person
}

/** All records, and what parametric objects show. */
function look({ drawing }: HeadlessClient) {
  const shown = drawing.entities().map((entity: DbEntity) => [entity.id, entity.bbox()])
  // The round trip through JSON leaves plain data and turns -0 into 0, which `toEqual` would
  // otherwise tell apart after a move.
  return JSON.parse(JSON.stringify([[...contentOf(drawing)], shown, drawing.systemVariable]))
}

const line = { typeName: 'line', x1: 0, y1: 0, x2: 10, y2: 0, color: '1' } as const
/**
 * Names both parameters each time, so a change of one also repeats the sender's old value of the
 * other.
 */
const rack = (width: number, shelves: number) => ({ customedProps: { width, shelves } })

interface Case {
  what: string
  /**
   * One line when left out. The cases that make their own object pass an empty list, so that it is
   * the first entity.
   */
  objects?: TestObject[]
  /** Of A and B in a drawing with these objects. */
  act(a: Person, b: Person, ids: string[]): Promise<unknown>
  /** What the first object is like then. */
  both?: ObjectAttrs
}

const withRack = async (a: Person, b: Person, work: (id: string) => Promise<unknown>) => {
  // One person makes the rack, and both must have it before the work begins, as `change` looks it
  // up in the drawing of whoever calls it.
  await a.step((t) => void t.newEntity('rack', { position: { x: 0, y: 0 } }))
  await same(a, b)
  const [entity] = a.drawing.entities()
  await work(entity.id as string)
}

const cases: Case[] = [
  {
    what: 'a colour and a place',
    // Both steps begin before either is answered, so each is made from the line as it was first
    // drawn.
    act: (a, b, [id]) => Promise.all([a.change(id, { color: '2' }), b.change(id, { x1: 5, x2: 15 })]),
    both: { color: '2', x1: 5, x2: 15 },
  },
  {
    what: 'two waiting steps, and one of the colleague between them',
    // Nothing reaches A during the cut, so the second step is made without knowledge of B's move,
    // although the server has that move already. Both waiting steps must then go on top of it.
    async act(a, b, [id]) {
      const back = a.cutOff()
      const first = a.change(id, { color: '2' })
      await b.change(id, { x1: 5, x2: 15 })
      const second = a.change(id, { lineType: 'Hidden' })
      back()
      await Promise.all([first, second])
    },
    both: { color: '2', x1: 5, lineType: 'Hidden' },
  },
  {
    what: 'a command at work while the colleague is done',
    // The object is read and recoloured while x1 is still 0, and handed over only when A's drawing
    // has B's move. The old place in it must not undo that move, so x1 has to be 5.
    async act(a, b, [id]) {
      const own = a.drawing.getObject(id) as DbObject
      own.replaceAttrs({ ...own.attrs, color: '2' })
      await b.change(id, { x1: 5, x2: 15 })
      await until(() => a.drawing.revision === b.drawing.revision)
      await a.step((t) => t.updateEntity(own))
    },
    both: { color: '2', x1: 5, x2: 15 },
  },
  {
    what: '150 lines moved, and one recoloured by somebody who is cut off',
    objects: Array.from({ length: 150 }, () => line),
    // The move is answered before B's colour leaves. Each line goes by 5, from 0 and 10 to 5 and
    // 15, and the late colour must not bring the first one back to its old place.
    async act(a, b, [id]) {
      const back = b.cutOff()
      const coloured = b.change(id, { color: '2' })
      await a.step((t) => {
        for (const entity of a.drawing.entities()) t.moveEntity(entity, { x: 5, y: 0 })
      })
      back()
      await coloured
    },
    both: { color: '2', x1: 5, x2: 15 },
  },
  {
    what: 'a setting of the drawing each',
    act: (a, b) =>
      Promise.all(
        [a, b].map((one, i) =>
          one.step((t) => {
            // A sets `ltscale` and B sets `pointSize`, both inside the one `systemVariable`
            // object. `look` compares that object, so a difference shows although the case has no
            // `both`.
            one.drawing.updateAttrs((draft) => {
              draft.systemVariable = { ...draft.systemVariable, [i ? 'pointSize' : 'ltscale']: 7 }
            })
            t.updateEntity(one.drawing)
          }),
        ),
      ),
  },
  {
    what: 'a link each in one list',
    objects: [line, line, line],
    act: (a, b, [id, second, third]) =>
      Promise.all([a.change(id, { reactorIds: [second] }), b.change(id, { reactorIds: [third] })]),
  },
  {
    what: 'two parameters',
    objects: [],
    // A sends 200 and 2, B sends 100 and 4. To get 200 and 4 the parameters have to be merged one
    // by one, with A's 2 and B's 100 counted as unchanged.
    act: (a, b) => withRack(a, b, (id) => Promise.all([a.change(id, rack(200, 2)), b.change(id, rack(100, 4))])),
    both: rack(200, 4),
  },
  {
    what: 'the same parameter',
    objects: [],
    // Which of 200 and 300 wins is left open; only agreement is asked for.
    act: (a, b) => withRack(a, b, (id) => Promise.all([a.change(id, rack(200, 2)), b.change(id, rack(300, 2))])),
  },
  {
    what: 'a parameter, and content that a neighbour renews',
    objects: [],
    act: (a, b) =>
      withRack(a, b, (id) =>
        Promise.all([
          a.change(id, rack(200, 2)),
          b.step((t) => {
            const object = b.drawing.getObject(id) as DbRack
            // B asks for new content without touching a parameter, so A's width of 200 has to
            // survive the renewal.
            object.needUpdateAnonymous = true
            t.updateEntity(object)
          }),
        ]),
      ),
    both: rack(200, 2),
  },
  {
    what: 'a turn and a move',
    // A turns the line to end at (0, 10), B moves it to run from (5, 0) to (15, 0). Mixing single
    // coordinates would give, say, (5, 0) to (0, 10), which is 11.2 long, or (5, 0) to (15, 10),
    // which is 14.1. A length of 10 shows that the shape stayed that of a line one of them could
    // have meant.
    async act(a, b, [id]) {
      await Promise.all([a.change(id, { x2: 0, y2: 10 }), b.change(id, { x1: 5, x2: 15 })])
      const { x1, y1, x2, y2 } = (a.drawing.getObject(id) as DbObject).attrs
      expect(Math.hypot(x2 - x1, y2 - y1)).toBe(10)
    },
  },
  {
    what: 'erased and changed',
    act: (a, b, [id]) =>
      Promise.all([a.step((t) => t.destroyEntity(a.drawing.getObject(id))), b.change(id, { color: '2' })]),
  },
  {
    what: 'a parametric object, erased and changed',
    objects: [],
    act: (a, b) =>
      withRack(a, b, (id) =>
        Promise.all([b.change(id, rack(200, 4)), a.step((t) => t.destroyEntity(a.drawing.getObject(id)))]),
      ),
  },
  {
    what: 'what one draws, undoes and does again after the other has changed it',
    objects: [],
    async act(a, b) {
      await a.step((t) => void t.newEntity('line', { x1: 0, y1: 0, x2: 10, y2: 0, color: '1' }))
      await same(a, b)
      const id = b.drawing.entities()[0].id as string
      // Hides the outer `look` within this case, and asks the drawing anew each time because undo
      // takes the object away and redo brings it back.
      const look = () => a.drawing.getObject(id)?.attrs
      await b.change(id, { color: '2' })
      await same(a, b)
      await a.undo()
      expect(a.drawing.entities()).toEqual([])
      await a.redo()
      // The redo must bring back the line as it was when undone, with B's colour 2, and not as A
      // first drew it with colour 1.
      expect(look()).toMatchObject({ color: '2', x2: 10 })
      // And once more, after another change.
      await same(a, b)
      await b.change(id, { x2: 20 })
      await same(a, b)
      await a.undo()
      await a.redo()
      expect(look()).toMatchObject({ color: '2', x2: 20 })
    },
  },
  {
    what: 'the same move, which is done once',
    // Both go from 0 to 5. Adding the two moves up would put x1 at 10.
    act: (a, b, [id]) => Promise.all([a, b].map((one) => one.change(id, { x1: 5, x2: 15 }))),
    both: { x1: 5, x2: 15 },
  },
  {
    what: 'a move that is taken back after the other has moved the same line on',
    // A moves by 5, B then by 3, from 5 to 8. The undo takes back A's 5 alone: 8 - 5 = 3 and 18 -
    // 5 = 13, where restoring the old record would give 0 and 10.
    async act(a, b, [id]) {
      await a.change(id, { x1: 5, x2: 15 })
      await same(a, b)
      await b.change(id, { x1: 8, x2: 18 })
      await same(a, b)
      await a.undo()
    },
    both: { x1: 3, x2: 13 },
  },
  {
    what: 'a batch that is refused',
    // The refusal must not reject A's own promise, or `Promise.all` would fail the case. It is
    // lifted once both steps have settled, and A's line has to show colour 1 again.
    async act(a, b, [id]) {
      a.refuses = 'step'
      await Promise.all([a.change(id, { color: '2' }), b.change(id, { x1: 5, x2: 15 })])
      a.refuses = undefined
    },
    both: { color: '1', x1: 5, x2: 15 },
  },
  {
    what: 'a colour, and a place from an older page',
    act: (a, b, [id]) => {
      // Sends the complete record, old colour included, straight to the server with the revision
      // it was read at, instead of going through a client's queue.
      const record = { ...b.drawing.getObject(id)?.attrs, id, x1: 5, x2: 15 }
      const items = [{ action: 'update' as const, type: TypeEnum.line, payload: record }]
      const headers = { revision: String(b.drawing.revision) }
      return Promise.all([a.change(id, { color: '2' }), server.commit(b.drawing.id as string, items, { headers })])
    },
  },
]

/**
 * Looks about every 10 ms, up to 500 times, and then returns without an error. Callers have to
 * check the result themselves.
 */
async function until(condition: () => boolean): Promise<void> {
  for (let i = 0; i < 500 && !condition(); i++) await new Promise((resolve) => setTimeout(resolve, 10))
}

async function same(a: Person, b: Person) {
  // Equal revisions alone would not do, since a step still waiting in a queue has not changed the
  // revision yet.
  const isSame = () => a.drawing.revision === b.drawing.revision && a.queue.isEmpty && b.queue.isEmpty
  await until(isSame)
  expect(look(b)).toEqual(look(a))
}

test.each(cases)('two people at once: $what', async ({ objects = [line], act, both }) => {
  const { id, objects: ids } = await server.newDrawing(objects)
  const [a, b] = [await enter(id), await enter(id)]
  const check = async () => {
    await same(a, b)
    // A newly opened client knows only what the server holds, so this catches two pages that agree
    // with each other but not with the stored drawing.
    const fresh = await enter(id)
    expect(look(fresh)).toEqual(look(a))
    fresh.close()
    // Everything is drawn once, as its parameters are now.
    const drawn = a.drawing.entities().filter((one) => one instanceof DbRack)
    expect(drawn.every((rack) => rack.isWhole)).toBe(true)
    // One extract for each rack: content left over from a renewal would show as a surplus. This
    // count holds because no case of the table makes a block of its own.
    expect(a.drawing.extracts).toHaveLength(drawn.length)
  }
  await act(a, b, ids)
  await check()
  // Comes after the check, which has waited for A to receive B's steps, and before the undo below,
  // which changes these values.
  if (both) expect(a.drawing.entities()[0].attrs).toMatchObject(both)
  for (const again of ['undo', 'redo'] as const) {
    await Promise.all([a[again](), b[again]()])
    await check()
  }
  a.close()
  b.close()
})

test('what a closed window could not send is put onto what others have done since', async () => {
  const { id } = await server.newDrawing()
  const store = memoryStore()
  const [a, b] = [await enter(id, store), await enter(id)]
  await a.step((t) => {
    t.newEntity('line', line)
    t.newEntity('rack', { position: { x: 0, y: 0 } })
  })
  await same(a, b)
  const [drawn, shelf] = a.drawing.entities().map((entity) => entity.id as string)
  // The answer is thrown away on purpose: this window never gets its connection back, so the two
  // steps below never settle and are not awaited.
  a.cutOff()
  void a.change(drawn, { color: '2' })
  void a.change(shelf, rack(200, 2))
  // Waits for the second of the two steps. `UnsentBatches` writes one after the other, so the
  // first is in the store by then too, and closing earlier could lose them.
  await a.queue.dataWithoutCommit[1].kept()
  a.close()
  await b.change(drawn, { x1: 5, x2: 15 })
  await b.change(shelf, rack(100, 4))

  const next = await enter(id, store)
  // Approves all steps it is asked about. B has changed both objects since, so both steps count as
  // conflicts and would be dropped if they were not in this set.
  const review = async (steps: { batchId: string }[]) => new Set(steps.map((step) => step.batchId))
  await sendLeftBatches(next.queue, { store, account: '', review })
  await same(next, b)
  expect(b.drawing.getObject(drawn)?.attrs).toMatchObject({ color: '2', x1: 5, x2: 15 })
  const theirs = b.drawing.getObject(shelf) as DbRack
  // The width comes from the step left behind and the shelves from B; the rack must also have
  // content that fits the two together.
  expect([theirs.customedProps, theirs.isWhole]).toEqual([{ width: 200, shelves: 4 }, true])
  // A step that has been sent has to leave the store, or the next opening would find it again.
  expect(await store.keys()).toEqual([])
  for (const one of [next, b]) one.close()
})

test('new content that a closed window still owed is built by the next one', async () => {
  const { id } = await server.newDrawing()
  const store = memoryStore()
  const [a, b] = [await enter(id, store), await enter(id)]
  await a.step((t) => {
    for (const x of [0, 500]) t.newEntity('rack', { position: { x, y: 0 } })
  })
  await same(a, b)
  const shelves = a.drawing.entities().map((entity) => entity.id as string)
  const connect = a.cutOff()
  // These steps are made with 2 shelves while B sets 4, so the merged racks of 200 and 4 match the
  // content drawn by neither of them.
  const steps = shelves.map((one) => a.change(one, rack(200, 2)))
  for (const one of shelves) await b.change(one, rack(100, 4))
  connect()
  await Promise.all(steps)
  a.close()

  const next = await enter(id, store)
  // Approves nothing, so the racks can't be put right by a step the user agreed to. Renewals are
  // kept out of the review and have to work without it.
  await sendLeftBatches(next.queue, { store, account: '', review: async () => new Set() })
  await same(next, b)
  const found = (b.drawing.entities() as DbRack[]).map(({ customedProps, isWhole }) => ({ ...customedProps, isWhole }))
  expect(found).toEqual(shelves.map(() => ({ width: 200, shelves: 4, isWhole: true })))
  expect(await store.keys()).toEqual([])
  for (const one of [next, b]) one.close()
})

const tableCases = [
  {
    what: 'a layer',
    make: (t: BatchRequestTransaction) => t.newLayer({ name: 'New' }) as DbObject,
    // `use` gives what B's object needs to refer to the thing made, and `content` counts further
    // records that name it, besides its own and B's.
    use: (id: string) => ({ layerId: id }),
    content: 0,
  },
  {
    what: 'a sheet with something on it',
    make: (t: BatchRequestTransaction) => {
      const sheet = t.newLayout('New')
      t.newEntity('line', { ...line, parent_id: sheet.selId })
      return sheet
    },
    use: (id: string) => ({ parent_id: id }),
    content: 1,
  },
  {
    what: 'a block',
    make: (t: BatchRequestTransaction) => {
      const block = t.drawing.createExtract<DbExtract>({ name: 'New', nestedEntities: [line] })
      t.drawing.addExtract(block)
      return t.newExtractByModel(block)
    },
    use: (id: string) => ({ typeName: 'blockReference', extractId: id, position: { x: 0, y: 0 } }),
    content: 1,
  },
].flatMap((one) => [false, true].map((isAtOnce) => ({ ...one, isAtOnce, when: isAtOnce ? 'just then' : 'already' })))

test.each(tableCases)('$what that somebody uses $when stays when its making is undone', async (one) => {
  const { make, use, content, isAtOnce } = one
  const { id } = await server.newDrawing()
  const [a, b] = [await enter(id), await enter(id)]
  let made!: DbObject
  await a.step((t) => {
    made = make(t)
    // Made in the same step but used by nobody, so the undo must still remove it. Its y1 of 7
    // tells it from the other lines, which have 0.
    t.newEntity('line', { ...line, y1: 7, y2: 7 })
  })
  await same(a, b)
  // The identifier is read only after the step has been committed. What `use` gives comes last, so
  // 'blockReference' replaces the type of the line.
  const { typeName = 'line', ...attrs } = { ...line, ...use(made.id as string) }
  told.length = 0
  const draws = () => b.step((t) => void t.newEntity(typeName, attrs))
  if (isAtOnce) {
    const back = a.cutOff()
    const undone = a.undo()
    // The undo has to be waiting in the queue before B draws. Otherwise A might learn of the use
    // first, which is the other variant of this test.
    await until(() => !a.queue.isEmpty)
    await draws()
    back()
    await undone
  } else {
    await draws()
    await same(a, b)
    await a.undo()
  }
  await same(a, b)
  const fresh = await enter(id)
  for (const { drawing } of [b, fresh]) {
    expect(drawing.getObject(made.id)?.attrs.name).toBe('New')
    const all = [...contentOf(drawing).values()]
    expect(all.filter(({ y1 }) => y1 === 7)).toEqual([])
    // Two records name it in any case, its own and that of B's object. A sheet or block adds the
    // line inside it, which makes 3.
    expect(all.filter((record) => JSON.stringify(record).includes(`"${made.id}"`)).length).toBe(2 + content)
  }
  // Exactly one notice for the two clients together, so B's page must stay silent.
  expect(told).toEqual(['tips.commit.stillUsed'])
  for (const one of [a, b, fresh]) one.close()
})

test('nothing lies on a layer that is gone, and no two layers have one name', async () => {
  const { id, objects } = await server.newDrawing([line])
  const [a, b] = [await enter(id), await enter(id)]
  // Gives identifier and name, so that a line pointing to a layer that no longer exists would show
  // up as a missing name.
  const layerOf = ({ drawing }: Person) => [drawing.entities()[0].attrs.layerId, drawing.entities()[0].layer?.name]
  const make = (one: Person, name: string) => one.step((t) => void t.newLayer({ name }))
  // Searches A's drawing, also for a removal by B, so both must be in step before it is used.
  const named = (name: string) => a.drawing.layers.find((layer) => layer.name === name) as DbObject
  await make(a, 'Old')
  await same(a, b)
  const remove = () => b.step((t) => t.destroyEntity(b.drawing.getObject(named('Old').id)))

  // First order: A's line reaches the layer before B's removal does, so the layer has to stay.
  let back = b.cutOff()
  const removal = remove()
  await a.change(objects[0], { layerId: named('Old').id })
  back()
  await removal
  await same(a, b)
  expect([a, b].map(layerOf)).toEqual([a, b].map(() => [named('Old').id, 'Old']))

  // Takes the line off 'Old', so that the next removal finds the layer unused.
  await a.change(objects[0], { layerId: named('0').id })
  await same(a, b)
  // Second order: the layer is gone and the name 'New' taken when A's steps arrive. The line must
  // stay on '0', and A's layer becomes 'New 1'.
  back = a.cutOff()
  const moved = a.change(objects[0], { layerId: named('Old').id })
  const made = make(a, 'New')
  await remove()
  await make(b, 'New')
  back()
  await Promise.all([moved, made])
  await same(a, b)
  const fresh = await enter(id)
  for (const one of [a, b, fresh]) {
    expect(layerOf(one)).toEqual([named('0').id, '0'])
    expect(one.drawing.layers.map(({ name }) => name).sort()).toEqual(['0', 'New', 'New 1'])
    one.close()
  }
})

test('everybody draws on the layer and with the styles that he has chosen himself', async () => {
  const { id } = await server.newDrawing()
  const [a, b] = [await enter(id), await enter(id)]
  await a.step((t) => {
    for (const name of ['Doors', 'Walls']) t.newLayer({ name })
    t.newTextStyle({ name: 'Small', current: true })
    t.newTextStyle({ name: 'Large' })
  })
  await same(a, b)
  const current = ({ drawing }: Person) => [drawing.currentLayer?.name, drawing.currentTextStyle?.attrs.name]
  const choose = (one: Person, layer: string, style: string) =>
    one.step((t) => {
      const objects: DbObject[] = [...one.drawing.layers, ...one.drawing.textStyles]
      for (const object of objects) {
        const flag = object.typeName === 'layer' ? 'isCurrentLayer' : 'current'
        const isChosen = [layer, style].includes(object.attrs.name)
        // Skips objects whose flag is right already, a missing one counting as false, so the step
        // holds only what is switched on or off.
        if (Boolean(object.attrs[flag]) === isChosen) continue
        object.replaceAttrs({ ...object.attrs, [flag]: isChosen })
        t.updateEntity(object)
      }
    })
  await choose(a, 'Doors', 'Large')
  await same(a, b)
  expect([current(a), current(b)]).toEqual([
    ['Doors', 'Large'],
    ['0', 'Small'],
  ])
  await b.step((t) => void t.newEntity('line', line))
  expect(b.drawing.entities()[0].layer?.name).toBe('0')
  await choose(b, 'Walls', 'Small')
  await same(a, b)
  const fresh = await enter(id)
  // A later choice by B leaves A's own alone, while somebody who opens the drawing anew begins
  // with the choice made last.
  expect([a, b, fresh].map(current)).toEqual([
    ['Doors', 'Large'],
    ['Walls', 'Small'],
    ['Walls', 'Small'],
  ])
  for (const one of [a, b, fresh]) one.close()
})

test('a sheet that comes back stands where it stood', async () => {
  const { id } = await server.newDrawing()
  const [a, b] = [await enter(id), await enter(id)]
  for (const name of ['1', '2', '3']) await a.step((t) => void t.newLayout(name))
  // Removes the middle one, since a sheet put back at either end would then be noticed. The newly
  // opened client below shows that the order is stored as well.
  await a.step((t) => t.destroyEntity(a.drawing.layouts[1]))
  await a.undo()
  await same(a, b)
  for (const one of [a, b, await enter(id)]) {
    expect(one.drawing.layouts.map(({ attrs }) => attrs.name)).toEqual(['1', '2', '3'])
    one.close()
  }
})
