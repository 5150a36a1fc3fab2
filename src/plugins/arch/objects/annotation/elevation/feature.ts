/*
 * Offers the elevation mark to the application as a feature: its entity class and two labels in
 * four languages.
 */
import { feature } from '#common/feature.ts'
import { DbElevationDimension } from './elevationDimension.ts'

export default feature({
  customClasses: [DbElevationDimension],
  messages: {
    'kind.elevationDimension': { en: 'Elevation mark', cn: '标高', tw: '標高', ru: 'Отметка уровня' },
    'arch.elevationDimension.rows': { en: 'Elevations', cn: '标高值', tw: '標高值', ru: 'Отметки' },
  },
})
