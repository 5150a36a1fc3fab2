/*
 * Stands between a hatch command and its panel. The first showModal creates a state and opens the
 * dialog with it; further calls only refresh that state. Edits come back through the state's
 * answer as 'apply', and closing the panel by hand is reported once as 'closed'.
 */
import { EventManager } from '#common/events.ts'
import type { HatchPanelAnswer } from '#commands/draw/hatch/hatchJig.ts'
import type { HatchSettings } from '#commands/draw/hatch/settings.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { CommandExternalInterface, DialogPort, ExternalResult, ExternalUIAttrs } from '#editor/ports.ts'

export interface HatchPanelContent {
  drawing: DbDrawing
  settings: HatchSettings
  isEditing?: boolean
}

/** What the open panel shows; the command may change it. */
export class HatchPanelState {
  /**
   * Carries no data; listeners read content anew.
   */
  readonly changed = new EventManager()

  constructor(
    public content: HatchPanelContent,
    readonly answer: (answer: HatchPanelAnswer) => void,
  ) {}

  /**
   * Content is replaced before the event goes out, so listeners see the new one. The merge is
   * shallow: settings must be passed complete.
   */
  update(content: Partial<HatchPanelContent>): void {
    this.content = { ...this.content, ...content }
    this.changed.dispatch()
  }
}

/** The panel beside the commands that fill areas. */
export class HatchPanelUI implements CommandExternalInterface {
  /**
   * Present while the panel is open, and also the mark by which a late event of an earlier panel
   * is recognised.
   */
  private state?: HatchPanelState

  constructor(
    private readonly dialogs: DialogPort,
    private readonly key: string,
  ) {}

  showModal(
    { drawing, settings, isEditing }: ExternalUIAttrs,
    changedEvent: (answer: HatchPanelAnswer | undefined, result: ExternalResult) => void,
  ): void {
    // An open panel takes over new settings only; drawing, isEditing and the callback stay those
    // of the first call.
    if (this.state) {
      if (settings) this.state.update({ settings })
      return
    }
    const state = new HatchPanelState({ drawing, settings, isEditing }, (answer) => changedEvent(answer, 'apply'))
    this.state = state
    this.dialogs.showDialog(this.key, { state }, (event) => {
      if (event !== 'closed' || this.state !== state) return
      this.state = undefined
      changedEvent(undefined, 'closed')
    })
  }

  hideModal(): void {
    this.onCleanup()
  }
  onCleanup(): void {
    if (!this.state) return
    // Cleared before closing, so that the 'closed' event finds no matching state and the command
    // is not told of a closing it asked for itself.
    this.state = undefined
    this.dialogs.closeDialog(this.key)
  }
}
