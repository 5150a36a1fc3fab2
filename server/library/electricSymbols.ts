/*
 * Draws the symbols of electrical devices from a few basic shapes and hands them to `symbolSet` by
 * folder. Small helpers make circles, frames, letters and ports; `kind` and its shorthands
 * `inCircle`, `inSquare` and `inBox` join an outer shape, its ports and a table of inner shapes to
 * devices. The groups are gathered in `folders`, where each device gets its folder's name as its
 * type, and some are then listed a second time as common ones. Everything is computed while the
 * module loads, so a constant has to stand above the first group that uses it.
 */
import { arc, circle, field, hatch, line, outline, point, polyline, rectangle, type Shape } from '../sample/records.ts'
import { box, type Pt } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** About one unit wide: a device on a plan in millimetres is 500 times as large. */

const filled = (shape: Shape) => hatch([shape], { pattern: 'SOLID' })
/** They stay readable when the device is turned, so they are texts of the device. */
const letters = (content: string, size = 0.36, at: Pt = [0, 0]) =>
  field('标记', at, size, { format: content, align: 'middle', edge: 2 })
/**
 * Shapes are centred on the origin unless told otherwise, which lets `around` place the ports by
 * distances alone.
 */
const round = (radius = 0.5, at: Pt = [0, 0]) => circle(at, radius)
const frame = (width = 1, height = 1) => rectangle(box(-width / 2, -height / 2, width / 2, height / 2))
const halfRound = (radius = 0.5) =>
  outline([
    [radius, 0, radius],
    [-radius, 0],
  ])
const zigzag = (...corners: Pt[]) => polyline(corners)

/** Where wires end, and the way by which they leave. */
const port = (at: Pt, connAngle: number) => ({ position: point(at), connAngle })
/**
 * Right, top, left and bottom, each with the angle that leads away from the middle. The distances
 * must fit the outer shape: a box of 1 by 0.5 takes `around(0.5, 0.25)`, so that the wires end on
 * its edges.
 */
const around = (x: number, y = x) => [port([x, 0], 0), port([0, y], 90), port([-x, 0], 180), port([0, -y], 270)]

/**
 * The name comes first, then what is drawn within the outer shape. Where no id is given, `kind`
 * passes on `undefined`.
 */
type Symbols = [name: string, shapes: Shape[], id?: string][]
interface Device extends LibrarySymbol {
  annos: object[]
}
/**
 * Takes the shape's `type` away and gives it a direction of 0, unless it brings one of its own:
 * what is spread later wins.
 */
const annoOf = ({ type: _, ...text }: Shape) => ({ direction: 0, ...text })

/** Symbols of one shape, with a wire at each of its sides. */
const kind = (ports: object[], outer: readonly Shape[], symbols: Symbols): Device[] =>
  symbols.map(([name, inner, id]) => {
    // Texts are sorted out of the inner shapes only; one in `outer` would stay among the shapes.
    // The outer shapes come first in the result. All devices of one call share the same `ports`
    // array and the same outer shapes, so changing these in one device would change them in the
    // others.
    const isText = ({ type }: Shape) => type === 'annotation'
    const annos = inner.filter(isText).map(annoOf)
    return { name, id, shapes: [...outer, ...inner.filter((one) => !isText(one))], annos, ports }
  })

const inCircle = (symbols: Symbols) => kind(around(0.5), [round()], symbols)
const inSquare = (symbols: Symbols) => kind(around(0.5), [frame()], symbols)
const inBox = (symbols: Symbols) => kind(around(0.5, 0.25), [frame(1, 0.5)], symbols)
/**
 * Signs of more than two characters are written smaller to fit their frame: `TO` gets 0.36, `MEB`
 * and `I/O` get 0.28.
 */
const named = (names: Record<string, string>): Symbols =>
  Object.entries(names).map(([name, sign]) => [name, [letters(sign, sign.length > 2 ? 0.28 : 0.36)]])

/**
 * About 0.5 × cos 45° = 0.3536, so that a diagonal to `[D, D]` ends on a circle with radius 0.5.
 */
const D = 0.354
const cross = [line([-D, -D], [D, D]), line([-D, D], [D, -D])]
const plus = [line([-0.5, 0], [0.5, 0]), line([0, -0.5], [0, 0.5])]

// ----- lamps -----

const tube = (...heights: number[]) => [
  ...heights.map((y) => line([-0.5, y], [0.5, y])),
  line([-0.5, -0.2], [-0.5, 0.2]),
  line([0.5, -0.2], [0.5, 0.2]),
]
/**
 * The ports differ by group. Those of the last one lie on the line y = 0 on which its lamps stand:
 * one at each end, and one in the middle that leaves downwards, away from the lamp.
 */
const lamps = [
  ...inCircle([
    ['普通灯', cross],
    ['吸顶灯', [filled(halfRound())], 's:26:67ea2ded42450e669c546d42c225215e'],
    ['天棚灯', [line([-0.5, 0], [0.5, 0])], 's:26:d86d31d50f59b965b9b507cf6571ab7f'],
    ['防水防尘灯', [round(0.3), filled(round(0.12))], 's:26:28b3a6f9da2f0c2521969919f7633de2'],
    ['筒灯', [round(0.3)]],
    ['花灯', [...cross, ...plus]],
    ['防爆灯', [filled(round(0.25))]],
  ]),
  ...kind(
    around(0.5, 0.2),
    [],
    [
      ['单管荧光灯', tube(0)],
      ['双管荧光灯', tube(-0.08, 0.08)],
      ['三管荧光灯', tube(-0.12, 0, 0.12)],
    ],
  ),
  ...kind(
    [port([-0.5, 0], 180), port([0.5, 0], 0), port([0, 0], 270)],
    [line([-0.5, 0], [0.5, 0])],
    [
      ['壁灯', [filled(halfRound(0.35))]],
      ['投光灯', [halfRound(0.35), line([-0.2, 0.45], [-0.35, 0.75]), line([0.2, 0.45], [0.35, 0.75])]],
    ],
  ),
]

/**
 * `to` mirrors the tip: 1 puts it at x = 0.35, -1 at x = -0.35. The shaft has to stay the first
 * element, because the sign for both directions drops it from the second arrow with `slice(1)` so
 * as not to draw it twice.
 */
const arrow = (to: 1 | -1) => [
  line([-0.35, 0], [0.35, 0]),
  zigzag([0.15 * to, 0.12], [0.35 * to, 0], [0.15 * to, -0.12]),
]
/**
 * Two of the signs differ only in the length of their diagonals: `cross` stops at 0.354, short of
 * the corners, while the lines written out run to the corners at 0.5.
 */
const emergencyLamps = [
  ...inSquare([
    ['应急壁灯', [...cross, filled(round(0.2))], 's:26:d7b9fbaba4d8af940e366919923730f7'],
    ['应急灯', cross],
    ['自带电源应急灯', [line([-0.5, -0.5], [0.5, 0.5]), line([-0.5, 0.5], [0.5, -0.5])]],
  ]),
  ...inBox([
    ['安全出口灯', [letters('E')]],
    ['疏散指示灯（向左）', arrow(-1)],
    ['疏散指示灯（向右）', arrow(1)],
    ['疏散指示灯（双向）', [...arrow(-1), ...arrow(1).slice(1)]],
  ]),
]

// ----- switches and sockets -----

/** The lever of a switch rises to the right, with a stroke for each pole at its end. */
const along = (t: number, aside = 0): Pt => [0.1 + 0.4 * t + 0.12 * aside, 0.13 + 0.52 * t - 0.09 * aside]
/**
 * Starts at `[0.1, 0.13]`, close to the rim of the switch's circle of 0.16, and ends at `[0.5,
 * 0.65]`. The strokes begin at the end and follow inwards in steps of 0.2: three poles stand at 1,
 * 0.8 and 0.6 of the length. Each runs aside at nearly a right angle, the first one to about
 * `[0.69, 0.51]`.
 */
const lever = (poles: number) => [
  line(along(0), along(1)),
  ...Array.from({ length: poles }, (_, i) => line(along(1 - 0.2 * i), along(1 - 0.2 * i, 1.6))),
]
/**
 * The lever with one pole, turned by half a turn: the same numbers with their signs changed,
 * rounded to two places.
 */
const back = [line([-0.1, -0.13], [-0.5, -0.65]), line([-0.5, -0.65], [-0.69, -0.51])]
/**
 * The ports lie on the rim of the small circle, not at the end of the lever. Letters stand at the
 * upper left, which both `lever` and `back` leave free.
 */
const switches = kind(
  around(0.16),
  [round(0.16)],
  [
    ['单极开关', lever(1), 's:26:b6528c48f734256d4d2221ba4b340d0d'],
    ['双极开关', lever(2)],
    ['三极开关', lever(3)],
    ['四极开关', lever(4)],
    ['双控单极开关', [...lever(1), ...back]],
    ['暗装单极开关', [filled(round(0.16)), ...lever(1)]],
    ['防水单极开关', [filled(halfRound(0.16)), ...lever(1)]],
    ['试验开关', [...lever(1), letters('T', 0.3, [-0.35, 0.25])], 's:26:237b34bfd6d3ecb578f2b90c76ae64ec'],
    ['延时开关', [...lever(1), letters('t', 0.3, [-0.35, 0.25])]],
    ['声光控开关', [...lever(1), letters('SG', 0.28, [-0.35, 0.3])]],
  ],
)

/** A half circle that opens to the wall, with its wire behind it. */
const cup = [arc([0, 0], [0.4, 0.4], 0.4), arc([-0.4, 0.4], [0, 0], 0.4)]
/**
 * Its lower end is where the first port of the sockets lies; whoever changes one has to change the
 * other.
 */
const stem = line([0, 0], [0, -0.3])
/**
 * Touches the cup at its lowest point, the origin.
 */
const earth = line([-0.4, 0], [0.4, 0])
/**
 * Covers the same half circle as `cup`: corners at x = -0.4 and 0.4, both at a height of 0.4, with
 * a radius of 0.4.
 */
const solidCup = filled(
  outline([
    [-0.4, 0.4, 0.4],
    [0.4, 0.4],
  ]),
)
/**
 * The first socket adds nothing, since cup and stem are already its whole sign.
 */
const sockets = kind(
  [port([0, -0.3], 270), port([-0.4, 0.4], 180), port([0.4, 0.4], 0)],
  [...cup, stem],
  [
    ['单相二孔插座', []],
    ['单相三孔插座', [earth]],
    ['单相二三孔插座', [earth, line([-0.4, 0.4], [0.4, 0.4])]],
    ['暗装单相插座', [earth, solidCup]],
    ['三相四孔插座', [earth, line([-0.15, -0.2], [0.15, -0.1]), line([-0.15, -0.28], [0.15, -0.18])]],
    ['防水插座', [earth, line([0, 0], [0, 0.4])]],
    ['空调插座', [earth, letters('K', 0.28, [0, 0.22])]],
    ['带开关插座', [earth, line([0, 0.4], [0.3, 0.7])]],
  ],
)

// ----- power and boxes -----

const blade = outline([
  [0, 0],
  [0.45, 0.15],
  [0.45, -0.15],
])
/**
 * `blade` mirrored at the vertical axis; both meet in the origin.
 */
const otherBlade = outline([
  [0, 0],
  [-0.45, 0.15],
  [-0.45, -0.15],
])
const power = inCircle([
  ...named({ 电动机: 'M', 发电机: 'G', 水泵: 'P', 电热水器: 'R' }),
  ['风机', [blade, otherBlade]],
  ['排气扇', [...cross, round(0.12)]],
])

/**
 * As large as the frame of `inBox`, so it fills the box to its edges.
 */
const solidBox = filled(frame(1, 0.5))
/** Each has a number above it, which is written in the drawing. */
const numbered = (sign: string, symbols: Symbols) =>
  inBox(symbols).map((symbol) => {
    // At a height of 0.45, above the box, whose upper edge is at 0.25. It doesn't pass through
    // `kind`, so `annoOf` has to be applied here. In the result it precedes the device's own
    // letters: a meter box has its number first, then `Wh`.
    const number = field('编号', [0, 0.45], 0.5, { format: sign, align: 'middle', edge: 1 })
    return { ...symbol, annos: [annoOf(number), ...symbol.annos] }
  })
const boxes = [
  ...numbered('AL', [
    ['配电箱', [line([-0.5, 0.25], [0.5, -0.25])], 's:26:77306852f2dee0c07155d8cd85d0aff3'],
    ['照明配电箱', [solidBox]],
  ]),
  ...numbered('AP', [['动力配电箱', [filled(rectangle(box(-0.5, -0.25, 0.5, 0)))]]]),
  ...numbered('ALE', [['应急照明配电箱', [line([-0.5, 0.25], [0.5, -0.25]), line([-0.5, -0.25], [0.5, 0.25])]]]),
  ...numbered('AT', [['双电源切换箱', [line([0, -0.25], [0, 0.25]), filled(rectangle(box(0, -0.25, 0.5, 0.25)))]]]),
  ...numbered('AC', [['控制箱', [line([-0.5, 0], [0.5, 0])]]]),
  ...numbered('AW', [['电表箱', [letters('Wh', 0.3)]]]),
]

// ----- low-voltage systems -----

const flash = zigzag([0.05, 0.32], [-0.15, 0], [0.15, 0], [-0.05, -0.32])
/**
 * The half circle over the base line is made of two arcs that meet at its top, `[0, 0.1]`. Like
 * those of `cup`, each is given from its start to its end counterclockwise, then its radius.
 */
const bell = [line([-0.3, -0.2], [0.3, -0.2]), arc([0.3, -0.2], [0, 0.1], 0.3), arc([0, 0.1], [-0.3, -0.2], 0.3)]
/**
 * The detector for both smoke and heat has the two signs side by side: a narrow flash left of x =
 * -0.1, and a stem with an open circle at x = 0.2. That is why it doesn't reuse `flash`, which
 * stands in the middle.
 */
const fire = inSquare([
  ['感烟探测器', [flash]],
  ['感温探测器', [line([0, 0.3], [0, -0.1]), filled(round(0.1, [0, -0.2]))]],
  [
    '感烟感温探测器',
    [zigzag([-0.15, 0.3], [-0.3, 0], [-0.1, 0], [-0.25, -0.3]), line([0.2, 0.3], [0.2, -0.1]), round(0.1, [0.2, -0.2])],
  ],
  ['可燃气体探测器', [line([0, 0], [0, -0.3]), line([0, 0], [0.26, 0.15]), line([0, 0], [-0.26, 0.15])]],
  ['手动报警按钮', [round(0.15, [0, -0.15]), line([0, 0], [0, 0.3]), line([-0.15, 0.3], [0.15, 0.3])]],
  ['消火栓按钮', [round(0.3), filled(round(0.12))]],
  ['声光报警器', bell],
  ['消防电话', [zigzag([-0.35, 0], [-0.35, 0.15], [0.35, 0.15], [0.35, 0]), rectangle(box(-0.2, -0.3, 0.2, 0))]],
  ...named({
    输入模块: 'I',
    输出模块: 'O',
    输入输出模块: 'I/O',
    短路隔离器: 'SI',
    楼层显示器: 'D',
    火灾报警控制器: 'C',
  }),
])

/**
 * Its short side lies at x = 0.1, the right edge of the speaker's box, so the two join without a
 * gap.
 */
const horn = outline([
  [0.1, 0.15],
  [0.4, 0.35],
  [0.4, -0.35],
  [0.1, -0.15],
])
const speaker = [rectangle(box(-0.2, -0.15, 0.1, 0.15)), horn]
const broadcast = [
  ...inCircle([['吸顶扬声器', speaker]]),
  ...inSquare([['壁挂扬声器', speaker], ...named({ 音量控制器: 'VC', 广播机柜: 'PA' })]),
]

/**
 * `TP` occurs twice: a square makes it a socket, the flat box a distribution box.
 */
const telephone = [...inSquare(named({ 电话插座: 'TP', 双口电话插座: '2TP' })), ...inBox(named({ 电话分线箱: 'TP' }))]
const communication = [
  ...inSquare(named({ 信息插座: 'TO', 双口信息插座: '2TO', 无线接入点: 'AP' })),
  ...inBox(named({ 交换机: 'SW', 光纤配线架: 'ODF', 弱电箱: 'ADD' })),
]

/**
 * Its farthest corners, `[0.35, 0.15]` and `[0.35, -0.15]`, are about 0.38 from the middle, so it
 * fits within the square as well as within the circle of radius 0.5. The frame alone tells the two
 * cameras apart.
 */
const camera = [
  rectangle(box(-0.3, -0.15, 0.15, 0.15)),
  outline([
    [0.15, 0],
    [0.35, 0.15],
    [0.35, -0.15],
  ]),
]
const security = [
  ...inSquare([['枪式摄像机', camera], ...named({ 读卡器: 'CR', 可视对讲机: 'VI', 门磁开关: 'MC', 电控锁: 'EL' })]),
  ...inCircle([['半球摄像机', camera], ['紧急按钮', [round(0.2)]], ...named({ 红外探测器: 'IR' })]),
]
/**
 * The outgoing lines of the first sign in a circle end at `D`, which is on the rim.
 */
const television = [
  ...inSquare(named({ 电视插座: 'TV' })),
  ...inCircle([
    ['二分配器', [line([-0.5, 0], [0, 0]), line([0, 0], [D, D]), line([0, 0], [D, -D])]],
    ['四分支器', plus],
  ]),
  ...inBox(named({ 电视前端箱: 'VH' })),
]
const building = [
  ...inBox(named({ 直接数字控制器: 'DDC' })),
  ...inCircle(named({ 温度传感器: 'T', 湿度传感器: 'H', 压力传感器: 'P', 压差传感器: 'ΔP', 流量传感器: 'F' })),
]

// ----- the rest -----

const others = [
  ...inCircle([
    ['接线盒', []],
    ['避雷针', [filled(round(0.15))]],
  ]),
  ...inBox(named({ 总等电位端子箱: 'MEB', 局部等电位端子箱: 'LEB' })),
  ...kind(
    [port([0, 0.4], 90)],
    [line([0, 0.4], [0, 0])],
    [['接地极', [line([-0.4, 0], [0.4, 0]), line([-0.25, -0.15], [0.25, -0.15]), line([-0.1, -0.3], [0.1, -0.3])]]],
  ),
]

/** A wire that goes on in another storey: an arrow away from its dot goes there, one to the dot comes from there. */
const head = (tip: Pt, turn: 1 | -1) => {
  // With `turn` 1 the other two corners lie to the lower left of the tip, so it points to the
  // upper right; -1 turns it round. For the tip `[0.6, 0.6]` and 1 they are `[0.35, 0.5]` and
  // `[0.5, 0.35]`.
  const [x, y] = tip
  return filled(outline([tip, [x - 0.25 * turn, y - 0.1 * turn], [x - 0.1 * turn, y - 0.25 * turn]]))
}
/**
 * The side of the line tells the storey: to the upper right for the one above, to the lower left
 * for the one below. Only the head tells the direction.
 */
const rising = [line([0, 0], [0.6, 0.6])]
const falling = [line([0, 0], [-0.6, -0.6])]
/**
 * Heads that point to the dot have their tip at 0.1 in both directions, about 0.14 from the middle
 * and so just outside the dot of radius 0.1.
 */
const leads = kind(
  around(0.1),
  [filled(round(0.1))],
  [
    ['向上引线', [...rising, head([0.6, 0.6], 1)]],
    ['向下引线', [...falling, head([-0.6, -0.6], -1)]],
    ['由上引来', [...rising, head([0.1, 0.1], -1)]],
    ['由下引来', [...falling, head([-0.1, -0.1], 1)]],
    ['由下引来向上引线', [...falling, head([-0.1, -0.1], 1), ...rising, head([0.6, 0.6], 1)]],
    ['由上引来向下引线', [...rising, head([0.1, 0.1], -1), ...falling, head([-0.6, -0.6], -1)]],
    ['向上向下引线', [...rising, head([0.6, 0.6], 1), ...falling, head([-0.6, -0.6], -1)]],
  ],
)

/**
 * Each key is used twice: as the name of the folder and as the `type` of the devices in it.
 * Renaming a folder therefore changes the type as well.
 */
const folders: Record<string, LibrarySymbol[]> = {
  灯具: lamps,
  应急灯具: emergencyLamps,
  开关: switches,
  插座: sockets,
  动力: power,
  箱柜: boxes,
  消防: fire,
  广播: broadcast,
  电话: telephone,
  通信: communication,
  安防: security,
  电视: television,
  楼控: building,
  其他: others,
  引线: leads,
}

/** What nearly every plan needs, once more in a folder of its own; each is still of its own kind. */
const common = ['普通灯', '双管荧光灯', '双极开关', '单相二三孔插座', '照明配电箱', '感烟探测器']

/**
 * This comes before the common ones are picked, so that these keep the type of their first folder.
 * A `type` in the symbol itself would win, as it is spread later.
 */
const typed = Object.entries(folders).map(
  ([type, symbols]) => [type, symbols.map((one) => ({ type, ...one }))] as const,
)

/**
 * The common folder holds the same objects as the others, in the order of `folders` and not of
 * `common`. Names have to match exactly: one that fits no symbol is passed over without an error,
 * and one that occurs in two folders would bring both.
 */
export default symbolSet({
  major: 'electric',
  folders: {
    ...Object.fromEntries(typed.map(([name, symbols]) => [`设备库/${name}`, symbols])),
    '设备库/常用': typed.flatMap(([, symbols]) => symbols.filter(({ name }) => common.includes(name))),
  },
})
