/*
 * Registers the text styles with the program: the command with its key ST, two panels, a button
 * for missing fonts in the header, icons and messages. Panels and button are imported on demand.
 * The style manager is reached through its command, while the font dialog is opened by the button,
 * which passes its inputs.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

/**
 * The names tie the entries together. textStyleManager is at once command, panel, bound dialog,
 * icon and the action of the tool, so it has to change in all these places together. Some messages
 * are looked up by composed keys: textStyle. plus the name of a style value, and missingFonts.
 * plus the source of a font, shx or big. A search for the full key won't find those uses.
 * noun.defaultText is the sample that the previews draw.
 */
export default feature({
  commands: [{ name: 'textStyleManager', keys: ['ST'], cmd: DialogCmd }],
  panels: {
    // The key must equal the one that MissingFontButton shows and that ReplaceFontDialog adds to
    // PanelInputs.
    textStyleManager: () => import('./TextStyleManager.tsx'),
    'replace-font-dialog': () => import('./ReplaceFontDialog.tsx'),
  },
  init: bindDialog('textStyleManager', 'textStyleManager'),
  barComponents: { MissingFontButton: () => import('./MissingFontButton.tsx') },
  tools: [
    { place: 'annotate.styles', order: 1, item: { action: { cmd: 'textStyleManager' } } },
    {
      place: 'header',
      order: 3,
      item: { type: 'COMPONENT', component: 'MissingFontButton', intlId: 'missingFonts.title' },
    },
  ],
  icons: {
    textStyleManager: 'M3 7V4.5h11V7M8.5 4.5v13M6 17.5h5M13 20.5l1-3.5 5.5-5.5 2.5 2.5-5.5 5.5z',
    missingFonts: 'M4 7V4.5h12V7M10 4.5v14M7 18.5h5M18.5 9v6M18.5 18v.5',
  },
  messages: {
    'cmd.textStyleManager': { en: 'Text styles', cn: '文字样式', tw: '文字樣式', ru: 'Стили текста' },
    'cmd.textStyleManager.help': {
      en: 'Fonts and proportions of the texts in the drawing.',
      cn: '图纸中文字的字体和比例。',
      tw: '圖面中文字的字型和比例。',
      ru: 'Шрифты и пропорции текстов чертежа.',
    },
    'noun.defaultText': { en: 'Hall 10.60 m²', cn: '门厅 10.60 m²', tw: '門廳 10.60 m²', ru: 'Холл 10,60 м²' },
    'textStyle.fileName': { en: 'Font', cn: '字体', tw: '字型', ru: 'Шрифт' },
    'textStyle.bigFontFileName': { en: 'Big font', cn: '大字体', tw: '大字型', ru: 'Большой шрифт' },
    'textStyle.textSize': { en: 'Height', cn: '高度', tw: '高度', ru: 'Высота' },
    'textStyle.widthFactor': { en: 'Width', cn: '宽度因子', tw: '寬度因子', ru: 'Ширина' },
    'textStyle.obliquingAngle': { en: 'Slant', cn: '倾斜角度', tw: '傾斜角度', ru: 'Наклон' },
    'textStyle.vertical': { en: 'Vertical', cn: '垂直', tw: '垂直', ru: 'Вертикально' },
    'textStyle.backwards': { en: 'Backwards', cn: '反向', tw: '反向', ru: 'Справа налево' },
    'textStyle.upsideDown': { en: 'Upside down', cn: '颠倒', tw: '顛倒', ru: 'Перевёрнуто' },
    'step.replaceFonts': { en: 'Replace fonts', cn: '替换字体', tw: '取代字型', ru: 'Замена шрифтов' },
    'missingFonts.title': { en: 'Missing fonts', cn: '缺失字体', tw: '缺少的字型', ru: 'Отсутствующие шрифты' },
    'missingFonts.hint': {
      en: 'Missing fonts: {count}',
      cn: '缺失字体：{count}',
      tw: '缺少的字型：{count}',
      ru: 'Отсутствует шрифтов: {count}',
    },
    'missingFonts.replace': { en: 'Replace', cn: '替换', tw: '取代', ru: 'Заменить' },
    'missingFonts.find': { en: 'Show the texts', cn: '显示文字', tw: '顯示文字', ru: 'Показать тексты' },
    'missingFonts.by': { en: 'In place of {name}', cn: '替换 {name}', tw: '取代 {name}', ru: 'Вместо {name}' },
    'missingFonts.shx': { en: 'Font', cn: '字体', tw: '字型', ru: 'Шрифт' },
    'missingFonts.big': { en: 'Big font', cn: '大字体', tw: '大字型', ru: 'Большой' },
  },
})
