/*
 * Registers the device class and the translated title of its property group.
 */
import { feature } from '#common/feature.ts'
import { DbDevice } from './device.ts'

export default feature({
  classes: [DbDevice],
  messages: { 'noun.propertiesPanel': { en: 'Properties', cn: '特性', tw: '特性', ru: 'Свойства' } },
})
