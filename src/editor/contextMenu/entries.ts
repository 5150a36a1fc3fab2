/** What choosing an entry of a right-click menu does. */
export const ContexHandleType = {
  CMD: 'cmd',
  /** Repeats the last command. */
  REPLAY: 'replay',
  /** A group that lists the commands last used. */
  RECENTLY: 'recently',
} as const
export type ContexHandleType = (typeof ContexHandleType)[keyof typeof ContexHandleType]

export interface ContextMenuEntry {
  handleType: ContexHandleType
  action?: { cmd: string; subType?: string }
  intlId: string
  icon?: string
  /** Without it the entry is left out: something selected, a step that can be undone or done again. */
  needs?: 'selection' | 'canUndo' | 'canRedo'
  /** The clicked entity joins the selection before the command starts. */
  isSelectedModel?: boolean
  /** Type names of the entities that have the entry; without them all have it. */
  associateModel?: readonly string[]
  children?: ContextMenuEntry[]
  /** The discipline in which a recent command was used. */
  belongPlugin?: string
}

export const command = (cmd: string, more: Partial<ContextMenuEntry> = {}): ContextMenuEntry => ({
  handleType: ContexHandleType.CMD,
  action: { cmd },
  intlId: `cmd.${cmd}`,
  ...more,
})

const replay: ContextMenuEntry = { handleType: ContexHandleType.REPLAY, intlId: 'menu.repeat' }

const forEntities = ['cut', 'copy', 'move', 'clone', 'rotate', 'scale', 'mirror', 'destroy']

/** Entries of commands that the open drawing doesn't allow are left out when the menu is shown. */
export const GENERAL_MODEL_CONTEXTMENU_DATA: readonly ContextMenuEntry[] = [
  replay,
  ...forEntities.map((cmd) => command(cmd, { isSelectedModel: true })),
]

export const GENERAL_BLANK_CONTEXTMENU_DATA: readonly ContextMenuEntry[] = [
  replay,
  { handleType: ContexHandleType.RECENTLY, intlId: 'menu.recentCommands', children: [] },
  ...forEntities.map((cmd) => command(cmd, { needs: 'selection' })),
  command('paste'),
  command('pasteOriginal'),
  command('undo', { needs: 'canUndo' }),
  command('redo', { needs: 'canRedo' }),
  command('selectAll'),
]
