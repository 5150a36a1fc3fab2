import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { measuredPoints } from '#database/entities/dimension/continued/chain.ts'
import { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import { followed, type PointTie, tiesOf } from '#database/entities/dimension/continued/ties.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { along, distance, dot, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { DbWall } from '#plugins/arch/objects/wall/wall.ts'
import { type Axis, SAME_WAY, travelAt } from '#plugins/shared/joints/axis.ts'
import { isNamed, linked } from '#plugins/shared/lines/contacts.ts'
import { facesOf } from '#plugins/shared/placing/besideWalls.ts'
import { WaterType } from '../../names.ts'

/** Farther than any building. */
const FAR = 1e7

/** What a row of sprinklers may be measured up to: the faces of a wall, or an axis. */
function facesTowards(entity: DbEntity): readonly Axis[] | undefined {
  if (entity instanceof DbWall) return facesOf(entity)
  return isDbLine(entity) ? [new GeoLine(...(entity.getEndPoints() as [Axis['start'], Axis['end']]))] : undefined
}

/** From the outer sprinkler straight on to what has turned, as far as that still stands there. */
function measureAnew(chain: DbContinueDimension, turned: DbEntity, faces: readonly Axis[]): void {
  const { items } = chain
  const ties = tiesOf(items)
  const isOn = (tie: PointTie | undefined) => isNamed(tie?.on ?? [], turned)
  const isNozzle = (tie: PointTie | undefined) => linked(chain, tie?.on[0])?.typeName === WaterType.Nozzle
  const place = ties.findIndex(isOn)
  const points = measuredPoints(items)
  const row = points.filter((_, i) => isNozzle(ties[i]))
  if (place < 0 || row.length < 2) return
  const former = chain.originAttrs?.customedProps.alignedDimensions ?? items
  const isFirst = isOn(tiesOf(former)[0])
  const [end, next] = isFirst ? row : row.toReversed()
  const way = unit(sub(end, next))
  // Square to the row it goes on as any wall does.
  if (faces.every((face) => Math.abs(dot(travelAt(face, face.start), way)) < SAME_WAY)) return
  // It may have come to stand among them.
  const ray = new GeoLine(along(end, way, -FAR), along(end, way, FAR))
  const [met] = faces.flatMap((face) => ray.intersectWith(face)).sort((a, b) => distance(a, end) - distance(b, end))
  if (met && samePoint(met, points[place])) return
  const measured = followed(items, new Map([[place, met ?? ray.end]]))
  const alignedDimensions = met ? measured : isFirst ? measured.slice(1) : measured.slice(0, -1)
  chain.replaceAttrs({ ...chain.attrs, customedProps: { ...chain.customedProps, alignedDimensions } })
}

/** Runs before every commit, when chains have gone with what they measure. */
export function followNozzleSizes(changes: PendingChanges): void {
  for (const entity of [...changes.updateItems.values()] as DbEntity[]) {
    const { reactorIds = [] } = entity.attrs
    const faces = reactorIds.length && !entity.isDestroyed() ? facesTowards(entity) : undefined
    for (const name of reactorIds) {
      const chain = changes.drawing.getObject(name)
      if (!faces || !(chain instanceof DbContinueDimension) || chain.isDestroyed() || chain.locked) continue
      const { attrs } = chain
      measureAnew(chain, entity, faces)
      if (chain.attrs !== attrs) changes.updateEntity(chain)
    }
  }
}
