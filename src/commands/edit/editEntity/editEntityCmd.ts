import type { DbEntity } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type EditedEntity, EditEntityJig } from './editEntityJig.ts'

/** Opens the editor that an entity names for itself: a command of its own, or a dialog. */
export class EditEntityCmd extends BaseCmd<{ updated: DbEntity }> {
  override execute(): void | Promise<unknown> {
    const { entityId, cmdName } = this.attrs
    const entity = this.drawing.getObject(entityId) as EditedEntity | undefined
    const { cmdKey, dlgKey } = entity?.getEditEntityAttrs?.() ?? {}
    if (cmdKey && cmdKey !== cmdName) {
      this.editor.triggerCmd(cmdKey, { entityId })
      return
    }
    // Without a dialog there would be nothing to wait for.
    if (!entity || entity.locked || !(dlgKey || this.findExternalUI())) this.endWithoutJig()
    else return super.execute()
  }

  override initJig(attrs: this['attrs']) {
    return new EditEntityJig(attrs)
  }

  override onEnd(data?: { updated: DbEntity }): void {
    if (!data) return
    void commitChanges(this, 'EditEntityCmd', [data.updated], (transaction) => {
      transaction.updateEntity(data.updated)
    })
  }
}
