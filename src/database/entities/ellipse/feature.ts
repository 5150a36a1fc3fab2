/*
 * Registers the ellipse entity together with the translated labels of its two radius rows, which
 * elliptical arcs use too.
 */
import { feature } from '#common/feature.ts'
import { DbEllipse } from './ellipse.ts'

export default feature({
  classes: [DbEllipse],
  messages: {
    'noun.property.longAxisRadius': { en: 'Major radius', cn: '长轴半径', tw: '長軸半徑', ru: 'Большая полуось' },
    'noun.property.shortAxisRadius': { en: 'Minor radius', cn: '短轴半径', tw: '短軸半徑', ru: 'Малая полуось' },
  },
})
