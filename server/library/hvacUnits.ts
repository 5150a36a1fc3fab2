/*
 * Draws outdoor and indoor air conditioning units and sorts them into two folders. Each symbol
 * begins with a body centred on the origin, and fans, outlets and inner lines are laid over it in
 * the same coordinates, with the front at minus half the depth.
 */
import { circle, line, rectangle } from '../sample/records.ts'
import { box } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** In their real size about their middle, with the back upwards: so they are put against walls. */
const symbol = (name: string, ...shapes: LibrarySymbol['shapes']): LibrarySymbol => ({ name, shapes })

/**
 * body(950, 360) reaches from -475 to 475 and from -180 to 180. The inner lines repeat such limits
 * as plain numbers, so they must be changed along with the size.
 */
const body = (width: number, depth: number) => rectangle(box(-width / 2, -depth / 2, width / 2, depth / 2))
const fan = (x: number, y: number, radius: number) => [
  circle([x, y], radius),
  circle([x, y], radius / 5),
  line([x - radius, y], [x + radius, y]),
  line([x, y - radius], [x, y + radius]),
]
/** Where the air comes out, along the front. */
const outlet = (width: number, y: number) => rectangle(box(-width / 2, y, width / 2, y + 40))

/**
 * The outlets of 四面出风室内机 keep the same distance from all four edges: they begin at -360 or end at
 * 320 + 40 = 360, in a body that ends at 420.
 */
export default symbolSet({
  major: 'hvac',
  folders: {
    '多联机/室外机': [
      symbol('侧出风室外机', body(950, 360), line([-475, -120], [475, -120]), ...fan(-150, 30, 120)),
      symbol('顶出风室外机', body(990, 790), ...fan(0, 0, 320)),
    ],
    '多联机/室内机': [
      symbol(
        '四面出风室内机',
        body(840, 840),
        rectangle(box(-250, -250, 250, 250)),
        ...[-360, 320].flatMap((at) => [
          rectangle(box(-250, at, 250, at + 40)),
          rectangle(box(at, -250, at + 40, 250)),
        ]),
      ),
      symbol('风管式室内机', body(920, 450), outlet(760, -225), line([-460, 125], [460, 125]), ...fan(0, -30, 110)),
      symbol('壁挂式室内机', body(900, 210), outlet(780, -85)),
      symbol('落地式室内机', body(1000, 220), outlet(880, -90), line([-500, 30], [500, 30])),
    ],
  },
})
