/*
 * Registers the part number entity as a custom block class, with its property label.
 */
import { feature } from '#common/feature.ts'
import { DbMechanicalSequence } from './partSequence.ts'

export default feature({
  customClasses: [DbMechanicalSequence],
  messages: { 'noun.partSequence.number': { en: 'Part number', cn: '零件序号', tw: '零件序號', ru: 'Номер позиции' } },
})
