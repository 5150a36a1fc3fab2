/*
 * Builds the events through which an editor tells others what happens to it, from loading progress
 * to unmounting. Each call of createEditorEvents makes new managers, so editors do not share
 * listeners. The tuple given to a manager is the argument list of its listeners.
 */
import { EventManager } from '#common/events.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import type { SettingType } from '../settings/defaults.ts'
import type { StoredSetting } from '../settings/systemSetting.ts'

/**
 * A sender may leave out optional fields it has told before: LoadingProgress fills them in until
 * null is dispatched.
 */
export interface ProgressRecord {
  /** 0 to 100; -1 is a failed load, -2 says that only the other fields count. */
  percentage: number
  drawingName?: string
  projectName?: string
  isExternal?: boolean
  projectModules?: unknown[]
  titleIntlId?: string
  /** A part of the drawing can be seen already. */
  isPictured?: boolean
}

/**
 * Further attributes of the command pass through as unknown and must be narrowed before use.
 */
export interface ActiveCmdSpec {
  cmd: string
  subType?: string
  [key: string]: unknown
}

/**
 * Listeners must expect undefined from activeCmdChanged and null from activeLayoutChanged.
 */
export function createEditorEvents() {
  return {
    drawingLoadingProgress: new EventManager<[ProgressRecord]>(),
    activeCmdChanged: new EventManager<[ActiveCmdSpec | undefined]>(),
    activeLayoutChanged: new EventManager<[DbObject | null]>(),
    initZoom: new EventManager<['backToLastView' | 'ZoomToExt']>(),
    /** Plug-ins add the library symbols that their own objects use. */
    getSymbolIds: new EventManager<[{ type: 'entity' | 'drawing'; data: ObjectAttrs; idSet: Set<string> }]>(),
    cacheRenderCompleted: new EventManager(),
    drawingRenderCompleted: new EventManager(),
    onTriggerContextMenu: new EventManager<[{ mousePos: Point; entity?: DbEntity }]>(),
    onAfterInitSettingFromRemote: new EventManager(),
    systemSettingChanged: new EventManager<[{ setting: StoredSetting; settingType?: SettingType }]>(),
    /** Of a recording. */
    macroStatusChanged: new EventManager<[{ type: string; status: string; params?: unknown }]>(),
    downloadPdfDwgDxfEvent: new EventManager<[unknown]>(),
    unMounted: new EventManager(),
  }
}

/**
 * Derived from the function, so a new event needs no second declaration.
 */
export type EditorEvents = ReturnType<typeof createEditorEvents>
