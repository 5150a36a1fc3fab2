/*
 * Describes fittings and furniture as lists of shapes in millimetres, keyed by block name, and
 * registers them with the pen. Small helpers build boxes against a wall or round a point, and
 * functions such as bed and sofa derive variants from a width. The placing code in furnishing.ts
 * inserts the blocks by these names and reuses some of the sizes to leave the tiles out under the
 * fittings.
 */
import type { Pen } from '../pen.ts'
import { box, type Box, type Pt } from '../regions.ts'
import { arc, circle, type Corner, line, outline, rectangle, roundedRectangle, type Shape } from '../records.ts'

/** Blocks of what stands in the rooms. The middle of the back is the origin, and the front looks up. */

const around = (x: number, y: number, width: number, height: number): Box =>
  box(x - width / 2, y - height / 2, x + width / 2, y + height / 2)
/**
 * The back lies on y = 0, centred on x, so a block inserted at a point of a wall face stands flush
 * against it whichever way it is turned.
 */
const atWall = (width: number, depth: number): Box => box(-width / 2, 0, width / 2, depth)

// ----- bathroom -----

export const bathtub = { width: 1700, depth: 750 }
/**
 * Like the bathtub's, this size both draws the block and cuts the tiled floor, so the two stay in
 * step.
 */
export const basin = { width: 800, depth: 480 }

/** The ground that the toilet covers. */
export const toiletOutline: readonly Corner[] = [
  [-180, 0],
  [180, 0],
  [180, 380, 180],
  [0, 560, 180],
  [-180, 380],
]

/**
 * The third number of a corner is the radius of the arc from there to the next corner. From [475,
 * 70] to [780, 375] both differences are 305, which makes a quarter circle round [475, 375].
 */
export const sanitary = {
  Bathtub: [
    rectangle(atWall(bathtub.width, bathtub.depth)),
    outline([
      [-700, 70],
      [475, 70, 305],
      [780, 375, 305],
      [475, 680],
      [-700, 680, 80],
      [-780, 600],
      [-780, 150, 80],
    ]),
    circle([-640, 375], 28),
    circle([-835, 375], 8),
  ],
  Toilet: [
    outline(toiletOutline),
    line([-180, 160], [180, 160]),
    outline([
      [-135, 200],
      [135, 200],
      [135, 380, 135],
      [0, 515, 135],
      [-135, 380],
    ]),
    roundedRectangle(around(0, 90, 120, 50), 20),
  ],
  Washbasin: [
    rectangle(atWall(basin.width, basin.depth)),
    roundedRectangle(around(0, 260, 520, 320), 120),
    circle([0, 260], 22),
    line([0, 40], [0, 150]),
    circle([0, 55], 22),
  ],
  'Washing machine': [
    rectangle(atWall(600, 600)),
    line([-300, 560], [300, 560]),
    circle([0, 290], 200),
    circle([0, 290], 170),
  ],
}

// ----- kitchen -----

export const kitchen = {
  Sink: [
    roundedRectangle(box(-450, 60, 450, 540), 40),
    roundedRectangle(box(-410, 130, -10, 500), 60),
    roundedRectangle(box(30, 130, 230, 500), 60),
    line([270, 200], [410, 200]),
    line([270, 300], [410, 300]),
    line([270, 400], [410, 400]),
    circle([-210, 315], 28),
    circle([130, 315], 28),
    circle([10, 95], 18),
    line([10, 95], [-60, 230]),
  ],
  Hob: [
    roundedRectangle(around(0, 300, 580, 510), 20),
    ...[
      [-145, 190, 90],
      [145, 190, 70],
      [-145, 420, 70],
      [145, 420, 105],
    ].flatMap(([x, y, radius]) => [circle([x, y], radius), circle([x, y], radius / 2)]),
  ],
  Refrigerator: [
    rectangle(atWall(600, 640)),
    line([-300, 580], [300, 580]),
    line([-300, 0], [300, 580]),
    line([-300, 580], [300, 0]),
  ],
}

// ----- furniture -----

const pillow = (x: number, width: number) => roundedRectangle(around(x, 260, width, 380), 90)

/**
 * The pillows are given by their middles. At ±430 and 720 wide they cover 70 to 790 on either side
 * of a double bed, and they end at y 450, short of the blanket's edge at 560.
 */
const bed = (width: number, pillows: readonly number[]): Shape[] => [
  rectangle(atWall(width, 2000)),
  ...pillows.map((x) => pillow(x, 720)),
  line([-width / 2, 560], [width / 2, 560]),
  // The turned-down corner of the blanket.
  line([width / 2 - 500, 560], [width / 2, 1060]),
  line([width / 2 - 500, 560], [width / 2 - 420, 980]),
  line([width / 2 - 420, 980], [width / 2, 1060]),
]

const sofa = (width: number, seats: number): Shape[] => {
  // Two arms of 200 are taken off before the seats share the rest: a sofa of 2400 leaves 2000, or
  // about 667 for each of three seats.
  const room = width - 400
  const pitch = room / seats
  return [
    roundedRectangle(atWall(width, 950), 100),
    line([-room / 2, 250], [room / 2, 250]),
    ...Array.from({ length: seats }, (_, i) =>
      roundedRectangle(box(-room / 2 + i * pitch, 250, -room / 2 + (i + 1) * pitch, 930), 60),
    ),
  ]
}

const leaves = Array.from({ length: 9 }, (_, i) => (i * 2 * Math.PI) / 9)

export const furniture = {
  'Double bed': bed(1800, [-430, 430]),
  'Single bed': bed(1000, [0]),
  'Bedside table': [rectangle(atWall(450, 400)), circle([0, 200], 110), circle([0, 200], 30)],
  Wardrobe: [
    rectangle(atWall(600, 600)),
    line([-300, 290], [300, 290]),
    line([-300, 310], [300, 310]),
    ...[-220, -130, -40, 60, 140, 230].map((x, i) => line([x - 20 + 8 * i, 90], [x + 25 - 9 * i, 510])),
  ],
  Sofa: sofa(2400, 3),
  Armchair: sofa(950, 1),
  'Low table': [roundedRectangle(atWall(1000, 600), 60), roundedRectangle(box(-460, 40, 460, 560), 40)],
  Sideboard: [rectangle(atWall(1300, 420)), line([0, 0], [0, 420]), rectangle(box(-500, 180, 500, 230))],
  Chair: [
    roundedRectangle(box(-225, 40, 225, 480), 60),
    outline([
      [-235, 0],
      [235, 0],
      [235, 50],
      [-235, 50],
    ]),
  ],
}

/** What has chairs around it. */
export const tables: Record<string, { shapes: Shape[]; chairs: readonly (readonly [at: Pt, rotate: number])[] }> = {
  Desk: {
    shapes: [rectangle(atWall(1400, 650)), roundedRectangle(box(-330, 130, 330, 170), 10)],
    chairs: [[[0, 1000], 180]],
  },
  'Dining table': {
    shapes: [roundedRectangle(around(0, 0, 1900, 950), 80)],
    chairs: [-600, 0, 600].flatMap((x) => [[[x, -820], 0] as const, [[x, 820], 180] as const]),
  },
}

/**
 * Unlike what stands at a wall, the plant has its origin in its middle.
 */
export const plant = [
  circle([0, 0], 130),
  ...leaves.flatMap((angle) => {
    const [x, y] = [260 * Math.cos(angle), 260 * Math.sin(angle)]
    // Swapping the ends makes the two arcs bulge to opposite sides, which gives a leaf. The radius
    // must be at least half the distance between the ends, here 130.
    return [arc([0, 0], [x, y], 220), arc([x, y], [0, 0], 220)]
  }),
]

/**
 * The groups are merged into one object, so a name used in two of them would keep only the later
 * shapes.
 */
export function defineFittings(pen: Pen): void {
  for (const [name, shapes] of Object.entries({ ...sanitary, ...kitchen, ...furniture })) pen.block(name, ...shapes)
  // Tables come after the furniture because they refer to the block Chair. At the dining table a
  // chair's back is at y -820 and its seat reaches -340, so it slides 135 under the edge at -475.
  for (const [name, { shapes, chairs }] of Object.entries(tables))
    pen.block(name, ...shapes, ...chairs.map(([at, rotate]) => pen.reference('Chair', at, { rotate })))
  pen.block('Plant', ...plant)
}
