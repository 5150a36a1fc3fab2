/*
 * Asks the app for the right-click menu whenever its event fires, gives each editor the menu of
 * its sheet tabs, and names the panel that draws the former.
 */
import { feature } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { LayoutContextMenuView } from './layoutContextMenuView.ts'

export default feature({
  init(app: VelmoraApp) {
    app.events.onTriggerContextMenu.addEventListener(({ mousePos, entity }) => {
      // One used plugin module found in ownContextMenus is enough to keep this menu from opening.
      if (app.getPluginModulesInfo().useds.some((key) => app.menus.ownContextMenus.has(key))) return
      void app.createContextMenu(mousePos, entity)
    })
  },
  premount(editor: VelmoraEditor2d) {
    editor.layoutContextMenuView = new LayoutContextMenuView(editor.drawingView)
  },
  panels: { contextMenu: () => import('./ContextMenu.tsx') },
})
