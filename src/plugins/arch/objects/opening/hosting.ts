import type { DbDrawing, PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { hasOnlyNewLook } from '#database/entities/base/formerShapes.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import { createByCenterAndDistance, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { clamp, cross, distance, dot, samePoint, sub } from '#geometry/base/vec.ts'
import { type Axis, pointOn, positionOn, travelAt } from '#plugins/shared/joints/axis.ts'
import { carryAlong } from '#plugins/shared/joints/carrying.ts'
import { Nearby } from '#plugins/shared/joints/nearby.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import type { HostedOpening, HostWall } from '../../shared/contacts.ts'
import { GeoWall } from '../wall/geoWall.ts'
import { addOpening, linkedWall, openingsOf, redrawWall, removeOpening } from '../wall/links.ts'
import { axisOf } from '../wall/wallAxis.ts'
import { isWall, type Wall } from '../wall/wallProps.ts'
import { isOpening, thicknessOf } from './openingProps.ts'
import type { DbPlacedOpening } from './placedOpening.ts'

/** A place on the centre line of a wall. */
export interface Seat {
  position: Point
  /** The direction of the wall there, in degrees. */
  rotate: number
  /** From the point that was asked for. */
  distance: number
}

/**
 * The nearest place in the wall at which an opening of this width has room. What stands there already stays as far along
 * the wall as it is, though another one may meet it there since.
 */
export function seatIn(wall: HostWall, point: Point, width?: number): Seat {
  const axis = wall.getRealMidLine().toGeo() as Axis
  const margin = Math.min(0.5, (width ?? 0) / 2 / (axis.getLength() || 1))
  const nearest = axis.getNearest(point).snapPos
  const isThere = width === undefined && isWall(wall) && GeoWall.isPtOnWall(wall.customedProps, point)
  const at = isThere ? positionOn(axis, point) : clamp(positionOn(axis, nearest), margin, 1 - margin)
  const travel = sub(pointOn(axis, at + 1e-4), pointOn(axis, at - 1e-4))
  return {
    position: pointOn(axis, at),
    rotate: toDegree(Math.atan2(travel.y, travel.x)),
    distance: distance(point, nearest),
  }
}

/** The sine of the angle by which an opening may be turned out of its wall. */
const ALONG = 0.01
/** How far from a point the faces and ends of its wall may lie. */
const NEAR = 1

/** Of some walls the one in which a point lies. What stands at the very end of one may lie a little beyond it. */
const holding = (walls: readonly Wall[], point: Point): Wall | undefined =>
  walls.find((wall) => GeoWall.isPtOnWall(wall.customedProps, point)) ??
  walls.find((wall) => seatIn(wall, point, 0).distance <= thicknessOf(wall) / 2)

/** The wall between whose faces the point lies. */
export function wallAt(drawing: DbDrawing, position: Point, parentId: string | undefined): Wall | undefined {
  const near = entitiesIn(drawing, parentId, createByCenterAndDistance(position, NEAR)).filter(isWall)
  return holding(
    near.filter((wall) => wall.parentId === parentId && !wall.isDestroyed()),
    position,
  )
}

type Items = PendingChanges['createItems']
const listed = <T>(items: readonly Items[], isWanted: (object: unknown) => object is T): T[] =>
  items.flatMap((one) => [...one.values()] as unknown[]).filter(isWanted)

/**
 * A stretch moves a whole opening as far as the end of its wall that it takes along. When it no longer stands in that,
 * which has turned or bulges otherwise, it goes to the nearest place there.
 */
function pullIntoWall(opening: DbEntity, former: Axis, wall: Wall): void {
  const { attrs, originAttrs } = opening
  const { axis: now } = wall
  const by = sub(attrs.position, originAttrs?.position ?? attrs.position)
  const isStretched = (['start', 'end'] as const).some((end) => samePoint(sub(now[end], former[end]), by))
  if (!isStretched || GeoWall.isPtOnWall(wall.customedProps, attrs.position)) return
  const { width = 0 } = (opening.attrs.customedProps as { width?: number } | undefined) ?? {}
  const margin = Math.min(0.5, width / 2 / now.getLength())
  const place = pointOn(now, clamp(positionOn(now, attrs.position), margin, 1 - margin))
  const [was, is] = [travelAt(former, originAttrs?.position), travelAt(now, place)]
  opening.translate?.(sub(place, attrs.position))
  opening.rotate?.(Math.atan2(cross(was, is), dot(was, is)), place)
}

/** Openings go with a wall that was turned or pushed aside, before others divide it. */
function carryOpenings(changes: PendingChanges): void {
  const { createItems, updateItems, recalled } = changes
  // Where steps meet, one may only have to be drawn anew.
  const isResting = ({ originAttrs, attrs }: DbObject) =>
    originAttrs?.rotate === attrs.rotate && samePoint(originAttrs?.position, attrs.position)
  const isQueued = (one: DbObject) =>
    createItems.has(one.cid) || (updateItems.has(one.cid) && !(recalled && isResting(one)))
  for (const wall of listed([updateItems], isWall)) {
    const former = wall.originAttrs?.customedProps
    if (!former || wall.isDestroyed() || former === wall.customedProps) continue
    const all = openingsOf(wall)
    const own = all.filter((opening) => !isQueued(opening))
    if (own.length) for (const opening of carryAlong(axisOf(former), wall.axis, own)) changes.updateEntity(opening)
    const moved = recalled ? [] : all.filter((opening) => updateItems.has(opening.cid) && !own.includes(opening))
    for (const opening of moved) if (!opening.isDestroyed()) pullIntoWall(opening, axisOf(former), wall)
  }
}

const isDbOpening = (object: unknown): object is DbPlacedOpening => isOpening(object)

/** Plain blocks of older drawings note their wall among their attributes. */
const wallIdOf = (record: DbEntity['attrs'] | undefined): string | undefined =>
  record?.customedProps?.wallId ?? record?.wallId

const shapeKeys = ['type', 'start', 'end', 'radius'] as const
const widthKeys = ['leftWidth', 'rightWidth'] as const
const differs = (
  { originAttrs, customedProps: now }: Wall,
  keys: readonly (keyof Wall['customedProps'])[],
): boolean => {
  const former = originAttrs?.customedProps ?? now
  return keys.some((key) => former[key] !== now[key])
}

/** Openings that have lost their wall, and stand along this one now. */
const strayIn = (wall: Wall): DbPlacedOpening[] =>
  wall.drawing.searchEntities(wall.axis.getBbox()).filter((one): one is DbPlacedOpening => {
    if (!isDbOpening(one) || one.isDestroyed() || one.parentId !== wall.parentId) return false
    const { position, rotate = 0 } = one.attrs
    if (linkedWall(one, wallIdOf(one.attrs)) || !GeoWall.isPtOnWall(wall.customedProps, position)) return false
    const turn = toRadian(rotate) - toRadian(seatIn(wall, position, 0).rotate)
    return Math.abs(Math.sin(turn)) < ALONG
  })

/**
 * Where a step meets others' work an opening may have been left where its wall no longer is: then it stands again as the
 * person had it in his.
 */
function putBack({ drawing, recalled }: PendingChanges, opening: DbEntity): Wall | undefined {
  const record = recalled?.(opening)
  const wall = record && linkedWall(opening, wallIdOf(record))
  if (!wall || wall.isDestroyed()) return undefined
  const { position, rotate } = record
  const former = recalled?.(wall)?.customedProps ?? wall.customedProps
  if (!GeoWall.isPtOnWall(former, position)) return undefined
  const copy = drawing.createTempEntity(opening.typeName, { ...opening.attrs, position, rotate })
  carryAlong(axisOf(former), wall.axis, [copy])
  if (!GeoWall.isPtOnWall(wall.customedProps, copy.attrs.position)) return undefined
  opening.replaceAttrs({ ...opening.attrs, position: copy.attrs.position, rotate: copy.attrs.rotate })
  return wall
}

/**
 * Openings that were moved, or whose walls were changed, find the wall in which they stand now, and each knows the other.
 * Texts that they have given up go with the step.
 */
function findHosts(changes: PendingChanges): void {
  const { drawing, createItems, updateItems, destroyItems } = changes
  const present = [createItems, updateItems]
  const isMeant = (one: DbEntity) => !one.isDestroyed() && !hasOnlyNewLook(one)
  const walls = listed(present, isWall).filter(isMeant)
  const moved = new Set<DbEntity>(listed(present, isDbOpening).filter(isMeant))
  const near = new Nearby(drawing, isWall, (wall) => expandBbox(wall.axis.getBbox(), thicknessOf(wall)))
  for (const wall of walls) near.put(wall)

  const naming = new Map<DbEntity, Wall[]>([...moved].map((opening) => [opening, []]))
  for (const wall of [...walls, ...listed([destroyItems], isWall)])
    for (const opening of openingsOf(wall)) naming.set(opening, [...(naming.get(opening) ?? []), wall])
  for (const opening of walls.flatMap(strayIn)) if (!naming.has(opening)) naming.set(opening, [])
  const erased = listed([destroyItems], isDbOpening)
  const stale = new Set(erased.flatMap((opening) => linkedWall(opening, wallIdOf(opening.attrs)) ?? []))

  for (const [entity, known] of naming) {
    const opening = entity as HostedOpening & Partial<Pick<DbPlacedOpening, 'settleIn' | 'fitWall' | 'takeGivenUp'>>
    const { attrs, parentId } = opening
    const named = linkedWall(opening, wallIdOf(attrs))
    const own = named?.parentId === parentId ? [named as Wall] : []
    const wall =
      holding([...own, ...near.around(attrs.position, NEAR, parentId)], attrs.position) ?? putBack(changes, opening)
    const isElsewhere = wall !== named
    const isMoved = moved.has(opening)
    if (isElsewhere || !wall) opening.setWall(wall?.selId ?? '')
    for (const one of new Set([...known, named, linkedWall(opening, wallIdOf(opening.originAttrs))]))
      if (one && one !== wall && !one.isDestroyed()) {
        removeOpening(one, opening)
        stale.add(one)
      }
    let isFitted = false
    if (wall) {
      addOpening(wall, opening)
      const isWidened = differs(wall, widthKeys)
      const isReshaped = isWidened || differs(wall, shapeKeys)
      if (isMoved || isElsewhere || isWidened) opening.settleIn?.(wall)
      if (isMoved || isReshaped) isFitted = opening.fitWall?.(isReshaped) ?? false
      if (isMoved || isElsewhere || isFitted || opening.isChanged) stale.add(wall)
    }
    if (isFitted || opening.isChanged) changes.updateEntity(opening)
    for (const child of opening.takeGivenUp?.() ?? []) changes.destroyEntity(child)
  }
  for (const wall of stale) redrawWall(wall, changes)
}

/** Entered by every opening. */
export function followWallsOf({ followers }: DbDrawing): void {
  followers.add(carryOpenings, 'runs')
  followers.add(findHosts, 'hosted')
}
