/*
 * Declares the export command with its panel, toolbar button, icon and texts. The name
 * figureExport ties these together, so it has to be the same in each of them. The panel's module
 * is imported only when it is asked for.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '#ui/kit/dialogs/bindDialog.ts'
import { converts } from '#ui/frame/systemInfo.ts'
import { fileKinds } from './fileKinds.ts'

export default feature({
  commands: [
    {
      name: 'figureExport',
      keys: ['TZDC'],
      cmd: DialogCmd,
      // One convertible kind is enough. The panel filters by the same test, so its first kind
      // exists whenever this one holds.
      offered: () => fileKinds.some((kind) => converts(kind)),
    },
  ],
  panels: { figureExport: () => import('./DwgDownloadPanel.tsx') },
  init: bindDialog('figureExport', 'figureExport'),
  tools: [{ place: 'left.arch', order: 12, item: { action: { cmd: 'figureExport' } } }],
  icons: { figureExport: 'M13 20.5H5v-17h9l5 5V11M14 3.5v5h5M8 13h5M8 16.5h3M18 14v7M15 18l3 3 3-3' },
  messages: {
    'cmd.figureExport': { en: 'Save for other programs', cn: '图纸导出', tw: '圖紙匯出', ru: 'Экспорт чертежа' },
    'arch.figureExport.kind': { en: 'Kind of file', cn: '文件格式', tw: '檔案格式', ru: 'Формат файла' },
    'arch.figureExport.selected': {
      en: 'Only the selected objects ({count})',
      cn: '仅导出所选对象（{count}）',
      tw: '僅匯出所選物件（{count}）',
      ru: 'Только выбранные объекты ({count})',
    },
  },
})
