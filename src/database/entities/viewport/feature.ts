/*
 * Registers both viewport classes together with the labels for their state, such as on, clipped or
 * locked, and for the choice of a scale.
 */
import { feature } from '#common/feature.ts'
import { DbModelViewport } from './modelViewport.ts'
import { DbViewport } from './viewport.ts'

/**
 * Each label is given in the same four languages, en, cn, tw and ru, so a new key needs all four
 * to match the rest.
 */
export default feature({
  classes: [DbViewport, DbModelViewport],
  messages: {
    'noun.viewport.show': { en: 'On', cn: '打开', tw: '開啟', ru: 'Включён' },
    'noun.viewport.clipped': { en: 'Clipped', cn: '已裁剪', tw: '已裁剪', ru: 'Подрезан' },
    'noun.viewport.locked': { en: 'View locked', cn: '锁定视图', tw: '鎖定視圖', ru: 'Вид заблокирован' },
    'noun.viewport.annotationScale': {
      en: 'Annotation scale',
      cn: '注释比例',
      tw: '註釋比例',
      ru: 'Масштаб аннотаций',
    },
    'noun.viewport.standardScale': { en: 'Standard scale', cn: '标准比例', tw: '標準比例', ru: 'Стандартный масштаб' },
    'noun.viewport.customScale': { en: 'Custom scale', cn: '自定义比例', tw: '自訂比例', ru: 'Свой масштаб' },
    'noun.viewport.zoomToFull': { en: 'Scale to fit', cn: '按图纸缩放', tw: '按圖紙縮放', ru: 'Вписать' },
    'noun.viewport.custom': { en: 'Custom', cn: '自定义', tw: '自訂', ru: 'Другой' },
  },
})
