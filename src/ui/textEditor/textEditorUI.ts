import type { TextEditorRequest } from '#commands/draw/multiText/textEditorPort.ts'
import type { CommandExternalInterface, DialogPort, ExternalResult, ExternalUIAttrs } from '#editor/ports.ts'
import { takeEarlyKey } from './earlyKeys.ts'
import { TextSession } from './textSession.ts'

export const TEXT_EDITOR = 'textEditor'

/** Opens the in-place editor for the commands that write into the drawing. */
export class TextEditorUI implements CommandExternalInterface {
  private session?: TextSession
  private done = (): void => {}

  constructor(private readonly dialogs: DialogPort) {}

  /** The editor opens with a click and takes the next key: it comes in while the user looks for the place. */
  checkAttrs(): boolean {
    import('./TextEditor.tsx').catch(() => undefined)
    return true
  }

  showModal(uiAttrs: ExternalUIAttrs, changedEvent: (attrs: unknown, result: ExternalResult) => void): void {
    this.onCleanup()
    const session = new TextSession(uiAttrs as TextEditorRequest)
    this.session = session
    this.done = () => {
      if (this.session !== session) return
      // What nobody has changed leaves no step.
      if (session.isUntouched && session.request.isOwnText) changedEvent(undefined, 'cancel')
      else changedEvent(session.result, 'apply')
    }
    session.takeEarlyKeys(document, this.done)
    this.dialogs.showDialog(TEXT_EDITOR, { session, onDone: this.done })
  }

  /** Whoever has written something leaves the editor with it; undo takes it back. */
  onEsc(): boolean {
    if (!this.session?.isWritten) return false
    this.done()
    return true
  }

  /** Typed behind a double click, while the command was on its way. */
  onEarlyKey(event: KeyboardEvent): boolean {
    return this.session !== undefined && takeEarlyKey(this.session, event, this.done)
  }

  hideModal(): void {
    this.onCleanup()
  }
  onCleanup(): void {
    if (!this.session) return
    this.session.endEarlyKeys()
    this.session = undefined
    this.dialogs.closeDialog(TEXT_EDITOR)
  }
}
