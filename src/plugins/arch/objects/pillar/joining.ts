import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import { ringOf } from '#database/entities/hatch/loops.ts'
import { expandBbox, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import type { HostWall, JointPillar } from '../../shared/contacts.ts'
import { Arch_UDO_TYPE, ArchObjectNameEnum, ArchType } from '../../shared/names.ts'

const pillarTypes: readonly string[] = [ArchObjectNameEnum.Pillar, ArchType.CORNER_PILLAR]
const isPillar = (object: { typeName: string }): object is JointPillar => pillarTypes.includes(object.typeName)
const isWall = (object: { typeName: string }): object is HostWall => object.typeName === ArchObjectNameEnum.Wall

/** Wall ends on the very outline count as well. */
const NEAR = 0.1

const endsOf = (wall: HostWall): { point: Point; pillarId?: string | null; isStart: boolean }[] => [
  { point: wall.start(), pillarId: wall.customedProps.startPillarId, isStart: true },
  { point: wall.end(), pillarId: wall.customedProps.endPillarId, isStart: false },
]

function redraw(entity: DbEntity, changes: PendingChanges): void {
  if (isParametric(entity)) entity.needUpdateAnonymous = true
  changes.updateEntity(entity)
}

/** Changed walls by the places and the pillars of their ends: the drawing still finds them where they were. */
class ChangedWalls {
  private readonly areas = new AreaIndex<Indexed & { wall: HostWall }>()
  private readonly byPillar = new Map<string, HostWall[]>()

  constructor(walls: readonly HostWall[]) {
    for (const wall of walls) {
      const ends = endsOf(wall)
      this.areas.add({ wall }, getBboxFromPoints(ends.map(({ point }) => point)))
      for (const { pillarId } of ends)
        if (pillarId) this.byPillar.set(pillarId, [...(this.byPillar.get(pillarId) ?? []), wall])
    }
  }
  /** Those that may end in the pillar, and those that say so. */
  at(pillar: JointPillar): HostWall[] {
    const naming = [pillar.id, pillar.cid].flatMap((id) => (id && this.byPillar.get(id)) || [])
    return [...this.areas.search(expandBbox(pillar.bbox(), NEAR)).map(({ wall }) => wall), ...naming]
  }
}

/**
 * Pillars and the walls that end in them know each other: a wall leaves out what the pillar covers. Runs before every
 * commit in drawings with pillars.
 */
export function followPillars(changes: PendingChanges): void {
  const { drawing, createItems, updateItems, destroyItems } = changes
  const changed = [...createItems.values(), ...updateItems.values()].filter((object) => !object.isDestroyed())
  const walls = changed.filter(isWall)
  const near = (entity: DbEntity) => drawing.searchEntities(expandBbox(entity.bbox(), NEAR)) as DbEntity[]
  /** Where a wall ends now, and in which it ended before. */
  const atEnds = (wall: HostWall): JointPillar[] =>
    endsOf(wall).flatMap(({ point, pillarId }) => {
      const named = pillarId ? (drawing.getObject(pillarId) as JointPillar | undefined) : undefined
      const here = drawing.searchEntities(expandBbox(getBboxFromPoints([point]), NEAR)).filter(isPillar)
      return named && !named.isDestroyed() ? [named, ...here] : here
    })
  const pillars = new Set([...changed.filter(isPillar), ...walls.flatMap(atEnds)])
  const redrawn = new Set<HostWall>()
  const changedWalls = new ChangedWalls(walls)

  for (const pillar of pillars) {
    const ring = ringOf(pillar.outline().map((edge) => edge.getTessellationPoints()))
    const linked = pillar.wallIds.flatMap((id) => (drawing.getObject(id) as HostWall | undefined) ?? [])
    const before = pillar.wallIds
    for (const wall of new Set([...linked, ...changedWalls.at(pillar), ...near(pillar).filter(isWall)])) {
      if (wall.isDestroyed() || wall.parentId !== pillar.parentId) continue
      const inside = endsOf(wall).filter(({ point }) => isPointInPoly(point, ring, NEAR))
      const isOwn = (id: string | null | undefined) => Boolean(id) && (id === pillar.id || id === pillar.cid)
      if (inside.length) {
        pillar.addWall(wall.selId)
        for (const { pillarId, isStart } of inside) {
          if (isOwn(pillarId)) continue
          if (isStart) wall.addRefStartPillar(pillar)
          else wall.addRefEndPillar(pillar)
          redrawn.add(wall)
        }
      } else if (endsOf(wall).some(({ pillarId }) => isOwn(pillarId))) {
        wall.removeRefPillar(pillar)
        pillar.replaceWall(wall.selId)
        redrawn.add(wall)
      }
    }
    if (pillar.wallIds !== before) changes.updateEntity(pillar)
  }

  for (const pillar of [...destroyItems.values()].filter(isPillar))
    for (const id of pillar.wallIds) {
      const wall = drawing.getObject(id) as HostWall | undefined
      if (!wall || wall.isDestroyed()) continue
      wall.removeRefPillar(pillar)
      redrawn.add(wall)
    }
  // The drawing may have begun to fill them by their material.
  const isSet = changed.some(({ typeName }) => typeName === Arch_UDO_TYPE.ARCH_AETTING)
  const refilled = isSet ? pillarTypes.flatMap((type) => drawing.getModelsByTypeName(type)) : []
  for (const entity of [...redrawn, ...refilled]) redraw(entity, changes)
}
