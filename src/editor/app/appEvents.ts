import { EventManager } from '#common/events.ts'
import type { DrawingNotice } from '#common/protocol/records.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import type { EditorEvents, ProgressRecord } from '../editor/events.ts'
import type { SettingType } from '../settings/defaults.ts'
import type { StoredSetting } from '../settings/systemSetting.ts'

type PayloadOf<K extends keyof EditorEvents> = EditorEvents[K] extends EventManager<infer A> ? A : never

/** Listeners of these stay when another editor becomes the active one. */
export function createAppEvents() {
  return {
    historyChanged: new EventManager<[{ canUndo: boolean; canRedo: boolean }]>(),
    drawingViewDbClick: new EventManager<[MouseEvent]>(),
    drawingRenderCompleted: new EventManager(),
    /** A picture from the last visit shows while the drawing is on its way. */
    cacheRenderCompleted: new EventManager(),
    drawingLoadingProgress: new EventManager<[ProgressRecord]>(),
    canvasTransformChanged: new EventManager<[MatrixRecord]>(),
    editorSystemSettingChanged: new EventManager<[{ setting: StoredSetting; settingType?: SettingType }]>(),
    macroStatusChanged: new EventManager<[{ type: string; status: string; params?: unknown }]>(),
    hotKeyChanged: new EventManager(),
    leftMenuTrigger: new EventManager<[Record<string, unknown>]>(),
    ribbonMounted: new EventManager<[unknown[]]>(),
    editorGetSymbolIds: new EventManager<PayloadOf<'getSymbolIds'>>(),
    activeCmdChanged: new EventManager<PayloadOf<'activeCmdChanged'>>(),
    activeLayoutChanged: new EventManager<PayloadOf<'activeLayoutChanged'>>(),
    onTriggerContextMenu: new EventManager<PayloadOf<'onTriggerContextMenu'>>(),
    drawingRenderError: new EventManager(),
    /** The open drawing has fallen behind the server for good. */
    drawingOutOfStep: new EventManager(),
    /** What others do with the open drawing beside changing it, as the server hands it on. */
    notice: new EventManager<[DrawingNotice]>(),
    /** Another editor became the active one, or none is any more. */
    activeEditorChanged: new EventManager(),
  }
}

export type AppEvents = ReturnType<typeof createAppEvents>
