import { feature } from '#common/feature.ts'
import { DbAirDuctElbow } from './elbow.ts'

export default feature({
  customClasses: [DbAirDuctElbow],
  messages: {
    'kind.airDuctElbow': { en: 'Duct elbow', cn: '风管弯头', tw: '風管彎頭', ru: 'Отвод воздуховода' },
  },
})
