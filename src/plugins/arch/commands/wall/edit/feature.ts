/*
 * Registers the commands updateWall and displayWallLine with their keys, tools, icon paths and
 * texts in four languages. Each command module sits behind a dynamic import, so it is loaded only
 * once that callback runs. Tools, icons and the "cmd." messages refer to a command by its name, so
 * a new name has to be given in all of them. The "arch." texts are prompts; updateWallCmd.ts asks
 * for the selection with arch.updateWall.select.
 */
import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [
    {
      name: 'updateWall',
      keys: ['WE'],
      cmd: lazyCmd(() => import('./updateWallCmd.ts')),
      spec: { edits: ['wall'] },
    },
    { name: 'displayWallLine', keys: ['QZXS'], cmd: lazyCmd(() => import('./displayWallLineCmd.ts')) },
  ],
  tools: [
    { place: 'left.arch', order: 1, item: { action: { cmd: 'updateWall' } } },
    { place: 'left.arch', order: 1, item: { action: { cmd: 'displayWallLine' } } },
  ],
  icons: {
    updateWall: 'M3 8h10M3 16h6M11 20l1-3.5L19 9.5l2.5 2.5-7 7zM3 12h7',
    displayWallLine: 'M3 6h18M3 18h18M3 12h4M10 12h4M17 12h4',
  },
  messages: {
    'cmd.updateWall': { en: 'Change walls', cn: '修改墙体', tw: '修改牆體', ru: 'Изменить стены' },
    'cmd.displayWallLine': { en: 'Axes of walls', cn: '墙中线显示', tw: '牆中線顯示', ru: 'Оси стен' },
    'arch.updateWall.select': {
      en: 'Select walls to change, then press Enter',
      cn: '选择要修改的墙体，按回车确认',
      tw: '選擇要修改的牆體，按 Enter 確認',
      ru: 'Выберите стены и нажмите Enter',
    },
    'arch.editTogether': {
      en: 'Change the values in the panel; Enter keeps them',
      cn: '在面板中修改参数，按回车保留',
      tw: '在面板中修改參數，按 Enter 保留',
      ru: 'Измените значения в панели; Enter сохраняет их',
    },
  },
})
