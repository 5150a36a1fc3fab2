/*
 * Turns the outcome of the jig into stored entities within one batch, so that a single undo brings
 * the sources back. An associative array becomes one new entity; otherwise a temporary array is
 * exploded and its items are stored one by one. In both cases the sources are destroyed last.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type ArrayData, ArrayJig } from './arrayJig.ts'
import { getDataArrayFromModels } from './dataArray.ts'
import { typeNames } from './shapes.ts'

export class ArrayCmd extends BaseCmd<ArrayData> {
  /** A layer that is chosen while the command runs is that of the array. */
  newLayerId?: string

  override initJig(attrs: this['attrs']) {
    return new ArrayJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: ArrayData): void {
    if (!data?.models.length) return
    const { drawing } = this
    const { models, type, associate, attrs } = data
    // The data shaped in the jig goes first, as it may be seen from a base point picked there.
    const record: EntityAttrs = {
      ...attrs,
      dataArray: attrs.dataArray ?? getDataArrayFromModels(models, attrs.base, drawing, attrs.rotate),
      layerId: this.newLayerId ?? attrs.layerId ?? (drawing.currentLayer ?? drawing.defaultLayer)?.selId,
      parent_id: drawing.id,
    }
    void commitChanges(this, 'ArrayCmd', models, (transaction) => {
      // An array without items returns here, before the sources are destroyed, so nothing is lost.
      if (associate) transaction.newEntity(typeNames[type], record)
      else if (!this.createItems(transaction, models, drawing.createTempEntity(typeNames[type], record))) return
      for (const model of models) transaction.destroyEntity(model)
    })
  }

  /** The items as entities of their own, in the groups of what they were made from. False when there are none. */
  private createItems(transaction: BatchRequestTransaction, models: readonly DbEntity[], array: DbEntity): boolean {
    const items = array.explode().map(({ typeName, attributes }) => transaction.newEntity(typeName, attributes))
    if (!items.length) return false
    const { drawing } = transaction
    // The set makes sure that a group holding several sources is extended once.
    for (const group of new Set(models.flatMap((model) => drawing.getEntityParentGroups(model)))) {
      const grouped = models.map((model) => drawing.getEntityParentGroups(model).includes(group))
      // Relies on the items coming copy by copy in the order of the sources. With two sources,
      // items 0 and 2 stem from source 0.
      const members = items.filter((_, i) => grouped[i % models.length]).map((item) => item.selId)
      group.updateAttrs((draft) => {
        draft.ids = [...draft.ids, ...members]
      })
      transaction.updateEntity(group)
    }
    return true
  }
}
