/*
 * Describes the structural sample: a plan of columns and beams, and a sheet with notes, a legend
 * and two tables of sections and bars. The plan is drawn in code as a base with a title, while
 * `plan.json` is handed over beside it. The tables stand on top of each other beside the plan,
 * placed by sums of their own heights.
 */
import { structureStandard } from '#common/layerStandards/structure.ts'
import { drawTitle } from '../architecture/parts/axesAndLevels.ts'
import { drawBase } from '../house/base.ts'
import { disciplineSample } from '../house/disciplineSample.ts'
import { besidePlan } from '../house/disciplineSheet.ts'
import type { Pen } from '../pen.ts'
import { table } from '../tables.ts'
import plan from './plan.json'

/** On which `scripts/samplePlans/structure/` draws. */
export function drawPlan(pen: Pen, drawingId: string): void {
  drawBase(pen, drawingId, { hasRooms: false })
  drawTitle(pen, [2000, -3300], ['Ground floor: columns and beams', 7663, 102], 'traditional')
}

/**
 * A purpose that the standard doesn't have gives layer '0' and no error, so a misspelt one only
 * shows in the legend's looks.
 */
const layerFor = (purpose: string) => structureStandard.items.find(({ funcName }) => funcName === purpose)?.name ?? '0'

const column = (title: string, width: number) => ({ title, width })
const [x, y] = besidePlan
/**
 * Title and heading rows together, 9 + 7 as `table` makes them; `ROW` is its height of a row
 * below. All three must change together.
 */
const HEAD = 16
const ROW = 6

/**
 * Each row needs its entries in the order of the table's columns and no more of them, since
 * `table` looks up a column for every entry.
 */
const beams = [
  ['KL1', '240 × 500', '2Ø18, 3Ø20', 'Ø8@100/200'],
  ['KL2', '240 × 400', '2Ø16, 3Ø16', 'Ø8@100/200'],
  ['L1', '200 × 400', '2Ø14, 3Ø16', 'Ø8@200'],
]
const columns = [
  ['KZ1', '300 × 300', '8Ø16', 'Ø8@100/200'],
  ['KZ2', '300 × 300', '12Ø16', 'Ø8@100/200'],
]
/**
 * Tables hang from their position. The beams start 16 + 3 · 6 = 34 above `y` and end at it; the
 * columns start 16 + 2 · 6 = 28 higher and end here.
 */
const lower = y + HEAD + ROW * beams.length

export default disciplineSample({
  key: 'structure',
  name: 'Sample structure',
  shown: {
    en: ['Structure', 'Columns, beams, reinforcement'],
    cn: ['结构', '柱、梁、配筋'],
    tw: ['結構', '柱、梁、配筋'],
    ru: ['Конструкции', 'Колонны, балки, армирование'],
  },
  drawPlan,
  plan,
  sheet: {
    name: 'Structure',
    title: 'Columns and beams',
    number: 'S-101',
    center: [5600, 3300],
    details: { width: 130, center: [16_640, 4260], scale: 10 },
    notes: [
      'Concrete C30, bars HRB400. Cover of columns and beams is 25 mm.',
      'Columns of the facades are flush with the outer face of the walls, the others stand in the middle of their axes.',
      'Beams stand in the middle of their axes, with their upper edge at +3.000.',
      'The slab is 120 mm thick. It is left open over the stairs.',
      'Ties stand 100 mm apart at the ends of columns and beams, otherwise as told.',
    ],
    legend: [
      { name: 'Main beam', layer: layerFor('结构-主梁') },
      { name: 'Secondary beam', layer: layerFor('结构-次梁') },
    ],
    tables: [
      table([x, lower + HEAD + ROW * columns.length], {
        ...{ title: 'Columns', ratio: 1, rows: columns },
        columns: [column('Number', 16), column('Section', 20), column('Bars', 25), column('Ties', 25)],
      }),
      table([x, lower], {
        ...{ title: 'Beams', ratio: 1, rows: beams },
        columns: [column('Number', 16), column('Section', 20), column('Above, below', 25), column('Ties', 25)],
      }),
    ],
  },
})
