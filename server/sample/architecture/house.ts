/*
 * Describes one storey of a house as plain data in millimetres, with x to the right and y to the
 * north. Walls run between a few named axis positions, and openings and rooms refer to them by a
 * point on the axis instead of an index, so whoever moves a wall has to move those points with it.
 * Areas, tags and footprint are written out and don't follow the coordinates.
 */
import type { Pt } from '../regions.ts'

/** A small house in millimetres, by the axes of its walls. Walls end wherever they meet another one. */

export interface Wall {
  /**
   * The order of the ends counts: `neighbours` takes `from` as the start, and swapping the ends of
   * an arc would put its centre on the other side of the chord.
   */
  from: Pt
  to: Pt
  thickness: number
  material: string
  /** Of a quarter circle, counter-clockwise. */
  radius?: number
}

const outer = { thickness: 240, material: '砖' }
const inner = { thickness: 120, material: '加气块' }
const [west, hall, east, right] = [0, 5000, 8400, 12_000]
const [south, middle, round, north] = [0, 4200, 6000, 9000]
/**
 * The quarter circle has a radius of 9000 - 6000 = 3000, so it meets the north wall at x 12000 -
 * 3000 = 9000.
 */
const corner = right - (north - round)

/**
 * After `slice(1)` the index `i` finds the predecessor in the full list, so n points give n - 1
 * walls and fewer than two give none.
 */
const run = (look: Pick<Wall, 'thickness' | 'material'>, ...points: Pt[]): Wall[] =>
  points.slice(1).map((to, i) => ({ from: points[i], to, ...look }))

/**
 * `neighbours` joins walls whose end points are exactly equal, so a run needs a point at each
 * junction, such as [hall, south], even where the wall goes straight on. The outer walls go round
 * counter-clockwise, as the arc requires.
 */
export const walls: readonly Wall[] = [
  ...run(outer, [west, south], [hall, south], [east, south], [right, south], [right, middle], [right, round]),
  { from: [right, round], to: [corner, north], radius: north - round, ...outer },
  ...run(outer, [corner, north], [hall, north], [west, north], [west, middle], [west, south]),
  ...run(inner, [west, middle], [hall, middle], [east, middle], [right, middle]),
  ...run(inner, [hall, south], [hall, middle], [hall, north]),
  ...run(inner, [east, south], [east, middle]),
]

export interface Opening {
  /** On the axis of its wall. */
  at: Pt
  width: number
  /** The direction to which it opens or looks, in degrees from north. */
  faces: number
  /**
   * The digits repeat width and height in hundreds of millimetres: M0921 is 900 wide and 2100
   * high. A new size needs a new tag.
   */
  tag: string
  /** Folder and name in the library. */
  symbol?: [folder: string, name: string]
  /** Hangs at the other end. */
  mirrored?: boolean
  props: Record<string, unknown>
}

const swing: Opening['symbol'] = ['二维门库/平开门', '单扇平开门']
const panes: Opening['symbol'] = ['二维窗库/普通窗', '四线表示']
const door = { name: 'door', type: '普通门', height: 2100 }
const window = { name: 'window', type: '普通窗', height: 1500, sillHeight: 900 }
/**
 * Degrees grow counter-clockwise, so west is 90 and north-east is 360 - 45 = 315.
 */
const NORTH = 0
const WEST = 90
const SOUTH = 180
const EAST = 270
const NORTH_EAST = 315

/**
 * For `wallAt` to find the wall, `at` must lie exactly on a straight axis, or within 1 mm of the
 * arc. The window in the arc sits at 45 degrees: 3000 × 0.7071 = 2121 to the right of and above
 * the centre [9000, 6000]. Some entries share one `door` or `window` object, so it mustn't be
 * changed in place.
 */
export const openings: readonly Opening[] = [
  {
    at: [6700, south],
    width: 1200,
    faces: NORTH,
    tag: 'ZM1221',
    props: { ...door, type: '子母门', specialDoor: 'mainDoor', mainDoorWidth: 900 },
  },
  { at: [3900, middle], width: 900, faces: SOUTH, tag: 'M0921', symbol: swing, props: door },
  { at: [east, 3300], width: 900, faces: EAST, tag: 'M0921', symbol: swing, mirrored: true, props: door },
  { at: [hall, 7800], width: 900, faces: EAST, tag: 'M0921', symbol: swing, props: door },
  {
    at: [6700, middle],
    width: 1800,
    faces: NORTH,
    tag: 'D1824',
    props: { name: 'hole', type: '普通洞口', height: 2400, holeType: 'lintel' },
  },
  {
    at: [7000, north],
    width: 2400,
    faces: NORTH,
    tag: 'M2424',
    symbol: ['二维门库/推拉门', '双扇推拉门'],
    props: { ...door, height: 2400 },
  },
  { at: [2500, south], width: 1800, faces: SOUTH, tag: 'C1815', symbol: panes, props: window },
  { at: [10_200, south], width: 1500, faces: SOUTH, tag: 'C1515', symbol: panes, props: window },
  { at: [right, 2100], width: 1200, faces: EAST, tag: 'C1215', symbol: panes, props: window },
  { at: [2500, north], width: 1800, faces: NORTH, tag: 'C1815', symbol: panes, props: window },
  {
    at: [corner + (north - round) * Math.SQRT1_2, round + (north - round) * Math.SQRT1_2],
    width: 2100,
    faces: NORTH_EAST,
    tag: 'C2115',
    symbol: panes,
    props: window,
  },
  {
    at: [west, 6600],
    width: 2600,
    faces: WEST,
    tag: 'TC2618',
    props: { ...window, type: '凸窗', height: 1800, sillHeight: 600, specialDoor: 'trapezoidalWindow' },
  },
]

export interface Pillar {
  at: Pt
  [attribute: string]: unknown
}

const square = { shape: 'rect', horizontalSpace: 400, verticalSpace: 400 }
export const pillars: readonly Pillar[] = [
  { at: [right, south], ...square },
  { at: [hall, north], ...square },
  { at: [hall, middle], ...square },
  { at: [9400, 6600], shape: 'circle', radius: 200 },
  { at: [6000, -1400], shape: 'polygon', sideNum: 6, radius: 150 },
  { at: [7400, -1400], shape: 'polygon', sideNum: 6, radius: 150 },
]

export interface CornerPillar {
  at: Pt
  width: number
  legs: readonly Pt[]
}
export const cornerPillar: CornerPillar = {
  at: [west, south],
  width: 240,
  legs: [
    [700, 0],
    [0, 700],
  ],
}

/** From the facade round the platform and back. */
export const balcony = {
  width: 120,
  path: [
    [5400, 9120],
    [5400, 10_500],
    [8600, 10_500],
    [8600, 9120],
  ] as const,
}
/**
 * Begins and ends on the outer face of the south wall, since half of its 240 lies beyond the axis.
 * The balcony starts at 9000 + 120 for the same reason.
 */
export const rail = {
  path: [
    [5700, -120],
    [5700, -1600],
    [7700, -1600],
    [7700, -120],
  ] as const,
}

export interface Room {
  name: string
  at: Pt
  /** A point on the axis of each wall round it. */
  walls: readonly Pt[]
  /** The corners at which pillars stand. */
  pillars?: readonly Pt[]
  /** Square metres. */
  area: number
}

/**
 * Areas lie between the wall faces, less what corner pillars take. Bedroom: (5000 - 120 - 60) ×
 * (4200 - 120 - 60) = 19.3764 m², less 0.14 × 0.14 for the pillar, gives 19.3568. Points in
 * `walls` keep away from junctions, where `wallAt` would return the first of several walls. The
 * living room has two points on `middle` because that axis is split at `east`.
 */
export const rooms: readonly Room[] = [
  {
    name: 'Bedroom',
    at: [2500, 2300],
    walls: [
      [2500, south],
      [hall, 2000],
      [2500, middle],
      [west, 2000],
    ],
    pillars: [[hall, middle]],
    area: 19.3568,
  },
  {
    name: 'Hall',
    at: [6700, 2300],
    walls: [
      [6000, south],
      [east, 2000],
      [6000, middle],
      [hall, 2000],
    ],
    pillars: [[hall, middle]],
    area: 13.166,
  },
  {
    name: 'Study',
    at: [10_000, 2300],
    walls: [
      [9000, south],
      [right, 2000],
      [9000, middle],
      [east, 2000],
    ],
    pillars: [[right, south]],
    area: 13.742,
  },
  {
    name: 'Kitchen',
    at: [2500, 6600],
    walls: [
      [2500, middle],
      [hall, 6000],
      [2500, north],
      [west, 6000],
    ],
    pillars: [
      [hall, middle],
      [hall, north],
    ],
    area: 22.2376,
  },
  {
    name: 'Living room',
    at: [7100, 6600],
    walls: [
      [6000, middle],
      [9000, middle],
      [right, 5000],
      [corner + (north - round) * Math.SQRT1_2, round + (north - round) * Math.SQRT1_2],
      [7000, north],
      [hall, 6000],
    ],
    pillars: [
      [hall, middle],
      [hall, north],
    ],
    area: 29.69760653,
  },
]

/** Rooms that belong together; the others belong to the storey alone. */
export const suite = { name: 'Guest suite', at: [1800, 4700] as Pt, rooms: ['Bedroom', 'Kitchen'] }
/** The footprint is measured to the outer faces, in square metres. */
export const storey = { name: '1F', at: [11_300, 4700] as Pt, footprint: 111.00857988 }
