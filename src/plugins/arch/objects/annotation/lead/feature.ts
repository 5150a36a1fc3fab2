/*
 * Bundles the leader with text and its wording in four languages into one feature definition,
 * exported as the default. The property rows of DbLeadDimension refer to these messages by key.
 */
import { feature } from '#common/feature.ts'
import { DbLeadDimension } from './leadDimension.ts'

/**
 * The keys ending in start, middle and end are put together from the alignment values in
 * getProperty, so a search for the full key does not find that use.
 */
export default feature({
  customClasses: [DbLeadDimension],
  messages: {
    'kind.leadDimension': { en: 'Leader with text', cn: '引出标注', tw: '引出標註', ru: 'Выноска с текстом' },
    'arch.leadDimension.upText': { en: 'Text above', cn: '上标文字', tw: '上標文字', ru: 'Текст сверху' },
    'arch.leadDimension.downText': { en: 'Text below', cn: '下标文字', tw: '下標文字', ru: 'Текст снизу' },
    'arch.leadDimension.alignment': { en: 'Place of the text', cn: '文字对齐', tw: '文字對齊', ru: 'Место текста' },
    'arch.leadDimension.start': { en: 'At the leader', cn: '始端', tw: '始端', ru: 'У выноски' },
    'arch.leadDimension.middle': { en: 'In the middle', cn: '居中', tw: '置中', ru: 'По центру' },
    'arch.leadDimension.end': { en: 'At the end', cn: '末端', tw: '末端', ru: 'На конце' },
    'arch.leadDimension.gap': { en: 'Gap to the line', cn: '基线系数', tw: '基線係數', ru: 'Отступ от линии' },
    'arch.leadDimension.arrow': { en: 'Arrowhead', cn: '箭头样式', tw: '箭頭樣式', ru: 'Стрелка' },
    'arch.leadDimension.arrowSize': { en: 'Arrowhead size', cn: '箭头大小', tw: '箭頭大小', ru: 'Размер стрелки' },
  },
})
