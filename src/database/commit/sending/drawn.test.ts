/*
 * Plays short stories in which two clients work in one drawing on a test server, and checks that
 * both, and a client that opens it afterwards, end up with the same content. Each sentence names a
 * person and a deed, which is looked up in a table or holds and releases that person's commits.
 * The clients have no socket, so a story decides when somebody fetches others' batches. The cases
 * share the server, but each has its own drawing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import tables from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import blocks from '#database/entities/block/feature.ts'
import lines from '#database/entities/line/feature.ts'
import { contentOf, type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { DbRack, racks } from '#testing/rack.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

const features = [tables, lines, blocks, racks]

let server: TestServer
let restore: () => void
beforeAll(async () => {
  server = await startTestServer()
  restore = setNotifier({ tell: () => undefined, ask: async () => undefined })
})
afterAll(async () => {
  restore()
  await server.close()
})

/** Somebody who hears of others when he is told to, and whose steps can be held on their way. */
interface Person extends HeadlessClient {
  /**
   * Commits sent from here on wait. Release them before holding again, or the first gate loses its
   * resolver.
   */
  hold(): void
  /** Lets through what is held now. */
  release(): void
}

async function enter(drawingId: string): Promise<Person> {
  let open = () => {}
  let gate: Promise<void> | undefined
  const client = await openHeadless({
    ...{ url: server.url, token: server.token, drawingId, features, socket: false },
    wrap: (inner) => ({
      ...inner,
      commit: async (request) => {
        // A request waits for the gate it finds on arrival; one set later doesn't stop it, and
        // without a gate it goes straight on.
        await gate
        return inner.commit(request)
      },
    }),
  })
  const release = () => {
    open()
    gate = undefined
  }
  const hold = () => {
    gate = new Promise((resolve) => {
      open = resolve
    })
  }
  return Object.assign(client, { hold, release })
}

const racksOf = ({ drawing }: HeadlessClient) => drawing.entities().filter((one) => one instanceof DbRack)

const step = ({ transaction }: Person, fill: (t: ReturnType<HeadlessClient['transaction']>) => void) => {
  const t = transaction()
  fill(t)
  return t.commit('step')
}
const change = (person: Person, props: Partial<DbRack['customedProps']>, changed = racksOf(person).slice(0, 1)) =>
  step(person, (t) => {
    for (const rack of changed) {
      rack.updateCustomedProps((draft) => void Object.assign(draft, props))
      t.updateEntity(rack)
    }
  })

/**
 * Own batches are passed over. Each other one is awaited before the next, because the queue gives
 * up on a batch more than one revision ahead of its drawing.
 */
async function hear({ drawing, queue }: Person): Promise<void> {
  const batches = await queue.server.batchesAfter(drawing.id as string, drawing.revision)
  for (const batch of batches) if (batch.sessionId !== queue.sessionId) await queue.receive(batch)
}

const deeds = {
  draws: (one: Person) => step(one, (t) => t.newEntity('rack', { position: { x: 0, y: 0 } })),
  'draws a line': (one: Person) => step(one, (t) => t.newEntity('line', { x1: 0, y1: 9, x2: 9, y2: 9 })),
  widens: (one: Person) => change(one, { width: 200 }),
  'widens all': (one: Person) => change(one, { width: 200 }, racksOf(one)),
  'adds a shelf': (one: Person) => change(one, { shelves: 3 }),
  erases: (one: Person) => step(one, (t) => t.destroyEntity(racksOf(one)[0] as DbEntity)),
  'erases the last': (one: Person) => step(one, (t) => t.destroyEntity(racksOf(one).at(-1) as DbEntity)),
  undoes: (one: Person) => one.undo(),
  redoes: (one: Person) => one.redo(),
  hears: hear,
}

/** Until nothing moves, though an answer may be missing. */
const rest = () => new Promise((resolve) => setTimeout(resolve, 50))

// The number is how many racks are left in the end. In the first story a's rack is back after the
// redo and b keeps one of two, which makes 2; lines don't count.
test.each([
  ['a redraws what b has drawn beside', 'a draws, a undoes, b draws, b draws, a redoes, b undoes', 2],
  ['a takes back what b has erased', 'a draws, b hears, b erases, a undoes, b undoes, a redoes', 1],
  [
    'b does again what a has met meanwhile',
    'a draws, b hears, a draws, b adds a shelf, b holds, b undoes, b redoes, a undoes, b releases',
    1,
  ],
  [
    'b erases what is on its way when a draws',
    'b holds, b draws a line, b draws, a draws a line, b hears, b holds on, b erases, a draws a line, b hears, b releases',
    0,
  ],
  [
    'a changes and takes back what b erases and brings back',
    'a draws, a widens, b hears, b erases, b undoes, a undoes, a undoes, b hears, a hears, a redoes',
    1,
  ],
  [
    'b widens all while a erases one of them',
    'a draws, a draws, b hears, a holds, a erases the last, b widens all, a hears, a releases',
    1,
  ],
])('what is drawn from parameters is drawn once: %s', async (_what, story, count) => {
  const { id } = await server.newDrawing()
  const people = { a: await enter(id), b: await enter(id) }
  for (const [who, ...words] of story.split(', ').map((sentence) => sentence.split(' '))) {
    const person = people[who as 'a' | 'b']
    const deed = words.join(' ')
    if (deed === 'holds') person.hold()
    else if (deed === 'releases') person.release()
    else if (deed === 'holds on') {
      // One leaves, and the next one waits.
      const { release } = person
      // Both calls run without a pause, so the request let go here passes while the next one
      // already finds a new gate.
      release()
      person.hold()
    } else void deeds[deed as keyof typeof deeds](person)
    // The deed itself isn't awaited, since it may not settle while commits are held.
    await rest()
  }
  const { a, b } = people
  // Hearing can lead to new commits, so rounds go on until one leaves a's revision as it was and
  // both are equal. Starting at -1 ensures a first round.
  for (let latest = -1; latest < a.drawing.revision || a.drawing.revision !== b.drawing.revision; ) {
    latest = a.drawing.revision
    for (const one of [a, b]) {
      await one.queue.whenEmpty()
      await hear(one)
    }
  }
  // Built from what the server has stored, so it reveals what exists merely in a or b.
  const fresh = await enter(id)
  for (const one of [a, b, fresh]) {
    const found = racksOf(one)
    expect(found.map((rack) => rack.isWhole)).toEqual(Array.from({ length: count }, () => true))
    expect(one.drawing.extracts).toHaveLength(count)
    expect(contentOf(one.drawing)).toEqual(contentOf(fresh.drawing))
    one.close()
  }
})
