import { ObjectNameEnum } from '#common/objectTypes.ts'
import { WeakmapCache } from '#common/weakmapCache.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import type { SnapCandidate } from './finders.ts'

/** Where more entities than these meet, nobody can tell which crossing is meant. */
const MAX_CROSSING_ENTITIES = 10

/** Crossings of the entities about the pointer. A record never changes, so each pair is worked out once. */
export class Intersections {
  private readonly known = new WeakmapCache<object, object, readonly Point[]>()

  /** The second one's curve looks for the first; a construction line would find no spline. */
  private between(a: DbEntity, b: DbEntity): readonly Point[] {
    return this.known.get(a.attrs, b.attrs, () =>
      b.typeName === ObjectNameEnum.XLine ? b.intersectWith(a) : a.intersectWith(b),
    )
  }
  private within(entity: DbEntity): readonly Point[] {
    return this.known.get(entity.attrs, entity.attrs, () => {
      const geo = entity.toGeo() as { getSelfIntersection?(): Point[] } | undefined
      return geo?.getSelfIntersection?.() ?? []
    })
  }

  getIntersections(models: readonly DbEntity[]): Point[] {
    if (models.length > MAX_CROSSING_ENTITIES) return []
    return models.flatMap((model, i) => [
      ...this.within(model),
      ...models.slice(i + 1).flatMap((other) => this.between(model, other)),
    ])
  }

  /** The nearest one closer than `tol`. */
  getIntersectSnap(models: readonly DbEntity[], pos: Point, tol: number): SnapCandidate | undefined {
    let best: SnapCandidate | undefined
    for (const snapPos of this.getIntersections(models)) {
      const away = distance(snapPos, pos)
      if (away < (best?.distance ?? tol)) best = { snapPos, distance: away, snapMode: OsnapEnum.intersection }
    }
    return best
  }
}
