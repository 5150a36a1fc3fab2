/*
 * Registers the multi-run stair as a custom class and supplies its name and the label for its cut
 * in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbMultiRunStair } from './multiRunStair.ts'

export default feature({
  customClasses: [DbMultiRunStair],
  messages: {
    'kind.multiRunStair': { en: 'Multi-run stair', cn: '多跑楼梯', tw: '多跑樓梯', ru: 'Многомаршевая лестница' },
    'arch.stair.cutStep': { en: 'Cut at step', cn: '剖切步数', tw: '剖切步數', ru: 'Ступень разреза' },
  },
})
