/*
 * Builds the right-click menu for an entity or the blank area, shows it as a dialog and runs what
 * is chosen. createContextMenu collects the entries, drops those that can't be used now and hands
 * the rest to the dialog port, whose 'closed' event leads to handleClickContextMenu. The steps
 * share editor.isContextMenuActive, which is set on opening and cleared when the menu closes or is
 * removed.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Registries } from '#common/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import {
  command,
  ContexHandleType,
  type ContextMenuEntry,
  GENERAL_BLANK_CONTEXTMENU_DATA,
  GENERAL_MODEL_CONTEXTMENU_DATA,
} from '../contextMenu/entries.ts'
import type { RecentCommands } from '../contextMenu/recentCommands.ts'
import type { VelmoraEditor2d } from '../editor/velmoraEditor2d.ts'
import type { DialogPort } from '../ports.ts'

const CONTEXT_MENU = 'contextMenu'

interface MenuApp {
  readonly editor?: VelmoraEditor2d
  readonly dialogs: DialogPort
  readonly recentCommands: RecentCommands
  readonly registries: Pick<Registries, 'contextMenu' | 'kindsOf'>
}

/** What suits the object comes first, then what can be done with all. */
function entriesFor({ registries }: MenuApp, entity: DbEntity): ContextMenuEntry[] {
  const kinds = new Set([entity.typeName, ...registries.kindsOf(entity)])
  // A set, because a command registered under two of the kinds must show once.
  const own = new Set([...kinds].flatMap((kind) => registries.contextMenu.get(kind) ?? []))
  // The first entry that passes the filter goes above the object's own commands, so the table has
  // to begin with the replay entry.
  const [replay, ...general] = GENERAL_MODEL_CONTEXTMENU_DATA.filter(
    ({ associateModel: types }) => !types || types.includes(entity.typeName),
  )
  return [replay, ...[...own].map((cmd) => command(cmd, { isSelectedModel: true })), ...general]
}

/** Leaves out what can't be done now, and groups that are empty. */
function usable(editor: VelmoraEditor2d, entries: readonly ContextMenuEntry[]): ContextMenuEntry[] {
  const { selectSet, operationHistory } = editor.drawing
  return entries.flatMap((entry) => {
    const { handleType, action, children, needs } = entry
    // 'selection' asks for at least one selected object; any other need names a member of
    // operationHistory that must be truthy.
    if (needs && !(needs === 'selection' ? selectSet.getSelectNum() : operationHistory[needs])) return []
    if (handleType === ContexHandleType.REPLAY) return editor.cachePreCmd ? [entry] : []
    if (handleType === ContexHandleType.CMD) return action && editor.isAllowedCmd(action.cmd) ? [entry] : []
    // What is neither replay nor command is treated as a group. It is copied with its remaining
    // children, so the shared tables stay whole.
    const inside = usable(editor, children ?? [])
    return inside.length ? [{ ...entry, children: inside }] : []
  })
}

/** The right-click menu that the program has without any discipline; `entity` is absent for the blank area. */
export async function createContextMenu(mousePos: Point, app: MenuApp, entity?: DbEntity): Promise<void> {
  const { editor, dialogs } = app
  if (!editor) return
  const data = entity
    ? entriesFor(app, entity)
    : await app.recentCommands.getBlankContextMenuData(GENERAL_BLANK_CONTEXTMENU_DATA)
  const contextOptions = usable(editor, data)
  dialogs.closeDialog(CONTEXT_MENU)
  // The editor may have been destroyed while the recent commands were awaited.
  if (!contextOptions.length || editor.destroyed) return
  // Set after closeDialog, because a 'closed' event of the previous menu would set it to false.
  editor.isContextMenuActive = true
  dialogs.showDialog(CONTEXT_MENU, { position: mousePos, contextOptions }, (event, chosen) => {
    if (event === 'closed') handleClickContextMenu(app, chosen as ContextMenuEntry | undefined, entity)
  })
}

export function removeContextMenu({ dialogs }: Pick<MenuApp, 'dialogs'>, editor: VelmoraEditor2d): void {
  dialogs.closeDialog(CONTEXT_MENU)
  editor.isContextMenuActive = false
}

export function handleClickContextMenu({ editor }: MenuApp, chosen?: ContextMenuEntry, entity?: DbEntity): void {
  if (!editor) return
  editor.isContextMenuActive = false
  if (chosen?.handleType === ContexHandleType.REPLAY && !editor.hasActiveCmd) editor.replayCmd()
  if (chosen?.handleType !== ContexHandleType.CMD || !chosen.action) return
  const { cmd, subType } = chosen.action
  // entriesFor marks the object's own commands this way; the entity has to be in the selection
  // before the command starts.
  if (chosen.isSelectedModel && entity) editor.drawing.selectSet.addEntity(entity)
  editor.triggerCmd(cmd, { ...(subType === undefined ? {} : { subType }), isCache: true })
}
