/*
 * Registers `DbArc` together with the labels of four of its properties, in English, simplified and
 * traditional Chinese and Russian, keyed by the names property rows use.
 */
import { feature } from '#common/feature.ts'
import { DbArc } from './arc.ts'

export default feature({
  classes: [DbArc],
  messages: {
    'noun.property.startAngle': { en: 'Start angle', cn: '起始角度', tw: '起始角度', ru: 'Начальный угол' },
    'noun.property.endAngle': { en: 'End angle', cn: '终止角度', tw: '終止角度', ru: 'Конечный угол' },
    'noun.property.totalAngle': { en: 'Total angle', cn: '总角度', tw: '總角度', ru: 'Полный угол' },
    'noun.property.arcLength': { en: 'Arc length', cn: '弧长', tw: '弧長', ru: 'Длина дуги' },
  },
})
