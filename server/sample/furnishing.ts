/*
 * Furnishes the flat: tables list a block, its place and its front, and drawFurnishing turns each
 * row into a block reference on a layer. Only the bathroom floor is computed, as a tile hatch that
 * spares the tub, the basin and the toilet. The layers and blocks must be known to the pen
 * beforehand, or its lookup throws.
 */
import { basin, bathtub, toiletOutline } from './fittings.ts'
import { half, outlineOf, rooms } from './house.ts'
import type { Pen } from './pen.ts'
import { type Box, box, Grid, type Pt } from './regions.ts'
import { hatch, outline, polyline } from './records.ts'

/** What stands where. Names of sides say where the front looks. */

const facing = { north: 0, west: 90, south: 180, east: 270 } as const
type Facing = keyof typeof facing
type Item = readonly [block: string, x: number, y: number, front: Facing]

const furniture: readonly Item[] = [
  // Bedroom 1
  ['Double bed', 4680, 1900, 'west'],
  ['Bedside table', 4680, 750, 'west'],
  ['Bedside table', 4680, 3050, 'west'],
  ...[420, 1020, 1620, 2220, 2820].map((x): Item => ['Wardrobe', x, 4380, 'south']),
  // Bedroom 2
  ['Single bed', 120, 7700, 'east'],
  ['Desk', 120, 6000, 'east'],
  ...[6500, 7100, 7700].map((y): Item => ['Wardrobe', 3300, y + 260, 'west']),
  // Hall
  ...[6200, 6800].map((y): Item => ['Wardrobe', 7980, y, 'west']),
  // Living room
  ['Sofa', 4920, 2050, 'east'],
  ['Armchair', 6450, 400, 'north'],
  ['Low table', 6050, 2050, 'east'],
  ['Sideboard', 8280, 4380, 'south'],
  ['Dining table', 9750, 2250, 'north'],
  ['Plant', 5300, 3950, 'north'],
  ['Plant', 10_900, 500, 'north'],
]

/** Along the north wall of the bathroom; the tub stands across. */
const north = 8400 - half
const west = 3420
/**
 * Shared by the row that places the toilet and by the hole in the tiles, so that both move
 * together.
 */
const toilet: Pt = [4620, north]
/**
 * The tub has its back to the west wall, so its place is half its width below the north face; it
 * then fills the same strip that bathroomFloor keeps clear.
 */
const sanitary: readonly Item[] = [
  ['Bathtub', west, north - bathtub.width / 2, 'east'],
  ['Toilet', ...toilet, 'south'],
  ['Washbasin', 5500, north, 'south'],
]

const kitchen: readonly Item[] = [
  ['Refrigerator', 8520, north, 'south'],
  ['Sink', 9750, north, 'south'],
  ['Hob', 11_280, 6800, 'west'],
  ['Washing machine', 11_280, 5880, 'west'],
]

/** Tiles wherever nothing stands on the floor. */
function bathroomFloor() {
  const [room] = rooms.filter(({ name }) => name === 'Bathroom')
  const corners = outlineOf(room)
  const xs = corners.map(([x]) => x)
  const ys = corners.map(([, y]) => y)
  // The bounding box of the room, which equals the room only while that is a rectangle.
  const floor = box(Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys))
  const covered: Box[] = [
    box(west, north - bathtub.width, west + bathtub.depth, north),
    box(5500 - basin.width / 2, north - basin.depth, 5500 + basin.width / 2, north),
  ]
  const grid = new Grid([floor, ...covered])
  // Only the first outline is used, so the tub and the basin must leave the floor in one piece.
  const [free] = grid.outlines(grid.region([floor], covered))
  // The toilet looks south, a half turn, so both coordinates change sign: a corner at [100, 50]
  // lands 100 to the left of its place and 50 below. A turn doesn't mirror, so the radius keeps
  // its sign.
  const hole = toiletOutline.map(([x, y, radius]): [number, number, number?] => [toilet[0] - x, toilet[1] - y, radius])
  return hatch([outline(free), outline(hole)], { pattern: 'TILE', scale: 25, origin: [floor.x[0], floor.y[0]] })
}

export function drawFurnishing(pen: Pen): void {
  // Goes first because later shapes lie above earlier ones.
  pen.draw('Floor finish', bathroomFloor())
  const place = (layer: string, items: readonly Item[]) => {
    for (const [block, x, y, front] of items) pen.insert(layer, block, [x, y], { rotate: facing[front] })
  }
  place('Sanitary', sanitary)
  // The worktop runs round the corner.
  const worktop: Pt[] = [
    [8820, 7680],
    [10_680, 7680],
    [10_680, 5580],
    [11_280, 5580],
  ]
  // The second line closes the end of the worktop, from its front edge to the wall.
  pen.draw(
    'Sanitary',
    polyline(worktop),
    polyline([
      [8820, 7680],
      [8820, north],
    ]),
  )
  place('Sanitary', kitchen)
  place('Furniture', furniture)
}
