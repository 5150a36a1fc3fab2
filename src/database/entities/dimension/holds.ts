import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint, transform } from '#geometry/base/vec.ts'
import type { DimensionAttrs } from './record.ts'

/** How a dimension follows a measured entity: which of its grips goes with which grip of the entity. */
export interface AssociationOption {
  associationType: number
  gripPointIndex: number
  /** Of a point inside a block: where it is there. */
  inside?: Point
}

/** Older records name what they measure themselves. */
export function measuredItself({ startEntId, endEntId, partnerId }: DimensionAttrs): string[][] {
  if (startEntId || endEntId) return [startEntId, endEntId].map((id) => (id ? [id] : []))
  return partnerId ? [[partnerId]] : []
}

/** For each measured place the names of the entities that it lies on. */
export function measuredNames(drawing: DbDrawing, attrs: DimensionAttrs): string[][] {
  if (!attrs.reactorIds) return measuredItself(attrs)
  return attrs.reactorIds.flatMap((id) => {
    const refs = drawing.getObject(id)?.attrs.osnapPointRefs as { assocIds?: string[] }[] | undefined
    return refs?.map(({ assocIds = [] }) => assocIds) ?? []
  })
}

/** Points of blocks go through a matrix and back. */
const ON_CURVE = 1e-3

type Placed = DbEntity & { getTransformMatrix?(): Matrix }

/** How a point hangs on an entity: by one of its grips, or inside a block. */
export function holdOf(entity: DbEntity, point: Point): Omit<AssociationOption, 'associationType'> {
  const gripPointIndex = entity.getGripPoints().findIndex((grip) => samePoint(grip, point))
  const matrix = gripPointIndex < 0 && entity.existBlock() ? (entity as Placed).getTransformMatrix?.() : undefined
  const isThere = matrix && entity.getOsnapPoints(OsnapEnum.nearest, point, ON_CURVE).length > 0
  return { gripPointIndex, ...(isThere && { inside: transform(point, matrix.clone().inverse()) }) }
}

/** Where the entity has taken the points that go with it. */
export function placesOn(entity: DbEntity, options: readonly AssociationOption[]): [grip: number, point: Point][] {
  const grips = entity.getGripPoints()
  return options.flatMap(({ associationType, gripPointIndex, inside }) => {
    const matrix = inside && (entity as Placed).getTransformMatrix?.()
    const place = matrix ? transform(inside, matrix) : grips[gripPointIndex]
    return place ? [[associationType, { x: place.x, y: place.y }]] : []
  })
}
