/*
 * Registers the north arrow's class, so that drawings can create it by its type name, together
 * with the texts it needs.
 */
import { feature } from '#common/feature.ts'
import { DbNorthThumb } from './northThumb.ts'

export default feature({
  customClasses: [DbNorthThumb],
  messages: {
    'kind.northThumb': { en: 'North arrow', cn: '指北针', tw: '指北針', ru: 'Стрелка севера' },
    'noun.northThumb.north': { en: 'N', cn: '北', tw: '北', ru: 'С' },
    'arch.northThumb.direction': {
      en: 'Direction of north',
      cn: '北向角度',
      tw: '北向角度',
      ru: 'Направление на север',
    },
  },
})
