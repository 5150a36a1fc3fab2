/*
 * Offers the ordinate dimension class as a feature for drawings.
 */
import { feature } from '#common/feature.ts'
import { DbOrdinateDimension } from './ordinateDimension.ts'

export default feature({ classes: [DbOrdinateDimension] })
