/*
 * Builds a small house by the same commands a person would use and offers deeds that move, add or
 * erase its parts. The order of building counts: walls come first, then the doors set into them,
 * and rooms once the walls enclose them. Deeds find their entity by type and nearest point when
 * they run, and do nothing if there is none.
 */
import type { Point } from '#geometry/base/types.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { p, scene } from './scene.ts'

/**
 * Names and type names are matched by position, so both lists must keep the same order.
 */
const [WALL, OPENING, PILLAR, LEVEL, NORTH, ROOM] = [
  'wall',
  'customDoorWindow',
  'pillar',
  'elevationDimension',
  'northThumb',
  'room',
]
const DOOR = 's:1:00000000000000000000000000000001'
/**
 * The ports lie half a unit to either side of the origin and face away from each other, which
 * makes the symbol one unit wide.
 */
const ports = [
  { position: p(-0.5, 0), connAngle: 180 },
  { position: p(0.5, 0), connAngle: 0 },
]
const nestedEntities = [{ typeName: 'line', x1: -0.5, y1: 0, x2: -0.5, y2: 1 }]

/**
 * The half width goes to both sides of the line: 120 gives a wall of 240, 60 one of 120.
 */
const wall = (person: Draughtsman, half: number, ...points: Point[]) =>
  person.click('drawWall', { type: 'line', widths: { leftWidth: half, rightWidth: half } }, ...points)
const doors = { kind: 'door', doorSymbol: DOOR, windowSymbol: DOOR, doorWidth: 900, insertMode: 'FreeInsert' }
const door = (person: Draughtsman, at: Point) => person.click('drawDoorWindow', doors, at)
const pillar = (person: Draughtsman, at: Point) =>
  person.click('drawPillar', { shape: 'rect', horizontalSpace: 400, verticalSpace: 400, rotate: 0 }, at)
const room = (person: Draughtsman, at: Point) => person.click('createRoom', {}, at)
const level = (person: Draughtsman, at: Point) => person.click('elevationDimension', {}, at, p(at.x + 300, at.y + 300))
const north = (person: Draughtsman, at: Point) =>
  person.click('drawNorthThumb', { text: 'N' }, at, p(at.x + 1000, at.y))
/**
 * The number of points is open, so Enter ends the chain.
 */
const chain = (person: Draughtsman, ...points: Point[]) => person.click('continueDimension', {}, ...points, 'Enter')

const move = (types: string[], at: Point, by: Point) => async (person: Draughtsman) => {
  const found = person.nearest(types, at)
  if (found) await person.move([found], by)
}
const erase = (types: string[], at: Point) => async (person: Draughtsman) => {
  const found = person.nearest(types, at)
  if (found) await person.use('destroy', [found])
}

/** Four rooms with doors, axes with numbers and dimensions, columns, levels and a north arrow. */
export const house = scene(
  'house',
  async (person) => {
    // The door command names its symbol by this key, so the symbol is added before the first door.
    person.drawing.addSymbol(DOOR, { id: DOOR, ports, description: '单扇平开门', nestedEntities })
    await wall(person, 120, p(0, 0), p(9000, 0), p(9000, 6000), p(0, 6000), p(0, 0))
    await wall(person, 60, p(5000, 0), p(5000, 6000))
    await wall(person, 60, p(5000, 3600), p(9000, 3600))
    await wall(person, 60, p(0, 3000), p(5000, 3000))
    // Each point lies on the line of a wall drawn above, for example (7000, 3600) on the partition
    // from x = 5000 to 9000.
    for (const at of [p(2500, 0), p(7000, 0), p(7000, 3600), p(5000, 1500), p(2500, 3000)]) await door(person, at)
    for (const x of [0, 5000, 9000]) await person.click('drawSingleAxis', {}, p(x, -2500), p(x, 8000))
    await person.click('axisDimension', { isClose: true }, p(0, -2400), p(9000, -2400), 'Enter')
    await pillar(person, p(9000, 6000))
    // One point inside each room: x = 5000 parts left from right, then y = 3000 parts the left
    // side and y = 3600 the right.
    for (const at of [p(1500, 1500), p(7000, 1800), p(7000, 4800), p(1500, 4500)]) await room(person, at)
    await level(person, p(1000, 1000))
    await north(person, p(12_000, 4000))
    // The first two points are on the inner faces of the walls: 0 + 120 and 5000 - 60 = 4940,
    // which leaves 4820 between them.
    await chain(person, p(120, 800), p(4940, 800), p(2000, 500))
  },
  {
    'move outer wall': move([WALL], p(0, 1500), p(-600, 0)),
    'move partition': move([WALL], p(5000, 5000), p(400, 0)),
    'move all walls': (person) => person.move(person.entities(WALL, PILLAR), p(1500, 0)),
    'move everything': (person) => person.move(person.entities(), p(2000, 1000)),
    'wall across': (person) => wall(person, 60, p(7000, 0), p(7000, 3600)),
    'wall beside': (person) => wall(person, 60, p(0, 5200), p(3000, 5200), p(3000, 6000)),
    'door in partition': (person) => door(person, p(1000, 3000)),
    'door in outer wall': (person) => door(person, p(9000, 5000)),
    'move door': move([OPENING], p(2500, 0), p(500, 0)),
    'erase door': erase([OPENING], p(7000, 3600)),
    'erase partition': erase([WALL], p(8000, 3600)),
    pillar: (person) => pillar(person, p(5000, 6000)),
    'move pillar': move([PILLAR], p(9000, 6000), p(-500, 0)),
    'move axis': move(['line'], p(5000, 7500), p(300, 0)),
    'erase room': erase([ROOM], p(7000, 1800)),
    level: (person) => level(person, p(8000, 1000)),
    'move level': move([LEVEL], p(1000, 1000), p(500, 600)),
    'north arrow': (person) => north(person, p(12_000, 0)),
    'move north arrow': move([NORTH], p(12_000, 4000), p(500, 0)),
    // Again from face to face, in the room to the right: 5000 + 60 = 5060 and 9000 - 120 = 8880.
    dimension: (person) => chain(person, p(5060, 800), p(8880, 800), p(6000, 500)),
    'stretch house': (person) => person.stretch([p(6000, -1e6), p(1e6, 1e6)], p(900, 0)),
  },
)
