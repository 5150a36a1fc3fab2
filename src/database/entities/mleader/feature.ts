/*
 * Registers the multileader together with its style class, and supplies the labels in four
 * languages for the style's name and for the leader color, landing, landing length and text gap.
 */
import { feature } from '#common/feature.ts'
import { DbMLeader } from './mleader.ts'
import { DbMLeaderStyle } from './style.ts'

export default feature({
  classes: [DbMLeaderStyle, DbMLeader],
  messages: {
    'noun.mLeaderStyle': { en: 'Multileader style', cn: '多重引线样式', tw: '多重引線樣式', ru: 'Стиль выноски' },
    'noun.mLeader.lineColor': { en: 'Leader color', cn: '引线颜色', tw: '引線顏色', ru: 'Цвет выноски' },
    'noun.mLeader.landing': { en: 'Landing', cn: '基线', tw: '基線', ru: 'Полка' },
    'noun.mLeader.landingLength': { en: 'Landing length', cn: '基线长度', tw: '基線長度', ru: 'Длина полки' },
    'noun.mLeader.textGap': { en: 'Gap to the text', cn: '文字间距', tw: '文字間距', ru: 'Отступ текста' },
  },
})
