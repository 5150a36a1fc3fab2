/*
 * Checks two commands, anyWallColumn and fillColumnTable, end to end on ten column shapes, each
 * drawn in a table of its own. Frames, sections and number texts are committed one after the
 * other, then the whole plan is turned and moved, and only then do the commands run. The written
 * texts are carried back into the upright plan, sorted by table and row, and compared with values
 * worked out by hand. Four runs repeat this with other angles and distances, and the expected list
 * is the same for all of them.
 */
import { expect, test } from 'vitest'
import { transformModels } from '#commands/framework/previews/motion.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import circle from '#database/entities/circle/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { arcItem, itemsThrough } from '#geometry/polyline/items.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { LayerFuncEnum } from '../../names.ts'
import settings from '../../settings/feature.ts'
import { type Drawn, queueDrawn, textRecord } from '../../shared/drawn.ts'
import bars from '../bars/feature.ts'
import { columnItem, mergeColumns } from '../columns/merge/groups.ts'
import { TABLE_LINES, TABLE_TEXTS } from './emptyTable.ts'
import tables from './feature.ts'
import { contentOf } from './fillColumnTable.ts'

type Corner = [x: number, y: number]
const through = (...corners: Corner[]) => itemsThrough(corners.map(([x, y]) => ({ x, y })))
const closed = (dataArray: PolylineItem[]): Drawn => ({
  typeName: ObjectNameEnum.PolylinePlus,
  closed: true,
  dataArray,
})
/**
 * The first corner is repeated at the end, so that the items run all the way round and the last
 * side is not left out.
 */
const ring = (...corners: Corner[]) => closed(through(...corners, corners[0]))
/**
 * Turns about the origin, so shapes made of turned corners lie around it or start from it.
 */
const turned = ([x, y]: Corner, angle: number): Corner => {
  const at = rotateVector({ x, y }, angle)
  return [at.x, at.y]
}
/**
 * In both uses the ends are 400 apart, so 200 is half the distance between them.
 */
const halfRound = (x: number, from: number, to: number) =>
  arcItem({ x, y: from }, { x, y: to }, 0, 0, false, false, 200)

/**
 * Outlines in coordinates of their own; the test moves each into its table later. The cross takes
 * three corners and turns them by 0, 90, 180 and 270 degrees, which gives twelve. The turned
 * rectangle is listed as 600 × 450, measured along its own sides: upright, its box would be about
 * 745 × 690.
 */
const outlines: Record<string, Drawn> = {
  square: { typeName: ObjectNameEnum.Rect, x: 0, y: 500, width: 500, height: 500, angle: 0 },
  wall: ring([0, 0], [1200, 0], [1200, 200], [0, 200]),
  // Clockwise.
  L: ring([0, 0], [0, 800], [250, 800], [250, 250], [1000, 250], [1000, 0]),
  T: ring([400, 0], [650, 0], [650, 600], [1050, 600], [1050, 850], [0, 850], [0, 600], [400, 600]),
  cross: ring(
    ...([0, 1, 2, 3].flatMap((i) =>
      [
        [400, -100],
        [400, 100],
        [100, 100],
      ].map((corner) => turned(corner as Corner, (i * Math.PI) / 2)),
    ) satisfies Corner[]),
  ),
  U: ring([0, 0], [900, 0], [900, 600], [700, 600], [700, 200], [200, 200], [200, 600], [0, 600]),
  hexagon: ring(...[0, 1, 2, 3, 4, 5].map((i) => turned([300, 0], (i * Math.PI) / 3))),
  'round ends': closed([
    ...[...through([200, 0], [800, 0]), halfRound(800, 0, 400)],
    ...[...through([800, 400], [200, 400]), halfRound(200, 400, 0)],
  ]),
  'turned rectangle': ring(
    ...(
      [
        [0, 0],
        [600, 0],
        [600, 450],
        [0, 450],
      ] as Corner[]
    ).map((at) => turned(at, Math.PI / 6)),
  ),
  circle: { typeName: ObjectNameEnum.Circle, cx: 350, cy: 350, radius: 350 },
}

/**
 * By hand, for C30, HPB300 and a characteristic value of 0.1. The comments tell what each bar has to have when all are 1 %
 * of the section; then the core within the stirrups over their length, and that by 0.1 · 14.3 / 270: the stirrup for each
 * millimetre of height. Bars of 14, 16, 18, 20, 22 and 25 have 154, 201, 254, 314, 380 and 491; stirrups 8@200 have 0.251,
 * 8@150 0.335, 10@200 0.393, 8@100 0.503, 12@200 0.565, 12@150 0.754, 10@100 0.785 and 16@200 1.005.
 */
const expected = [
  // 2500 / 12 = 208. 444² / (4 · 452) = 109: 0.577.
  ['square', '500 × 500', 'KZ2', '12Φ18', 'Φ12@150'],
  // 2400 / 14 = 171. 1144 · 144 / (2 · 1152 + 2 · 152) = 63.2: 0.3345.
  ['wall', '1200 × 200', 'KZ1', '14Φ16', 'ϕ8@150'],
  // 3875 / 18 = 215. 289,836 / (2308 + 1908 - 2 · 202) = 76.0, since both hoops run along the outer sides: 0.403.
  ['L', '1000 × 800', 'KZ9', '18Φ18', 'ϕ8@100'],
  // 4125 / 18 = 229. 309,236 / (2408 + 2008 - 202) = 73.4: 0.389.
  ['T', '1050 × 850', 'KZ10', '18Φ18', 'Φ10@200'],
  // 2800 / 20 = 140. (2 · 744 · 144 - 144²) / (4 · 904) = 53.5: 0.283.
  ['cross', '800 × 800', 'KZ8', '20Φ14', 'ϕ8@150'],
  // 3400 / 20 = 170. 236,736 / (2008 + 2 · 1408 - 4 · 152) = 56.2: 0.297.
  ['U', '900 × 600', 'KZ7', '20Φ16', 'ϕ8@150'],
  // 2338 / 12 = 195. 2√3 · 231.8² / (6 · 272.3) = 113.9: 0.603.
  ['hexagon', '600 × 520', 'KZ4', '12Φ16', 'Φ12@150'],
  // (2400 + 4π · 100) / 12 = 305. (600 · 344 + π · 172²) / (1200 + 2π · 176) = 129.8: 0.688.
  ['round ends', '1000 × 400', 'KZ5', '12Φ20', 'Φ12@150'],
  // 2700 / 10 = 270. 544 · 394 / (2 · 552 + 2 · 402) = 112.3: 0.595.
  ['turned rectangle', '600 × 450', 'KZ3', '10Φ20', 'Φ12@150'],
  // 3848 / 10 = 385. 322² / (2 · 326) = 159: 0.842.
  ['circle', '700 × 700', 'KZ6', '10Φ25', 'Φ16@200'],
]

const WIDTH = 3000
/** Four rows for texts beneath a cell for the section, along one line. */
function tableAt(x: number): PolylineItem[] {
  // Equals the left side of the next table, so neighbours share an edge.
  const right = x + WIDTH
  // Every other row runs backwards, so the line climbs from row to row along the sides and needs
  // no jump.
  const rows = [400, 800, 1200, 1600].flatMap((y, i): Corner[] =>
    (i % 2 ? [right, x] : [x, right]).map((at) => [at, y]),
  )
  // After the frame the line goes down the left side again to reach the first row. That leaves
  // four rows of 400 and above them one cell from 1600 to 4600 for the section.
  return through([x, 4600], [right, 4600], [right, 0], [x, 0], [x, 4600], [x, 0], ...rows)
}

// The last case puts coordinates near 4,000,000,000, where neighbouring double values are about
// 0.0000005 apart, so small differences between coordinates lose digits.
test.each<[string, angle: number, far: number]>([
  ['', 0, 0],
  [' in a turned plan', Math.PI / 6, 0],
  [' in one on its side', Math.PI / 2, 40_000_000],
  [' at site coordinates', -Math.PI / 3, 4_000_000_000],
])(
  'ten columns of ten shapes are numbered, reinforced and listed as worked out by hand%s',
  async (_where, angle, far) => {
    const editor = new FakeEditor([...dimensionFeatures, circle, rect, settings, bars, tables])
    const { drawing } = editor
    drawing.fontStore = tinyFonts()
    // Commits before it returns, so what one step drew is in the drawing when the next begins.
    const step = async (records: Drawn[]) => {
      const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
      const made = queueDrawn(transaction, records)
      await transaction.commit('test')
      return made
    }
    // The later closed: false wins over the one from closed(), as the line ends at height 1600 and
    // not where it began.
    const frames = await step(
      expected.map((_, i) => ({ ...closed(tableAt(i * WIDTH)), closed: false, layer: TABLE_LINES })),
    )
    const sections = await step(expected.map(([shape]) => ({ ...outlines[shape], layer: LayerFuncEnum.PILLAR })))
    // Has to come before columnItem, since the boxes measured there place the numbers. At 1000 and
    // 2600 from the table's corner each outline lies inside the upper cell.
    for (const [i, section] of sections.entries()) section.translate?.({ x: i * WIDTH + 1000, y: 2600 })

    const sizes = sections.map((section) => columnItem(section))
    const rule = { lengthTolerance: 5, coordinateTolerance: 0.5, prefix: 'KZ' }
    // Numbers follow the groups, not the order of drawing: the wall is drawn second and becomes
    // KZ1. Each column gets a text 300 above its box.
    const numbers = mergeColumns(sizes, rule).flatMap(({ serialNumber, columns }) =>
      columns.map(({ box: { minX, maxY } }) =>
        textRecord(drawing, serialNumber, {
          ...{ position: { x: minX, y: maxY + 300 }, fontSize: 200 },
          layer: LayerFuncEnum.PUB_TEXT,
        }),
      ),
    )
    await step(numbers)
    const plan = drawing.entities()
    const change = new BatchRequestTransaction(drawing, editor.drawingView, plan)
    // First turned about the origin, then moved; placeOf has to undo this in reverse order.
    transformModels(change, plan, [{ rotate: angle, base: { x: 0, y: 0 } }, { translate: { x: far, y: far / 2 } }])
    await change.commit('test')
    const placeOf = ({ x, y }: Point) => rotateVector({ x: x - far, y: y - far / 2 }, -angle)
    // The entries keep their order, so the sections go through anyWallColumn before the frames go
    // to fillColumnTable.
    for (const [command, chosen] of Object.entries({ anyWallColumn: sections, fillColumnTable: frames })) {
      drawing.selectSet.addEntities(chosen)
      await editor.triggerCmd(command)
      editor.key('Enter')
      await editor.settled()
    }

    const written = drawing.entities().filter(({ layer }) => layer?.name === TABLE_TEXTS.name)
    // A text belongs to the table whose width it falls in once carried back: x = 3500 gives
    // floor(3500 / 3000) = 1, the second table. Sorted from the top down, the texts are number,
    // one that is passed over, steel and stirrups.
    const listed = sections.map((_, i) => {
      const [number, , steel, stirrups] = written
        .filter(({ attrs }) => Math.floor(placeOf(attrs.position).x / WIDTH) === i)
        .sort((a, b) => placeOf(b.attrs.position).y - placeOf(a.attrs.position).y)
        .map((text) => contentOf(text).replace('\uE530', 'ϕ').replace('\uE532', 'Φ'))
      const { width, height } = sizes[i]
      // The shape's name is copied from the expected row, so it only labels a difference. Sizes
      // were measured before the plan was turned and are rounded: the hexagon's 519.6 becomes 520.
      return [expected[i][0], `${Math.round(width)} × ${Math.round(height)}`, number, steel, stirrups]
    })
    expect(listed).toEqual(expected)
  },
)
