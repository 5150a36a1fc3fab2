import { feature } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { LayoutContextMenuView } from './layoutContextMenuView.ts'

export default feature({
  init(app: VelmoraApp) {
    app.events.onTriggerContextMenu.addEventListener(({ mousePos, entity }) => {
      // Disciplines answer with menus of their own.
      if (app.getPluginModulesInfo().useds.some((key) => key !== 'general')) return
      void app.createContextMenu(mousePos, entity)
    })
  },
  premount(editor: VelmoraEditor2d) {
    editor.layoutContextMenuView = new LayoutContextMenuView(editor.drawingView)
  },
  panels: { contextMenu: () => import('./ContextMenu.tsx') },
  messages: {
    'menu.repeat': { en: 'Repeat', cn: '重复上一命令', tw: '重複上一指令', ru: 'Повторить' },
    'menu.recentCommands': { en: 'Recent', cn: '最近使用', tw: '最近使用', ru: 'Недавние' },
  },
})
