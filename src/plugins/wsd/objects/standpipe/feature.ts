import { feature } from '#common/feature.ts'
import { DbWsdStandpipe } from './wsdStandpipe.ts'

export default feature({ customClasses: [DbWsdStandpipe] })
