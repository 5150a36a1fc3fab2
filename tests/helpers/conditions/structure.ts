/*
 * Draws a structural plan of axes, columns and beams, has commands write distances, numbers and
 * bars for them, and fills column tables. Outlines are made as plain records by `ring`, `line` and
 * `text` and queued in one transaction by `draw`; commands that work on a selection go through
 * `run`. `columnsOf` collects the columns present when it is called, so steps that come before the
 * table sections see only those of the plan, and later ones narrow the choice with `isIn`.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { TABLE_LINES, TABLE_TEXTS } from '#plugins/structure/commands/tables/emptyTable.ts'
import { LayerFuncEnum } from '#plugins/structure/names.ts'
import { type Drawn, queueDrawn } from '#plugins/structure/shared/drawn.ts'
import type { Plan } from './plan.ts'
import type { Work } from './trial.ts'

type Corner = readonly [x: number, y: number]

const AXIS = { name: 'AXIS' }
const { Line, PolylinePlus, Polygon, Circle, MultiText } = ObjectNameEnum

const draw = ({ person }: Plan, ...records: Drawn[]) =>
  person.change([], (transaction) => void queueDrawn(transaction, records))
/**
 * Corners are given in the plan's own coordinates and once each; the closing side comes from the
 * flag. Taking `at` out of the plan works because it is an arrow function held in a field and
 * keeps its `this`, which a method such as `near` would lose.
 */
const ring = ({ at }: Plan, layer: Drawn['layer'], ...corners: Corner[]): Drawn => ({
  ...{ typeName: PolylinePlus, closed: true, layer },
  dataArray: itemsThrough(
    corners.map(([x, y]) => at(x, y)),
    true,
  ),
})
const line = ({ at }: Plan, layer: Drawn['layer'], [x1, y1]: Corner, [x2, y2]: Corner): Drawn => {
  const [from, to] = [at(x1, y1), at(x2, y2)]
  return { typeName: Line, layer, x1: from.x, y1: from.y, x2: to.x, y2: to.y }
}

const isOn = (name: string) => (entity: DbEntity) => entity.layer?.name === name
/** With all of a kind selected, and Enter. */
async function run({ person }: Plan, command: string, chosen: readonly DbEntity[], params: object = {}): Promise<void> {
  const { drawing, editor } = person
  // Drops whatever an earlier step left selected, which the command would otherwise take in as
  // well.
  drawing.selectSet.reset()
  drawing.selectSet.addEntities([...chosen])
  await editor.triggerCmd(command, { params })
  // Some ask anew.
  drawing.selectSet.addEntities([...chosen])
  // Some commands finish with the selection they find, others still wait. Enter is pressed only
  // while one is active, so that it can't start or confirm anything else.
  if (editor.activeCmd) editor.key('Enter')
  await editor.settled()
  await person.leave()
}
/**
 * Columns come in two forms: `pillar` entities, and closed outlines known only by a layer name
 * with COL or 柱 in it. An outline without a layer is left out.
 */
const columnsOf = ({ person }: Plan): DbEntity[] => {
  const outlines = person
    .entities(PolylinePlus, Polygon, Circle)
    .filter(({ layer }) => /COL|柱/i.test(layer?.name ?? ''))
  return [...person.entities('pillar'), ...outlines]
}

/**
 * Turned along with the plan and sized by its ratio: at ratio 100 the font is 300 units, which is
 * 3 on paper.
 */
const text = ({ at, turn, ratio }: Plan, says: string, x: number, y: number): Drawn => ({
  ...{
    typeName: MultiText,
    delta: deltaOf(says),
    position: at(x, y),
    rotate: turn,
    fontSize: 3 * ratio,
    layer: TABLE_TEXTS,
  },
})
/** Between two places along the plan. */
const isIn = ({ seenAt }: Plan, entity: DbEntity, from: number, to: number): boolean => {
  // Takes the centre back into untransformed coordinates, so the limits hold for a turned or
  // shifted plan too. Only x counts, and the limits themselves are outside.
  const { x } = seenAt(centerPos(entity.bbox()))
  return x > from && x < to
}
/**
 * Table outlines are closed polylines on the table layer; the range keeps to the tables drawn from
 * x 20000 on.
 */
const tablesIn = (plan: Plan): DbEntity[] =>
  plan.person.entities(PolylinePlus).filter((one) => isOn(TABLE_LINES.name)(one) && isIn(plan, one, 21_800, 30_000))

/**
 * The part of the `columnMerge` jig that the `numbers` step uses.
 */
interface Merging {
  groups: { serialNumber: string }[]
  executeAddNumber(numbers: readonly string[]): void
  onSave(): void
}

/** Columns on their axes with what is written beside them, beams, and tables with the details of columns. */
export const structureWork: Work = {
  axes: (plan) =>
    draw(
      plan,
      ...[0, 6000, 12_000].map((x) => line(plan, AXIS, [x, -2000], [x, 8000])),
      ...[0, 6000].map((y) => line(plan, AXIS, [-2000, y], [14_000, y])),
    ),
  // Three shapes about the lower axis: a square of 600 whose centre is 100 right of its axis, an
  // L, and a circle of radius 350. The unequal offsets give the distance commands something to
  // measure.
  columns: (plan) =>
    draw(
      plan,
      ring(plan, LayerFuncEnum.PILLAR, [-200, -300], [400, -300], [400, 300], [-200, 300]),
      ring(plan, LayerFuncEnum.PILLAR, [5800, -200], [6600, -200], [6600, 0], [6000, 0], [6000, 500], [5800, 500]),
      {
        typeName: Circle,
        layer: LayerFuncEnum.PILLAR,
        radius: 350,
        cx: plan.at(12_000, 0).x,
        cy: plan.at(12_000, 0).y,
      },
    ),
  hexagon: (plan) => {
    // Unit vectors every 60°, scaled to 400 about (0, 6000). The one at 60° gives (200, 6346).
    // Each vertex goes through `plan.at`, so the hexagon turns with the plan.
    const corners = [0, 60, 120, 180, 240, 300].map(toRadian).map((turn) => [Math.cos(turn), Math.sin(turn)])
    const points = corners.map(([x, y]) => plan.at(400 * x, 6000 + 400 * y))
    return draw(plan, { typeName: Polygon, layer: LayerFuncEnum.PILLAR, points })
  },
  // Stands 100 beside the crossing of axes at (6000, 6000); the later move looks it up at this
  // place.
  pillar: ({ person, at }) => person.click('drawPillar', { horizontalSpace: 500, verticalSpace: 700 }, at(6100, 6000)),
  // The second beam starts on the line of the first, at the L-shaped column, so it has to come
  // after it.
  beams: async ({ person, at }) => {
    await person.click('drawBeam', { width: 300 }, at(0, 0), at(12_000, 0))
    await person.click('drawBeam', { width: 250 }, at(6000, 0), at(6000, 6000))
  },
  'distances of columns': (plan) =>
    run(plan, 'columnPositionDimension', [...columnsOf(plan), ...plan.person.entities(Line).filter(isOn('AXIS'))], {
      edgeCount: 4,
    }),
  numbers: async (plan) => {
    const { editor, drawing } = plan.person
    drawing.selectSet.reset()
    // Selected before the command is triggered, because the jig is used right after and has its
    // groups by then.
    drawing.selectSet.addEntities(columnsOf(plan))
    await editor.triggerCmd('columnMerge')
    // The jig's methods are called directly in place of its panel. If no command is active this is
    // undefined, and the next line throws instead of passing silently.
    const work = editor.activeCmd?.jig as unknown as Merging
    work.executeAddNumber(work.groups.map(({ serialNumber }) => serialNumber))
    work.onSave()
    await plan.person.leave()
  },
  'distances of wall columns': (plan) =>
    run(plan, 'wallColumnPositionAnno', [...columnsOf(plan), ...plan.person.entities(Line).filter(isOn('AXIS'))], {
      annoEdgeNumber: 4,
    }),
  'beam to the hexagon': ({ person, at }) => person.click('drawBeam', { width: 300 }, at(0, 6000), at(6000, 6000)),
  'column moved': (plan) => plan.person.move([plan.near('pillar', 6100, 6000)], plan.by(300, 0)),
  'empty table': ({ person, at }) => person.click('drawPillarTable', { num: 2 }, at(20_000, 0)),
  // Column sections inside the empty table: a rectangle of 500 by 600 with its centre at x 23150,
  // and an L with legs 250 thick and its centre at x 26200. The ranges in the following steps are
  // chosen around these two centres.
  sections: (plan) =>
    draw(
      plan,
      ring(plan, LayerFuncEnum.PILLAR, [22_900, -1800], [23_400, -1800], [23_400, -1200], [22_900, -1200]),
      ring(
        ...[plan, LayerFuncEnum.PILLAR],
        ...([
          [25_800, -2000],
          [26_600, -2000],
          [26_600, -1750],
          [26_050, -1750],
          [26_050, -1200],
          [25_800, -1200],
        ] as const),
      ),
    ),
  // The range from 22000 to 28000 holds both sections and leaves out the columns of the plan,
  // which end near x 12350.
  bars: (plan) =>
    run(
      plan,
      'anyWallColumn',
      columnsOf(plan).filter((entity) => isIn(plan, entity, 22_000, 28_000)),
    ),
  'table filled': (plan) => run(plan, 'fillColumnTable', tablesIn(plan)),
  'a table of lines': (plan) =>
    draw(
      plan,
      ...[0, 1000, 3000].map((x) => line(plan, TABLE_LINES, [x, -6000], [x, -8000])),
      ...[0, 1000, 2000].map((y) => line(plan, TABLE_LINES, [0, y - 8000], [3000, y - 8000])),
      text(plan, 'KZ1', 100, -7900),
      text(plan, '600 × 600', 1100, -6300),
    ),
  'texts centred': (plan) => run(plan, 'centerTable', plan.person.entities(Line).filter(isOn(TABLE_LINES.name))),
  'bars beside a column': async (plan) => {
    // The narrower range keeps the rectangle at 23150 and drops the L at 26200.
    const chosen = columnsOf(plan).filter((entity) => isIn(plan, entity, 22_000, 24_000))
    const { drawing, editor } = plan.person
    drawing.selectSet.reset()
    drawing.selectSet.addEntities(chosen)
    await editor.triggerCmd('hoopBarLayout')
    editor.key('Enter')
    const { x, y } = plan.at(30_000, -2000)
    // A place for the result is only clicked if the command still waits for one after Enter.
    if (editor.activeCmd) editor.click(x, y)
    await plan.person.leave()
  },
  stirrup: ({ person, at }) => person.click('stirrup', { legs: 3 }, at(0, -12_000), at(600, -11_500)),
  tie: ({ person, at }) => person.click('drawTensionBars', {}, at(1000, -12_000), at(1500, -12_000)),
  // Enter follows the single place to tell the command that no more are coming.
  dots: ({ person, at }) => person.click('drawMuscelCamp', {}, at(2000, -12_000), 'Enter'),
  'section line': ({ person, at }) => person.click('sectionLine', {}, at(3000, -12_000), at(5000, -12_000)),
  // Comes last, as it takes back work that earlier steps have done.
  undo: (plan) => plan.person.replay('undo', 3),
}
