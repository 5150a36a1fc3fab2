/*
 * Registers the balcony, the railing and the rain-water pipe as custom classes and names their
 * kinds in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbBalcony, DbRail } from './paths.ts'
import { DbFacadeRainWaterPipe } from './rainWaterPipe.ts'

export default feature({
  customClasses: [DbBalcony, DbRail, DbFacadeRainWaterPipe],
  messages: {
    'kind.balcony': { en: 'Balcony', cn: '阳台', tw: '陽臺', ru: 'Балкон' },
    'kind.rail': { en: 'Railing', cn: '栏杆', tw: '欄杆', ru: 'Ограждение' },
    'kind.FacadeRainWaterPipe': { en: 'Rain-water pipe', cn: '立面雨水管', tw: '立面雨水管', ru: 'Водосточная труба' },
  },
})
