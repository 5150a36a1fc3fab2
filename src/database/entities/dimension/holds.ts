import { isId } from '#common/ids.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import { unitAt } from '#geometry/base/angle.ts'
import { createByCenterAndDistance } from '#geometry/base/bboxMath.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, leftNormal, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'
import { carriedAlong, piecesOf } from '../base/standing.ts'
import { isIdentity } from '../block/placement.ts'
import type { Tie } from './following.ts'
import type { DimensionAttrs } from './record.ts'

/** A place on an entity in the entity's own terms, such as a face and how far it is from one end. */
export interface OwnPlace {
  /** The direction of what runs through it there: of a face, or of the side of an opening. */
  readonly way: Point
  /** An end of something, not a point anywhere along it. */
  readonly isCorner: boolean
}

/** An entity that says itself where on it a point lies, and where that is when it has another shape. */
export interface WithOwnPlaces extends DbEntity {
  placeOf(point: Point): OwnPlace | undefined
  /** `whole` is given when the place was found on an entity of which this one is a piece. */
  pointAt(place: OwnPlace, whole?: DbEntity): Point
}
export const hasOwnPlaces = (entity: DbEntity): entity is WithOwnPlaces => 'placeOf' in entity && 'pointAt' in entity

/** An entity that stands on axes. */
interface OnAxes extends DbEntity {
  /** Whether it has nothing at a point but its middle, for what measures in a direction. */
  isMiddleAt(point: Point, way: Point): boolean
}

/** Whether an entity is a single line square to a direction, such as an axis: all of its points measure the same. */
export function runsAcross(entity: DbEntity, way: Point): boolean {
  const line = lineOf(entity)
  return line !== undefined && !samePoint(...line) && Math.abs(dot(direction(...line), way)) < 1e-6
}

/** Where an axis runs through the middle of a wall or a pillar, a distance is measured from the axis. */
export function withoutMiddles<H extends { entity: DbEntity }>(holders: readonly H[], point: Point, way: Point): H[] {
  const isOnAxis = holders.some(({ entity }) => runsAcross(entity, way))
  return holders.filter(
    ({ entity }) => !isOnAxis || !('isMiddleAt' in entity && (entity as OnAxes).isMiddleAt(point, way)),
  )
}

/** How a point hangs on an entity. */
export interface Hold {
  /** -1 when it hangs by none. */
  gripPointIndex: number
  /** Of a point inside a block: where it is there. */
  inside?: Point
  place?: OwnPlace
  /** Anywhere on a curve. */
  onCurve?: Point
}

/** How a dimension follows a measured entity: which of its grips goes with what there. */
export interface AssociationOption extends Hold {
  associationType: number
  /** From the measured point to that on the entity. */
  beside?: Point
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

/**
 * Whether a place that lies on several entities goes with this one: of those that know their places the first that is
 * there. `isThere` may count one that is going when others go on for it.
 */
export function goesWith(
  drawing: DbDrawing,
  names: readonly string[],
  entity: DbEntity,
  isThere = (one: DbEntity) => !one.isDestroyed(),
): boolean {
  const isMeant = (name: string) => name === entity.id || (entity.hasCid && name === entity.cid)
  const at = names.findIndex(isMeant)
  if (at < 0) return false
  return !names.slice(0, at).some((name) => {
    const other = drawing.getObject(name) as DbEntity | undefined
    return other !== undefined && hasOwnPlaces(other) && isThere(other)
  })
}

/** Points of blocks go through a matrix and back. */
const ON_CURVE = 1e-3

type Placed = DbEntity & { getTransformMatrix?(): Matrix }

/** The matrix that says where the entity stands; walls say that by their points. */
function placingMatrix(entity: Placed): Matrix | undefined {
  const matrix = entity.existBlock() ? entity.getTransformMatrix?.() : undefined
  return matrix && !(hasOwnPlaces(entity) && isIdentity(matrix)) ? matrix : undefined
}

/** How a point hangs on an entity: by a place that it knows itself, by one of its grips, or inside a block. */
export function holdOf(entity: DbEntity, point: Point): Hold {
  const place = hasOwnPlaces(entity) ? entity.placeOf(point) : undefined
  if (place) return { gripPointIndex: -1, place }
  const gripPointIndex = entity.getGripPoints().findIndex((grip) => samePoint(grip, point))
  const matrix = gripPointIndex < 0 ? placingMatrix(entity) : undefined
  const isThere = matrix && entity.getOsnapPoints(OsnapEnum.nearest, point, ON_CURVE).length > 0
  return { gripPointIndex, ...(isThere && { inside: transform(point, matrix.clone().inverse()) }) }
}

/** The same, or anywhere on a curve that runs across the direction in which is measured, when there is one. */
export function holdAcross(entity: DbEntity, point: Point, way: Point | undefined): Hold {
  const hold = holdOf(entity, point)
  if (!way || isHeld(hold)) return hold
  const place = carriedAlong(entity, entity, point)?.place
  return place && Math.abs(dot(unitAt(place.angle), way)) < 0.5 ? { ...hold, onCurve: point } : hold
}

/**
 * Whether a new dimension hangs on an entity. An axis that was made shorter is measured where it would go on as well, but
 * not by a copy that stands there without it.
 */
export function holdsNew(entity: DbEntity, hold: Hold | undefined): boolean {
  if (!hold || !isHeld(hold)) return false
  const { onCurve } = hold
  const beyond = onCurve && isId(entity.id) ? carriedAlong(entity, entity, onCurve)?.place.beyond : undefined
  return !onCurve || !beyond || samePoint(beyond, onCurve, ON_CURVE)
}

/** Whether something else lies at a point and can be what is measured there. */
function isElsewhere(entity: DbEntity, point: Point, way: Point): boolean {
  return entity.drawing.searchEntities(createByCenterAndDistance(point, ON_CURVE)).some((other) => {
    if (other === entity || other.isDimension || other.isDestroyed()) return false
    const hold = holdAcross(other, point, way)
    const { place } = hold
    return place ? place.isCorner || Math.abs(dot(place.way, way)) < 0.5 : isHeld(hold)
  })
}

/**
 * The same for a distance that somebody has moved away from what it measures: it goes on measuring the place that lies
 * beside it, until it stands at something else.
 */
export function holdAside(
  entity: DbEntity,
  point: Point,
  way: Point | undefined,
): Hold & Pick<AssociationOption, 'beside'> {
  const hold = holdAcross(entity, point, way)
  if (!way || isHeld(hold)) return hold
  const normal = leftNormal(way)
  const levels = entity.getGripPoints().map((grip) => dot(sub(grip, point), normal))
  for (const level of levels.toSorted((a, b) => Math.abs(a) - Math.abs(b))) {
    const place = along(point, normal, level)
    const found = holdAcross(entity, place, way)
    if (isHeld(found)) return isElsewhere(entity, point, way) ? hold : { ...found, beside: sub(place, point) }
  }
  return hold
}

export const isHeld = ({ gripPointIndex, inside, place, onCurve }: Hold): boolean =>
  gripPointIndex >= 0 || Boolean(inside ?? place ?? onCurve)

const lineOf = (entity: DbEntity): readonly [Point, Point] | undefined => {
  const [piece, more] = piecesOf(entity)
  return piece && !more && !('center' in piece) ? piece.ends : undefined
}

/** On a line that was made longer a point keeps its distance from the end that is nearer, as on a wall. */
function pointAlong(entity: DbEntity, former: DbEntity, point: Point): Point | undefined {
  const [was, now] = [lineOf(former), lineOf(entity)]
  if (!was || !now) return carriedAlong(entity, former, point)?.place.point
  const [near, far] = distance(was[0], point) <= distance(was[1], point) ? [0, 1] : [1, 0]
  return along(now[near], direction(now[near], now[far]), distance(was[near], point))
}

function pointOf({ entity, former }: Tie, { gripPointIndex, inside, place, onCurve }: Hold): Point | undefined {
  if (place && hasOwnPlaces(entity)) return entity.pointAt(place)
  if (onCurve) return pointAlong(entity, former ?? entity, onCurve)
  const matrix = inside && (entity as Placed).getTransformMatrix?.()
  return matrix ? transform(inside, matrix) : entity.getGripPoints()[gripPointIndex]
}

/** Where the entity has taken the points that go with it, each with the grip that follows it. */
export function placesOn(tie: Tie): [grip: number, point: Point][] {
  return tie.options.flatMap((option) => {
    const found = pointOf(tie, option)
    const place = found && option.beside ? sub(found, option.beside) : found
    return place ? [[option.associationType, { x: place.x, y: place.y }]] : []
  })
}

/** The angle by which all that goes has turned; 0 where that isn't the same everywhere. */
export function turnOfAll(ties: readonly Tie[]): number {
  const wayAt = (entity: DbEntity, point: Point): Point | undefined => {
    const line = lineOf(entity)
    return (hasOwnPlaces(entity) ? entity.placeOf(point)?.way : undefined) ?? (line && direction(...line))
  }
  const turns = ties.flatMap((tie) => {
    const places = placesOn(tie)
    const before = placesOn({ ...tie, entity: tie.former ?? tie.entity })
    return places.map(([, point], i) => {
      const [was, is] = [wayAt(tie.former ?? tie.entity, before[i][1]), wayAt(tie.entity, point)]
      return was && is ? Math.atan2(cross(was, is), dot(was, is)) : 0
    })
  })
  const [turn = 0] = turns
  return turns.every((one) => Math.abs(one - turn) < 1e-6) ? turn : 0
}

/** A place counted from one end may lie beyond the other. */
export function awayFrom(entity: DbEntity, { x, y }: Point): number {
  const { minX, minY, maxX, maxY } = entity.bbox()
  return Math.hypot(Math.max(minX - x, 0, x - maxX), Math.max(minY - y, 0, y - maxY))
}

/** Whether an entity has at a point, or where it begins, nothing that runs as this place does. */
function runsAside(entity: WithOwnPlaces, point: Point, { way }: OwnPlace): boolean {
  const there = entity.placeOf(point) ?? entity.placeOf(entity.getGripPoints()[0])
  return there !== undefined && Math.abs(dot(there.way, way)) < 0.5
}

/**
 * What was divided, or joined to another one, hands each of its points on to the piece that has the same place nearest by.
 * Answers a tie for each piece.
 */
export function handedOn(tie: Tie, heirs: readonly DbEntity[]): Tie[] {
  const { entity, former } = tie
  if (!heirs.length || !former || !hasOwnPlaces(former)) return [tie]
  const ties = new Map<DbEntity, AssociationOption[]>()
  const give = (piece: DbEntity, option: AssociationOption) => ties.set(piece, [...(ties.get(piece) ?? []), option])
  for (const option of tie.options) {
    const { place } = option
    if (!place) {
      if (!entity.isDestroyed()) give(entity, option)
      continue
    }
    const before = former.pointAt(place)
    const [nearest] = [entity, ...heirs]
      .filter((piece) => hasOwnPlaces(piece) && !piece.isDestroyed())
      .map((piece) => {
        // Anywhere on a face it stays where that goes on.
        const isThere = !place.isCorner && awayFrom(piece, before) < ON_CURVE && isHeld(holdOf(piece, before))
        const point = isThere ? before : (piece as WithOwnPlaces).pointAt(place, former)
        const beyond = awayFrom(piece, point)
        return { piece, point, isBeyond: beyond > ON_CURVE, away: distance(point, before) + beyond }
      })
      // What only ends where it had stood has no such place.
      .filter(({ piece, point }) => !runsAside(piece as WithOwnPlaces, point, place))
      // The line may have been moved as well.
      .toSorted((a, b) => Number(a.isBeyond) - Number(b.isBeyond) || a.away - b.away)
    if (nearest) give(nearest.piece, { ...option, ...holdOf(nearest.piece, nearest.point) })
  }
  return [...ties].map(([piece, options]) => ({ entity: piece, options, former }))
}
