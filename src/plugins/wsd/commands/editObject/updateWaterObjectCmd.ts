/*
 * Edits one object that lists its own fields. The command finds the object and describes its panel
 * to the jig, the jig reads the present values from the object itself, and ending the edit writes
 * the changes back in one commit. All of this rests on `hasFields`: an object without it gives an
 * empty field list and no commit.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { EditStairCmd, EditStairJig, type StairEdit } from '../../../arch/commands/stairs/editStair.ts'
import { hasFields, type WithFields } from '../../objects/devices/withFields.ts'

class UpdateWaterObjectJig extends EditStairJig {
  protected override valuesOf(entity: StairEdit['original']): Record<string, unknown> {
    return hasFields(entity) ? entity.panelValues() : super.valuesOf(entity)
  }
  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    return { ...super.fillOptionsByEntity(entity), title: `kind.${entity.typeName}` }
  }
}

/** Shows the values of an object beside the drawing, as its class lists them. Each change is a step of its own. */
export default class UpdateWaterObjectCmd extends EditStairCmd {
  protected readonly label: string = 'UpdateWaterObjectCmd'

  private get edited(): WithFields | undefined {
    const { entity, entityId } = this.attrs
    // An entity that is handed over wins; the id is looked up only when there is none.
    const found = (entity as DbEntity | undefined) ?? this.drawing.getObject(entityId)
    return hasFields(found) ? found : undefined
  }
  protected get kind() {
    const { edited } = this
    return {
      typeName: edited?.typeName ?? '',
      panelKey: edited?.panelKey ?? 'paramPanel',
      fields: edited?.fields ?? [],
    }
  }
  override initJig(attrs: this['attrs']) {
    return new UpdateWaterObjectJig(attrs, this.kind)
  }

  protected change(object: WithFields, changes: object, _transaction: BatchRequestTransaction): void {
    // A shallow copy, so that writing to it leaves the edit's own object alone.
    object.editEntityByUIParams({ ...changes })
  }
  override onEnd(edit?: StairEdit): Promise<unknown> | undefined {
    const original = edit?.original
    if (!hasFields(original)) return undefined
    return this.commit(
      (transaction) => {
        // The object changes first, so the transaction is told of it in its new state.
        this.change(original, edit?.changes ?? {}, transaction)
        transaction.updateEntity(original)
      },
      [original, ...original.childEntities()],
    )
  }
}
