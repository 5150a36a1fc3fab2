/*
 * Registers the smart dimension command and the one that aligns dimension lines, each with its
 * key, buttons, icon and texts. Their classes are in separate modules, imported on demand, so
 * using one does not need the other's. The smart command has a button in two places, both with a
 * larger icon, and the aligning one has a button among the annotations.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * Several of these texts are parts of sentences and not labels. The aligning command puts
 * 'cmd.dimension.base' and then 'cmd.dimension.toAlign' into a common request to select something,
 * which is why they begin in lower case and must fit after its verb in each language. Where a text
 * has {A}, a translation must keep it, as it marks the place for the inserted words. The names
 * under 'noun.dimension' are looked up by the table of kinds in edges.ts, so their ids have to
 * change together.
 */
export default feature({
  commands: [
    { name: 'smartDimension', keys: ['DIM'], cmd: lazyCmd(() => import('./smartDimensionCmd.ts')) },
    { name: 'alignmentDimension', keys: ['DIMALIGN'], cmd: lazyCmd(() => import('./alignmentDimensionCmd.ts')) },
  ],
  tools: [
    { place: 'home.text', order: 2, item: { action: { cmd: 'smartDimension' }, iconSize: 24 } },
    { place: 'annotate', order: 1, item: { action: { cmd: 'smartDimension' }, iconSize: 24 } },
    { place: 'annotate', item: { action: { cmd: 'alignmentDimension' } } },
  ],
  icons: {
    smartDimension: 'M4 5v14M20 5v14M4 12h16M7.5 8.5 4 12l3.5 3.5M16.5 8.5 20 12l-3.5 3.5',
    alignmentDimension: 'M3 7v12M10 7v12M14 7v12M21 7v12M3 11h7M14 11h7M2 4h20',
  },
  messages: {
    'cmd.smartDimension': { en: 'Dimension', cn: '智能标注', tw: '智慧標註', ru: 'Размер' },
    'cmd.smartDimension.help': {
      en: 'Offers the dimension that fits what lies under the pointer',
      cn: '根据光标下的对象提供合适的标注',
      tw: '依游標下的物件提供合適的標註',
      ru: 'Предлагает размер, подходящий к объекту под курсором',
    },
    'cmd.alignmentDimension': { en: 'Align dimensions', cn: '对齐标注线', tw: '對齊標註線', ru: 'Выровнять размеры' },
    'cmd.dimension.dimTips': {
      en: 'an object to dimension, or click the first point',
      cn: '要标注的对象，或单击第一个点',
      tw: '要標註的物件，或按一下第一個點',
      ru: 'объект для размера или щёлкните первую точку',
    },
    'cmd.dimension.firstPoint': { en: 'first point', cn: '第一个点', tw: '第一個點', ru: 'первая точка' },
    'cmd.dimension.specifyFirstPoint': {
      en: 'first point to measure',
      cn: '标注的第一个点',
      tw: '標註的第一個點',
      ru: 'первую точку размера',
    },
    'cmd.dimension.offered': {
      en: 'Click for: {A}, or',
      cn: '单击以标注：{A}，或',
      tw: '按一下以標註：{A}，或',
      ru: 'Щёлкните, чтобы нанести: {A}, или',
    },
    'cmd.dimension.base': {
      en: 'the dimension whose line stays',
      cn: '基准标注',
      tw: '基準標註',
      ru: 'размер, линия которого останется на месте',
    },
    'cmd.dimension.toAlign': {
      en: 'parallel dimensions to align with it',
      cn: '要与其对齐的平行标注',
      tw: '要與其對齊的平行標註',
      ru: 'параллельные размеры, которые нужно выровнять по нему',
    },
    'noun.alignment': { en: 'Align', cn: '对齐', tw: '對齊', ru: 'Выровнять' },
    'noun.dimension.aligned': { en: 'Aligned', cn: '对齐', tw: '對齊', ru: 'Параллельный' },
    'noun.dimension.rotated': { en: 'Level or upright', cn: '水平或垂直', tw: '水平或垂直', ru: 'По осям' },
    'noun.dimension.arcLength': { en: 'Arc length', cn: '弧长', tw: '弧長', ru: 'Длина дуги' },
    'noun.dimension.jogged': { en: 'Jogged radius', cn: '折弯半径', tw: '轉折半徑', ru: 'Радиус с изломом' },
  },
})
