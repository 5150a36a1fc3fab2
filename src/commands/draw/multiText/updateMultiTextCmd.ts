import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { sameData } from '#database/core/objects/record.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { tell } from '#common/program/notify.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { commandOf, UpdateEntityJig } from '../../framework/panels/panelJigs.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import { cleanupStatus, OWN_LOOK, recordText } from './editing.ts'
import { type ChangedRecord, type TextHolder, type TextTarget, textTargetOf } from './textTarget.ts'
import { SELECT } from '../../framework/stages/selectThenActJig.ts'

export interface ChangedText {
  entity: DbEntity
  changes: ChangedRecord[]
  /** Where the text is that the user wants to write next. */
  next?(): Point | undefined
}

const namesOf = ({ attrs: { id, cid } }: DbEntity) => ({ ...(id && { id }), ...(cid && { cid }) })

const withoutNames = ({ id: _id, cid: _cid, ...record }: ObjectAttrs): ObjectAttrs => record

/** Tells the entity which of its texts is being written, or that none is. */
function setEditingTextIndex(entity: DbEntity, index?: number): void {
  ;(entity as TextHolder).editingTextIndex = index
}

/** The entity as it would be, with its texts, as an object of its own. */
function previewRecord(entity: DbEntity, changes: ReadonlyMap<DbEntity, ObjectAttrs>): ObjectAttrs {
  const recordOf = (one: DbEntity) => {
    const record = withoutNames(changes.get(one) ?? one.attrs)
    // A block that was made for the entity shows the old text.
    if (definitionOf(one)?.attrs.anonymous) delete record.extractId
    return record
  }
  const record = recordOf(entity)
  const children = entity.childEntities()
  if (!children.length) return record
  const nestedEntities = children.map((child) => {
    const { parent_id: _parent, ...inner } = recordOf(child)
    return { ...inner, typeName: child.typeName }
  })
  return { ...record, nestedEntities }
}

/** Opens the editor over a text that is there already. */
export class UpdateMultiTextJig extends UpdateEntityJig<ChangedText> {
  private target?: TextTarget

  /** A macro knows the place and not the entity. */
  override onPrepare(): void {
    const { entity, entityId, dbPoint } = this.attrs
    if (!entity && !entityId && dbPoint) this.attrs.entity = this.view.getSelectUtil().getEntityByPos(dbPoint)
    super.onPrepare()
  }

  protected override get wanted() {
    return [ObjectNameEnum.MultiText]
  }
  override filterSelection(entity: DbEntity): boolean {
    return super.filterSelection(entity) && textTargetOf(entity, this.lastSelectionClickPos) !== undefined
  }

  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    this.target = textTargetOf(entity, this.attrs.dbPoint ?? this.lastSelectionClickPos)
    const { isSimpleText, attrs } = this.target ?? {}
    return { isCreatingText: false, isSimpleText, isOwnText: entity.isText, attrs }
  }

  override openExternalUI(options: Record<string, unknown>): void {
    const { entity, target } = this
    if (!entity || !target) {
      this.end()
      return
    }
    this.drawing.selectSet.reset()
    setEditingTextIndex(entity, target.index)
    const updatePreview = (attrs: ObjectAttrs) => {
      // Again and again: with every font that arrives it is drawn anew.
      this.view.onSetModelRenderOpacity(entity, 100)
      const record = previewRecord(entity, new Map(target.changed(attrs)))
      const preview = this.setPreviewEntity('text', { ...OWN_LOOK, ...record, typeName: entity.typeName }) as DbEntity
      // It may offer other texts once something else stands in this one.
      setEditingTextIndex(preview, target.index)
      return target.textIn(preview)
    }
    let next: ChangedText['next']
    const goOn = target.beside && ((step: number) => (next = () => target.beside?.(step)))
    // What an entity stores of its text may look different though nobody has written anything.
    const untouched = new Map(target.changed(target.attrs))
    const take = (attrs: ObjectAttrs) => {
      const changes = target.changed(attrs).filter(([object, record]) => !sameData(record, untouched.get(object)))
      this.end({ entity, changes, next })
    }
    this.write = (text) => take({ ...target.attrs, ...text })
    commandOf(this)?.showExternalUI({ ...options, updatePreview, goOn }, (attrs, type) => {
      if (!this.isRunning) return
      if (type === 'apply' || type === 'confirm') {
        recordText(this, attrs)
        take(attrs)
      } else this.cancel()
    })
  }
  /** Ends the editor with this text, as a macro does. */
  write?: (text: ObjectAttrs) => void

  /** Where the editor begins: the upper left corner of the text, turned with it. */
  getLeftPoint(preview: DbBaseText): Point {
    return preview.getLeftTopPoint()
  }

  override onStartStage(stage: number): void {
    if (stage !== SELECT) cleanupStatus(this)
    else super.onStartStage(stage)
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    return stage === SELECT && super.canMoveToNextStage(stage, source)
  }
  override onEnter(source?: StepSource): void {
    if (this.currentStage === SELECT) super.onEnter(source)
  }
  override onCleanup(): void {
    if (!this.entity) return
    setEditingTextIndex(this.entity)
    this.view.onSetModelRenderOpacity(this.entity, 0)
  }
}

/** Nobody could see or select a text without letters. The attribute of a block may be without any. */
const isEmptied = (entity: DbEntity, changes: readonly ChangedRecord[]): boolean =>
  entity.isText &&
  !entity.attrs.name &&
  changes.every(([, { format, delta }]) => !String(format ?? deltaText(delta)).trim())

export class UpdateMultiTextCmd extends BaseCmd<ChangedText> {
  override initJig(attrs: this['attrs']) {
    return new UpdateMultiTextJig(attrs)
  }

  override onEnd(data?: ChangedText): void {
    if (!data) return
    if (data.entity.isDestroyed()) {
      tell('tips.text.deletedMeanwhile', {}, 'warning')
      return
    }
    const { entity, next } = data
    const changes = data.changes
      .map(([object, { id: _id, cid: _cid, ...attrs }]): ChangedRecord => [object, { ...attrs, ...namesOf(object) }])
      .filter(([object, record]) => !sameData(record, object.attrs))
    if (changes.length)
      void commitChanges(this, 'UpdateMultiTextCmd', [entity, ...entity.childEntities()], (transaction) => {
        if (isEmptied(entity, changes)) {
          transaction.destroyEntity(entity)
          return
        }
        for (const [object, record] of changes) object.replaceAttrs(record)
        // With what belongs to it.
        transaction.updateEntity(entity)
      })
    const dbPoint = next?.()
    if (dbPoint) this.restartCmd(this.attrs.cmdName, { entity, dbPoint })
  }
}
