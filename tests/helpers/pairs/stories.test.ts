/*
 * Checks that undo brings a shared drawing back although several people's changes overlap. Rounds,
 * drawn from seeds or written out by hand, go through tryRound, which compares the end with the
 * look of the untouched scene. The last two tests steer two people step by step in one copy, and
 * let them hear of each other between steps wherever the next one depends on it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { meet } from '../headlessClient.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { scenes } from '../scenes/scenes.ts'
import { p, type Scene } from '../scenes/scene.ts'
import { startTestServer, type TestServer } from '../server.ts'
import { roundOf, tellRound, Trials } from './pairs.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const sceneOf = (name: string) => scenes.find((one) => one.name === name) as Scene

// `npm run soak -- rounds` tries many.
test.each([
  ['risers', [18, 1043]],
  ['trays', [12, 1029]],
  ['writings', [5, 1019]],
  ['fixtures', [1003]],
  ['sheets', [3]],
])('three to five people take back all that they have done, and %s are as before', async (name, seeds) => {
  const trials = await Trials.of(server, sceneOf(name))
  for (const seed of seeds) {
    // The seed also sets how many people there are: 18 gives three, 1043 gives five. With five
    // deeds the list of undos has 35 entries, 20 at random and three for each deed; tryRound
    // passes over those of people who have nothing left to undo.
    const round = roundOf(trials.scene, seed, 3 + (seed % 3), 5)
    const fault = await trials.tryRound(round)
    expect(fault && `${tellRound(round)}: ${fault}`).toBeUndefined()
  }
})

// Here each deed has just one entry in back, so a deed that took two steps would leave one of them
// standing at the end.
test.each([
  {
    of: 'comes back with its mark',
    deeds: [
      { who: 1, name: 'second branch' },
      { who: 0, name: 'erase labelled pipe' },
      { who: 2, name: 'erase labelled pipe' },
    ],
    back: [0, 1, 2],
  },
  {
    of: 'says in the end what its mark says',
    deeds: [
      ...['erase valve', 'second branch', 'erase valve'].map((name) => ({ who: 0, name })),
      ...['stretch', 'height'].map((name) => ({ who: 1, name })),
    ],
    back: [0, 0, 1, 1, 0],
  },
])('the text of a mark $of', async ({ deeds, back }) => {
  const trials = await Trials.of(server, sceneOf('water'))
  expect(await trials.tryRound({ deeds, back })).toBeUndefined()
})

async function together(name: string, work: (a: Draughtsman, b: Draughtsman) => Promise<void>): Promise<void> {
  const trials = await Trials.of(server, sceneOf(name))
  const people = await trials.enterAll(2)
  await work(people[0], people[1])
  for (const person of people) person.close()
}
const hear = (...people: Draughtsman[]) => meet(people.map(({ client }) => client))
/**
 * The x of 50,000 is also how the first story finds this line again.
 */
const line = (person: Draughtsman, y: number) => person.click('drawLine', {}, p(50_000, y), p(53_000, y))

test('an undo means the step that came last, though nothing is left of it', () =>
  together('risers', async (a, b) => {
    const find = (person: Draughtsman) => person.nearest(['wsdStandpipe'], p(500, 3000)) as DbEntity
    // Read in the window of b and looked up anew each time, since the object is erased and comes
    // back in between.
    const size = () => find(b).attrs.customedProps.diameter
    const before = size()
    await line(a, 50_000)
    await a.setProperty([find(a)], 'customedProps.diameter', before + 15)
    await hear(a, b)
    await b.use('destroy', [find(b)])
    // The first undo of a is for the diameter, whose object b has erased by then. Then b brings
    // the object back, and the second undo of a takes the line away.
    for (const one of [a, b, a]) {
      await hear(a, b)
      await one.replay('undo', 1)
    }
    await hear(a, b)
    expect(size()).toBe(before)
    expect(a.entities('line').filter(({ attrs }) => attrs.x1 === 50_000)).toEqual([])
  }))

test('a deleted sheet comes back, though its deletion was done again while others worked', () =>
  together('sheets', async (a, b) => {
    const names = ({ drawing }: Draughtsman) => drawing.layouts.map(({ attrs }) => attrs.name).sort()
    const before = names(b)
    await sceneOf('sheets').deeds['delete details'](b)
    await hear(a, b)
    await b.replay('undo', 1)
    await hear(a, b)
    b.client.leave(true)
    const redone = b.replay('redo', 1)
    // The line of a has to come after the deletion is waiting in the queue of b and before b is
    // connected again, so the redo is awaited only after comeBack.
    while (!b.client.queue.dataWithoutCommit.length) await new Promise((resolve) => setTimeout(resolve, 1))
    await line(a, 50_000)
    await b.client.comeBack()
    await redone
    await hear(a, b)
    expect(names(a)).toHaveLength(before.length - 1)
    await b.replay('undo', 1)
    await hear(a, b)
    expect([names(a), names(b)]).toEqual([before, before])
  }))
