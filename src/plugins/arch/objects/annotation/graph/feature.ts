/*
 * Offers the drawing title to the application as a feature: its entity class, and labels for the
 * kind, its settings and its two styles of underline.
 */
import { feature } from '#common/feature.ts'
import { DbGraphDimension } from './graphDimension.ts'

/**
 * Each label has the same four languages. For the two underlines they differ in sense: English and
 * Russian count the lines, while Chinese names the convention, so a translation should start from
 * the key and not from the English words.
 */
export default feature({
  customClasses: [DbGraphDimension],
  messages: {
    'kind.graphDimension': { en: 'Drawing title', cn: '图名', tw: '圖名', ru: 'Заголовок чертежа' },
    'arch.graphDimension.title': { en: 'Title', cn: '图名', tw: '圖名', ru: 'Заголовок' },
    'arch.graphDimension.titleStyle': {
      en: 'Style of the title',
      cn: '图名样式',
      tw: '圖名樣式',
      ru: 'Стиль заголовка',
    },
    'arch.graphDimension.titleHeight': {
      en: 'Height of the title',
      cn: '图名字高',
      tw: '圖名字高',
      ru: 'Высота заголовка',
    },
    'arch.graphDimension.scale': { en: 'Scale', cn: '比例', tw: '比例', ru: 'Масштаб' },
    'arch.graphDimension.scaleStyle': {
      en: 'Style of the scale',
      cn: '比例样式',
      tw: '比例樣式',
      ru: 'Стиль масштаба',
    },
    'arch.graphDimension.scaleHeight': {
      en: 'Height of the scale',
      cn: '比例字高',
      tw: '比例字高',
      ru: 'Высота масштаба',
    },
    'arch.graphDimension.underline': { en: 'Underline', cn: '下划线样式', tw: '底線樣式', ru: 'Подчёркивание' },
    'arch.graphDimension.traditional': { en: 'Two lines', cn: '传统', tw: '傳統', ru: 'Две линии' },
    'arch.graphDimension.national': { en: 'One line', cn: '国标', tw: '國標', ru: 'Одна линия' },
    'arch.graphDimension.gap': { en: 'Gap to the scale', cn: '间距系数', tw: '間距係數', ru: 'Отступ масштаба' },
  },
})
