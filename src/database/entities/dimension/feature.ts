/*
 * Registers the dimension style, the dimension classes and the frame setting as one feature,
 * together with their interface texts in four languages. All of it runs once, when the module
 * loads. The table of words is written with short keys, a loop then adds the precision labels that
 * can be computed, and the export at the end puts the common prefix before each key and hands the
 * result to `feature`. The table is shared, mutable state between these steps, so whatever adds to
 * it has to run before the export is evaluated.
 */
import { feature, type Texts } from '#common/feature.ts'
import { DbAlignedDimension } from './aligned/alignedDimension.ts'
import { DbContinueDimension } from './continued/continueDimension.ts'
import { DbDimensionStyle } from './dimensionStyle.ts'
import { DbFrameSetting } from './frameSetting.ts'
import { DbRotatedDimension } from './rotated/rotatedDimension.ts'

/**
 * Joined to each key of `words` with a dot, so `arrow` is registered as
 * `noun.dimensionStyleManager.arrow`. Changing it renames all of those messages at once, and any
 * lookup that spells out the full key has to change with it.
 */
const PREFIX = 'noun.dimensionStyleManager'

/**
 * Keys here are short and get their prefix only in the export. A dot inside a key is plain text
 * that groups the choices of one setting, such as `place.top` and `place.middle`; the object
 * itself stays flat. The suffixes of `fitRule.0` to `fitRule.3` are the same numbers that
 * `dimatfit` is compared with in fit.ts, so they can't be renumbered freely. With rule 1, a line
 * of 10, a text of 6 and arrows of 5, both together need 11, so the arrows go outside while the
 * text stays in.
 */
const words: Record<string, Texts> = {
  dimensionStyle: { en: 'Dimension style', cn: '标注样式', tw: '標註樣式', ru: 'Размерный стиль' },
  adjustment: { en: 'Fit', cn: '调整', tw: '調整', ru: 'Размещение' },
  units: { en: 'Units', cn: '单位', tw: '單位', ru: 'Единицы' },
  alternateUnits: { en: 'Alternate units', cn: '换算单位', tw: '換算單位', ru: 'Альтернативные единицы' },
  tolerances: { en: 'Tolerances', cn: '公差', tw: '公差', ru: 'Допуски' },
  arrow: { en: 'Arrowhead', cn: '箭头', tw: '箭頭', ru: 'Стрелка' },
  arrow1: { en: 'Arrowhead 1', cn: '箭头 1', tw: '箭頭 1', ru: 'Стрелка 1' },
  arrow2: { en: 'Arrowhead 2', cn: '箭头 2', tw: '箭頭 2', ru: 'Стрелка 2' },
  dimensionLine: { en: 'Dimension line', cn: '尺寸线', tw: '尺寸線', ru: 'Размерная линия' },
  lineWidth: { en: 'lineweight', cn: '线宽', tw: '線寬', ru: 'вес линии' },
  dimensionLineColor: { en: 'Dimension line color', cn: '尺寸线颜色', tw: '尺寸線顏色', ru: 'Цвет размерной линии' },
  dimensionLineWeight: { en: 'Dimension lineweight', cn: '尺寸线线宽', tw: '尺寸線線寬', ru: 'Вес размерной линии' },
  extendLineColor: { en: 'Extension line color', cn: '尺寸界线颜色', tw: '尺寸界線顏色', ru: 'Цвет выносных линий' },
  extendLineWeight: { en: 'Extension lineweight', cn: '尺寸界线线宽', tw: '尺寸界線線寬', ru: 'Вес выносных линий' },
  hideExtendLine1: {
    en: 'Hide extension line 1',
    cn: '隐藏尺寸界线 1',
    tw: '隱藏尺寸界線 1',
    ru: 'Скрыть выносную линию 1',
  },
  hideExtendLine2: {
    en: 'Hide extension line 2',
    cn: '隐藏尺寸界线 2',
    tw: '隱藏尺寸界線 2',
    ru: 'Скрыть выносную линию 2',
  },
  originOffset: { en: 'Offset from origin', cn: '起点偏移量', tw: '起點偏移量', ru: 'Отступ от объекта' },
  beyondLength: {
    en: 'Extend beyond dimension line',
    cn: '超出尺寸线',
    tw: '超出尺寸線',
    ru: 'Выход за размерную линию',
  },
  textOverride: { en: 'Text override', cn: '文字替代', tw: '文字取代', ru: 'Замена текста' },
  measurement: { en: 'Measurement', cn: '测量值', tw: '測量值', ru: 'Измеренное значение' },
  textStyle: { en: 'Text style', cn: '文字样式', tw: '文字樣式', ru: 'Стиль текста' },
  textColor: { en: 'Text color', cn: '文字颜色', tw: '文字顏色', ru: 'Цвет текста' },
  vertical: { en: 'Vertical placement', cn: '垂直位置', tw: '垂直位置', ru: 'Положение по вертикали' },
  'place.top': { en: 'Above the line', cn: '上方', tw: '上方', ru: 'Над линией' },
  'place.middle': { en: 'Centered on the line', cn: '居中', tw: '置中', ru: 'По центру' },
  'place.bottom': { en: 'Below the line', cn: '下方', tw: '下方', ru: 'Под линией' },
  'place.external': { en: 'Outside', cn: '外部', tw: '外部', ru: 'Снаружи' },
  textAlign: { en: 'Text alignment', cn: '文字对齐', tw: '文字對齊', ru: 'Ориентация текста' },
  'align.align': {
    en: 'Along the dimension line',
    cn: '与尺寸线对齐',
    tw: '與尺寸線對齊',
    ru: 'Вдоль размерной линии',
  },
  'align.level': { en: 'Horizontal', cn: '水平', tw: '水平', ru: 'Горизонтально' },
  'align.iso': { en: 'ISO standard', cn: 'ISO 标准', tw: 'ISO 標準', ru: 'По стандарту ISO' },
  offsetToLine: { en: 'Offset from dimension line', cn: '从尺寸线偏移', tw: '從尺寸線偏移', ru: 'Отступ от линии' },
  varianceGlobalScale: { en: 'Overall scale', cn: '全局比例', tw: '全域比例', ru: 'Общий масштаб' },
  fit: { en: 'When space is short', cn: '空间不足时', tw: '空間不足時', ru: 'При нехватке места' },
  'fitRule.0': {
    en: 'Text and arrows outside',
    cn: '文字和箭头在外',
    tw: '文字和箭頭在外',
    ru: 'Текст и стрелки снаружи',
  },
  'fitRule.1': { en: 'Arrows outside first', cn: '先移箭头', tw: '先移箭頭', ru: 'Сначала стрелки' },
  'fitRule.2': { en: 'Text outside first', cn: '先移文字', tw: '先移文字', ru: 'Сначала текст' },
  'fitRule.3': { en: 'Best fit', cn: '最佳效果', tw: '最佳效果', ru: 'Наилучшее размещение' },
  textMove: { en: 'Text movement', cn: '文字移动', tw: '文字移動', ru: 'Перемещение текста' },
  'move.0': {
    en: 'Takes the dimension line along',
    cn: '尺寸线随文字移动',
    tw: '尺寸線隨文字移動',
    ru: 'Вместе с линией',
  },
  'move.1': { en: 'Adds a leader', cn: '加引线', tw: '加引線', ru: 'С выноской' },
  'move.2': { en: 'Moves alone', cn: '不加引线', tw: '不加引線', ru: 'Без выноски' },
  lineInside: {
    en: 'Line between extension lines',
    cn: '尺寸界线间画线',
    tw: '尺寸界線間畫線',
    ru: 'Линия между выносными',
  },
  textInside: {
    en: 'Text between extension lines',
    cn: '文字在尺寸界线间',
    tw: '文字在尺寸界線間',
    ru: 'Текст между выносными',
  },
  unitFormat: { en: 'Unit format', cn: '单位格式', tw: '單位格式', ru: 'Формат единиц' },
  'unit.decimal': { en: 'Decimal', cn: '小数', tw: '小數', ru: 'Десятичные' },
  'unit.engineering': { en: 'Engineering', cn: '工程', tw: '工程', ru: 'Инженерные' },
  'unit.scientific': { en: 'Scientific', cn: '科学', tw: '科學', ru: 'Научные' },
  'unit.fraction': { en: 'Fractional', cn: '分数', tw: '分數', ru: 'Дробные' },
  scaleFactor: { en: 'Scale factor', cn: '比例因子', tw: '比例因子', ru: 'Масштаб длин' },
  round: { en: 'Round off', cn: '舍入', tw: '捨入', ru: 'Округление' },
  prefix: { en: 'Prefix', cn: '前缀', tw: '前綴', ru: 'Префикс' },
  suffix: { en: 'Suffix', cn: '后缀', tw: '後綴', ru: 'Суффикс' },
  precisionLabel: { en: 'Precision', cn: '精度', tw: '精度', ru: 'Точность' },
  toleranceMethod: { en: 'Tolerance', cn: '公差方式', tw: '公差方式', ru: 'Способ' },
  'tolerance.none': { en: 'None', cn: '无', tw: '無', ru: 'Нет' },
  'tolerance.symmetrical': { en: 'Symmetrical', cn: '对称', tw: '對稱', ru: 'Симметрично' },
  'tolerance.deviation': { en: 'Deviation', cn: '极限偏差', tw: '極限偏差', ru: 'Отклонения' },
  'tolerance.limits': { en: 'Limits', cn: '极限尺寸', tw: '極限尺寸', ru: 'Пределы' },
  'tolerance.basic': { en: 'Basic', cn: '基本尺寸', tw: '基本尺寸', ru: 'Номинал' },
  upper: { en: 'Upper value', cn: '上偏差', tw: '上偏差', ru: 'Верхнее значение' },
  lower: { en: 'Lower value', cn: '下偏差', tw: '下偏差', ru: 'Нижнее значение' },
  'arrow.closedFilled': { en: 'Closed filled', cn: '实心闭合', tw: '實心閉合', ru: 'Закрашенная' },
  'arrow.closedBlank': { en: 'Closed blank', cn: '空心闭合', tw: '空心閉合', ru: 'Контурная' },
  'arrow.closed': { en: 'Closed', cn: '闭合', tw: '閉合', ru: 'Замкнутая' },
  'arrow.semiClosedFilled': { en: 'Half arrow', cn: '半箭头', tw: '半箭頭', ru: 'Половинная' },
  'arrow.dot': { en: 'Dot', cn: '点', tw: '點', ru: 'Точка' },
  'arrow.architecturalTick': { en: 'Architectural tick', cn: '建筑标记', tw: '建築標記', ru: 'Архитектурная засечка' },
  'arrow.oblique': { en: 'Oblique', cn: '倾斜', tw: '傾斜', ru: 'Засечка' },
  'arrow.open': { en: 'Open', cn: '打开', tw: '開啟', ru: 'Разомкнутая' },
  'arrow.open30': { en: 'Open 30', cn: '30 度角', tw: '30 度角', ru: 'Разомкнутая 30' },
  'arrow.rightAngle': { en: 'Right angle', cn: '直角', tw: '直角', ru: 'Прямой угол' },
  'arrow.originIndicator': { en: 'Origin indicator', cn: '指示原点', tw: '指示原點', ru: 'Указатель начала' },
  'arrow.originIndicator2': { en: 'Origin indicator 2', cn: '指示原点 2', tw: '指示原點 2', ru: 'Указатель начала 2' },
  'arrow.dotSmall': { en: 'Small dot', cn: '小点', tw: '小點', ru: 'Малая точка' },
  'arrow.dotBlank': { en: 'Dot blank', cn: '空心点', tw: '空心點', ru: 'Контурная точка' },
  'arrow.dotSmallBlank': { en: 'Small dot blank', cn: '空心小点', tw: '空心小點', ru: 'Малая контурная точка' },
  'arrow.box': { en: 'Box', cn: '方框', tw: '方框', ru: 'Квадрат' },
  'arrow.boxFilled': { en: 'Box filled', cn: '实心方框', tw: '實心方框', ru: 'Закрашенный квадрат' },
  'arrow.datumTriangle': { en: 'Datum triangle', cn: '基准三角形', tw: '基準三角形', ru: 'Треугольник базы' },
  'arrow.datumTriangleFilled': {
    en: 'Datum triangle filled',
    cn: '实心基准三角形',
    tw: '實心基準三角形',
    ru: 'Закрашенный треугольник базы',
  },
  'arrow.integral': { en: 'Integral', cn: '积分', tw: '積分', ru: 'Интеграл' },
  'arrow.none': { en: 'None', cn: '无', tw: '無', ru: 'Нет' },
}

/** Figures read the same everywhere. */
const alike = (text: string): Texts => ({ en: text, cn: text, tw: text, ru: text })
/**
 * Zero gives an empty string instead of a lone dot, so the label for no decimals is `0` and not
 * `0.`. A count of 3 gives `.000`.
 */
const places = (count: number) => (count ? `.${'0'.repeat(count)}` : '')
// The upper bound is included, so each of the three formats gets nine labels, for 0 to 8 decimals.
// The loop has to stay above the export, which copies the entries of `words` as they are at that
// moment; labels added later would not reach the messages.
for (let i = 0; i <= 8; i++) {
  // The number in the key is the count of decimals: `precision.decimal2` reads `0.00`.
  words[`precision.decimal${i}`] = alike(`0${places(i)}`)
  // The exponent is a fixed part of the sample and doesn't vary with the count:
  // `precision.scientific2` reads `0.00E+01`.
  words[`precision.scientific${i}`] = alike(`0${places(i)}E+01`)
  // Feet and inches, with the decimals on the inches only: `precision.engineering2` reads
  // `0'-0.00"`. The backticks let both quote marks stand unescaped.
  words[`precision.engineering${i}`] = alike(`0'-0${places(i)}"`)
}

/**
 * The spread puts the prefixed words in first, and the entries written out after it carry their
 * full keys because they live outside the prefix. Were a key to occur in both, the later one would
 * win. `noun.dimensionStyle` and the prefixed `noun.dimensionStyleManager.dimensionStyle` are two
 * separate messages that happen to hold the same texts, so a new wording has to be entered in both
 * places to stay alike. A new short key in `words` needs no change here, while a new class has to
 * be imported and listed.
 */
export default feature({
  classes: [DbDimensionStyle, DbAlignedDimension, DbRotatedDimension],
  customClasses: [DbFrameSetting, DbContinueDimension],
  messages: {
    ...Object.fromEntries(Object.entries(words).map(([key, texts]) => [`${PREFIX}.${key}`, texts])),
    'noun.associate': { en: 'Associative', cn: '关联', tw: '關聯', ru: 'Ассоциативность' },
    'cmd.dimension.portion': { en: 'Partly', cn: '部分', tw: '部分', ru: 'Частично' },
    'noun.property.lineAndArrow': { en: 'Lines and arrows', cn: '直线和箭头', tw: '直線和箭頭', ru: 'Линии и стрелки' },
    'noun.property.data': { en: 'Data', cn: '数据', tw: '資料', ru: 'Данные' },
    'noun.property.dimensionalLinkage': { en: 'Linked', cn: '尺寸联动', tw: '尺寸連動', ru: 'Связь размеров' },
    'noun.arrowsSize': { en: 'Arrow size', cn: '箭头大小', tw: '箭頭大小', ru: 'Размер стрелки' },
    'noun.dimensionStyle': { en: 'Dimension style', cn: '标注样式', tw: '標註樣式', ru: 'Размерный стиль' },
  },
})
