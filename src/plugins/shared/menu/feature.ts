/*
 * Names the group of marks that `commonTools` puts together.
 */
import { feature } from '#common/feature.ts'

export default feature({
  messages: { 'menu.marks': { en: 'Marks', cn: '符号标注', tw: '符號標註', ru: 'Обозначения' } },
})
