/*
 * Registers the dialogs for official stamps and for the signature, binds each to its command and
 * supplies their messages in four languages. The panel key links the two halves: the key under
 * which a dialog's module is listed is the one its command is bound to. The dialogs look the
 * messages up by identifier, and {name} in a question stands for the name that is passed along
 * with it.
 */
import { feature } from '#common/feature.ts'
import { DlgKeyEnum } from '#common/program/panelKeys.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { bindDialog } from '../../kit/dialogs/bindDialog.ts'

export default feature({
  panels: {
    // The import sits inside a function, so the module of a dialog is fetched when the function is
    // called, not when this feature is loaded.
    [DlgKeyEnum.INSERT_OFFICIAL_STAMP]: () => import('./StampDialog.tsx'),
    [DlgKeyEnum.INSERT_SIGNATURE]: () => import('./SignatureDialog.tsx'),
  },
  init(app: VelmoraApp) {
    // bindDialog returns a function that takes the app. With two commands to bind, both are called
    // here instead of one being given as init itself.
    bindDialog('insertOfficialStamp', DlgKeyEnum.INSERT_OFFICIAL_STAMP)(app)
    bindDialog('insertSignature', DlgKeyEnum.INSERT_SIGNATURE)(app)
  },
  messages: {
    'stamp.add': { en: 'Add a stamp …', cn: '添加图章…', tw: '新增圖章…', ru: 'Добавить штамп…' },
    'stamp.none': {
      en: 'There are no stamps yet. A stamp is an SVG picture.',
      cn: '尚无图章。图章为 SVG 图片。',
      tw: '尚無圖章。圖章為 SVG 圖片。',
      ru: 'Штампов пока нет. Штамп — это картинка SVG.',
    },
    'stamp.all': { en: '‹ All stamps', cn: '‹ 全部图章', tw: '‹ 全部圖章', ru: '‹ Все штампы' },
    'stamp.deleteFolder': { en: 'Delete the folder', cn: '删除文件夹', tw: '刪除資料夾', ru: 'Удалить папку' },
    'stamp.askDeleteFolder': {
      en: 'Delete the folder “{name}” with all its stamps? Drawings keep what they show of them.',
      cn: '删除文件夹“{name}”及其全部图章？已插入图纸的图章保持不变。',
      tw: '刪除資料夾「{name}」及其全部圖章？已插入圖紙的圖章維持不變。',
      ru: 'Удалить папку «{name}» со всеми штампами? В чертежах они останутся.',
    },
    'stamp.missing': {
      en: 'Choose a stamp first.',
      cn: '请先选择图章。',
      tw: '請先選擇圖章。',
      ru: 'Сначала выберите штамп.',
    },
    'stamp.askDelete': {
      en: 'Delete the stamp “{name}”? Drawings keep what they show of it.',
      cn: '删除图章“{name}”？已插入图纸的图章保持不变。',
      tw: '刪除圖章「{name}」？已插入圖紙的圖章維持不變。',
      ru: 'Удалить штамп «{name}»? В чертежах он останется.',
    },
    'stamp.noSignature': {
      en: 'You have no signature yet.',
      cn: '您尚未设置签名。',
      tw: '您尚未設定簽名。',
      ru: 'У вас пока нет подписи.',
    },
    'stamp.chooseSignature': {
      en: 'Choose a picture …',
      cn: '选择图片…',
      tw: '選擇圖片…',
      ru: 'Выбрать картинку…',
    },
  },
})
