/*
 * Bundles two drawing object classes and the wording that goes with them into one feature
 * definition, exported as the default. The "kind." messages are named after the object types, and
 * the "arch.cutIndexSymbol." messages caption the settings and choices of the section mark. Each
 * message carries the same four languages: en, cn, tw and ru.
 */
import { feature } from '#common/feature.ts'
import { DbCutIndexSymbol } from './cutIndexSymbol.ts'
import { DbInterViewSymbolPart } from './interViewSymbolPart.ts'

/**
 * Messages are keyed by plain strings, so a renamed key has to change wherever it is used as well.
 * Whatever is added here should come with all four languages, as the present entries do.
 */
export default feature({
  customClasses: [DbInterViewSymbolPart, DbCutIndexSymbol],
  messages: {
    'kind.interViewSymbolPart': { en: 'View symbol', cn: '内视符号', tw: '內視符號', ru: 'Знак вида' },
    'kind.cutIndexSymbol': { en: 'Section mark', cn: '剖切符号', tw: '剖切符號', ru: 'Знак разреза' },
    'arch.cutIndexSymbol.style': { en: 'Style', cn: '样式', tw: '樣式', ru: 'Стиль' },
    'arch.cutIndexSymbol.national': { en: 'Bars', cn: '国标样式', tw: '國標樣式', ru: 'Штрихи' },
    'arch.cutIndexSymbol.international': { en: 'Circles', cn: '国际样式', tw: '國際樣式', ru: 'Круги' },
    'arch.cutIndexSymbol.imageHeight': {
      en: 'Height of the sheet number',
      cn: '图号字高',
      tw: '圖號字高',
      ru: 'Высота номера листа',
    },
    'arch.cutIndexSymbol.useImage': { en: 'Show the sheet', cn: '显示图号', tw: '顯示圖號', ru: 'Показать лист' },
    'arch.cutIndexSymbol.cutType': { en: 'Shows', cn: '剖切类型', tw: '剖切類型', ru: 'Показывает' },
    'arch.cutIndexSymbol.withView': { en: 'Section', cn: '剖面', tw: '剖面', ru: 'Разрез' },
    'arch.cutIndexSymbol.faceOnly': { en: 'Cut face only', cn: '断面', tw: '斷面', ru: 'Сечение' },
    'arch.cutIndexSymbol.cutLine': { en: 'Show the cut line', cn: '显示剖切线', tw: '顯示剖切線', ru: 'Линия сечения' },
    'arch.cutIndexSymbol.sheetAt': { en: 'Sheet stands', cn: '图号位置', tw: '圖號位置', ru: 'Место номера листа' },
    'arch.cutIndexSymbol.atStart': { en: 'At the start', cn: '起点', tw: '起點', ru: 'В начале' },
    'arch.cutIndexSymbol.atEnd': { en: 'At the end', cn: '终点', tw: '終點', ru: 'В конце' },
    'arch.cutIndexSymbol.atBoth': { en: 'At both ends', cn: '两端', tw: '兩端', ru: 'На обоих концах' },
    'arch.cutIndexSymbol.corners': { en: 'Number the corners', cn: '转角编号', tw: '轉角編號', ru: 'Номера на углах' },
  },
})
