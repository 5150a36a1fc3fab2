/*
 * Passes the block classes and the labels of three properties, each in four languages, to
 * feature(), so that classes and texts are declared in one place.
 */
import { feature } from '#common/feature.ts'
import { DbCustomBlockEntity } from './customBlockEntity.ts'
import { DbExtract } from './definition.ts'
import { DbBlockReference, DbFrame } from './reference.ts'

export default feature({
  classes: [DbExtract, DbBlockReference, DbFrame, DbCustomBlockEntity],
  messages: {
    'noun.property.other': { en: 'Other', cn: '其他', tw: '其他', ru: 'Прочее' },
    'noun.property.scaleFactor': { en: 'Scale {c}', cn: '{c} 比例', tw: '{c} 比例', ru: 'Масштаб {c}' },
    'noun.property.unitsFactor': { en: 'Unit factor', cn: '单位系数', tw: '單位係數', ru: 'Коэфф. единиц' },
  },
})
