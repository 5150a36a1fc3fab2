/*
 * Finds the walls that a step may have affected, tests both ends of each against the outlines of
 * nearby pillars, and writes the pillar links of the wall. Meanwhile it notes, pillar by pillar,
 * which walls end there, and afterwards brings the wall lists of those pillars in line. The
 * pending changes serve as input and output: they tell what was created, updated or destroyed, and
 * altered walls and pillars are reported back through them.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import { hasOnlyNewLook } from '#database/entities/base/formerShapes.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { endPoint } from '#plugins/shared/joints/axis.ts'
import { Nearby } from '#plugins/shared/joints/nearby.ts'
import { isPillar, type JointPillar, pillarTypes } from '../../shared/contacts.ts'
import { Arch_UDO_TYPE } from '../../shared/names.ts'
import { isCovered } from '../wall/covering.ts'
import { linked, linkedWall, pillarsOf, redrawWall } from '../wall/links.ts'
import { outlineOf, pillarsNear } from '../wall/pillars.ts'
import { isWall, type Wall, type WallParams } from '../wall/wallProps.ts'

/** Wall ends on the very outline count as well. */
const NEAR = 0.1

/**
 * Pillars and the walls that end in them know each other: a wall leaves out what the pillar covers. Runs before every
 * commit in drawings with pillars, when the walls are joined.
 */
export function followPillars(changes: PendingChanges): void {
  const { drawing, createItems, updateItems, destroyItems } = changes
  const isMeant = (object: DbObject) => !object.isDestroyed() && !hasOnlyNewLook(object)
  const present = [...createItems.values(), ...updateItems.values()].filter(isMeant)
  const gone = [...destroyItems.values()]
  const changedWalls = present.filter(isWall)
  const changed = new Set([...present, ...gone].filter(isPillar))
  const nearPillars = pillarsNear(changes)
  const nearWalls = new Nearby(drawing, isWall, ({ axis }) => axis.getBbox())
  for (const wall of changedWalls) nearWalls.put(wall)

  // One pillar may be tested against many wall ends, so its outline is worked out once per run.
  const rings = new Map<JointPillar, Point[]>()
  const holds = (pillar: JointPillar, point: Point): boolean => {
    const ring = rings.get(pillar) ?? outlineOf(pillar)
    rings.set(pillar, ring)
    return isCovered(ring, point, NEAR)
  }

  // Besides the changed walls these are the ones a changed pillar still lists, which it may have
  // moved away from, and the ones near its present place.
  const walls = new Set<Wall>(changedWalls)
  for (const pillar of changed) {
    for (const wall of pillar.wallIds.flatMap((id) => linkedWall(pillar, id) ?? [])) walls.add(wall)
    if (!pillar.isDestroyed())
      for (const wall of nearWalls.search(expandBbox(pillar.bbox(), NEAR), pillar.parentId)) walls.add(wall)
  }

  /** The walls that end in each pillar; none for one that has lost its last. */
  const ending = new Map<JointPillar, Set<Wall>>()
  // Without a wall this still makes an entry, so that the last loop visits the pillar and can
  // empty its list.
  const noteEnd = (pillar: JointPillar, wall?: Wall) => {
    const list = ending.get(pillar) ?? new Set()
    ending.set(pillar, wall ? list.add(wall) : list)
  }
  for (const pillar of [...changed, ...gone.filter(isWall).flatMap(pillarsOf)]) noteEnd(pillar)
  for (const wall of walls) {
    const links: Partial<WallParams> = {}
    let isCovered = false
    for (const end of ['start', 'end'] as const) {
      const field = `${end}PillarId` as const
      const point = endPoint(wall.axis, end)
      const named = linked<JointPillar>(wall, wall.customedProps[field])
      if (named) noteEnd(named)
      // The pillar named so far comes first, so it stays the chosen one where two pillars overlap
      // at the end.
      const here = new Set([...(named ? [named] : []), ...nearPillars.around(point, NEAR, wall.parentId)])
      const holding = [...here].filter((one) => one.parentId === wall.parentId && holds(one, point))
      for (const pillar of holding) noteEnd(pillar, wall)
      const [pillar] = holding
      // The second condition clears an id that no longer leads to a pillar: both sides are then
      // undefined, yet the field is still set.
      if (pillar !== named || (wall.customedProps[field] && !pillar)) links[field] = pillar?.selId ?? null
      // A pillar that was resized may keep its link, but the wall has to be cut anew.
      isCovered ||= holding.some((one) => changed.has(one))
    }
    const isRelinked = Object.keys(links).length > 0
    if (isRelinked) wall.write(links)
    if (isRelinked || isCovered) redrawWall(wall, changes)
  }

  for (const [pillar, own] of ending) {
    if (pillar.isDestroyed()) continue
    const before = pillar.wallIds
    for (const id of before) {
      const wall = drawing.getObject(id)
      // A living wall leaves the list only if its ends were tested in this run; one that was not
      // looked at keeps its place.
      const isLeft =
        isWall(wall) && (wall.isDestroyed() ? destroyItems.has(wall.cid) : walls.has(wall) && !own.has(wall))
      if (isLeft) pillar.replaceWall(id)
    }
    for (const wall of own) pillar.addWall(wall.selId)
    if (pillar.wallIds !== before) changes.updateEntity(pillar)
  }

  // The drawing may have begun to fill them by their material.
  if (present.some(({ typeName }) => typeName === Arch_UDO_TYPE.ARCH_AETTING))
    for (const pillar of pillarTypes.flatMap((type) => drawing.getModelsByTypeName(type))) {
      // The attributes of these pillars are unchanged, so their content has to be marked for
      // rebuilding by hand.
      if (isParametric(pillar)) pillar.needUpdateAnonymous = true
      changes.updateEntity(pillar)
    }
}
