import { arc, circle, line, outline, point, polyline, rectangle, type Shape } from '../sample/records.ts'
import { box, type Pt } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** In millimetres of paper, unless something else is said. */

const port = (x: number, connAngle: number) => ({ position: point([x, 0]), connAngle })

const triangle = (tip: Pt, ...base: [Pt, Pt]) => outline([tip, ...base])
const bar = (x: number, half = 1) => line([x, -half], [x, half])
const round = (radius: number) => circle([0, 0], radius)

const tap: Shape[] = [line([0, 0], [0, 1.5]), line([-0.8, 1.5], [0.8, 1.5])]
const shower: Shape[] = [line([0, 0], [0, 2]), arc([0.8, 2], [-0.8, 2], 0.8), line([-0.8, 2], [0.8, 2])]

const drain = (name: string, shapes: readonly Shape[]): LibrarySymbol => ({ name, shapes, ports: [port(0, 180)] })
const trap = polyline([
  [0, 1],
  [0, 0],
  [0.5, -0.5, 0.5],
  [1, 0],
  [1, 0.4],
])

const nozzle = (name: string, shapes: readonly Shape[]): LibrarySymbol => ({
  name,
  symbolType: 'Nozzle',
  shapes: [round(1), ...shapes],
  ports: [port(0, 0)],
})

const extinguishers: [name: string, mark: Shape[]][] = [
  ['手提式', []],
  ['推车式', [line([-1.2, -1.4], [1.2, -1.4])]],
]
const agents: [name: string, mark: Shape[]][] = [
  ['干粉灭火器', [triangle([0, 0.8], [-0.7, -0.4], [0.7, -0.4])]],
  ['二氧化碳灭火器', [line([-0.7, 0], [0.7, 0])]],
]

/** A metre across, in real size. */
const lid = (radius: number) => circle([0, 0], radius)
const sector = (angle: number): Shape => {
  const end: Pt = [500 * Math.cos(angle), 500 * Math.sin(angle)]
  return outline([[0, 0], [500, 0, 500], [...end]])
}
const wells: Readonly<Record<string, readonly LibrarySymbol[]>> = {
  圆形井: [
    { name: '圆形检查井', shapes: [lid(500)] },
    { name: '圆形阀门井', shapes: [lid(500), line([-354, -354], [354, 354]), line([-354, 354], [354, -354])] },
    {
      name: '圆形水表井',
      shapes: [
        lid(500),
        outline([
          [250, 0],
          [-250, 250],
          [-250, -250],
        ]),
      ],
    },
    { name: '圆形跌水井', shapes: [lid(500), lid(300)] },
  ],
  扇形井: [
    { name: '扇形检查井30°', shapes: [sector(Math.PI / 6)] },
    { name: '扇形检查井45°', shapes: [sector(Math.PI / 4)] },
    { name: '扇形检查井60°', shapes: [sector(Math.PI / 3)] },
    { name: '扇形检查井90°', shapes: [sector(Math.PI / 2)] },
  ],
  矩形井: [
    { name: '矩形检查井', shapes: [rectangle(box(-500, -500, 500, 500))] },
    { name: '矩形阀门井', shapes: [rectangle(box(-500, -500, 500, 500)), line([-500, -500], [500, 500])] },
    {
      name: '矩形水表井',
      shapes: [
        rectangle(box(-700, -500, 700, 500)),
        outline([
          [350, 0],
          [-350, 250],
          [-350, -250],
        ]),
      ],
    },
    { name: '矩形隔油池', shapes: [rectangle(box(-800, -500, 800, 500)), line([0, -500], [0, 500])] },
  ],
}

const hydrant = (name: string, shapes: readonly Shape[], id?: string): LibrarySymbol => ({ name, id, shapes })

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
    'VWTSYS/室外': [
      hydrant('$VWTSYS$00000483', [lid(300), line([-300, 0], [300, 0])]),
      hydrant('$VWTSYS$00000385', [lid(300), lid(150)]),
    ],
    'VWTSYS/室外/井': [],
    ...Object.fromEntries(Object.entries(wells).map(([name, symbols]) => [`VWTSYS/室外/井/${name}`, symbols])),
    'VWTSYS/平面消火栓': [
      hydrant('单栓消火栓', [rectangle(box(-1, 0, 1, 0.7)), triangle([0, 0.7], [-1, 0], [1, 0])]),
      hydrant('双栓消火栓', [rectangle(box(-1, 0, 1, 0.7)), line([-1, 0], [1, 0.7]), line([-1, 0.7], [1, 0])]),
    ],
    'VWTSYS/0度': [
      { name: '下喷喷头系统', shapes: [line([0, 0], [0, -1.5]), triangle([0, -1.5], [-0.7, -2.3], [0.7, -2.3])] },
      { name: '上喷喷头系统', shapes: [line([0, 0], [0, 1.5]), triangle([0, 1.5], [-0.7, 2.3], [0.7, 2.3])] },
    ],
    ...Object.fromEntries(
      extinguishers.flatMap(([carried, mark]) =>
        agents.map(([agent, sign]) => [
          `VWTSYS/灭火器/${carried}${agent}`,
          [{ name: `${carried}${agent}`, shapes: [round(1.2), ...mark, ...sign] }],
        ]),
      ),
    ),
    'VWTSYS/灭火器箱': [
      { name: '落地式灭火器箱', shapes: [rectangle(box(-0.5, -0.5, 0.5, 0.5)), line([-0.5, 0], [0.5, 0])] },
      { name: '挂壁式灭火器箱', shapes: [rectangle(box(-0.5, -0.5, 0.5, 0.5)), line([-0.5, -0.5], [0.5, 0.5])] },
    ],
  },
})
