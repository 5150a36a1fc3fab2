/*
 * Registers both pillar classes with the program, along with the texts for the corner pillar's
 * kind and for three size labels, each in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbCustomCornerPillar } from './cornerPillar.ts'
import { DbPillar } from './pillar.ts'

export default feature({
  customClasses: [DbPillar, DbCustomCornerPillar],
  messages: {
    'kind.customCornerPillar': { en: 'Corner column', cn: '角柱', tw: '角柱', ru: 'Угловая колонна' },
    'arch.pillar.pillarHeight': { en: 'Height', cn: '柱高', tw: '柱高', ru: 'Высота' },
    'arch.pillar.horizontalSpace': { en: 'Width', cn: '横向尺寸', tw: '橫向尺寸', ru: 'Ширина' },
    'arch.pillar.verticalSpace': { en: 'Depth', cn: '纵向尺寸', tw: '縱向尺寸', ru: 'Глубина' },
  },
})
