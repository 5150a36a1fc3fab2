import { box, type Pt } from '../sample/regions.ts'
import { arc, line, rectangle } from '../sample/records.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** In an opening 1000 wide and in a wall 200 thick, with the middle of the opening as origin. */
const [left, right, face] = [-500, 500, 100]
const jamb = 40
const frames = [rectangle(box(left, -face, left + jamb, face)), rectangle(box(right - jamb, -face, right, face))]

const doors: LibrarySymbol[] = [
  {
    name: '单扇平开门',
    shapes: [
      ...frames,
      rectangle(box(left + jamb, face, left + 2 * jamb, face + 920)),
      arc([right - jamb, face], [left + jamb, face + 920], 920),
    ],
  },
  {
    name: '双扇平开门',
    shapes: [
      ...frames,
      ...[left + jamb, right - 2 * jamb].map((x) => rectangle(box(x, face, x + jamb, face + 460))),
      arc([0, face], [left + jamb, face + 460], 460),
      arc([right - jamb, face + 460], [0, face], 460),
    ],
  },
]

const across = (y: number) => line([left, y] as Pt, [right, y] as Pt)
const windows: LibrarySymbol[] = [
  { name: '四线表示', shapes: [across(-face), across(-30), across(30), across(face)] },
  { name: '三线表示', shapes: [across(-face), across(0), across(face)] },
]

export default symbolSet({ major: 'arch', folders: { '二维门库/平开门': doors, '二维窗库/普通窗': windows } })
