/*
 * Collects the symbols for plans: sanitary fittings, furniture, kitchenware, plants, a car, lift
 * doors, a wind rose and patterns for lines. Some are drawn here, and others are taken from the
 * fittings of the sample plan, which pass through named and placed to be turned round. The lists
 * are built once on loading and then assigned to folders in the export. Lift doors are drawn for
 * an opening 1 wide, unlike the fittings, which have their real size.
 */
import { furniture, kitchen, plant, sanitary, tables } from '../sample/floorPlan/fittings.ts'
import {
  arc,
  circle,
  line,
  moved,
  outline,
  point,
  polyline,
  rectangle,
  roundedRectangle,
  type Shape,
  text,
} from '../sample/records.ts'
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

/** As in the sample plan, where their fronts look up. */
const placed = (shapes: readonly Shape[]) => shapes.map((shape) => moved(shape, [0, 0], 180))
/**
 * Each chair is first put at its place and angle by the table. placed then turns table and chairs
 * together about one origin, so they keep their places relative to each other.
 */
const withChairs = ({ shapes, chairs }: (typeof tables)[string]) => [
  ...shapes,
  ...chairs.flatMap(([at, rotate]) => furniture.Chair.map((shape) => moved(shape, at, rotate))),
]
/**
 * The keys become the names of the symbols, in the order written. What is drawn in this file with
 * its final direction, such as fittings and car, must not go through here, or it would be turned
 * by 180 degrees.
 */
const named = (symbols: Record<string, readonly Shape[]>): LibrarySymbol[] =>
  Object.entries(symbols).map(([name, shapes]) => ({ name, shapes: placed(shapes) }))

const beds = named({
  双人床: furniture['Double bed'],
  单人床: furniture['Single bed'],
  床头柜: furniture['Bedside table'],
  衣柜: furniture.Wardrobe,
})
const livingRoom = named({
  三人沙发: furniture.Sofa,
  单人沙发: furniture.Armchair,
  茶几: furniture['Low table'],
  电视柜: furniture.Sideboard,
  餐桌: withChairs(tables['Dining table']),
  书桌: withChairs(tables.Desk),
  椅子: furniture.Chair,
})
const kitchenware = named({ 洗菜盆: kitchen.Sink, 灶台: kitchen.Hob, 冰箱: kitchen.Refrigerator })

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

/**
 * Angles count from the x axis towards the y axis, so at(1600, 90) is [0, 1600] but for rounding.
 */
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

/**
 * Lies along y, 1800 wide and 4700 long about its middle.
 */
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

/**
 * The symbolType is added to copies of the sanitary symbols, so the list above stays as it is. The
 * leaves of 中分双扇电梯门 meet at 0. Those of 旁开双扇电梯门 overlap from -0.02 to 0.02 and therefore lie 0.07
 * apart in y, which leaves a gap of 0.02 between leaves 0.05 thick.
 */
export default symbolSet({
  major: 'arch',
  folders: {
    '二维图库/维莫拉图库/平面/平面洁具': [
      ...fittings,
      ...named({ 浴缸: sanitary.Bathtub, 洗衣机: sanitary['Washing machine'] }),
    ].map((one) => ({ ...one, symbolType: 'BathFitting' })),
    '二维图库/维莫拉图库/平面/平面家具/卧室': beds,
    '二维图库/维莫拉图库/平面/平面家具/客厅': livingRoom,
    '二维图库/维莫拉图库/平面/平面厨具': kitchenware,
    '二维图库/维莫拉图库/平面/平面植物': named({ 盆栽: plant }),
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
