/*
 * Checks that plans edited by one or two people, with undo and redo among the edits, come out
 * without a fault. The first two suites describe a trial as plain data and hand it with the shared
 * server to tryPlan; a fault that comes back is put into words by tellFault, and that text fails
 * the assertion. One suite gets its trials from trialOf by seed, the other spells out house and
 * turns by hand. The last test drives two people itself and compares one exact point in both
 * plans. The server has to be up before the first case and is closed after the last.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../server.ts'
import { meet, Person } from './people.ts'
import { Plan } from './plan.ts'
import { type House, trialOf, type Turn } from './steps.ts'
import { tellFault, tryPlan } from './trial.ts'

/**
 * Shared by each test in the file and assigned in beforeAll. The tables given to test.each are
 * evaluated while vitest collects the tests, which is before that hook runs, so server may be read
 * inside the test callbacks but not in a table row.
 */
let server: TestServer
// Runs once for the file, not once per case, so what one case leaves on the server is still there
// for the next. The cases therefore must not count on an empty server; the last test, for one,
// asks for a drawing of its own.
beforeAll(async () => {
  // Awaited so that the variable holds the started server and not a promise, and so that vitest
  // holds back the first case until the start has finished.
  server = await startTestServer()
})
// The arrow function delays reading server until the hook runs; passing server.close directly
// would read the variable at registration, when it is still undefined. The result of close is
// returned, so vitest waits for it if it is a promise.
afterAll(() => server.close())

// Many steps on a busy machine take their time. `npm run soak -- plans --people P --seed N --rounds 1` tells the fewest steps of one that fails.
test.each([
  [3, 1],
  [6, 1],
  [9, 1],
  [8, 2],
  [18, 2],
  [224, 2],
  [235, 2],
])(
  'a plan that is changed at random states no false figure: round %i, people %i',
  async (seed, people) => {
    // The seed and the number of people are all that differs between the rows; the 30 is the same
    // for each. The trial is kept in a variable because the same object is needed twice: tryPlan
    // plays it, and tellFault needs it to describe what went wrong.
    const trial = trialOf(seed, 30, people)
    // A fault is handed back as a value and not thrown, which leaves room to describe it together
    // with its trial below. An error thrown inside tryPlan would also fail the case, but without
    // the text from tellFault.
    const fault = await tryPlan(server, trial)
    // With no fault the && yields that value itself, so tryPlan has to resolve to undefined: null
    // or false would fail here too. With a fault the right side is evaluated, and its text appears
    // in the failure message as the value that was not undefined. For the same reason tellFault
    // must give something other than undefined for a real fault.
    expect(fault && tellFault(fault, trial)).toBeUndefined()
  },
  180_000,
)

/**
 * Makes a fresh plain object with x first and y second. Being plain data, two points with the same
 * numbers count as equal in toContainEqual, which the last test relies on when it compares an end
 * with p(3100, -220).
 */
const p = (x: number, y: number) => ({ x, y })
/**
 * Gives the two corners of a window that is open to the right for practical purposes: it starts at
 * x and reaches far beyond the house in the other directions. Spread into a turn it supplies from
 * and to, so rightOf(8130) becomes from (8130, -1e6) and to (1e6, 1e6). The argument decides what
 * is inside: with 6230, the partition of across that runs from x 0 to x 9000 has one end in the
 * window and one outside, whereas -170 takes in both.
 */
const rightOf = (x: number) => ({ from: p(x, -1e6), to: p(1e6, 1e6) })
/**
 * The same kind of window for the other direction, where above means a greater y. For above(930)
 * the partition of across from (5000, 0) to (5000, 6000) has its lower end outside and its upper
 * end inside; above(-770) holds both. In the turns of this file a stretch with this window has an
 * offset in y alone, and one with rightOf has an offset in x alone.
 */
const above = (y: number) => ({ from: p(-1e6, y), to: p(1e6, 1e6) })
/**
 * A window around everything a turn puts on the plan: a copy shifted by 18000 takes the house edge
 * at x 9000 to 27000, still far inside 1e5. Spreading it copies the two references, not the
 * points, so the turns that use it share the same corner objects. Code that plays a turn must
 * therefore not change from or to in place, or later cases would get another window. Some rows
 * write the same corners out in full.
 */
const all = { from: p(-1e5, -1e5), to: p(1e5, 1e5) }
/**
 * Two partitions that run through and cross at (5000, 3600), which gives four fields between x 0
 * and 9000 and y 0 and 6000. Many rows start from this one object, so it has to stay unchanged
 * while a trial is played. The cutting values in the turns are chosen against these numbers:
 * moving a partition here changes which of its ends lie inside a window and with that what a row
 * tests.
 */
const across: House = {
  partitions: [
    [p(5000, 0), p(5000, 6000)],
    [p(0, 3600), p(9000, 3600)],
  ],
  pillars: [],
}
/**
 * Differs from across in its pillars alone: one stands on the crossing at (5000, 3600), the other
 * at (9000, 0), level with the lower end of one partition and in line with the right end of the
 * other. The spread is shallow, so both houses hold the very same partitions array, and an edit to
 * across above changes the rows that start from this house as well.
 */
const withPillars: House = { ...across, pillars: [p(9000, 0), p(5000, 3600)] }
/**
 * Here the second partition stops at the first, so the walls form a T at (5000, 3600) and not a
 * crossing, and nothing divides the part beyond x 5000. The pillar stands on the upper end of the
 * long partition, at (5000, 6000). It suits rows in which one wall ends at another and has to
 * follow it, become shorter or be divided there.
 */
const aside: House = {
  partitions: [
    [p(5000, 0), p(5000, 6000)],
    [p(0, 3600), p(5000, 3600)],
  ],
  pillars: [p(5000, 6000)],
}

/**
 * One partition runs through at y 3600 and two others end at it from opposite sides, from below at
 * x 3000 and from above at x 5000. There is no crossing, and the stretch of 2000 between the two
 * junctions is a piece bounded by a wall on a different side at each end. The upper partition is
 * 2400 long, from y 3600 to 6000, so above(5430) takes in its upper end and leaves the junction
 * outside.
 */
const small: House = {
  partitions: [
    [p(0, 3600), p(9000, 3600)],
    [p(3000, 0), p(3000, 3600)],
    [p(5000, 3600), p(5000, 6000)],
  ],
  pillars: [],
}

// Each row holds what must stay true, the house to start from and the turns in playing order. The
// explicit tuple type checks every turn against Turn, whose fields depend on act. The order is
// part of a case: an undo depends on the turns before it, so sorting them by person would test
// something else. who is 0 or 1, the two people set in the callback. times may exceed what a
// person did in the row: where a wall comes back in two pieces, person 0 erases once and then
// undoes six times. Points refer to the plan as it stands at that turn.
test.each<[string, House, Turn[]]>([
  [
    'a wall that another had pulled out comes back into a house that was stretched over it',
    across,
    [
      { who: 1, act: 'move', kind: 'wall', at: p(1100, 3400), by: p(-200, 0), meet: true },
      { who: 0, act: 'stretch', ...rightOf(8130), by: p(400, 0), meet: true },
      { who: 0, act: 'stretch', ...rightOf(-170), by: p(1200, 0) },
      { who: 1, act: 'undo', times: 1, meet: true },
      { who: 0, act: 'move', kind: 'wall', at: p(-900, 1700), by: p(0, -3000) },
      { who: 0, act: 'undo', times: 1, meet: true },
    ],
  ],
  [
    'a house that was pushed over itself is no mirrored one when that is done again',
    across,
    [
      { who: 1, act: 'stretch', ...above(4830), by: p(0, 1200), meet: true },
      { who: 0, act: 'stretch', ...above(6230), by: p(0, -3000) },
      { who: 0, act: 'stretch', ...above(4130), by: p(0, -3000), meet: true },
      { who: 1, act: 'undo', times: 1 },
    ],
  ],
  [
    'what became one with its neighbour beside an erased wall is there when that comes back',
    withPillars,
    [
      { who: 0, act: 'stretch', ...above(930), by: p(0, 900), meet: true },
      { who: 0, act: 'erase', kind: 'wall', at: p(500, 3600) },
      { who: 1, act: 'erase', kind: 'wall', at: p(1300, 4000), meet: true },
      { who: 0, act: 'undo', times: 6 },
    ],
  ],
  [
    'a wall that was drawn into another one ends at it wherever that goes back to',
    across,
    [
      { who: 1, act: 'stretch', ...above(830), by: p(0, 100), meet: true },
      { who: 0, act: 'wall', from: p(7900, 3600), to: p(7900, 6200) },
      { who: 0, act: 'move', kind: 'wall', at: p(7200, 2500), by: p(-900, 0), meet: true },
      { who: 1, act: 'undo', times: 1 },
    ],
  ],
  [
    'a wall is whole again though another measured one of its pieces meanwhile',
    small,
    [
      { who: 1, act: 'pillar', at: p(700, 200), meet: true },
      { who: 1, act: 'undo', times: 1 },
      { who: 0, act: 'measure', kind: 'wall', at: p(1700, 3200), isLevel: false, meet: true },
    ],
  ],
  [
    'pieces that become the same again go by their own names',
    across,
    [
      { who: 1, act: 'move', kind: 'wall', at: p(8600, 5000), by: p(-1200, 900), meet: true },
      { who: 0, act: 'wall', from: p(8600, 2800), to: p(8600, 7100), meet: true },
      { who: 1, act: 'undo', times: 6 },
    ],
  ],
  [
    'who moves a piece as soon as a column has parted it leaves the rest by intent',
    aside,
    [
      { who: 1, act: 'copy', kind: 'pillar', at: p(8300, 3400), by: p(-400, 0) },
      { who: 1, act: 'move', kind: 'wall', at: p(1300, 6900), by: p(200, 600), meet: true },
    ],
  ],
  [
    'a step is taken back, and its neighbours, which another had changed before it, stay as they were',
    aside,
    [
      { who: 0, act: 'stretch', ...rightOf(6230), by: p(3000, 0) },
      { who: 1, act: 'move', kind: 'wall', at: p(800, 2600), by: p(400, 0), meet: true },
      {
        who: 0,
        act: 'mirror',
        from: p(3530, -970),
        to: p(7730, 930),
        line: [p(8800, 1200), p(8800, 2200)],
        keeps: true,
      },
      { who: 0, act: 'move', kind: 'wall', at: p(4900, 1000), by: p(-1200, 0) },
      { who: 0, act: 'undo', times: 3 },
    ],
  ],
  [
    'a wall is taken back in a plan that another has turned and then stretched',
    across,
    [
      { who: 1, act: 'move', kind: 'wall', at: p(5800, -300), by: p(-200, -1200), meet: true },
      { who: 0, act: 'turn', from: p(-1e5, -1e5), to: p(1e5, 1e5), base: p(1600, 6600) },
      { who: 0, act: 'stretch', ...above(6130), by: p(0, 600) },
      { who: 0, act: 'stretch', ...rightOf(4530), by: p(-3000, 0), meet: true },
      { who: 1, act: 'undo', times: 6 },
    ],
  ],
  [
    'walls that a step had divided are whole again after another has taken his back',
    aside,
    [
      { who: 0, act: 'mirror', from: p(5830, 2130), to: p(6330, 6330), line: [p(0, 4900), p(1000, 4900)], keeps: true },
      { who: 0, act: 'axis', from: p(3200, 900), to: p(-500, 900), meet: true },
      { who: 0, act: 'stretch', ...rightOf(4630), by: p(-1200, 0) },
      { who: 1, act: 'stretch', ...above(4530), by: p(0, -3000), meet: true },
      { who: 0, act: 'undo', times: 2, meet: true },
      { who: 1, act: 'undo', times: 6 },
    ],
  ],
  [
    'a door that a step had pushed around a corner returns to its wall',
    small,
    [
      { who: 0, act: 'stretch', ...above(5430), by: p(0, -1200), meet: true },
      { who: 0, act: 'move', kind: 'wall', at: p(3500, 5000), by: p(0, -100), meet: true },
      { who: 1, act: 'move', kind: 'room', at: p(6100, 1500), by: p(0, -100), meet: true },
      { who: 0, act: 'undo', times: 6 },
    ],
  ],
  [
    'what is taken back in a plan that another has turned comes back where it was taken away',
    small,
    [
      { who: 1, act: 'turn', from: p(-1e5, -1e5), to: p(1e5, 1e5), base: p(5100, 6600) },
      { who: 1, act: 'wall', from: p(4600, 5400), to: p(-500, 5400), meet: true },
      { who: 0, act: 'undo', times: 6 },
      { who: 0, act: 'redo', times: 6 },
    ],
  ],
  [
    'a chain finds its wall again when the move of that is taken back',
    aside,
    [
      { who: 1, act: 'chain', kind: 'wall', at: p(6800, 3300), isLevel: true },
      { who: 1, act: 'stretch', ...above(5830), by: p(0, 600), meet: true },
      { who: 0, act: 'stretch', ...rightOf(1330), by: p(400, 0) },
      { who: 1, act: 'move', kind: 'wall', at: p(9300, 3000), by: p(-1200, -1200) },
      { who: 1, act: 'undo', times: 1, meet: true },
    ],
  ],
  [
    'a chain goes along with walls that another has stretched and then divided',
    across,
    [
      { who: 1, act: 'chain', kind: 'wall', at: p(9200, 900), isLevel: true },
      { who: 0, act: 'stretch', ...rightOf(930), by: p(200, 0) },
      { who: 0, act: 'move', kind: 'wall', at: p(7100, -300), by: p(-600, 600), meet: true },
      { who: 0, act: 'stretch', ...rightOf(7330), by: p(100, 0) },
      { who: 1, act: 'opening', at: p(-400, 5700), meet: true },
      { who: 0, act: 'undo', times: 2 },
    ],
  ],
  [
    'a step is taken back in a plan that was turned back under the work of another',
    aside,
    [
      { who: 0, act: 'stretch', ...above(230), by: p(0, -600), meet: true },
      { who: 0, act: 'move', kind: 'axis', at: p(8300, 900), by: p(0, 400) },
      { who: 0, act: 'turn', from: p(-1e5, -1e5), to: p(1e5, 1e5), base: p(7000, 1100) },
      { who: 1, act: 'copyWindow', from: p(5830, -870), to: p(7130, -370), by: p(-18000, 0), meet: true },
      { who: 1, act: 'stretch', ...rightOf(3730), by: p(600, 0), meet: true },
      { who: 0, act: 'undo', times: 6, meet: true },
    ],
  ],
  [
    'a step is stored that changes again what waits for its name',
    aside,
    [
      {
        who: 1,
        act: 'mirror',
        line: [p(8700, 400), p(9700, 400)],
        from: p(430, -970),
        to: p(7630, 530),
        keeps: true,
        meet: true,
      },
      {
        who: 1,
        act: 'mirror',
        line: [p(7000, 3600), p(7000, 4600)],
        from: p(8930, 6730),
        to: p(9530, 7030),
        keeps: false,
      },
      { who: 0, act: 'copy', kind: 'wall', at: p(4500, -200), by: p(-200, 0) },
      { who: 0, act: 'moveWindow', from: p(-1e5, -1e5), to: p(1e5, 1e5), by: p(0, 3000) },
      { who: 1, act: 'redo', times: 1 },
      { who: 0, act: 'turn', from: p(-1e5, -1e5), to: p(1e5, 1e5), base: p(3600, 2600), meet: true },
    ],
  ],
  [
    'what another has taken away and brought back shows itself once',
    across,
    [
      { who: 0, act: 'stretch', ...above(930), by: p(0, 200) },
      { who: 0, act: 'undo', times: 6 },
      { who: 1, act: 'move', kind: 'dimension', at: p(4300, -200), by: p(3000, 400) },
      { who: 0, act: 'redo', times: 2 },
    ],
  ],
  [
    'a door goes back with the plan though another has mirrored the walls beside it',
    aside,
    [
      { who: 0, act: 'stretch', ...above(4030), by: p(0, 1200) },
      { who: 1, act: 'moveWindow', from: p(-1e5, -1e5), to: p(1e5, 1e5), by: p(3000, -3000), meet: true },
      {
        who: 0,
        act: 'mirror',
        line: [p(9100, 6300), p(10100, 6300)],
        from: p(4130, 530),
        to: p(9330, 5930),
        keeps: false,
      },
      { who: 1, act: 'wall', from: p(1700, 6900), to: p(700, 6900), meet: true },
      { who: 1, act: 'undo', times: 6 },
    ],
  ],
  [
    'a partition stops where it was put, though the wall behind it came back',
    small,
    [
      { who: 0, act: 'stretch', ...above(5430), by: p(0, -1200), meet: true },
      { who: 1, act: 'stretch', ...above(630), by: p(0, 1200) },
      { who: 0, act: 'undo', times: 6 },
    ],
  ],
  [
    'what was moved onto a wall of another stays when that is moved',
    across,
    [
      { who: 1, act: 'move', kind: 'wall', at: p(7800, 4500), by: p(-1200, 0) },
      { who: 1, act: 'undo', times: 1 },
      { who: 0, act: 'move', kind: 'wall', at: p(1600, 3400), by: p(400, 3000) },
    ],
  ],
  [
    'a dimension that measures nothing any more goes both ways when two pull at it',
    across,
    [
      { who: 0, act: 'stretch', ...above(2630), by: p(0, -3000) },
      { who: 1, act: 'stretch', ...above(3330), by: p(0, -600), meet: true },
      { who: 1, act: 'stretch', ...rightOf(2830), by: p(200, 0) },
      { who: 0, act: 'stretch', ...rightOf(3830), by: p(-400, 0), meet: true },
    ],
  ],
  [
    'a wall that others have changed in pieces goes back as one',
    across,
    [
      { who: 0, act: 'stretch', ...above(3430), by: p(0, 3000) },
      { who: 1, act: 'stretch', ...above(530), by: p(0, -600), meet: true },
      { who: 1, act: 'move', kind: 'wall', at: p(5600, 3400), by: p(-400, 0) },
      { who: 0, act: 'move', kind: 'wall', at: p(7900, 5400), by: p(-100, -400), meet: true },
      { who: 0, act: 'undo', times: 1 },
      { who: 0, act: 'redo', times: 2 },
    ],
  ],
  [
    'a door of an erased wall stays in the one that lies there too',
    across,
    [
      { who: 0, act: 'copyWindow', from: p(930, -270), to: p(8030, 930), by: p(18000, 0) },
      { who: 1, act: 'moveWindow', from: p(-1e5, -1e5), to: p(1e5, 1e5), by: p(100, 0), meet: true },
      { who: 1, act: 'stretch', ...rightOf(4730), by: p(1200, 0) },
      { who: 1, act: 'copyWindow', from: p(-1e5, -1e5), to: p(1e5, 1e5), by: p(-18000, 0), meet: true },
      { who: 0, act: 'erase', kind: 'wall', at: p(1800, 1300) },
      { who: 1, act: 'move', kind: 'wall', at: p(2600, -300), by: p(0, 400), meet: true },
    ],
  ],
  [
    'a door that was pushed into another wall returns to its own, which another has moved',
    small,
    [
      { who: 1, act: 'move', kind: 'wall', at: p(5300, 2100), by: p(0, 1200) },
      { who: 0, act: 'stretch', ...rightOf(6930), by: p(-3000, 0) },
      { who: 1, act: 'pillar', at: p(10000, 5100), meet: true },
      { who: 0, act: 'undo', times: 1, meet: true },
    ],
  ],
  [
    'a wall that was folded over itself is whole again when that is taken back',
    across,
    [
      { who: 0, act: 'stretch', ...rightOf(4030), by: p(900, 0) },
      { who: 0, act: 'mirror', ...all, line: [p(1900, 6300), p(1900, 7300)], keeps: false },
      { who: 0, act: 'move', kind: 'wall', at: p(-500, 4500), by: p(0, -1200) },
      { who: 0, act: 'stretch', ...above(2830), by: p(0, -3000) },
      { who: 1, act: 'copy', kind: 'wall', at: p(2900, 3000), by: p(0, -400), meet: true },
      { who: 0, act: 'undo', times: 1 },
    ],
  ],
  [
    'an erased wall comes back in a plan that another has moved, with the door that stands in it',
    across,
    [
      { who: 0, act: 'stretch', ...rightOf(6830), by: p(900, 0), meet: true },
      { who: 1, act: 'stretch', ...above(3530), by: p(0, 3000) },
      {
        who: 0,
        act: 'mirror',
        from: p(-70, -170),
        to: p(9730, 4530),
        line: [p(6300, 5800), p(6300, 6800)],
        keeps: false,
      },
      { who: 1, act: 'moveWindow', ...all, by: p(100, 0), meet: true },
      { who: 0, act: 'stretch', ...above(-870), by: p(0, 400) },
      { who: 1, act: 'copy', kind: 'wall', at: p(1300, 2000), by: p(0, -400) },
      { who: 1, act: 'room', at: p(2600, 4600), meet: true },
      { who: 0, act: 'stretch', ...rightOf(1030), by: p(-900, 0), meet: true },
      { who: 1, act: 'opening', at: p(4600, -900) },
      { who: 0, act: 'measure', kind: 'wall', at: p(3100, 2800), isLevel: false, meet: true },
      { who: 1, act: 'erase', kind: 'wall', at: p(2100, -100) },
      { who: 1, act: 'undo', times: 1 },
      { who: 0, act: 'stretch', ...above(-770), by: p(0, 600), meet: true },
    ],
  ],
  [
    'a copied door stays in its wall when a mirrored plan goes back',
    withPillars,
    [
      { who: 0, act: 'moveWindow', ...all, by: p(0, 400) },
      { who: 1, act: 'move', kind: 'opening', at: p(6300, 1400), by: p(0, 600), meet: true },
      { who: 1, act: 'copyWindow', from: p(2130, 4230), to: p(3230, 6430), by: p(0, 12000) },
      { who: 0, act: 'opening', at: p(5600, 100), meet: true },
      { who: 0, act: 'turn', ...all, base: p(4700, -900), meet: true },
      { who: 0, act: 'mirror', ...all, line: [p(3300, 2200), p(3300, 3200)], keeps: false },
      { who: 1, act: 'copyWindow', from: p(1430, 330), to: p(4330, 2030), by: p(18000, 0), meet: true },
      { who: 0, act: 'undo', times: 1 },
    ],
  ],
  [
    'rooms of a copied plan name the walls that were made again after another had erased one',
    withPillars,
    [
      { who: 1, act: 'copyWindow', from: p(3230, 3530), to: p(6130, 5030), by: p(-18000, 0), meet: true },
      { who: 0, act: 'erase', kind: 'wall', at: p(1100, 3500), meet: true },
      { who: 1, act: 'wall', from: p(1800, 3100), to: p(1800, 5300) },
      { who: 1, act: 'copyWindow', ...all, by: p(-18000, 0) },
      { who: 0, act: 'erase', kind: 'wall', at: p(-400, 1600) },
      { who: 1, act: 'stretch', ...above(730), by: p(0, -3000) },
    ],
  ],
  [
    'walls that a step had divided are whole again in a plan that another has mirrored',
    small,
    [
      { who: 1, act: 'wall', from: p(5900, 7000), to: p(10_000, 7000) },
      {
        who: 1,
        act: 'mirror',
        from: p(730, 1030),
        to: p(1130, 6630),
        line: [p(6900, 4000), p(7900, 4000)],
        keeps: true,
      },
      { who: 1, act: 'stretch', ...above(-470), by: p(0, 900), meet: true },
      { who: 0, act: 'mirror', ...all, line: [p(3600, -800), p(4600, -800)], keeps: false, meet: true },
      { who: 1, act: 'undo', times: 6 },
    ],
  ],
  [
    'a stretch is taken back that another has made up for',
    aside,
    [
      { who: 1, act: 'stretch', ...above(4130), by: p(0, -900), meet: true },
      { who: 0, act: 'stretch', ...above(1330), by: p(0, 900), meet: true },
      { who: 1, act: 'undo', times: 1 },
    ],
  ],
  [
    'a wall comes back where another has stretched only the axes',
    aside,
    [
      { who: 0, act: 'erase', kind: 'wall', at: p(900, 5600), meet: true },
      { who: 1, act: 'stretch', ...above(7030), by: p(0, 400), meet: true },
      { who: 0, act: 'undo', times: 2 },
    ],
  ],
  [
    'a part of the plan stays mirrored when another takes back what he had moved in it before, and more',
    across,
    [
      { who: 0, act: 'moveWindow', from: p(3330, 230), to: p(7330, 4230), by: p(1200, 0) },
      {
        who: 1,
        act: 'mirror',
        from: p(-670, -770),
        to: p(8530, 3930),
        line: [p(-400, 5100), p(600, 5100)],
        keeps: false,
        meet: true,
      },
      { who: 0, act: 'undo', times: 2 },
    ],
  ],
  [
    'a wall names what it shows as everybody does when a step is done again of which passes had built more',
    across,
    [
      { who: 0, act: 'measure', kind: 'axis', at: p(2300, -100), isLevel: false },
      { who: 1, act: 'undo', times: 1, meet: true },
      { who: 0, act: 'move', kind: 'wall', at: p(5900, 6800), by: p(-400, 0) },
      { who: 1, act: 'wall', from: p(7800, 4900), to: p(7800, 9300) },
      { who: 0, act: 'stretch', ...rightOf(7730), by: p(-600, 0) },
      { who: 1, act: 'stretch', ...rightOf(6330), by: p(-100, 0), meet: true },
      { who: 0, act: 'measure', kind: 'wall', at: p(9900, 2800), isLevel: true },
      { who: 0, act: 'stretch', ...above(2330), by: p(0, -900) },
      { who: 0, act: 'move', kind: 'wall', at: p(2700, 5400), by: p(0, 900), meet: true },
      { who: 1, act: 'wall', from: p(2400, 3300), to: p(2400, 7200), meet: true },
      { who: 0, act: 'undo', times: 6, meet: true },
      { who: 1, act: 'copy', kind: 'wall', at: p(4400, 5700), by: p(900, 600) },
      { who: 1, act: 'undo', times: 2 },
    ],
  ],
  [
    'what another has stretched meanwhile stays where it is when a part of the plan beside it is mirrored',
    aside,
    [
      {
        who: 1,
        act: 'mirror',
        from: p(-70, -770),
        to: p(1630, 5930),
        line: [p(700, -700), p(700, 300)],
        keeps: false,
      },
      { who: 0, act: 'stretch', ...rightOf(630), by: p(400, 0) },
    ],
  ],
  [
    'a plan that is mirrored over itself keeps all its walls when another takes steps back',
    across,
    [
      { who: 1, act: 'mirror', ...all, line: [p(800, 3600), p(1800, 3600)], keeps: true, meet: true },
      { who: 1, act: 'pillar', at: p(200, 4600), meet: true },
      { who: 0, act: 'undo', times: 6, meet: true },
      { who: 1, act: 'undo', times: 2 },
    ],
  ],
  [
    'a mirrored copy of the plan goes back as one with that when another takes back his stretch of all',
    aside,
    [
      { who: 1, act: 'stretch', ...above(-770), by: p(0, -900) },
      { who: 0, act: 'move', kind: 'wall', at: p(9600, 2300), by: p(0, 600), meet: true },
      { who: 0, act: 'move', kind: 'wall', at: p(7900, 6400), by: p(0, 3000) },
      { who: 0, act: 'mirror', ...all, line: [p(200, 0), p(200, 1000)], keeps: true, meet: true },
      { who: 1, act: 'undo', times: 1 },
    ],
  ],
  [
    'what walls show is there once when two take back the making of what they were joined to',
    withPillars,
    [
      { who: 1, act: 'copy', kind: 'pillar', at: p(4500, 2300), by: p(0, 900) },
      { who: 1, act: 'opening', at: p(900, -700), meet: true },
      { who: 0, act: 'undo', times: 6 },
      { who: 1, act: 'undo', times: 1 },
    ],
  ],
  [
    'what walls show is there once when others take steps back while one waits to take back his stretch',
    across,
    [
      { who: 1, act: 'move', kind: 'wall', at: p(10000, 1200), by: p(1200, 0), meet: true },
      { who: 0, act: 'move', kind: 'wall', at: p(8900, 2400), by: p(400, 0), meet: true },
      { who: 1, act: 'stretch', ...rightOf(9930), by: p(-3000, 0) },
      { who: 1, act: 'undo', times: 1 },
      { who: 0, act: 'move', kind: 'opening', at: p(3400, 100), by: p(0, 900) },
      { who: 0, act: 'move', kind: 'wall', at: p(7200, 4500), by: p(1200, 200) },
      { who: 0, act: 'undo', times: 1 },
      { who: 0, act: 'undo', times: 3, meet: true },
    ],
  ],
  [
    'a wall of which another has measured a piece keeps its door when the pieces become one',
    withPillars,
    [
      { who: 1, act: 'measure', kind: 'wall', at: p(9600, 2700), isLevel: true },
      { who: 0, act: 'erase', kind: 'wall', at: p(1700, 3900) },
      {
        who: 1,
        act: 'mirror',
        from: p(3830, -470),
        to: p(8030, 2530),
        line: [p(4500, 3700), p(4500, 4700)],
        keeps: true,
        meet: true,
      },
      { who: 0, act: 'move', kind: 'wall', at: p(500, 5200), by: p(3000, 0), meet: true },
    ],
  ],
  [
    'a wall that another has measured is whole again when what had divided it is taken back',
    across,
    [
      { who: 1, act: 'wall', from: p(900, 0), to: p(900, 2900) },
      { who: 1, act: 'stretch', ...above(1830), by: p(0, -400) },
      { who: 0, act: 'measure', kind: 'wall', at: p(3100, 6000), isLevel: false },
      { who: 1, act: 'undo', times: 2 },
    ],
  ],
  [
    'a chain of another goes back with each step that is taken back under it',
    across,
    [
      { who: 0, act: 'stretch', ...rightOf(7930), by: p(-3000, 0), meet: true },
      { who: 1, act: 'chain', kind: 'axis', at: p(3900, 6300), isLevel: true },
      { who: 1, act: 'opening', at: p(7900, 900), meet: true },
      { who: 0, act: 'undo', times: 6, meet: true },
    ],
  ],
  [
    'a chain is stretched where another has turned it with the plan, though what it measured is gone',
    aside,
    [
      { who: 1, act: 'erase', kind: 'wall', at: p(1600, 6700) },
      { who: 0, act: 'turn', ...all, base: p(1200, 2600) },
      { who: 1, act: 'stretch', ...above(3130), by: p(0, 400) },
    ],
  ],
  [
    'a plan is turned as a whole though its walls lie where others of them had been',
    small,
    [
      { who: 1, act: 'turn', ...all, base: p(4400, 100) },
      { who: 0, act: 'moveWindow', ...all, by: p(-3000, 0) },
    ],
  ],
  [
    'a wall that is divided anew beside others turns with the plan',
    across,
    [
      { who: 0, act: 'moveWindow', from: p(3930, 1730), to: p(6130, 5430), by: p(0, -3000) },
      { who: 1, act: 'stretch', ...above(-970), by: p(0, -3000) },
      { who: 1, act: 'turn', ...all, base: p(1500, 6900), meet: true },
    ],
  ],
  [
    'a chain that stayed beside a mirrored part stays when that is taken back',
    aside,
    [
      {
        who: 0,
        act: 'mirror',
        from: p(3930, 3030),
        to: p(5730, 4030),
        line: [p(-400, 1700), p(-400, 2700)],
        keeps: false,
      },
      { who: 1, act: 'moveWindow', ...all, by: p(0, 1200), meet: true },
      { who: 0, act: 'wall', from: p(6700, 6300), to: p(2600, 6300) },
      { who: 0, act: 'undo', times: 6, meet: true },
    ],
  ],
  [
    'a wall that comes back has gone with each step that another has made with the plan',
    aside,
    [
      { who: 0, act: 'move', kind: 'wall', at: p(5300, 1000), by: p(0, 400) },
      { who: 1, act: 'mirror', ...all, line: [p(4800, 4200), p(5800, 4200)], keeps: false, meet: true },
      { who: 1, act: 'stretch', ...rightOf(4030), by: p(-3000, 0), meet: true },
      { who: 0, act: 'move', kind: 'wall', at: p(2700, 2500), by: p(-400, 0) },
      { who: 0, act: 'undo', times: 3 },
    ],
  ],
  [
    'a wall is drawn again in a plan that was moved while it was taken back',
    aside,
    [
      { who: 1, act: 'wall', from: p(6300, 6600), to: p(6300, 5800), meet: true },
      { who: 0, act: 'mirror', ...all, line: [p(7800, 4000), p(8800, 4000)], keeps: false },
      { who: 0, act: 'erase', kind: 'wall', at: p(3900, 1800), meet: true },
      { who: 0, act: 'moveWindow', ...all, by: p(1200, 0) },
      { who: 1, act: 'undo', times: 3 },
      { who: 1, act: 'redo', times: 1 },
    ],
  ],
  [
    'a chain is as long as its axes are apart when a stretch before a turn is taken back',
    withPillars,
    [
      { who: 0, act: 'stretch', ...rightOf(8030), by: p(1200, 0) },
      { who: 1, act: 'turn', ...all, base: p(10_000, 2800) },
      { who: 1, act: 'move', kind: 'axis', at: p(3900, 1400), by: p(-600, 0), meet: true },
      { who: 0, act: 'wall', from: p(1900, 4300), to: p(3700, 4300), meet: true },
      { who: 0, act: 'undo', times: 6 },
    ],
  ],
  [
    'whoever pushes a plan as a whole takes along what is left of a wall that another has erased a part of',
    aside,
    [
      { who: 0, act: 'erase', kind: 'wall', at: p(2000, 100) },
      { who: 1, act: 'erase', kind: 'wall', at: p(3400, 1800) },
      { who: 1, act: 'stretch', ...above(-570), by: p(0, 200) },
    ],
  ],
  [
    'a wall that comes back in two pieces is pushed together as far as its side went',
    withPillars,
    [
      { who: 1, act: 'stretch', ...above(2430), by: p(0, -3000) },
      { who: 0, act: 'erase', kind: 'wall', at: p(5700, 4200), meet: true },
      { who: 0, act: 'undo', times: 6 },
    ],
  ],
  [
    'a wall that had only followed a side is pushed with it again when another takes back an earlier step',
    across,
    [
      { who: 1, act: 'erase', kind: 'wall', at: p(6700, 3000), meet: true },
      { who: 1, act: 'move', kind: 'wall', at: p(4300, 5500), by: p(0, -3000), meet: true },
      { who: 1, act: 'undo', times: 1 },
      { who: 0, act: 'stretch', ...above(5930), by: p(0, -600), meet: true },
      { who: 1, act: 'undo', times: 6 },
    ],
  ],
  [
    'a side that is pushed takes an end along, and not the other one, though the wall had lain there as a whole',
    aside,
    [
      { who: 0, act: 'move', kind: 'wall', at: p(9100, 3600), by: p(0, 600), meet: true },
      { who: 0, act: 'undo', times: 6 },
      { who: 1, act: 'stretch', ...above(530), by: p(0, 1200) },
    ],
  ],
  [
    'the door of a wall that was copied to another one goes with it when that goes back',
    across,
    [
      { who: 0, act: 'copyWindow', from: p(2530, 2330), to: p(9530, 3630), by: p(18_000, 0), meet: true },
      { who: 1, act: 'stretch', ...rightOf(5130), by: p(-1200, 0), meet: true },
      { who: 0, act: 'copyWindow', from: p(-970, 930), to: p(4230, 4730), by: p(18_000, 0), meet: true },
      { who: 1, act: 'undo', times: 1 },
    ],
  ],
  [
    'a room is measured anew when a wall is there again, but not the column that had stood there before it',
    across,
    [
      { who: 0, act: 'pillar', at: p(4000, 5600), meet: true },
      { who: 1, act: 'wall', from: p(3300, 4300), to: p(-300, 4300), meet: true },
      { who: 1, act: 'undo', times: 1, meet: true },
      { who: 0, act: 'undo', times: 1 },
      { who: 1, act: 'redo', times: 1 },
    ],
  ],
  [
    'the door of a mirrored wall goes back with the wall on which that was put',
    across,
    [
      { who: 0, act: 'move', kind: 'wall', at: p(6500, -200), by: p(0, -3000) },
      { who: 0, act: 'stretch', ...rightOf(9030), by: p(400, 0), meet: true },
      { who: 1, act: 'mirror', ...all, line: [p(7300, 3100), p(7300, 4100)], keeps: true },
      { who: 0, act: 'move', kind: 'wall', at: p(9800, 4400), by: p(-1200, 0), meet: true },
      { who: 0, act: 'undo', times: 6 },
    ],
  ],
  [
    'a mirrored room shows itself once when it is there again, though others had taken a step back meanwhile',
    aside,
    [
      {
        who: 1,
        act: 'mirror',
        from: p(3030, -370),
        to: p(9430, 630),
        line: [p(2400, 1900), p(3400, 1900)],
        keeps: true,
        meet: true,
      },
      { who: 0, act: 'undo', times: 6, meet: true },
      { who: 0, act: 'stretch', ...above(5830), by: p(0, -600), meet: true },
      { who: 0, act: 'undo', times: 1, meet: true },
      { who: 1, act: 'undo', times: 6 },
      { who: 0, act: 'stretch', ...rightOf(6430), by: p(-1200, 0) },
      { who: 1, act: 'redo', times: 1, meet: true },
    ],
  ],
  [
    'a side that is pushed takes along the pieces into which another has divided its walls by mirroring a part',
    withPillars,
    [
      { who: 0, act: 'turn', ...all, base: p(4900, -400) },
      { who: 0, act: 'moveWindow', from: p(5730, -470), to: p(10_130, 4130), by: p(100, 0), meet: true },
      { who: 1, act: 'stretch', ...above(-870), by: p(0, 200) },
      { who: 0, act: 'wall', from: p(800, 1100), to: p(6000, 1100) },
      {
        who: 0,
        act: 'mirror',
        from: p(4130, -470),
        to: p(9030, 1230),
        line: [p(2300, 2500), p(2300, 3500)],
        keeps: false,
        meet: true,
      },
    ],
  ],
  [
    'a wall that was mirrored where it stands goes back, and what measures from it to another one stays',
    withPillars,
    [
      { who: 0, act: 'erase', kind: 'opening', at: p(5000, -400), meet: true },
      {
        who: 0,
        act: 'mirror',
        from: p(-170, 1130),
        to: p(6130, 3630),
        line: [p(5000, 400), p(5000, 1400)],
        keeps: false,
        meet: true,
      },
      { who: 1, act: 'measure', kind: 'wall', at: p(1700, 2200), isLevel: true, meet: true },
      { who: 0, act: 'undo', times: 2 },
    ],
  ],
  [
    'a side that was pulled in a turned plan is that side when it lies as before',
    small,
    [
      { who: 0, act: 'stretch', ...above(5130), by: p(0, 100) },
      { who: 0, act: 'turn', ...all, base: p(2100, 6600), meet: true },
      { who: 0, act: 'wall', from: p(1400, -200), to: p(1400, 5000), meet: true },
      { who: 1, act: 'stretch', ...above(1830), by: p(0, 200), meet: true },
      { who: 0, act: 'undo', times: 6 },
    ],
  ],
  [
    'the piece that holds two walls together goes with them when it is there again',
    withPillars,
    [
      { who: 1, act: 'pillar', at: p(-800, 4000) },
      { who: 1, act: 'move', kind: 'wall', at: p(2500, 5000), by: p(0, 400), meet: true },
      { who: 0, act: 'moveWindow', from: p(-270, 1230), to: p(5930, 6930), by: p(-400, 0) },
      { who: 1, act: 'undo', times: 3 },
      { who: 1, act: 'redo', times: 2 },
    ],
  ],
  [
    'a plan and what was drawn beside it go together, though the plan lies elsewhere again',
    small,
    [
      { who: 1, act: 'mirror', ...all, line: [p(8100, 5600), p(9100, 5600)], keeps: false },
      { who: 0, act: 'measure', kind: 'wall', at: p(600, 5900), isLevel: false, meet: true },
      { who: 0, act: 'wall', from: p(1300, 4100), to: p(6900, 4100) },
      { who: 0, act: 'mirror', ...all, line: [p(1000, 1400), p(2000, 1400)], keeps: false },
      { who: 1, act: 'undo', times: 6 },
    ],
  ],
  [
    'a wall that had become one with the next is there again for whoever has mirrored it meanwhile',
    small,
    [
      { who: 1, act: 'stretch', ...above(2230), by: p(0, -900), meet: true },
      { who: 0, act: 'moveWindow', from: p(-670, 1930), to: p(6930, 4630), by: p(-3000, 0) },
      { who: 1, act: 'undo', times: 1 },
      { who: 1, act: 'mirror', ...all, line: [p(-500, 6600), p(500, 6600)], keeps: false, meet: true },
    ],
  ],
  [
    'a wall that was erased when another mirrored it with the rest is mirrored when it comes back',
    withPillars,
    [
      { who: 0, act: 'erase', kind: 'wall', at: p(5300, -200) },
      {
        who: 1,
        act: 'mirror',
        from: p(4930, 30),
        to: p(9730, 3330),
        line: [p(3400, 5100), p(3400, 6100)],
        keeps: false,
        meet: true,
      },
      { who: 0, act: 'undo', times: 6 },
    ],
  ],
  [
    'a wall that ends at a moved one becomes shorter though a pillar stands at its other end again',
    aside,
    [
      { who: 1, act: 'move', kind: 'wall', at: p(8800, 2900), by: p(-600, 0) },
      { who: 0, act: 'move', kind: 'pillar', at: p(3500, 1000), by: p(0, 400), meet: true },
      { who: 0, act: 'undo', times: 3 },
    ],
  ],
  [
    'a side that is pushed far over the rest is no mirrored plan',
    small,
    [
      { who: 0, act: 'stretch', ...above(5030), by: p(0, -3000) },
      { who: 1, act: 'opening', at: p(3100, -800), meet: true },
      {
        who: 1,
        act: 'mirror',
        from: p(1130, 3130),
        to: p(6830, 7030),
        line: [p(2900, 2400), p(3900, 2400)],
        keeps: false,
        meet: true,
      },
      { who: 0, act: 'undo', times: 6, meet: true },
    ],
  ],
])('two people at one plan: %s', async (_what, house, turns) => {
  // Built by hand in the shape that trialOf supplies above, since the same two functions take it.
  // The 2 has to cover the highest who in the table: with people numbered from 0, a row that used
  // who: 2 would need three. The title text is not part of the trial; it appears in the test name
  // alone.
  const trial = { house, turns, people: 2 }
  // Each row goes through the same tryPlan as the random rounds, so a fault found there can be
  // kept here as a short row with its house and turns. No timeout is passed to this suite, so the
  // one vitest is configured with applies, and a very long list of turns may need its own, as the
  // rounds above have.
  const fault = await tryPlan(server, trial)
  // Passes on undefined alone, as in the random rounds. The trial goes along so that the message
  // can tell the turns as well as the fault; the fault by itself would not say which house or
  // which steps led to it.
  expect(fault && tellFault(fault, trial)).toBeUndefined()
})

// Both numbers are indexes into the list of people: i moves the dimension first, then k stretches
// the plan. Index 0 is the person who drew the house and index 1 the one who opened it afterwards,
// so the two rows swap the roles. The outcome must not depend on which of them did which step, and
// one row alone would not show that.
test.each([
  [0, 1],
  [1, 0],
])('a dimension that one has moved by hand stays there when another stretches the plan: %i before %i', async (i, k) => {
  // A drawing of its own for each row keeps the dimensions of the other row, and of the earlier
  // suites on the same server, out of the comparison. Only the id is needed, because both people
  // open the drawing by it.
  const { id } = await server.newDrawing()
  // The first person is kept in a variable of its own because the house has to be drawn before the
  // second one joins.
  const first = await Person.open(server, id)
  // Awaited before the second person opens the drawing, so that the house is the common starting
  // point of both and not a change that one of them makes later. It is drawn once, by one person;
  // drawing it for each would put two houses into one plan.
  await first.drawHouse(across)
  // Inside this test the name stands for the people and hides the window of the same name from the
  // top of the file, so ...all cannot be used as a window here. The order matters: the person who
  // drew the house comes first, which gives the indexes i and k their meaning.
  const all = [first, await Person.open(server, id)]
  // Both clients leave before either of the two steps is made, and meet comes after both. This
  // order is what sets up the case: were the call moved below the steps, the second one could be
  // made on a plan that already holds the first, and there would be nothing left to reconcile.
  for (const { client } of all) client.leave()
  // The offset explains the figures checked at the end: the expected point (3100, -220) less (600,
  // -100) is (2500, -120). So the x of the place pointed at, 2500, agrees with the end before the
  // move, while its y of 5900 does not; the turn points at the dimension from elsewhere in the
  // plan.
  await all[i].do({ act: 'move', kind: 'dimension', at: p(2500, 5900), by: p(600, -100) })
  // The window starts at x 5130. The partition at x 5000 lies just outside it, and so does the
  // moved dimension, whether at x 2500 or at 3100, while the partition end at x 9000 lies inside.
  // The stretch thus changes the plan beside the dimension but gives no reason to shift it. With a
  // start below 3100 the window would reach the dimension, and the expected point would no longer
  // follow from the move alone.
  await all[k].do({ act: 'stretch', ...rightOf(5130), by: p(-400, 0) })
  // Has to be awaited after both steps and before any plan is read, because the checks below are
  // about what each person has once the work of both has come together.
  await meet(all)
  // Each person is checked separately. A plan that is right for the one who moved the dimension
  // says nothing about the other, and the two must agree on the point.
  for (const person of all) {
    // Built from the entities as they are at this moment, after the meeting. A Plan made earlier
    // from the same person would have been given the entities from before it.
    const { dimensions } = new Plan(person.entities())
    // Takes the first end of each dimension and asks that one of them equals the point exactly,
    // with no tolerance for rounding. An offset that was lost would leave x at 2500, one applied
    // twice would give 3700, and a shift by the stretch would give 2700; none of these match.
    // Other dimensions may lie anywhere, and their number and order do not matter, but a plan
    // without dimensions fails.
    expect(dimensions.map(({ ends: [end] }) => end)).toContainEqual(p(3100, -220))
    // Comes after the entities of this person have been read. The people are opened by this test
    // itself, so closing them falls to it too, unlike in the suites above, which leave the playing
    // of a trial to tryPlan.
    person.close()
  }
})
