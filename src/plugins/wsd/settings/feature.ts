/*
 * Registers the pipeline setting with the program: its panels, its tool and its messages in four
 * languages. The tables hold the English, Traditional Chinese and Russian names; `messagesOf`
 * joins them to the stored values, which serve both as the Simplified Chinese text and as the
 * source of the message id. The setting dialog gets its ids through the same `nameOf`, so that
 * names and look-up stay in step.
 */
import { disciplines } from '#common/disciplines.ts'
import { feature, type Texts } from '#common/feature.ts'
import { settingDialog } from '../../shared/settings/settingDialog.ts'
import { DimensionCategories, PipelineKind, PipelineLayerCategories } from './kinds.ts'
import { nameOf } from './translated.ts'

/**
 * The order counts, since the names are taken apart by position. Simplified Chinese has no place
 * here because the value itself is that text.
 */
type Names<K extends string> = Record<K, [en: string, tw: string, ru: string]>

/**
 * Keyed by the member names of `PipelineKind`, so a kind without names fails to compile. The
 * setting stores the values, such as 给水, and not these keys.
 */
const systems: Names<keyof typeof PipelineKind> = {
  feedwater: ['Cold water', '給水', 'Холодная вода'],
  hotWaterSupply: ['Hot water', '熱給水', 'Горячая вода'],
  hotReturnWater: ['Hot water return', '熱回水', 'Циркуляция ГВС'],
  sewage: ['Sewage', '污水', 'Бытовая канализация'],
  wasteWater: ['Waste water', '廢水', 'Сточные воды'],
  rainWater: ['Rainwater', '雨水', 'Дождевая вода'],
  siphonRainwater: ['Siphonic rainwater', '虹吸雨水', 'Сифонный водосток'],
  reclaimedWater: ['Reclaimed water', '中水', 'Оборотная вода'],
  fireFighting: ['Fire fighting', '消防', 'Пожаротушение'],
  spray: ['Sprinklers', '噴淋', 'Спринклеры'],
  congeal: ['Condensate', '凝結', 'Конденсат'],
  straightDrink: ['Drinking water', '直飲', 'Питьевая вода'],
  pressureSewage: ['Pumped sewage', '壓力污水', 'Напорная канализация'],
  pressureWastewater: ['Pumped waste water', '壓力廢水', 'Напорные стоки'],
  pressureRain: ['Pumped rainwater', '壓力雨水', 'Напорный водосток'],
  municipalWater: ['Town water', '市政水', 'Городская вода'],
  circulatingWater: ['Circulating water', '循環水', 'Циркуляционная вода'],
  cooling: ['Cooling', '冷卻', 'Охлаждение'],
  gasExtinguishing: ['Extinguishing gas', '氣體滅火', 'Газовое пожаротушение'],
  steam: ['Steam', '蒸汽', 'Пар'],
  drizzle: ['Deluge', '雨淋', 'Дренчеры'],
  ventilate: ['Vent', '通氣', 'Вентиляция стояков'],
  waterscape: ['Fountains', '水景', 'Фонтаны'],
  doubleBarrelled: ['Double pipe', '雙管', 'Двойная труба'],
  fireHydrant: ['Fire hydrants', '消火栓', 'Пожарные краны'],
  other: ['Other', '其它', 'Прочее'],
}

/**
 * Shown on the buttons of the layers tab, one for each category. The keys must be spelled just as
 * in `PipelineLayerCategories`, ELETRIC_VALVE included, or the types no longer fit.
 */
const groups: Names<keyof typeof PipelineLayerCategories> = {
  PIPELINE: ['Pipes', '管線', 'Трубы'],
  STANDPIPE: ['Standpipes', '立管', 'Стояки'],
  TEXT: ['Texts', '文字', 'Надписи'],
  DIMENSION: ['Labels', '標註', 'Обозначения'],
  VALVE: ['Valves', '閥門', 'Арматура'],
  EQUIPMENT: ['Equipment', '設備', 'Оборудование'],
  WELL: ['Wells', '井', 'Колодцы'],
  ELETRIC_VALVE: ['Electric valves', '電動閥門', 'Электроарматура'],
  SPRAYER: ['Sprinkler heads', '噴頭', 'Оросители'],
  DOUBLE_PIPE_CENTER_LINE: ['Center lines of double pipes', '雙管中線', 'Оси двойных труб'],
  CANNULA: ['Sleeves', '套管', 'Гильзы'],
  OTHER: ['Other', '其他', 'Прочее'],
  ARCH: ['Building', '建築', 'Здание'],
}

/**
 * Shown as the row labels of the text styles tab, where they tell what a style is used for. The
 * name of the style itself, such as _VWT_DIM, has a column of its own and can be edited.
 */
const textStyles: Names<keyof typeof DimensionCategories> = {
  PIPE_DIMENSION: ['Pipe diameters', '管徑標註', 'Диаметры труб'],
  STANDPIPE_DIMENSION: ['Standpipes', '立管標註', 'Стояки'],
  PIPE_TEXT: ['Texts along pipes', '管線文字', 'Надписи вдоль труб'],
  CIRCLE_TEXT: ['Texts in circles', '圓中文字', 'Надписи в кругах'],
  SANITARY_WARE_DIMENSION: ['Sanitary ware', '潔具標註', 'Сантехника'],
  ELEVATION_TEXT: ['Heights', '標高文字', 'Отметки'],
  WELL_DIMENSION: ['Wells', '井標註', 'Колодцы'],
  TABLE_TEXT: ['Tables', '表格文字', 'Таблицы'],
  OTHER_DIMENSION: ['Other labels', '其他標註', 'Прочие обозначения'],
  TEXT_LINETYPE: ['Letters in linetypes', '文字線型', 'Буквы в типах линий'],
}

/**
 * Keyed by the material as it is stored, not by a member name. The type is open, so the compiler
 * doesn't tell when a material in defaults.ts has no entry here: a new one has to be added in both
 * places, spelled alike.
 */
const materials: Record<string, [en: string, tw: string, ru: string]> = {
  'PP-R管': ['PP-R', 'PP-R管', 'PP-R'],
  球墨铸铁管: ['Ductile iron', '球墨鑄鐵管', 'Высокопрочный чугун'],
  热镀锌钢管: ['Galvanised steel', '熱鍍鋅鋼管', 'Оцинкованная сталь'],
  UPVC管: ['PVC-U', 'UPVC管', 'НПВХ'],
  HDPE双壁波纹管: ['Corrugated HDPE', 'HDPE雙壁波紋管', 'Гофрированный ПНД'],
  无缝钢管: ['Seamless steel', '無縫鋼管', 'Бесшовная сталь'],
  薄壁不锈钢管: ['Stainless steel', '薄壁不鏽鋼管', 'Нержавеющая сталь'],
}

/**
 * Goes by the keys of `values`, so each of them needs an entry in `names`; a missing one would
 * throw in the destructuring below, already while the module loads. For the materials, 无缝钢管 gets
 * the id that `nameOf` makes of it, with 'Seamless steel' as `en` and 无缝钢管 itself as `cn`.
 */
const messagesOf = <K extends string>(names: Names<K>, values: Record<K, string>): Record<string, Texts> =>
  Object.fromEntries(
    (Object.keys(values) as K[]).map((key) => {
      const [en, tw, ru] = names[key]
      return [nameOf(values[key]), { en, cn: values[key], tw, ru }]
    }),
  )

/**
 * The panels are behind dynamic imports, so their code isn't loaded along with this module. The id
 * 'wsd-pipeline-setting-dialog' stands here, in `init` and in the button of WaterPanel; all three
 * must agree.
 */
export default feature({
  panels: {
    'wsd-pipeline-setting-dialog': () => import('./dialog/PipelineSettingDialog.tsx'),
    waterPanel: () => import('./WaterPanel.tsx'),
  },
  init: settingDialog(disciplines.wsd.bar, 'wsd-pipeline-setting-dialog', { isUsual: true }),
  tools: [{ place: 'left.wsd', order: 30, item: { action: { cmd: 'pipelineSetting' } } }],
  messages: {
    'wsd.setting.systems': { en: 'Systems', cn: '管线系统', tw: '管線系統', ru: 'Системы' },
    'wsd.setting.layers': { en: 'Layers', cn: '图层', tw: '圖層', ru: 'Слои' },
    'wsd.setting.textStyles': { en: 'Text styles', cn: '文字样式', tw: '文字樣式', ru: 'Стили текста' },
    'wsd.setting.use': { en: 'Used for', cn: '用途', tw: '用途', ru: 'Назначение' },
    'wsd.setting.code': { en: 'Code', cn: '代号', tw: '代號', ru: 'Код' },
    'wsd.setting.width': { en: 'Drawn width', cn: '线宽', tw: '線寬', ru: 'Толщина' },
    'wsd.setting.indoor': { en: 'Pipes indoors', cn: '室内管材', tw: '室內管材', ru: 'Трубы внутри' },
    'wsd.setting.outdoor': { en: 'Pipes outdoors', cn: '室外管材', tw: '室外管材', ru: 'Трубы снаружи' },
    'wsd.setting.radius': { en: 'Its radius', cn: '立管半径', tw: '立管半徑', ru: 'Его радиус' },
    'wsd.setting.remark': { en: 'Remark', cn: '备注', tw: '備註', ru: 'Примечание' },
    'wsd.setting.font': { en: 'Font', cn: '字体', tw: '字體', ru: 'Шрифт' },
    'wsd.setting.bigFont': { en: 'Chinese font', cn: '大字体', tw: '大字體', ru: 'Китайский шрифт' },
    'wsd.setting.widthFactor': { en: 'Width factor', cn: '宽高比', tw: '寬高比', ru: 'Сжатие' },
    'wsd.setting.showWidth': {
      en: 'Show how wide pipes are',
      cn: '显示管线宽度',
      tw: '顯示管線寬度',
      ru: 'Показывать толщину труб',
    },
    ...messagesOf(systems, PipelineKind),
    ...messagesOf(groups, PipelineLayerCategories),
    ...messagesOf(textStyles, DimensionCategories),
    ...messagesOf(materials, Object.fromEntries(Object.keys(materials).map((name) => [name, name]))),
  },
})
