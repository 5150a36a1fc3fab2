import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { OsnapPointRef } from './association.ts'
import type { PresentNames, Tie } from './following.ts'
import {
  type AssociationOption,
  awayFrom,
  goesWith,
  holdAcross,
  holdAside,
  holdsNew,
  isHeld,
  measuredNames,
} from './holds.ts'
import type { DimensionAttrs } from './record.ts'

/** What dimensions measure, and which of their points go with it. */

/** The measured points by the grips that move them, a record for each place of an association. */
export type MeasuredPoints = readonly Readonly<Record<number, string>>[]

/** Those of the names that are entities of the drawing; also deleted ones when they are asked for. */
export function entitiesNamed(drawing: DbDrawing, names: readonly string[], withGone = false): DbEntity[] {
  const found = new Set(names.map((name) => drawing.getObject(name)))
  return [...found].filter((one) => one instanceof DbEntity && (withGone || !one.isDestroyed())) as DbEntity[]
}

/**
 * For each place that lies on the entity how its points hang there; `former` is the entity as it was then, and `way` the
 * direction in which a distance is measured.
 */
export function linksTo(
  drawing: DbDrawing,
  attrs: DimensionAttrs,
  measured: MeasuredPoints,
  entity: DbEntity,
  former: DbEntity,
  way?: Point,
): AssociationOption[][] {
  const names = measuredNames(drawing, attrs)
  return names.flatMap((place, i) => {
    if (!goesWith(drawing, place, entity)) return []
    const points = names.length === measured.length ? measured[i] : Object.assign({}, ...measured)
    return [
      Object.entries<string>(points).map(([grip, key]) => ({
        associationType: Number(grip),
        ...holdAside(former, attrs[key] as Point, way),
      })),
    ]
  })
}

/** Whether all measured points hang on these entities. */
export function areAllHeld(measured: MeasuredPoints, ties: readonly Tie[]): boolean {
  const found = ties.flatMap(({ options }) => options).filter(isHeld)
  const points = measured.flatMap((place) => Object.keys(place))
  return new Set(found.map(({ associationType }) => associationType)).size === points.length
}

/** The places of an association after those of these grips were handed on: they name the other entity first. */
export function handedRefs(
  refs: readonly Partial<OsnapPointRef>[],
  measured: MeasuredPoints,
  from: DbEntity,
  to: DbEntity,
  grips: readonly number[],
): Partial<OsnapPointRef>[] {
  const isFrom = (name: string) => name === from.id || (from.hasCid && name === from.cid)
  return refs.map((ref, i) => {
    const isMeant = refs.length !== measured.length || grips.some((grip) => grip in measured[i])
    const { assocIds = [] } = ref
    return isMeant && assocIds.some(isFrom) ? { ...ref, assocIds: [to.selId, ...assocIds] } : ref
  })
}

/** Of the pieces of a line that was divided that one counts beside which a point lies. */
export const nearestFirst = (entities: readonly DbEntity[], point: Point): DbEntity[] =>
  entities
    .map((entity) => ({ entity, away: Math.round(awayFrom(entity, point)) }))
    .toSorted((a, b) => a.away - b.away)
    .map(({ entity }) => entity)

/** The places of an association with the entities that lie there. */
export const heldRefs = (
  drawing: DbDrawing,
  refs: readonly OsnapPointRef[],
  measured: MeasuredPoints,
  attrs: DimensionAttrs,
  present: PresentNames,
  way?: Point,
): OsnapPointRef[] =>
  refs.map((ref, i) => {
    const points = Object.values(measured[i]).map((key) => attrs[key] as Point)
    const held = entitiesNamed(drawing, ref.assocIds.flatMap(present)).filter((entity) =>
      points.some((point) => holdsNew(entity, holdAcross(entity, point, way))),
    )
    const assocIds = nearestFirst(held, points[0]).map(({ selId }) => selId)
    return assocIds.join() === ref.assocIds.join() ? ref : { ...ref, assocIds }
  })
