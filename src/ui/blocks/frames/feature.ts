/*
 * Registers the command for inserting a frame together with its dialog, toolbar entries, icon and
 * texts. The name `insertFrame` ties the parts together: the command, the binding and both tools
 * use it, and the icon is filed under it. Command and dialog are each imported on demand.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { DlgKeyEnum } from '#common/program/panelKeys.ts'
import { storedNames } from '#common/storedNames.ts'
import { bindDialog } from '../../kit/dialogs/bindDialog.ts'

/**
 * `init` is the function that `bindDialog` returns, handed over uncalled, as nothing here needs
 * the app itself. `checkAttrs` looks for `frame` directly and then within `props`; it is the key
 * under which `FrameDialog` stores its record, so the two must agree. The rows given to
 * `storedNames` hold Chinese, English, traditional Chinese and Russian in that order, unlike the
 * keyed messages, which begin with English.
 */
export default feature({
  commands: [{ name: 'insertFrame', keys: ['IF'], cmd: lazyCmd(() => import('./insertFrameCmd.ts')) }],
  panels: { [DlgKeyEnum.INSERT_FRAME]: () => import('./FrameDialog.tsx') },
  init: bindDialog(
    'insertFrame',
    DlgKeyEnum.INSERT_FRAME,
    {},
    { checkAttrs: ({ attrs }) => Boolean(attrs?.frame ?? attrs?.props?.frame) },
  ),
  tools: [
    { place: 'insert.blocks', order: 2.5, item: { action: { cmd: 'insertFrame' } } },
    { place: 'layout', order: 22, item: { action: { cmd: 'insertFrame' }, iconSize: 24 } },
  ],
  icons: { insertFrame: 'M3 4h18v16H3zM5.5 6.5h13v11h-13zM12 17.5v-4h6.5' },
  messages: {
    // The texts of the title blocks of the library.
    ...storedNames([
      ['图号', 'Drawing no.', '圖號', 'Номер листа'],
      ['图名', 'Title', '圖名', 'Название'],
      ['比例', 'Scale', '比例', 'Масштаб'],
      ['日期', 'Date', '日期', 'Дата'],
      ['工程名称', 'Project', '工程名稱', 'Проект'],
      ['建设单位', 'Client', '建設單位', 'Заказчик'],
    ]),
    'cmd.insertFrame': { en: 'Title block', cn: '插入图框', tw: '插入圖框', ru: 'Рамка чертежа' },
    'cmd.insertFrame.position': {
      en: 'Specify the lower left corner of the sheet',
      cn: '指定图框的左下角',
      tw: '指定圖框的左下角',
      ru: 'Укажите левый нижний угол листа',
    },
    'insertFrame.library': { en: 'Of the library', cn: '图库图框', tw: '圖庫圖框', ru: 'Из библиотеки' },
    'insertFrame.rectangle': { en: 'Plain rectangle', cn: '矩形边框', tw: '矩形邊框', ru: 'Прямоугольник' },
    'insertFrame.paper': { en: 'Paper', cn: '图幅', tw: '圖幅', ru: 'Формат' },
    'insertFrame.length': { en: 'Long side', cn: '长度', tw: '長度', ru: 'Длина' },
    'insertFrame.width': { en: 'Short side', cn: '宽度', tw: '寬度', ru: 'Ширина' },
    'insertFrame.format': { en: 'Orientation', cn: '方向', tw: '方向', ru: 'Ориентация' },
    'insertFrame.level': { en: 'Landscape', cn: '横式', tw: '橫式', ru: 'Альбомная' },
    'insertFrame.upright': { en: 'Portrait', cn: '立式', tw: '直式', ru: 'Книжная' },
    'insertFrame.ratio': { en: 'Scale', cn: '比例', tw: '比例', ru: 'Масштаб' },
    'insertFrame.size': { en: 'On paper', cn: '图纸尺寸', tw: '圖紙尺寸', ru: 'На бумаге' },
    'insertFrame.missing': {
      en: 'Choose a title block first.',
      cn: '请先选择图框。',
      tw: '請先選擇圖框。',
      ru: 'Сначала выберите рамку.',
    },
  },
})
