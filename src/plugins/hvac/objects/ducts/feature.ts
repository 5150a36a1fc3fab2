import { feature } from '#common/feature.ts'
import { DbAirDuct } from './airDuct.ts'
import { DbFlange } from './flange.ts'

export default feature({
  customClasses: [DbAirDuct, DbFlange],
  messages: {
    'kind.airDuct': { en: 'Air duct', cn: '风管', tw: '風管', ru: 'Воздуховод' },
    'kind.flange': { en: 'Flange', cn: '法兰', tw: '法蘭', ru: 'Фланец' },
    'hvac.airDuct': { en: 'Air duct', cn: '风管', tw: '風管', ru: 'Воздуховод' },
    'hvac.airDuct.centerLineElevation': {
      en: 'Height of its centre line',
      cn: '中心标高',
      tw: '中心標高',
      ru: 'Отметка оси',
    },
  },
})
