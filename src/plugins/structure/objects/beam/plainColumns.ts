/*
 * Finds columns drawn as plain outlines, turns them into polygons that can hide beam edges, and
 * redraws beams when such outlines change. While being drawn, a beam notes itself on the columns
 * beside it. A later change redraws the noted beams as well as those that the column touches now.
 */
import { asList } from '#common/objects.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { itemPointAt } from '#geometry/polyline/segments.ts'
import { besides, lookRound, type Neighbour, type Watcher } from '#plugins/shared/lines/beside.ts'
import { columnOutline, isColumn, isOutlineType } from '../../commands/columns/columnTest.ts'
import { planLayers } from '../../commands/columns/planLayers.ts'

/** Columns that are drawn as mere outlines, on the layers where the discipline looks for them. */

export const isPlainColumn = (entity: DbEntity): boolean =>
  isOutlineType(entity) && isColumn(entity, { layers: planLayers(entity.drawing, 'columnLine') })

/** Of a round side, so many that no edge of a beam is seen within it. */
const PIECES = 48
/**
 * Runs from 0 to 47/48. The end of an arc is left out because the next item begins there.
 */
const pieces = Array.from({ length: PIECES }, (_, i) => i / PIECES)

export const plainOutline = (entity: DbEntity): Point[] =>
  (columnOutline(entity)?.items ?? []).flatMap((item) =>
    item.type === 'arc' ? pieces.map((at) => itemPointAt(item, at)) : [item.startPoint],
  )

type Seen = DbEntity & Pick<Neighbour, 'watchers'>

export function noteWatcher(watcher: Watcher, columns: readonly Seen[]): void {
  for (const column of columns) {
    column.watchers ??= new Set()
    column.watchers.add(watcher)
  }
}

const isWatcher = (one: DbEntity): one is Watcher => 'showsBeside' in one

function redraw(changed: DbEntity | DbEntity[]): void {
  const outlines = (asList(changed) as Seen[]).filter(isOutlineType)
  if (!outlines.length) return
  const layers = planLayers(outlines[0].drawing, 'columnLine')
  // An outline with watchers counts even if it no longer passes as a column, for instance after a
  // change of layer: its beams still show the old gap.
  const columns = outlines.filter((one) => one.watchers || isColumn(one, { layers }))
  const stale = new Set<Watcher>()
  for (const column of columns) {
    for (const watcher of column.watchers ?? []) stale.add(watcher)
    // The list starts afresh; beams that still see the column note themselves again when they are
    // redrawn.
    column.watchers = undefined
    // A destroyed column has no outline, so only the beams noted earlier are redrawn.
    const outline = column.isDestroyed() ? [] : plainOutline(column)
    if (!outline.length) continue
    for (const one of besides(column, countPointsBbox(outline)))
      if (isWatcher(one) && one.showsBeside(column)) stale.add(one)
  }
  const shown = [...stale].filter((one) => !one.isDestroyed())
  for (const one of shown) one.forgetNeighbours()
  if (shown.length) shown[0].drawing.updateEntity(shown)
}

/**
 * Being one constant, it is the same listener at each registration, which a closure made per beam
 * would not be.
 */
const redrawSoon = (changed: DbEntity | DbEntity[]) => lookRound(changed, () => redraw(changed))

/** Each beam asks for it; the drawing keeps one listener. */
export function redrawAtColumns({ events }: DbDrawing): void {
  for (const event of [events.onAddEntity, events.onUpdateEntity, events.onDestroyEntity])
    event.addEventListener(redrawSoon)
}
