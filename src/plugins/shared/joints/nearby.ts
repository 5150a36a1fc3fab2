import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { boxesMeet, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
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

interface Place<L> extends Indexed {
  line: L
}

/** The lines near a place as they will be after the step. Those that it changes are kept in an index of their own. */
export class NearbyLines<L extends JoinedLine> {
  private readonly areas = new AreaIndex<Place<L>>()
  private readonly places = new Map<L, Place<L>>()

  constructor(
    private readonly changes: PendingChanges,
    private readonly matches: (object: unknown) => object is L,
  ) {}

  /** After a line came or its axis changed. */
  put(line: L): void {
    const place = this.places.get(line) ?? { line }
    this.areas.remove(place)
    this.places.set(line, place)
    this.areas.add(place, line.axis.getBbox())
  }

  search(box: Bbox, parentId: string | undefined): L[] {
    const { places, matches } = this
    const known = this.areas.search(box).map(({ line }) => line)
    const others = this.stored(box, parentId).filter(matches)
    // What the step makes is its own, also before an open block counts it among its parts.
    return [...known, ...others.filter((line) => !places.has(line) && !line.locked)].filter(
      (line) => line.parentId === parentId && !line.isDestroyed(),
    )
  }

  /** What lies on a sheet or in a block is in no index. */
  private stored(box: Bbox, parentId: string | undefined): DbEntity[] {
    const { drawing } = this.changes
    if (!parentId || parentId === drawing.id) return drawing.searchEntities(box)
    const owner = drawing.getObject(parentId) as { entities?(): DbEntity[] } | undefined
    return (owner?.entities?.() ?? []).filter((entity) => boxesMeet(entity.bbox(), box))
  }

  around(point: Point, reach: number, parentId: string | undefined): L[] {
    return this.search(expandBbox({ minX: point.x, minY: point.y, maxX: point.x, maxY: point.y }, reach), parentId)
  }

  at(joint: Point, parentId: string | undefined): Spoke<L>[] {
    return this.around(joint, JOINT, parentId).flatMap((line) =>
      (['start', 'end'] as const)
        .filter((end) => samePoint(endPoint(line.axis, end), joint, JOINT))
        .map((end) => ({ line, end })),
    )
  }
}
