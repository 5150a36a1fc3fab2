/*
 * Draws air vents and sorts them by form into four folders. Squares, circles and lines, all
 * centred on the origin, are laid over one another, and no part reaches beyond 500 from the middle
 * in x or y.
 */
import { arc, circle, line, rectangle } from '../sample/records.ts'
import { box, type Pt } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** A metre long and wide, about their middle: each vent scales them to its size. */
const symbol = (name: string, ...shapes: LibrarySymbol['shapes']): LibrarySymbol => ({ name, shapes })

const square = (half: number) => rectangle(box(-half, -half, half, half))
/**
 * square takes half the side, so this is 1000 by 1000. The lines of across and upwards also reach
 * to 500 and therefore end on its edge.
 */
const face = square(500)
const round = (radius: number) => circle([0, 0], radius)
const diagonals = [
  [1, 1],
  [-1, 1],
  [-1, -1],
  [1, -1],
] as const
/**
 * fromTo(180, 500) joins the corners of the inner square to those of the face, for instance [180,
 * 180] to [500, 500].
 */
const fromTo = (inner: number, outer: number) =>
  diagonals.map(([x, y]) => line([x * inner, y * inner], [x * outer, y * outer]))
const across = (...heights: number[]) => heights.map((y) => line([-500, y], [500, y]))
const upwards = (...places: number[]) => places.map((x) => line([x, -500], [x, 500]))

/** Eight blades, each a bent line from the hub to the rim. */
const blades = Array.from({ length: 8 }, (_, i) => {
  const at = (radius: number, turn: number): Pt => [radius * Math.cos(turn), radius * Math.sin(turn)]
  const turn = (i * Math.PI) / 4
  // 120 and 420 are also radii of circles in 旋流风口, so the blades end on these. The outer end is
  // turned 0.5 radians further, which slants the blade: the first goes from [120, 0] to about
  // [369, 201].
  return arc(at(120, turn), at(420, turn + 0.5), 400)
})

const FOLDER = '布置风口'

export default symbolSet({
  major: 'hvac',
  folders: {
    [`${FOLDER}/方形风口`]: [
      symbol('方形散流器', face, square(340), square(180), ...fromTo(180, 500)),
      symbol('方形回风口', face, square(420), line([-420, -420], [420, 420])),
    ],
    [`${FOLDER}/圆形风口`]: [
      symbol('圆形散流器', round(500), round(340), round(180)),
      symbol('旋流风口', round(500), round(420), round(120), ...blades),
    ],
    [`${FOLDER}/条缝风口`]: [
      symbol('单条缝风口', face, ...across(0)),
      symbol('双条缝风口', face, ...across(-170, 170)),
    ],
    [`${FOLDER}/百叶风口`]: [
      symbol('单层百叶风口', face, ...across(-300, -100, 100, 300)),
      symbol('双层百叶风口', face, ...across(-250, 0, 250), ...upwards(-250, 0, 250)),
    ],
  },
})
