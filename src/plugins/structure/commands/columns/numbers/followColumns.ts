import { paperRatio } from '#commands/draw/paperRatio.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { formerShapes, isAmong } from '#database/entities/base/formerShapes.ts'
import { isDbMLeader } from '#database/entities/mleader/mleader.ts'
import { isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { boxesMeet, centerPos, expandBbox, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, samePoint, sub } from '#geometry/base/vec.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { type ColumnOutline, columnOutline, isColumn } from '../columnTest.ts'
import { planLayers } from '../planLayers.ts'
import {
  type ColumnFinder,
  columnOfNumber,
  FAR,
  findTextAssociatedColumnAndLine,
  isOnColumn,
  nearestOnOutline,
  type NumberLayers,
  pathOf,
} from './findNumbers.ts'
import { lineThrough } from './logicNumber.ts'

/** Numbers go with the columns to which their leaders point. */

interface MovedColumn {
  column: DbEntity
  was: ColumnOutline
  is: ColumnOutline
}

const layersIn = ({ drawing }: PendingChanges): NumberLayers => ({
  numberLayers: planLayers(drawing, 'wallNumber'),
  leaderLayers: planLayers(drawing, 'wallLead'),
  outlineLayers: planLayers(drawing, 'wallOutline'),
})

/** Millimetres on paper: the largest letters in which numbers are written. */
const LETTERS = 7
const ON_OUTLINE = 1

/** A number stays where it is while its column gets another shape there, and goes with one that goes. */
function stepOf({ was, is }: MovedColumn): Point {
  const [old, now] = [was, is].map(({ points }) => getBboxFromPoints(points))
  const step = sub(is.points[0], was.points[0])
  const isMoved =
    was.points.length === is.points.length &&
    was.points.every((point, i) => samePoint(add(point, step), is.points[i], 1e-3))
  if (isMoved) return step
  return boxesMeet(old, now) ? { x: 0, y: 0 } : sub(centerPos(now), centerPos(old))
}

/** The leader with its beginning on the outline as that is now. */
function anchor(entity: DbEntity, { is }: MovedColumn, from: Point): void {
  if (isOnColumn(is, from, 1e-3)) return
  const to = nearestOnOutline(is, from)
  if (isDbMLeader(entity)) {
    const [[[, ...points], ...others], ...more] = entity.attrs.leaders
    entity.replaceAttrs({ ...entity.attrs, leaders: [[[to, ...points], ...others], ...more] })
    return
  }
  const path = pathOf(entity)?.map((point) => (samePoint(point, from, 1e-3) ? to : point))
  if (path) entity.replaceAttrs({ ...entity.attrs, ...lineThrough(entity, path) })
}

/** What shows the numbers of a column that has gone: each with the point in which it began there. */
function numbersOf(
  { column, was }: MovedColumn,
  { drawing }: PendingChanges,
  layers: NumberLayers,
): Map<DbEntity, Point | undefined> {
  const letters = LETTERS * paperRatio(drawing)
  const find: ColumnFinder = (point, tol) => (isOnColumn(was, point, tol) ? column : undefined)
  const found = new Map<DbEntity, Point | undefined>()
  const around = getBboxFromPoints(was.points)
  for (const entity of entitiesHere(drawing, expandBbox(around, letters))) {
    if (isDbMLeader(entity)) {
      if (columnOfNumber(entity, layers, find)) found.set(entity, entity.attrs.leaders[0][0][0])
      continue
    }
    const path = layers.leaderLayers.includes(entity.layer?.name ?? '') ? pathOf(entity) : undefined
    if (!path?.some((point) => isOnColumn(was, point, letters))) continue
    const isHidden = path.every((point) => samePoint(point, path[0]))
    const reach = expandBbox(getBboxFromPoints(path), letters * (isHidden ? FAR : 1))
    for (const text of entitiesHere(drawing, reach)) {
      if (!isDbMultiText(text) || found.has(text)) continue
      const number = findTextAssociatedColumnAndLine(text, layers, find, () => was)
      if (!number) continue
      found.set(text, undefined)
      for (const line of number.lines) {
        const start = pathOf(line)?.toSorted((a, b) => awayFrom(was, a) - awayFrom(was, b))[0]
        found.set(line, start && awayFrom(was, start) <= ON_OUTLINE ? start : undefined)
      }
    }
  }
  return found
}
const awayFrom = (outline: ColumnOutline, point: Point) => distance(nearestOnOutline(outline, point), point)

/** Runs before every commit. Numbers that the step moves itself know where they belong. */
export function followColumns(changes: PendingChanges): void {
  const { updateItems, destroyItems } = changes
  const formerOf = formerShapes(changes)
  let layers: NumberLayers | undefined
  const moved = [...updateItems.values()].flatMap((column): MovedColumn[] => {
    if (!(column instanceof DbEntity) || column.isDestroyed()) return []
    layers ??= layersIn(changes)
    const former = isColumn(column, { layers: layers.outlineLayers, judgedBy: 'block' }) && formerOf(column)
    const [was, is] = [former && columnOutline(former), former && columnOutline(column)]
    return was && is ? [{ column, was, is }] : []
  })
  if (!layers || !moved.length) return
  const own = new Set([...updateItems.values(), ...destroyItems.values()])
  for (const one of moved) {
    const step = stepOf(one)
    for (const [entity, start] of numbersOf(one, changes, layers)) {
      if (own.has(entity) || entity.locked || isAmong(destroyItems, entity)) continue
      own.add(entity)
      const { attrs } = entity
      if (step.x || step.y) entity.translate?.(step)
      if (start) anchor(entity, one, add(start, step))
      if (entity.attrs !== attrs) changes.updateEntity(entity)
    }
  }
}
