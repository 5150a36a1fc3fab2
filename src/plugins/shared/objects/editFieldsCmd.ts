/*
 * Edits an object that lists its own fields, in a panel beside the drawing. If the attributes lead
 * to such an object, the panel jig starts at once; otherwise a picking jig waits for one and
 * restarts the command with it. What is typed then reaches the object through `change`, inside the
 * commit of the base class.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { commandOf, UpdateEntityJig } from '#commands/framework/panels/panelJigs.ts'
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

/** Whoever repeats the command says first what it is to change: its fields belong to that. */
class PickWithFieldsJig extends UpdateEntityJig<ObjectEdit> {
  protected override get wanted() {
    return this.editor.activeCmdSpec?.edits ?? []
  }
  override filterSelection(entity: DbEntity): boolean {
    return this.wanted.includes(entity.typeName) && hasFields(entity) && super.filterSelection(entity)
  }
  override fillOptionsByEntity(): Record<string, unknown> {
    return {}
  }
  override openExternalUI(): void {
    const { entity, attrs } = this
    // The restart passes the object along, so `initJig` now finds it in `edited` and chooses the
    // panel instead of picking again.
    commandOf(this)?.restartCmd(attrs.cmdName, { entity })
    this.end()
  }
}

/** Shows the values of an object beside the drawing, as its class lists them. Each change is a step of its own. */
export default class EditFieldsCmd extends EditObjectCmd {
  /**
   * Only the first letter changes: a command named `editDuct` gives "EditDuctCmd".
   */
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
  override initJig(attrs: this['attrs']): UpdateEntityJig<ObjectEdit> {
    return this.edited ? new EditFieldsJig(attrs, this.kind) : new PickWithFieldsJig(attrs)
  }

  /**
   * The object applies the values itself instead of having them merged into `customedProps`, as
   * the base class does.
   */
  protected override change(original: ObjectEdit['original'], changes: object, _transaction: BatchRequestTransaction) {
    if (hasFields(original)) original.editEntityByUIParams({ ...changes })
  }
}
