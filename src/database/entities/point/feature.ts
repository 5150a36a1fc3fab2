/*
 * Registers the point entity and the label of its style property.
 */
import { feature } from '#common/feature.ts'
import { DbPoint } from './point.ts'

export default feature({
  classes: [DbPoint],
  messages: { 'noun.pointStyle': { en: 'Point style', cn: '点样式', tw: '點樣式', ru: 'Стиль точек' } },
})
