/*
 * Runs the hatch command as two child stages, one that fills regions and one that picks the
 * origin, which share the settings kept on the jig. Settings are loaded first, as the stages and
 * the panel both start from them. Changes from the panel and a picked origin take the same path:
 * merged into a new object, stored for the drawing, then shown in the preview if the filling stage
 * is current.
 */
import type { HatchAttrs } from '#database/entities/hatch/hatchAttrs.ts'
import type { ExternalResult } from '#editor/ports.ts'
import { BaseChildStageJig } from '../../framework/stages/childStageJig.ts'
import type { BaseChildStage } from '../../framework/stages/loopStage.ts'
import { commandOf } from '../../framework/panels/panelJigs.ts'
import { HatchChildStageHatch, HatchChildStageSelectPos } from './hatchStages.ts'
import { type HatchSettings, keepSettings, loadSettings } from './settings.ts'

export type HatchRecord = HatchAttrs

/** What the panel beside the command answers: changed settings, or the wish to show the origin in the drawing. */
export type HatchPanelAnswer = Partial<HatchSettings> & { pickMode?: boolean }

/** Fills one region after another until Enter or Esc. */
export class HatchJig extends BaseChildStageJig<HatchRecord[]> {
  settings!: HatchSettings

  override onPrepare(): void {
    this.settings = loadSettings(this.drawing)
    this.changeStage('hatch')
    commandOf(this)?.showExternalUI({ settings: this.settings }, (answer, type) => this.onPanel(type, answer))
  }

  private onPanel(type: ExternalResult, { pickMode, ...settings }: HatchPanelAnswer = {}): void {
    // The panel can answer after the jig has stopped; such an answer must not end or change it
    // again.
    if (!this.isRunning) return
    if (type === 'cancel') this.cancel()
    else if (type !== 'apply') this.end()
    else if (pickMode) this.changeStage('selectPos')
    else this.change(settings)
  }

  private change(settings: Partial<HatchSettings>): void {
    this.settings = { ...this.settings, ...settings }
    keepSettings(this.drawing, this.settings)
    // While the origin is being picked there is no hatch to redraw; the filling stage reads the
    // jig's settings whenever it builds a record.
    if (this.currentChildStage instanceof HatchChildStageHatch) this.currentChildStage.refresh()
  }

  tellPanel(message: Record<string, unknown>): void {
    commandOf(this)?.sendExternalUI(message)
  }

  /** The look of a new entity on the current layer. */
  get previewAttrs(): Record<string, unknown> {
    return { ...this.drawing.defaultAttrsManager.getDefaultAttrs(), layerId: this.drawing.fallbackLayer()?.selId }
  }

  override createChildStage(type: string): BaseChildStage {
    const onChangeStage = (next: string) => this.changeStage(next)
    if (type !== 'selectPos') {
      const stage = new HatchChildStageHatch(this, this.view, this.intl, {
        onChangeStage,
        // Read when the stage ends, not when it is created, so the region last shown is what gets
        // submitted.
        onEndStage: () => void this.submit(stage.lastData),
      })
      return stage
    }
    return new HatchChildStageSelectPos(this, this.view, this.intl, {
      onChangeStage,
      onOrigin: (originPoint) => {
        // Must come before the message, which sends the merged settings.
        this.change({ originPoint })
        this.tellPanel({ settings: this.settings })
      },
    })
  }
}
