/*
 * Announces the managers for datum and roughness styles and the panel for roughness data to the
 * program, as one value with commands, panels, tools, icons and texts. The parts find each other
 * by name: a tool runs a command by its name, and init ties command names to panel names, so a
 * renamed command must change in each of these places. Texts carry four languages, and those of
 * the roughness heights are computed from the size matrix instead of written by hand.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature, type Texts } from '#common/feature.ts'
import { MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS } from '#database/entities/roughness/style.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

/** Figures read the same everywhere. */
const heights = MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS.map(({ h }): [string, Texts] => {
  // A height of 2.5, for instance, gives the key 'roughnessStyle.height.2.5' and the text '2.5'
  // four times. These entries are spread into the messages first, so the one written out for
  // height 0 replaces a computed one with the same key.
  const figure = String(h)
  return [`roughnessStyle.height.${h}`, { en: figure, cn: figure, tw: figure, ru: figure }]
})

export default feature({
  commands: [
    { name: 'datumStyleManager', keys: ['DTS'], cmd: DialogCmd },
    { name: 'roughnessStyleManager', keys: ['RSM'], cmd: DialogCmd },
  ],
  panels: {
    // The import stands inside a function, so this entry does not load the component until
    // somebody calls it.
    datumStyleManager: () => import('./DatumStyleManager.tsx'),
    roughnessStyleManager: () => import('./RoughnessStyleManager.tsx'),
    roughnessPanel: () => import('./RoughnessPanel.tsx'),
  },
  init(app) {
    // The first name is that of the command, the second that of the panel; for both managers they
    // are equal. The call returns a function that still has to be given the app.
    bindDialog('datumStyleManager', 'datumStyleManager')(app)
    bindDialog('roughnessStyleManager', 'roughnessStyleManager')(app)
    // Creating and updating open the same panel, so a change to it concerns both commands.
    for (const cmd of ['createMechSurfaceRoughness', 'updateMechSurfaceRoughness'])
      bindDialog(cmd, 'roughnessPanel')(app)
  },
  tools: [
    { place: 'annotate.styles', order: 4, item: { action: { cmd: 'datumStyleManager' } } },
    { place: 'annotate.styles', order: 5, item: { action: { cmd: 'roughnessStyleManager' } } },
  ],
  icons: {
    datumStyleManager: 'M4 3h8v8H4zM8 11v5M4.500 20h7L8 16zM13 20.500l1-3.500 4-4 2.500 2.500-4 4z',
    bsNormal: 'M5 11l4 8 8-14',
    bsMrr: 'M13.5 11H5l4 8 8-14',
    bsNrm: 'M5 11l4 8 8-14M11 11a2 2 0 1 1-4 0 2 2 0 0 1 4 0z',
    osNone: 'M5 11l4 8 8-14h4',
    osCircle: 'M5 11l4 8 8-14h4M19 5a2 2 0 1 1-4 0 2 2 0 0 1 4 0z',
    roughnessStyleManager: 'M3 10l3.500 6L13 4h6M3 10h7M12 20.500l1-3.500 5-5 2.500 2.500-5 5z',
  },
  messages: {
    ...Object.fromEntries(heights),
    'cmd.datumStyleManager': { en: 'Datum styles', cn: '基准符号样式', tw: '基準符號樣式', ru: 'Стили баз' },
    'cmd.datumStyleManager.help': {
      en: 'Frames and signs of the datum letters in the drawing.',
      cn: '图纸中基准符号的边框和标记。',
      tw: '圖面中基準符號的邊框和標記。',
      ru: 'Рамки и знаки обозначений баз.',
    },
    'datumStyle.symbolType': { en: 'Frame', cn: '边框', tw: '邊框', ru: 'Рамка' },
    'datumStyle.rect': { en: 'Square', cn: '方框', tw: '方框', ru: 'Квадрат' },
    'datumStyle.circle': { en: 'Circle', cn: '圆圈', tw: '圓圈', ru: 'Круг' },
    'datumStyle.startSymbolType': { en: 'At the surface', cn: '起点符号', tw: '起點符號', ru: 'У поверхности' },
    'datumStyle.triangle': { en: 'Triangle', cn: '三角形', tw: '三角形', ru: 'Треугольник' },
    'datumStyle.line': { en: 'Line', cn: '直线', tw: '直線', ru: 'Линия' },
    'datumStyle.fontHeight': {
      en: 'Letter height (0: usual)',
      cn: '字高（0 为默认）',
      tw: '字高（0 為預設）',
      ru: 'Высота (0: обычная)',
    },
    'cmd.roughnessStyleManager': {
      en: 'Roughness styles',
      cn: '粗糙度样式',
      tw: '粗糙度樣式',
      ru: 'Стили шероховатости',
    },
    'cmd.roughnessStyleManager.help': {
      en: 'Texts and lines of the roughness symbols in the drawing.',
      cn: '图纸中粗糙度符号的文字和线。',
      tw: '圖面中粗糙度符號的文字和線。',
      ru: 'Тексты и линии знаков шероховатости.',
    },
    'roughnessStyle.height.0': {
      en: 'As the text style',
      cn: '随文字样式',
      tw: '依文字樣式',
      ru: 'Как в стиле текста',
    },
    'roughnessStyle.text.fontSize': { en: 'Text height', cn: '文字高度', tw: '文字高度', ru: 'Высота текста' },
    'roughnessStyle.text.color': { en: 'Text color', cn: '文字颜色', tw: '文字顏色', ru: 'Цвет текста' },
    'roughnessStyle.styles.textStyleId': { en: 'Text style', cn: '文字样式', tw: '文字樣式', ru: 'Стиль текста' },
    'roughnessStyle.styles.leaderStyleId': { en: 'Leader style', cn: '引线样式', tw: '引線樣式', ru: 'Стиль выноски' },
    'roughnessStyle.symbol.color': { en: 'Line color', cn: '线条颜色', tw: '線條顏色', ru: 'Цвет линий' },
    'roughnessStyle.symbol.lineType': { en: 'Linetype', cn: '线型', tw: '線型', ru: 'Тип линии' },
    'roughnessStyle.symbol.lineWeight': { en: 'Lineweight', cn: '线宽', tw: '線寬', ru: 'Вес линии' },
    'roughnessStyle.scale.dimension': { en: 'Scale', cn: '比例', tw: '比例', ru: 'Масштаб' },
  },
})
