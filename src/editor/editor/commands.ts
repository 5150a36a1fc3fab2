import type { CommandEntry, CommandSpec, HotKeyRecord } from '#common/feature.ts'
import type { AuthorizationService, CommandAttrs, HotKeyService, RunningCommand } from '../ports.ts'
import type { ActiveCmdSpec } from './events.ts'

export interface CommandHost {
  readonly services: { readonly commands: ReadonlyMap<string, CommandEntry> }
  readonly authorizationSetting: AuthorizationService
  readonly hotKeySetting: HotKeyService
  readonly intl: {
    readonly messages?: Readonly<Record<string, string>>
    formatMessage(id: { id: string }, values?: Record<string, string | number | boolean>): string
  }
  triggerCmd(cmdName: string, attrs?: CommandAttrs): unknown
}

export interface CommandConfig {
  allowedCommands: string[]
}

const asList = <T>(value: T | T[] | undefined): T[] =>
  value === undefined ? [] : Array.isArray(value) ? value : [value]

/** The commands that an editor knows, and the one that runs. */
export class EditorCommands {
  readonly customCmdMap = new Map<string, CommandEntry>()
  readonly cmdSet: Set<string>
  private readonly pluginCmdKeys = new Map<string, string[]>()
  active?: RunningCommand
  activeSpec?: ActiveCmdSpec
  /** Grows with every start and every end, so that a command can tell whether anything happened since. */
  count = 0

  constructor(
    private readonly host: CommandHost,
    /** Runs when a command has ended. */
    private readonly ended: () => void,
  ) {
    this.cmdSet = new Set(host.services.commands.keys())
  }

  register(name: string, cmd: CommandEntry['cmd'], spec?: CommandSpec): void {
    this.customCmdMap.set(name, { name, cmd, spec })
    this.cmdSet.add(name)
  }

  unregister(name: string): void {
    this.customCmdMap.delete(name)
    if (!this.host.services.commands.has(name)) this.cmdSet.delete(name)
  }

  setPluginCmdKeys(pluginName: string, keys: string[]): void {
    this.pluginCmdKeys.set(pluginName, keys)
  }

  getPluginCmdKeys(pluginName: string): string[] {
    return this.pluginCmdKeys.get(pluginName) ?? []
  }

  private find(name: string): CommandEntry | undefined {
    return this.customCmdMap.get(name) ?? this.host.services.commands.get(name)
  }

  /** The entry of a command that the present mode allows; registered commands shadow built-in ones. */
  get(name: string, subType?: string, ignoreSubType = false): CommandEntry | undefined {
    const entry = this.find(name)
    if (!entry) return undefined
    const kind = subType ?? (entry.spec?.defaultProps?.subType as string | undefined)
    return this.host.authorizationSetting.filterCommand(name, kind, ignoreSubType) ? entry : undefined
  }

  /** Also by the name of a step in the history: "DrawLineCmd" was made by "drawLine". Some are made by no command. */
  getIntlId(name: string): string | undefined {
    const entry = this.find(name) ?? this.find(name.charAt(0).toLowerCase() + name.slice(1).replace(/Cmd$/, ''))
    if (!entry) return Object.hasOwn(this.host.intl.messages ?? {}, `step.${name}`) ? `step.${name}` : undefined
    return asList<HotKeyRecord>(entry.spec?.hotkey).find((h) => h.intlId)?.intlId ?? `cmd.${entry.name}`
  }

  loadConfig(config: CommandConfig, skipEvent = false): void {
    const { authorizationSetting, hotKeySetting } = this.host
    authorizationSetting.loadConfig(config, [...this.cmdSet], skipEvent)
    hotKeySetting.removeRegisteredCommands()
    for (const name of this.cmdSet) {
      const entry = this.get(name, undefined, true)
      const hotkey = entry?.spec?.hotkey
      if (!hotkey) continue
      const records = Array.isArray(hotkey) ? hotkey : [{ defaultProps: entry.spec?.defaultProps, ...hotkey }]
      for (const record of records) this.registerHotKey(name, record)
    }
  }

  private registerHotKey(commandName: string, record: HotKeyRecord): void {
    const keys = asList<string>(record.key as string | string[])
    if (!keys.length || !keys[0]) return
    const textId = record.keyIntlId ?? record.intlId
    this.host.hotKeySetting.register({
      defaultKey: keys,
      displayName: textId ? this.host.intl.formatMessage({ id: textId }, { upper: true }) : commandName,
      defaultKeyFullName: record.keyFullName ?? keys[0],
      commandName,
      handle: () => this.host.triggerCmd(commandName, { ...record.defaultProps, isCache: true }),
    })
  }

  /** Makes a command and starts it. What `execute` answers is handed on. */
  start(name: string, attrs: CommandAttrs): unknown {
    const entry = this.get(name, attrs.subType)
    if (!entry) return false
    const command = new entry.cmd(this.host, {
      ...entry.spec?.defaultProps,
      ...attrs,
      cmdName: name,
    }) as RunningCommand
    this.count++
    this.active = command
    this.activeSpec = {
      ...entry.spec,
      cmd: name,
      subType: attrs.subType ?? (entry.spec?.defaultProps?.subType as string),
    }
    command.endEvent?.onceEventListener(() => this.forget(command))
    try {
      return command.execute()
    } catch (error) {
      this.forget(command)
      throw error
    }
  }

  private forget(command: RunningCommand): boolean {
    if (this.active !== command) return false
    this.active = undefined
    this.activeSpec = undefined
    this.count++
    this.ended()
    return true
  }

  cancel(): boolean {
    const command = this.active
    // Forgotten first: what a command does while it is cancelled must not find itself running.
    if (!command || !this.forget(command)) return false
    command.cancel()
    return true
  }
}
