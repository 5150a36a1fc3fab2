import { TypeEnum } from '#common/objectTypes.ts'
import type { User } from '../accounts.ts'
import { type Drawings, newLayer } from '../drawings.ts'
import { arc, box, circle, line, type Piece, type Pt, polyline, roundedBox } from './shapes.ts'

const layers = [
  { name: 'Axes', color: '1', lineType: 'DASHDOT', lineWeight: 13 },
  { name: 'Walls', color: '7', lineType: 'Continuous', lineWeight: 50 },
  { name: 'Windows', color: '4', lineType: 'Continuous', lineWeight: 18 },
  { name: 'Doors', color: '2', lineType: 'Continuous', lineWeight: 25 },
  { name: 'Columns', color: '6', lineType: 'Continuous', lineWeight: 35 },
  { name: 'Furniture', color: '3', lineType: 'Continuous', lineWeight: 13 },
]

/** Outer faces and thicknesses of the walls. */
const width = 12_000
const depth = 9000
const outer = 240
const inner = 120

const xAxes = [outer / 2, 4200, 7800, width - outer / 2]
const yAxes = [outer / 2, 3900, 5400, depth - outer / 2]

/** An opening in an outer wall, measured along the wall. */
interface Opening {
  from: number
  to: number
  door?: true
}

/** An outer wall as its two faces, broken by openings; `at` places a point by its way along and into the wall. */
function outerWall(length: number, openings: Opening[], at: (along: number, into: number) => Pt): Piece[] {
  const breaks = openings.flatMap(({ from, to }) => [from, to])
  const faces = [0, outer].flatMap((into) => {
    const stops = [into, ...breaks, length - into]
    return stops.flatMap((from, i) => (i % 2 ? [] : line('Walls', at(from, into), at(stops[i + 1], into))))
  })
  const jambs = breaks.map((along) => line('Walls', at(along, 0), at(along, outer)))
  const panes = openings
    .filter(({ door }) => !door)
    .flatMap(({ from, to }) => [0, 100, 140, outer].map((into) => line('Windows', at(from, into), at(to, into))))
  return [...faces, ...jambs, ...panes]
}

/** A leaf and its swing: from the hinge towards `closed`, opened towards `open` (both unit vectors). */
function door(hinge: Pt, size: number, closed: Pt, open: Pt): Piece[] {
  const reach = ([x, y]: Pt): Pt => [hinge[0] + x * size, hinge[1] + y * size]
  const counterClockwise = closed[0] * open[1] - closed[1] * open[0] > 0
  return [
    polyline('Doors', [hinge, reach(open)], { width: 40 }),
    arc('Doors', reach(closed), reach(open), size, counterClockwise),
  ]
}

const partition = (...points: Pt[]) => polyline('Walls', points, { width: inner })

function axes(): Piece[] {
  const over = 1500
  const bubble = 400
  const dashes = { lineTypeScale: 40 }
  return [
    ...xAxes.flatMap((x) => [
      line('Axes', [x, -over], [x, depth + over], dashes),
      circle('Axes', [x, -over - bubble], bubble),
    ]),
    ...yAxes.flatMap((y) => [
      line('Axes', [-over, y], [width + over, y], dashes),
      circle('Axes', [-over - bubble, y], bubble),
    ]),
  ]
}

function walls(): Piece[] {
  const half = inner / 2
  const [, y1, y2] = yAxes
  const [, x1, x2] = xAxes
  const window = (from: number, size: number): Opening => ({ from, to: from + size })
  return [
    ...outerWall(width, [window(1300, 1600), window(5600, 800), window(8800, 1800)], (a, i) => [a, i]),
    ...outerWall(width, [window(1000, 2400), window(4600, 2400), window(9000, 1600)], (a, i) => [a, depth - i]),
    ...outerWall(depth, [{ from: 4200, to: 5200, door: true }, window(6400, 1400)], (a, i) => [i, a]),
    ...outerWall(depth, [window(1400, 1200), window(6500, 1200)], (a, i) => [width - i, a]),

    partition([outer, y1], [3000, y1]),
    partition([3900, y1], [5600, y1]),
    partition([6400, y1], [8400, y1]),
    partition([9300, y1], [width - outer, y1]),
    partition([outer, y2], [2600, y2]),
    partition([4200, y2], [8300, y2]),
    partition([9200, y2], [width - outer, y2]),
    partition([x1, outer], [x1, y1 - half]),
    partition([x2, outer], [x2, y1 - half]),
    partition([x2, y2 + half], [x2, depth - outer]),
    // The shaft for pipes in a corner of the bathroom.
    partition([7000, outer], [7000, 900], [x2 - half, 900]),
  ]
}

function doors(): Piece[] {
  const below = yAxes[1] - inner / 2
  const above = yAxes[2] + inner / 2
  return [
    ...door([outer, 4200], 1000, [0, 1], [1, 0]),
    ...door([3900, below], 900, [-1, 0], [0, -1]),
    ...door([5600, below], 800, [1, 0], [0, -1]),
    ...door([8400, below], 900, [1, 0], [0, -1]),
    ...door([8300, above], 900, [1, 0], [0, 1]),
  ]
}

const columns = (): Piece[] => [yAxes[0], yAxes[3]].flatMap((y) => xAxes.map((x) => circle('Columns', [x, y], 150)))

function furniture(): Piece[] {
  const f = 'Furniture'
  const bed = (x: number, y: number, size: number): Piece[] => [
    box(f, [x, y], size, 2000),
    roundedBox(f, [x + 100, y + 1550], size / 2 - 150, 350, 80),
    roundedBox(f, [x + size / 2 + 50, y + 1550], size / 2 - 150, 350, 80),
  ]
  const table: Pt = [5900, 7100]
  const chairs = [0, 60, 120, 180, 240, 300].map((degrees): Pt => {
    const angle = (degrees * Math.PI) / 180
    return [Math.round(table[0] + 850 * Math.cos(angle)), Math.round(table[1] + 850 * Math.sin(angle))]
  })
  return [
    ...bed(700, 1000, 1400),
    ...bed(9600, 6500, 1800),
    // Living room: sofa, low table, dining table for six.
    roundedBox(f, [1000, 7800], 2200, 850, 120),
    roundedBox(f, [1400, 6700], 1200, 600, 60),
    circle(f, table, 600),
    ...chairs.map((chair) => circle(f, chair, 200)),
    // Bathroom: tub, basin, toilet.
    roundedBox(f, [4300, 280], 1700, 750, 60),
    roundedBox(f, [4380, 360], 1540, 590, 250),
    circle(f, [4650, 655], 35),
    box(f, [4260, 1700], 450, 600),
    circle(f, [4500, 2000], 170),
    box(f, [7540, 1800], 200, 400),
    polyline(f, [
      [7540, 2180],
      [7240, 2180, 180],
      [7240, 1820],
      [7540, 1820],
    ]),
    // Kitchen: worktop along two walls, hob, sink, and the cupboards above.
    polyline(
      f,
      [
        [7860, 240],
        [11_760, 240],
        [11_760, 3000],
        [11_160, 3000],
        [11_160, 840],
        [7860, 840],
      ],
      { closed: true },
    ),
    polyline(
      f,
      [
        [7860, 590],
        [11_410, 590],
        [11_410, 3000],
      ],
      { lineType: 'DASHED', lineTypeScale: 10 },
    ),
    box(f, [8100, 290], 580, 510),
    circle(f, [8240, 420], 90),
    circle(f, [8530, 420], 70),
    circle(f, [8240, 670], 70),
    circle(f, [8530, 670], 110),
    roundedBox(f, [9400, 320], 800, 450, 60),
    circle(f, [9800, 545], 45),
  ]
}

export const floorPlan = (): Piece[] => [...axes(), ...walls(), ...doors(), ...columns(), ...furniture()]

/** The drawing that a new server has to show. */
export function drawFloorPlan(drawings: Drawings, owner: User): void {
  drawings.create(owner, { name: 'Sample floor plan' }, (drawing) => {
    const layerIds = new Map(
      layers.map((layer) => [layer.name, drawings.addObject(drawing, TypeEnum.layer, newLayer(drawing.id, layer))]),
    )
    for (const { type, layer, attrs } of floorPlan())
      drawings.addObject(drawing, TypeEnum[type], {
        layerId: layerIds.get(layer),
        color: 'ByLayer',
        lineType: 'ByLayer',
        lineWeight: -1,
        ...attrs,
      })
  })
}
