import {
  boreAcross,
  circle,
  place,
  polygon,
  push,
  pushUpright,
  rectangle,
  standing,
  vec,
  bore,
  type Body,
} from './build.ts'
import type { Design } from './describe.ts'

const ARM = 5

/** A channel that is open at the top. Its groove has a full body below it. */
function channel(length: number, gap: number, groove: number, below: number): Body {
  const [inner, outer, top] = [gap / 2, gap / 2 + ARM, below + groove]
  const outline = polygon(
    [-outer, 0],
    [outer, 0],
    [outer, top],
    [inner, top],
    [inner, below],
    [-inner, below],
    [-inner, top],
    [-outer, top],
  )
  // Seen from the right its length runs along y.
  return pushUpright(outline, length)
}

/** A ring that fills a hole along x. */
const nut = (x: number, y: number, z: number, width: number, radius: number) =>
  place(
    bore(push(circle(0, 0, radius), width), circle(0, 0, radius - 1.5), width, standing(vec(0, 0))),
    standing(vec(x, y, z), vec(1, 0), vec(0, 1)),
  )

const boredChannel = () => boreAcross(channel(60, 8, 20, 24), 4.5, 18, [-9, 0, 10])

export const bracketWithHoles = (): Design => ({
  name: 'Bracket with holes',
  parts: [{ name: 'Bracket', body: boredChannel() }],
})

export const bracketWithNut = (): Design => ({
  name: 'Bracket with nut',
  parts: [
    { name: 'Bracket', body: boredChannel() },
    { name: 'Nut', body: nut(-7, 0, 10, 14, 4.5) },
  ],
})

/** The plate lies 20 from one end of the body and 40 from the other. */
export function aluminiumAlloyBracket(): Design {
  const plate = place(push(rectangle(-11, -40, 11, 20), 6), standing(vec(0, 0, -6)))
  return {
    name: 'Aluminium alloy bracket',
    parts: [
      { name: 'Bracket', body: channel(120, 12, 30, 10) },
      { name: 'Assembly plate', body: plate },
    ],
  }
}

/** The nuts are 60 apart; one is 20 from the end of the body. */
export function aluminiumAlloyBracketWithNuts(): Design {
  const places = [-40, 20]
  const body = places.reduce((b, y) => boreAcross(b, 5, 22, [-11, y, 10]), channel(120, 12, 30, 20))
  return {
    name: 'Aluminium alloy bracket with nuts',
    parts: [{ name: 'Bracket', body }, ...places.map((y) => ({ name: 'Nut', body: nut(-9, y, 10, 18, 5) }))],
  }
}
