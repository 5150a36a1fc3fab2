/*
 * Adjusts a set of pending changes so that column numbers and dimensions fit the columns in it.
 * followColumns first erases what belonged to erased columns, then pairs the old and new outline
 * of each updated column. With these pairs holdNumbers puts back the tips of multileaders that the
 * step itself changed, and the last loop shifts the notes that it didn't touch and ends them on
 * the new outline. The order matters: the notes are looked up by the old outline, and the set
 * `own` keeps an entity from being handled twice.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import { formerShapes } from '#database/entities/base/formerShapes.ts'
import { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import { type PointTie, tiesOf } from '#database/entities/dimension/continued/ties.ts'
import { isDbMLeader } from '#database/entities/mleader/mleader.ts'
import { boxesMeet, centerPos, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, samePoint, sub } from '#geometry/base/vec.ts'
import { LayerFuncEnum } from '../../../names.ts'
import { getLayerAttrsByType } from '../../../settings/layers.ts'
import { type ColumnOutline, columnOutline, isColumn } from '../columnTest.ts'
import { numberLayers } from '../planLayers.ts'
import {
  columnAt,
  columnOfNumber,
  isColumnNumber,
  isOnColumn,
  nearestOnOutline,
  type NumberLayers,
  numbersAt,
  pathOf,
} from './findNumbers.ts'
import { lineThrough } from './logicNumber.ts'

/** Numbers go with the columns to which their leaders point. */

interface MovedColumn {
  column: DbEntity
  /**
   * The outline before the step, by which the notes are found; `is` is the one on which they have
   * to end.
   */
  was: ColumnOutline
  is: ColumnOutline
}

/**
 * How far from the outline a leader may begin and still count as touching it. The 1e-3 in anchor
 * is stricter, as it decides whether the beginning has to be set again.
 */
const ON_OUTLINE = 1

/** A number stays where it is while its column gets another shape there, and goes with one that goes. */
function stepOf({ was, is }: MovedColumn): Point {
  const [old, now] = [was, is].map(({ points }) => getBboxFromPoints(points))
  // Taken from the first corner and valid only if every other corner shifted by the same, to
  // within 1e-3. Two outlines with different numbers of points never count as moved.
  const step = sub(is.points[0], was.points[0])
  const isMoved =
    was.points.length === is.points.length &&
    was.points.every((point, i) => samePoint(add(point, step), is.points[i], 1e-3))
  if (isMoved) return step
  // A width that goes from 600 to 400 in place gives zero. If a column from 0 to 600 becomes one
  // from 2000 to 2400, the boxes are apart and the notes go by the distance of the centres, 300 to
  // 2200, so 1900.
  return boxesMeet(old, now) ? { x: 0, y: 0 } : sub(centerPos(now), centerPos(old))
}

/** The leader with its beginning on the outline as that is now. */
function anchor(entity: DbEntity, is: ColumnOutline, from: Point): void {
  // After a plain move the shifted beginning is on the outline already, and the entity keeps its
  // attributes as they are.
  if (isOnColumn(is, from, 1e-3)) return
  const to = nearestOnOutline(is, from)
  if (isDbMLeader(entity)) {
    // Only the first point of the first line is replaced. Its other points, further lines and
    // further leaders are passed on unchanged.
    const [[[, ...points], ...others], ...more] = entity.attrs.leaders
    entity.replaceAttrs({ ...entity.attrs, leaders: [[[to, ...points], ...others], ...more] })
    return
  }
  // `from` has to be where the beginning is now, after any shift, because it is matched against
  // the current path.
  const path = pathOf(entity)?.map((point) => (samePoint(point, from, 1e-3) ? to : point))
  if (path) entity.replaceAttrs({ ...entity.attrs, ...lineThrough(entity, path) })
}

const awayFrom = (outline: ColumnOutline, point: Point) => distance(nearestOnOutline(outline, point), point)

/** Where a leader begins at the column. */
function startOf(entity: DbEntity, outline: ColumnOutline): Point | undefined {
  if (isDbMLeader(entity)) return entity.attrs.leaders[0][0][0]
  // A line may be drawn in either direction, so the point nearest to the outline is taken, not the
  // first. A line from 1000,1000 to 1800,1000 is some 566 away from a column that ends at 600,600
  // and has no beginning there.
  const [start] = pathOf(entity)?.toSorted((a, b) => awayFrom(outline, a) - awayFrom(outline, b)) ?? []
  return start && awayFrom(outline, start) <= ON_OUTLINE ? start : undefined
}

/** Chains that measure from one side of the column to another, or only it from something else. */
function ownDimensions(column: DbEntity, layer: string): DbEntity[] {
  // A tie is gone when all it names are destroyed or can't be found. A missing tie doesn't count
  // as gone.
  const isGone = (tie?: PointTie) =>
    tie?.on.every((name) => column.drawing.getObject(name)?.isDestroyed() ?? true) ?? false
  return [...new Set<string>(column.attrs.reactorIds ?? [])].flatMap((name) => {
    const chain = column.drawing.getObject(name)
    if (!(chain instanceof DbContinueDimension) || chain.layer?.name !== layer) return []
    const gone = tiesOf(chain.items).map(isGone)
    // With the ties column, axis, column both ends are gone and the chain goes. With axis, column,
    // column one tie is left, so it goes too. With axis, column, axis two are left and it stays,
    // as it still measures from axis to axis.
    const isOfIt = (gone[0] && gone[gone.length - 1]) || gone.filter((one) => !one).length < 2
    return isOfIt ? chain : []
  })
}

/** What names or measures a column goes when it is erased, and not when another one takes its place. */
function leaveWithColumns(changes: PendingChanges): void {
  const { drawing, createItems, destroyItems, isStep } = changes
  // Anything created in the step counts as a possible replacement, whatever it is. Only an
  // explicit false in isStep stops this; undefined doesn't.
  if (createItems.size || !destroyItems.size || isStep === false) return
  const layers = numberLayers(drawing)
  const dimensionLayer = getLayerAttrsByType(LayerFuncEnum.PUB_DIM, drawing).name as string
  for (const column of [...destroyItems.values()]) {
    if (!(column instanceof DbEntity) || !isColumn(column, { layers: layers.outlineLayers, judgedBy: 'block' }))
      continue
    const outline = columnOutline(column)
    if (!outline) continue
    // A text near the erased column that still finds a column is kept, along with its lines.
    const numbers = numbersAt(column, outline, layers)
      .filter(({ text }) => isColumnNumber(text) && !columnOfNumber(text, layers))
      .flatMap(({ text, lines }) => [text, ...lines])
    for (const entity of [...numbers, ...ownDimensions(column, dimensionLayer)])
      if (!entity.isDestroyed() && !entity.locked) changes.destroyEntity(entity)
  }
}

/** A number that is pushed aside keeps pointing at its column, unless it comes to another one. */
function holdNumbers(changes: PendingChanges, layers: NumberLayers, moved: readonly MovedColumn[]): void {
  const tipOf = (attrs: DbEntity['originAttrs']): Point | undefined => attrs?.leaders[0]?.[0]?.[0]
  const still = (point: Point) => {
    const column = columnAt(changes.drawing, point, layers.outlineLayers, ON_OUTLINE)
    return column && columnOutline(column)
  }
  for (const number of [...changes.updateItems.values()]) {
    if (!(number instanceof DbEntity) || !isDbMLeader(number) || number.isDestroyed() || !isColumnNumber(number))
      continue
    const [from, to] = [tipOf(number.originAttrs), tipOf(number.attrs)]
    const former = from && moved.find(({ was }) => isOnColumn(was, from, ON_OUTLINE))
    // If the column moved, a tip that stayed needs a look as well, since the column may have left
    // it behind.
    if (!from || !to || (!former && samePoint(from, to))) continue
    const own = former?.is ?? still(from)
    // The tip is left alone if no column is known for it, or if it already lies on one, be that a
    // resting column or the new outline of a moved one.
    if (!own || still(to) || moved.some(({ is }) => isOnColumn(is, to, ON_OUTLINE))) continue
    anchor(number, own, to)
  }
}

/** Runs before every commit. Numbers that the step moves itself know where they belong. */
export function followColumns(changes: PendingChanges): void {
  leaveWithColumns(changes)
  const { updateItems, destroyItems } = changes
  const formerOf = formerShapes(changes)
  let layers: NumberLayers | undefined
  const moved = [...updateItems.values()].flatMap((column): MovedColumn[] => {
    if (!(column instanceof DbEntity) || column.isDestroyed()) return []
    // Set by the first living entity that is updated, column or not. So holdNumbers also runs when
    // just a number was moved and `moved` is empty.
    layers ??= numberLayers(changes.drawing)
    const former = isColumn(column, { layers: layers.outlineLayers, judgedBy: 'block' }) ? formerOf(column) : undefined
    // The block of a pillar has its new content already.
    if (isParametric(former)) former.needUpdateAnonymous = true
    // Needs the flag from the line before, otherwise both outlines could come from the new content
    // and show no change.
    const [was, is] = [former && columnOutline(former), former && columnOutline(column)]
    return was && is ? [{ column, was, is }] : []
  })
  if (!layers) return
  holdNumbers(changes, layers, moved)
  // Holds what the step changes itself and then each note handled below, so a line found at two
  // moved columns is shifted once.
  const own = new Set([...updateItems.values(), ...destroyItems.values()])
  for (const one of moved) {
    const step = stepOf(one)
    const shown = numbersAt(one.column, one.was, layers).flatMap(({ text, lines }) => [text, ...lines])
    for (const entity of shown) {
      if (own.has(entity) || entity.locked) continue
      own.add(entity)
      const { attrs } = entity
      // Has to be read before the shift, because it is measured against the old outline.
      const start = startOf(entity, one.was)
      if (step.x || step.y) entity.translate?.(step)
      if (start) anchor(entity, one.is, add(start, step))
      // A note that was neither shifted nor anchored still has the same attrs object and stays out
      // of the commit.
      if (entity.attrs !== attrs) changes.updateEntity(entity)
    }
  }
}
