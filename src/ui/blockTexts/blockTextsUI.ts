import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { CommandExternalInterface, DialogPort, ExternalResult, ExternalUIAttrs } from '#editor/ports.ts'

export const PANEL = 'UPDATE_ANNOTATION_PANEL'

export interface BlockTextsInputs {
  annotations: readonly ObjectAttrs[]
  /** "apply" shows the texts in the drawing, "confirm" keeps them. */
  answer(annotations: readonly ObjectAttrs[], result: ExternalResult): void
}

/** The fill-in texts of a block or title block in one list. */
export class BlockTextsUI implements CommandExternalInterface {
  private isOpen = false

  constructor(private readonly dialogs: DialogPort) {}

  showModal(
    { annotations }: ExternalUIAttrs,
    changedEvent: (annotations: readonly ObjectAttrs[] | undefined, result: ExternalResult) => void,
  ): void {
    // The command asks for an entity first; then it comes back with its texts.
    if (!annotations || this.isOpen) return
    this.isOpen = true
    const inputs: BlockTextsInputs = { annotations, answer: changedEvent }
    this.dialogs.showDialog(PANEL, { ...inputs }, (event) => {
      if (event !== 'closed' || !this.isOpen) return
      this.isOpen = false
      changedEvent(undefined, 'cancel')
    })
  }

  hideModal(): void {
    this.onCleanup()
  }
  onCleanup(): void {
    if (!this.isOpen) return
    this.isOpen = false
    this.dialogs.closeDialog(PANEL)
  }
}
