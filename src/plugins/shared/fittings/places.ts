/*
 * Finds the runs and fittings with an end near a point while changes are still pending. The
 * constructor indexes the created and updated ones once, so a `Places` has to be built after those
 * changes are in the collections. Each lookup joins that index with a search of the drawing.
 */
import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { JOINT } from '../joints/nearby.ts'
import { entitiesIn } from '../lines/beside.ts'
import { boxAbout } from '../lines/nearbyDevices.ts'
import { type Fitting, isFitting, isRun, type Run } from './contacts.ts'

interface Place extends Indexed {
  entity: Run | Fitting
}

/** The runs and fittings that end at a place, as it is after what the user did. Those that he changed are in an index. */
export class Places {
  private readonly areas = new AreaIndex<Place>()
  private readonly changed = new Set<DbEntity>()

  constructor(private readonly changes: PendingChanges) {
    for (const items of [changes.createItems, changes.updateItems])
      for (const entity of items.values())
        if ((isRun(entity) || isFitting(entity)) && !entity.isDestroyed()) {
          // Remembered so that `at` takes a changed entity from the index alone, by its new ends.
          this.changed.add(entity)
          for (const point of isRun(entity) ? entity.axis.getEndPoints() : entity.joint.mouths.map((one) => one.point))
            this.areas.add({ entity }, boxAbout(point, JOINT))
        }
  }

  at(point: Point, parentId: string | undefined): Set<Run | Fitting> {
    const box = boxAbout(point, JOINT)
    const found = new Set(this.areas.search(box).map(({ entity }) => entity))
    // The lock counts only here: a locked entity that was created or changed is still found
    // through the index.
    for (const entity of entitiesIn(this.changes.drawing, parentId, box))
      if ((isRun(entity) || isFitting(entity)) && !this.changed.has(entity) && !entity.locked) found.add(entity)
    // The index mixes all parents and may hold what was destroyed since, so both are checked at
    // each lookup.
    for (const entity of found) if (entity.isDestroyed() || entity.parentId !== parentId) found.delete(entity)
    return found
  }
}
