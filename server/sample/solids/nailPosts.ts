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
  regular,
  standing,
  vec,
  type Body,
} from './build.ts'
import { solidModel } from './describe.ts'

const PLATE = 6
const SHAFT = { radius: 10, height: 12 }
/** The mounting faces of the head lean by 10° towards each other; `small` is how far they are apart at the top. */
const HEAD = { small: 20, depth: 22, height: 28, lean: Math.PI / 18 }
/** The step round the head stands out on all sides. */
const STEP = { thickness: 3, reach: 3 }
const JAW = { width: 12, depth: 8 }

/** A round shaft with notches along it. */
function shaft(notches: number): Body {
  const [radius, half, floor] = [SHAFT.radius, 2, SHAFT.radius - 3]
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
  return push(chain(...outline.flat()), SHAFT.height)
}

function head(): Body {
  const { small, depth, height, lean } = HEAD
  const [top, bottom] = [small / 2, small / 2 + height * Math.tan(lean)]
  const block = pushUpright(polygon([-bottom, 0], [bottom, 0], [top, height], [-top, height]), depth)
  // A blind hole for a pin in the middle of each mounting face, at right angles to it.
  return [1, -1].reduce((body, side) => {
    const inwards = vec(-side * Math.cos(lean), 0, -Math.sin(lean))
    return bore(body, circle(0, 0, 2), 3, standing(vec((side * (top + bottom)) / 2, 0, height / 2), inwards, vec(0, 1)))
  }, block)
}

interface Post {
  round: boolean
  notches: number
  step?: boolean
  jaw?: boolean
}

function nailPost(name: string, { round, notches, step, jaw }: Post) {
  const lift = (body: Body, height: number) => place(body, standing(vec(0, 0, height)))
  const foot = PLATE + SHAFT.height
  let top = foot + HEAD.height
  let body = push(round ? circle(0, 0, 22) : rectangle(-22, -16, 22, 16), PLATE)
  body = join(join(body, lift(shaft(notches), PLATE)), lift(head(), foot))
  if (step) {
    const [x, y] = [HEAD.small / 2 + STEP.reach, HEAD.depth / 2 + STEP.reach]
    body = join(body, lift(push(rectangle(-x, -y, x, y), STEP.thickness), top))
    top += STEP.thickness
  }
  if (jaw) body = bore(body, regular(6, JAW.width), JAW.depth, standing(vec(0, 0, top), vec(0, 0, -1)))
  return solidModel(name, [{ name: 'Nail post', body }])
}

export const straightNailPost = () => nailPost('Straight nail post', { round: false, notches: 2 })

export const straightNailPostWithEdge = () =>
  nailPost('Straight nail post with edge', { round: true, notches: 1, step: true })

export const clampNailPost = () => nailPost('Clamp nail post', { round: true, notches: 2, jaw: true })

export const clampNailPostWithEdge = () =>
  nailPost('Clamp nail post with edge', { round: false, notches: 1, step: true, jaw: true })
