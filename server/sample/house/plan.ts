/*
 * Holds the measurements of the house, which the drawing, its furniture and the base plans share.
 * A few axis positions come first, and walls, openings, room areas, stairs and the drawn axes are
 * derived from them or placed on them. Moving an axis therefore moves much of the house, but
 * places written as plain numbers stay where they are and need checking.
 */
import type { Building } from '../architecture/building.ts'
import type { Opening, Room, Wall } from '../architecture/house.ts'
import type { AxisRow } from '../architecture/parts/axesAndLevels.ts'
import type { Pt } from '../regions.ts'

/** The ground floor of a house in millimetres, by the axes of its walls. Walls end wherever they meet another one. */

export const [west, second, third, fourth, east] = [0, 4200, 7200, 9600, 12_600]
/**
 * These are y values from south to north; rooms is the axis at 6000 between the hall and what lies
 * north of it, not a list.
 */
export const [south, hall, rooms, north] = [0, 4500, 6000, 9000]
/** Half the walls of the house, and half of those between its rooms. */
export const [half, thin] = [120, 60]

/**
 * Thickness is twice the distance from axis to face: 240 here and 120 for the inner walls.
 */
const outer = { thickness: 2 * half, material: '砖' }
const inner = { thickness: 2 * thin, material: '加气块' }

/**
 * Joins neighbouring points, so three points give two walls. The slice starts at the second point,
 * which makes points[i] the one before it.
 */
const run = (look: Pick<Wall, 'thickness' | 'material'>, ...points: Pt[]): Wall[] =>
  points.slice(1).map((to, i) => ({ from: points[i], to, ...look }))

/**
 * A point is listed wherever another wall meets the run, even on a straight line: the south facade
 * is split at the third axis because a partition ends there. The dimensions find their corner
 * walls by these ends, so they must match exactly.
 */
const walls: Wall[] = [
  ...run(outer, [west, south], [third, south], [east, south], [east, hall], [east, rooms], [east, north]),
  ...run(outer, [east, north], [fourth, north], [third, north], [second, north], [west, north]),
  ...run(outer, [west, north], [west, rooms], [west, hall], [west, south]),
  ...run(outer, [west, hall], [third, hall], [east, hall]),
  ...run(inner, [third, south], [third, hall]),
  ...run(inner, [west, rooms], [second, rooms], [second, north]),
  ...run(inner, [third, north], [third, rooms], [fourth, rooms], [east, rooms]),
  ...run(inner, [fourth, rooms], [fourth, north]),
]

// ----- openings -----

/** Directions in degrees from north. */
const [NORTH, SOUTH, EAST] = [0, 180, 270]

const swing: Opening['symbol'] = ['二维门库/平开门', '单扇平开门']
const panes: Opening['symbol'] = ['二维窗库/普通窗', '四线表示']

/**
 * The tag gives width and height in hundreds: 900 becomes M0921 and 1000 becomes M1021. Its last
 * two digits are fixed and agree with the height of 2100 below.
 */
const door = (at: Pt, faces: number, width = 900, mirrored = false): Opening => ({
  at,
  faces,
  width,
  mirrored,
  tag: `M${String(width / 100).padStart(2, '0')}21`,
  symbol: swing,
  props: { name: 'door', type: '普通门', height: 2100 },
})
/**
 * Tops are level at 2400, so a height of 1500 gives a sill of 900 and one of 600 a sill of 1800. A
 * window of 1800 by 1500 is tagged C1815; sizes should be whole hundreds, or the tag gets a
 * decimal point.
 */
const window = (at: Pt, faces: number, width: number, height = 1500): Opening => ({
  at,
  faces,
  width,
  tag: `C${String(width / 100).padStart(2, '0')}${String(height / 100).padStart(2, '0')}`,
  symbol: panes,
  props: { name: 'window', type: '普通窗', height, sillHeight: 2400 - height },
})

/**
 * Each place is the centre of the opening on the axis of its wall. One that is off the axis of a
 * facade gets no dimensions there.
 */
const openings: Opening[] = [
  door([west, 5250], EAST, 1000),
  door([3600, hall], SOUTH),
  door([8200, hall], SOUTH),
  door([3400, rooms], NORTH),
  door([8500, rooms], NORTH),
  door([11_200, rooms], NORTH),
  {
    at: [third, 2100],
    width: 1800,
    faces: EAST,
    tag: 'D1824',
    props: { name: 'hole', type: '普通洞口', height: 2400, holeType: 'lintel' },
  },
  {
    at: [5400, south],
    width: 2400,
    faces: SOUTH,
    tag: 'M2424',
    symbol: ['二维门库/推拉门', '双扇推拉门'],
    props: { name: 'door', type: '普通门', height: 2400 },
  },
  window([1800, south], SOUTH, 1800),
  window([10_000, south], SOUTH, 1800),
  window([east, 2250], EAST, 1200),
  window([east, 5250], EAST, 900),
  // Their numbers stand outside, where no furniture is. In the south and east the dimensions are there.
  window([2100, north], SOUTH, 1800),
  window([5700, north], SOUTH, 1200),
  window([8400, north], SOUTH, 900, 600),
  window([11_100, north], SOUTH, 1500),
  window([west, 2250], EAST, 1500),
]

/**
 * The order in both arrays counts, since the facade dimensions ask for object ids by index.
 */
export const building: Building = { walls, openings, after: 'mLeaderStyle' }

// ----- rooms -----

const area = (width: number, depth: number) => (width * depth) / 1e6
/** Between the faces of walls that stand on these axes. */
const between = (from: number, to: number, left = half, right = half) => to - from - left - right

/**
 * Areas are in square metres between wall faces: the living room is 7020 by 4260, or about 29.9.
 * The points under walls lie on the axes of the walls around the room. In the hall, the negative
 * thin adds the strip of 60 south of the axis where the stairs have no wall.
 */
export const names: readonly Room[] = [
  {
    name: 'Living room',
    at: [5500, 2500],
    walls: [
      [1800, south],
      [third, 2100],
      [3600, hall],
      [west, 2250],
    ],
    area: area(between(west, third, half, thin), between(south, hall)),
  },
  {
    name: 'Kitchen',
    at: [10_850, 3150],
    walls: [
      [10_000, south],
      [east, 2250],
      [10_000, hall],
      [third, 2100],
    ],
    area: area(between(third, east, thin), between(south, hall)),
  },
  {
    name: 'Bedroom',
    at: [2880, 7350],
    walls: [
      [3400, rooms],
      [second, 7000],
      [2100, north],
      [west, 7000],
    ],
    area: area(between(west, second, half, thin), between(rooms, north, thin)),
  },
  {
    name: 'Hall',
    at: [9900, 5250],
    walls: [
      [3600, hall],
      [8200, hall],
      [east, 5250],
      [11_200, rooms],
      [8500, rooms],
      [third, 7000],
      [5700, north],
      [second, 7000],
      [3400, rooms],
      [west, 5250],
    ],
    // With the stairs, which no wall parts from it.
    area:
      area(between(west, east), between(hall, rooms, half, thin)) +
      area(between(second, third, thin, thin), between(rooms, north, -thin)),
  },
  {
    name: 'Bath',
    at: [8700, 7450],
    walls: [
      [8500, rooms],
      [fourth, 7000],
      [8400, north],
      [third, 7000],
    ],
    area: area(between(third, fourth, thin, thin), between(rooms, north, thin)),
  },
  {
    name: 'Study',
    at: [11_070, 7400],
    walls: [
      [11_200, rooms],
      [east, 7000],
      [11_100, north],
      [fourth, 7000],
    ],
    area: area(between(fourth, east, thin), between(rooms, north, thin)),
  },
]

/** The stairs fill their room from its north wall to the hall. */
export const stairs = {
  at: [second + thin, north - half] as Pt,
  width: between(second, third, thin, thin),
}

/**
 * Numbers and positions go in pairs by index. The lines reach 1700 beyond the outermost axes: 9000
 * + 1700 = 10700 and 12600 + 1700 = 14300.
 */
export const axes: readonly AxisRow[] = [
  {
    numbers: ['1', '2', '3', '4', '5'],
    at: [west, second, third, fourth, east],
    from: -1700,
    to: 10_700,
    isUpright: true,
  },
  { numbers: ['A', 'B', 'C', 'D'], at: [south, hall, rooms, north], from: -1700, to: 14_300, isUpright: false },
]
