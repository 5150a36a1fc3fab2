import type { Host } from '#common/feature.ts'
import { bindDialog } from '#ui/kit/dialogs/bindDialog.ts'

/**
 * What `GX` opens while the tab of a discipline is shown, by the name of that tab. The usual one also serves the tabs
 * without a setting of their own.
 */
export const settingDialog =
  (bar: string, dialogKey: string, { isUsual = false } = {}) =>
  (app: Host<'app'>): void =>
    bindDialog(
      'pipelineSetting',
      dialogKey,
      {},
      {
        isExternalCmd: () => isUsual || app.menus.selected === bar,
        order: isUsual ? 1 : 0,
      },
    )(app)
