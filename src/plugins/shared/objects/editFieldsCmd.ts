import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { EditObjectCmd, EditObjectJig, type ObjectEdit } from './editObject.ts'
import { hasFields, type WithFields } from './withFields.ts'

class EditFieldsJig extends EditObjectJig {
  protected override valuesOf(entity: ObjectEdit['original']): Record<string, unknown> {
    return hasFields(entity) ? entity.panelValues() : super.valuesOf(entity)
  }
  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    return { ...super.fillOptionsByEntity(entity), title: `kind.${entity.typeName}` }
  }
}

/** Shows the values of an object beside the drawing, as its class lists them. Each change is a step of its own. */
export default class EditFieldsCmd extends EditObjectCmd {
  protected readonly label: string =
    `${(this.attrs.cmdName ?? '').replace(/^./, (first: string) => first.toUpperCase())}Cmd`

  private get edited(): WithFields | undefined {
    const { entity, entityId } = this.attrs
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
    return new EditFieldsJig(attrs, this.kind)
  }

  protected override change(original: ObjectEdit['original'], changes: object, _transaction: BatchRequestTransaction) {
    if (hasFields(original)) original.editEntityByUIParams({ ...changes })
  }
}
