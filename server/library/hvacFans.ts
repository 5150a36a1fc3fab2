import { arc, circle, line, rectangle } from '../sample/records.ts'
import { box } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** A metre along the duct and across it, about the middle: each fan is scaled to its size. */
const symbol = (name: string, ...shapes: LibrarySymbol['shapes']): LibrarySymbol => ({ name, shapes })

const body = rectangle(box(-500, -500, 500, 500))
const hub = circle([0, 0], 90)
const blades = [arc([0, 90], [0, 440], 260), arc([0, -90], [0, -440], 260)]
/** Which way the air goes. */
const arrow = [
  line([-400, 0], [-90, 0]),
  line([90, 0], [400, 0]),
  line([300, 60], [400, 0]),
  line([300, -60], [400, 0]),
]

export default symbolSet({
  major: 'hvac',
  folders: {
    '管道风机/轴流风机': [
      symbol('轴流式风机', body, hub, ...blades, ...arrow),
      symbol('斜流式风机', body, hub, line([-500, -250], [0, -500]), line([-500, 250], [0, 500]), ...arrow),
    ],
    '管道风机/轴流风机系统': [
      symbol('轴流风机图例', circle([0, 0], 500), line([-250, 433], [500, 0]), line([-250, -433], [500, 0])),
    ],
    // Half a metre long, as all that regulates or joins ducts.
    布置阀门: [
      {
        name: '风机软接',
        id: 's:1:01bdd6f258aa4d63ee862b91585757cd',
        shapes: [
          rectangle(box(-250, -500, 250, 500)),
          ...[-250, 0].flatMap((x) => [line([x, -500], [x + 125, 500]), line([x + 125, 500], [x + 250, -500])]),
        ],
      },
    ],
  },
})
