/*
 * Hooks the text editor into the application: while the app starts up, one external UI object is
 * registered for the commands that create or change text, and for those of dimensions. The panels
 * are handed over as functions that import their module, so the code of a panel is fetched when
 * its function is called and not together with this one. Icons and messages are plain data, looked
 * up by their keys.
 */
import { feature } from '#common/feature.ts'
import { dimensionCommands } from '#commands/dimension/names.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { TEXT_EDITOR, TextEditorUI } from './textEditorUI.ts'

/**
 * Icons are the path data of SVG drawings, without colour or line width. Each icon has a message
 * of the same name behind the prefix "textEditor.", as `bold` has 'textEditor.bold', so a renamed
 * icon needs its message renamed as well. Each message carries the same four languages.
 */
export default feature({
  // Needs `app.dialogs` to be there already, because the UI object gets it in its constructor.
  init(app: VelmoraApp) {
    // Made once, outside the loop: all the commands below share this object, so whatever it keeps
    // between two calls is seen by each of them.
    const externalUI = new TextEditorUI(app.dialogs)
    // The names of the dimension commands are spread in from their own list, so a dimension
    // command added there gets this editor without a change here. The four in front are plain
    // strings and have to be spelled as the commands are registered.
    for (const cmd of ['createMultiText', 'updateMultiText', 'createAnnotation', 'insertPostil', ...dimensionCommands])
      app.registerCmdExternalUI({ cmd, externalUI })
  },
  panels: {
    // The key is the constant that comes from the module of the UI object, so that both sides mean
    // the same panel even when its name changes.
    [TEXT_EDITOR]: () => import('./TextEditor.tsx'),
    // This key and the next are written out as text, so renaming one means searching for whoever
    // opens the panel by that name.
    stackTextEditor: () => import('./FractionDialog.tsx'),
    glyphTableTextEditor: () => import('./CharacterMap.tsx'),
  },
  icons: {
    bold: 'M7 4.5h6a3.7 3.7 0 0 1 0 7.4H7zM7 11.9h7a3.8 3.8 0 0 1 0 7.6H7z',
    italic: 'M10 4.5h7M7 19.5h7M13.5 4.5l-3 15',
    underline: 'M7 4v7.5a5 5 0 0 0 10 0V4M5.5 20.5h13',
    overline: 'M7 7.5v7.5a5 5 0 0 0 10 0V7.5M5.5 3.5h13',
    strike: 'M4 12h16M16.5 7.5c-.5-2-2-3-4.5-3s-4.5 1.2-4.5 3.5M7.5 16.5c.5 2 2 3 4.5 3s4.5-1.2 4.5-3.5',
    alignStart: 'M4 5h16M4 10h10M4 15h16M4 20h10',
    alignMiddle: 'M4 5h16M7 10h10M4 15h16M7 20h10',
    alignEnd: 'M4 5h16M10 10h10M4 15h16M10 20h10',
    alignDistribute: 'M4 5h16M4 10h16M4 15h16M4 20h16',
    lineSpacing: 'M5 5v14M2.500 7.500 5 5l2.500 2.500M2.500 16.500 5 19l2.500-2.500M11 6h9.500M11 12h9.500M11 18h9.500',
    widthFactor:
      'M4 19h16M6.500 16.500 4 19l2.500 2.500M17.500 16.500 20 19l-2.500 2.500M8 13l4-9.500 4 9.500M9.500 9.500h5',
    superscript: 'M4 8l9 11M13 8 4 19M16.5 5.5c0-2.5 4-2.5 4 0 0 1.5-4 3-4 4.5h4',
    subscript: 'M4 5l9 11M13 5 4 16M16.5 16c0-2.5 4-2.5 4 0 0 1.5-4 3-4 4.5h4',
    fraction: 'M19 4 5 20M7 4v6M5.5 5 7 4M15 15.5c0-2.5 4-2.5 4 0 0 1.5-4 3-4 4.5h4',
    circled: 'M20.5 12a8.5 8.5 0 1 1-17 0 8.5 8.5 0 0 1 17 0zM10.5 9.5l2-1.5v8',
    symbol: 'M4 19.5h5v-2.5a6.5 6.5 0 1 1 6 0v2.5h5',
    clearFormat: 'M5 7V4.5h13V7M11.5 4.5l-1.5 8M8 19.5h4M15 14.5l5 5M20 14.5l-5 5',
  },
  messages: {
    'textEditor.content': { en: 'Text', cn: '文字', tw: '文字', ru: 'Текст' },
    'textEditor.font': { en: 'Font', cn: '字体', tw: '字型', ru: 'Шрифт' },
    'textEditor.color': { en: 'Color', cn: '颜色', tw: '顏色', ru: 'Цвет' },
    'textEditor.bold': { en: 'Bold', cn: '粗体', tw: '粗體', ru: 'Полужирный' },
    'textEditor.italic': { en: 'Italic', cn: '斜体', tw: '斜體', ru: 'Курсив' },
    'textEditor.underline': { en: 'Underline', cn: '下划线', tw: '底線', ru: 'Подчёркнутый' },
    'textEditor.overline': { en: 'Overline', cn: '上划线', tw: '上劃線', ru: 'Надчёркнутый' },
    'textEditor.strike': { en: 'Strikethrough', cn: '删除线', tw: '刪除線', ru: 'Зачёркнутый' },
    'textEditor.alignStart': { en: 'Align left', cn: '左对齐', tw: '靠左對齊', ru: 'По левому краю' },
    'textEditor.alignMiddle': { en: 'Center', cn: '居中对齐', tw: '置中對齊', ru: 'По центру' },
    'textEditor.alignEnd': { en: 'Align right', cn: '右对齐', tw: '靠右對齊', ru: 'По правому краю' },
    'textEditor.alignDistribute': { en: 'Distribute', cn: '分散对齐', tw: '分散對齊', ru: 'По ширине' },
    'textEditor.lineSpacing': { en: 'Line spacing', cn: '行距', tw: '行距', ru: 'Интервал строк' },
    'textEditor.widthFactor': { en: 'Width of the letters', cn: '宽度因子', tw: '寬度係數', ru: 'Ширина букв' },
    'textEditor.superscript': { en: 'Superscript', cn: '上标', tw: '上標', ru: 'Надстрочный' },
    'textEditor.subscript': { en: 'Subscript', cn: '下标', tw: '下標', ru: 'Подстрочный' },
    'textEditor.fraction': { en: 'Fraction', cn: '堆叠文字', tw: '堆疊文字', ru: 'Дробь' },
    'textEditor.fraction.up': { en: 'Upper part', cn: '上部文字', tw: '上部文字', ru: 'Верхняя часть' },
    'textEditor.fraction.down': { en: 'Lower part', cn: '下部文字', tw: '下部文字', ru: 'Нижняя часть' },
    'textEditor.fraction.bar': { en: 'Bar', cn: '分数线', tw: '分數線', ru: 'Черта' },
    'textEditor.fraction.horizontal': { en: 'Level', cn: '水平', tw: '水平', ru: 'Прямая' },
    'textEditor.fraction.diagonal': { en: 'Slanted', cn: '倾斜', tw: '傾斜', ru: 'Наклонная' },
    'textEditor.fraction.none': { en: 'None', cn: '无', tw: '無', ru: 'Без черты' },
    'textEditor.circled': { en: 'In a circle', cn: '带圈文字', tw: '帶圈文字', ru: 'В кружке' },
    'textEditor.symbol': { en: 'Symbols', cn: '符号', tw: '符號', ru: 'Символы' },
    'textEditor.moreSymbols': {
      en: 'All characters of a font…',
      cn: '字体的全部字符…',
      tw: '字型的全部字元…',
      ru: 'Все знаки шрифта…',
    },
    'textEditor.clearFormat': { en: 'Delete formatting', cn: '清除格式', tw: '清除格式', ru: 'Очистить формат' },
    'characterMap.title': { en: 'Character map', cn: '字符映射表', tw: '字元對應表', ru: 'Таблица символов' },
    'characterMap.chosen': { en: 'Chosen characters', cn: '所选字符', tw: '所選字元', ru: 'Выбранные символы' },
    'characterMap.copy': { en: 'Copy', cn: '复制', tw: '複製', ru: 'Копировать' },
    'characterMap.copied': { en: 'Copied', cn: '复制成功', tw: '複製成功', ru: 'Скопировано' },
  },
})
