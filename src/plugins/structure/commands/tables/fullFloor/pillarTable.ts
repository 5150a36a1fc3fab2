/*
 * Turns column records into the drawn parts of a table and into the numbers beside the columns in
 * the plan. `drawPillarTableByData` goes through the columns, draws each section into its cell,
 * counts the bars in it, has bars and stirrups chosen for that count, and sorts the results into
 * lists by kind. Up to there nothing is stored: `entitiesOf` flattens the lists for a preview, and
 * `updatePillarTableEntsByData` queues them in a transaction. `columnReviews` is independent of
 * the table and serves the plan only.
 */
import { motionMatrix } from '#commands/framework/previews/motion.ts'
import { formatMessage } from '#common/program/messages.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type Alignment, deltaOf } from '#database/entities/text/delta.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, distance, dot, midPoint, polar, rotateVector, sub } from '#geometry/base/vec.ts'
import { arcItem, itemsThrough, transformItems } from '#geometry/polyline/items.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { itemCenter } from '#geometry/polyline/segments.ts'
import { LayerFuncEnum, SeismicGrade } from '../../../names.ts'
import type { DbColumnSetting } from '../../../settings/settings.ts'
import { queueStructureDimensionStyle } from '../../../settings/styles.ts'
import { letterScale } from '../../../shared/detailRatio.ts'
import { type Drawn, queueDrawn, textRecord } from '../../../shared/drawn.ts'
import { tensionBar } from '../../bars/drawing/stirrups.ts'
import { makeTendonLayout } from '../../bars/outlines/tendonLayout.ts'
import { barCenter, buildStructureClass, type Outline, type PolylineShape, polylineShape } from '../../bars/rebar.ts'
import {
  GeoDrawPillarTableByEmptyData,
  LETTER_WIDTH,
  type PillarTable,
  pointOf,
  RATIO,
  rowEdges,
  tableParts,
} from '../emptyTable.ts'
import { NO_CHOICE } from '../fillColumnTable.ts'
import { type ColumnElevationRow, type ColumnInfo, type SectionSize, tableColumns } from '../records.ts'
import { type BarCount, chooseBars, chooseStirrup } from './chooseBars.ts'

const layer = { lineType: 'Continuous', lineWeight: -3 }
const TAG_LAYER = { ...layer, name: '柱特性文字', color: '136', desc: '' }
const CHART_LAYER = { ...layer, name: 'WPJCOL', color: '7', desc: '柱缩略图及其中的文字\t' }
/**
 * Sets the text of the corner bars apart from those of the bars along the sides.
 */
const PINK = '6'
/**
 * The height of letters at scale 1; sections with little room around them get smaller ones.
 */
const LETTERS = 300

// ----- texts -----

/** A text in the picture of a column. */
export const createMergedChartTexts = (
  drawing: DbDrawing,
  fontSize: number,
  position: Point,
  text = '',
  alignment: Alignment = 'start',
  rotate = 0,
): Drawn =>
  textRecord(drawing, text, {
    position,
    fontSize,
    alignment,
    verticalMode: alignment === 'middle' ? VerticalMode.middle : VerticalMode.bottom,
    rotate,
    layer: CHART_LAYER,
  })

/** Above the section and to its left. Its corners begin at the upper left and go down. */
export function createGraphicsText(
  outline: Outline,
  drawing: DbDrawing,
  mContent?: string,
  nContent?: string,
  letters = LETTERS,
): Drawn[] {
  // Relies on the corner order of `sectionOutline`: upper left, lower left, lower right, upper
  // right. A round outline has only two items; the table drawing returns before it would get here
  // with one.
  const [p0, p1, , p3] = outline.dataArray.map((item) => item.startPoint)
  // An estimate from the number of characters, not a measured width.
  const lengthOf = (text = '') => text.length * letters * LETTER_WIDTH
  // A text that is longer than its side reaches up to the one above the section.
  const isLong = lengthOf(nContent) > distance(p0, p1)
  // Half of what the upper text sticks out beyond its side, which is how far it reaches past the
  // left edge. A text 800 long above a side of 600 pushes the left one 100 further out.
  const overhang = isLong ? Math.max(0, lengthOf(mContent) - distance(p0, p3)) / 2 : 0
  const beside = (text: string | undefined, side: Point, degrees: number, rotate: number, away = 0) => {
    const position = polar(side, letters / 3 + away, toRadian(degrees))
    // `middle` would also centre the text across its line and let it run into the section, so it
    // is set back to stand on its position.
    const look = { verticalMode: VerticalMode.bottom }
    // A missing text yields no entry at all, so the first result is the upper text only if
    // `mContent` is given.
    return text ? [{ ...createMergedChartTexts(drawing, letters, position, text, 'middle', rotate), ...look }] : []
  }
  return [...beside(mContent, midPoint(p0, p3), 90, 0), ...beside(nContent, midPoint(p0, p1), 180, 90, overhang)]
}

interface TableCells {
  tableCells: readonly { points: readonly Point[] }[]
}

/** The number of a column, and the grades of its floor for the corner of a cell. */
export function createTagAndTagText(
  { tag = '', elevation }: Pick<ColumnInfo, 'tag' | 'elevation'>,
  { tableCells }: TableCells,
  rowIndex: number,
  elevationData: readonly ColumnElevationRow[],
  scale = 1,
) {
  // A floor without a row of its own gets the grades below as defaults.
  const floor = elevationData.find((row) => row.elevation === elevation)
  const { concreteGrade, seismicGrade } = floor ?? { concreteGrade: 'C30', seismicGrade: SeismicGrade.LEVEL_2 }
  const grades = `${concreteGrade}, ${formatMessage(`structure.drawWholeBuildingColumn.${seismicGrade}`)}`
  // `points[1]` is the lower left corner of the cell. A distance of 30 at 60 degrees puts the text
  // about 15 to the right and 26 above it at scale 1.
  const textAttrs = {
    text: grades,
    position: polar(tableCells[rowIndex].points[1], 30 * scale, toRadian(60)),
    alignment: 'start' as const,
    verticalMode: VerticalMode.bottom,
    fontSize: 150 * scale,
  }
  return { contentData: tag, textAttrs }
}

// ----- the section -----

/** How many bars stand in the outermost rows at the left and at the bottom. */
export function getMAndN(entities: readonly Outline[]): { m: number; n: number } {
  // A bar is a shape of exactly two items that begins with an arc, a full circle in two halves.
  // Stirrups and other shapes drop out here.
  const centers = entities.flatMap(({ dataArray: [first, second, more] }) =>
    second && !more && first.type === 'arc' ? itemCenter(first) : [],
  )
  // Counts how many sorted places equal the smallest one. For 0, 0, 0, 200, 400 the first
  // different one has index 3, so three bars stand in the row. If all are equal the whole list
  // counts, and an empty list gives 1.
  const leading = (key: 'x' | 'y') => {
    const places = centers.map((center) => center[key]).sort((a, b) => a - b)
    const other = places.findIndex((place) => place - places[0] > 1e-6)
    return Math.max(1, other < 0 ? places.length : other)
  }
  return { m: leading('x'), n: leading('y') }
}

export function sectionOutline(size: SectionSize, { x, y }: Point): PolylineShape {
  if ('radius' in size) {
    const { radius } = size
    // Two such halves, there and back, close the circle.
    const half = (from: number, to: number) => arcItem({ x: x + from, y }, { x: x + to, y }, 0, 0, false, false, radius)
    return polylineShape([half(-radius, radius), half(radius, -radius)], true, LayerFuncEnum.PILLAR)
  }
  const [dx, dy] = [size.width / 2, size.height / 2]
  // From the upper left corner down and round. `createGraphicsText` finds the upper and the left
  // side by this order.
  const corners = [
    [-dx, dy],
    [-dx, -dy],
    [dx, -dy],
    [dx, dy],
  ]
  return polylineShape(
    itemsThrough(
      corners.map(([cx, cy]) => ({ x: x + cx, y: y + cy })),
      true,
    ),
    true,
    LayerFuncEnum.PILLAR,
  )
}

/** Ties between the bars that stand opposite each other, but for those in the corners. */
function innerLegs(bars: readonly Point[], bend: { radius: number; width: number }): PolylineShape[] {
  // Takes the lowest and the highest row of bars in one direction and sorts both along the other,
  // so that bars with the same index face each other.
  const legs = (key: 'x' | 'y', across: 'x' | 'y') => {
    // Without bars these become infinite, both rows stay empty, and no tie is drawn.
    const ends = [Math.min, Math.max].map((outermost) => outermost(...bars.map((bar) => bar[across])))
    const [low, high] = ends.map((end) =>
      bars.filter((bar) => Math.abs(bar[across] - end) < 1e-3).sort((a, b) => a[key] - b[key]),
    )
    // The corner bars are cut off the low row, hence `i + 1` in the high one. Four bars in each
    // row give two ties; a bar without a partner gets none.
    return low.slice(1, -1).flatMap((bar, i) => (high[i + 1] && tensionBar(bar, high[i + 1], bend)) || [])
  }
  return [...legs('x', 'y'), ...legs('y', 'x')]
}

// ----- the table -----

export interface PillarTableEntities {
  dimensions: Drawn[]
  mergedChartEntPink: Drawn[]
  mergedChartEntYellow: Drawn[]
  outLines: Drawn[]
  tableEnts: Drawn[]
  tableTagTexts: Drawn[]
  coluDeTexts: Drawn[]
  /** One list for each column. */
  structuresArr: Drawn[][]
  /**
   * One list for each column here too; it is empty where the stirrups find no room beside the
   * section.
   */
  tendonLayouts: Drawn[][]
}

/**
 * A column without a complete choice is named in one of the two lists, never in both.
 */
export interface ColumnTable extends PillarTableEntities {
  /** Numbers of columns for which there is no bar or no stirrup. */
  lacking: string[]
  /** Of those whose calculated values are missing. */
  unknown: string[]
}

const moved = <S extends PolylineShape>(shape: S, by: Point): S => ({
  ...shape,
  dataArray: transformItems(shape.dataArray, new Matrix().translate(by)),
})

/** Columns side by side, each with its section, its bars and its stirrups. */
export function drawPillarTableByData(
  columnInfo: readonly ColumnInfo[],
  elevationData: readonly ColumnElevationRow[],
  { drawing }: { drawing: DbDrawing },
  insertionPoint: Point,
  setting: DbColumnSetting,
): ColumnTable {
  // Records that share a column of the table are merged here, so all indexes below count table
  // columns, not records.
  const columns = tableColumns(columnInfo)
  const builder = new GeoDrawPillarTableByEmptyData(drawing, setting)
  const { leftTable, rightTables } = builder.initTable(RATIO, 0, insertionPoint, columns.length)
  const { XJCS, HTSZ } = setting
  const detail = new buildStructureClass({ drawing }, undefined, { HTSZ, XJCS })
  const table: ColumnTable = {
    ...{ dimensions: [], mergedChartEntPink: [], mergedChartEntYellow: [], outLines: [], tableTagTexts: [] },
    ...{ coluDeTexts: [], structuresArr: [], tendonLayouts: [], lacking: [], unknown: [] },
    tableEnts: tableParts(leftTable, drawing),
  }
  // The same index serves the cells of each column and the row names of the builder.
  const sectionRow = builder.rows.indexOf('section')
  const { scale } = builder

  columns.forEach((column, i) => {
    const empty = rightTables[i]
    const { center, width, height } = sectionCell(empty, sectionRow)
    // A column of unknown size becomes an outline without extent.
    const size = column.sectionSize ?? { width: 0, height: 0 }
    const [across, up] = 'radius' in size ? [2 * size.radius, 2 * size.radius] : [size.width, size.height]
    // The stirrups stand beside the section where there is room for both.
    const apart = across + ROOM_BETWEEN
    // A section 600 wide has its second picture 1300 further right; both together take 1900, so
    // the cell must be wider than 2600.
    const isBeside = apart + across < width - ROOM_BETWEEN
    // Letters are as large as the section leaves room, and a high one stands lower in its cell.
    const room = Math.min((height - up - ROOM_BELOW) / 3, (width - across) / 3)
    // The lower limit is applied last and wins over the room, so letters stay readable in a tight
    // cell.
    const letters = Math.max(LEAST_LETTERS * scale, Math.min(LETTERS * scale, room))
    // The distance from one line of text to the next: a letter height and a gap of a third.
    const row = (letters * 4) / 3
    // Moves the section down by what it and three letter heights exceed the upper half of the
    // cell. With a height of 1000, letters of 200 and a cell of 2000 that is 500 + 600 - 1000 =
    // 100.
    const lower = 'radius' in size ? 0 : Math.max(0, up / 2 + 3 * letters - height / 2)
    // Section and stirrups together are centred, but `LETTERS / 2` further right to leave space
    // for the text on the left. For a width of 600 the section moves by 150 - 650 = -500 and its
    // stirrups end up at 800.
    const outline = sectionOutline(size, add(center, { x: isBeside ? LETTERS / 2 - apart / 2 : 0, y: -lower }))
    const { structures, dimensions } = detail.buildStructure(outline)
    const bars = structures.flatMap((shape) => barCenter(shape) ?? [])
    // In a round section the bars count as one ring. `around` also tells the steps below to leave
    // out ties and texts.
    const count: BarCount = 'radius' in size ? { m: 1, n: 1, around: bars.length } : getMAndN(structures)
    // The tie runs round the bar along its own centre line, hence half of its width is added.
    const bend = { radius: HTSZ.LR_LineWeight + HTSZ.stirrupLineWeight / 2, width: HTSZ.stirrupLineWeight }
    const legs = count.around ? [] : innerLegs(bars, bend)

    const { isKnown } = column
    // A choice needs the calculated values and at least one drawn bar to count.
    const canChoose = isKnown && bars.length > 0
    const chosen = canChoose ? chooseBars(column, count, XJCS) : undefined
    const hoop = canChoose ? chooseStirrup(column, count, XJCS) : undefined
    const { contentData, textAttrs } = createTagAndTagText(
      { tag: column.tag, elevation: column.floor },
      { tableCells: cellsOf(empty) },
      sectionRow,
      elevationData,
      scale,
    )
    // A column with values but without a drawn bar counts as lacking. Without a number it is named
    // by its position, starting from 1.
    if (!chosen || !hoop) table[isKnown ? 'lacking' : 'unknown'].push(contentData || String(i + 1))
    const texts = {
      ...{ section: '', number: contentData, elevation: column.elevation },
      ...{ bars: chosen?.text ?? NO_CHOICE, hoop: hoop ?? NO_CHOICE },
    }
    // Only the content of the cell is replaced; the other attributes come from the empty table.
    const cells = empty.cells.map(([cell], row) => [
      { ...cell, contents: [{ ...cell.contents[0], content: deltaOf(texts[builder.rows[row]]) }] },
    ])
    // `tableParts` gives the lines first and the texts after them, which the two pushes below
    // depend on.
    const [line, ...written] = tableParts({ ...empty, cells }, drawing)
    const { text, ...place } = textAttrs

    table.tableEnts.push(line)
    table.coluDeTexts.push(...written)
    table.tableTagTexts.push(textRecord(drawing, text, { ...place, layer: TAG_LAYER }))
    if (bars.length) table.outLines.push(outline)
    table.dimensions.push(...dimensions)
    table.structuresArr.push([...structures, ...legs])
    // What has no bar centre is a stirrup.
    const ties = structures.filter((shape) => !barCenter(shape))
    const shapes = isBeside ? makeTendonLayout(ties, { drawing }, { loftingLineWeight: HTSZ.stirrupLineWeight }) : []
    table.tendonLayouts.push([...shapes, ...(isBeside ? legs : [])].map((shape) => moved(shape, { x: apart, y: 0 })))
    // Section, stirrups and cell texts are in their lists by now, so a column without a choice
    // still appears; it just gets no bar texts around its section.
    if (!chosen || count.around) return
    const { alongB, alongH, corner, sign } = chosen
    // The two bars at the ends of a row belong to the corners: five bars in a row leave three for
    // this text.
    const beside = (diameter: number | undefined, all: number) =>
      diameter ? `${all - 2}${sign}${diameter}` : undefined
    // `n` counts the bottom row and so goes with the bars along the width, `m` the left row with
    // those along the height.
    const [inCorners, above, atSide] = [`4${sign}${corner}`, beside(alongB, count.n), beside(alongH, count.m)]
    // The first argument is always a text, so `first` is the upper one. Without bars along the
    // width the corner bars take that place.
    const [first, ...others] = createGraphicsText(outline, drawing, above ?? inCorners, atSide, letters)
    // With two texts above the section, the corner bars go one line higher. Raising the outline
    // lets `createGraphicsText` place them as usual.
    const higher = { dataArray: moved(outline, { x: 0, y: row }).dataArray }
    const ofCorners = above ? createGraphicsText(higher, drawing, inCorners, undefined, letters) : [first]
    table.mergedChartEntYellow.push(...(above ? [first] : []), ...others)
    table.mergedChartEntPink.push(...ofCorners.map((text) => ({ ...text, color: PINK })))
  })
  return table
}

/**
 * Free width between a section and its stirrups, and also the least that must remain of the cell
 * besides the two.
 */
const ROOM_BETWEEN = 700
/** Of the dimensions beneath a section, and of the grades in the corner of its cell. */
const ROOM_BELOW = 520
/**
 * At scale 1, a third of the full height.
 */
const LEAST_LETTERS = 100

/** Corners of each cell from the upper left one down. */
function cellsOf(table: PillarTable) {
  // There is one more edge than there are rows, so each cell spans from its edge to the next.
  // `pointOf` turns the offsets within the table into points of the drawing.
  const edges = rowEdges(table)
  return edges.slice(1).map((bottom, i) => ({
    points: [
      [0, edges[i]],
      [0, bottom],
      [table.width, bottom],
      [table.width, edges[i]],
    ].map(([x, y]) => pointOf(table, x, y)),
  }))
}

function sectionCell(table: PillarTable, row: number): { center: Point; width: number; height: number } {
  // Upper left, lower left and lower right corner: the first and the last form the diagonal, the
  // first two the height.
  const [corner, below, opposite] = cellsOf(table)[row].points
  return { center: midPoint(corner, opposite), width: table.width, height: distance(corner, below) }
}

/** In the order in which they lie on each other. */
export const entitiesOf = (table: PillarTableEntities): Drawn[] => [
  ...table.dimensions,
  ...table.mergedChartEntPink,
  ...table.mergedChartEntYellow,
  ...table.outLines,
  ...table.tableEnts,
  ...table.tableTagTexts,
  ...table.coluDeTexts,
  ...table.structuresArr.flat(),
  ...table.tendonLayouts.flat(),
]

/** Everything on its layer, in the step of the command, which turns it by an angle afterwards. */
export function updatePillarTableEntsByData(
  table: PillarTableEntities,
  transaction: BatchRequestTransaction,
  drawing: DbDrawing,
  angle = 0,
): DbEntity[] {
  const { tableEnts, coluDeTexts, dimensions } = table
  // Lines and cell texts get their layers from the table's own routine. They are therefore emptied
  // out of the list below, or they would be queued twice.
  const lines = GeoDrawPillarTableByEmptyData.updatePillarTableLayer(
    [...tableEnts, ...coluDeTexts],
    drawing,
    transaction,
  )
  // The dimension style is queued only if there are dimensions to use it.
  const styleId = dimensions.length ? queueStructureDimensionStyle(transaction).selId : undefined
  const details = queueDrawn(
    transaction,
    entitiesOf({
      ...table,
      ...{ tableEnts: [], coluDeTexts: [] },
      dimensions: dimensions.map((dimension) => ({
        ...dimension,
        styleId,
        ...(angle && { readAxis: toDegree(angle) }),
      })),
    }),
  )
  // Both groups are returned, so that the caller can turn the complete table.
  return [...lines, ...details]
}

// ----- numbers in the plan -----

export const LeadLineShapeEnum = {
  NOLINE: 'NOLINE',
  SLANTING_LINE: 'SLANTING_LINE',
  FOLDED_LINE: 'FOLDED_LINE',
} as const
export type LeadLineShape = keyof typeof LeadLineShapeEnum

/** The parts of a number with each kind of line. The point that it names is the origin. */
export function prepareDim(drawing: DbDrawing): Record<LeadLineShape, Drawn[]> {
  // All offsets and the letter height grow with this scale, so the shape of a number stays the
  // same at each drawing ratio.
  const scale = letterScale(drawing)
  const at = (x: number, y: number) => ({ x: x * scale, y: y * scale })
  // The text stays empty here; `columnReviews` fills in the number of the column.
  const text = (x: number, y: number) =>
    textRecord(drawing, '', { position: at(x, y), fontSize: LETTERS * scale, layer: LayerFuncEnum.PUB_TEXT })
  const line = (...corners: [number, number][]): Drawn =>
    polylineShape(itemsThrough(corners.map(([x, y]) => at(x, y))), false, LayerFuncEnum.PUB_TEXT)
  // The text begins 35 to the right of the bend and 50 above it, so it stands on the horizontal
  // part of the folded line.
  return {
    NOLINE: [text(0, 0)],
    SLANTING_LINE: [line([0, 0], [400, 400]), text(435, 450)],
    FOLDED_LINE: [line([0, 0], [400, 400], [1200, 400]), text(435, 450)],
  }
}

/** The numbers of columns beside them in the plan, each once, along axes that are turned by the angle. */
export function columnReviews(
  columns: readonly (ColumnInfo & { place?: Point; outline?: readonly Point[] })[],
  drawing: DbDrawing,
  angle = 0,
  shape: LeadLineShape = 'FOLDED_LINE',
): Drawn[] {
  const parts = prepareDim(drawing)[shape]
  // The place is the key, so a column that goes through several floors is numbered once, with the
  // tag of its last record. Records without a number or a place are left out.
  const numbered = new Map(
    columns.flatMap((one) => (one.tag && one.place ? [[`${one.place.x} ${one.place.y}`, one]] : [])),
  )
  // The upper right direction as the turned axes see it.
  const towards = rotateVector({ x: 1, y: 1 }, angle)
  return [...numbered.values()].flatMap(({ tag = '', place = { x: 0, y: 0 }, sectionSize: size, outline = [] }) => {
    const isRound = size && 'radius' in size
    // Half the extent on both axes. Without a size it is zero, and without an outline the number
    // then starts at the place itself.
    const half = !size ? [0, 0] : isRound ? [size.radius, size.radius] : [size.width / 2, size.height / 2]
    const reach = rotateVector({ x: half[0], y: half[1] }, angle)
    // Sorted by how far each corner lies in that direction, farthest first. An empty outline
    // leaves this undefined.
    const [farthest] = outline.toSorted((a, b) => dot(sub(b, a), towards))
    // For a circle `reach` points to the corner of the square around it. Shortened by the square
    // root of one half it ends on the circle: a radius of 500 gives about 354 on each axis.
    const corner = isRound ? along(place, reach, Math.SQRT1_2) : (farthest ?? add(place, reach))
    // The parts are drawn around the origin, so they are turned there before they move to the
    // corner.
    const matrix = motionMatrix([{ rotate: angle, base: { x: 0, y: 0 } }, { translate: corner }])
    // A text carries its own position and rotation in degrees, so both are set by hand; a line is
    // transformed through its items.
    return parts.map((part) =>
      part.typeName === ObjectNameEnum.MultiText
        ? {
            ...{ ...part, delta: deltaOf(tag), rotate: toDegree(angle) },
            position: add(rotateVector(part.position, angle), corner),
          }
        : { ...part, dataArray: transformItems((part as PolylineShape).dataArray, matrix) },
    )
  })
}
