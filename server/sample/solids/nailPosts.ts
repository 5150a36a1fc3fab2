import {
  arc,
  bore,
  chain,
  circle,
  corner,
  join,
  place,
  polygon,
  push,
  pushUpright,
  rectangle,
  standing,
  vec,
  type Body,
} from './build.ts'
import type { Design } from './describe.ts'

const PLATE = 6
/** Its notches are 4 wide and 3 deep. */
const SHAFT = { radius: 25, height: 12, notch: [4, 3] }
/** The mounting faces lean by 10° towards each other and are `small` apart at the top. */
const HEAD = { small: 20, depth: 22, height: 28, lean: Math.PI / 18 }
/** The upper part of a clamp's head, where the mounting faces stand upright. */
const JAW = 8
/** A disc below the head that stands out on all sides. */
const STEP = { radius: 21, thickness: 3 }

/** A round shaft with notches along it. */
function shaft(notches: number): Body {
  const { radius, height, notch } = SHAFT
  const [half, floor] = [notch[0] / 2, radius - notch[1]]
  const open = Math.asin(half / radius)
  const outline = Array.from({ length: notches }, (_, i) => {
    const [start, next] = [i, i + 1].map((n) => (2 * Math.PI * n) / notches)
    const [cos, sin] = [Math.cos(next), Math.sin(next)]
    return [
      arc(0, 0, radius, start + open, next - open),
      corner(floor * cos + half * sin, floor * sin - half * cos),
      corner(floor * cos - half * sin, floor * sin + half * cos),
    ]
  })
  return push(chain(...outline.flat()), height)
}

/** Half the distance of the mounting faces at a depth below their upper edges. */
const halfWidth = (depth: number) => HEAD.small / 2 + depth * Math.tan(HEAD.lean)

function straightHead(): Body {
  const { depth, height } = HEAD
  const [top, bottom] = [halfWidth(0), halfWidth(height)]
  return pushUpright(polygon([-bottom, 0], [bottom, 0], [top, height], [-top, height]), depth)
}

/** Six-sided: a jaw with upright sides, which spread below it. The mounting faces lie below its two short sides. */
function clampHead(): Body {
  const spread = HEAD.height - JAW
  const growth = halfWidth(spread) / halfWidth(0)
  const hexagon = (scale: number) => {
    const [x, y, tip] = [(scale * HEAD.small) / 2, scale * 4, (scale * HEAD.depth) / 2]
    return polygon([x, -y], [x, y], [0, tip], [-x, y], [-x, -y], [0, -tip])
  }
  return join(push(hexagon(growth), spread, 1 / growth), place(push(hexagon(1), JAW), standing(vec(0, 0, spread))))
}

/** Bores a blind hole for a pin into each mounting face, at right angles to it. */
const withPinHoles = (head: Body, top: number): Body =>
  [1, -1].reduce((body, side) => {
    const inwards = vec(-side * Math.cos(HEAD.lean), 0, -Math.sin(HEAD.lean))
    const center = vec(side * halfWidth(top / 2), 0, top / 2)
    return bore(body, circle(0, 0, 2), 3, standing(center, inwards, vec(0, 1)))
  }, head)

interface Post {
  round: boolean
  notches: number
  clamp?: boolean
  edge?: boolean
}

function nailPost(name: string, { round, notches, clamp, edge }: Post): Design {
  const head = clamp ? withPinHoles(clampHead(), HEAD.height - JAW) : withPinHoles(straightHead(), HEAD.height)
  const layers: [body: Body, height: number][] = [
    [push(round ? circle(0, 0, 20) : rectangle(-18, -14, 18, 14), PLATE), PLATE],
    [shaft(notches), SHAFT.height],
    ...(edge ? [[push(circle(0, 0, STEP.radius), STEP.thickness), STEP.thickness] as [Body, number]] : []),
    [head, HEAD.height],
  ]
  let [body, top] = layers[0]
  for (const [layer, height] of layers.slice(1)) {
    body = join(body, place(layer, standing(vec(0, 0, top))))
    top += height
  }
  return { name, parts: [{ name: 'Nail post', body }] }
}

export const straightNailPost = () => nailPost('Straight nail post', { round: false, notches: 2 })

export const straightNailPostWithEdge = () =>
  nailPost('Straight nail post with edge', { round: true, notches: 1, edge: true })

export const clampNailPost = () => nailPost('Clamp nail post', { round: true, notches: 2, clamp: true })

export const clampNailPostWithEdge = () =>
  nailPost('Clamp nail post with edge', { round: false, notches: 1, clamp: true, edge: true })
