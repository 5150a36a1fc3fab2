import type { DbEntity } from '#database/core/objects/entity.ts'
import { bboxArea, centerPos, getBboxFromPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { itemBox, itemLength } from '#geometry/polyline/segments.ts'
import { itemsInto, type OwnAxes, pointInto, pointOutOf, WORLD } from '../../../shared/ownAxes.ts'
import { levelled } from '../../bars/outlineDimensions.ts'
import { type ColumnOutline, columnOutline, turningPoints } from '../columnTest.ts'
import { nearestOnOutline } from '../numbers/findNumbers.ts'

/** A picked column. */
export interface ColumnItem {
  ids: string[]
  /** Along the axes in which rows and labels stand. */
  center: Point
  box: Bbox
  /** Along its own sides, however it is turned. */
  area: number
  width: number
  height: number
  /** Hatches have none. */
  outline?: ColumnOutline
}

/** Columns of one size, which share a number. */
export interface ColumnGroup {
  serialNumber: string
  count: number
  columns: ColumnItem[]
}

export type LabelPosition = 'top-right' | 'top-left' | 'bottom-right' | 'bottom-left'

export interface MergeParams {
  /** What stands at the end of a leader. */
  lineStyle: 'none' | 'dotSmall' | 'closedFilled'
  labelPosition: LabelPosition
  /** Of the letters. */
  drawingScale: number
  /** Of the distance between a column and its number. */
  outputScale: number
  /** Columns whose centres differ by less stand in one row. */
  coordinateTolerance: number
  type: 'outline' | 'fill'
  /** Names, joined by ",". */
  layer: string
  findBoxStyle: 'rectangle' | 'circle'
  findBoxColor: string
  prefix: string
  /** By which columns of one number may differ. */
  lengthTolerance: number
}

export const isRound = ({ outline }: ColumnItem): boolean => outline?.circle !== undefined

function boxIn(axes: OwnAxes, entity: DbEntity, outline?: ColumnOutline): Bbox {
  if (!axes.angle) return entity.bbox()
  return outline
    ? mergeBboxArray(itemsInto(axes, outline.items).map(itemBox))
    : getBboxFromPoints(entity.polygonBorder().map((point) => pointInto(axes, point)))
}

export function columnItem(entity: DbEntity, axes: OwnAxes = WORLD): ColumnItem {
  const outline = columnOutline(entity)
  const box = boxIn(axes, entity, outline)
  const own = outline ? levelled(outline.items).box : box
  return {
    ids: [entity.selId],
    center: centerPos(box),
    box,
    area: bboxArea(own),
    width: own.maxX - own.minX,
    height: own.maxY - own.minY,
    outline,
  }
}

/** Row by row from below, and in each row from left to right. */
export function inRows<T extends { center: Point }>(columns: readonly T[], tolerance: number): T[] {
  const rows: T[][] = []
  for (const column of columns.toSorted((a, b) => a.center.y - b.center.y)) {
    const row = rows.at(-1)
    if (row && column.center.y - row[0].center.y <= tolerance) row.push(column)
    else rows.push([column])
  }
  return rows.flatMap((row) => row.sort((a, b) => a.center.x - b.center.x))
}

export const numbered = (groups: readonly ColumnGroup[], prefix: string): ColumnGroup[] =>
  groups.map((group, i) => ({ ...group, serialNumber: `${prefix}${i + 1}` }))

function sidesOf({ outline }: ColumnItem): number[] {
  const items = outline?.items ?? []
  const ring = turningPoints(items)
  // A side that somebody has divided is one all the same.
  const sides = ring.map((point, i) => distance(point, ring[(i + 1) % ring.length]))
  const arcs = items.flatMap((item) => (item.type === 'arc' ? itemLength(item) : []))
  return [...sides, ...arcs].sort((a, b) => a - b)
}

/** The tolerance is for how exactly outlines are drawn: sizes that the dialog tells apart are different ones. */
function isLike(one: ColumnItem, other: ColumnItem, tolerance: number): boolean {
  const isNear = (a: number, b: number) => Math.abs(Math.round(a) - Math.round(b)) <= tolerance
  if (isRound(one) !== isRound(other) || !isNear(one.width, other.width) || !isNear(one.height, other.height))
    return false
  const [sides, others] = [sidesOf(one), sidesOf(other)]
  return sides.length === others.length && sides.every((side, i) => isNear(side, others[i]))
}

/** The smallest columns come first, and of equal ones the lowest. All of a group are like its first one. */
export function mergeColumns(
  columns: readonly ColumnItem[],
  {
    lengthTolerance,
    coordinateTolerance,
    prefix,
  }: Pick<MergeParams, 'lengthTolerance' | 'coordinateTolerance' | 'prefix'>,
): ColumnGroup[] {
  const placed = inRows(columns, coordinateTolerance)
  const groups: ColumnItem[][] = []
  // Rounding must not decide which of two equal columns is the smaller one.
  for (const column of placed.toSorted((a, b) => Math.round(a.area) - Math.round(b.area))) {
    const group = groups.find(([first]) => isLike(first, column, lengthTolerance))
    if (group) group.push(column)
    else groups.push([column])
  }
  const place = new Map(placed.map((column, i) => [column, i]))
  const found = groups.map((group) => {
    const inPlace = group.toSorted((a, b) => (place.get(a) ?? 0) - (place.get(b) ?? 0))
    return { serialNumber: '', count: group.length, columns: inPlace }
  })
  return numbered(found, prefix)
}

const outwards = (position: LabelPosition): Point => ({
  x: position.endsWith('left') ? -1 : 1,
  y: position.startsWith('bottom') ? -1 : 1,
})

/** The corner of a column at which its leader begins. */
export function calculateStartPoint({ minX, minY, maxX, maxY }: Bbox, position: LabelPosition): Point {
  const { x, y } = outwards(position)
  return { x: x < 0 ? minX : maxX, y: y < 0 ? minY : maxY }
}

/** Round columns and those of several legs don't reach all corners of their boxes. */
export function leaderStart({ box, outline }: ColumnItem, position: LabelPosition, axes: OwnAxes): Point {
  const corner = pointOutOf(axes, calculateStartPoint(box, position))
  return outline ? nearestOnOutline(outline, corner) : corner
}

/** Millimetres on paper from a column to its number, along both axes. */
const AWAY = 15

export function calculateConectBasePoint(box: Bbox, position: LabelPosition, outputScale: number): Point {
  const corner = calculateStartPoint(box, position)
  const { x, y } = outwards(position)
  return { x: corner.x + x * AWAY * outputScale, y: corner.y + y * AWAY * outputScale }
}

/** The least side of what is looked at. */
const LEAST_SEEN = 50

/** By which the view changes its scale so that a box takes a third of its smaller side. */
export function zoomFactor({ minX, minY, maxX, maxY }: Bbox, view: { width: number; height: number; scale: number }) {
  const length = Math.max(maxX - minX, maxY - minY, LEAST_SEEN)
  return Math.min(view.width, view.height) / (3 * length) / view.scale
}
