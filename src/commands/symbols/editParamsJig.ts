/*
 * Edits the values of one existing object, with a preview that follows each change. A suitable
 * object in the attributes is taken at once; otherwise a stage for picking one comes first, and
 * both ways meet in use. From then on the stage stays open until Enter ends it with the id and the
 * params, or until the object is destroyed. A pending question takes over the input for a while
 * and hands its text to take. Nothing is written to the drawing here; the command gets the result.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { InputMode, type Keyword } from '../framework/input/vocabulary.ts'
import { lastUsed } from '../framework/lastUsed.ts'
import { ParamsJig } from '../framework/panels/paramsJig.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import type { Question } from './question.ts'

export interface EditedParams<P> {
  entityId: string
  params: P
}

/**
 * A fixed key, so each update replaces the preview before it.
 */
const PREVIEW = 'edited'

/** Changes the values of an object that is there: that of the command, or one that is picked. Enter applies them. */
export abstract class EditParamsJig<P extends object> extends ParamsJig<P, EditedParams<P>> {
  protected entity?: DbEntity
  private question?: Question

  protected abstract isMeant(entity: DbEntity): boolean
  protected abstract paramsOf(entity: DbEntity): P
  /** The record of the object with these values. */
  protected abstract changed(entity: DbEntity, params: P): object
  protected get words(): Keyword[] {
    return []
  }

  override onPrepare(): void {
    const { entity, entityId } = this.attrs
    const given = (entity ?? this.drawing.getObject(entityId)) as DbEntity | undefined
    // An object of another kind or a locked one is passed over, and the jig falls back to picking.
    if (given && this.isMeant(given) && !given.locked) this.use(given)
  }
  /**
   * The order matters: the remembered values are cleared and the object's own are put into attrs
   * before the base class prepares itself from them. When nothing was given, that preparation
   * waits until an object is picked.
   */
  private use(entity: DbEntity): void {
    this.entity = entity
    // Nothing of the object that was edited last.
    lastUsed.set(this.storageKey, {})
    this.attrs.params = this.paramsOf(entity)
    this.drawing.selectSet.reset()
    super.onPrepare()
  }

  override get ableToEditLocked(): boolean {
    return false
  }
  protected askFor(question: Question): void {
    this.question = question
    this.resetStage()
  }

  override onStartStage(): void {
    const { entity, question, words } = this
    this.inputViewController.setInputMode(InputMode.INPUT)
    if (question) {
      // Space has to reach the text, since a value such as "Ra 3.2" contains one.
      this.setUserInputControls({ TreatSpaceAsEnter: false })
      this.setMessage(this.text(question.ask), [], question.present)
    } else if (entity) {
      this.setIsUseSnapControls(false)
      this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
      this.setMessage(this.text('cmd.symbol.edit'), words)
    } else {
      this.setCursor('rect')
      this.setMessage(this.text('help.selectObjects.one'))
      void this.acquireSelectionSet([], undefined, {
        isReset: true,
        filterFunction: (one) => this.isMeant(one),
        onlySelectByClick: true,
        maxSelectionCount: 1,
        cancelWithoutSelection: true,
        hideSelectedGripPoints: true,
      })
    }
  }

  override onUpdate(): void {
    const { entity, question } = this
    if (question) this.acquireString(false, true)
    if (!entity) return
    // The object can vanish while its values are being edited, and there is nothing left to apply
    // them to.
    if (entity.isDestroyed()) {
      this.cancel()
      return
    }
    // The identifiers are dropped so that the preview does not pass for the stored object; the
    // remaining attributes are shown as they would become.
    const { id: _id, cid: _cid, extractId: _own, ...attrs } = this.changed(entity, this.params) as DbEntity['attrs']
    this.setPreviewEntity(PREVIEW, { ...attrs, typeName: entity.typeName } as PreviewRecord)
  }

  override canMoveToNextStage(): boolean {
    // A question needs typed text to move on. Without one, only picking moves on; once there is an
    // object this is false and Enter is the way out.
    if (this.question) return this.values.typed !== undefined
    return !this.entity && this.drawing.selectSet.getSelectNum() > 0
  }
  override onStopStage(): void {
    const { question } = this
    if (question) {
      // Cleared before take is called, so that a follow-up question asked from there is not wiped
      // out.
      this.question = undefined
      question.take(this.values.typed?.text ?? question.present)
    } else if (!this.entity) {
      const [picked] = this.drawing.selectSet.data
      if (picked) this.use(picked)
    }
  }
  override onEnterEmpty(): void {
    const { entity, question, params } = this
    if (question) {
      // Enter with nothing typed drops the question and leaves the value as it was; the next Enter
      // applies the edit.
      this.question = undefined
      this.resetStage()
    } else if (entity) this.end({ entityId: entity.selId, params })
    else this.cancel()
  }
}
