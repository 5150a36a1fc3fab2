import { EventManager } from '#common/events.ts'
import type { CommandEntry } from '#common/feature.ts'
import type { DrawingMode } from '#database/core/objects/enums.ts'
import type { AuthorizationService } from '#editor/ports.ts'

export interface ViewModeConfig {
  /** Command names; "name:subType" allows one way of it alone. */
  allowedCommands: string[]
}

/** What each view mode allows before plug-ins add theirs: reading only the commands that change nothing. */
export class BuiltInViewModeConfigMapping implements Record<DrawingMode, ViewModeConfig> {
  constructor(private readonly commands: Iterable<CommandEntry>) {}

  get read(): ViewModeConfig {
    return { allowedCommands: [...this.commands].filter((entry) => entry.read).map(({ name }) => name) }
  }
  get edit(): ViewModeConfig {
    return { allowedCommands: [...this.commands].map(({ name }) => name) }
  }
}

/** Which commands the present view mode allows. Before the first configuration it allows none. */
export class AuthorizationSetting implements AuthorizationService {
  readonly configChanged = new EventManager()
  private allowed: ReadonlySet<string> = new Set()

  /** Plug-ins add what they allow to the configuration of the mode. */
  static mergeConfigs(config: ViewModeConfig, { allowedCommands }: ViewModeConfig): void {
    config.allowedCommands = [...new Set([...config.allowedCommands, ...allowedCommands])]
  }

  loadConfig({ allowedCommands }: ViewModeConfig, commandNames: string[], skipEvent = false): void {
    const known = new Set(commandNames)
    this.allowed = new Set(allowedCommands.filter((name) => known.has(name.split(':', 1)[0])))
    if (!skipEvent) this.configChanged.dispatch()
  }

  filterCommand(cmdName: string, subType = '', ignoreSubType = false): boolean {
    if (this.allowed.has(cmdName) || this.allowed.has(`${cmdName}:${subType}`)) return true
    return ignoreSubType && [...this.allowed].some((name) => name.startsWith(`${cmdName}:`))
  }
}
