import { feature } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { ContexHandleType } from '#editor/contextMenu/entries.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { LayoutContextMenuView } from './layoutContextMenuView.ts'

export default feature({
  init(app: VelmoraApp) {
    app.events.onTriggerContextMenu.addEventListener(({ mousePos, entity }) => {
      // Disciplines answer with menus of their own.
      if (app.getPluginModulesInfo().useds.some((key) => key !== 'general')) return
      void app.createContextMenu(mousePos, entity)
    })
    let lastRepeatable: VelmoraEditor2d['cachePreCmd']
    // What can be repeated is worth offering again; commands that end at once are over when this is heard.
    app.events.activeCmdChanged.addEventListener(() => {
      const { editor } = app
      const command = editor?.cachePreCmd
      if (!command || command === lastRepeatable) return
      lastRepeatable = command
      const { cmd, attrs } = command
      const intlId = editor.getCommandIntlId(cmd)
      if (!intlId) return
      void app.recentCommands.recordRecentlyCmd({
        handleType: ContexHandleType.CMD,
        action: { cmd, subType: attrs.subType },
        intlId,
      })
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
