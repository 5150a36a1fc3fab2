import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { type DbPolyline, isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import {
  bboxContain,
  centerPos,
  expandBbox,
  getBboxFromPoints,
  isPointInBbox,
  mergeBboxArray,
} from '#geometry/base/bboxMath.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { distanceToLine, footRatio } from '#geometry/line/lineMath.ts'
import { lineItem } from '#geometry/polyline/items.ts'
import { enclosedArea } from '#geometry/polyline/area.ts'
import { offsetTowards } from '#geometry/polyline/offset.ts'
import { itemBox, itemLength } from '#geometry/polyline/segments.ts'
import { SeismicGrade } from '../../names.ts'
import type { WallPillarSetting } from '../../settings/defaults.ts'
import {
  getDiameterByArea,
  getFcByConcreteGrade,
  getFyvByReinforcementGrade,
  getRatioBydiameterAndDist,
  getSymbolByType,
  type StirrupChoice,
} from '../bars/grades.ts'
import { closedOutline } from '../bars/outlines/outlinesJig.ts'
import { getPointAboutPolyline } from '../bars/ties.ts'
import { byAxes, itemsInto, type OwnAxes, pointInto, pointOutOf, QUARTER, WORLD } from '../../shared/ownAxes.ts'
import { boxAlong } from '../columns/columnTest.ts'
import { type Cell, extractCellsInLines, extractTurnedCells, segmentsOf } from '../tools/centering/cells.ts'

/** Units of the drawing: less than that is rounding. */
const SAME = 1e-3
const isClose = (a: number, b: number) => Math.abs(a - b) < SAME

/** Where no bar or stirrup is large enough. */
export const NO_CHOICE = '—'

/** The table of one column: a polyline along all its lines, or what lies between single ones. */
export interface TableShape {
  /** In which its rows are level, and its lines and its box are given; without them those of the drawing. */
  axes?: OwnAxes
  /** Of which it is drawn. */
  entity?: DbEntity
  dataArray(): readonly PolylineItem[]
  bbox(): Bbox
}

/** The section of a wall column in its table. */
export interface WallColumnRecord {
  table: TableShape
  /** A polyline, a rectangle, a circle or a pillar. */
  outline: DbEntity
  reinforcement: DbPolyline[]
  stirrup: DbPolyline[]
}
export interface LayerNameSets {
  outlineLayerNames: ReadonlySet<string>
  reinforcementLayerNames: ReadonlySet<string>
  stirrupLayerNames: ReadonlySet<string>
}

/** Tables without an outline have nothing to tell; of `bare` ones the outline has no bars or no stirrups yet. */
export function getWallColumnInfo(
  tables: readonly TableShape[],
  drawn: readonly DbEntity[],
  { outlineLayerNames, reinforcementLayerNames, stirrupLayerNames }: LayerNameSets,
): { records: WallColumnRecord[]; bare: number } {
  let bare = 0
  const records = tables.flatMap((table) => {
    const { axes, entity } = table
    const within = (outer: Bbox, layers: ReadonlySet<string>) =>
      drawn.filter(
        (one) => one !== entity && layers.has(one.layer?.name ?? '') && bboxContain(outer, boxAlong(axes, one)),
      )
    const outline = within(table.bbox(), outlineLayerNames).find((one) => closedOutline(one))
    const around = outline && expandBbox(boxAlong(axes, outline), SAME)
    const reinforcement = around ? within(around, reinforcementLayerNames).filter(isDbPolyline) : []
    const stirrup = around ? within(around, stirrupLayerNames).filter(isDbPolyline) : []
    if (!outline) return []
    if (reinforcement.length && stirrup.length) return [{ table, outline, reinforcement, stirrup }]
    bare++
    return []
  })
  return { records, bare }
}

/** Cells above each other are a table of their own, as wide as they are. */
function stackedTables(cells: readonly Cell[]): TableShape[] {
  const stacks: Bbox[][] = []
  for (const cell of cells.map(getBboxFromPoints).sort((a, b) => a.minY - b.minY)) {
    const isBelow = ({ minX, maxX, maxY }: Bbox) =>
      isClose(minX, cell.minX) && isClose(maxX, cell.maxX) && isClose(maxY, cell.minY)
    const stack = stacks.find((one) => isBelow(one[one.length - 1]))
    if (stack) stack.push(cell)
    else stacks.push([cell])
  }
  return stacks.map((stack) => {
    const box = mergeBboxArray(stack)
    const { minX, minY, maxX, maxY } = box
    const level = (y: number) => lineItem({ x: minX, y }, { x: maxX, y })
    const items = [
      lineItem({ x: minX, y: minY }, { x: minX, y: maxY }),
      ...[minY, ...stack.map((cell) => cell.maxY)].map(level),
    ]
    return { dataArray: () => items, bbox: () => box }
  })
}

/** Whether its lowest rows are for texts, and a higher one for the section. */
function isUpright(table: TableShape): boolean {
  const { edges } = getInterSectPoints(table.dataArray()) ?? { edges: [] }
  const [lowest, ...others] = edges.slice(1).map((edge, i) => edge - edges[i])
  return others.some((height) => height > lowest + SAME)
}

/** A table may stand on any side: of the four ways to see it, that in which most of it is upright. */
function uprightTables(axes: OwnAxes, tablesAlong: (axes: OwnAxes) => TableShape[]): TableShape[] {
  const seen = [0, 1, -1, 2].map((quarters) => tablesAlong({ ...axes, angle: axes.angle + quarters * QUARTER }))
  const counts = seen.map((tables) => tables.filter(isUpright).length)
  return seen[counts.indexOf(Math.max(...counts))]
}

function tableOf(entity: DbPolyline): TableShape[] {
  const items = entity.dataArray()
  const [first] = byAxes(segmentsOf(entity))
  if (!first) return [entity]
  return uprightTables(first.axes, (axes) => {
    if (!axes.angle) return [{ entity, dataArray: () => items, bbox: () => entity.bbox() }]
    const own = itemsInto(axes, items)
    return [{ axes, entity, dataArray: () => own, bbox: () => mergeBboxArray(own.map(itemBox)) }]
  })
}

/** Polylines are tables by themselves, unless they only frame a table that is drawn with single lines. */
export function tablesIn(picked: readonly DbEntity[]): TableShape[] {
  const polylines = picked.filter(isDbPolyline)
  const lines = picked.filter(isDbLine)
  if (!lines.length) return polylines.flatMap(tableOf)
  const isWhole = (one: DbPolyline) => extractTurnedCells(segmentsOf(one)).length > 1
  const others = polylines.filter((one) => !isWhole(one))
  return [
    ...polylines.filter(isWhole).flatMap(tableOf),
    ...byAxes([...lines, ...others].flatMap(segmentsOf)).flatMap((drawn) =>
      uprightTables(drawn.axes, (axes) => {
        const along = drawn.lines.map(({ p1, p2 }) => ({ p1: pointInto(axes, p1), p2: pointInto(axes, p2) }))
        return stackedTables(extractCellsInLines(along)).map((table) => ({ ...table, axes }))
      }),
    ),
  ]
}

// ----- longitudinal bars -----

export const EdgeMemberShapeEnum = { S1: 'S1' } as const
export const EdgeMemberTypeEnum = { CONSTRUCTION: 'CONSTRUCTION' } as const

const { SPECIAL_LEVEL_1, LEVEL_1, LEVEL_2, LEVEL_3, LEVEL_4, NON_SEISMIC } = SeismicGrade
const leastRatios: Readonly<Record<SeismicGrade, number>> = {
  [SPECIAL_LEVEL_1]: 0.012,
  [LEVEL_1]: 0.01,
  [LEVEL_2]: 0.008,
  [LEVEL_3]: 0.006,
  [LEVEL_4]: 0.005,
  [NON_SEISMIC]: 0.005,
}
/** The same for every shape and type. */
export const getRatioMapByOutlineShapeAndType = (_shape: string, _type: string) => leastRatios

const GREATEST_RATIO = 0.05
const LEAST_BAR = 12

type Parameters = Pick<WallPillarSetting, 'JSSZ' | 'XJCS' | 'HTSZ'>

/** Of the section; nothing for a grade that there isn't. */
export function getReinforcementRatio({ seismicGrade, reinforcementRatio }: Parameters['JSSZ']): number | undefined {
  const ratios = getRatioMapByOutlineShapeAndType(EdgeMemberShapeEnum.S1, EdgeMemberTypeEnum.CONSTRUCTION)
  const least = Object.hasOwn(ratios, seismicGrade) ? ratios[seismicGrade] : undefined
  return least && Math.min(GREATEST_RATIO, Math.max(least, reinforcementRatio / 100))
}

interface Section {
  dataArray: readonly PolylineItem[]
}

/** Number, grade and diameter of the bars, as "12Φ16"; nothing when no bar is thick enough. */
export function getReinforcementInfo(outline: Section, count: number, settings: Parameters): string | undefined {
  const ratio = getReinforcementRatio(settings.JSSZ)
  const area = enclosedArea(outline.dataArray) / settings.HTSZ.detailScale ** 2
  const diameter = ratio && getDiameterByArea((ratio * area) / count)
  if (!diameter) return undefined
  return `${count}${getSymbolByType(settings.XJCS.reinforcementGrade)}${Math.max(diameter, LEAST_BAR)}`
}

// ----- stirrups -----

/** Within the stirrups, in square millimetres; 0 where they have no room. */
export function getOffsetArea({ dataArray }: Section, { HTSZ }: Pick<Parameters, 'HTSZ'>): number {
  const inset = HTSZ.protectionLayer + HTSZ.stirrupLineWeight
  const [core] = offsetTowards(dataArray, inset, getPointAboutPolyline({ dataArray }))
  return core ? enclosedArea(core) / HTSZ.detailScale ** 2 : 0
}

interface Stirrup extends Section {
  closed?: boolean
}

type Segment = readonly [Point, Point]
const longestFirst = (a: Segment, b: Segment) => distance(...b) - distance(...a)

/** What of a leg no other one covers: in an L the stirrups of both arms run along its outer sides. */
function uncovered([start, end]: Segment, others: readonly Segment[], tolerance: number): number {
  const length = distance(start, end)
  const covers = others
    .filter((other) => other.every((point) => distanceToLine(start, end, point) < tolerance))
    .map((other) => other.map((point) => footRatio(start, end, point)).sort((a, b) => a - b))
    .sort(([a], [b]) => a - b)
  let [free, at] = [0, 0]
  for (const [from, to] of covers) {
    free += Math.max(0, Math.min(from, 1) - at)
    at = Math.min(1, Math.max(at, to))
  }
  return (free + 1 - at) * length
}

/** Of the stirrups as they are drawn, in millimetres. Hooks hold no concrete, and legs that lie on each other count once. */
export function getStirrupLength(stirrups: readonly Stirrup[], { HTSZ }: Pick<Parameters, 'HTSZ'>): number {
  let arcs = 0
  const legs: Segment[] = []
  for (const { dataArray, closed } of stirrups) {
    const [first, last] = [dataArray[0]?.startPoint, dataArray.at(-1)?.endPoint]
    if (!first || !last) continue
    const straight = dataArray.flatMap((item): Segment[] =>
      item.type === 'arc' ? [] : [[item.startPoint, item.endPoint]],
    )
    if (!closed && !samePoint(first, last, HTSZ.stirrupLineWeight)) {
      // A tie between two bars is as long as its straight part.
      legs.push(...straight.sort(longestFirst).slice(0, 1))
      continue
    }
    legs.push(...straight)
    if (!samePoint(first, last)) legs.push([last, first])
    for (const item of dataArray) if (item.type === 'arc') arcs += itemLength(item)
  }
  const drawn = legs.filter((leg) => distance(...leg) > 0)
  const along = drawn.reduce((sum, leg, i) => sum + uncovered(leg, drawn.slice(0, i), HTSZ.stirrupLineWeight), 0)
  return (arcs + along) / HTSZ.detailScale
}

/** As long as all legs would be with one at each bar: what is drawn beyond that makes no stirrup weaker. */
function usualStirrupLength({ minX, maxX, minY, maxY }: Bbox, { HTSZ, XJCS }: Parameters): number {
  const { protectionLayer: cover, stirrupLineWeight: width, detailScale: scale } = HTSZ
  const sides = [maxX - minX, maxY - minY].map((side) => side - 2 * cover)
  const [long, short] = [Math.max(...sides), Math.min(...sides)]
  const legs = (side: number, space: number) => Math.ceil(side / (space * scale) + 1)
  // The cover counts at both ends of a leg as well.
  const leg = (side: number) => side - 2 * cover - width
  return (legs(long, XJCS.wallLengthSpace) * leg(long) + legs(short, XJCS.wallThicknessSpace) * leg(short)) / scale
}

export interface StirrupInfo {
  text: string
  diameter: number
}

/** The weakest stirrup that is strong enough; nothing when none is, or when its steel has no known strength. */
export function getStirrupInfo(
  outline: Section & { box: Bbox },
  stirrups: readonly Stirrup[],
  settings: Parameters,
): StirrupInfo | undefined {
  const { JSSZ, XJCS } = settings
  const fc = getFcByConcreteGrade(JSSZ.concreteGrade)
  const fyv = getFyvByReinforcementGrade(XJCS.stirrupGradeL)
  const core = getOffsetArea(outline, settings)
  const length = Math.min(getStirrupLength(stirrups, settings), usualStirrupLength(outline.box, settings))
  if (!fc || !fyv || !core || length <= 0) return undefined
  // Each candidate by the strength of its own steel, where that is the weaker one.
  const gradeOf = ({ caliber }: StirrupChoice) =>
    caliber >= XJCS.stirrupDiameter ? XJCS.stirrupGradeH : XJCS.stirrupGradeL
  const strengthOf = (choice: StirrupChoice) => Math.min(fyv, getFyvByReinforcementGrade(gradeOf(choice)) ?? fyv)
  const force = (JSSZ.stirrupCharacteristic * fc * core) / length
  const choices = getRatioBydiameterAndDist(XJCS.stirrupDiameterList, XJCS.stirrupSpacing)
  const chosen = force >= 0 ? choices.find((choice) => choice.ratio > force / strengthOf(choice)) : undefined
  if (!chosen) return undefined
  const grade = gradeOf(chosen)
  return { text: `${getSymbolByType(grade)}${chosen.caliber}@${chosen.dist}`, diameter: chosen.caliber }
}

// ----- rows -----

export interface TableRows {
  /** From left to right. */
  span: [number, number]
  /** Heights of the lines, from the bottom up. */
  edges: number[]
}

/** The lines between the rows; nothing of a table that has none. */
export function getInterSectPoints(dataArray: readonly PolylineItem[]): TableRows | undefined {
  const lines = dataArray.flatMap((item): Segment[] => (item.type === 'line' ? [[item.startPoint, item.endPoint]] : []))
  const level = lines.filter(([a, b]) => distance(a, b) > SAME && isClose(a.y, b.y))
  const upright = lines.filter(([a, b]) => distance(a, b) > SAME && isClose(a.x, b.x)).sort(longestFirst)[0]
  if (!level.length || !upright) return undefined
  const [low, high] = upright.map(({ y }) => y).sort((a, b) => a - b)
  const heights = level
    .filter(([a, b]) => {
      const [left, right] = [Math.min(a.x, b.x), Math.max(a.x, b.x)]
      return upright[0].x >= left - SAME && upright[0].x <= right + SAME && a.y >= low - SAME && a.y <= high + SAME
    })
    .map(([a]) => a.y)
    .sort((a, b) => a - b)
  const edges = heights.filter((y, i) => !i || y - heights[i - 1] > SAME)
  const [first, second] = level[0].map(({ x }) => x)
  return edges.length > 1 ? { span: [Math.min(first, second), Math.max(first, second)], edges } : undefined
}

export interface TableText {
  /** In which the cell is given. */
  axes?: OwnAxes
  /** The content as JSON text. */
  delta: string
  position: Point
  alignment: 'middle'
  verticalMode: VerticalMode
  cell: Bbox
}

/** Puts texts into the rows that are as high as the lowest one, from the bottom up. An empty text leaves its row blank. */
export function createTableText({ span: [minX, maxX], edges }: TableRows, texts: readonly string[]): TableText[] {
  const [first, second] = edges
  const height = second - first
  const rows = edges.slice(1).flatMap((maxY, i) => {
    const minY = edges[i]
    return Math.abs(maxY - minY - height) <= SAME ? [{ minX, minY, maxX, maxY }] : []
  })
  return rows.slice(0, texts.length).flatMap((cell, i) => {
    if (!texts[i]) return []
    const look = { alignment: 'middle', verticalMode: VerticalMode.middle } as const
    return { delta: deltaOf(texts[i]), position: centerPos(cell), ...look, cell }
  })
}

/** Texts whose middle lies in the cell. */
export const textsIn = (cell: Bbox, texts: readonly DbEntity[], axes: OwnAxes = WORLD): DbEntity[] =>
  texts.filter((text) => isPointInBbox(cell, pointInto(axes, centerPos(text.bbox()))))

// ----- everything together -----

export interface FilledRows {
  number: boolean
  elevation: boolean
  reinforcement: boolean
  stirrup: boolean
}

/** What a reader sees of a text. */
export const contentOf = (text: DbEntity | undefined): string =>
  (text as (DbEntity & { getTextContent?(): string }) | undefined)?.getTextContent?.().trim() ?? ''

/** The number that a table has already: beside its section, or in the row of numbers. */
function ownNumber({ table }: WallColumnRecord, texts: readonly DbEntity[], layers: ReadonlySet<string>): string {
  const rows = getInterSectPoints(table.dataArray())
  const within = textsIn(table.bbox(), texts, table.axes)
  const fourth = rows && createTableText(rows, [' ', ' ', ' ', ' '])[3]
  const inRow = fourth ? textsIn(fourth.cell, within, table.axes) : []
  const others = within.filter((text) => layers.has(text.layer?.name ?? ''))
  return [...inRow, ...others].map(contentOf).find(Boolean) ?? ''
}

/** One for each table, and none twice among those that are counted. */
export function numbersOf(
  records: readonly WallColumnRecord[],
  texts: readonly DbEntity[],
  layers: ReadonlySet<string>,
): string[] {
  const own = records.map((record) => ownNumber(record, texts, layers))
  const taken = new Set(own)
  let count = 0
  return own.map((number) => {
    if (number) return number
    do count++
    while (taken.has(`GBZ${count}`))
    return `GBZ${count}`
  })
}

export interface TableInfo {
  tableText: TableText[]
  /** Numbers of columns for which there is no bar or no stirrup. */
  lacking: string[]
}

export function generateTableInfo(
  records: readonly WallColumnRecord[],
  numbers: readonly string[],
  wanted: FilledRows,
  settings: Parameters,
): TableInfo {
  const lacking = new Set<string>()
  const tableText = records.flatMap(({ table, outline, reinforcement, stirrup }, i) => {
    const rows = getInterSectPoints(table.dataArray())
    if (!rows) return []
    const { axes } = table
    const section = { dataArray: closedOutline(outline)?.dataArray ?? [], box: boxAlong(axes, outline) }
    const stirrups = stirrup.map((one) => ({ dataArray: one.dataArray(), closed: one.attrs.closed }))
    const chosen = (text: string | undefined) => {
      if (!text) lacking.add(numbers[i])
      return text ?? NO_CHOICE
    }
    return createTableText(rows, [
      wanted.stirrup ? chosen(getStirrupInfo(section, stirrups, settings)?.text) : '',
      wanted.reinforcement ? chosen(getReinforcementInfo(section, reinforcement.length, settings)) : '',
      wanted.elevation ? settings.HTSZ.wallPillarElevation : '',
      wanted.number ? numbers[i] : '',
    ]).map((text) => (axes ? { ...text, axes, position: pointOutOf(axes, text.position) } : text))
  })
  return { tableText, lacking: [...lacking] }
}
