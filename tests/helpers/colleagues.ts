/*
 * Lets two headless clients change one drawing on a test server and looks for what went wrong.
 * tryDeeds builds a house, gives each deed to act, and waits in comeToRest until those with a
 * connection agree; a crash goes to openAgain instead. At the end both come back, and a fresh
 * client reads the drawing from the server: each window must equal it, and its walls and chains
 * must hold together. randomDeeds makes sequences for this, and shortest cuts down one that fails.
 */
import { isDeepStrictEqual } from 'node:util'
import { setTimeout as wait } from 'node:timers/promises'
import type { Feature } from '#common/feature.ts'
import { transformModels } from '#commands/framework/previews/motion.ts'
import { withPassives } from '#commands/framework/withPassives.ts'
import { planStretch } from '#commands/modify/stretch/plan.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import { nameFollower } from '#database/entities/dimension/following.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { contentOf, type HeadlessClient, openHeadless } from './headlessClient.ts'
import { type KeyValueStore, memoryStore } from '#common/page/storage.ts'
import { sendLeftBatches } from '#database/commit/sending/unsent.ts'
import type { Random } from './randoms.ts'
import type { TestServer } from './server.ts'

const found = import.meta.glob<{ default: Feature }>(
  [
    '/src/database/**/feature.ts',
    '/src/plugins/arch/shared/feature.ts',
    '/src/plugins/arch/objects/{wall,pillar,opening,spaces}/feature.ts',
  ],
  { eager: true },
)
const features = Object.values(found).map((module) => module.default)

const kinds = [
  'longer',
  'deeper',
  'move',
  'draw',
  'erase',
  'width',
  'door',
  'axis',
  'color',
  'undo',
  'redo',
  'away',
  'back',
  'crash',
] as const

/** What one of two people does. Numbers from 0 to 1 say to what, where and how far. */
export interface Deed {
  who: 0 | 1
  kind: (typeof kinds)[number]
  which: number
  where: number
  far: number
}

/** Mostly changes, and now and then a break of the connection. */
const shares: readonly Deed['kind'][] = [
  ...['longer', 'deeper', 'move', 'move', 'move', 'draw', 'draw', 'erase', 'width', 'door', 'axis', 'axis'],
  ...['color', 'undo', 'undo', 'redo', 'away', 'away', 'away', 'away', 'back', 'back', 'crash'],
] as Deed['kind'][]

/**
 * The last seven entries of shares are away, back and crash, so one person alone draws from the 16
 * before them and keeps the connection. random() stands before people < 2, so one person uses up
 * as many numbers as two.
 */
export const randomDeeds = (random: Random, count: number, people = 2): Deed[] =>
  Array.from({ length: count }, () => ({
    who: random() < 0.5 || people < 2 ? 0 : 1,
    kind: shares[Math.floor(random(0, shares.length - (people < 2 ? 7 : 0)))],
    which: random(),
    where: random(),
    far: random(),
  }))

interface Person extends HeadlessClient {
  store: KeyValueStore
}

/**
 * The store outlives its client: openAgain passes the old one on, which is how a new page finds
 * what the last one left unsent.
 */
const enter = async (
  { url, token }: TestServer,
  drawingId: string,
  store: KeyValueStore = memoryStore(),
): Promise<Person> => Object.assign(await openHeadless({ url, token, drawingId, features, store }), { store })

/**
 * The promise of the commit goes back to the caller: build awaits it, tryDeeds just listens for
 * its failure.
 */
const step = (client: HeadlessClient, name: string, fill: (t: BatchRequestTransaction) => void) => {
  const t = client.transaction()
  fill(t)
  return t.commit(name)
}

/** How far apart upright walls stand at first. */
const BAY = 4000

/** A house of four bays with its rooms, axes, and a chain of dimensions along these. */
async function build(client: HeadlessClient): Promise<void> {
  const wall = (t: BatchRequestTransaction, x1: number, y1: number, x2: number, y2: number) =>
    t.newEntity('wall', { customedProps: { start: { x: x1, y: y1 }, end: { x: x2, y: y2 } } })
  // Upright walls and axes stand at 0, 4000, 8000 and 12000, which makes three bays.
  const places = [0, 1, 2, 3].map((bay) => bay * BAY)
  const length = places[3]
  await step(client, 'house', (t) => {
    wall(t, 0, 0, length, 0)
    wall(t, length, 0, length, 6000)
    wall(t, length, 6000, 0, 6000)
    wall(t, 0, 6000, 0, 0)
    for (const x of places.slice(1, -1)) wall(t, x, 0, x, 6000)
  })
  await step(client, 'rooms', (t) => {
    for (const x of places.slice(1))
      t.newEntity('room', { customedProps: { name: `Room ${x}`, txtPos: { x: x - BAY / 2, y: 3000 } } })
  })
  const axes: DbEntity[] = []
  await step(client, 'axes', (t) => {
    for (const x of places) axes.push(t.newEntity('line', { x1: x, y1: -3000, x2: x, y2: -1000 }))
  })
  await step(client, 'chain', (t) => {
    // One tie for each axis, in the order of places. As x comes from places.slice(1), its index i
    // belongs to the axis before it: x 4000 has i 0 and measures from 0 to 4000.
    const on = axes.map(({ selId }) => ({ on: [selId] }))
    const at = (x: number, y: number) => ({ x, y })
    const chain = t.newEntity('continueDimension', {
      customedProps: {
        alignedDimensions: places.slice(1).map((x, i) => ({
          linePoint1: at(places[i], -1000),
          linePoint2: at(x, -1000),
          dimLinePoint: at(x, -500),
          startTie: on[i],
          endTie: on[i + 1],
        })),
      },
    })
    for (const axis of axes) {
      // The tie is written on both sides: the chain holds its axes, and each axis names the chain.
      nameFollower(axis, [chain.selId])
      t.updateEntity(axis)
    }
  })
}

const ofType = (client: HeadlessClient, type: string) =>
  client.drawing.entities().filter((one) => one.typeName === type && !one.isDestroyed()) as DbEntity[]

/**
 * Made for shares from 0 to just below 1. An empty list gives undefined, which the deeds take as
 * nothing to do.
 */
const pick = <T>(list: readonly T[], share: number): T | undefined => list[Math.floor(share * list.length)]

function pull(client: HeadlessClient, window: Rect, offset: { x: number; y: number }) {
  const { whole, parts } = planStretch(client.drawing.entities() as DbEntity[], {
    windows: [window],
    picked: new Set(),
  })
  const moved = withPassives(whole, 'stretchCmd')
  // withPassives may have added an entity that parts holds too; left there, it would be shifted
  // twice.
  for (const one of moved) parts.delete(one)
  return step(client, 'StretchCmd', (t) => {
    transformModels(t, moved, [{ translate: offset }])
    for (const [entity, points] of parts) {
      entity.updateStretchModel(points, offset)
      t.updateEntity(entity)
    }
    t.disconnectRefModel()
  })
}

interface Wall extends DbEntity {
  start(): Point
  end(): Point
}
const isUpright = (wall: Wall): boolean => Math.abs(wall.start().x - wall.end().x) < 1

/** Nobody pushes a wall nearer than this to the next one. */
const LEAST_BAY = 1400

/** Without waiting for an answer, as people do. What he does leaves every wall joined, as long as he is alone. */
function act(person: Person, { who, kind, which, where, far }: Deed): Promise<unknown> | undefined {
  const walls = ofType(person, 'wall') as Wall[]
  const uprights = walls.filter(isUpright).toSorted((a, b) => a.start().x - b.start().x)
  // A divided wall is several entities on one line; rounding and the set make one place of them.
  // As uprights are sorted, places ascend.
  const places = [...new Set(uprights.map((one) => Math.round(one.start().x)))]
  // The outer walls are left out, so an inner one has a place on either side, which 'move' relies
  // on.
  const inner = uprights.filter((one) => ![places[0], places.at(-1)].includes(Math.round(one.start().x)))
  const wall = pick(walls, which)
  // Hundreds from -300 to 300 without 0: far 0 gives -300, 0.4 gives -100, 0.9 gives 200, and 0.5,
  // which would be 0, becomes 300.
  const wish = (Math.floor(far * 6) - 3 || 3) * 100
  switch (kind) {
    case 'longer': {
      const bay = Math.floor(which * (places.length - 1))
      const [from, to] = [places[bay], places[bay + 1]]
      // A bay that would get too narrow is made 300 wider instead, so this deed isn't dropped.
      const way = to - from + wish < LEAST_BAY ? 300 : wish
      // From right to left, so also what only reaches into it.
      const x = from + (to - from) * (0.2 + where * 0.6)
      // The window begins inside the bay and reaches far past the right end, so this bay changes
      // its width and what stands to the right of it moves along.
      return pull(person, { x, y: 20_000, width: 40_000, height: 40_000 }, { x: way, y: 0 })
    }
    case 'deeper':
      // The lower edge lies at 3500: the wall at 6000 and the upper ends of the uprights are
      // inside, the wall at 0 stays.
      return pull(person, { x: -20_000, y: 20_000, width: 60_000, height: 16_500 }, { x: 0, y: wish })
    case 'move': {
      const moved = pick(inner, which)
      if (!moved) return
      const at = places.indexOf(Math.round(moved.start().x))
      // The room on the side he pushes to. A bay of 4000 pushed by -300 keeps 3700, which is
      // enough; one of 1600 would keep 1300, and nothing is done.
      const room = wish < 0 ? places[at] - places[at - 1] : places[at + 1] - places[at]
      if (room - Math.abs(wish) < LEAST_BAY) return
      return step(person, kind, (t) => {
        const models = withPassives([moved], 'moveCmd')
        t.addPassiveModelsBeforeOperation(models)
        transformModels(t, models, [{ translate: { x: wish, y: 0 } }])
        t.disconnectRefModel()
      })
    }
    case 'draw': {
      const bay = Math.floor(which * (places.length - 1))
      const [from, to] = [places[bay], places[bay + 1]]
      if (to - from < 2.5 * LEAST_BAY) return
      // Not both in one place.
      const x = Math.round(from + (to - from) * (who ? 0.42 : 0.58)) + Math.floor(where * 9)
      // From the lowest to the highest end, so the new wall meets both long walls even after the
      // house was made deeper.
      const ys = walls.flatMap((one) => [one.start().y, one.end().y])
      const [start, end] = [Math.min(...ys), Math.max(...ys)].map((y) => ({ x, y }))
      return step(person, kind, (t) => t.newEntity('wall', { customedProps: { start, end } }))
    }
    case 'erase': {
      const gone = pick(inner, which)
      return (
        gone &&
        step(person, kind, (t) => {
          for (const one of withPassives([gone], 'eraseCmd')) t.destroyEntity(one)
        })
      )
    }
    case 'width':
      return (
        wall &&
        step(person, kind, (t) => {
          wall.setProperty('leftWidth', 50 + Math.floor(far * 4) * 50)
          t.updateEntity(wall)
        })
      )
    case 'door': {
      const host = pick(inner, which)
      if (!host) return
      // The hole isn't told its wall; it just lies on the wall's line, at a height from 1000 to
      // 4000.
      const position = { x: host.start().x, y: 1000 + Math.round(where * 3000) }
      return step(person, kind, (t) =>
        t.newEntity('customDoorWindow', {
          position,
          rotate: 90,
          sx: 800,
          sy: 200,
          customedProps: { name: 'hole', width: 800 },
        }),
      )
    }
    case 'axis': {
      const axis = pick(ofType(person, 'line'), which)
      return (
        axis &&
        step(person, kind, (t) => {
          // The chain isn't touched here; falseChains checks at the end that it has followed.
          axis.translate?.({ x: wish, y: 0 })
          t.updateEntity(axis)
        })
      )
    }
    case 'color':
      return (
        wall &&
        step(person, kind, (t) => {
          wall.setProperty('color', String(Math.floor(far * 6) + 1))
          t.updateEntity(wall)
        })
      )
    case 'undo':
      // Without a connection the program refuses it.
      return person.isAway ? undefined : person.undo()
    case 'redo':
      return person.isAway ? undefined : person.redo()
    case 'away':
      person.leave()
      return
    case 'back':
      // Not awaited here: the comeToRest that follows the deed does the waiting.
      void person.comeBack()
      return
    case 'crash':
      // tryDeeds deals with a crash before it gets here, since the person has to be replaced.
      return
  }
}

/** The page ends without a word, and is opened again: what it had not sent leaves then. */
async function openAgain(server: TestServer, drawingId: string, { store, queue, close }: Person): Promise<Person> {
  // Closing before these batches are in the store would lose them, and the new page would have
  // nothing to send.
  await Promise.all(queue.dataWithoutCommit.map((batch) => batch.kept()))
  close()
  const person = await enter(server, drawingId, store)
  const review = async (steps: { batchId: string }[]) => new Set(steps.map(({ batchId }) => batchId))
  await sendLeftBatches(person.queue, { store, account: '', review })
  return person
}

const REST_TIME = 20_000

/** Until nothing is on its way between those who have a connection. */
async function comeToRest(people: readonly Person[]): Promise<void> {
  const end = Date.now() + REST_TIME
  let still = 0
  // Quiet must hold three times in a row, since a message may still arrive between two looks; any
  // unrest starts the count again.
  while (still < 3) {
    if (people.some(({ drawing }) => drawing.lock)) throw new Error('A drawing is out of step')
    if (Date.now() > end) throw new Error('They do not come to rest')
    // Who is away isn't waited for, as his queue may stay full. With both away the list is empty,
    // every gives true, and the loop soon ends.
    const here = people.filter(({ isAway }) => !isAway)
    const latest = Math.max(...here.map(({ drawing }) => drawing.revision))
    const isQuiet = here.every(({ drawing, queue }) => queue.isEmpty && drawing.revision === latest)
    still = isQuiet ? still + 1 : 0
    await wait(still ? 1 : 2)
  }
}

/**
 * Goes through the identifiers of both sides, so a record that one side lacks counts as different.
 */
const differing = (one: Map<string, unknown>, other: Map<string, unknown>): string[] =>
  [...new Set([...one.keys(), ...other.keys()])].filter((id) => !isDeepStrictEqual(one.get(id), other.get(id)))

const plain = (value: unknown) => JSON.parse(JSON.stringify(value ?? null))
/** Numbers from different ways to one place differ by less than anybody can see. */
const rounded = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value ?? null), (_key, one) =>
    typeof one === 'number' ? Math.round(one * 100) / 100 + 0 : one,
  )

/** What running all passes over the whole drawing once more would change. */
function unsettled({ drawing, transaction }: HeadlessClient): string[] {
  const t = transaction()
  t.isStep = false
  const entities = drawing.entities() as DbEntity[]
  for (const entity of entities) {
    if (isParametric(entity)) entity.needUpdateAnonymous = false
    t.updateItems.set(entity.cid, entity)
  }
  // The passes run without a commit, so the server learns nothing of them. In a settled drawing
  // they find nothing to make, erase or change.
  t.preCommit('check')
  const tell = (what: string, one: { typeName: string; id?: string; attrs: object }) =>
    `${what} ${one.typeName} ${one.id}`
  return [
    ...[...t.createItems.values()].filter((one) => one.parentId === drawing.id).map((one) => tell('makes', one)),
    ...[...t.destroyItems.values()].filter((one) => one.parentId === drawing.id).map((one) => tell('erases', one)),
    ...[...t.updateItems.values()].flatMap((one) => {
      if (!one.isChanged) return []
      const [was, is] = [one.originAttrs, one.attrs].map(plain)
      const keys = [...new Set([...Object.keys(was), ...Object.keys(is), ...Object.keys(is.customedProps ?? {})])]
      const changed = keys.filter((key) => {
        // customedProps as a whole counts as equal, because its members are compared one by one
        // under their own keys. Numbers are rounded first, so 4000.001 and 4000 are the same.
        const of = (record: any) =>
          rounded(key in record ? (key === 'customedProps' ? null : record[key]) : record.customedProps?.[key])
        return !isDeepStrictEqual(of(was), of(is))
      })
      return changed.length
        ? [
            `${tell('changes', one)}: ${changed.map((key) => `${key} ${JSON.stringify(was[key] ?? was.customedProps?.[key])} → ${JSON.stringify(is[key] ?? is.customedProps?.[key])}`).join(', ')}`,
          ]
        : []
    }),
  ]
}

const falseChains = (client: HeadlessClient): string[] =>
  (ofType(client, 'continueDimension') as any[]).flatMap((chain) => {
    const axes = ofType(client, 'line').map(({ attrs }) => attrs.x1)
    return chain.items.flatMap(({ linePoint1, linePoint2 }: any) =>
      [linePoint1, linePoint2]
        .filter(({ x }) => !axes.some((at) => Math.abs(at - x) < 0.01))
        .map(({ x }) => `the chain measures at ${x}, the axes stand at ${axes}`),
    )
  })

/** Every end of a wall meets another one. */
function gaps(client: HeadlessClient): string[] {
  // Just ends are compared, so a long wall must have been divided where a partition joins it: one
  // still running from 0 to 12000 would leave the partition at 4000 free.
  const ends = (ofType(client, 'wall') as Wall[]).flatMap((wall) =>
    [wall.start(), wall.end()].map((point) => ({ wall, point })),
  )
  return ends
    .filter(
      ({ wall, point }) =>
        !ends.some(
          (other) => other.wall !== wall && Math.hypot(other.point.x - point.x, other.point.y - point.y) < 0.01,
        ),
    )
    .map(({ wall, point }) => `the wall ${wall.id} ends freely at ${point.x}, ${point.y}`)
}

/** What is wrong after these deeds; nothing when all is as it should be. */
export async function tryDeeds(server: TestServer, deeds: readonly Deed[]): Promise<string[]> {
  const { id: drawingId } = await server.newDrawing([])
  // Both enter while the drawing is empty, so the second person gets the house through the
  // connection.
  const people = [await enter(server, drawingId), await enter(server, drawingId)]
  const faults: string[] = []
  let fresh: HeadlessClient | undefined
  try {
    await build(people[0])
    await comeToRest(people)
    for (const deed of deeds) {
      if (deed.kind === 'crash') {
        people[deed.who] = await openAgain(server, drawingId, people[deed.who])
        await comeToRest(people)
        continue
      }
      const done = act(people[deed.who], deed)
      // A failed deed is noted and the sequence goes on. act gives undefined when there was
      // nothing to do or to wait for.
      done?.catch((error: unknown) => faults.push(`${deed.kind} fails: ${(error as Error)?.stack ?? error}`))
      await comeToRest(people)
    }
    for (const person of people) {
      // One after the other, so the second comes back to a drawing that already holds what the
      // first has sent.
      void person.comeBack()
      await comeToRest(people)
    }
    // Loaded from the server without a socket, this is the measure for both windows.
    fresh = await openHeadless({ url: server.url, token: server.token, drawingId, features, socket: false })
    const truth = contentOf(fresh.drawing)
    people.forEach(({ drawing }, i) => {
      const own = contentOf(drawing)
      const [id, ...more] = differing(own, truth)
      const records = [own, truth].map((all) => JSON.stringify(all.get(id)))
      if (id) faults.push(`window ${i + 1} holds ${more.length + 1} other records, such as ${records.join(' for ')}`)
    })
    // unsettled comes last, as its passes may change the entities that the other two read.
    faults.push(...gaps(fresh), ...falseChains(fresh), ...unsettled(fresh))
  } catch (error) {
    faults.push(String((error as Error)?.stack ?? error))
  } finally {
    for (const client of [...people, fresh]) client?.close()
  }
  return faults
}

/** The shortest sequence that still goes wrong. */
export async function shortest(deeds: readonly Deed[], isWrong: (deeds: readonly Deed[]) => Promise<boolean>) {
  let present = [...deeds]
  // Leaves out pieces of falling size: of 10 deeds 5, then 3, 2 and 1. After 1 the size is set to
  // 0, because half of 1 rounded up would be 1 again without end.
  for (let size = Math.ceil(present.length / 2); size >= 1; size = size > 1 ? Math.ceil(size / 2) : 0)
    for (let at = 0; at < present.length; ) {
      const less = present.toSpliced(at, size)
      // Once a piece is gone, at already points to what followed it, so it moves on just when the
      // piece was needed.
      if (await isWrong(less)) present = less
      else at += size
    }
  return present
}
