import {
  boreAcross,
  join,
  place,
  polygon,
  push,
  pushUpright,
  rectangle,
  standing,
  vec,
  bore,
  circle,
  type Corner,
} from './build.ts'
import type { Design } from './describe.ts'

const SHEET = 5
const [LENGTH, WIDTH] = [50, 24]
const DEPTH = 28
const HOLE = 3.5
/** From the front of the tab to the centre of its hole. */
const TO_HOLE = 12

/** A base with something upright on its middle, whose outline is given from the right side of its foot to the left one. */
function onBase(upright: Corner[], tab: number, top: number) {
  const end = LENGTH / 2
  const outline = polygon([-end, 0], [end, 0], [end, SHEET], ...upright, [-end, SHEET])
  return boreAcross(pushUpright(outline, WIDTH), HOLE, SHEET, [tab, 0, top - TO_HOLE])
}

export function tTongue(): Design {
  const [side, top] = [SHEET / 2, SHEET + DEPTH]
  const body = onBase(
    [
      [side, SHEET],
      [side, top],
      [-side, top],
      [-side, SHEET],
    ],
    -side,
    top,
  )
  return { name: 'T tongue', parts: [{ name: 'Tongue', body }] }
}

/** On its way from the base to the tab the sheet runs up for 10, aside for 10 and up again, with bends of radius 3 inside. */
export function stereoscopicBentTongue(): Design {
  const [inner, outer, straight, side] = [3, 3 + SHEET, 10, SHEET / 2]
  const low = SHEET + straight + inner
  const tab = side + inner + straight + inner
  const top = low + outer + DEPTH
  const body = onBase(
    [
      [side, SHEET],
      [side, low, inner],
      [tab + SHEET, low, outer],
      [tab + SHEET, top],
      [tab, top],
      [tab, low + SHEET, inner],
      [-side, low + SHEET, outer],
      [-side, SHEET],
    ],
    tab,
    top,
  )
  return { name: 'Stereoscopic bent tongue', parts: [{ name: 'Tongue', body }] }
}

/** The bridge stands on two feet, with 16 of air below it. The tab leaves it 20 above the base, which is turned by 30°. */
export function bridgeTongue(): Design {
  const [feet, side, depth, air, tabAt] = [9, 14, 10, 16, 20]
  const arch = polygon([-side, 0], [-feet, 0], [-feet, air], [feet, air], [feet, 0], [side, 0], [side, 30], [-side, 30])
  const tab = bore(
    push(rectangle(-WIDTH / 2, 0, WIDTH / 2, DEPTH), SHEET),
    circle(0, DEPTH - TO_HOLE, HOLE),
    SHEET,
    standing(vec(0, 0)),
  )
  const bridge = join(pushUpright(arch, depth), place(tab, standing(vec(0, depth / 2, tabAt))))
  const angle = Math.PI / 6
  const base = place(
    push(rectangle(-LENGTH / 2, -WIDTH / 2, LENGTH / 2, WIDTH / 2), SHEET),
    standing(vec(0, 0, -SHEET), vec(0, 0, 1), vec(Math.cos(angle), Math.sin(angle))),
  )
  return { name: 'Bridge tongue', parts: [{ name: 'Tongue', body: join(base, bridge) }] }
}
