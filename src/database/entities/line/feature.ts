/*
 * Registers the line entity class as a feature, with the labels in four languages for the
 * coordinate and increment rows of its properties.
 */
import { feature } from '#common/feature.ts'
import { DbLine } from './line.ts'

export default feature({
  classes: [DbLine],
  messages: {
    'noun.property.startPointCoordinate': { en: 'Start {c}', cn: '起点 {c}', tw: '起點 {c}', ru: 'Начало {c}' },
    'noun.property.endPointCoordinate': { en: 'End {c}', cn: '端点 {c}', tw: '端點 {c}', ru: 'Конец {c}' },
    'noun.property.increment': { en: 'Delta {c}', cn: '增量 {c}', tw: '增量 {c}', ru: 'Приращение {c}' },
  },
})
