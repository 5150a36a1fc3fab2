/*
 * Offers the radial dimension class as a feature for drawings.
 */
import { feature } from '#common/feature.ts'
import { DbRadialDimension } from './radialDimension.ts'

export default feature({ classes: [DbRadialDimension] })
