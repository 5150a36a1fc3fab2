/*
 * Brings copying, cutting and pasting into the editor as commands, with their buttons, icons,
 * texts and the shortcuts for copy and cut. Most of it is plain data given to feature(); mount
 * does the part that needs a running editor. There the paste commands get the question about
 * blocks with taken names, which PasteJig opens once it has read the clipboard, and the key
 * listener is attached. Command names are plain strings that tie the parts together, so a renamed
 * command must change in commands, tools, the key table and the loop in mount alike.
 */
import { feature } from '#common/feature.ts'
import { ask } from '#common/program/notify.ts'
import { shortcutLetter } from '#common/page/typing.ts'
import type { CommandExternalInterface, ExternalUIEntry } from '#editor/ports.ts'
import { reachesDrawing } from '#editor/view/keyboard.ts'
import type { EditorHost } from '../../framework/host.ts'
import { CopyByBasePointCmd, CopyCmd, CutCmd } from './copyCmd.ts'
import { PasteByBlockCmd, PasteCmd, PasteOriginalCmd } from './pasteCmd.ts'

/**
 * Serves as a choice given to ask, as the value that its result is compared with, and as the key
 * of the choice's text in messages. The three must stay the same string, or a yes would be taken
 * for a no.
 */
const REPLACE = 'cmd.paste.replace'

/** Asks whether the pasted blocks take the place of others with their names. */
const replaceQuestion: CommandExternalInterface = {
  // PasteJig.askToReplace opens this with empty attributes, so they are ignored. It takes nothing
  // but a true answer as leave to replace.
  showModal(_attrs, answer) {
    // Every result except REPLACE counts as keeping the drawing's blocks: choosing
    // 'cmd.paste.keep' answers false with 'cancel'. The jig looks at the boolean alone and then
    // goes on pasting, so 'cancel' here ends the question and not the paste.
    void ask('cmd.paste.replaceTheBlock', ['cmd.paste.keep', REPLACE]).then((chosen) =>
      answer(chosen === REPLACE, chosen === REPLACE ? 'confirm' : 'cancel'),
    )
  },
}

/**
 * mount calls registerCmdExternalUI, so the type asks for it besides what EditorHost offers.
 */
type PageEditor = EditorHost & { registerCmdExternalUI(props: ExternalUIEntry): void }

/** The view knows the keys of pasting itself. */
const keys: Readonly<Record<string, string>> = { c: 'copy', x: 'cut' }

export default feature({
  mount(editor: PageEditor) {
    // All three read the clipboard through PasteJig.read, where names can clash. A command left
    // out here would paste without asking and keep the drawing's blocks, since askToReplace
    // resolves to false when there is no external UI.
    for (const cmd of ['paste', 'pasteOriginal', 'pasteByBlock'])
      editor.registerCmdExternalUI({ cmd, externalUI: replaceQuestion })
    // The result of addEventListener is handed on to the caller of mount.
    return editor.drawingView.pageEvents.onKeyDown.addEventListener((event) => {
      const command = keys[shortcutLetter(event) ?? '']
      // These checks stand before preventDefault, so a key that isn't meant for the drawing, or
      // that comes while a command is active, keeps its usual effect in the browser.
      if (!command || editor.activeCmd || !reachesDrawing(event)) return
      // Words that were marked on the page are meant.
      if (globalThis.getSelection?.()?.toString()) return
      // Comes before the check for repeats: a held key goes on sending events, and the browser
      // must not act on those either, while the command starts only on the first.
      event.preventDefault()
      if (event.repeat) return
      // With shift, c starts copyByBasePoint, whereas x starts nothing, although the browser's own
      // handling has been stopped by then.
      if (!event.shiftKey) editor.triggerCmd(command)
      else if (command === 'copy') editor.triggerCmd('copyByBasePoint')
    })
  },
  commands: [
    { name: 'copy', cmd: CopyCmd, read: true },
    { name: 'copyByBasePoint', cmd: CopyByBasePointCmd, read: true },
    { name: 'cut', cmd: CutCmd },
    { name: 'paste', cmd: PasteCmd },
    { name: 'pasteOriginal', cmd: PasteOriginalCmd },
    { name: 'pasteByBlock', cmd: PasteByBlockCmd },
  ],
  tools: [
    { place: 'home.clipboard', order: 1, item: { action: { cmd: 'paste' }, iconSize: 24 } },
    { place: 'home.clipboard', order: 2, item: { action: { cmd: 'cut' } } },
    { place: 'home.clipboard', order: 3, item: { action: { cmd: 'copy' } } },
    { place: 'home.clipboard', order: 4, item: { action: { cmd: 'copyByBasePoint' } } },
    { place: 'home.clipboard', order: 5, item: { action: { cmd: 'pasteOriginal' } } },
    { place: 'home.clipboard', order: 6, item: { action: { cmd: 'pasteByBlock' } } },
  ],
  icons: {
    paste: 'M9 5H5v16h14V5h-4M9 3h6v4H9zM9 12h6M9 16h6',
    cut: 'M9 15.5 17 3M15 15.5 7 3M9.5 18a3 3 0 1 1-6 0 3 3 0 0 1 6 0zM20.5 18a3 3 0 1 1-6 0 3 3 0 0 1 6 0z',
    copy: 'M8 7h11v14H8zM5 17V3h10M11 12h5M11 16h5',
    copyByBasePoint: 'M8 7h11v14H8zM5 17V3h10M12.5 13h2v2h-2z',
    pasteOriginal: 'M8.5 5H5.5v15.5h13V5h-3M8.5 3.5h7v3h-7zM12 10v7M8.5 13.5h7',
    pasteByBlock: 'M8.5 5H5.5v15.5h13V5h-3M8.5 3.5h7v3h-7zM9 10.5h6v6H9z',
  },
  messages: {
    'cmd.copy': { en: 'Copy to clipboard', cn: '复制到剪贴板', tw: '複製到剪貼簿', ru: 'Копировать в буфер' },
    'cmd.copyByBasePoint': {
      en: 'Copy with base point',
      cn: '带基点复制',
      tw: '帶基點複製',
      ru: 'Копировать с базовой точкой',
    },
    'cmd.cut': { en: 'Cut', cn: '剪切', tw: '剪下', ru: 'Вырезать' },
    'cmd.paste': { en: 'Paste', cn: '粘贴', tw: '貼上', ru: 'Вставить' },
    'cmd.pasteOriginal': {
      en: 'Paste to original coordinates',
      cn: '粘贴到原坐标',
      tw: '貼到原始座標',
      ru: 'Вставить по исходным координатам',
    },
    'cmd.pasteByBlock': { en: 'Paste as block', cn: '粘贴为块', tw: '貼為圖塊', ru: 'Вставить как блок' },
    'cmd.image.setPoint': {
      en: 'Specify insertion point',
      cn: '指定插入点',
      tw: '指定插入點',
      ru: 'Укажите точку вставки',
    },
    'cmd.paste.pleaseSelectObjectsFirst': {
      en: 'Select objects first.',
      cn: '请先选择对象。',
      tw: '請先選取物件。',
      ru: 'Сначала выберите объекты.',
    },
    'cmd.paste.copyDataSuccessfully': { en: 'Copied', cn: '复制成功', tw: '已複製', ru: 'Скопировано' },
    'cmd.paste.copyFailed': {
      en: 'The browser did not let the program write to the clipboard. Nothing was copied.',
      cn: '浏览器不允许写入剪贴板，未复制任何内容。',
      tw: '瀏覽器不允許寫入剪貼簿，未複製任何內容。',
      ru: 'Браузер не разрешил запись в буфер обмена. Ничего не скопировано.',
    },
    'cmd.paste.noAccess': {
      en: 'The browser does not let the program read the clipboard. Allow it in the settings of this page.',
      cn: '浏览器不允许读取剪贴板。请在此页面的设置中允许。',
      tw: '瀏覽器不允許讀取剪貼簿。請在此頁面的設定中允許。',
      ru: 'Браузер не разрешает чтение буфера обмена. Разрешите его в настройках этой страницы.',
    },
    'cmd.paste.nothingToPaste': {
      en: 'There is nothing to paste.',
      cn: '没有可粘贴的内容。',
      tw: '沒有可貼上的內容。',
      ru: 'Нечего вставлять.',
    },
    'cmd.paste.tableTooLarge': {
      en: 'A table holds at most 10,000 cells.',
      cn: '表格最多包含 10,000 个单元格。',
      tw: '表格最多包含 10,000 個儲存格。',
      ru: 'Таблица может содержать не более 10 000 ячеек.',
    },
    'cmd.paste.replaceTheBlock': {
      en: 'The drawing has other blocks under the names of pasted ones. Replace them everywhere?',
      cn: '图纸中已有同名但内容不同的块。是否全部替换？',
      tw: '圖面中已有同名但內容不同的圖塊。是否全部取代？',
      ru: 'В чертеже есть другие блоки с именами вставляемых. Заменить их везде?',
    },
    'cmd.paste.keep': {
      en: 'Keep the drawing’s own',
      cn: '保留图纸中的块',
      tw: '保留圖面中的圖塊',
      ru: 'Оставить имеющиеся',
    },
    [REPLACE]: { en: 'Replace', cn: '替换', tw: '取代', ru: 'Заменить' },
  },
})
