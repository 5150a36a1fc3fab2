/*
 * Registers the radius and diameter holders, with a text for each under "kind." and its type name.
 */
import { feature } from '#common/feature.ts'
import { DbMajorDiametricDimension, DbMajorRadialDimension } from './majorDimension.ts'

export default feature({
  customClasses: [DbMajorRadialDimension, DbMajorDiametricDimension],
  messages: {
    'kind.majorRadialDimension': { en: 'Radius', cn: '半径标注', tw: '半徑標註', ru: 'Радиус' },
    'kind.majorDiametricDimension': { en: 'Diameter', cn: '直径标注', tw: '直徑標註', ru: 'Диаметр' },
  },
})
