/*
 * Builds a sample design of a plate with a bracket, two bolts, a ring and a ball, and gives it two
 * dimensions. Each body is made around its own origin and then placed on the plate, whose top is
 * at `THICKNESS`. The second bolt is a repeat of the first, so both go through the same
 * `original`.
 */
import { Matrix4 } from 'three'
import {
  arc,
  bore,
  boreAcross,
  chain,
  circle,
  corner,
  join,
  place,
  polygon,
  push,
  pushUpright,
  rectangle,
  regular,
  standing,
  turn,
  vec,
} from './build.ts'
import type { Design } from './describe.ts'

const LENGTH = 160
const WIDTH = 100
const THICKNESS = 12

/** Where the plate's holes are. */
const HOLES = [
  [-62, -34],
  [62, -34],
  [62, 34],
  [-62, 34],
]

function plate() {
  const outline = rectangle(-LENGTH / 2, -WIDTH / 2, LENGTH / 2, WIDTH / 2, 12)
  return HOLES.reduce(
    (body, [x, y]) => bore(body, circle(0, 0, 6), THICKNESS, standing(vec(x, y))),
    push(outline, THICKNESS),
  )
}

/** An angle of bent sheet that stands on the plate, with a hole for the ring. */
function bracket() {
  const side = polygon([0, 0, 14], [44, 0], [44, 8], [8, 8, 6], [8, 64], [0, 64])
  return place(boreAcross(pushUpright(side, 40), 8, 8, [0, 0, 48]), standing(vec(-20, 0, THICKNESS)))
}

/** Its head stands on the xy plane, its tip points down. */
function bolt() {
  // Corners are distance from the axis and height; the outline touches the axis at both ends, so
  // the shank is solid.
  const shank = turn(polygon([0, -38], [5, -30], [5, 0], [0, 0]))
  return join(push(regular(6, 17), 7), shank)
}

function ball() {
  const [neck, radius, height] = [6, 14, 34]
  // The angle at which the ball is as wide as the neck, about -65°, so that the arc starts right
  // above the neck.
  const start = -Math.acos(neck / radius)
  return turn(
    chain(corner(0, 0), corner(11, 0), corner(11, 4), corner(neck, 4), arc(0, height, radius, start, Math.PI / 2)),
  )
}

export function fitting(): Design {
  const [first, second] = [HOLES[0], HOLES[2]].map(([x, y]) => new Matrix4().makeTranslation(x, y, THICKNESS))
  const original = { name: 'Bolt', body: place(bolt(), first), color: '#5F6670' }
  // Read from the right: from the first hole back to the origin, a turn of 20°, then on to the
  // opposite hole. `first` is cloned because `invert` changes a matrix in place.
  const turned = second.multiply(new Matrix4().makeRotationZ(Math.PI / 9)).multiply(first.clone().invert())
  const ring = place(turn(circle(18, 0, 3)), standing(vec(-16, 0, THICKNESS + 66), vec(0, 1), vec(1, 0)))
  const [left, right, back] = [vec(-LENGTH / 2, -WIDTH / 2), vec(LENGTH / 2, -WIDTH / 2), vec(LENGTH / 2, WIDTH / 2)]
  return {
    name: 'Fitting',
    parts: [
      { name: 'Plate', body: plate(), color: '#9AA7B4' },
      { name: 'Bracket', body: bracket(), color: '#4F7CAC' },
      { name: 'Bolts', parts: [original, { name: 'Bolt', repeats: original, matrix: turned }] },
      { name: 'Ring', body: ring, color: '#C9A227' },
      { name: 'Ball', body: place(ball(), standing(vec(48, 0, THICKNESS))), color: '#B5483A' },
    ],
    dimensions: [
      { text: `${LENGTH}`, from: { ...left }, to: { ...right }, offset: { x: 0, y: -20, z: 0 } },
      { text: `${WIDTH}`, from: { ...right }, to: { ...back }, offset: { x: 20, y: 0, z: 0 } },
    ],
  }
}
