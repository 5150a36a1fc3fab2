import type { Registries } from '#common/feature.ts'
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

declare module '#common/feature.ts' {
  interface FeatureHosts {
    input: InputViewController
    hotKeys: HotKeySetting
    select: SelectUtil
    snap: SnapUtil
    coordinate: Coordinate
  }
}

/** Everything that an editor needs of the commands. */
export function createEditorServices(registries: Registries): EditorServices {
  return {
    ...viewerServices(),
    commands: registries.commands,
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
