/*
 * Registers the command that picks things for batch processing, together with its panel, icon and
 * messages in four languages. Command and panel sit behind dynamic imports, so their modules load
 * when those callbacks run and not with this one. At init the panel is bound to the command, and a
 * listener waits for the ribbon to offer the tool there. The name 'filesBatchProcessing' ties
 * command, binding, icon and ribbon action together and has to be the same in each.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { DbUser } from '#common/user.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'
import { offerBatchProcessing } from './ribbonGroup.ts'
import { BATCH_PANEL } from './steps.ts'

/**
 * The same key must be used here, in the panels entry below and in the command's showDlg call. It
 * comes from steps.ts, which lets this module share it without importing the command statically.
 */
const bindPanel = bindDialog('filesBatchProcessing', BATCH_PANEL)

export default feature({
  // Its place in the ribbon depends on who is signed in.
  commands: [
    {
      name: 'filesBatchProcessing',
      cmd: lazyCmd(() => import('./filesBatchProcessingCmd.ts')),
      spec: { type: 'TOOL' },
      internal: true,
    },
  ],
  panels: { [BATCH_PANEL]: () => import('./BatchPanel.tsx') },
  init(app: VelmoraApp) {
    bindPanel(app)
    // DbUser.instance is read when the event fires, not at init, so the user present at that
    // moment decides. The listener changes the tabs it is given in place and returns nothing.
    app.events.ribbonMounted.addEventListener((tabs) => offerBatchProcessing(app, DbUser.instance, tabs))
  },
  icons: { filesBatchProcessing: 'M7 3.5h8l4 4v9H7zM15 3.5v4h4M4.5 7.5v12h11M10 11.5h6M10 14h4' },
  messages: {
    'menu.leftBar.batchProcessing': { en: 'Batch', cn: '批处理', tw: '批次處理', ru: 'Пакет' },
    'menu.leftBar.filesBatchProcessing': {
      en: 'Batch choice',
      cn: '批处理选择',
      tw: '批次處理選擇',
      ru: 'Выбор для пакета',
    },
    'cmd.filesBatchProcessing': {
      en: 'Choose for batch processing',
      cn: '批处理选择',
      tw: '批次處理選擇',
      ru: 'Выбор для пакетной обработки',
    },
    'cmd.filesBatchProcessing.targetBlock': { en: 'Target block', cn: '目标图块', tw: '目標圖塊', ru: 'Целевой блок' },
    'cmd.filesBatchProcessing.replaceRegion': {
      en: 'Region to replace',
      cn: '替换区域',
      tw: '取代區域',
      ru: 'Область замены',
    },
    'cmd.filesBatchProcessing.tablesToDelete': {
      en: 'Table to delete',
      cn: '待删除表格',
      tw: '待刪除表格',
      ru: 'Удаляемая таблица',
    },
    'cmd.filesBatchProcessing.tablesToInsert': {
      en: 'Table to insert',
      cn: '待插入表格',
      tw: '待插入表格',
      ru: 'Вставляемая таблица',
    },
    'cmd.filesBatchProcessing.textBlock': { en: 'Text block', cn: '文字图块', tw: '文字圖塊', ru: 'Блок с текстом' },
    'cmd.filesBatchProcessing.matchTextBlock': {
      en: 'Matching text block',
      cn: '匹配文字图块',
      tw: '相符文字圖塊',
      ru: 'Соответствующий блок с текстом',
    },
    'cmd.filesBatchProcessing.choose': {
      en: 'Choose in the panel what to select',
      cn: '请在面板中选择要指定的内容',
      tw: '請在面板中選擇要指定的內容',
      ru: 'Выберите в панели, что указать',
    },
    'cmd.filesBatchProcessing.pick': {
      en: 'Select: {what}',
      cn: '选择{what}',
      tw: '選擇{what}',
      ru: 'Выберите: {what}',
    },
    'cmd.filesBatchProcessing.select': { en: 'Select', cn: '选择', tw: '選擇', ru: 'Указать' },
    'cmd.filesBatchProcessing.open': { en: 'Not selected', cn: '未选择', tw: '未選擇', ru: 'Не выбрано' },
    'cmd.filesBatchProcessing.chosen': { en: 'Selected', cn: '已选择', tw: '已選擇', ru: 'Выбрано' },
    'cmd.filesBatchProcessing.note': {
      en: 'The choice is marked while this panel is open. No file is changed.',
      cn: '面板打开期间会标出所选内容，不会修改任何文件。',
      tw: '面板開啟期間會標出所選內容，不會修改任何檔案。',
      ru: 'Выбранное отмечено, пока открыта панель. Файлы не меняются.',
    },
  },
})
