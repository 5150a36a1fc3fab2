/*
 * Registers the rainwater inlet and the text for its grate count.
 */
import { feature } from '#common/feature.ts'
import { DbRainwaterInlet } from './inlet.ts'

export default feature({
  customClasses: [DbRainwaterInlet],
  messages: { 'wsd.inlet.grates': { en: 'Grates', cn: '箅数', tw: '箅數', ru: 'Решёток' } },
})
