/*
 * Keeps a named set of entities as a list of identifiers and resolves them through the drawing at
 * each call. The box and the grip are worked out from the members found that way, so they follow
 * the members without stored geometry.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { getEntitiesBbox } from '../drawing/boxes.ts'
import { DbEntity, type GripPoint } from '../objects/entity.ts'
import { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'

export interface GroupAttrs extends ObjectAttrs {
  name: string
  description: string
  /** The members. */
  ids: string[]
}

/** Entities that are picked as one. */
export class DbGroup extends DbObject<GroupAttrs> {
  static override readonly typeName = ObjectNameEnum.Group
  static override readonly drawingAttributeName = 'groups'
  static override readonly refs = [{ path: 'ids[]' }]

  override get isList(): boolean {
    return true
  }

  override beforeSetAttrs(record: GroupAttrs): GroupAttrs {
    // A missing or null list becomes an empty one, which `entities()` needs to walk it unchecked.
    super.beforeSetAttrs(record)
    record.ids ??= []
    return record
  }

  entities(): DbEntity[] {
    return this.attrs.ids.flatMap((id) => {
      const entity = this._drawing.getObject(id)
      // Identifiers that find nothing, a destroyed entity or an object that is no entity, such as
      // another group, are skipped.
      return entity instanceof DbEntity && !entity.isDestroyed() ? entity : []
    })
  }

  bbox(): Bbox {
    return getEntitiesBbox(this.entities())
  }

  /** The outermost group that holds this one. */
  getTopParent(): DbObject {
    const seen = new Set<DbObject>()
    let top: DbObject = this
    // Follows the first parent group at each level: from A in B in C it returns C. `seen` ends the
    // walk if groups hold each other in a ring.
    for (
      let next: DbObject | undefined = top;
      next && !seen.has(next);
      [next] = this._drawing.getEntityParentGroups(top)
    ) {
      seen.add(next)
      top = next
    }
    return top
  }

  /** A group shown by its centre has one grip, with which it moves as a whole. */
  getGripPoints(): GripPoint[] {
    const { minX, minY, maxX, maxY } = this.bbox()
    return [{ x: (minX + maxX) / 2, y: (minY + maxY) / 2 }]
  }
}
