/*
 * Turns the result of a dimension jig into a stored dimension. The command starts the jig with its
 * kind and commits what the jig ends with; ending without a result stores nothing. The storing
 * itself runs inside a transaction handed in, so several dimensions can share one. The entity is
 * created first, and its definition points are then read back from it to find which picked
 * entities they belong to.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import {
  associativeDimensionsIsOpen,
  createDimAssocInTransactionAndUpdateRelatedEntities,
  type OsnapPointRef,
} from '#database/entities/dimension/association.ts'
import type { DbDimension } from '#database/entities/dimension/dimension.ts'
import { findMecLayerIdByFunction } from '#database/layers/standards.ts'
import type { Point } from '#geometry/base/types.ts'
import { direction } from '#geometry/line/lineMath.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../framework/commitChanges.ts'
import type { ViewHost } from '../framework/host.ts'
import { DimensionJig, type NewDimension } from './dimensionJig.ts'
import type { DimensionKind } from './kind.ts'
import { measurableAt, measuredEntities } from './measured.ts'

/** Places one dimension of its kind. */
export abstract class DimensionBaseCmd extends BaseCmd<NewDimension> {
  abstract readonly kind: DimensionKind

  override initJig(attrs: this['attrs']): DimensionJig {
    return new DimensionJig(attrs, this.kind)
  }
  override onEnd(made?: NewDimension): void {
    if (made) commitDimension(this, made)
  }
}

/** Stores the dimension as it was shown, and ties it to what it measures. */
export function commitDimension(cmd: BaseCmd, made: NewDimension): void {
  void commitChanges(cmd, made.kind.commitName, [], (transaction) => queueDimension(cmd, transaction, made))
}

/** For commands that make several in one step. */
export function queueDimension(
  { drawing, editor, view }: BaseCmd,
  transaction: BatchRequestTransaction,
  { kind, record, picked }: NewDimension,
): void {
  const { typeName, ...attrs } = record
  // Only an explicit false opts a kind out; unset counts as associative, as long as the editor has
  // the feature on.
  const isAssociative = kind.isAssociative !== false && associativeDimensionsIsOpen(editor)
  const layerId = kind.layerFunction && findMecLayerIdByFunction(kind.layerFunction, drawing, transaction)
  // Later spreads win: the record overrides the defaults, and the layer found for the kind
  // overrides both.
  const dimension = transaction.newEntity<DbDimension>(typeName, {
    ...newEntityAttrs(drawing),
    ...attrs,
    ...(layerId && { layerId }),
  })
  // A colleague may have erased what was picked.
  const present = picked.filter((entity) => !entity.isDestroyed())
  const places = isAssociative ? measuredBy(view, dimension, present) : []
  const models = new Set(places.flat())
  // With nothing to tie to, the dimension stays queued as a plain one.
  if (!models.size) return
  // Keeps the order and number of places: one without an entity stays as an empty assocIds instead
  // of shifting those after it.
  const refs = places.map((entities): OsnapPointRef => ({ assocIds: entities.map(({ selId }) => selId) }))
  // Locked entities are still named in refs, but are not handed over for change.
  const changing = [...models].filter((entity) => !entity.locked)
  createDimAssocInTransactionAndUpdateRelatedEntities(dimension, changing, transaction, refs)
}

function measuredBy(view: ViewHost, dimension: DbDimension, picked: readonly DbEntity[]): DbEntity[][] {
  const { measuredPoints } = dimension.constructor as typeof DbDimension
  // A type without measured points is tied as a whole to the first entity picked. If none was
  // picked, the single place is empty and the caller stops there.
  if (!measuredPoints.length) return [picked.slice(0, 1)]
  const places = measuredPoints.map((place) => Object.values(place).map((key) => dimension.attrs[key] as Point))
  const points = places.flat()
  const { measuredWay } = dimension
  // Without a way of its own, the direction from the first to the last measured point stands in,
  // and the last argument below tells the two cases apart.
  const way = measuredWay ?? direction(points[0], points[points.length - 1])
  return measuredEntities(measurableAt(view, points, picked), places, way, measuredWay !== undefined)
}
