import { feature } from '#common/feature.ts'
import { DbArrowDimension } from './arrowDimension.ts'

export default feature({
  customClasses: [DbArrowDimension],
  messages: {
    'kind.arrowDimension': { en: 'Arrow', cn: '箭头引注', tw: '箭頭引註', ru: 'Стрелка' },
    'arch.arrowDimension.alignMethod': { en: 'Place of the text', cn: '对齐方式', tw: '對齊方式', ru: 'Место текста' },
    'arch.arrowDimension.atStart': { en: 'At the start', cn: '线首', tw: '線首', ru: 'В начале' },
    'arch.arrowDimension.atMiddle': { en: 'In the middle', cn: '线中', tw: '線中', ru: 'В середине' },
    'arch.arrowDimension.atEnd': { en: 'At the arrowhead', cn: '线尾', tw: '線尾', ru: 'У острия' },
    'arch.arrowDimension.upText': { en: 'Upper text', cn: '上标文字', tw: '上標文字', ru: 'Верхний текст' },
    'arch.arrowDimension.downText': { en: 'Lower text', cn: '下标文字', tw: '下標文字', ru: 'Нижний текст' },
    'arch.arrowDimension.gap': { en: 'Gap to the line', cn: '基线系数', tw: '基線係數', ru: 'Отступ от линии' },
    'arch.arrowDimension.textColor': { en: 'Text color', cn: '文字颜色', tw: '文字顏色', ru: 'Цвет текста' },
  },
})
