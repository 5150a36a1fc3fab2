/*
 * Works out from the pending changes of one step where pillars divide walls and where they no
 * longer do. The former joints come from the attributes that pillars and walls had before the
 * step, the new cuts from the shapes they have now. Cuts and joints are both tested against the
 * outline of the pillar as a ring, after a coarser search by boxes.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { ringOf } from '#database/entities/hatch/loops.ts'
import type { Point } from '#geometry/base/types.ts'
import { endPoint } from '#plugins/shared/joints/axis.ts'
import { crossings, type Dividers } from '#plugins/shared/joints/joinLines.ts'
import { JOINT, Nearby } from '#plugins/shared/joints/nearby.ts'
import { isPillar, type JointPillar } from '../../shared/contacts.ts'
import { isCovered } from './covering.ts'
import { linked, linkedWall, pillarFields } from './links.ts'
import { axisOf } from './wallAxis.ts'
import { isWall, type Wall, type WallParams } from './wallProps.ts'

/** As a ring of points. */
export const outlineOf = (pillar: JointPillar): Point[] =>
  ringOf(pillar.outline().map((part) => part.getTessellationPoints()))

/** The pillars near a place as they will be after the step. */
export function pillarsNear({ drawing, createItems, updateItems }: PendingChanges): Nearby<JointPillar> {
  const near = new Nearby(drawing, isPillar, (pillar) => pillar.bbox())
  // Pillars that the step creates or changes are put in here with their present boxes, and
  // destroyed ones are passed over.
  for (const items of [createItems, updateItems])
    for (const object of items.values()) if (isPillar(object) && !object.isDestroyed()) near.put(object)
  return near
}

/**
 * A pillar that stands in the middle of a wall ends it on both sides, whichever of them came first, and makes it whole
 * again when it goes.
 */
export function pillarDividers(changes: PendingChanges, isReshaped: (wall: Wall) => boolean): Dividers<Wall> {
  const { createItems, updateItems, destroyItems } = changes
  const present = [...createItems.values(), ...updateItems.values()].filter((object) => !object.isDestroyed())
  const standing = present.filter(isPillar)
  // An updated pillar counts even if it stands where it did; a created one has no former place to
  // give up.
  const moved = [...updateItems.values(), ...destroyItems.values()].filter(isPillar)
  const near = pillarsNear(changes)
  return {
    left: moved.flatMap((pillar) =>
      (pillar.originAttrs?.wallIds ?? []).flatMap((id: string) => {
        const wall = linkedWall(pillar, id)
        // The former shape is used because the wall itself may have changed in the same step. Two
        // pieces that met in the pillar can both yield the same point, one as its end and one as
        // its start; such duplicates are not removed here.
        const former: WallParams | undefined = wall?.originAttrs?.customedProps
        if (!former) return []
        return pillarFields
          .filter((field) => linked(pillar, former[field]) === pillar || former[field] === pillar.id)
          .map((field) => ({
            point: endPoint(axisOf(former), field === 'startPillarId' ? 'start' : 'end'),
            parentId: pillar.parentId,
          }))
      }),
    ),
    cuts(lines) {
      // Cuts at the point of the axis nearest to the pillar's position. A pillar 400 square at
      // (3000, 20) on a wall from (0, 0) to (9000, 0) gives (3000, 0). If the pillar covers an end
      // of the axis, the wall ends in it and there is nothing to divide.
      const cutBy = (pillar: JointPillar, wall: Wall): [Wall, Point][] => {
        const ring = outlineOf(pillar)
        const { snapPos } = wall.axis.getNearest(pillar.attrs.position)
        if (!isCovered(ring, snapPos) || wall.axis.getEndPoints().some((end) => isCovered(ring, end))) return []
        // Walls that meet in a pillar divide each other there.
        const isMet = lines
          .search(pillar.bbox(), wall.parentId)
          .some((other) => other !== wall && crossings(wall.axis, other.axis).some((point) => isCovered(ring, point)))
        return isMet ? [] : [[wall, snapPos]]
      }
      // Pillars of this step are tried on the walls near them, and reshaped walls on the pillars
      // near them. The second pass leaves out pillars of the first, so that no pair is cut twice.
      const drawn = present.filter(isWall).filter(isReshaped)
      return [
        ...standing.flatMap((pillar) =>
          lines.search(pillar.bbox(), pillar.parentId).flatMap((wall) => cutBy(pillar, wall)),
        ),
        ...drawn.flatMap((wall) =>
          near
            .search(wall.axis.getBbox(), wall.parentId)
            .flatMap((pillar) => (standing.includes(pillar) ? [] : cutBy(pillar, wall))),
        ),
      ]
    },
    // The search only finds pillars within JOINT of the joint; one counts if its outline covers
    // the joint itself.
    isBetween: ([{ line }], joint) =>
      near.around(joint, JOINT, line.parentId).some((pillar) => isCovered(outlineOf(pillar), joint)),
  }
}
