/*
 * Registers the spline class together with the labels for its point count and degree.
 */
import { feature } from '#common/feature.ts'
import { DbSpline } from './spline.ts'

export default feature({
  classes: [DbSpline],
  messages: {
    'noun.property.controlNumber': { en: 'Number of points', cn: '点数', tw: '點數', ru: 'Количество точек' },
    'noun.property.degree': { en: 'Degree', cn: '阶数', tw: '階數', ru: 'Степень' },
  },
})
