/*
 * Registers the circle class along with the texts for its diameter and circumference; `upper`
 * selects the capitalised form of the diameter.
 */
import { feature } from '#common/feature.ts'
import { DbCircle } from './circle.ts'

export default feature({
  classes: [DbCircle],
  messages: {
    'noun.diameter': {
      en: '{upper, select, true {Diameter} other {diameter}}',
      cn: '直径',
      tw: '直徑',
      ru: '{upper, select, true {Диаметр} other {диаметр}}',
    },
    'noun.perimeter': { en: 'Circumference', cn: '周长', tw: '周長', ru: 'Длина окружности' },
  },
})
