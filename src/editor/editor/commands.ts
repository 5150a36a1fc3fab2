import type { CommandTable } from '#common/program/commandTable.ts'
import { EventManager } from '#common/events.ts'
import type { CommandEntry, HotKeyRecord, LazyCommand } from '#common/feature.ts'
import { tell } from '#common/program/notify.ts'
import { asList } from '#common/objects.ts'
import type { AuthorizationService, CommandAttrs, HotKeyService, RunningCommand } from '../ports.ts'
import { ComingCommand, type PointerEvents, type TypedInput } from './comingCommand.ts'
import type { ActiveCmdSpec } from './events.ts'

export interface CommandHost {
  readonly services: { readonly commands: CommandTable }
  readonly authorizationSetting: AuthorizationService
  readonly hotKeySetting: HotKeyService
  readonly intl: {
    readonly messages?: Readonly<Record<string, string>>
    formatMessage(id: { id: string }, values?: Record<string, string | number | boolean>): string
  }
  readonly inputViewController?: TypedInput
  readonly drawingView?: { readonly events: PointerEvents }
  triggerCmd(cmdName: string, attrs?: CommandAttrs): unknown
}

export interface CommandConfig {
  allowedCommands: string[]
}

/** What an editor does with the commands of the page: which of them it allows, and the one that runs. */
export class EditorCommands {
  private readonly pluginCmdKeys = new Map<string, string[]>()
  private config?: CommandConfig
  active?: RunningCommand
  activeSpec?: ActiveCmdSpec
  /** Grows with every start and every end, so that a command can tell whether anything happened since. */
  count = 0
  /** Each start, also of a command that is over at once. */
  readonly started = new EventManager<[name: string, attrs: CommandAttrs]>()
  /** What an earlier command still has to do before the next one begins. */
  private rest?: Promise<void>
  /** Ends what the editor hears of other commands. */
  readonly end: () => void

  constructor(
    private readonly host: CommandHost,
    /** Runs when a command has ended. */
    private readonly ended: () => void,
  ) {
    this.end = this.table.changed.addEventListener((name, isNew) => this.follow(name, isNew))
  }

  private get table(): CommandTable {
    return this.host.services.commands
  }
  has(name: string): boolean {
    return this.table.has(name)
  }

  /** Commands that come after the configuration are there at once, as far as it allows them. */
  private follow(name: string, isNew: boolean): void {
    if (!this.config) return
    if (isNew) {
      this.host.authorizationSetting.loadConfig(this.config, this.table.names, true)
      this.registerHotKeys(name)
    } else this.loadConfig(this.config, true)
  }

  setPluginCmdKeys(pluginName: string, keys: string[]): void {
    this.pluginCmdKeys.set(pluginName, keys)
  }

  getPluginCmdKeys(pluginName: string): string[] {
    return this.pluginCmdKeys.get(pluginName) ?? []
  }

  /** The entry of a command that the present mode allows; registered commands shadow built-in ones. */
  get(name: string, subType?: string, ignoreSubType = false): CommandEntry | undefined {
    const entry = this.table.get(name)
    if (!entry) return undefined
    const kind = subType ?? (entry.spec?.defaultProps?.subType as string | undefined)
    return this.host.authorizationSetting.filterCommand(name, kind, ignoreSubType) ? entry : undefined
  }

  /** Also by the name of a step in the history: "DrawLineCmd" was made by "drawLine". Some are made by no command. */
  getIntlId(name: string): string | undefined {
    const entry =
      this.table.get(name) ?? this.table.get(name.charAt(0).toLowerCase() + name.slice(1).replace(/Cmd$/, ''))
    if (!entry) return Object.hasOwn(this.host.intl.messages ?? {}, `step.${name}`) ? `step.${name}` : undefined
    return asList<HotKeyRecord>(entry.spec?.hotkey).find((h) => h.intlId)?.intlId ?? `cmd.${entry.name}`
  }

  loadConfig(config: CommandConfig, skipEvent = false): void {
    const { authorizationSetting, hotKeySetting } = this.host
    const { names } = this.table
    this.config = config
    authorizationSetting.loadConfig(config, names, skipEvent)
    hotKeySetting.removeRegisteredCommands()
    for (const name of names) this.registerHotKeys(name)
  }

  private registerHotKeys(name: string): void {
    const allowed = this.get(name, undefined, true)
    const { hotkey, defaultProps } = (allowed ?? this.table.get(name))?.spec ?? {}
    const records = Array.isArray(hotkey) ? hotkey : asList(hotkey).map((record) => ({ defaultProps, ...record }))
    if (allowed) for (const record of records) this.registerHotKey(name, record)
    else this.host.hotKeySetting.refuse?.(records.flatMap(({ key }) => asList<string>(key as string | string[])))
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
    const { rest } = this
    const entry = this.get(name, attrs.subType)
    if (!entry) return false
    const { cmd, spec } = entry
    const given = { ...spec?.defaultProps, ...attrs, cmdName: name }
    const Cmd = typeof cmd === 'function' ? cmd : cmd.loaded
    const load = async () => {
      await rest
      return Cmd ?? (cmd as LazyCommand).load()
    }
    const command =
      Cmd && !rest
        ? (new Cmd(this.host, given) as RunningCommand)
        : new ComingCommand(given, (coming) => this.replace(coming, load), this.host.drawingView?.events)
    this.count++
    this.activeSpec = { ...spec, cmd: name, subType: attrs.subType ?? (spec?.defaultProps?.subType as string) }
    this.started.dispatch(name, given)
    return this.run(command)
  }

  private run(command: RunningCommand): unknown {
    this.active = command
    command.endEvent?.onceEventListener(() => this.forget(command))
    try {
      return command.execute()
    } catch (error) {
      this.forget(command)
      throw error
    }
  }

  /** The command starts when its code is there, unless the user has begun something else by then. */
  private async replace(coming: ComingCommand, load: LazyCommand['load']): Promise<unknown> {
    try {
      const Cmd = await load()
      if (this.active !== coming) return undefined
      const command = new Cmd(this.host, coming.attrs) as RunningCommand
      const answer = this.run(command)
      if (this.active === command) coming.handOver(() => this.active, this.host.inputViewController ?? {})
      return answer
    } catch (error) {
      console.error(`The command ${coming.attrs.cmdName} failed to start`, error)
      if (this.forget(coming)) tell('tips.command.notLoaded', {}, 'error')
      return undefined
    } finally {
      coming.cancel()
      coming.arrive()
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

  /** Before another command is started. */
  giveWay(): void {
    const { active } = this
    const rest = active?.giveWay?.()
    if (!active || !rest) {
      this.cancel()
      return
    }
    this.rest = rest
    void rest.then(() => {
      this.rest = undefined
    })
    this.forget(active)
  }

  cancel(): boolean {
    const command = this.active
    // Forgotten first: what a command does while it is cancelled must not find itself running.
    if (!command || !this.forget(command)) return false
    command.cancel()
    return true
  }
}
