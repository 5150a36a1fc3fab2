import { EventManager } from '#common/events.ts'
import type { InputsOf } from '#common/feature.ts'

/** What a dialog or panel shows: a component, loaded when it is first wanted. */
export type DialogLoader = () => Promise<{ default: unknown }>
export type DialogInputs = Record<string, any>
/**
 * Receives everything that happens in a dialog: "showed", "closed" and the dialog's own events. "closed" brings the
 * button of a dialog, "done" from a tool window, and nothing when the user merely left.
 */
export type DialogCallback = (event: string, payload?: any) => void

export interface OpenDialog {
  /** Changes with every opening, so that nothing is left of the last one. */
  readonly number: number
  readonly kind: 'dialog' | 'panel'
  readonly key: string
  readonly loader: DialogLoader
  readonly inputs: DialogInputs
  emit(event: string, payload?: unknown): void
  close(payload?: unknown): void
}

/** `confirm` is heard by the handler `onConfirm` among the inputs. */
const handlerName = (event: string) => `on${event[0].toUpperCase()}${event.slice(1)}`

/** Dialogs and panels by key: who is registered, and who is open. */
export class DialogManager {
  private readonly loaders: Record<OpenDialog['kind'], Map<string, DialogLoader>>
  private count = 0
  /** A new list after every change. */
  open: readonly OpenDialog[] = []
  readonly changed = new EventManager()

  constructor(registered: Iterable<readonly [string, DialogLoader]> = []) {
    this.loaders = { dialog: new Map(registered), panel: new Map(registered) }
  }

  registerDialog(key: string, loader: DialogLoader): void {
    this.loaders.dialog.set(key, loader)
  }
  registerPanel(key: string, loader: DialogLoader): void {
    this.loaders.panel.set(key, loader)
  }

  loaderOf(kind: OpenDialog['kind'], key: string): DialogLoader | undefined {
    return this.loaders[kind].get(key)
  }

  /** One after the other, those whose keys begin alike. Once one of them is wanted there may be no connection. */
  async fetchPanels(prefix: string): Promise<void> {
    for (const [key, load] of this.loaders.panel)
      if (key.startsWith(prefix) && navigator.onLine) await load().catch((error) => console.warn(error))
  }

  private set(open: readonly OpenDialog[]): void {
    this.open = open
    this.changed.dispatch()
  }

  private show(kind: OpenDialog['kind'], name: string, inputs: DialogInputs, callback?: DialogCallback): void {
    const loader = this.loaderOf(kind, name)
    if (!loader) {
      console.warn(`There is no ${kind} "${name}"`)
      callback?.('closed')
      return
    }
    const key = kind === 'panel' && typeof inputs.key === 'string' ? inputs.key : name
    this.close(kind, key)
    const emit: OpenDialog['emit'] = (event, payload) => {
      inputs[handlerName(event)]?.(payload)
      callback?.(event, payload)
    }
    const dialog: OpenDialog = {
      number: ++this.count,
      kind,
      key,
      loader,
      inputs,
      emit,
      close: (payload) => {
        if (!this.open.includes(dialog)) return
        this.set(this.open.filter((other) => other !== dialog))
        emit('closed', payload)
      },
    }
    this.set([...this.open, dialog])
  }

  /** Without a key the topmost one. */
  private close(kind: OpenDialog['kind'], key?: string): void {
    const ofKind = this.open.filter((dialog) => dialog.kind === kind)
    for (const dialog of key === undefined ? ofKind.slice(-1) : ofKind)
      if (dialog.key === (key ?? dialog.key)) dialog.close()
  }

  private closeAll(kind: OpenDialog['kind']): void {
    for (const dialog of this.open) if (dialog.kind === kind) dialog.close()
  }

  // Arrow functions: callers take them apart from the manager.
  showDialog = <K extends string>(key: K, inputs?: InputsOf<K>, callback?: DialogCallback): void =>
    this.show('dialog', key, inputs ?? {}, callback)
  closeDialog = (key?: string): void => this.close('dialog', key)
  closeAllDialog = (): void => this.closeAll('dialog')
  showPanel = <K extends string>(key: K, inputs?: InputsOf<K>, callback?: DialogCallback): void =>
    this.show('panel', key, inputs ?? {}, callback)
  closePanel = (key?: string): void => this.close('panel', key)
  closeAllPanel = (): void => this.closeAll('panel')
  /** Disciplines know them by these names. */
  showDlg = this.showDialog
  closeDlg = this.closeDialog
}
