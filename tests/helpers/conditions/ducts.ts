/*
 * Draws a duct network and then changes it, as a `Work` of named steps. The first steps register
 * symbols and lay ducts, the middle ones add walls, labels, vents, dampers and a fan along them,
 * and the last ones move, trim, copy, mirror and divide what is there. Later steps find their
 * ducts by place through `plan.near`, so a changed coordinate in an early step can make a later
 * one pick another duct.
 */
import type { Point } from '#geometry/base/types.ts'
import type { Plan } from './plan.ts'
import type { Work } from './trial.ts'

/**
 * Four distinct ids, each its letter repeated 32 times after the prefix. They have to be
 * registered by the `symbols` step before a command refers to them.
 */
const [VENT, DAMPER, FAN, SOFT] = ['a', 'b', 'c', 'd'].map((letter) => `s:1:${letter.repeat(32)}`)
const DUCT = 'airDuct'

/**
 * Spreading `params` after the defaults lets a step replace them: the round duct swaps both
 * `lineType` and `crossSectionType`, while the main duct only adds its width.
 */
const duct = ({ person }: Plan, params: object, ...points: Point[]) =>
  person.click(
    'drawAirDuct',
    {
      ...{ alignment: 'center', horizontalOffset: 0, height: 200, lineType: '送风', crossSectionType: 'rect' },
      ...params,
    },
    ...points,
  )
const label = ({ person }: Plan, type: string, ...points: Point[]) =>
  person.click('airDuctDimension', { type }, ...points)
/**
 * Puts the wall straight into a transaction instead of running a drawing command, since here it
 * only serves as something to measure to.
 */
const wall = ({ person }: Plan, start: Point, end: Point) =>
  person.change([], (transaction) => {
    transaction.newEntity('wall', { customedProps: { start, end, leftWidth: 100, rightWidth: 100 } })
  })
const vent = ({ person }: Plan, at: Point) => {
  const size = { length: 300, width: 200, ventAirVolume: 1000 }
  const look = { symbolId: VENT, parent: '百叶风口', system: '送风', withText: true }
  return person.click('placedVent', { ...size, ...look }, at)
}
const damper = ({ person }: Plan, code: string, at: Point) =>
  person.click(
    'arrangeAirValve',
    { symbolId: DAMPER, length: 300, width: 400, isCode: true, code, airDuctWithSideLine: true },
    at,
  )

/** Ducts with all that joins them, stands in them and tells of them. */
export const ductWork: Work = {
  symbols: async ({ person: { drawing } }) => {
    // Two diagonals: side 1 runs from (-500, -500) to (500, 500), side -1 from (-500, 500) to
    // (500, -500). Together they make a cross of 1000 by 1000, shared by the four symbols.
    const strokes = [1, -1].map((side) => ({ typeName: 'line', x1: -500, y1: -500 * side, x2: 500, y2: 500 * side }))
    const names = { [VENT]: '单层百叶风口', [DAMPER]: '防火阀', [FAN]: '轴流式风机', [SOFT]: '软接' }
    for (const [id, description] of Object.entries(names))
      drawing.addSymbol(id, { id, description, nestedEntities: strokes })
  },
  // Its elbow at (10000, 4000) gives a level run and an upright one. Branches start on the level
  // run at x 3000, 5000 and 7000, and the upright run is pushed aside later.
  main: (plan) => duct(plan, { width: 500 }, plan.at(0, 4000), plan.at(10_000, 4000), plan.at(10_000, 7000)),
  // Starts on the main duct's line, so the two have to be joined there. The step for a wider duct
  // later finds this branch near (3000, 7000) and takes it from 320 to 500.
  branch: (plan) => duct(plan, { width: 320 }, plan.at(3000, 4000), plan.at(3000, 7500)),
  'branch with an elbow': (plan) =>
    duct(plan, { width: 400 }, plan.at(7000, 4000), plan.at(7000, 1000), plan.at(9500, 1000)),
  'branch at a slant': (plan) => duct(plan, { width: 320 }, plan.at(5000, 4000), plan.at(6500, 6600)),
  'along its side': (plan) =>
    duct(
      plan,
      { width: 400, alignment: 'left', horizontalOffset: 100 },
      ...[plan.at(0, 0), plan.at(5000, 0), plan.at(5000, 2000)],
    ),
  'round duct': (plan) =>
    duct(
      plan,
      { width: 400, lineType: '排风', crossSectionType: 'circle' },
      ...[plan.at(500, 10_000), plan.at(5000, 10_000)],
    ),
  // Lies between the end of the branch at y 7500 and the round duct at y 10000, which leaves 1500
  // to measure from that duct.
  wall: (plan) => wall(plan, plan.at(-500, 8500), plan.at(9000, 8500)),
  'other wall': (plan) => wall(plan, plan.at(12_000, 3000), plan.at(12_000, 9000)),
  label: (plan) => label(plan, 'multipleDimension', plan.at(1500, 4000)),
  'label across': (plan) => label(plan, 'multipleDimension', plan.at(10_000, 6000)),
  'label on a leader': (plan) => label(plan, 'arrowDimension', plan.at(8500, 4000), plan.at(8900, 4700)),
  // The first place is on the branch, the second 600 beside it.
  length: (plan) => label(plan, 'lengthDimension', plan.at(3000, 6000), plan.at(3600, 6000)),
  'to a wall': (plan) => label(plan, 'distanceToWall', plan.at(2500, 10_000), plan.at(2500, 8500)),
  'to the other wall': (plan) => label(plan, 'distanceToWall', plan.at(10_000, 5500), plan.at(12_000, 5500)),
  vent: (plan) => vent(plan, plan.at(4200, 4000)),
  'vent across': (plan) => vent(plan, plan.at(7000, 2500)),
  damper: (plan) => damper(plan, 'FD-1', plan.at(1000, 4000)),
  'damper across': (plan) => damper(plan, 'FD-2', plan.at(3000, 5500)),
  // Stands on the round duct, whose line runs at y 10000 from x 500 to 5000.
  fan: (plan) => {
    const size = { length: 400, width: 400, SoftConnection: 200, reducing: 300 }
    return plan.person.click('pipeFan', { symbolId: FAN, airValveSymbolId: SOFT, ...size }, plan.at(3000, 10_000))
  },
  'a duct pushed aside': (plan) => plan.person.move([plan.near(DUCT, 10_000, 6000)], plan.by(700, 0)),
  'a tee pushed aside': (plan) => plan.person.move([plan.near('airDuctTee', 7000, 4000)], plan.by(0, 300)),
  'a wider duct': (plan) => plan.person.edit(plan.near(DUCT, 3000, 7000), { width: 500 }),
  'an end trimmed': async (plan) => {
    const { person } = plan
    // The cutting line crosses the round duct at x 2200. Both ends go through `plan.at` because
    // the line entity takes bare coordinates, which would otherwise ignore the turn and shift.
    const [{ x: x1, y: y1 }, { x: x2, y: y2 }] = [plan.at(2200, 9000), plan.at(2200, 11_000)]
    await person.change([], (transaction) => void transaction.newEntity('line', { x1, y1, x2, y2 }))
    // The click at x 900 falls on the stretch between the duct's start at 500 and the cut at 2200,
    // away from the fan at 3000.
    await person.click('trim', {}, plan.at(900, 10_000))
  },
  // Takes the level run of the elbow branch from y 1000 to y -500, where the mirror step then
  // looks for it. The two steps cannot change places.
  copy: (plan) => plan.person.copy([plan.near(DUCT, 9000, 1000)], plan.by(0, -1500)),
  mirror: (plan) =>
    plan.person.mirror(
      [plan.near(DUCT, 9000, -500), plan.near('airDuctElbow', 7000, 1000)],
      [plan.at(0, -3000), plan.at(1000, -3000)],
      true,
    ),
  'offset bend': async (plan) => {
    // Two parallel ducts, 1000 apart, with a gap from x 2000 to 4000 for the bend to bridge. The
    // clicks at 1500 and 4500 fall on the first and the second of them.
    await duct(plan, { width: 300 }, plan.at(0, 12_000), plan.at(2000, 12_000))
    await duct(plan, { width: 300 }, plan.at(4000, 13_000), plan.at(6000, 13_000))
    await plan.person.click('zigZagBend', {}, plan.at(1500, 12_000), plan.at(4500, 13_000))
  },
  'a duct divided': (plan) => plan.person.click('breakAndMerge', {}, plan.at(5500, 13_000)),
  'a duct turned': (plan) => plan.person.turn([plan.near(DUCT, 7000, 2500)], plan.at(7000, 1000)),
  undo: (plan) => plan.person.replay('undo', 3),
}
