import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import type { ParametricObject } from '#database/core/objects/parametric.ts'
import { BaseDlgJig } from '../../framework/panels/panelJigs.ts'

export type EditedEntity = DbEntity & Pick<ParametricObject, 'getEditEntityAttrs' | 'editEntityByUIParams'>

/** What panels say when they have been closed. */
const closed = new Set<unknown>(['close', 'closed'])

/** Shows the entity's own dialog; what is changed there is seen at once, and kept when the dialog says so. */
export class EditEntityJig extends BaseDlgJig<{ updated: DbEntity }> {
  private entity?: EditedEntity
  /** The entity and its texts as they were, without a record where nothing had been changed. */
  private before = new Map<DbEntity, EntityAttrs | undefined>()
  private unlisten?: () => void

  override onPrepare(): void {
    const entity = this.drawing.getObject(this.attrs.entityId) as EditedEntity
    this.entity = entity
    for (const one of [entity, ...entity.childEntities()]) this.before.set(one, one.isChanged ? one.attrs : undefined)
    this.unlisten = this.paramsChangeEventManager.addEventListener((params) => this.take(params))
    const { dlgKey = 'editEntity', ...attrs } = entity.getEditEntityAttrs?.() ?? {}
    this.showDlg(dlgKey, { ...attrs, updated: entity }, (type, data) => {
      if (type === 'change' || type === 'confirm') this.take(data)
      // In a tool window every change counts already; it says "done" when it closes.
      if (type === 'confirm' || (type === 'closed' && data === 'done')) this.finish()
      // Closed without an answer.
      else if (type !== 'change') this.cancel()
    })
  }

  override onStartStage(): void {
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
  }

  private take(params: unknown): void {
    if (!this.isRunning || !this.entity || params === undefined) return
    if (closed.has(params)) {
      this.finish()
      return
    }
    this.entity.editEntityByUIParams?.(params as Record<string, unknown>)
    this.drawing.updateEntity(this.entity)
  }

  private finish(): void {
    if (this.isRunning && this.entity) this.end({ updated: this.entity })
  }
  override onEnterEmpty(): void {
    this.finish()
  }

  override onCancel(): void {
    const { entity, before } = this
    if (!entity) return
    entity.setChildEntities([...before.keys()].slice(1))
    for (const [one, record] of before)
      if (record) one.replaceAttrs(record)
      else one.clearTempAttrs()
    this.drawing.updateEntity(entity)
  }

  override cleanup(): void {
    this.unlisten?.()
    this.closeAllDlg()
    super.cleanup()
  }
}
