import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { snapDefaults } from '#editor/settings/defaults.ts'
import { drawingKeys } from '#editor/settings/systemSetting.ts'
import { handleConfirm, handleReset, openDrafts } from '../bars/custom/customBars.ts'

/** Bars, basic settings and the lines of the grid as they are for whoever has changed nothing. */
export function restoreLayout(app: VelmoraApp): void {
  const drafts = openDrafts(app)
  handleReset(drafts, app.registries.tools)
  handleConfirm(app, drafts)
  const setting = app.editor?.systemSetting
  if (!setting) return
  const tabs = app.menus.leftBarConfigGroup.flatMap(({ key }) => (key ? [[key, true] as const] : []))
  const regular: Record<string, unknown> = {
    ...Object.fromEntries(tabs),
    ...setting.getbasicSystemSetting().regular,
    ...app.basicSystemSettingProxy?.regular,
  }
  // The drawing is nobody's layout.
  for (const key of drawingKeys) delete regular[key]
  void setting.updateBasicSystemSetting({ regular })
  const { majorLine, minorLine } = snapDefaults().grid
  setting.updateSnapSetting({ grid: { majorLine, minorLine } })
}
