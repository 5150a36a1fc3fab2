import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { ringOf } from '#database/entities/hatch/loops.ts'
import type { Point } from '#geometry/base/types.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { endPoint } from '#plugins/shared/joints/axis.ts'
import type { Dividers } from '#plugins/shared/joints/joinLines.ts'
import { JOINT, Nearby } from '#plugins/shared/joints/nearby.ts'
import { isPillar, type JointPillar } from '../../shared/contacts.ts'
import { linked, linkedWall, pillarFields } from './links.ts'
import { axisOf } from './wallAxis.ts'
import type { Wall, WallParams } from './wallProps.ts'

/** As a ring of points. */
export const outlineOf = (pillar: JointPillar): Point[] =>
  ringOf(pillar.outline().map((part) => part.getTessellationPoints()))

/** The pillars near a place as they will be after the step. */
export function pillarsNear({ drawing, createItems, updateItems }: PendingChanges): Nearby<JointPillar> {
  const near = new Nearby(drawing, isPillar, (pillar) => pillar.bbox())
  for (const items of [createItems, updateItems])
    for (const object of items.values()) if (isPillar(object) && !object.isDestroyed()) near.put(object)
  return near
}

/** A pillar that stands in the middle of a wall ends it on both sides, and makes it whole again when it goes. */
export function pillarDividers(changes: PendingChanges): Dividers<Wall> {
  const { createItems, updateItems, destroyItems } = changes
  const standing = [...createItems.values(), ...updateItems.values()].filter(isPillar)
  const moved = [...updateItems.values(), ...destroyItems.values()].filter(isPillar)
  const near = pillarsNear(changes)
  return {
    left: moved.flatMap((pillar) =>
      (pillar.originAttrs?.wallIds ?? []).flatMap((id: string) => {
        const wall = linkedWall(pillar, id)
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
    cuts: (lines) =>
      standing
        .filter((pillar) => !pillar.isDestroyed())
        .flatMap((pillar) => {
          const ring = outlineOf(pillar)
          return lines.search(pillar.bbox(), pillar.parentId).flatMap((wall): [Wall, Point][] => {
            const { snapPos } = wall.axis.getNearest(pillar.attrs.position)
            const isInside =
              isPointInPoly(snapPos, ring) && wall.axis.getEndPoints().every((p) => !isPointInPoly(p, ring))
            return isInside ? [[wall, snapPos]] : []
          })
        }),
    isBetween: ([{ line }], joint) =>
      near.around(joint, JOINT, line.parentId).some((pillar) => isPointInPoly(joint, outlineOf(pillar))),
  }
}
