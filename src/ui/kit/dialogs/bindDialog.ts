import type { Host, InputsOf } from '#common/feature.ts'
import type {
  CommandExternalInterface,
  DialogPort,
  ExternalResult,
  ExternalUIAttrs,
  ExternalUIEntry,
} from '#editor/ports.ts'

type Answer = (data: unknown, result: ExternalResult) => void

/** What an open dialog can do for its command. A dialog puts its operations into the `handle` that it was given. */
type Handle = Record<string, ((...args: any[]) => unknown) | undefined>

/** Events that close a dialog: the command hears of them once, when it is closed. */
const closing = new Set(['confirm', 'cancel'])

/** The dialog of a command: it opens for it, answers it and goes with it. */
export class BoundDialog implements CommandExternalInterface {
  private handle?: Handle
  /** With it the command waits for the dialog's answer, unless its attributes are enough. */
  checkAttrs?: CommandExternalInterface['checkAttrs']

  constructor(
    private readonly dialogs: DialogPort,
    private readonly key: string,
    private readonly inputsOf: (uiAttrs: ExternalUIAttrs) => object,
  ) {}

  /** Asked again while it is open, the dialog is told what is new. */
  showModal(uiAttrs: ExternalUIAttrs, changedEvent: Answer): Handle {
    const inputs = { ...uiAttrs, ...this.inputsOf(uiAttrs) }
    if (this.handle) {
      this.handle.update?.(inputs)
      return this.handle
    }
    const handle: Handle = {}
    this.handle = handle
    let answer: { data?: unknown; result: ExternalResult } = { result: 'closed' }
    this.dialogs.showDialog(this.key, { ...inputs, handle }, (event, data) => {
      if (this.handle !== handle) return
      if (event === 'apply' || event === 'change') changedEvent(data, 'apply')
      else if (closing.has(event)) answer = { data, result: event as ExternalResult }
      else if (event === 'closed') {
        this.handle = undefined
        changedEvent(answer.data ?? data, answer.result)
      }
    })
    return handle
  }

  hideModal(): void {
    this.onCleanup()
  }
  onCleanup(): void {
    if (!this.handle) return
    this.handle = undefined
    this.dialogs.closeDialog(this.key)
  }
}

/**
 * Gives a command its dialog: `init: bindDialog('layerManager', 'layerManager')` in the feature that has both. The
 * inputs may depend on what the command brings. Several dialogs of one command say in `more` which runs they are for.
 */
export const bindDialog =
  <K extends string>(
    cmd: string,
    key: K,
    inputs: InputsOf<K> | ((uiAttrs: ExternalUIAttrs) => InputsOf<K>) = {} as InputsOf<K>,
    { checkAttrs, ...more }: Pick<ExternalUIEntry, 'isExternalCmd' | 'order'> & Pick<BoundDialog, 'checkAttrs'> = {},
  ) =>
  (app: Pick<Host<'app'>, 'dialogs' | 'registerCmdExternalUI'>): void => {
    const inputsOf = typeof inputs === 'function' ? inputs : () => inputs
    const externalUI = new BoundDialog(app.dialogs, key, inputsOf)
    externalUI.checkAttrs = checkAttrs
    // A dialog may serve several commands.
    app.registerCmdExternalUI({ ...more, cmd, key: `${cmd} ${key}`, externalUI })
  }
