/*
 * Draws the sections from which a combined air handling unit is put together and exports them as
 * one symbol set. Each call of section gives a pair of folder path and symbol list, and
 * Object.fromEntries turns the pairs into folders, so a name used twice would replace the earlier
 * section without a word. The helpers return plain lists of shapes, which are spread into the call
 * after the frame.
 */
import { circle, line, polyline, rectangle } from '../sample/records.ts'
import { box, type Pt } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** Sections as seen from the side, a metre long and high: each unit scales them to its own. Air goes to the right. */
const section = (name: string, ...inside: LibrarySymbol['shapes']): [string, LibrarySymbol[]] => [
  `空气机组/组合式空调机组/${name}`,
  [{ name, shapes: [rectangle(box(0, 0, 1000, 1000)), ...inside] }],
]

/**
 * Walls over the full height: upright(400, 600) gives two lines at x 400 and 600, just the limits
 * between which zigzag(400, 200, 4) runs.
 */
const upright = (...places: number[]) => places.map((x) => line([x, 0], [x, 1000]))
const path = (...points: Pt[]) => polyline(points)
const zigzag = (x: number, width: number, count: number) =>
  path(...Array.from({ length: count + 1 }, (_, i): Pt => [x + (i % 2) * width, (1000 / count) * i]))
/** A coil with the sign of what it does. */
const coil = (...signs: LibrarySymbol['shapes']) => [...upright(350, 650), line([350, 0], [650, 1000]), ...signs]
/**
 * Centred on x 825, y 500, so that heating turns it into a plus by adding an upright line at x
 * 825.
 */
const minus = line([750, 500], [900, 500])
/**
 * At y 940 the slanted strokes reach from 900 to 980 and so stay inside the frame, which ends at
 * 1000.
 */
const blades = (y: number) => [200, 400, 600, 800].map((x) => line([x - 80, y - 40], [x + 80, y + 40]))

export default symbolSet({
  major: 'hvac',
  folders: Object.fromEntries([
    section(
      '混合段',
      ...blades(940),
      path([350, 800], [500, 500], [750, 500]),
      path([680, 550], [750, 500], [680, 450]),
    ),
    section('初效过滤段', ...upright(400, 600), zigzag(400, 200, 4)),
    section('中效过滤段', ...upright(300, 700), zigzag(300, 400, 10)),
    section('表冷段', ...coil(minus)),
    section('加热段', ...coil(minus, line([825, 425], [825, 575]))),
    section(
      '加湿段',
      ...upright(500),
      ...[200, 400, 600, 800].map((y) => path([620, y + 60], [500, y], [620, y - 60])),
    ),
    section(
      '风机段',
      circle([450, 450], 300),
      circle([450, 450], 80),
      path([450, 750], [1000, 750]),
      line([750, 450], [1000, 450]),
    ),
    section('消声段', ...[150, 450, 750].map((y) => rectangle(box(100, y, 900, y + 100)))),
    section('中间段'),
    section(
      '出风段',
      ...blades(940),
      path([250, 500], [500, 500], [500, 800]),
      path([450, 730], [500, 800], [550, 730]),
    ),
  ]),
})
