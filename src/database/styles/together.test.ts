/*
 * Runs two windows on the same drawing against one real test server and checks that they end up
 * with the same content when one of them worked without a connection. A scenario puts a common
 * state in place, takes one window off, lets both change things, and brings them together with
 * `meet`. In the first two tests a third window, opened afterwards, is the measure, since it has
 * only what the server hands out. Every test has a drawing of its own, but the server and the list
 * of messages are shared.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import tables from '#database/core/feature.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import layouts from '#database/entities/layout/feature.ts'
import multiTexts from '#database/entities/multiText/feature.ts'
import texts from '#database/entities/text/feature.ts'
import { contentOf, type HeadlessClient, meet, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { keepUsedStyles } from './keptStyles.ts'
import { makeCurrent } from './tables.ts'

let server: TestServer
/**
 * Filled by the notifier below for the whole run, so a test that looks at it has to empty it
 * first.
 */
const told: string[] = []
let restoreNotifier: () => void
beforeAll(async () => {
  server = await startTestServer()
  restoreNotifier = setNotifier({ tell: (id) => void told.push(id), ask: async () => undefined })
})
afterAll(async () => {
  restoreNotifier()
  await server.close()
})

const features = [tables, texts, multiTexts, layouts]
const enter = (drawingId: string) =>
  openHeadless({ url: server.url, token: server.token, drawingId, features, socket: false })
/**
 * One transaction, thus one step to undo. The promise is handed on, so that the window with a
 * connection can be awaited while the one away just goes on.
 */
const step = (one: HeadlessClient, fill: (t: ReturnType<HeadlessClient['transaction']>) => void) => {
  const transaction = one.transaction()
  fill(transaction)
  return transaction.commit('step')
}
/**
 * Layers come before text styles and layouts, so of equal names the layer is found. The cast hides
 * that a missing name gives undefined.
 */
const named = ({ drawing }: HeadlessClient, name: string): DbObject =>
  [...drawing.layers, ...drawing.textStyles, ...(drawing.layouts as unknown as DbObject[])]
    .filter((one) => one.attrs.name === name)
    .at(0) as DbObject
const write = (one: HeadlessClient, object: DbObject, change: object) =>
  step(one, (t) => {
    object.replaceAttrs({ ...object.attrs, ...change })
    t.updateEntity(object)
  })

/** What one does without a connection, and the other meanwhile; then everybody sees the same. */
async function apart(
  begin: (one: HeadlessClient) => Promise<unknown>,
  away: (one: HeadlessClient) => unknown,
  here: (one: HeadlessClient) => Promise<unknown>,
): Promise<HeadlessClient> {
  const { id } = await server.newDrawing()
  const [a, b] = [await enter(id), await enter(id)]
  // Only the window that goes away gets this; the other one deletes and renames without it.
  keepUsedStyles(a.drawing)
  await begin(a)
  await meet([a, b])
  a.leave(true)
  void away(a)
  await here(b)
  await meet([a, b])
  await meet([a, b])
  // Opened only after both have met, so neither window's own memory can make up for something the
  // server lacks.
  const fresh = await enter(id)
  for (const one of [a, b]) {
    expect(contentOf(one.drawing)).toEqual(contentOf(fresh.drawing))
    one.close()
  }
  fresh.close()
  return fresh
}

// The steps of the connected window are stored first, so those of the one away are the later ones:
// its "notes" meets "Notes" and becomes "notes 1", as letter case makes no difference. Renaming
// follows the same rule: "Plan" and "Section" both turn into "Floor", which leaves "Floor" and
// "Floor 1". Layer "0" is not made here but belongs to the drawing.
test('of two things with one name the later one gets a number, also when it is renamed', async () => {
  const { drawing } = await apart(
    (one) =>
      step(one, (t) => {
        for (const name of ['Plan', 'Section']) t.newLayout(name)
        for (const name of ['Walls', 'Doors']) t.newLayer({ name })
      }),
    (one) => {
      void step(one, (t) => {
        t.newTextStyle({ name: 'notes' })
        t.newLayout('Facade')
      })
      void write(one, named(one, 'Plan'), { name: 'Floor' })
      void write(one, named(one, 'Walls'), { name: 'Brick' })
    },
    async (one) => {
      await step(one, (t) => {
        t.newTextStyle({ name: 'Notes' })
        t.newLayout('Facade')
      })
      await write(one, named(one, 'Section'), { name: 'Floor' })
      await write(one, named(one, 'Doors'), { name: 'Brick' })
    },
  )
  const names = (list: readonly unknown[]) => (list as readonly DbObject[]).map(({ attrs }) => attrs.name).sort()
  expect(names(drawing.layouts)).toEqual(['Facade', 'Facade 1', 'Floor', 'Floor 1'])
  expect(names(drawing.layers)).toEqual(['0', 'Brick', 'Brick 1'])
  expect(names(drawing.textStyles)).toEqual(['Notes', 'notes 1'])
})

test('a style that is deleted while somebody away draws with it stays, and he is told', async () => {
  // Emptied in place, because the notifier holds on to this very array.
  told.length = 0
  const { drawing } = await apart(
    (one) => step(one, (t) => void t.newTextStyle({ name: 'Large', widthFactor: 2 })),
    (one) =>
      step(one, (t) => {
        const text = { position: { x: 0, y: 0 }, delta: JSON.stringify([{ insert: 'A' }]), fontSize: 3 }
        t.newEntity('multiText', { ...text, textStyleId: named(one, 'Large').id })
      }),
    (one) => step(one, (t) => t.destroyEntity(named(one, 'Large'))),
  )
  const [text] = drawing.entities()
  // Looked up through the text in the fresh window: the style has to be there under the identifier
  // the text names, and with its width factor, not just as an empty record of that name.
  expect(drawing.getObject(text.attrs.textStyleId)?.attrs).toMatchObject({ name: 'Large', widthFactor: 2 })
  expect(told).toEqual(['tips.commit.stillUsed'])
})

/** What the records say of layers and styles, and with what a window draws. */
const current = ({ drawing }: HeadlessClient) => {
  // Missing objects are left out and the rest joined, so two layers that are both marked current
  // would show up as "A,B" and fail the comparison.
  const names = (objects: readonly (DbObject | undefined)[]) => objects.flatMap((one) => one?.attrs.name ?? []).join()
  return [
    names(drawing.layers.filter(({ attrs }) => attrs.isCurrentLayer)),
    names(drawing.textStyles.filter(({ attrs }) => attrs.current)),
    names([drawing.currentLayer, drawing.currentTextStyle]),
  ]
}
/**
 * Layer and text style change in one step, so a single undo takes back both. The style has an "s"
 * after its name because `named` would otherwise find the layer.
 */
const choose = (one: HeadlessClient, name: string) =>
  step(one, (t) => {
    makeCurrent(t, one.drawing.textStyles, named(one, `${name}s`))
    makeCurrent(t, one.drawing.layers, named(one, name), { flag: 'isCurrentLayer' })
  })

test('of several layers and styles that people choose one is current, and nobody takes back what another has chosen', async () => {
  const { id } = await server.newDrawing()
  const [a, b] = [await enter(id), await enter(id)]
  const both = () => [a, b].map(current)
  await step(a, (t) => {
    for (const name of ['A', 'B', 'C']) t.newLayer({ name })
    // "0s" is current from the start, so the first choice also has to take the mark off another
    // style.
    for (const name of ['0s', 'As', 'Bs', 'Cs']) t.newTextStyle({ name, current: name === '0s' })
  })
  await meet([a, b])
  a.leave(true)
  void choose(a, 'A')
  // Stored before the choice of the one away, which arrives only at the meeting. Hence the records
  // then say A, though this window goes on drawing with B.
  await choose(b, 'B')
  await meet([a, b])
  // Everybody draws on with his own.
  expect(both()).toEqual([
    ['A', 'As', 'A,As'],
    ['A', 'As', 'B,Bs'],
  ])
  await choose(b, 'C')
  await meet([a, b])
  // Takes back A in this window only, which then draws with B. The records keep C, the later
  // choice of the other.
  await a.undo()
  await meet([a, b])
  expect(both()).toEqual([
    ['C', 'Cs', 'B,Bs'],
    ['C', 'Cs', 'C,Cs'],
  ])
  await a.redo()
  // C was chosen when the records said A, so undoing it leads back to A and not to B.
  await b.undo()
  await meet([a, b])
  const fresh = await enter(id)
  expect([...both(), current(fresh)]).toEqual([
    ['A', 'As', 'A,As'],
    ['A', 'As', 'A,As'],
    ['A', 'As', 'A,As'],
  ])
  for (const one of [a, b, fresh]) one.close()
})
