/*
 * Builds a small house step by step as a `Work`, a record of named steps that each act on a
 * `Plan`. The helpers turn a step into one command with fixed settings, and `plan.at` or `plan.by`
 * carries places into wherever the plan lies at that moment. The steps depend on their order: the
 * door needs the partition, the storey needs the rooms, and the last steps look up walls and
 * columns by place with `plan.near`.
 */
import type { Point } from '#geometry/base/types.ts'
import type { Plan } from './plan.ts'
import type { Work } from './trial.ts'

const DOOR = `s:1:${'c'.repeat(32)}`

/**
 * Takes a run of corners. To close an outline the first corner has to be given again at the end,
 * as the outer walls do.
 */
const walls = ({ person }: Plan, ...points: Point[]) =>
  person.click('drawWall', { type: 'line', leftWidth: 100, rightWidth: 100, hatchVisible: true }, ...points)
const column = ({ person }: Plan, at: Point) =>
  person.click('drawPillar', { horizontalSpace: 400, verticalSpace: 400 }, at)
/**
 * `settings` is spread last, so a step can override the defaults as well as add its kind and
 * width.
 */
const opening = ({ person }: Plan, settings: object, at: Point) =>
  person.click('drawDoorWindow', { doorSymbol: DOOR, windowSymbol: DOOR, insertMode: 'freeInsert', ...settings }, at)

/** A house with all that belongs to a floor plan. */
export const architectureWork: Work = {
  symbols: async ({ person: { drawing } }) => {
    const leaf = { typeName: 'line', x1: -0.5, y1: 0, x2: -0.5, y2: 1 }
    // The ports sit at the two ends of a leaf one unit wide, x -0.5 and 0.5, and face away from
    // each other at 180° and 0°.
    const ports = [
      { position: { x: -0.5, y: 0 }, connAngle: 180 },
      { position: { x: 0.5, y: 0 }, connAngle: 0 },
    ]
    drawing.addSymbol(DOOR, { id: DOOR, description: '单扇平开门', ports, nestedEntities: [leaf] })
  },
  'outer walls': (plan) =>
    walls(plan, plan.at(0, 0), plan.at(9000, 0), plan.at(9000, 6000), plan.at(0, 6000), plan.at(0, 0)),
  columns: async (plan) => {
    // Stands where the partition will end and where the wall at x 5000 passes through.
    await column(plan, plan.at(5000, 3600))
    // Sits on a corner of the outer walls, so two walls meet in it.
    await column(plan, plan.at(9000, 0))
  },
  'a wall through a column': (plan) => walls(plan, plan.at(5000, 0), plan.at(5000, 6000)),
  partition: (plan) => walls(plan, plan.at(0, 3600), plan.at(5000, 3600)),
  // The place is 50 off the partition's line at y 3600, still within the 100 the wall has on that
  // side.
  door: (plan) => opening(plan, { kind: 'door', doorWidth: 900 }, plan.at(2000, 3650)),
  hole: (plan) => opening(plan, { kind: 'hole', holeWidth: 1200 }, plan.at(7000, 50)),
  // One place inside each space the walls leave: below the partition, above it, and right of the
  // wall at x 5000.
  rooms: (plan) => plan.person.click('createRoom', {}, plan.at(2500, 1800), plan.at(2500, 4800), plan.at(7000, 3000)),
  // The rooms are looked up when the step runs, so they have to exist by then.
  storey: ({ person }) => person.use('createFloor', person.entities('room'), ''),
  stair: (plan) => plan.person.click('doubleRunStair', { upStairDirection: false }, plan.at(12_000, 6000)),
  'a note of the construction': (plan) =>
    plan.person.click(
      'methodDimension',
      { textContent: 'a\nb' },
      plan.at(0, 0),
      plan.at(-800, -900),
      plan.at(-2000, -900),
    ),
  'dimension of the house': (plan) =>
    plan.person.click('alignedDimension', {}, plan.at(-100, -100), plan.at(9100, -100), plan.at(4000, -900)),
  'a wall near the corner': (plan) => walls(plan, plan.at(0, 1400), plan.at(5000, 1400)),
  'that wall erased': (plan) => plan.person.use('destroy', [plan.near('wall', 2500, 1400)]),
  'partition moved': (plan) => plan.person.move([plan.near('wall', 2500, 3600)], plan.by(0, 400)),
  'column moved': (plan) => plan.person.move([plan.near('pillar', 5000, 3600)], plan.by(0, -1000)),
  undo: (plan) => plan.person.replay('undo', 2),
}
