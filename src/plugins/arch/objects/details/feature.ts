import { feature } from '#common/feature.ts'
import { DbBalcony, DbRail } from './paths.ts'
import { DbFacadeRainWaterPipe } from './rainWaterPipe.ts'

export default feature({ customClasses: [DbBalcony, DbRail, DbFacadeRainWaterPipe] })
