/*
 * Gives the texts, in four languages, of one panel prompt and of two field labels; the shared
 * field rows name those labels by these keys.
 */
import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'arch.stair.changeValues': {
      en: 'Change the values in the panel; Enter ends',
      cn: '在面板中修改参数，按回车结束',
      tw: '在面板中修改參數，按 Enter 結束',
      ru: 'Измените значения в панели; Enter завершает',
    },
    'wsd.valve.symbol': { en: 'Symbol', cn: '图例', tw: '圖例', ru: 'Обозначение' },
    'wsd.object.height': { en: 'Height', cn: '标高', tw: '標高', ru: 'Отметка' },
  },
})
