import {
  type Door,
  doors,
  facade,
  halfWall,
  insulation,
  passage,
  sizes,
  type Side,
  turns,
  type Window,
  windows,
} from './house.ts'
import type { Pen } from '../pen.ts'
import { box, type Pt } from '../regions.ts'
import { arc, line, rectangle, type Shape } from '../records.ts'

/** Doors and windows: one block for each type, turned and mirrored into place. */

const jamb = 50
const leaf = 40
const frame = 120

/** The hinge end of the opening is the origin, on the face of the wall to which the leaf opens upwards. */
function door(width: number): Shape[] {
  const reach = width - 2 * jamb
  return [
    rectangle(box(0, -frame, jamb, 0)),
    rectangle(box(width - jamb, -frame, width, 0)),
    rectangle(box(jamb, 0, jamb + leaf, reach)),
    arc([width - jamb, 0], [jamb, reach], reach),
  ]
}

/** The middle of the opening on the facade is the origin, with the house above it. */
function window(width: number, { sashes, isDoor = false }: { sashes: number; isDoor?: boolean }): Shape[] {
  const [left, right] = [-width / 2, width / 2]
  const [outside, inside] = [insulation, insulation + 80]
  const post = 60
  const glass = (outside + inside) / 2
  const sill = (y: number) => line([left, y], [right, y])
  const pitch = (width - post) / sashes
  const posts = Array.from({ length: sashes + 1 }, (_, i) => left + i * pitch)
  return [
    sill(-30),
    line([left, -30], [left, 0]),
    line([right, -30], [right, 0]),
    ...(isDoor ? [] : [sill(insulation + 2 * halfWall)]),
    ...posts.map((x) => rectangle(box(x, outside, x + post, inside))),
    ...posts
      .slice(1)
      .flatMap((x, i) => [
        line([posts[i] + post, glass - 12], [x, glass - 12]),
        line([posts[i] + post, glass + 12], [x, glass + 12]),
      ]),
  ]
}

export function defineOpenings(pen: Pen): void {
  pen.block('Door D1', ...door(sizes.D1.width))
  pen.block('Door D2', ...door(sizes.D2.width))
  pen.block('Window W1', ...window(sizes.W1.width, { sashes: 1 }))
  pen.block('Window W2', ...window(sizes.W2.width, { sashes: 2 }))
  pen.block('Window W3', ...window(sizes.W3.width, { sashes: 1 }))
  pen.block('Window W4', ...window(sizes.W4.width, { sashes: 2, isDoor: true }))
}

/** The end of the opening at which an unmirrored door hangs. */
const firstEnd: Record<Side, Side> = { north: 'west', west: 'south', south: 'east', east: 'north' }

function placeDoor(pen: Pen, { type, opening, opens, hinge }: Door): void {
  const { x, y } = opening
  const at: Pt = [
    opens === 'east' || hinge === 'east' ? x[1] : x[0],
    opens === 'north' || hinge === 'north' ? y[1] : y[0],
  ]
  pen.insert('Doors', `Door ${type}`, at, { rotate: turns[opens], mirrored: hinge !== firstEnd[opens] })
}

function placeWindow(pen: Pen, { type, side, at }: Window): void {
  const places: Record<Side, [Pt, Side]> = {
    south: [[at, facade.y[0]], 'north'],
    north: [[at, facade.y[1]], 'south'],
    west: [[facade.x[0], at], 'east'],
    east: [[facade.x[1], at], 'west'],
  }
  const [place, inwards] = places[side]
  pen.insert('Windows', `Window ${type}`, place, { rotate: turns[inwards] })
}

export function drawOpenings(pen: Pen): void {
  for (const one of windows) placeWindow(pen, one)
  for (const one of doors) placeDoor(pen, one)
  // The edges of the beam above the passage.
  const above = { lineType: 'DASHED', lineTypeScale: 12 }
  for (const y of passage.y) pen.draw('Doors', line([passage.x[0], y], [passage.x[1], y], above))
}
