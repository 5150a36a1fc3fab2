import { type BarItem, checkLeftBarSelected } from '#common/program/bars.ts'
import type { BaseCmd } from '#commands/framework/baseCmd.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/** What happens when somebody presses a tool. */

/** The running command, as far as its code is there. */
export const runningCmd = (editor: VelmoraEditor2d) =>
  editor.activeCmd as Partial<Pick<BaseCmd, 'cancelTempTrack' | 'triggerTempTrack' | 'jig'>> | undefined

/** Actions of plug-ins stand before those of features; a name that nobody knows does nothing. */
export function triggerAction(app: VelmoraApp, name: string): void {
  const run = app.pluginTriggerActionMap.get(name) ?? app.registries.actions.get(name)
  if (app.editor) run?.(app.editor)
}

/** A press in the header or the ribbon. */
export function headerButtonClick(app: VelmoraApp, { action }: BarItem): void {
  const { editor } = app
  if (!editor || !action) return
  if (typeof action === 'string') {
    triggerAction(app, action)
    return
  }
  runningCmd(editor)?.cancelTempTrack?.()
  // Enter starts it again, as after typing it.
  app.triggerCmd({ cmd: action.cmd, subType: action.subType, attrs: { isCache: true } })
}

/** Where there is no Esc, the tool of the running command ends it. */
export function padButtonClick(app: VelmoraApp, item: BarItem): void {
  const { editor } = app
  if (editor?.hasActiveCmd && checkLeftBarSelected(item, editor.activeCmdSpec)) editor.cancelCmd()
  else headerButtonClick(app, item)
}

/** A press in the left bar or in one that the user has arranged. Plug-ins hear of it before anything else happens. */
export function triggerButton(app: VelmoraApp, item: BarItem): void {
  app.events.leftMenuTrigger.dispatch({ ...item })
  if (typeof item.action === 'string') app.menus.activedAction = item.action
  headerButtonClick(app, item)
}
