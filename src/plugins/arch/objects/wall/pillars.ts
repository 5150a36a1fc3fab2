import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { ringOf } from '#database/entities/hatch/loops.ts'
import type { Point } from '#geometry/base/types.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { endPoint } from '#plugins/shared/joints/axis.ts'
import type { Dividers } from '#plugins/shared/joints/joinLines.ts'
import type { NearbyLines } from '#plugins/shared/joints/nearby.ts'
import type { JointPillar } from '../../shared/contacts.ts'
import { linked, linkedWall, pillarFields } from './links.ts'
import { axisOf } from './wallAxis.ts'
import type { Wall, WallParams } from './wallProps.ts'

const isPillar = (object: DbObject): object is JointPillar => 'wallIds' in object && 'outline' in object

/** As a ring of points. */
export const outlineOf = (pillar: JointPillar): Point[] =>
  ringOf(pillar.outline().map((part) => part.getTessellationPoints()))

/** A pillar that stands in the middle of a wall ends it on both sides, and makes it whole again when it goes. */
export function pillarDividers({ createItems, updateItems, destroyItems }: PendingChanges): Dividers<Wall> {
  const standing = [...createItems.values(), ...updateItems.values()].filter(isPillar)
  const moved = [...updateItems.values(), ...destroyItems.values()].filter(isPillar)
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
    isBetween: (spokes, joint) =>
      spokes.some(({ line, end }) => {
        const pillar = linked<DbEntity & JointPillar>(line, line.customedProps[`${end}PillarId`])
        return pillar !== undefined && isPointInPoly(joint, outlineOf(pillar))
      }),
  }
}

/** Both parts of a wall that a pillar divides end in it. */
export function linkPillars(
  changes: PendingChanges,
  { joined, lines }: { joined: ReadonlySet<Wall>; lines: NearbyLines<Wall> },
): void {
  for (const pillar of [...changes.createItems.values(), ...changes.updateItems.values()].filter(isPillar)) {
    const ring = outlineOf(pillar)
    for (const wall of lines.search(pillar.bbox(), pillar.parentId)) {
      if (!joined.has(wall)) continue
      for (const end of ['start', 'end'] as const)
        if (isPointInPoly(endPoint(wall.axis, end), ring)) {
          if (wall.customedProps[`${end}PillarId`] !== pillar.selId) wall.write({ [`${end}PillarId`]: pillar.selId })
          pillar.addWall(wall.selId)
        }
    }
  }
}
