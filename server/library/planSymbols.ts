import { arc, circle, line, outline, point, polyline, rectangle, roundedRectangle, text } from '../sample/records.ts'
import { box, type Pt } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** What stands in plans, in millimetres. Fittings have the middle of their back as origin and reach into the room. */
const fittings: LibrarySymbol[] = [
  {
    name: '坐便器',
    shapes: [
      roundedRectangle(box(-200, -180, 200, 0), 30),
      outline([
        [-170, -180],
        [-170, -500, 170],
        [170, -500],
        [170, -180],
      ]),
    ],
  },
  {
    name: '洗脸盆',
    shapes: [
      roundedRectangle(box(-300, -450, 300, 0), 60),
      roundedRectangle(box(-220, -390, 220, -110), 80),
      circle([0, -60], 20),
    ],
  },
]

/** In an opening that is 1 wide, with its middle as origin. */
const liftDoor = (
  name: string,
  leaves: readonly (readonly [from: number, to: number, y: number])[],
): LibrarySymbol => ({
  name,
  symbolType: 'ElevatorDoor',
  ports: [
    { position: point([-0.5, 0]), connAngle: 180 },
    { position: point([0.5, 0]), connAngle: 0 },
  ],
  shapes: leaves.map(([from, to, y]) => rectangle(box(from, y, to, y + 0.05))),
})

const at = (distance: number, degrees: number): Pt => [
  distance * Math.cos((degrees * Math.PI) / 180),
  distance * Math.sin((degrees * Math.PI) / 180),
]
/** How often the wind comes from each of sixteen directions, beginning in the east. */
const winds = [9, 6, 7, 10, 16, 11, 7, 5, 6, 5, 6, 8, 12, 9, 8, 7]
const windRose: LibrarySymbol = {
  name: '风玫瑰',
  shapes: [
    outline(winds.map((share, i) => at(share * 100, i * 22.5))),
    ...winds.map((_, i) => line([0, 0], at(1600, i * 22.5))).filter((_, i) => i % 2 === 0),
    text([0, 1650], 300, 'N', { align: 'middle' }),
  ],
}

const car: LibrarySymbol = {
  name: '小汽车',
  shapes: [
    roundedRectangle(box(-900, -2350, 900, 2350), 350),
    roundedRectangle(box(-750, -1500, 750, 800), 200),
    line([-750, 400], [750, 400]),
  ],
}

/** One cell of a line; the next begins where it ends. */
const linePatterns: LibrarySymbol[] = [
  {
    name: '保温层',
    shapes: [
      polyline([
        [-50, -50],
        [-25, 50],
        [0, -50],
        [25, 50],
        [50, -50],
      ]),
    ],
  },
  { name: '绿篱', shapes: [arc([0, 0], [-50, 0], 25), arc([50, 0], [0, 0], 25)] },
  {
    name: '防水层',
    shapes: [
      line([-50, 0], [50, 0]),
      outline([
        [-25, -10],
        [25, -10],
        [25, 10],
        [-25, 10],
      ]),
    ],
  },
]

export default symbolSet({
  major: 'arch',
  folders: {
    '二维图库/维莫拉图库/平面/平面洁具': fittings.map((one) => ({ ...one, symbolType: 'BathFitting' })),
    '二维图库/维莫拉图库/平面/平面汽车': [car],
    '二维图库/维莫拉图库/电梯门': [
      liftDoor('中分双扇电梯门', [
        [-0.5, 0, 0],
        [0, 0.5, 0],
      ]),
      liftDoor('旁开双扇电梯门', [
        [-0.5, 0.02, 0],
        [-0.02, 0.5, 0.07],
      ]),
    ],
    '二维图库/维莫拉图库/符号': [windRose],
    '二维图库/维莫拉图库/线图案': linePatterns,
  },
})
