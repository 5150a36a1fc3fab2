/*
 * Bundles the leader class with the colour label its properties use.
 */
import { feature } from '#common/feature.ts'
import { DbLeaderDimension } from './leaderDimension.ts'

export default feature({
  classes: [DbLeaderDimension],
  messages: { 'noun.color': { en: 'color', cn: '颜色', tw: '顏色', ru: 'цвет' } },
})
