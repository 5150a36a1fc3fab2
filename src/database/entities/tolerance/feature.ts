/*
 * Registers the plain frame among the classes and the one with a leader among the custom classes,
 * with their labels in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbFcf } from './fcf.ts'
import { DbGBFcf } from './gbFcf.ts'

export default feature({
  classes: [DbFcf],
  customClasses: [DbGBFcf],
  messages: {
    'kind.GB fcf': { en: 'Tolerance frame', cn: '形位公差', tw: '幾何公差', ru: 'Рамка допуска' },
    'noun.tolerance.topText': { en: 'Text above', cn: '上方文字', tw: '上方文字', ru: 'Текст сверху' },
    'noun.tolerance.bottomText': { en: 'Text below', cn: '下方文字', tw: '下方文字', ru: 'Текст снизу' },
  },
})
