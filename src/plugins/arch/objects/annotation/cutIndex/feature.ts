/*
 * Registers the section index with the program and supplies its labels in four languages. The
 * class brings the behaviour, and its property rows refer to the messages by id.
 */
import { feature } from '#common/feature.ts'
import { DbCutIndexDimension } from './cutIndexDimension.ts'

/**
 * The ids for start, middle and end are put together in getProperty from the stored alignment
 * values, so a search for the full id does not find that use. Renaming a value or an id on one
 * side leaves the choice without its label. A new row in the panel needs its message here in all
 * four languages.
 */
export default feature({
  customClasses: [DbCutIndexDimension],
  messages: {
    'kind.cutIndexDimension': { en: 'Section index', cn: '剖切索引', tw: '剖切索引', ru: 'Ссылка на разрез' },
    'arch.index.topText': { en: 'Text above', cn: '上标文字', tw: '上標文字', ru: 'Текст сверху' },
    'arch.index.bottomText': { en: 'Text below', cn: '下标文字', tw: '下標文字', ru: 'Текст снизу' },
    'arch.index.serialNumber': { en: 'Number', cn: '索引编号', tw: '索引編號', ru: 'Номер' },
    'arch.index.sheetNumber': { en: 'Sheet', cn: '索引图号', tw: '索引圖號', ru: 'Лист' },
    'arch.index.numberStyle': { en: 'Style of the numbers', cn: '编号样式', tw: '編號樣式', ru: 'Стиль номеров' },
    'arch.index.diameter': { en: 'Circle diameter', cn: '索引圈直径', tw: '索引圈直徑', ru: 'Диаметр круга' },
    'arch.index.alignment': { en: 'Place of the text', cn: '文字对齐', tw: '文字對齊', ru: 'Место текста' },
    'arch.index.start': { en: 'At the leader', cn: '始端', tw: '始端', ru: 'У выноски' },
    'arch.index.middle': { en: 'In the middle', cn: '居中', tw: '置中', ru: 'По центру' },
    'arch.index.end': { en: 'At the circle', cn: '末端', tw: '末端', ru: 'У круга' },
    'arch.index.behind': {
      en: 'Text behind the circle',
      cn: '文字在延长线上',
      tw: '文字在延長線上',
      ru: 'Текст за кругом',
    },
    'arch.index.gap': { en: 'Gap to the line', cn: '基线系数', tw: '基線係數', ru: 'Отступ от линии' },
  },
})
