import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import type { DbDrawing, PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { clamp, distance, sub } from '#geometry/base/vec.ts'
import { type Axis, pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import type { HostWall } from '../../shared/contacts.ts'
import { isHostWall, isOpening, thicknessOf } from './openingProps.ts'
import type { DbPlacedOpening } from './placedOpening.ts'

/** A place on the centre line of a wall. */
export interface Seat {
  position: Point
  /** The direction of the wall there, in degrees. */
  rotate: number
  /** From the point that was asked for. */
  distance: number
}

/** The nearest place in the wall at which an opening of this width has room. */
export function seatIn(wall: HostWall, point: Point, width: number): Seat {
  const axis = wall.getRealMidLine().toGeo() as Axis
  const margin = Math.min(0.5, width / 2 / (axis.getLength() || 1))
  const nearest = axis.getNearest(point).snapPos
  const at = clamp(positionOn(axis, nearest), margin, 1 - margin)
  const travel = sub(pointOn(axis, at + 1e-4), pointOn(axis, at - 1e-4))
  return {
    position: pointOn(axis, at),
    rotate: toDegree(Math.atan2(travel.y, travel.x)),
    distance: distance(point, nearest),
  }
}

const holds = (wall: HostWall, { position, parent_id }: { position: Point; parent_id?: string }): boolean =>
  wall.parentId === parent_id && !wall.isDestroyed() && seatIn(wall, position, 0).distance <= thicknessOf(wall) / 2

/** The wall between whose faces the point lies. */
export function wallAt(
  drawing: DbDrawing,
  position: Point,
  parent_id: string | undefined,
  others: readonly HostWall[] = [],
): HostWall | undefined {
  const box = expandBbox({ minX: position.x, minY: position.y, maxX: position.x, maxY: position.y }, 1)
  const near = (drawing.searchEntities(box) as DbEntity[]).filter(isHostWall)
  return [...others, ...near].find((wall) => holds(wall, { position, parent_id }))
}

const isDbOpening = (object: unknown): object is DbPlacedOpening => isOpening(object)

/** What a wall shows depends on its openings. */
function redraw(wall: HostWall, changes: PendingChanges): void {
  if (isParametric(wall)) wall.needUpdateAnonymous = true
  changes.updateEntity(wall)
}

/** An opening that came or was moved by itself belongs to the wall in which it stands now. */
function findHost(opening: DbPlacedOpening, wallsNear: (position: Point) => HostWall[], changes: PendingChanges): void {
  const { position } = opening.attrs
  const { hostWall: former, parentId } = opening
  const isKept = former !== undefined && holds(former, { position, parent_id: parentId })
  const wall = isKept ? former : wallAt(changes.drawing, position, parentId, wallsNear(position))
  if (former && former !== wall) {
    former.removeRefDoorWindow(opening)
    redraw(former, changes)
  }
  opening.setWall(wall?.selId ?? '')
  if (!wall) return
  opening.settleIn(wall)
  const { partnerIds = [] } = wall.customedProps
  if (partnerIds.some((id) => id === opening.id || id === opening.cid)) return
  wall.addRefDoorWindow(opening)
  redraw(wall, changes)
}

const shapeKeys = ['type', 'start', 'end', 'radius'] as const

/** After a wall became thicker or thinner, or round. */
function followWall(wall: HostWall, changes: PendingChanges): void {
  const { customedProps: now, originAttrs } = wall
  const former = originAttrs?.customedProps ?? now
  const isWidened = former.leftWidth !== now.leftWidth || former.rightWidth !== now.rightWidth
  if (!isWidened && shapeKeys.every((key) => former[key] === now[key])) return
  for (const id of now.partnerIds ?? []) {
    const opening = changes.drawing.getObject(id)
    if (!isDbOpening(opening) || opening.isDestroyed()) continue
    const isFitted = opening.fitWall(true)
    const isMoved = isWidened && opening.settleIn(wall)
    if (isFitted || isMoved) changes.updateEntity(opening)
  }
}

/** Runs before every commit in drawings with openings. Texts that these have given up go with the step. */
export function followHosts(changes: PendingChanges): void {
  const { createItems, updateItems } = changes
  const all = [...createItems.values(), ...updateItems.values()].filter((object) => !object.isDestroyed())
  const walls = all.filter(isHostWall)
  for (const wall of walls) followWall(wall, changes)
  const openings = all.filter(isDbOpening)
  if (!openings.length) return
  // The drawing still finds changed walls where they were.
  const areas = new AreaIndex<Indexed & { wall: HostWall }>()
  for (const wall of walls) areas.add({ wall }, expandBbox(wall.getMidLine().bbox(), thicknessOf(wall)))
  const wallsNear = ({ x, y }: Point) => areas.search({ minX: x, minY: y, maxX: x, maxY: y }).map(({ wall }) => wall)
  for (const opening of openings) {
    findHost(opening, wallsNear, changes)
    opening.fitWall(false)
    for (const child of opening.takeGivenUp()) changes.destroyEntity(child)
  }
}
