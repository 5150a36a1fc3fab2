import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { UpdateEntityJig } from '#commands/framework/panels/panelJigs.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { tell } from '#common/program/notify.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type ParamField, shownParams } from '#common/program/paramFields.ts'

export interface ObjectEdit {
  original: DbEntity & { customedProps: object }
  /** What was changed in the panel, and nothing else. */
  changes: Record<string, unknown>
}

interface Editable {
  typeName: string
  panelKey: string
  fields: readonly ParamField<any>[]
  /** Where new ones find these values; nothing when they don't take them. */
  storageKey?: string
}

/** Shows the values of an object that stands in the drawing. What the panel doesn't show stays as it is. */
export class EditObjectJig extends UpdateEntityJig<ObjectEdit> {
  private shown: Record<string, unknown> = {}
  private unlisten?: () => void

  constructor(
    attrs: ConstructorParameters<typeof UpdateEntityJig>[0],
    private readonly kind: Editable,
  ) {
    super(attrs)
  }

  protected override get wanted() {
    return [this.kind.typeName]
  }
  private get original(): ObjectEdit['original'] | undefined {
    const { entity } = this
    return entity && !entity.isDestroyed() ? (entity as ObjectEdit['original']) : undefined
  }
  override filterSelection(entity: DbEntity): boolean {
    return entity.typeName === this.kind.typeName && super.filterSelection(entity)
  }
  /** What the panel shows of it. */
  protected valuesOf({ customedProps }: ObjectEdit['original']): Record<string, unknown> {
    return { ...customedProps }
  }
  /** Together with what the panel fills in where it has none, which nobody has changed. */
  private shownOf(original: ObjectEdit['original']): Record<string, unknown> {
    return shownParams(this.kind.fields, this.valuesOf(original))
  }
  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    const { fields } = this.kind
    this.shown = this.shownOf(entity as ObjectEdit['original'])
    const title = `cmd.${this.attrs.cmd?.attrs.cmdName}`
    return { title, fields, params: this.shown, isEditMode: true, originAttrs: entity.attrs }
  }

  override openExternalUI(options: Record<string, unknown>): void {
    const { entity, kind, drawing } = this
    if (!entity || !this.filterSelection(entity)) {
      tell('tips.select.locked', {}, 'warning')
      this.cancel()
      return
    }
    const panel = this.showDlg(kind.panelKey, options, (type, data) => {
      if (type === 'change' || type === 'confirm') this.take(data)
      if (type !== 'change' && this.isRunning) this.end()
    })
    // After an undo or a colleague's step the panel shows what there is now.
    this.unlisten = drawing.events.onCompleteCommit.addEventListener(() => {
      if (!this.isRunning) return
      if (this.original) {
        this.shown = this.shownOf(this.original)
        panel.update?.({ params: this.shown })
      } else {
        tell('tips.selectionErased', {}, 'warning')
        this.cancel()
      }
    })
  }

  private take(data: Record<string, unknown>): void {
    const { original, shown, kind } = this
    const typed = Object.fromEntries(Object.entries(data).filter(([key, value]) => value !== shown[key]))
    if (!original || !Object.keys(typed).length) return
    this.shown = { ...shown, ...typed }
    const changes = { ...this.newlyAsked(original, shown), ...typed }
    // Only what the panel asks for: a drawn line of cut belongs to its stair.
    const asked = kind.fields.map(({ field }) => [field, this.shown[field]])
    if (kind.storageKey) lastUsed.set(kind.storageKey, Object.fromEntries(asked))
    void this.submit({ original, changes })
  }

  /** A round duct has no height: made rectangular it gets the one that the panel shows from then on. */
  private newlyAsked(original: ObjectEdit['original'], before: Record<string, unknown>): Record<string, unknown> {
    const { shown, kind } = this
    const own = this.valuesOf(original)
    const asked = kind.fields.filter(
      ({ field, when }) => own[field] === undefined && when && !when(before) && when(shown),
    )
    return Object.fromEntries(asked.map(({ field }) => [field, shown[field]]))
  }

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    if (!stage) return
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
    this.setMessage(this.text('arch.stair.changeValues'))
  }
  override cleanup(): void {
    this.unlisten?.()
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Each change of the panel is a step of its own. */
export abstract class EditObjectCmd<P extends object = Record<string, unknown>> extends BaseCmd<ObjectEdit> {
  /** What undo calls the step. */
  protected abstract readonly label: string
  protected abstract readonly kind: Editable

  /** Gives the object what was changed. */
  protected change(original: ObjectEdit['original'], changes: Partial<P>, _transaction: BatchRequestTransaction): void {
    const { attrs } = original
    original.replaceAttrs({ ...attrs, customedProps: { ...original.customedProps, ...changes } })
  }

  override initJig(attrs: this['attrs']): UpdateEntityJig<ObjectEdit> {
    return new EditObjectJig(attrs, this.kind)
  }
  override onEnd(edit?: ObjectEdit): Promise<unknown> | undefined {
    if (!edit) return undefined
    const { original, changes } = edit
    return commitChanges(this, this.label, [original, ...original.childEntities()], (transaction) => {
      this.change(original, changes as Partial<P>, transaction)
      transaction.updateEntity(original)
    })
  }
}
