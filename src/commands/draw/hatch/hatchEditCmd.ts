/*
 * Edits a hatch through a panel while a preview shows the outcome. Answers from the panel and an
 * origin picked in the drawing both go through change, which merges them into the jig's settings
 * and renews the preview. When the jig finishes, it compares those settings with the stored hatch
 * and hands over attributes only if they differ. The command then writes them in one transaction;
 * until then the stored attributes stay as they were.
 */
import { equal } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbHatch, isDbHatch } from '#database/entities/hatch/hatch.ts'
import type { HatchAttrs } from '#database/entities/hatch/hatchAttrs.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { commandOf, UpdateEntityJig } from '../../framework/panels/panelJigs.ts'
import type { HatchPanelAnswer } from './hatchJig.ts'
import { fillAttrs, type HatchSettings, settingsOf } from './settings.ts'
import { SELECT } from '../../framework/stages/selectThenActJig.ts'

/** What was chosen for a hatch. A panel that deletes a pattern or picks in the drawing ends with something else. */
export interface HatchEditData {
  options?: (Partial<HatchAttrs> & { id: string })[]
  ifDelete?: boolean
  pickMode?: boolean
}

/** Shows a hatch as the panel has it, until that is confirmed. */
export class HatchEditJig extends UpdateEntityJig<HatchEditData> {
  declare entity?: DbHatch
  private settings?: HatchSettings
  private isPickingOrigin = false

  protected override get wanted() {
    return [ObjectNameEnum.Hatch]
  }
  override filterSelection(entity: DbEntity): boolean {
    return super.filterSelection(entity) && isDbHatch(entity)
  }

  override fillOptionsByEntity(hatch: DbHatch): Record<string, unknown> {
    // These settings must be in place before the panel answers, because change does nothing
    // without them.
    this.settings = settingsOf(hatch, this.drawing)
    this.drawing.selectSet.reset()
    return { settings: this.settings, isEditing: true }
  }

  override openExternalUI(options: Record<string, unknown>): void {
    this.showDlg('EDIT_HATCH_PANEL', options, (type, answer: HatchPanelAnswer = {}) => {
      // An answer that comes after the jig has ended is dropped.
      if (!this.isRunning) return
      // pickMode is split off so that it never enters the settings that finish compares.
      const { pickMode, ...settings } = answer
      if (type === 'cancel') this.cancel()
      else if (type !== 'change') this.finish()
      else if (pickMode) this.pickOrigin(true)
      else this.change(settings)
    })
  }

  private pickOrigin(on: boolean): void {
    // Set before the stage is reset, because onStartStage picks the cursor and message by it.
    this.isPickingOrigin = on
    this.resetStage()
  }

  private change(settings: Partial<HatchSettings>): void {
    const { entity, view } = this
    if (!entity || !this.settings) return
    this.settings = { ...this.settings, ...settings }
    view.onSetModelRenderOpacity(entity, 100)
    // The stored attributes come first, so whatever the settings do not cover is kept in the
    // preview.
    this.setPreviewEntity('hatch', { ...entity.attrs, ...fillAttrs(this.settings), typeName: entity.typeName })
  }

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    if (stage === SELECT) return
    this.setCursor(this.isPickingOrigin ? 'cross' : undefined)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(
      this.isPickingOrigin ? this.text('cmd.select.A', { A: 'noun.point.pick' }) : this.text('cmd.hatch.changeInPanel'),
    )
  }
  override onUpdate(stage: number): void {
    if (stage !== SELECT) this.acquirePoint()
  }
  override onStopStage(stage: number): void {
    super.onStopStage(stage)
    if (stage === SELECT) return
    // Outside origin picking no point is read, and the end of the stage finishes the edit.
    const originPoint = this.isPickingOrigin && this.acquirePoint()?.point
    if (!originPoint) {
      this.finish()
      return
    }
    this.change({ originPoint })
    // The origin came from the drawing, so the panel has to be told of it.
    commandOf(this)?.sendExternalUI({ settings: this.settings })
    this.pickOrigin(false)
  }

  private finish(): void {
    const { entity, settings } = this
    const isChanged = entity && settings && !equal(settings, settingsOf(entity, this.drawing))
    this.end(isChanged ? { options: [{ id: entity.selId, ...fillAttrs(settings) }] } : undefined)
  }

  override onCleanup(): void {
    if (this.entity) this.view.onSetModelRenderOpacity(this.entity, 0)
  }
}

export default class HatchEditCmd extends BaseCmd<HatchEditData> {
  override initJig(attrs: this['attrs']) {
    return new HatchEditJig(attrs)
  }

  override onEnd(data?: HatchEditData): void {
    // Even a value of false for ifDelete or pickMode stops the update, since both are compared
    // with undefined.
    if (!data?.options?.length || data.ifDelete !== undefined || data.pickMode !== undefined) return
    const [{ id, ...changes }] = data.options
    const hatch = this.drawing.getObject(id)
    if (!isDbHatch(hatch)) return
    void commitChanges(this, 'HatchEditCmd', [hatch], (transaction) => {
      // The id was split off above, so it is not written among the attributes.
      hatch.replaceAttrs({ ...hatch.attrs, ...changes })
      transaction.updateEntity(hatch)
    })
  }
}
