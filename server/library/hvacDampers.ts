import { arc, circle, line, rectangle } from '../sample/records.ts'
import { box } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

const symbol = (name: string, ...shapes: LibrarySymbol['shapes']): LibrarySymbol => ({ name, shapes })

/** Half a metre along the duct and a metre across it, about the middle: each damper is scaled to its size. */
const body = rectangle(box(-250, -500, 250, 500))
const blade = line([-180, -500], [180, 500])

export default symbolSet({
  major: 'hvac',
  folders: {
    布置阀门: [
      symbol('风量调节阀', body, blade, circle([0, 0], 60)),
      symbol('防火阀', body, line([0, -500], [0, 500]), line([-250, -500], [250, 500]), line([-250, 500], [250, -500])),
      symbol('风管止回阀', body, blade, line([-180, 0], [180, 0]), line([90, 60], [180, 0]), line([90, -60], [180, 0])),
      symbol('风管软接', body, ...[-200, -100, 0, 100].map((x) => arc([x, -500], [x, 500], 1200))),
      // A metre in diameter.
      symbol(
        '圆形风帽',
        circle([0, 0], 500),
        circle([0, 0], 300),
        line([-500, 0], [500, 0]),
        line([0, -500], [0, 500]),
      ),
    ],
  },
})
