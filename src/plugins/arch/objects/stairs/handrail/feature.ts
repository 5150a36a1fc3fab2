/*
 * Registers the handrail as a custom class, with its name in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbHandrail } from './handrail.ts'

export default feature({
  customClasses: [DbHandrail],
  messages: { 'kind.handrail': { en: 'Handrail', cn: '扶手', tw: '扶手', ru: 'Поручень' } },
})
