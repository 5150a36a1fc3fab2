import { feature } from '#common/feature.ts'
import { DbFcf } from './fcf.ts'

export default feature({ classes: [DbFcf] })
