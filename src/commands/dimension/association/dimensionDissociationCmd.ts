/*
 * Unties selected dimensions from what they measure. The selection stage decides which entities
 * can be picked, and the command then filters them with isTied and commits the change to all of
 * them as one step.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isTied } from '#database/entities/dimension/following.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { SelectionJig } from '../../framework/stages/selectThenActJig.ts'

export class DimensionDissociationJig extends SelectionJig {
  readonly operation = 'dissociate'

  override canOperate(entity: DbEntity): boolean {
    // Asks whether the entity has such a member, not whether it is true, so a dimension that is
    // already loose passes this test too.
    return 'isTied' in entity && super.canOperate(entity)
  }
  override onSelected(entities: DbEntity[]): void {
    this.addHistroy(this.text('cmd.dimensionAssociation.disassociated', { X: entities.length }))
    super.onSelected(entities)
  }
}

/** Dimensions stay as they are and follow nothing any more. */
export default class DimensionDissociationCmd extends BaseCmd<{ entities: DbEntity[] }> {
  override initJig(attrs: this['attrs']) {
    return new DimensionDissociationJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: { entities: DbEntity[] }): void {
    // Without data the list is empty, and nothing is committed.
    const dimensions = (data?.entities ?? []).filter(isTied)
    if (!dimensions.length) return
    void commitChanges(this, 'DimensionDissociationCmd', dimensions, (transaction) => {
      for (const dimension of dimensions) {
        dimension.dissociate()
        transaction.updateEntity(dimension)
      }
      // Runs once after the loop, when every dimension has been dissociated and queued.
      transaction.disconnectRefModel()
    })
  }
}
