import { feature } from '#common/feature.ts'
import { DbWall } from './wall.ts'

export default feature({ customClasses: [DbWall] })
