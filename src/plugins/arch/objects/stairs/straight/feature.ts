/*
 * Offers the straight flight to a drawing: its entity class, and texts in four languages for its
 * kind and its parameters. The `arch.stair` keys are those that the property rows of
 * `DbNewLineStair` ask for, so both have to change together.
 */
import { feature } from '#common/feature.ts'
import { DbNewLineStair } from './lineStair.ts'

export default feature({
  customClasses: [DbNewLineStair],
  messages: {
    'kind.lineStair': { en: 'Straight stair', cn: '直线梯段', tw: '直線梯段', ru: 'Прямая лестница' },
    'arch.stair.height': { en: 'Total rise', cn: '梯段高度', tw: '梯段高度', ru: 'Высота подъёма' },
    'arch.stair.width': { en: 'Flight width', cn: '梯段宽度', tw: '梯段寬度', ru: 'Ширина марша' },
    'arch.stair.stepNum': { en: 'Steps', cn: '踏步数', tw: '踏步數', ru: 'Число ступеней' },
    'arch.stair.stepHeight': { en: 'Step height', cn: '踏步高度', tw: '踏步高度', ru: 'Высота ступени' },
    'arch.stair.stepWidth': { en: 'Tread depth', cn: '踏步宽度', tw: '踏步寬度', ru: 'Ширина проступи' },
    'arch.stair.landingWidth': { en: 'Landing depth', cn: '平台宽度', tw: '平臺寬度', ru: 'Глубина площадки' },
  },
})
