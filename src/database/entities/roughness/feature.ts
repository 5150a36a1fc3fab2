/*
 * Registers the surface roughness symbol and its style as custom classes, and supplies the labels
 * of its properties in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbMechSurfaceRoughness } from './roughness.ts'
import { DbMSRStyle } from './style.ts'

/**
 * Symbol and style belong together, because the symbol finds its named style among those of the
 * drawing. A message needs its text under each of the four language keys.
 */
export default feature({
  customClasses: [DbMechSurfaceRoughness, DbMSRStyle],
  messages: {
    'noun.surfaceRoughness.offsetLen': {
      en: 'Extension past the symbol',
      cn: '延长线超出量',
      tw: '延長線超出量',
      ru: 'Выступ продолжения',
    },
    'noun.surfaceRoughness.requiredValue': { en: 'Roughness', cn: '粗糙度值', tw: '粗糙度值', ru: 'Шероховатость' },
    'noun.surfaceRoughness.processingMethod': { en: 'Method', cn: '加工方法', tw: '加工方法', ru: 'Способ обработки' },
    'noun.surfaceRoughness.processingMargin': { en: 'Allowance', cn: '加工余量', tw: '加工餘量', ru: 'Припуск' },
    'noun.surfaceRoughness.minimumValue': { en: 'Lower limit', cn: '下限值', tw: '下限值', ru: 'Нижний предел' },
    'noun.surfaceRoughness.maximumValue': { en: 'Upper limit', cn: '上限值', tw: '上限值', ru: 'Верхний предел' },
    'noun.surfaceRoughness.textureValue': {
      en: 'Value of the lay',
      cn: '纹理值',
      tw: '紋理值',
      ru: 'Значение направления',
    },
  },
})
