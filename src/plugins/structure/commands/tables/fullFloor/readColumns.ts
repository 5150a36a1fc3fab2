import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { centerPos, countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { distance, dot, midPoint, pointTowards, polar, samePoint, sub } from '#geometry/base/vec.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import { segmentDistance } from '#geometry/line/linePairs.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import { LayerFuncEnum } from '../../../names.ts'
import { getLayerAttrsByType } from '../../../settings/layers.ts'
import { getColumnLayerSetting, layerNames } from '../../../settings/settings.ts'
import { corners } from '../../bars/ties.ts'
import { columnOutline, isColumn } from '../../columns/columnTest.ts'
import { contentOf } from '../fillColumnTable.ts'
import { type ColumnInfo, type SectionSize, sizeEqual } from '../records.ts'

type Values = Partial<Pick<ColumnInfo, 'barB' | 'barH' | 'filletBar' | 'leastFillet' | 'SC_hoop' | 'ARC' | 'hoop'>>

const NUMBER = String.raw`(\d+(?:\.\d+)?)`
const forms: readonly [RegExp, (...found: string[]) => Values][] = [
  [new RegExp(`^\\(${NUMBER}\\)$`), (ARC) => ({ ARC })],
  [new RegExp(`^G${NUMBER}-${NUMBER}$`), (close, wide) => ({ hoop: `${close}-${wide}` })],
  [new RegExp(`^SC${NUMBER}$`), (SC_hoop) => ({ SC_hoop })],
  [new RegExp(`^${NUMBER}-${NUMBER}$`), (barB, barH) => ({ barB, barH })],
  [new RegExp(`^${NUMBER}$`), (filletBar) => ({ filletBar })],
]

/** The greater of each number: a column has to bear all that is said of it. */
function greater(one: string, other: string): string {
  const numbers = other.split('-')
  return one
    .split('-')
    .map((own, i) => (Number(numbers[i]) > Number(own) ? numbers[i] : own))
    .join('-')
}

/** Adds to the first values what others ask for, and answers whether they differ. */
function addTo(values: Values, { leastFillet, ...more }: Values): boolean {
  let differs = false
  const fillets = [values.leastFillet ?? values.filletBar, leastFillet ?? more.filletBar].flatMap((one) => one ?? [])
  for (const [key, value] of Object.entries(more) as [keyof typeof more, string][]) {
    const known = values[key]
    // How much of a column is used tells nothing of its steel.
    differs ||= known !== undefined && known !== value && key !== 'ARC'
    values[key] = known === undefined ? value : greater(known, value)
  }
  const least = Math.min(...fillets.map(Number))
  if (least < Number(values.filletBar)) values.leastFillet = String(least)
  return differs
}

/** What a text of a calculation drawing says of its column; a text may have several lines. */
export function valuesOf(text: string): Values {
  const values: Values = {}
  for (const word of text.split(/\s+/))
    for (const [form, read] of forms) {
      const match = form.exec(word)
      if (match) addTo(values, read(...match.slice(1)))
    }
  return values
}

const NO_VALUES = { barB: '0', barH: '0', filletBar: '0', SC_hoop: '0', ARC: '0', hoop: '0-0' }

export interface ReadColumn extends ColumnInfo {
  /** In the drawing it was read from. */
  place: Point
  outline: readonly Point[]
}

// ----- texts -----

interface Line {
  /** From where it begins to where it ends, a little within its upper and its lower edge. */
  edges: [start: Point, end: Point][]
  /** The way in which it is written. */
  along: Point
  /** The height of its letters. */
  letter: number
  values: Values
}

/** A text begins where it was placed: one that is centred in its middle. */
function lineOf(text: DbBaseText): Line | undefined {
  const values = valuesOf(contentOf(text))
  if (!Object.keys(values).length) return undefined
  const { leftTop, rightTop, leftBottom, rightBottom } = text.getTextAreaAroundPoints()
  const height = distance(leftTop, leftBottom)
  const letter = Math.min(text.getFontSize(), height) || 1
  // Feet of letters may stand on a column.
  const sides = [letter / 8, height - letter / 8].map((down) => [
    pointTowards(leftTop, leftBottom, down),
    pointTowards(rightTop, rightBottom, down),
  ])
  const edges = sides.flatMap(([left, right]): Line['edges'] => {
    const { alignment } = text.attrs
    if (alignment === 'end') return [[right, left]]
    const middle = midPoint(left, right)
    if (alignment !== 'middle') return [[left, right]]
    return [left, right].map((end): [Point, Point] => [middle, end])
  })
  const along = polar({ x: 0, y: 0 }, 1, toRadian(text.getAngle()))
  return { edges, along, letter, values }
}

const topOf = ({ edges }: Line): Point => edges[0][0]
const bottomOf = ({ edges }: Line): Point => edges[edges.length - 1][0]

/** How far the second point lies ahead of the first in the way of a line, and how far below it. */
function steps({ along }: Line, from: Point, to: Point): { ahead: number; down: number } {
  const way = sub(to, from)
  return { ahead: dot(way, along), down: way.x * along.y - way.y * along.x }
}

const isParallel = (a: Line, b: Line): boolean => dot(a.along, b.along) > 0.999

/** Where books were merged, what each of them says of a column lies on what the others say. */
function liesOn(one: Line, other: Line): boolean {
  const { ahead, down } = steps(one, topOf(one), topOf(other))
  return isParallel(one, other) && Math.hypot(ahead, down) < one.letter / 4
}

interface TextGroup {
  /** From above to below. */
  lines: Line[]
  values: Values
  /** Two lines say something else of the same. */
  differs: boolean
}

/** In heights of a letter: a beam may run between the lines of a column. */
const [MOST_GAP, MOST_INDENT] = [2.5, 0.1]

function isBelow(line: Line, { lines }: TextGroup): boolean {
  const last = lines[lines.length - 1]
  const { ahead, down } = steps(line, bottomOf(last), topOf(line))
  const isNear = Math.abs(down) < MOST_GAP * line.letter && Math.abs(ahead) < MOST_INDENT * line.letter
  return isNear && isParallel(last, line)
}

function join(group: TextGroup, { lines, values, differs }: TextGroup): void {
  group.lines.push(...lines)
  group.differs = addTo(group.values, values) || differs || group.differs
}

/** What calculation says of a column stands in lines below each other, each value once. */
function textGroups(lines: readonly Line[]): TextGroup[] {
  const groups: TextGroup[] = []
  const repeats = new Map<TextGroup, TextGroup>()
  const height = (line: Line) => -steps(line, { x: 0, y: 0 }, topOf(line)).down
  for (const line of lines.toSorted((a, b) => height(b) - height(a))) {
    const own = { lines: [line], values: { ...line.values }, differs: false }
    const twin = groups.find(({ lines: known }) => known.some((one) => liesOn(one, line)))
    const above = twin ? [] : groups.filter((group) => isBelow(line, group))
    const group = twin ?? above.find(({ values }) => !Object.keys(line.values).some((key) => key in values))
    if (group) join(group, own)
    else {
      groups.push(own)
      if (above.length) repeats.set(own, above[above.length - 1])
    }
  }
  // What stands alone below the texts of a column begins no other one's: a note has taken its place among them.
  const isRest = (group: TextGroup) => group.lines.length === 1 && repeats.has(group)
  for (const group of groups.toReversed()) if (isRest(group)) join(repeats.get(group) as TextGroup, group)
  return groups.filter((group) => !isRest(group))
}

// ----- columns -----

interface Column {
  box: Bbox
  outline: readonly Point[]
  /** Of a column that is neither round nor a rectangle there is only the outline. */
  size?: { radius: number } | { sides: readonly [along: Point, length: number][] }
  groups: TextGroup[]
}

function columnAt(entity: DbEntity): Column | undefined {
  const found = columnOutline(entity)
  if (!found || found.points.length < 3) return undefined
  const { circle, items, points } = found
  const column = { box: countPointsBbox(points), outline: points, groups: [] }
  if (circle) {
    const { center, radius } = circle
    const round = Array.from({ length: CORNERS }, (_, i) => polar(center, radius, (2 * Math.PI * i) / CORNERS))
    return { ...column, outline: round, size: { radius: Math.round(radius) } }
  }
  const outline = corners(points)
  const [a, b, c, d] = outline
  const isRectangle =
    outline.length === 4 &&
    items.every(({ type }) => type !== 'arc') &&
    Math.abs(distance(a, c) - distance(b, d)) < SKEW &&
    Math.abs(distance(a, b) - distance(c, d)) < SKEW
  if (!isRectangle) return column
  const sideTo = (end: Point): [Point, number] => [sub(end, b), distance(end, b)]
  return { ...column, outline, size: { sides: [sideTo(a), sideTo(c)] } }
}
/** Of what stands for a circle. */
const CORNERS = 24
/** Millimetres by which a rectangle may be drawn askew. */
const SKEW = 1

/** B is the side along the texts. Of a column that stands askew to them nobody knows which that is. */
function sectionOf({ size, groups }: Column, usual: Point): { size?: SectionSize; isAskew: boolean } {
  if (!size || 'radius' in size) return { size, isAskew: false }
  const along = groups[0]?.lines[0].along ?? usual
  const [first, second] = size.sides.map(([way, length]) => ({ length, turn: Math.abs(dot(way, along)) / length }))
  const [width, height] = first.turn > second.turn ? [first, second] : [second, first]
  const isAskew = width.turn - height.turn < ASKEW
  return { size: { width: Math.round(width.length), height: Math.round(height.length) }, isAskew }
}
/** Of the cosines of both sides; four degrees from the middle. */
const ASKEW = 0.1

/** Between the nearest edges. */
function gap(a: Bbox, b: Bbox): number {
  const dx = Math.max(a.minX - b.maxX, b.minX - a.maxX, 0)
  const dy = Math.max(a.minY - b.maxY, b.minY - a.maxY, 0)
  return Math.hypot(dx, dy)
}

const longest = ({ minX, maxX, minY, maxY }: Bbox) => Math.max(maxX - minX, maxY - minY)

const sidesOf = ({ outline }: Column): [Point, Point][] =>
  outline.map((start, i) => [start, outline[(i + 1) % outline.length]])

function awayFrom(column: Column, point: Point): number {
  if (pointInPolygon(point, column.outline)) return 0
  return Math.min(...sidesOf(column).map(([start, end]) => distanceToSegment(start, end, point)))
}

/** A long text reaches the next column, but doesn't belong to it. */
const isRunOver = (column: Column, edges: Line['edges']): boolean =>
  edges.some(
    ([start, end]) =>
      pointInPolygon(end, column.outline) || sidesOf(column).some(([a, b]) => segmentDistance(a, b, start, end) === 0),
  )

/** Whether all of a column lies in the way of the texts, by a millimetre or more, wherever they end. */
const isAhead = ({ outline }: Column, edges: Line['edges']): boolean =>
  edges.every(([start, end]) =>
    outline.every((point) => dot(sub(point, start), sub(end, start)) > distance(start, end)),
  )

/** The column at which the texts begin. */
function columnOf({ lines }: TextGroup, columns: readonly Column[]): Column | undefined {
  const edges = lines.flatMap((line) => line.edges)
  const starts = edges.map(([start]) => start)
  const box = countPointsBbox(starts)
  const letter = Math.max(...lines.map((line) => line.letter))
  const near = columns
    .filter((column) => gap(column.box, box) <= Math.max(longest(column.box), 2 * letter))
    .map((column) => {
      const away = starts.map((start) => awayFrom(column, start))
      const nearest = Math.min(...away)
      // High texts reach down to the next column, and one of their lines may be as near to that.
      const mean = away.reduce((sum, one) => sum + one, 0) / away.length
      const factor = isAhead(column, edges) ? 2 : 1
      return { column, away: factor * (nearest + mean / 4), isCovered: nearest > 0 && isRunOver(column, edges) }
    })
  near.sort((a, b) => Number(a.isCovered) - Number(b.isCovered) || a.away - b.away)
  return near[0]?.column
}

export const columnLayers = (drawing: DbDrawing): string[] => [
  ...layerNames(getColumnLayerSetting(drawing).properties.calculateBookLayer.columnOutline),
  getLayerAttrsByType(LayerFuncEnum.PILLAR, drawing).name as string,
]

export interface ReadFloor {
  columns: ReadColumn[]
  /** Those of other shapes: their sections can't be told by sizes. */
  odd: DbEntity[]
  /** How many calculated texts stand at no column. */
  stray: number
}

/**
 * The columns of one floor with what the texts beside them say. Places count from the base point, so that floors which
 * are drawn side by side lie on each other.
 */
export function getColumnInfoBySelect(
  selection: readonly DbEntity[],
  basePoint: Point,
  drawing: DbDrawing,
  elevation: string,
): ReadFloor {
  const layers = columnLayers(drawing)
  const odd: DbEntity[] = []
  const columns = selection.flatMap((entity) => {
    const column = isColumn(entity, { layers }) ? columnAt(entity) : undefined
    if (column && !column.size) odd.push(entity)
    return column ?? []
  })
  const texts = selection.filter((entity): entity is DbBaseText => entity.isText)
  const textLayers = new Set(layerNames(getColumnLayerSetting(drawing).properties.calculateBookLayer.colText))
  const calculated = texts.filter((text) => textLayers.has(text.layer?.name ?? ''))
  const groups = textGroups((calculated.length ? calculated : texts).flatMap((text) => lineOf(text) ?? []))
  let stray = 0
  for (const group of groups) {
    // Also a column that isn't taken keeps what is said of it to itself.
    const column = columnOf(group, columns)
    const isOn = ({ box }: Column) => column && samePoint(centerPos(box), centerPos(column.box), longest(box) / 4)
    if (!column && calculated.length) stray += group.lines.length
    // A book that was merged with an earlier one may have given the column another size.
    for (const one of columns.filter(isOn)) one.groups.push(group)
  }
  const usual = groups[0]?.lines[0].along ?? { x: 1, y: 0 }
  const read: ReadColumn[] = []
  for (const column of columns) {
    const { size, isAskew } = sectionOf(column, usual)
    const place = centerPos(column.box)
    const isKnown = read.some((one) => samePoint(one.place, place, 1) && sizeEqual(one.sectionSize, size))
    if (!size || isKnown) continue
    const values: Values = {}
    const differing = column.groups.map((group) => addTo(values, group.values) || group.differs)
    const { barB = '0', barH = '0' } = values
    const sides = isAskew && { barB: greater(barB, barH), barH: greater(barH, barB) }
    const isDisputed = differing.includes(true) || (isAskew && barB !== barH)
    read.push({
      ...{ elevation, sectionSize: size, center: sub(place, basePoint), place, outline: column.outline },
      ...{ ...NO_VALUES, ...values, ...sides, ...(isDisputed && { isDisputed }) },
    })
  }
  return { columns: read, odd, stray }
}
