import type { KeyValueStore } from '#common/page/storage.ts'
import type { EditorEvents } from '../editor/events.ts'
import type { CommandAttrs } from '../ports.ts'
import { LEFTBARPLUGINS } from '../settings/defaults.ts'
import { ContexHandleType, type ContextMenuEntry } from './entries.ts'

const STORAGE_KEY = 'contextRecentlyCmds'
/** For each discipline, and in a menu. */
const MOST = 10

interface UsedEditor {
  readonly cachePreCmd?: { cmd: string; attrs: CommandAttrs }
  readonly events: Pick<EditorEvents, 'activeCmdChanged'>
  getCommandIntlId(commandName: string): string | undefined
  getCmd(commandName: string): { readonly discipline?: string } | undefined
}

/** The commands last used, kept on this machine: the newest of a discipline stands at its end. */
export class RecentCommands {
  /** Two commands in quick succession must not read the same list. */
  private turn: Promise<unknown> = Promise.resolve()

  constructor(private readonly store: KeyValueStore) {}

  private async read(): Promise<ContextMenuEntry[]> {
    const list = await this.store.get<ContextMenuEntry[]>(STORAGE_KEY)
    return Array.isArray(list) ? list : []
  }

  recordRecentlyCmd(entry: ContextMenuEntry): Promise<void> {
    const added = { ...entry, belongPlugin: entry.belongPlugin ?? LEFTBARPLUGINS.general }
    const done = this.turn.then(async () => {
      const list = await this.read()
      const isOwn = (one: ContextMenuEntry) => one.belongPlugin === added.belongPlugin
      const others = list.filter((one) => !isOwn(one))
      const own = list.filter((one) => isOwn(one) && one.action?.cmd !== added.action?.cmd)
      await this.store.set(STORAGE_KEY, [...others, ...[...own, added].slice(-MOST)])
    })
    this.turn = done.catch(() => undefined)
    return done
  }

  /** What can be repeated in the editor is worth offering again. Answers the function that ends it. */
  follow(editor: UsedEditor): () => void {
    let last: UsedEditor['cachePreCmd']
    // Commands that end at once are over when this is heard.
    return editor.events.activeCmdChanged.addEventListener(() => {
      const command = editor.cachePreCmd
      if (!command || command === last) return
      last = command
      const { cmd, attrs } = command
      const intlId = editor.getCommandIntlId(cmd)
      if (!intlId) return
      void this.recordRecentlyCmd({
        handleType: ContexHandleType.CMD,
        action: { cmd, subType: attrs.subType },
        intlId,
        belongPlugin: editor.getCmd(cmd)?.discipline,
      })
    })
  }

  async getRecentlyCmds(plugin?: string): Promise<ContextMenuEntry[]> {
    await this.turn
    return (await this.read()).filter((entry) => !plugin || entry.belongPlugin === plugin)
  }

  /** The menu with its recent group filled, the newest command first. Default entries make room. */
  async getBlankContextMenuData(menu: readonly ContextMenuEntry[], plugin?: string): Promise<ContextMenuEntry[]> {
    const recent = await this.getRecentlyCmds(plugin)
    return menu.map((entry) => {
      if (entry.handleType !== ContexHandleType.RECENTLY || !entry.children || !recent.length) return entry
      const kept = [...entry.children]
      for (const { action } of recent) {
        const at = kept.findIndex((child) => child.action?.cmd === action?.cmd)
        // Further ones start other forms of the command.
        if (at >= 0) kept.splice(at, 1)
      }
      return { ...entry, children: [...kept, ...recent].slice(-MOST).reverse() }
    })
  }
}
