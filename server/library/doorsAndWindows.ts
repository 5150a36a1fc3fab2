import { box, type Pt } from '../sample/regions.ts'
import { arc, line, point, rectangle } from '../sample/records.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/**
 * In an opening that is 1 wide, with its middle as origin: each opening that shows a symbol scales it. Windows and doors
 * that stay in their wall are 1 deep as well, and as deep as their wall.
 */
const [left, right, face] = [-0.5, 0.5, 0.5]
const leaf = 0.045
const ports = [
  { position: point([left, 0]), connAngle: 180 },
  { position: point([right, 0]), connAngle: 0 },
]

const doors: LibrarySymbol[] = [
  {
    name: '单扇平开门',
    ports,
    shapes: [rectangle(box(left, 0, left + leaf, 1)), arc([right, 0], [left, 1], 1)],
  },
  {
    name: '单扇平开门(全开无门厚)',
    ports,
    shapes: [line([left, 0], [left, 1]), arc([right, 0], [left, 1], 1)],
  },
  {
    name: '双扇平开门',
    ports,
    shapes: [
      rectangle(box(left, 0, left + leaf, 0.5)),
      rectangle(box(right - leaf, 0, right, 0.5)),
      arc([0, 0], [left, 0.5], 0.5),
      arc([right, 0.5], [0, 0], 0.5),
    ],
  },
]

/** Two leaves that pass each other. */
const slidingDoors: LibrarySymbol[] = [
  {
    name: '双扇推拉门',
    ports,
    shapes: [rectangle(box(left, -0.2, 0.04, 0)), rectangle(box(-0.04, 0, right, 0.2))],
  },
]
const rollingDoors: LibrarySymbol[] = [
  { name: '卷帘门', ports, shapes: [-0.15, 0.15].map((y) => line([left, y], [right, y])) },
]

const across = (y: number) => line([left, y] as Pt, [right, y] as Pt)
const windows: LibrarySymbol[] = [
  { name: '四线表示', ports, shapes: [across(-face), across(-0.15), across(0.15), across(face)] },
  { name: '三线表示', ports, shapes: [across(-face), across(0), across(face)] },
]

export default symbolSet({
  major: 'arch',
  folders: {
    '二维门库/平开门': doors,
    '二维门库/推拉门': slidingDoors,
    '二维门库/卷帘门': rollingDoors,
    '二维窗库/普通窗': windows,
  },
})
