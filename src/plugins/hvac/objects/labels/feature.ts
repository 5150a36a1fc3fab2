/*
 * Registers the entity class for duct labels together with its display name in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbAirDuctDimension } from './ductLabel.ts'

export default feature({
  customClasses: [DbAirDuctDimension],
  messages: {
    'kind.customAirDuctDimension': {
      en: 'Label of a duct',
      cn: '风管标注',
      tw: '風管標註',
      ru: 'Обозначение воздуховода',
    },
  },
})
