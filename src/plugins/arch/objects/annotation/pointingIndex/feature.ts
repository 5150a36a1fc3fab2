/*
 * Registers the detail mark's class as a feature, along with its labels in four languages. The
 * three labels about the frame are looked up by key in `indexBoxProperties` of that class, so a
 * key must change in both places.
 */
import { feature } from '#common/feature.ts'
import { DbPointingIndexDimension } from './pointingIndexDimension.ts'

export default feature({
  customClasses: [DbPointingIndexDimension],
  messages: {
    'kind.pointingIndexDimension': { en: 'Detail index', cn: '指向索引', tw: '指向索引', ru: 'Ссылка на узел' },
    'arch.pointingIndex.indexBoxLineType': {
      en: 'Linetype of the frame',
      cn: '索引框线型',
      tw: '索引框線型',
      ru: 'Тип линии рамки',
    },
    'arch.pointingIndex.indexBoxLineWidth': {
      en: 'Line width of the frame',
      cn: '索引框线宽',
      tw: '索引框線寬',
      ru: 'Ширина линии рамки',
    },
    'arch.pointingIndex.indexBoxChamfer': {
      en: 'Corner radius of the frame',
      cn: '索引框圆角',
      tw: '索引框圓角',
      ru: 'Скругление рамки',
    },
  },
})
