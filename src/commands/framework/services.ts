/*
 * Gathers the factories by which an editor makes its command-side helpers: selection, snapping,
 * coordinates, hot keys, authorization and macros. Most entries only construct when the editor
 * calls them, with the view or editor they are given. Snapping reaches the input through the
 * view's editor, which ties those two together.
 */
import type { Registries } from '#common/feature.ts'
import type { EditorServices } from '#editor/ports.ts'
import { viewerServices } from '#editor/viewerServices.ts'
import { HotKeySetting } from '../input/hotKeySetting.ts'
import { MacroService } from '../macro/macroService.ts'
import { type FetchEntitiesMode, SelectUtil } from '../selection/selectUtil.ts'
import { SnapUtil } from '../snap/snapUtil.ts'
import { Coordinate } from '../ucs/coordinate.ts'
import { AuthorizationSetting } from './authorization.ts'
import type { EditorHost, ViewHost } from './host.ts'
import { createIdlePointer } from './idle.ts'
import type { InputPort } from './input/inputPort.ts'

/**
 * Adds these hosts to the shared interface for type checking only; nothing is registered at run
 * time.
 */
declare module '#common/feature.ts' {
  interface FeatureHosts {
    hotKeys: HotKeySetting
    select: SelectUtil
    snap: SnapUtil
    coordinate: Coordinate
  }
}

/** The input comes after the view, and takes the guide lines' names with it. */
function snapOf(view: ViewHost): SnapUtil {
  // Looked up at each call and not once, since the input may not exist yet when the snap is made.
  // Until then update and reset do nothing.
  const info = () => (view.editor.inputViewController as InputPort | undefined)?.snapInfo
  return new SnapUtil(view, { update: (text, pos) => info()?.update(text, pos), reset: () => info()?.reset() })
}

/** Everything that an editor needs of the commands. The page gives what lies over the canvas. */
export function createEditorServices(
  registries: Registries,
  createInput: (editor: EditorHost) => InputPort,
): EditorServices {
  // The viewer's services are spread first, so an entry below replaces one of the same name.
  return {
    ...viewerServices(),
    commands: registries.commands,
    createSelect: (view, mode, filter) => new SelectUtil(view, mode as FetchEntitiesMode, filter),
    createSnap: snapOf,
    createCoordinate: (view) => new Coordinate(view),
    createInput,
    createHotKeys: () => new HotKeySetting(),
    createAuthorization: () => new AuthorizationSetting(),
    createMacro: (editor) => MacroService.getInstance(editor),
    createIdlePointer,
  }
}
