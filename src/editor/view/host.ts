/*
 * Describes, as types alone, the part of an editor that a view relies on: state it reads but can't
 * reassign, and actions it calls, such as starting a command or undoing one.
 */
import type { CommandAttrs, HotKeyService, IdlePointer, InputService, RunningCommand } from '../ports.ts'
import type { SettingType } from '../settings/defaults.ts'
import type { SystemSetting } from '../settings/systemSetting.ts'

/** What a view asks of its editor. */
export interface ViewEditor {
  readonly activeCmd?: RunningCommand
  readonly hasActiveCmd: boolean
  readonly isContextMenuActive: boolean
  readonly systemSetting: SystemSetting
  readonly inputViewController: InputService
  readonly hotKeySetting: HotKeyService
  readonly idlePointer: IdlePointer
  /**
   * May be absent, so callers must allow for an editor without one.
   */
  readonly contextMenuController?: { isShow: boolean; hide(): void }
  /**
   * The result is unknown to callers, who can't use it without checking it first.
   */
  triggerCmd(cmdName: string, attrs?: CommandAttrs): unknown
  canReplayCmd(event: KeyboardEvent | MouseEvent): boolean
  replayCmd(): void
  pressKeyEsc(): void
  switchActiveByType(type: SettingType, value?: boolean): void
  recordMacroOption(name: string): void
  undo(): unknown
  redo(): unknown
}
