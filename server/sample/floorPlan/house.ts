import { type Box, box, Grid, type Pt, type Region } from '../regions.ts'

/** A house on one floor. Lengths are millimetres, the origin is where the first two axes cross, north is up. */

interface Axis {
  name: string
  at: number
  /** Where its line ends, when that isn't beyond the house. */
  until?: number
}
export const axes: { x: readonly Axis[]; y: readonly Axis[] } = {
  x: [
    { name: '1', at: 0 },
    // Its wall ends at the middle of the house.
    { name: '2', at: 4800, until: 4500 },
    { name: '3', at: 8100 },
    { name: '4', at: 11_400 },
  ],
  y: [
    { name: 'A', at: 0 },
    { name: 'B', at: 4500 },
    { name: 'C', at: 8400 },
  ],
}

const east = axes.x[3].at
const north = axes.y[2].at

/** Masonry stands on the axes, with insulation outside it. */
export const halfWall = 120
export const insulation = 120
export const facade = box(
  -halfWall - insulation,
  -halfWall - insulation,
  east + halfWall + insulation,
  north + halfWall + insulation,
)
const masonry = box(-halfWall, -halfWall, east + halfWall, north + halfWall)
const inside = box(halfWall, halfWall, east - halfWall, north - halfWall)

const structure = [
  box(halfWall, 4380, east - halfWall, 4620),
  box(4680, halfWall, 4920, 4380),
  box(7980, 4620, 8220, north - halfWall),
]
const partitions = [
  box(3300, 4620, 3420, north - halfWall),
  box(3420, 6120, 6240, 6240),
  box(6120, 6240, 6240, north - halfWall),
]

// ----- openings -----

export type Side = 'north' | 'east' | 'south' | 'west'
/** By how many degrees something that looks north is turned to look to a side. */
export const turns: Record<Side, number> = { north: 0, west: 90, south: 180, east: 270 }

export interface Door {
  type: 'D1' | 'D2'
  opening: Box
  /** Where the leaf swings to, and the end of the opening at which it hangs. */
  opens: Side
  hinge: Side
}
export const doors: readonly Door[] = [
  { type: 'D1', opening: box(6610, 8280, 7610, 8640), opens: 'south', hinge: 'west' },
  { type: 'D2', opening: box(3600, 4380, 4500, 4620), opens: 'south', hinge: 'east' },
  { type: 'D2', opening: box(3300, 4890, 3420, 5790), opens: 'west', hinge: 'south' },
  { type: 'D2', opening: box(5130, 6120, 6030, 6240), opens: 'north', hinge: 'east' },
  { type: 'D2', opening: box(6660, 4380, 7560, 4620), opens: 'south', hinge: 'west' },
  { type: 'D2', opening: box(7980, 4860, 8220, 5760), opens: 'east', hinge: 'south' },
]

export interface Window {
  type: 'W1' | 'W2' | 'W3' | 'W4'
  side: Side
  /** Its middle along the facade. */
  at: number
}
/** Sizes of the openings in the masonry. */
export const sizes = {
  D1: { width: 1000, height: 2135 },
  D2: { width: 900, height: 2135 },
  W1: { width: 1200, height: 1350 },
  W2: { width: 1800, height: 1350 },
  W3: { width: 900, height: 600 },
  W4: { width: 2400, height: 2260 },
} as const

export const windows: readonly Window[] = [
  { type: 'W2', side: 'south', at: 2400 },
  { type: 'W4', side: 'south', at: 6600 },
  { type: 'W4', side: 'south', at: 9600 },
  { type: 'W1', side: 'east', at: 2250 },
  { type: 'W2', side: 'north', at: 9750 },
  { type: 'W3', side: 'north', at: 4770 },
  { type: 'W2', side: 'west', at: 6450 },
  { type: 'W1', side: 'west', at: 2050 },
]

export function openingOf({ type, side, at }: Window): Box {
  const reach = sizes[type].width / 2
  const [from, to] = [at - reach, at + reach]
  if (side === 'south') return box(from, facade.y[0], to, halfWall)
  if (side === 'north') return box(from, north - halfWall, to, facade.y[1])
  return side === 'west' ? box(facade.x[0], from, halfWall, to) : box(east - halfWall, from, facade.x[1], to)
}

/** Between kitchen and living room, without a door. */
export const passage = box(9000, 4380, 10_500, 4620)

const openings = [...doors.map(({ opening }) => opening), ...windows.map(openingOf), passage]

/** From where to where the openings of a facade reach, along it. */
export function openingsOn(side: Side): (readonly [from: number, to: number])[] {
  const across = side === 'south' || side === 'north' ? 'y' : 'x'
  const end = side === 'south' || side === 'west' ? 0 : 1
  return openings
    .filter((opening) => opening[across][end] === facade[across][end])
    .map((opening) => opening[across === 'x' ? 'y' : 'x'])
    .sort((a, b) => a[0] - b[0])
}

// ----- regions -----

const grid = new Grid([facade, masonry, inside, ...structure, ...partitions, ...openings])
const bearing = grid.region([masonry], [inside])
const inner = grid.region(structure)
/** All walls as if there were no openings. */
const closed: Region = new Set([...grid.region([facade], [inside]), ...inner, ...grid.region(partitions)])
const open = grid.region(openings)
const without = (region: Region): Region => new Set([...region].filter((cell) => !open.has(cell)))

export const walls = {
  masonry: grid.outlines(without(new Set([...bearing, ...inner]))),
  partitions: grid.outlines(without(grid.region(partitions))),
  insulation: grid.outlines(without(grid.region([facade], [masonry]))),
}

// ----- rooms -----

export interface Room {
  number: string
  name: string
  chinese: string
  floor: string
  /** Where its name stands. */
  at: Pt
}
export const rooms: readonly Room[] = [
  { number: '01', name: 'Hall', chinese: '门厅', floor: 'Stone tiles', at: [5800, 5360] },
  { number: '02', name: 'Living room', chinese: '起居室', floor: 'Oak parquet', at: [6950, 3080] },
  { number: '03', name: 'Kitchen', chinese: '厨房', floor: 'Stone tiles', at: [9500, 6500] },
  { number: '04', name: 'Bathroom', chinese: '卫生间', floor: 'Ceramic tiles', at: [4880, 7000] },
  { number: '05', name: 'Bedroom 1', chinese: '主卧室', floor: 'Oak parquet', at: [1400, 2600] },
  { number: '06', name: 'Bedroom 2', chinese: '次卧室', floor: 'Oak parquet', at: [1980, 6450] },
]

const floorOf = ({ at }: Room): Region => grid.around(at, closed)

/** Square metres between the walls. */
export const areaOf = (room: Room): number => grid.area(floorOf(room)) / 1e6
/** The smallest box round the floor of a room. */
export function boundsOf(room: Room): Box {
  const corners = grid.outlines(floorOf(room)).flat()
  const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)]
  return box(Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys))
}
export const squareMetres = (area: number): string => `${area.toFixed(2)} m²`
