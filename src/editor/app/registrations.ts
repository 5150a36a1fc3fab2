/*
 * Keeps command panels in one map for the page and brings them to the host's editors; hotkeys go
 * straight to a single editor and aren't kept. Each record notes the ids of the editors that have
 * its panel, so mountCmdExternalUI can run repeatedly and reaches just those still without it. It
 * has to run again after an editor joins host.editors. unmountCmdExternalUI takes the panels from
 * one editor while the records stay for the others.
 */
import type { HotKeyRecord } from '#common/feature.ts'
import type { MessageFormatter } from '#common/program/messages.ts'
import type { CommandAttrs, ExternalUIEntry, HotKeyService } from '../ports.ts'

interface ExternalUIRecord {
  props: ExternalUIEntry
  mounted: Set<string>
}

/** What the registrations need of an editor. */
export interface RegisteringEditor {
  readonly id: string
  readonly hotKeySetting: Pick<HotKeyService, 'register'>
  registerCmdExternalUI(props: ExternalUIEntry): void
  unregisterCmdEternalUI(cmdName: string, key?: string): void
}

interface RegistrationsHost {
  readonly editors: readonly RegisteringEditor[]
  readonly editor?: RegisteringEditor
  readonly intl: Pick<MessageFormatter, 'formatMessage'>
  triggerCmd(call: { cmd: string; attrs?: CommandAttrs }): unknown
}

/** Panels of commands, registered once for the page; every editor receives them, whenever it comes. */
export class Registrations {
  readonly _cmdExternalUIProxy = new Map<string, ExternalUIRecord>()

  constructor(private readonly host: RegistrationsHost) {}

  /** A further name by which something is started, in the editor that is open. */
  registerHotkey(
    record: HotKeyRecord & { handle?(): void },
    cmdName: string,
    editor: RegisteringEditor | undefined = this.host.editor,
  ): void {
    // Without an intlId there is no name to display, and the record is passed over silently.
    if (!record.intlId || !editor) return
    const keys = Array.isArray(record.key) ? record.key : [record.key]
    editor.hotKeySetting.register({
      defaultKey: keys,
      defaultKeyFullName: record.keyFullName ?? keys[0],
      displayName: this.host.intl.formatMessage({ id: record.intlId }, { upper: true }),
      commandName: cmdName,
      handle: record.handle ?? (() => this.host.triggerCmd({ cmd: cmdName, attrs: record.defaultProps ?? {} })),
    })
  }

  /**
   * With `exclusive`, panels of the same command go first, whatever their key. A panel of 'A' with
   * key 'k' is stored under 'k', one without a key under 'A', and both give way.
   */
  registerCmdExternalUI(props: ExternalUIEntry, exclusive = false): void {
    if (exclusive)
      for (const [key, record] of [...this._cmdExternalUIProxy])
        if (record.props.cmd === props.cmd) this.unregisterCmdExternalUI(key)
    const key = props.key ?? props.cmd
    // Editors tell panels without a key apart no more once they have two of them.
    this.unregisterCmdExternalUI(key)
    // The empty set makes the mount below hand the new props to every editor, also to those that
    // had the old panel.
    this._cmdExternalUIProxy.set(key, { props, mounted: new Set() })
    this.mountCmdExternalUI()
  }

  unregisterCmdExternalUI(key: string): void {
    const record = this._cmdExternalUIProxy.get(key)
    if (!record) return
    for (const editor of this.host.editors)
      if (record.mounted.has(editor.id)) editor.unregisterCmdEternalUI(record.props.cmd, key)
    this._cmdExternalUIProxy.delete(key)
  }

  mountCmdExternalUI(): void {
    for (const { props, mounted } of this._cmdExternalUIProxy.values()) {
      for (const editor of this.host.editors) {
        if (mounted.has(editor.id)) continue
        editor.registerCmdExternalUI(props)
        mounted.add(editor.id)
      }
    }
  }

  unmountCmdExternalUI(editor: RegisteringEditor): void {
    // delete answers true only if the id was there, so an editor is asked to drop just what it
    // received.
    for (const [key, { props, mounted }] of this._cmdExternalUIProxy)
      if (mounted.delete(editor.id)) editor.unregisterCmdEternalUI(props.cmd, key)
  }
}
