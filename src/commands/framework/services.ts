import type { CommandEntry, Registries } from '#common/feature.ts'
import type { EditorServices } from '#editor/ports.ts'
import { viewerServices } from '#editor/viewerServices.ts'
import { InputViewController } from '../input/controller.ts'
import { HotKeySetting } from '../input/hotKeySetting.ts'
import { MacroService } from '../macro/macroService.ts'
import { type FetchEntitiesMode, SelectUtil } from '../selection/selectUtil.ts'
import { SnapInfoBox } from '../snap/snapInfoBox.ts'
import { SnapUtil } from '../snap/snapUtil.ts'
import { Coordinate } from '../ucs/coordinate.ts'
import { AuthorizationSetting } from './authorization.ts'
import { createIdlePointer } from './idle.ts'

/** A command is typed by its short names, and by its English name written as one word. */
function withHotKey(entry: CommandEntry, messages: Registries['messages']): CommandEntry {
  if (!entry.keys?.length || entry.spec?.hotkey) return entry
  const intlId = `cmd.${entry.name}`
  const keyFullName = (messages[intlId]?.en ?? entry.name).replace(/[^a-z0-9]/gi, '')
  return { ...entry, spec: { ...entry.spec, hotkey: { key: entry.keys, intlId, keyFullName } } }
}

/** Everything that an editor needs of the commands. */
export function createEditorServices(registries: Registries): EditorServices {
  const entries = [...registries.commands].map(
    ([name, entry]) => [name, withHotKey(entry, registries.messages)] as const,
  )
  return {
    ...viewerServices(),
    commands: new Map(entries),
    aliases: registries.aliases,
    createSelect: (view, mode, filter) => new SelectUtil(view, mode as FetchEntitiesMode, filter),
    createSnap: (view) => new SnapUtil(view, new SnapInfoBox(view)),
    createCoordinate: (view) => new Coordinate(view),
    createInput: (editor) => new InputViewController(editor),
    createHotKeys: () => new HotKeySetting(),
    createAuthorization: () => new AuthorizationSetting(),
    createMacro: (editor) => MacroService.getInstance(editor),
    createIdlePointer,
  }
}
