/*
 * Plays steps on the drawings of several disciplines, all on one test server, and expects that
 * tryNetwork finds no fault. The first two groups get their steps from a seed, for one person or
 * for two. The other two have them written out: in the third a final undo is added to each case,
 * and in the fourth the steps are played as they stand. Whatever the group, a fault is turned into
 * text by tellFault, which needs the same discipline and the same steps that were tried.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { startTestServer, type TestServer } from '../server.ts'
import type { Discipline } from './discipline.ts'
import { disciplines } from './disciplines.ts'
import type { Step } from './steps.ts'
import { stepsOf, tellFault, tryNetwork } from './trial.ts'

let server: TestServer
/**
 * Does nothing until beforeAll has put the real one in its place, so that it can be called at any
 * time.
 */
let restore = () => {}
beforeAll(async () => {
  // Messages go nowhere, and a question is answered with undefined at once, so that no step waits
  // for somebody to reply.
  restore = setNotifier({ tell: () => undefined, ask: async () => undefined })
  server = await startTestServer()
})
afterAll(async () => {
  restore()
  await server.close()
})

// `npm run soak -- networks --only NAME --seed N --rounds 1 --steps 25` tells the fewest steps of one that fails.
test.each(disciplines.map((discipline) => [discipline.name, discipline] as const))(
  'what stands on %s and is written beside them follows every change',
  async (_name, discipline) => {
    // One seed after the other, with 25 steps for each. The first fault ends the test, as the
    // expectation throws, and both seeds have to fit into its 180 seconds.
    for (const seed of [1, 2]) {
      const steps = stepsOf(discipline, seed, 25)
      const fault = await tryNetwork(server, discipline, steps)
      // A falsy fault is handed on by && as it is, so only undefined passes, and not null or
      // false. Any real fault becomes the text of tellFault, which then stands in the message of
      // the failed expectation.
      expect(fault && tellFault(fault, discipline, steps)).toBeUndefined()
    }
  },
  180_000,
)

// Each discipline here comes with a single seed of its own, unlike above, where all of them run
// through the same two.
test.each([
  ['water', 201],
  ['ducts', 120],
  ['trays', 121],
])('two people change %s, and each takes back his own steps', async (name, seed) => {
  // A name in the table has to be exactly that of one of the disciplines, since the cast takes the
  // result of find without asking whether there was any.
  const discipline = disciplines.find((one) => one.name === name) as Discipline
  // The 2 at the end is for two people, so that the steps of both are mixed in one list. Above it
  // is left out.
  const steps = stepsOf(discipline, seed, 25, 2)
  const fault = await tryNetwork(server, discipline, steps)
  expect(fault && tellFault(fault, discipline, steps)).toBeUndefined()
})

const p = (x: number, y: number) => ({ x, y })
/**
 * Two corners a million away from the origin. The coordinates in the cases stay below 15,000, so a
 * window of these two takes in the whole plan. The stretches use the same million for the sides
 * they leave open: from p(6930, -1e6) to p(1e6, 1e6) is bounded only on the left, at x = 6930.
 */
const all = [p(-1e6, -1e6), p(1e6, 1e6)]
/**
 * Two makers of steps that differ only in who acts: 0 for the first and 1 for the second. The act
 * has to be one that the discipline of the case has, with the values that this act reads there. So
 * 'number' takes { at, number } in risers, but { at, key, value } in heating, and the type of the
 * values doesn't tell them apart here.
 */
const [a, b] = [0, 1].map(
  (who) =>
    (act: string, values: Step['values']): Step => ({ act, values, who }),
)
/**
 * It belongs to the first person unless its `who` is replaced, as is done at the end of the cases
 * below.
 */
const undo = (times = 1) => a('undo', { times })

// `what` completes the title of the test. `who` is the one that takes back at the end, the first
// person if left out, and `times` is how far he goes, once if left out. It isn't tied to the
// number of acts listed for him: in the first case he has one act here, and takes back four times.
test.each([
  {
    what: 'a valve on a pipe that goes back, and back again',
    name: 'water',
    steps: [
      a('move all in', { window: [p(830, 1930), p(7130, 6530)], by: p(-400, -300) }),
      b('valve', { at: p(3500, 7200) }),
    ],
    times: 4,
  },
  {
    what: 'a valve on a pipe that is there no longer',
    name: 'water',
    steps: [a('copy', { isLine: true, at: p(4400, 5700), by: p(-1600, -400) }), b('valve', { at: p(-200, 7900) })],
  },
  {
    what: 'what an erased label says of a pipe that is shorter now',
    name: 'water',
    steps: [
      a('erase', { isLine: false, at: p(3300, 7300) }),
      b('pipe', { from: p(800, 4400), to: p(5100, 4400), system: '给水', size: 40 }),
    ],
  },
  {
    what: 'the gap of a pipe that was mirrored since',
    name: 'fixtures',
    steps: [b('mirror', { window: all, line: [p(-200, 5300), p(-200, 6300)], keeps: false })],
    times: 2,
  },
  {
    what: 'what a pipe knows of a symbol that was moved off it',
    name: 'fixtures',
    steps: [
      a('mirror', { window: all, line: [p(9400, 2200), p(9400, 3200)], keeps: false }),
      b('move', { isLine: false, at: p(3100, 7200), by: p(1100, 0) }),
    ],
    times: 2,
  },
  {
    what: 'a label that was erased since, and no other one',
    name: 'water',
    steps: [
      undo(4),
      b('mirror', { window: all, line: [p(3900, 700), p(4900, 700)], keeps: false }),
      b('erase', { isLine: true, at: p(8100, 1600) }),
      b('stretch', { from: p(6930, -1e6), to: p(1e6, 1e6), by: p(700, 0) }),
    ],
    times: 2,
  },
  {
    what: 'the last of three labels on a pipe that has gone back under them',
    name: 'water',
    steps: [
      a('stretch', { from: p(-1e6, 2430), to: p(1e6, 1e6), by: p(0, -1600) }),
      b('label', { at: p(10_700, 4100) }),
      undo(2),
    ],
    who: 1,
  },
  {
    what: 'the size of a riser beside a pipe that had become one with its neighbour',
    name: 'heating',
    steps: [
      a('connect', { first: p(-300, 7100), second: p(4300, 4400) }),
      b('move', { isLine: true, at: p(7300, 8300), by: p(3000, 0) }),
      b('stretch', { from: p(1430, -1e6), to: p(1e6, 1e6), by: p(-3000, 0) }),
      undo(),
      b('number', { at: p(10_700, 4900), key: 'diameter', value: 7 }),
      a('valve', { at: p(6400, 4100) }),
    ],
    who: 1,
  },
  {
    what: 'the gap of a pipe that has become one with its neighbour',
    name: 'fixtures',
    steps: [b('rank', { at: p(5500, 7600), command: 'pipeLineDown' })],
  },
  {
    what: 'the distance of a duct that stays from a wall that goes back',
    name: 'ducts',
    steps: [
      a('stretch', { from: p(-1e6, 2330), to: p(1e6, 1e6), by: p(0, 1100) }),
      b('to wall', { at: p(9400, 1400) }),
    ],
  },
  {
    what: 'labels of ducts that were copied in a plan which is turned back',
    name: 'ducts',
    steps: [
      a('turn', { window: all, base: p(6400, 3400) }),
      b('mirror', { window: [p(330, 1030), p(9430, 4630)], line: [p(5900, 1600), p(5900, 2600)], keeps: true }),
    ],
  },
  {
    what: 'all of a pipe that is divided again',
    name: 'heating',
    steps: [
      a('move', { isLine: true, at: p(3800, 1500), by: p(-100, -400) }),
      b('stretch', { from: p(-1e6, -470), to: p(1e6, 1e6), by: p(0, -100) }),
    ],
  },
  {
    what: 'a part that was turned, and no label beside it',
    name: 'heating',
    steps: [
      a('turn', { window: [p(2130, 3230), p(3730, 4830)], base: p(10_900, 5000) }),
      a('copy', { isLine: false, at: p(10_400, 7000), by: p(0, -400) }),
      b('stretch', { from: p(1630, -1e6), to: p(1e6, 1e6), by: p(-3000, 0) }),
    ],
    times: 4,
  },
  {
    what: 'a part that was mirrored, and nothing that stands on a pipe beside it',
    name: 'fixtures',
    steps: [
      b('mirror', { window: [p(1630, 4330), p(6530, 5630)], line: [p(8500, 4800), p(8500, 5800)], keeps: false }),
      a('put', { command: 'brokenPipeSymbol', at: p(5200, 3900) }),
      b('undo', { times: 1 }),
      b('move', { isLine: false, at: p(12_500, 3300), by: p(0, 3000) }),
    ],
    who: 1,
  },
  {
    what: 'a stretch that had left a chain at its wall, though its other end hangs on nothing',
    name: 'risers',
    steps: [
      a('erase', { isLine: true, at: p(10_700, 8300) }),
      a('stretch', { from: p(30, -1e6), to: p(1e6, 1e6), by: p(-100, 0) }),
    ],
  },
  {
    what: 'a pipe under which two had become one, and the label of the one that stays does so too',
    name: 'water',
    steps: [
      b('move', { isLine: true, at: p(700, 7900), by: p(-3000, 0) }),
      a('move all in', { window: [p(2230, 2130), p(5030, 7230)], by: p(-400, 0) }),
      a('mirror', {
        window: [p(1730, 230), p(11_430, 7230)],
        line: [p(12_200, 6500), p(13_200, 6500)],
        keeps: false,
      }),
    ],
    times: 4,
    who: 1,
  },
  {
    what: 'a copied pipe, and the size beside one that it had covered stays with that',
    name: 'water',
    steps: [
      b('turn', { window: [p(230, -370), p(6430, 6230)], base: p(10_200, -100) }),
      b('copy', { isLine: true, at: p(11_800, 2900), by: p(0, 1100) }),
      a('copy', { isLine: true, at: p(11_600, 6800), by: p(1600, 0) }),
      a('stretch', { from: p(-1e6, 630), to: p(1e6, 1e6), by: p(0, -3000) }),
    ],
    who: 1,
  },
  {
    what: 'a sprinkler, and the chain beside it is there once, though another has taken that back and made it again',
    name: 'risers',
    steps: [
      b('move', { isLine: true, at: p(3900, 6400), by: p(-300, 0) }),
      undo(),
      b('move', { isLine: true, at: p(11_800, 100), by: p(-1100, 1100) }),
      a('redo', { times: 1 }),
      b('undo', { times: 4 }),
      b('number', { at: p(10_100, 5200), number: '3' }),
    ],
    who: 1,
  },
  {
    what: 'a label that stands beside a turned plan, and tells of a pipe in it',
    name: 'water',
    steps: [
      b('erase', { isLine: true, at: p(4700, 7800) }),
      a('turn', { window: all, base: p(12_300, 8000) }),
      b('label', { at: p(12_500, 3500) }),
    ],
    times: 2,
  },
  {
    what: 'most of a plan, and a valve stays on the pipe that was only made longer',
    name: 'water',
    steps: [a('stretch', { from: p(1130, -1e6), to: p(1e6, 1e6), by: p(3000, 0) }), b('valve', { at: p(900, 4900) })],
    times: 4,
  },
  {
    what: 'a pipe that was mirrored alone since, and stays on its side',
    name: 'water',
    steps: [
      b('move', { isLine: true, at: p(9300, 2900), by: p(0, -1100) }),
      a('mirror', { window: [p(8230, 2530), p(9430, 8330)], line: [p(6400, 8300), p(6400, 9300)], keeps: false }),
    ],
    times: 4,
    who: 1,
  },
  {
    what: 'an erased duct, to where its cap was moved',
    name: 'fans',
    steps: [
      a('erase', { isLine: true, at: p(500, 7500) }),
      b('move all in', { window: [p(330, 830), p(7730, 8130)], by: p(0, 400) }),
    ],
  },
  {
    what: 'the width of a duct, and others that were drawn and moved since stay together',
    name: 'fans',
    steps: [
      b('edit duct', { at: p(5900, 200), width: 500 }),
      a('upright', { at: p(11_600, 200), shape: 'circle' }),
      a('stretch', { from: p(11_130, -1e6), to: p(1e6, 1e6), by: p(-700, 0) }),
    ],
    times: 2,
    who: 1,
  },
  {
    what: 'a duct from under a branch, which names it no more',
    name: 'ducts',
    steps: [
      b('stretch', { from: p(-1e6, -370), to: p(1e6, 1e6), by: p(0, 1100) }),
      a('move all in', { window: [p(4730, 5230), p(7130, 7930)], by: p(0, -3000) }),
      b('branch', { at: p(2200, 3600), by: -2500, width: 320 }),
    ],
  },
  {
    what: 'most of the pipes, and a valve stays on the one that had stayed',
    name: 'heating',
    steps: [
      a('mirror', { window: [p(2030, 2930), p(11_330, 3930)], line: [p(5300, 7900), p(6300, 7900)], keeps: false }),
      b('valve', { at: p(-400, 6700) }),
    ],
    times: 4,
  },
  {
    what: 'a wire in which another has put a lamp, with all pieces of it',
    name: 'wires',
    steps: [
      a('move', { isLine: true, at: p(2200, 2200), by: p(1600, 0) }),
      a('mirror', { window: all, line: [p(2900, 6900), p(2900, 7900)], keeps: true }),
      b('stretch', { from: p(3230, -1e6), to: p(1e6, 1e6), by: p(400, 0) }),
      a('lamp', { at: p(4800, 5600) }),
    ],
    times: 4,
    who: 1,
  },
  {
    what: 'an erased elbow, to the side that was moved meanwhile',
    name: 'ducts',
    steps: [
      a('erase fitting', { at: p(12_200, -400) }),
      b('move', { isLine: true, at: p(12_400, 4300), by: p(0, -3000) }),
      b('stretch', { from: p(5630, -1e6), to: p(1e6, 1e6), by: p(100, 0) }),
    ],
  },
])('one takes his step back, and with it goes $what', async ({ name, steps, times, who = 0 }) => {
  const discipline = disciplines.find((one) => one.name === name) as Discipline
  // The undo comes after the steps of both, and goes into a new list, so that the table stays as
  // it is. `who` has to stand behind the spread, or the 0 from undo would win. With times 4 and
  // who 1 the last step is { act: 'undo', values: { times: 4 }, who: 1 }; if times is undefined,
  // the default of undo makes it 1.
  const story = [...steps, { ...undo(times), who }]
  const fault = await tryNetwork(server, discipline, story)
  // It gets the story and not the steps of the table, so that a fault that only the undo brings
  // about can be told with it.
  expect(fault && tellFault(fault, discipline, story)).toBeUndefined()
})

// Each row is a tuple of title, discipline and steps, and nothing is added to the steps. Where
// something has to be taken back or made again, the row says so itself: in the one for tables the
// second person takes back one, the first one four, and then the second makes two again before he
// fills in once more. Their order is what is tested, so a step can't be moved without changing the
// case.
test.each([
  [
    'two lamps are moved, and another wire passes where one had been',
    'wires',
    [
      a('wire', { from: p(4500, 500), to: p(4500, 4200), loop: 'WL1' }),
      a('wire', { from: p(7600, 1200), to: p(5200, 1200), loop: 'WL2' }),
      a('move', { isLine: true, at: p(4000, 1900), by: p(300, 0) }),
      a('move all in', { window: [p(30, 1230), p(6630, 7130)], by: p(0, 1600) }),
    ],
  ],
  [
    'a tray is let go where another fitting lies',
    'trays',
    [
      a('move', { isLine: false, at: p(11_700, 1400), by: p(0, 1100) }),
      a('mirror', { window: all, line: [p(7000, 5200), p(7000, 6200)], keeps: true }),
      a('erase', { isLine: true, at: p(8500, 2900) }),
      a('drag', { isLine: false, at: p(3100, 1400), by: p(0, 400) }),
      a('move', { isLine: true, at: p(6300, 900), by: p(0, -400) }),
      a('turn', { window: [p(5730, -170), p(6630, 5130)], base: p(3200, 8500) }),
    ],
  ],
  [
    'tables are moved again after another has taken back what he had filled in',
    'tables',
    [
      a('fill', {}),
      a('fill', {}),
      b('all', { window: all, by: p(-3000, -300) }),
      b('undo', { times: 1 }),
      undo(4),
      b('redo', { times: 2 }),
      b('fill', {}),
    ],
  ],
])('what belongs together stays so when %s', async (_what, name, steps) => {
  const discipline = disciplines.find((one) => one.name === name) as Discipline
  const fault = await tryNetwork(server, discipline, steps)
  // The same steps are told as were tried, without a final undo.
  expect(fault && tellFault(fault, discipline, steps)).toBeUndefined()
})
