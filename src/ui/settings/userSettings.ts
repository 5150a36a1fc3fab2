/*
 * Connects the settings of an editor with the account through `SettingSync`. `readSettings`
 * gathers hot keys, bars and system settings into one record by kind, and `takeSettings` spreads
 * such a record out again, so both must use the same names. `keepSettings` starts a sync at the
 * first completed rendering of an editor and has it look for changes whenever one of three events
 * fires.
 */
import type { HotKeyPatch, HotKeySetting } from '#commands/input/hotKeySetting.ts'
import { moduleKey } from '#common/program/moduleKey.ts'
import { DbUser } from '#common/user.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { takeStrip } from '../bars/custom/strip.ts'
import { type Settings, SettingSync } from './settingSync.ts'

const isText = (value: unknown): value is string => typeof value === 'string'

/**
 * A null entry fails the first test thanks to the optional chaining. The single keys in
 * `updatedKey` are not checked.
 */
const isPatch = (patch: HotKeyPatch | null): patch is HotKeyPatch =>
  isText(patch?.defaultKeyFullName) && (patch.updatedKey === undefined || Array.isArray(patch.updatedKey))

/** The short names as they were changed elsewhere; what was changed here alone is as at the beginning. */
export function takePatches(hotKeys: HotKeySetting, given: unknown): void {
  // Without a list nothing changes; an empty list, however, gives every entry a bare patch.
  if (!Array.isArray(given)) return
  const patches = given.filter(isPatch)
  // Those of disciplines that aren't open are kept as they are.
  hotKeys.patches = patches
  hotKeys.applyPatches(
    hotKeys.list.map(
      ({ defaultKeyFullName }) =>
        patches.find((patch) => patch.defaultKeyFullName === defaultKeyFullName) ?? { defaultKeyFullName },
    ),
  )
}

type App = Pick<VelmoraApp, 'menus' | 'events' | 'apiService'>
type Editor = Pick<VelmoraEditor2d, 'systemSetting' | 'hotKeySetting' | 'project'>

/**
 * The names are the kinds by which changes are found and sent. The system settings are spread
 * last, so they would win over an equal name.
 */
function readSettings({ menus }: App, { hotKeySetting, systemSetting }: Editor): Settings {
  return {
    quickSetting: hotKeySetting.getQuickSetting(),
    toolbarSetting: menus.customToolIds,
    enableToolbarSetting: menus.enableToolbarSetting,
    enableRightBarSetting: menus.enableRightBarSetting,
    ...systemSetting.getUserSettings(),
  }
}

/**
 * May get only some of the kinds, since those not sent yet are held back. What is missing or of
 * the wrong type is left out of the strip's changes.
 */
function takeSettings(app: App, { hotKeySetting, systemSetting }: Editor, settings: Settings): void {
  const { quickSetting, toolbarSetting, enableToolbarSetting, enableRightBarSetting } = settings
  takePatches(hotKeySetting, (quickSetting as { patches?: unknown } | undefined)?.patches)
  takeStrip(app, {
    ...(Array.isArray(toolbarSetting) && { customToolIds: toolbarSetting.filter(isText) }),
    ...(typeof enableToolbarSetting === 'boolean' && { enableToolbarSetting }),
    ...(typeof enableRightBarSetting === 'boolean' && { enableRightBarSetting }),
  })
  systemSetting.takeUserSettings(settings)
  // `keepSettings` answers this event with `note`, which does nothing while the sync is taking.
  app.events.hotKeyChanged.dispatch()
}

/** The settings of an editor and those that the account has on the server. */
export function syncOf(app: App, editor: Editor): SettingSync {
  return new SettingSync({
    userId: DbUser.instance.id,
    module: String(editor.project?.modules[0] ?? moduleKey.MECHANICAL),
    read: () => readSettings(app, editor),
    take: (settings) => takeSettings(app, editor, settings),
    fetch: () => app.apiService.getUserSetting2d(),
    send: (module, settingInfo) => app.apiService.addUserSetting2d(module, settingInfo),
  })
}

/** From the first picture of a drawing until its editor is left. */
export function keepSettings(app: VelmoraApp): void {
  // Rendering can complete more than once for an editor; only the first time may start a sync.
  const kept = new WeakSet<VelmoraEditor2d>()
  app.events.drawingRenderCompleted.addEventListener(() => {
    const { editor } = app
    const { id, isAnonymous } = DbUser.instance
    if (!editor || kept.has(editor) || !id || isAnonymous || app.appSetting.cantAsyncUserSetting) return
    kept.add(editor)
    // The sync remembers the settings as they are now, so it is made before the listeners are
    // added.
    const sync = syncOf(app, editor)
    const sources = [editor.events.systemSettingChanged, app.menus.changed, app.events.hotKeyChanged]
    const ends = sources.map((event) => event.addEventListener(() => sync.note()))
    // Sends at once what still waits for the timer.
    editor.events.unMounted.onceEventListener(() => {
      for (const end of ends) end()
      kept.delete(editor)
      void sync.send()
    })
    // The event goes out after a failed fetch too, so those waiting for it can go on with the
    // local settings.
    sync
      .start()
      .catch((error) => console.warn(error))
      .finally(() => editor.events.onAfterInitSettingFromRemote.dispatch())
  })
}
