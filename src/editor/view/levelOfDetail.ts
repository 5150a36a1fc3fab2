import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import type { Bbox } from '#geometry/base/types.ts'

/** Curves are cut finely enough for twice the scale at which they are drawn. */
const GROWTH = 2
/** On anything smaller, in pixels, corners can't be seen. */
const SMALLEST = 24
/** Entities between two looks at the clock. */
const STEP = 20

/** What is on the screen at one scale, in pixels per drawing unit. */
export interface SeenRegion {
  scale: number
  entities: Iterable<DbEntity>
}

export interface DetailHost {
  draw(entity: DbEntity): RenderGeometry
  /** Puts new geometries in the place of the old ones. */
  replace(drawn: Map<DbEntity, RenderGeometry>): void
}

const pixelsOf = ({ minX, minY, maxX, maxY }: Bbox, scale: number) => Math.max(maxX - minX, maxY - minY) * scale

/**
 * Curves are drawn as short segments for the scale of that moment. When the view rests after a zoom, the few large ones
 * in view are drawn anew. Entities that never ask for the scale while they draw are left alone.
 */
export class LevelOfDetail {
  private base = 0
  /** Entities that were drawn at another scale than the rest; infinite for those that have no curves. */
  private readonly drawnAt = new Map<DbEntity, number>()
  /** What may show corners, region by region. */
  private queue: { scale: number; left: Iterator<DbEntity> }[] = []
  /** Set when an entity reads the scale. */
  asked = false

  constructor(private readonly host: DetailHost) {}

  /** The same options, which notice when the scale is read. */
  watch(options: RenderOptions): RenderOptions {
    const { scale } = options
    const read = () => {
      this.asked = true
      return scale
    }
    // Defining a property on a finished object costs many times as much, and previews come by at every move.
    return {
      ...options,
      get scale() {
        return read()
      },
    }
  }

  /** Everything is drawn anew at this scale. */
  reset(scale: number): void {
    this.base = scale
    this.drawnAt.clear()
    this.queue = []
  }

  drawn(entity: DbEntity, scale: number): void {
    if (scale !== this.base) this.drawnAt.set(entity, scale)
    else this.drawnAt.delete(entity)
  }

  forget(entity: DbEntity): void {
    this.drawnAt.delete(entity)
  }

  /** What is seen is looked through for corners while there is time: it may be the whole of a large drawing. */
  look(seen: readonly SeenRegion[]): void {
    this.queue = seen.map(({ scale, entities }) => ({ scale, left: entities[Symbol.iterator]() }))
  }

  private showsCorners(entity: DbEntity, scale: number): boolean {
    if (entity.typeName === ObjectNameEnum.Line || entity.isDestroyed()) return false
    if ((this.drawnAt.get(entity) ?? this.base) * GROWTH >= scale) return false
    return entity.display && pixelsOf(entity.bbox(), scale) > SMALLEST
  }

  /** Whether the model is seen so much larger than it was drawn that looking is worth while. */
  isCoarse(scale: number): boolean {
    return this.base * GROWTH < scale
  }

  /** Looks and draws for a few milliseconds; answers whether anything changed or is left to do. */
  run(milliseconds: number): boolean {
    const { queue } = this
    if (!queue.length) return false
    const end = performance.now() + milliseconds
    const drawn = new Map<DbEntity, RenderGeometry>()
    for (let done = 0; queue.length; done++) {
      if (done % STEP === STEP - 1 && performance.now() > end) break
      const { scale, left } = queue[queue.length - 1]
      const next = left.next()
      if (next.done) queue.pop()
      if (next.done || !this.showsCorners(next.value, scale)) continue
      const entity = next.value
      const geometry = this.draw(entity)
      if (geometry) drawn.set(entity, geometry)
      else this.drawnAt.set(entity, Number.POSITIVE_INFINITY)
    }
    if (drawn.size) this.host.replace(drawn)
    return drawn.size > 0 || queue.length > 0
  }

  private draw(entity: DbEntity): RenderGeometry | undefined {
    this.asked = false
    try {
      const geometry = this.host.draw(entity)
      return this.asked ? geometry : undefined
    } catch {
      // It was reported when it was drawn first.
      return undefined
    }
  }
}
