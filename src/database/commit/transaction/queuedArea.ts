import { AreaIndex } from '#database/core/drawing/areaIndex.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox } from '#geometry/base/types.ts'

interface Place {
  entity: DbEntity
  areaSlot?: number
}

const isFinite = ({ minX, minY, maxX, maxY }: Bbox): boolean => Number.isFinite(minX + minY + maxX + maxY)

/** What a step has queued so far, by where it will be. */
export class QueuedArea {
  private readonly areas = new AreaIndex<Place>()
  private readonly places = new Map<DbEntity, Place>()
  private readonly everywhere = new Set<DbEntity>()
  /** Measured at the next search: commands often change what they have just queued. */
  private readonly waiting = new Set<DbEntity>()

  /** Whenever it is queued, also once more after a change. */
  note(entity: DbEntity): void {
    this.waiting.add(entity)
  }

  search(box: Bbox): DbEntity[] {
    for (const entity of this.waiting) this.enter(entity)
    this.waiting.clear()
    const near = this.areas.search(box).map(({ entity }) => entity)
    return [...this.everywhere, ...near.filter((entity) => boxesMeet(entity.bbox(), box))]
  }

  private enter(entity: DbEntity): void {
    const place = this.places.get(entity) ?? { entity }
    this.areas.remove(place)
    this.everywhere.delete(entity)
    this.places.set(entity, place)
    if (entity.isUnbounded || !isFinite(entity.bbox())) this.everywhere.add(entity)
    else this.areas.add(place, entity.bbox())
  }
}
