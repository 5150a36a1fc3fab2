import { ObjectNameEnum } from '#common/objectTypes.ts'
import { WeakmapCache } from '#common/weakmapCache.ts'
import { boxesMeet, type DbEntity, type IntersectOptions } from '#database/core/objects/entity.ts'
import type { DbCurve } from '#database/entities/base/curve.ts'
import { bboIntersect, isIntersected } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { ViewHost } from '../../framework/host.ts'
import { entitiesIn } from '../../snap/candidates.ts'
import { coverOf, wayOf } from './carriers.ts'

/** From so many chosen boundaries on, those outside the view don't count. */
export const LIMIT_ENTITIES = 1000

/** Points where a target meets boundaries, by the client identifier of the boundary. */
export type Meetings = Map<string, Point[]>

type SelfCrossing = { getSelfIntersection?(): Point[] }

/** Where an open curve ends. Other vertices are places like any other. */
function endsOf(target: DbEntity): Point[] {
  if ((target as DbCurve).closed?.()) return []
  const points = target.getEndPoints()
  const [first, last] = [points[0], points[points.length - 1]]
  return !first || samePoint(first, last) ? [] : [first, last]
}

/** Where a curve crosses itself. The corners of a polyline are no crossings, though two pieces meet there. */
function selfCrossings(target: DbEntity): Point[] {
  const points = (target.toGeo() as SelfCrossing | undefined)?.getSelfIntersection?.() ?? []
  if (!points.length) return points
  const corners = target.getEndPoints()
  return points.filter((point) => !corners.some((corner) => samePoint(corner, point)))
}

/** Splines know their points by a parameter; that of another curve says nothing to the target. */
function meet(target: DbEntity, entity: DbEntity, options?: IntersectOptions): Point[] {
  const points = entity.intersectWith(target, options)
  return target.typeName === ObjectNameEnum.Spline ? points : points.map(({ x, y }) => ({ x, y }))
}

/**
 * What trimmed curves are cut at and extended ones run to: entities that the user has chosen, or everything in view.
 * A record never changes, so each pair of them is intersected once.
 */
export class Boundaries {
  /** Identifiers, since an undone deletion brings another object. */
  private chosen?: Set<string>
  private readonly cuts = new WeakmapCache<object, object, Point[]>()
  private readonly reached = new WeakmapCache<object, object, Point[]>()

  constructor(private readonly view: ViewHost) {}

  get isEverything(): boolean {
    return this.chosen === undefined
  }

  choose(entities?: readonly DbEntity[]): void {
    this.chosen = entities && new Set(entities.map(({ selId }) => selId))
  }

  /** A piece of a boundary is one too. */
  replace(source: DbEntity, pieces: readonly DbEntity[]): void {
    if (this.has(source)) for (const { cid } of pieces) this.chosen?.add(cid)
  }

  has(entity: DbEntity): boolean {
    const { chosen } = this
    return !chosen || chosen.has(entity.id ?? '') || (entity.hasCid && chosen.has(entity.cid))
  }

  /** The chosen ones that still exist; nothing when everything counts. */
  get entities(): DbEntity[] | undefined {
    const { drawing } = this.view
    return (
      this.chosen &&
      [...this.chosen].flatMap((id) => {
        const entity = drawing.getObject(id) as DbEntity | undefined
        return entity && !entity.isDestroyed() ? entity : []
      })
    )
  }

  /** Chosen ones, and so few that those outside the view count as well. */
  private get areFew(): boolean {
    return this.chosen !== undefined && this.chosen.size < LIMIT_ENTITIES
  }

  /** The boundaries that can have a point in common with what lies in the box. */
  near(box?: Bbox): DbEntity[] {
    const { view } = this
    if (this.areFew) {
      const all = this.entities as DbEntity[]
      return box ? all.filter((entity) => entity.isUnbounded || boxesMeet(entity.bbox(), box)) : all
    }
    const { viewBbox } = view
    if (box && !isIntersected(box, viewBbox)) return []
    const area = box ? bboIntersect(box, viewBbox) : viewBbox
    return entitiesIn(view.drawing, area).filter((entity) => entity.selectable && this.has(entity))
  }

  private nearAny(boxes: readonly (Bbox | undefined)[]): Iterable<DbEntity> {
    return boxes.length === 1 ? this.near(boxes[0]) : new Set(boxes.flatMap((box) => this.near(box)))
  }

  /** What stands on the target to tell about it cuts it only when somebody has chosen that. */
  private withoutMarks(target: DbEntity, found: Meetings): Meetings {
    if (this.isEverything && found.size) for (const { cid } of target.getMarks?.() ?? []) found.delete(cid)
    return found
  }

  /** Where the target can be cut: not at its own ends. With `extended` boundaries also cut where they would run on to. */
  getIntersection(target: DbEntity, extended = false): Meetings {
    const found: Meetings = new Map()
    const ends = endsOf(target)
    const isAnywhere = target.isUnbounded || extended
    const boxes = isAnywhere ? [undefined] : this.areFew ? [target.bbox()] : coverOf(target)
    for (const entity of this.nearAny(boxes)) {
      const points =
        entity === target
          ? this.cuts.get(target.attrs, target.attrs, () => selfCrossings(target))
          : this.between(target, entity, extended).filter((p) => !ends.some((end) => samePoint(end, p)))
      if (points.length) found.set(entity.cid, points)
    }
    return this.withoutMarks(target, found)
  }

  private between(target: DbEntity, entity: DbEntity, extended: boolean): Point[] {
    if (!extended) return this.cuts.get(target.attrs, entity.attrs, () => meet(target, entity))
    return this.extendedMeetings(target, entity).filter((p) => (target as DbCurve).isPtOnCurve?.(p))
  }

  /** Where the target would meet boundaries if it went on; with `extended` also those that would have to go on too. */
  getExtendedIntersection(target: DbEntity, extended = false): Meetings {
    const found: Meetings = new Map()
    const boxes = extended || this.areFew ? [undefined] : wayOf(target, this.view.viewBbox)
    for (const entity of this.nearAny(boxes)) {
      if (entity === target) continue
      const points = this.extendedMeetings(target, entity)
      if (points.length) found.set(entity.cid, points)
    }
    return this.withoutMarks(target, found)
  }

  private extendedMeetings(target: DbEntity, entity: DbEntity): Point[] {
    const { minX, maxX } = this.view.viewBbox
    return this.reached.get(target.attrs, entity.attrs, () =>
      meet(target, entity, { extended: true, length: maxX - minX }),
    )
  }
}
