/*
 * Registers the standpipe class with its display name in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbWsdStandpipe } from './wsdStandpipe.ts'

export default feature({
  customClasses: [DbWsdStandpipe],
  messages: { 'kind.wsdStandpipe': { en: 'Standpipe', cn: '立管', tw: '立管', ru: 'Стояк' } },
})
