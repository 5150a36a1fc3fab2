/*
 * Registers the double-run stair and its landing as custom classes and supplies their texts in
 * English, simplified and traditional Chinese, and Russian. The `kind.` keys name the two objects,
 * the `arch.stair.` keys label widths and step counts. A key has to be spelled the same wherever
 * its text is looked up.
 */
import { feature } from '#common/feature.ts'
import { DbDoubleRunStair } from './doubleRunStair.ts'
import { DbPlatform } from './platform.ts'

export default feature({
  customClasses: [DbDoubleRunStair, DbPlatform],
  messages: {
    'kind.doubleRunStair': { en: 'Double-run stair', cn: '双跑楼梯', tw: '雙跑樓梯', ru: 'Двухмаршевая лестница' },
    'kind.stairPlatform': { en: 'Landing', cn: '休息平台', tw: '休息平臺', ru: 'Площадка' },
    'arch.stair.wellRoom': { en: 'Stairwell width', cn: '楼梯间宽', tw: '樓梯間寬', ru: 'Ширина клетки' },
    'arch.stair.well': { en: 'Gap between the runs', cn: '梯井宽度', tw: '梯井寬度', ru: 'Зазор между маршами' },
    'arch.stair.firstRun': { en: 'Steps of the first run', cn: '一跑步数', tw: '一跑步數', ru: 'Ступени 1-го марша' },
    'arch.stair.secondRun': { en: 'Steps of the second run', cn: '二跑步数', tw: '二跑步數', ru: 'Ступени 2-го марша' },
    'arch.stair.handrailWidth': { en: 'Handrail width', cn: '扶手宽度', tw: '扶手寬度', ru: 'Ширина поручня' },
  },
})
