import { sameData } from '#database/commit/changes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { commandOf, UpdateEntityJig } from '../../framework/panels/panelJigs.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import { cleanupStatus, OWN_LOOK } from './editing.ts'
import { type TextHolder, type TextTarget, textTargetOf } from './textTarget.ts'

export interface ChangedText {
  entity: DbEntity
  attrs: ObjectAttrs
  /** Where the text is that the user wants to write next. */
  next?(): Point | undefined
}

/** Opens the editor over a text that is there already. */
export class UpdateMultiTextJig extends UpdateEntityJig<ChangedText> {
  private target?: TextTarget

  override filterSelection(entity: DbEntity): boolean {
    return super.filterSelection(entity) && textTargetOf(entity, this.lastSelectionClickPos) !== undefined
  }

  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    this.target = textTargetOf(entity, this.attrs.dbPoint ?? this.lastSelectionClickPos)
    return { isCreatingText: false, isSimpleText: this.target?.isSimpleText, attrs: this.target?.attrs }
  }

  override openExternalUI(options: Record<string, unknown>): void {
    const { entity, target } = this
    if (!entity || !target) {
      this.end()
      return
    }
    this.drawing.selectSet.reset()
    this.setEditingTextIndex(target.index)
    const updatePreview = (attrs: ObjectAttrs) => {
      // Again and again: with every font that arrives it is drawn anew.
      this.view.onSetModelRenderOpacity(entity, 100)
      const { id: _id, cid: _cid, ...record } = target.changed(attrs)
      const preview = this.setPreviewEntity('text', { ...OWN_LOOK, ...record, typeName: entity.typeName })
      return target.textIn(preview as DbEntity)
    }
    let next: ChangedText['next']
    const goOn = target.beside && ((step: number) => (next = () => target.beside?.(step)))
    commandOf(this)?.showExternalUI({ ...options, updatePreview, goOn }, (attrs, type) => {
      if (!this.isRunning) return
      if (type === 'apply' || type === 'confirm') this.end({ entity, attrs: target.changed(attrs), next })
      else this.cancel()
    })
  }

  /** Tells the entity which of its texts is being written, or that none is. */
  private setEditingTextIndex(index?: number): void {
    if (this.entity) (this.entity as TextHolder).editingTextIndex = index
  }

  /** Where the editor begins: the upper left corner of the text, turned with it. */
  getLeftPoint(preview: DbBaseText): Point {
    return preview.getLeftTopPoint()
  }

  override onStartStage(stage: number): void {
    if (stage > 0) cleanupStatus(this)
    else super.onStartStage(stage)
  }
  override canMoveToNextStage(stage: number): boolean {
    return stage === 0
  }
  override onEnter(source?: StepSource): void {
    if (this.currentStage === 0) super.onEnter(source)
  }
  override onCleanup(): void {
    this.setEditingTextIndex()
    if (this.entity) this.view.onSetModelRenderOpacity(this.entity, 0)
  }
}

export class UpdateMultiTextCmd extends BaseCmd<ChangedText> {
  override initJig(attrs: this['attrs']) {
    return new UpdateMultiTextJig(attrs)
  }

  override onEnd(data?: ChangedText): void {
    if (!data || data.entity.isDestroyed()) return
    const { entity, attrs, next } = data
    const record = { ...attrs, id: entity.attrs.id, cid: entity.attrs.cid }
    if (!sameData(record, entity.attrs))
      void commitChanges(this, 'UpdateMultiTextCmd', [entity], (transaction) => {
        entity.replaceAttrs(record)
        transaction.updateEntity(entity)
      })
    const dbPoint = next?.()
    if (dbPoint) this.restartCmd(this.attrs.cmdName, { entity, dbPoint })
  }
}
