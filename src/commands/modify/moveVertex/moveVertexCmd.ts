import { DbEntity } from '#database/core/entity.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type MoveVertexData, MoveVertexJig } from './moveVertexJig.ts'

/** Starts when a grip is pressed. */
export class MoveVertexCmd extends BaseCmd<MoveVertexData> {
  private dimensions?: MoveVertexJig['associatedDimensions']

  override initJig(attrs: this['attrs']) {
    const { entity } = attrs
    if (!(entity instanceof DbEntity) || entity.locked || !entity.editable) return undefined
    const jig = new MoveVertexJig(attrs)
    this.dimensions = jig.associatedDimensions
    return jig
  }

  override onEnd(data?: MoveVertexData): void {
    if (!data) return
    const { changed, newEntity } = data
    const models = newEntity ? [] : changed.map(({ entity }) => entity)
    void commitChanges(this, 'MoveVertexCmd', [...models, ...(this.dimensions?.all ?? [])], (transaction) => {
      for (const { entity, preview } of changed) {
        if (newEntity) {
          transaction.newEntityByDbModel(preview.clone())
          continue
        }
        const { id, cid } = entity.attrs
        entity.replaceAttrs({ ...preview.attrs, ...(id && { id }), ...(cid && { cid }) })
        transaction.updateEntity(entity)
      }
      if (!newEntity) this.dimensions?.update(transaction)
      transaction.updateConnectedModels()
    })
  }
}
