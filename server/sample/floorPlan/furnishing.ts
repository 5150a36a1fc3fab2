/*
 * Places the blocks from fittings.ts in the rooms and tiles the bathroom floor around what stands
 * there. The lists give the middle of a block's back and the side its front faces, which turns
 * from house.ts makes into a rotation. The bathroom's bounds come from the walls, and both its
 * fittings and the cut-outs in its tiles are derived from them.
 */
import { basin, bathtub, toiletOutline } from './fittings.ts'
import { boundsOf, halfWall, rooms, type Side, turns } from './house.ts'
import type { Pen } from '../pen.ts'
import { type Box, box, Grid, type Pt } from '../regions.ts'
import { type Corner, hatch, line, outline, polyline, type Shape } from '../records.ts'

/** What stands where, and to which side its front looks. */

type Item = readonly [block: string, x: number, y: number, front: Side]

/**
 * Wardrobes are 600 wide, so steps of 600 put them side by side; the first in bedroom 1 covers 120
 * to 720, starting at the wall face.
 */
const furniture: readonly Item[] = [
  // Bedroom 1
  ['Double bed', 4680, 1900, 'west'],
  ['Bedside table', 4680, 750, 'west'],
  ['Bedside table', 4680, 3050, 'west'],
  ...[420, 1020, 1620, 2220, 2820].map((x): Item => ['Wardrobe', x, 4380, 'south']),
  // Bedroom 2
  ['Single bed', 120, 7700, 'east'],
  ['Desk', 120, 6000, 'east'],
  ...[6760, 7360, 7960].map((y): Item => ['Wardrobe', 3300, y, 'west']),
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

const north = 8400 - halfWall

/** The floor of the bathroom, and the middles of what stands at its north wall. */
export const bathroom = {
  floor: boundsOf(rooms.find(({ name }) => name === 'Bathroom')!),
  toilet: 4620,
  basin: 5500,
}
const west = bathroom.floor.x[0]

/**
 * Turned to the east, the tub lies along the west wall: its middle is at 8280 - 850 = 7430, and it
 * covers 6580 to 8280.
 */
const sanitary: readonly Item[] = [
  ['Bathtub', west, north - bathtub.width / 2, 'east'],
  ['Toilet', bathroom.toilet, north, 'south'],
  ['Washbasin', bathroom.basin, north, 'south'],
]

const kitchen: readonly Item[] = [
  ['Refrigerator', 8520, north, 'south'],
  ['Sink', 9750, north, 'south'],
  ['Hob', 11_280, 6800, 'west'],
  ['Washing machine', 11_280, 5880, 'west'],
]

/** Tiles wherever nothing stands on the floor. */
function tiles(): Shape {
  const { floor, toilet, basin: middle } = bathroom
  const covered: Box[] = [
    box(west, north - bathtub.width, west + bathtub.depth, north),
    box(middle - basin.width / 2, north - basin.depth, middle + basin.width / 2, north),
  ]
  const grid = new Grid([floor, ...covered])
  // One outline is enough, because tub and washbasin both touch the north wall and so cut notches,
  // not holes, into a floor that stays in one piece.
  const [free] = grid.outlines(grid.region([floor], covered))
  // Subtracting both coordinates turns the toilet by 180 degrees, as its block is. The corners
  // keep their direction of travel, so the radii still bulge outwards.
  const hole = toiletOutline.map(([x, y, radius]): Corner => [toilet - x, north - y, radius])
  return hatch([outline(free), outline(hole)], { pattern: 'TILE', scale: 25, origin: [floor.x[0], floor.y[0]] })
}

export function drawFurnishing(pen: Pen): void {
  pen.draw('Floor finish', tiles())
  const place = (layer: string, items: readonly Item[]) => {
    for (const [block, x, y, front] of items) pen.insert(layer, block, [x, y], { rotate: turns[front] })
  }
  place('Sanitary', sanitary)
  // The worktop runs round the corner.
  const worktop: Pt[] = [
    [8820, 7680],
    [10_680, 7680],
    [10_680, 5580],
    [11_280, 5580],
  ]
  // The worktop starts at the refrigerator's side, 8520 + 300, and ends at the washing machine's,
  // 5880 - 300.
  pen.draw('Sanitary', polyline(worktop), line([8820, 7680], [8820, north]))
  place('Sanitary', kitchen)
  place('Furniture', furniture)
}
