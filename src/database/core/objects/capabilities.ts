import type { DbEntity } from './entity.ts'
import type { DbObject } from './object.ts'
import { definitionOf } from './parametric.ts'

/** Tests for what an object can do. The classes that can do it stand above this layer. */

type WithContent = DbEntity & { getChildrenSize?(): number }

/** The number of objects as limits see them: block content counts. Sizes come from caches, nothing is walked. */
export function countWithChildren(objects: Iterable<DbObject>): number {
  let count = 0
  for (const object of objects as Iterable<WithContent>) {
    count++
    if (object.getChildrenSize) count += object.getChildrenSize()
    else count += definitionOf(object)?.entities().length ?? 0
  }
  return count
}
