/*
 * Selects everything at once, or by properties through a dialog. The quick selection alternates
 * between dialog and jig: the dialog asks for a pick, the jig gathers objects until Enter, pauses
 * and submits them, and the dialog opens again with their ids. Where no dialog is found, the jig
 * runs alone and what it picked stays selected.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { CommandAttrs } from '#editor/ports.ts'
import { BaseCmd, EmptyCmd } from '../framework/baseCmd.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { messageText } from '../framework/input/text.ts'

/** Selects everything that can be selected. */
export class SelectAllCmd extends EmptyCmd {
  override clearPreviewWhenEnded = true

  override onEnd(): void {
    const { drawing, editor } = this
    const all = drawing.activeEntities.filter((entity) => entity.selectable && !drawing.blockEditing.shuts(entity))
    drawing.selectSet.addEntities(all)
    editor.inputViewController.updateCommandLineContent(messageText(editor.intl, 'tips.selectEnd', { C: all.length }))
  }
}

/** Picks the objects among which the dialog of the quick selection looks. */
export class QuickSelectJig extends BaseJig<DbEntity[]> {
  override onPrepare(): void {
    this.data = []
  }
  override onStartStage(): void {
    // A paused jig must not ask again while the dialog is open.
    if (this.isPaused) return
    this.setMessage(this.text('noun.selectObjects'))
    this.setCursor('rect')
    void this.acquireSelectionSet(this.drawing.selectSet.data, undefined, { isAskedAnew: true })
  }
  override onUpdate(): void {
    this.data = this.drawing.selectSet.data
  }
  override canMoveToNextStage(_stage: number, source: string): boolean {
    // Picking an object doesn't end the stage, so several can be gathered before Enter.
    return source === 'enter'
  }
  override onStopStage(): void {
    this.data = this.drawing.selectSet.data
    this.pause()
    void this.submit(this.data)
  }
}

/** Hiding the dialog makes it say "cancel", which is not meant while objects are being picked. */
const SELECTING_TIME = 500

/** Selects by properties, which a dialog asks for. */
export class QuickSelectCmd extends BaseCmd<DbEntity[]> {
  /**
   * Until the first pick, a "cancel" from the dialog is thus taken at its word.
   */
  private selectingUntil = Number.NEGATIVE_INFINITY

  override execute(): void {
    this.externalUI = this.findExternalUI()
    if (this.externalUI) this.showDialog()
    else this.executeJig()
  }

  private showDialog(props: Record<string, unknown> = {}): void {
    this.showExternalUI(props, (value, type) => {
      if (type === 'apply' && value === 'select') this.pick()
      else if (type === 'apply') this.settle()
      else if (type === 'confirm') this.report(value)
      else if (performance.now() > this.selectingUntil) this.cancel()
    })
  }

  private pick(): void {
    // With a pick at 1000 ms, a "cancel" up to 1500 ms is ignored and a later one ends the
    // command.
    this.selectingUntil = performance.now() + SELECTING_TIME
    // After the first round the jig is only paused, so it is resumed instead of a second one being
    // made.
    if (this.jig?.isPaused) this.jig.start()
    else this.executeJig()
  }

  private report(count: number): void {
    const input = this.editor.inputViewController
    const text = messageText(this.editor.intl, 'tips.selectEnd', { C: count })
    // A jig left paused by an earlier pick has to end along with the command.
    this.jig?.end()
    this.settle()
    input.updateCommandLineContent(text)
    input.addHistroy(text)
  }

  override initJig(attrs: CommandAttrs) {
    return new QuickSelectJig(attrs as this['attrs'])
  }

  override onEnd(data?: DbEntity[]): void {
    // An empty list passes this check, so the dialog also returns when nothing was picked.
    if (!data) return
    if (this.externalUI) this.showDialog({ entityIds: data.map((entity) => entity.selId) })
    // Without the dialog what was picked is the selection.
    else this.jig?.end()
  }
}
