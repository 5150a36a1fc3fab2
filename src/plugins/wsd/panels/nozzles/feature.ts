/*
 * Registers four panels for sprinklers and their texts in four languages. Three of the names lead
 * to the same module, which shows whatever fields it is handed. Some message keys are put together
 * in nozzleFields.ts from the values of the options, so renaming such a value means renaming its
 * key here as well: the level Light needs wsd.nozzle.hazard.Light. In the texts for rows and
 * columns, 列 means a column in the mainland wording (cn) and a row in the Taiwanese one (tw), so
 * neither can be copied from the other.
 */
import { feature } from '#common/feature.ts'

/** Panels beside the commands that place sprinklers, and the one that dimensions them. */
export default feature({
  panels: {
    // Meant for the fields in freeNozzleFields, which add the line and the distance to the last
    // sprinkler.
    FREE_NOZZLE_PANEL: () => import('./PlaceNozzlePanel.tsx'),
    // The fields with hazard level and spacings belong here; the panel fills in the spacings when
    // the level changes.
    RECT_NOZZLE_PANEL: () => import('./PlaceNozzlePanel.tsx'),
    // The same module again, so a change to PlaceNozzlePanel reaches all three ways of placing.
    INTERSECT_NOZZLE_PANEL: () => import('./PlaceNozzlePanel.tsx'),
    // Dimensioning needs no symbols from the library, so the general panel for fields is enough.
    NOZZLE_SIZE_PANEL: () => import('#ui/kit/dialogs/ParamPanel.tsx'),
  },
  messages: {
    'wsd.nozzle.isProtectionRadius': {
      en: 'Show protected area',
      cn: '显示保护半径',
      tw: '顯示保護半徑',
      ru: 'Показать зону защиты',
    },
    'wsd.nozzle.angleByLastLine': {
      en: 'No line from the last one',
      cn: '不显示牵引线',
      tw: '不顯示牽引線',
      ru: 'Без линии от последнего',
    },
    'wsd.nozzle.showsDistance': {
      en: 'Distance to the last one',
      cn: '显示与上一喷头的距离',
      tw: '顯示與上一噴頭的距離',
      ru: 'Расстояние до последнего',
    },
    'wsd.nozzle.warnLevel': { en: 'Hazard level', cn: '危险等级', tw: '危險等級', ru: 'Класс опасности' },
    'wsd.nozzle.hazard.Light': { en: 'Light', cn: '轻危险级', tw: '輕危險級', ru: 'Низкий' },
    'wsd.nozzle.hazard.MiddleFirst': { en: 'Medium I', cn: '中危险级Ⅰ级', tw: '中危險級Ⅰ級', ru: 'Средний I' },
    'wsd.nozzle.hazard.MiddleSecond': { en: 'Medium II', cn: '中危险级Ⅱ级', tw: '中危險級Ⅱ級', ru: 'Средний II' },
    'wsd.nozzle.hazard.Serious': { en: 'Severe', cn: '严重危险级', tw: '嚴重危險級', ru: 'Высокий' },
    'wsd.nozzle.hazard.Custom': { en: 'Own spacing', cn: '自定义', tw: '自訂', ru: 'Свой шаг' },
    'wsd.nozzle.maxRowSpacing': {
      en: 'Rows at most apart',
      cn: '最大行间距',
      tw: '最大列間距',
      ru: 'Шаг рядов, не более',
    },
    'wsd.nozzle.maxColSpacing': {
      en: 'Columns at most apart',
      cn: '最大列间距',
      tw: '最大欄間距',
      ru: 'Шаг столбцов, не более',
    },
    'wsd.nozzle.rowAngle': { en: 'Angle of the rows', cn: '行向角度', tw: '列向角度', ru: 'Угол рядов' },
    'wsd.nozzle.connectPipeWay': { en: 'Pipes', cn: '连管方式', tw: '連管方式', ru: 'Трубы' },
    'wsd.nozzle.RowConnect': { en: 'Along the rows', cn: '按行连接', tw: '按列連接', ru: 'Вдоль рядов' },
    'wsd.nozzle.ColConnect': { en: 'Along the columns', cn: '按列连接', tw: '按欄連接', ru: 'Вдоль столбцов' },
    'wsd.nozzle.None': { en: 'None', cn: '不连接', tw: '不連接', ru: 'Нет' },
    'wsd.nozzle.auxiliaryLineAsLayer': {
      en: 'Pick the guide lines',
      cn: '选择辅助线',
      tw: '選擇輔助線',
      ru: 'Указать вспомогательные линии',
    },
    'wsd.nozzle.pipeLineAsAuxiliaryLine': {
      en: 'Pipes are guide lines too',
      cn: '管线作为辅助线',
      tw: '管線作為輔助線',
      ru: 'Трубы тоже вспомогательные',
    },
    'wsd.nozzle.isSideNeedDimension': {
      en: 'Distances at the ends',
      cn: '标注边距',
      tw: '標註邊距',
      ru: 'Расстояния по краям',
    },
    'wsd.nozzle.sideDimensionType': { en: 'Up to', cn: '标注至', tw: '標註至', ru: 'До' },
    'wsd.nozzle.to.wall': { en: 'Wall', cn: '墙', tw: '牆', ru: 'Стены' },
    'wsd.nozzle.to.axis': { en: 'Axis', cn: '轴线', tw: '軸線', ru: 'Оси' },
    'wsd.nozzle.maxDistance': { en: 'At most away', cn: '最大距离', tw: '最大距離', ru: 'Не далее' },
  },
})
