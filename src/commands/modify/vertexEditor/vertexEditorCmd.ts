/*
 * Runs the vertex jig on one entity and commits the record it ends with. Without an unlocked
 * entity there is no jig, and without data nothing is committed.
 */
import { DbEntity } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type VertexEditorData, VertexEditorJig } from './vertexEditorJig.ts'

/** Offered by the prompt while a grip is being moved. */
export class VertexEditorCmd extends BaseCmd<VertexEditorData> {
  override initJig(attrs: this['attrs']) {
    const { entity } = attrs
    if (!(entity instanceof DbEntity) || entity.locked) return undefined
    return new VertexEditorJig(attrs)
  }

  override onEnd(data?: VertexEditorData): void {
    if (!data) return
    const { updateEntity: entity, record } = data
    void commitChanges(this, 'VertexEditorCmd', [entity], (transaction) => {
      // Values of the record win over the entity's present ones, and the transaction is told
      // afterwards.
      entity.replaceAttrs({ ...entity.attrs, ...record })
      transaction.updateEntity(entity)
    })
  }
}
