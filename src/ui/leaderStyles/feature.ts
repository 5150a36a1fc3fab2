/*
 * Registers the multileader style manager: its command with the key MLS, the dialog, a style
 * selector for the bar, the places of both among the annotation styles, an icon and the texts in
 * four languages. The name mleaderStyleManager ties command, panel, dialog binding, tool and icon
 * together, so it has to change in all of them at once. Both components are imported on demand,
 * which keeps their code out of the start of the program. The texts of the fields are written with
 * short keys and get their common prefix when the feature is built.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature, type Texts } from '#common/feature.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

/**
 * The keys lack the prefix `leaderStyle.`. Those that begin with leaderFormat, leaderStructure or
 * leaderContent are the paths of the values in a style, and leaderFields builds its messages from
 * the same paths, so a renamed property needs a renamed key. The families `type`, `side` and
 * `attach` end in the stored number: leader type 1 is looked up as `leaderStyle.type.1`, Straight.
 * landingGap stands here twice with different meanings: the length of the landing under
 * leaderStructure, the distance between text and landing under leaderContent.
 */
const words: Record<string, Texts> = {
  leaderFormat: { en: 'Leader', cn: '引线', tw: '引線', ru: 'Выноска' },
  'leaderFormat.leaderType': { en: 'Kind', cn: '类型', tw: '類型', ru: 'Вид' },
  'type.0': { en: 'None', cn: '无', tw: '無', ru: 'Нет' },
  'type.1': { en: 'Straight', cn: '直线', tw: '直線', ru: 'Прямая' },
  'type.2': { en: 'Curved', cn: '样条曲线', tw: '雲形線', ru: 'Кривая' },
  'leaderFormat.leaderLineColor': { en: 'Color', cn: '颜色', tw: '顏色', ru: 'Цвет' },
  'leaderFormat.leaderLineType': { en: 'Linetype', cn: '线型', tw: '線型', ru: 'Тип линии' },
  'leaderFormat.leaderLineWeight': { en: 'Lineweight', cn: '线宽', tw: '線寬', ru: 'Вес линии' },
  'leaderFormat.arrowType': { en: 'Arrowhead', cn: '箭头', tw: '箭頭', ru: 'Стрелка' },
  'leaderFormat.arrowSize': { en: 'Arrow size', cn: '箭头大小', tw: '箭頭大小', ru: 'Размер стрелки' },
  leaderStructure: { en: 'Structure', cn: '结构', tw: '結構', ru: 'Построение' },
  'leaderStructure.enableDogleg': { en: 'Landing', cn: '基线', tw: '基線', ru: 'Полка' },
  'leaderStructure.landingGap': { en: 'Landing length', cn: '基线长度', tw: '基線長度', ru: 'Длина полки' },
  'leaderStructure.maxLeaderSegmentsPoints': {
    en: 'Most points',
    cn: '最大点数',
    tw: '最大點數',
    ru: 'Точек не больше',
  },
  'leaderStructure.scale': { en: 'Overall scale', cn: '全局比例', tw: '全域比例', ru: 'Общий масштаб' },
  leaderContent: { en: 'Text', cn: '文字', tw: '文字', ru: 'Текст' },
  'leaderContent.textStyleId': { en: 'Text style', cn: '文字样式', tw: '文字樣式', ru: 'Стиль текста' },
  'leaderContent.textHeight': { en: 'Height', cn: '高度', tw: '高度', ru: 'Высота' },
  'leaderContent.textColor': { en: 'Color', cn: '颜色', tw: '顏色', ru: 'Цвет' },
  'leaderContent.landingGap': {
    en: 'Gap to the landing',
    cn: '与基线的距离',
    tw: '與基線的距離',
    ru: 'Отступ от полки',
  },
  'leaderContent.textAttachmentDirection': {
    en: 'Leaders end',
    cn: '连接方向',
    tw: '連接方向',
    ru: 'Выноски подходят',
  },
  'side.0': { en: 'Beside the text', cn: '水平', tw: '水平', ru: 'Сбоку' },
  'side.1': { en: 'Above and below', cn: '垂直', tw: '垂直', ru: 'Сверху и снизу' },
  'leaderContent.leftConnectAttachment': { en: 'On the left', cn: '左侧连接', tw: '左側連接', ru: 'Слева' },
  'leaderContent.rightConnectAttachment': { en: 'On the right', cn: '右侧连接', tw: '右側連接', ru: 'Справа' },
  'attach.0': { en: 'Top of the first line', cn: '第一行顶部', tw: '第一行頂部', ru: 'Верх первой строки' },
  'attach.1': { en: 'Middle of the first line', cn: '第一行中间', tw: '第一行中間', ru: 'Середина первой строки' },
  'attach.2': { en: 'Bottom of the first line', cn: '第一行底部', tw: '第一行底部', ru: 'Низ первой строки' },
  'attach.3': { en: 'Under the first line', cn: '第一行加下划线', tw: '第一行加底線', ru: 'Под первой строкой' },
  'attach.4': { en: 'Middle of the text', cn: '文字中间', tw: '文字中間', ru: 'Середина текста' },
  'attach.5': {
    en: 'Middle of the last line',
    cn: '最后一行中间',
    tw: '最後一行中間',
    ru: 'Середина последней строки',
  },
  'attach.6': { en: 'Bottom of the last line', cn: '最后一行底部', tw: '最後一行底部', ru: 'Низ последней строки' },
  'attach.7': { en: 'Under the last line', cn: '最后一行加下划线', tw: '最後一行加底線', ru: 'Под последней строкой' },
  'attach.8': { en: 'Under all lines', cn: '所有文字加下划线', tw: '所有文字加底線', ru: 'Под всеми строками' },
}

/**
 * The entries of `words` are spread in under their full keys, so `leaderFormat.arrowSize` becomes
 * `leaderStyle.leaderFormat.arrowSize`. The texts of the command are written out below them
 * because they do not take that prefix.
 */
export default feature({
  commands: [{ name: 'mleaderStyleManager', keys: ['MLS'], cmd: DialogCmd }],
  panels: { mleaderStyleManager: () => import('./LeaderStyleManager.tsx') },
  init: bindDialog('mleaderStyleManager', 'mleaderStyleManager'),
  barComponents: { MLeaderStyleSelector: () => import('./MLeaderStyleSelector.tsx') },
  tools: [
    { place: 'annotate.styles', order: 3, item: { action: { cmd: 'mleaderStyleManager' } } },
    {
      place: 'annotate.styles',
      item: { type: 'COMPONENT', component: 'MLeaderStyleSelector', width: 130, intlId: 'noun.mLeaderStyle' },
    },
  ],
  icons: { mleaderStyleManager: 'M3.5 15 9 5h11M3.5 10.5V15l4-2M10 20.5l1-3.5 5-5 2.5 2.5-5 5z' },
  messages: {
    ...Object.fromEntries(Object.entries(words).map(([key, texts]) => [`leaderStyle.${key}`, texts])),
    'cmd.mleaderStyleManager': {
      en: 'Multileader styles',
      cn: '多重引线样式',
      tw: '多重引線樣式',
      ru: 'Стили мультивыносок',
    },
    'cmd.mleaderStyleManager.help': {
      en: 'Arrows, landings and texts of the multileaders in the drawing.',
      cn: '图纸中多重引线的箭头、基线和文字。',
      tw: '圖面中多重引線的箭頭、基線和文字。',
      ru: 'Стрелки, полки и тексты мультивыносок чертежа.',
    },
  },
})
