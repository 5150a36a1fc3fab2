import { field, line, rectangle, text } from '../sample/records.ts'
import { box, type Pt } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** Long and short side in millimetres, and how far the frame stands from the edge. The side that is bound has 25. */
const papers: [name: string, long: number, short: number, margin: number][] = [
  ['A0', 1189, 841, 10],
  ['A1', 841, 594, 10],
  ['A2', 594, 420, 10],
  ['A3', 420, 297, 5],
  ['A4', 297, 210, 5],
]
const BOUND = 25
const title = { width: 180, height: 40 }
const OWNER = 'velmora'

/** A cell of the title block: what it is for, in the longest of the languages, and the text that every sheet fills in. */
const cell = (name: string, [x, y]: Pt, size: number, format = name) => [
  text([x + 1.5, y + 3.5], 2.5, name),
  field(name, [x + 24, y + 3], size, { format }),
]

function frame([name, long, short, margin]: (typeof papers)[number], size: number, isLevel: boolean): LibrarySymbol {
  const [width, height] = isLevel ? [long, short] : [short, long]
  const right = width - margin
  const left = Math.max(BOUND, right - title.width)
  const top = margin + title.height
  const middle = (left + right) / 2
  const across = (y: number, from = left) => line([from, y] as Pt, [right, y] as Pt)
  return {
    name: `${name} ${isLevel ? '横式' : '立式'}`,
    size: { width, height },
    frameRatio: 1,
    frameSize: size,
    frameFormat: isLevel ? 1 : 2,
    lengthenValue: 0,
    organizationId: OWNER,
    hasStoredNames: true,
    shapes: [
      rectangle(box(0, 0, width, height)),
      rectangle(box(BOUND, margin, right, height - margin), { lineWeight: 70 }),
      rectangle(box(left, margin, right, top), { lineWeight: 35 }),
      ...[1, 2, 3].map((row) => across(margin + row * 10, row < 3 ? middle : left)),
      line([middle, margin], [middle, top]),
      ...cell('图号', [middle, margin], 4),
      // What the drawing knows itself.
      ...cell('比例', [middle, margin + 10], 3.5, '<%=scale=%>'),
      ...cell('日期', [middle, margin + 20], 3.5, '<%=date=%>'),
      ...cell('工程名称', [left, margin + 30], 3.5),
      ...cell('图名', [left, margin + 10], 5),
      ...cell('建设单位', [middle, margin + 30], 3.5),
    ],
  }
}

export default symbolSet({
  major: 'frame',
  folders: { 标准图框: papers.flatMap((paper, i) => [true, false].map((isLevel) => frame(paper, i + 1, isLevel))) },
})
