/*
 * Draws plumbing and fire-fighting symbols in three scales: millimetres of paper, one unit that a
 * reference stretches, and real millimetres. Small builders and shared shape lists feed the folder
 * table at the end. Its keys are paths that SystemLibrary splits at the slashes, and they go into
 * the identifier of a symbol without an id, so a changed key or name means a new identifier. A
 * shape can stand in several symbols, because recordOf builds a new object from each.
 */
import { arc, circle, hatch, line, outline, point, polyline, rectangle, type Shape } from '../sample/records.ts'
import { box, type Pt } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** In millimetres of paper, unless something else is said. */

const port = (x: number, connAngle: number) => ({ position: point([x, 0]), connAngle })

const triangle = (...corners: [Pt, Pt, Pt]) => outline(corners)
const bar = (x: number, half = 1) => line([x, -half], [x, half])
const round = (radius: number) => circle([0, 0], radius)

const tap: Shape[] = [line([0, 0], [0, 1.5]), line([-0.8, 1.5], [0.8, 1.5])]
/**
 * The arc and the closing line share the ends (0.8, 2) and (-0.8, 2), and the stem from the origin
 * meets that line in its middle, so the three move together.
 */
const shower: Shape[] = [line([0, 0], [0, 2]), arc([0.8, 2], [-0.8, 2], 0.8), line([-0.8, 2], [0.8, 2])]

const drain = (name: string, shapes: readonly Shape[]): LibrarySymbol => ({ name, shapes, ports: [port(0, 180)] })
/**
 * Ends at (1, 0.4), where S形存水弯 lets its extra line begin, so both have to be moved together.
 */
const trap = polyline([
  [0, 1],
  [0, 0],
  [0.5, -0.5, 0.5],
  [1, 0],
  [1, 0.4],
])

/**
 * The circle comes first in each nozzle, also when the list of further shapes is empty.
 * LibrarySymbol doesn't name symbolType, which reaches the stored record unchanged through the
 * spread in recordOf.
 */
const nozzle = (name: string, shapes: readonly Shape[]): LibrarySymbol => ({
  name,
  symbolType: 'Nozzle',
  shapes: [round(1), ...shapes],
  ports: [port(0, 0)],
})

const filled = (shape: Shape) => hatch([shape], { pattern: 'SOLID' })

/** Those on wheels stand on two circles, those whose gas is under pressure have a bar above. */
const extinguishers: [name: string, mark: Shape[]][] = [
  ['手提式', []],
  ['推车式', [circle([-0.7, -1.3], 0.3), circle([0.7, -1.3], 0.3)]],
  ['手提贮压式', [line([-0.6, 1.5], [0.6, 1.5])]],
  ['推车贮压式', [circle([-0.7, -1.3], 0.3), circle([0.7, -1.3], 0.3), line([-0.6, 1.5], [0.6, 1.5])]],
]
/**
 * Covers exactly the lower half of the extinguisher's triangle, which reaches 1.2 to each side at
 * y = -1 and, half way up at y = 0, still 0.6.
 */
const foot = outline([
  [-1.2, -1],
  [1.2, -1],
  [0.6, 0],
  [-0.6, 0],
])
const agents: [name: string, sign: Shape[]][] = [
  ['干粉灭火器', [filled(foot)]],
  ['二氧化碳灭火器', [line([-0.6, 0], [0.6, 0])]],
  ['泡沫灭火器', [circle([0, -0.5], 0.35)]],
]

/** One unit across, which its reference makes as wide as the well. */
const lid = (radius = 0.5) => circle([0, 0], radius)
/**
 * 0.354 is 0.5 · cos 45°, so the ends lie on the rim of the round lid. In the square the diagonals
 * run to the corners at 0.5 and are drawn there separately.
 */
const cross = [line([-0.354, -0.354], [0.354, 0.354]), line([-0.354, 0.354], [0.354, -0.354])]
const meter = filled(triangle([0.25, 0], [-0.25, 0.25], [-0.25, -0.25]))
const sector = (degrees: number): LibrarySymbol => {
  // Math.cos and Math.sin take radians: 60 degrees become about 1.047, which puts the last corner
  // at (0.25, 0.433), half a unit from the centre.
  const angle = (degrees * Math.PI) / 180
  return {
    name: `扇形检查井${degrees}°`,
    shapes: [
      outline([
        [0, 0],
        [0.5, 0, 0.5],
        [0.5 * Math.cos(angle), 0.5 * Math.sin(angle)],
      ]),
    ],
  }
}
const square = rectangle(box(-0.5, -0.5, 0.5, 0.5))
const wells: Readonly<Record<string, readonly LibrarySymbol[]>> = {
  圆形井: [
    { name: '圆形检查井', shapes: [lid()] },
    { name: '圆形阀门井', shapes: [lid(), ...cross] },
    { name: '圆形水表井', shapes: [lid(), meter] },
    { name: '圆形跌水井', shapes: [lid(), lid(0.3)] },
  ],
  扇形井: [30, 45, 60, 90].map(sector),
  矩形井: [
    { name: '矩形检查井', shapes: [square] },
    { name: '矩形阀门井', shapes: [square, line([-0.5, -0.5], [0.5, 0.5]), line([-0.5, 0.5], [0.5, -0.5])] },
    { name: '矩形水表井', shapes: [square, meter] },
    { name: '矩形隔油池', shapes: [rectangle(box(-0.5, -0.3, 0.5, 0.3)), line([0, -0.3], [0, 0.3])] },
  ],
}

/** One unit wide and deep, with its back on the x axis: its reference makes it as large as the cabinet. */
const cabinet = rectangle(box(-0.5, 0, 0.5, 1))

/** In millimetres, as large as it is. */
const pump = [circle([0, 0], 200), triangle([200, 0], [-100, 173], [-100, -173]), rectangle(box(-350, -250, 350, 250))]
/**
 * The stroke in 热水器 reaches 177 · √2 ≈ 250 from the centre, which is its inner circle, so the two
 * numbers change together.
 */
const machines: LibrarySymbol[] = [
  { name: '水泵', shapes: pump },
  {
    name: '水箱',
    shapes: [rectangle(box(-1000, -750, 1000, 750)), rectangle(box(-950, -700, 950, 700)), circle([650, 400], 200)],
  },
  { name: '热水器', shapes: [circle([0, 0], 300), circle([0, 0], 250), line([-177, -177], [177, 177])] },
]

/**
 * An id left out is undefined here, and recordOf then makes one from the folder and the name.
 */
const hydrant = (name: string, shapes: readonly Shape[], id?: string): LibrarySymbol => ({ name, id, shapes })

/**
 * Folders are listed in the order in which their paths first come up, and a key that came twice
 * would silently replace the earlier list. The extinguishers give 4 × 3 = 12 folders with one
 * symbol each, named like the end of its path, such as 手提式干粉灭火器. An empty list stands for a folder
 * that holds only other folders.
 */
export default symbolSet({
  major: 'wsd',
  folders: {
    '给水附件/平面': [
      { name: '水龙头', shapes: [round(0.5), ...tap], ports: [port(0, 180)] },
      { name: '淋浴器', shapes: [round(0.5), round(1)], ports: [port(0, 180)] },
      { name: '洗衣机龙头', shapes: [round(0.5), rectangle(box(-0.8, -0.8, 0.8, 0.8))], ports: [port(0, 180)] },
    ],
    '给水附件/系统': [],
    '给水附件/系统/淋浴头': [
      { name: '淋浴器系统', shapes: shower, ports: [port(0, 180)] },
      { name: '手持淋浴器', shapes: [...shower, line([0, 2], [1.4, 1])], ports: [port(0, 180)] },
    ],
    '给水附件/系统/通用系统': [
      { name: '水龙头系统', shapes: tap, ports: [port(0, 180)] },
      { name: '洗衣机龙头系统', shapes: [...tap, bar(0.4, 0.4)], ports: [port(0, 180)] },
    ],
    '排水附件/平面': [
      drain('地漏', [round(1), round(0.6)]),
      drain('清扫口', [round(1), line([-0.7, 0], [0.7, 0])]),
      drain('排水点', [round(0.5)]),
    ],
    '排水附件/排水点': [
      drain('P形存水弯', [trap]),
      drain('S形存水弯', [trap, line([1, 0.4], [1, -1.5])]),
      drain('地漏系统', [line([-0.8, 0], [0.8, 0]), arc([-0.8, 0], [0.8, 0], 0.8)]),
      drain('清扫口系统', [line([0, 0], [0, 1]), line([-0.6, 1], [0.6, 1])]),
      drain('排水口', [line([0, 0], [0, 1])]),
    ],
    喷头: [
      nozzle('闭式喷淋头', []),
      nozzle('喷淋头（侧喷）', [
        outline([
          [0, 0],
          [1, 1],
          [1, -1],
        ]),
      ]),
      nozzle('喷淋头（侧墙）', [line([-1.4, -1], [-1.4, 1])]),
    ],
    设备: machines,
    'VWTSYS/室外': [
      hydrant('$VWTSYS$00000483', [circle([0, 0], 300), line([-300, 0], [300, 0])]),
      hydrant('$VWTSYS$00000385', [circle([0, 0], 300), filled(circle([0, 0], 150))]),
    ],
    'VWTSYS/室外/井': [],
    ...Object.fromEntries(Object.entries(wells).map(([name, symbols]) => [`VWTSYS/室外/井/${name}`, symbols])),
    'VWTSYS/平面消火栓': [
      hydrant('单栓消火栓', [cabinet, filled(triangle([-0.5, 0], [0.5, 0], [0.5, 1]))]),
      hydrant('双栓消火栓', [
        cabinet,
        filled(triangle([-0.5, 0], [0.5, 0], [0, 0.5])),
        filled(triangle([-0.5, 1], [0.5, 1], [0, 0.5])),
      ]),
    ],
    'VWTSYS/0度': [
      { name: '下喷喷头系统', shapes: [line([0, 0], [0, -1.5]), triangle([0, -1.5], [-0.7, -2.3], [0.7, -2.3])] },
      { name: '上喷喷头系统', shapes: [line([0, 0], [0, 1.5]), triangle([0, 1.5], [-0.7, 2.3], [0.7, 2.3])] },
    ],
    ...Object.fromEntries(
      extinguishers.flatMap(([carried, mark]) =>
        agents.map(([agent, sign]) => [
          `VWTSYS/灭火器/${carried}${agent}`,
          [{ name: `${carried}${agent}`, shapes: [triangle([0, 1], [-1.2, -1], [1.2, -1]), ...mark, ...sign] }],
        ]),
      ),
    ),
    'VWTSYS/灭火器箱': [
      { name: '落地式灭火器箱', shapes: [rectangle(box(-0.5, -0.5, 0.5, 0.5)), line([-0.5, 0], [0.5, 0])] },
      { name: '挂壁式灭火器箱', shapes: [rectangle(box(-0.5, -0.5, 0.5, 0.5)), line([-0.5, -0.5], [0.5, 0.5])] },
    ],
  },
})
