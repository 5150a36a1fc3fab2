import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import type { DbDrawing, PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { createByCenterAndDistance } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { entitiesIn } from '../lines/beside.ts'
import { type Axis, type End, endPoint } from './axis.ts'

export interface JoinedLine extends DbEntity {
  readonly axis: Axis
}

/** A line at one of its ends. */
export interface Spoke<L> {
  line: L
  end: End
}

/** Ends that are closer belong to one joint. */
export const JOINT = 1e-3

interface Place<E> extends Indexed {
  entity: E
}

/** Entities of a kind near a place as they will be after the step. Those that it changes are put into an index of their own. */
export class Nearby<E extends DbEntity> {
  private readonly areas = new AreaIndex<Place<E>>()
  private readonly places = new Map<DbEntity, Place<E>>()

  constructor(
    private readonly drawing: DbDrawing,
    private readonly matches: (object: unknown) => object is E,
    private readonly boxOf: (entity: E) => Bbox,
  ) {}

  /** After one came or has changed its place. */
  put(entity: E): void {
    const place = this.places.get(entity) ?? { entity }
    this.areas.remove(place)
    this.places.set(entity, place)
    this.areas.add(place, this.boxOf(entity))
  }

  search(box: Bbox, parentId: string | undefined): E[] {
    const known = this.areas.search(box).map(({ entity }) => entity)
    const others = this.stored(box, parentId).filter((entity) => !this.places.has(entity))
    return [...known, ...others].filter((entity) => entity.parentId === parentId && !entity.isDestroyed())
  }
  protected stored(box: Bbox, parentId: string | undefined): E[] {
    return entitiesIn(this.drawing, parentId, box).filter(this.matches)
  }

  around(point: Point, reach: number, parentId: string | undefined): E[] {
    return this.search(createByCenterAndDistance(point, reach), parentId)
  }
}

export class NearbyLines<L extends JoinedLine> extends Nearby<L> {
  constructor({ drawing }: PendingChanges, matches: (object: unknown) => object is L) {
    super(drawing, matches, (line) => line.axis.getBbox())
  }

  /** What the step makes is its own, also before an open block counts it among its parts. */
  protected override stored(box: Bbox, parentId: string | undefined): L[] {
    return super.stored(box, parentId).filter((line) => !line.locked)
  }

  at(joint: Point, parentId: string | undefined): Spoke<L>[] {
    return this.around(joint, JOINT, parentId).flatMap((line) =>
      (['start', 'end'] as const)
        .filter((end) => samePoint(endPoint(line.axis, end), joint, JOINT))
        .map((end) => ({ line, end })),
    )
  }
}
