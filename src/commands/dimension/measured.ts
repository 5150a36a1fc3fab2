import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import {
  hasOwnPlaces,
  type Hold,
  holdAcross,
  holdOf,
  isHeld,
  withoutMiddles,
} from '#database/entities/dimension/holds.ts'
import { nameFollower } from '#database/entities/dimension/following.ts'
import type { Point } from '#geometry/base/types.ts'
import { dot } from '#geometry/base/vec.ts'
import type { ViewHost } from '../framework/host.ts'

/** What new dimensions measure, and with which entities their points go. */

/** An opening leaves nothing to see of its wall there. */
const withHosts = (entity: DbEntity): DbEntity[] =>
  hasOwnPlaces(entity) ? [entity, ...entity.getRefEntities([]).filter(hasOwnPlaces)] : [entity]

/** What lies at the points and may carry them along; what was picked comes first. */
export function measurableAt(view: ViewHost, points: readonly Point[], picked: readonly DbEntity[] = []): DbEntity[] {
  const near = points.flatMap((point) =>
    view
      .getSelectUtil()
      .setRequireEditable(false)
      .getEntitiesInRect(view.getSelectRect(point), { mode: 'intersect', builtinSelect: true })
      .reverse(),
  )
  return [...new Set([...picked, ...near].flatMap(withHosts))].filter(
    // What isn't stored yet can't be named. Other dimensions and axis numbers follow the same thing themselves.
    (entity) =>
      (isDbCurve(entity) || entity.existBlock()) &&
      Boolean(entity.id || entity.originAttrs) &&
      !(entity.isDimension || 'isTied' in entity),
  )
}

interface Holder {
  entity: DbEntity
  hold: Hold
}

/** The cosine below which something runs across a direction. */
const ACROSS = 0.5

/**
 * Of those that hold a point the ones with which it goes. Where walls and openings meet, all of them are named: first
 * what runs across the measured direction, since that is moved when the distance changes. The middle of a door on the
 * face of its wall tells where the wall is, or where the door is, by that direction.
 */
export function chosenHolders(holders: readonly Holder[], way: Point): DbEntity[] {
  const [first] = holders
  if (!first) return []
  if (!hasOwnPlaces(first.entity)) return [first.entity]
  const others = holders.flatMap(({ entity, hold: { place } }) => (place ? [{ entity, place }] : []))
  const known = others.map((one) => ({ ...one, along: Math.abs(dot(one.place.way, way)) }))
  const telling = known.filter(({ place, along }) => place.isCorner || along < ACROSS)
  const rank = ({ place, along }: (typeof known)[number]) => (along < ACROSS ? 0 : 2) + (place.isCorner ? 0 : 1)
  return (telling.length ? telling : known)
    .toSorted((a, b) => rank(a) - rank(b) || a.along - b.along)
    .map(({ entity }) => entity)
}

/**
 * For each measured place the entities that have all of its points: first those that have most of all. Of a distance
 * those that run across it count as well, where nothing has an end there.
 */
export function measuredEntities(
  candidates: readonly DbEntity[],
  places: readonly (readonly Point[])[],
  way: Point,
  isDistance: boolean,
): DbEntity[][] {
  const points = places.flat()
  const heldBy = (holdAt: (entity: DbEntity, point: Point) => Hold) =>
    candidates.map((entity) => {
      const holds = new Map(points.map((point) => [point, holdAt(entity, point)]))
      return { entity, holds, count: [...holds.values()].filter(isHeld).length }
    })
  const known = heldBy(holdOf)
  const crossing = isDistance ? heldBy((entity, point) => holdAcross(entity, point, way)) : []
  return places.map((place) => {
    const fittingOf = (all: typeof known) =>
      all
        .filter(({ holds }) => place.every((point) => isHeld(holds.get(point) as Hold)))
        .toSorted((a, b) => b.count - a.count)
    const meant = withoutMiddles(fittingOf(crossing), place[0], way)
    const ended = fittingOf(known).filter((one) => !isDistance || meant.some(({ entity }) => entity === one.entity))
    const fitting = ended.length ? ended : meant
    return chosenHolders(
      fitting.map(({ entity, holds }) => ({ entity, hold: holds.get(place[0]) as Hold })),
      way,
    )
  })
}

/** Lets the entities know who follows them. Queues only. */
export function nameInMeasured(
  transaction: BatchRequestTransaction,
  follower: DbEntity,
  entities: Iterable<DbEntity>,
): void {
  for (const entity of new Set(entities))
    if (!entity.locked && nameFollower(entity, [follower.selId])) transaction.updateEntity(entity)
}
