/*
 * Applies a finished join to the drawing in one transaction. MergeJig supplies the curves to
 * delete and the records to create, and an empty list of records ends in a hint instead of a
 * commit.
 */
import { tell } from '#common/program/notify.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type MergeData, MergeJig } from './mergeJig.ts'

export class MergeCmd extends BaseCmd<MergeData> {
  override initJig(attrs: this['attrs']) {
    return new MergeJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: MergeData): void {
    if (!data) return
    const { deletedEntities, newEntities } = data
    if (!newEntities.length) {
      tell('tips.join.nothing')
      return
    }
    void commitChanges(this, 'MergeCmd', deletedEntities, (transaction) => {
      for (const { type, attrs, source } of newEntities) {
        const entity = transaction.newEntity(type, {
          ...source.cloneStyleAttrs(),
          parent_id: source.attrs.parent_id,
          ...attrs,
        })
        // The map leads from the curve that lent its style to the curve replacing it, and is
        // filled before the loop below destroys that source.
        transaction.oldNewEntityMap.set(source, { entity, isReplace: true })
      }
      for (const entity of deletedEntities) transaction.destroyEntity(entity)
    })
  }
}
