/*
 * Registers the area coverage as a custom class, without messages.
 */
import { feature } from '#common/feature.ts'
import { DbAreaCoverage } from './areaCoverage.ts'

export default feature({ customClasses: [DbAreaCoverage] })
