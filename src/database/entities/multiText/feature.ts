/*
 * Passes the multi-line text class to feature() with labels in four languages; getProperty in
 * multiText.ts refers to them by the same keys, so a key renamed here must be renamed there.
 */
import { feature } from '#common/feature.ts'
import { DbMultiText } from './multiText.ts'

export default feature({
  classes: [DbMultiText],
  messages: {
    'noun.flowDirection.across': { en: 'Horizontal', cn: '水平', tw: '水平', ru: 'Горизонтально' },
    'noun.flowDirection.byStyle': { en: 'By style', cn: '随样式', tw: '依樣式', ru: 'По стилю' },
    'noun.flowDirection.down': { en: 'Vertical', cn: '垂直', tw: '垂直', ru: 'Вертикально' },
    'noun.property.forceSliceLine': {
      en: 'Break lines inside words',
      cn: '单词内换行',
      tw: '單字內換行',
      ru: 'Перенос слов',
    },
    'noun.property.textFrameWidth': { en: 'Frame width', cn: '文字宽度', tw: '文字寬度', ru: 'Ширина рамки' },
  },
})
