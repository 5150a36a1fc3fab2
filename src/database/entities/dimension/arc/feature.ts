/*
 * Bundles the arc length dimension class into a feature for registration.
 */
import { feature } from '#common/feature.ts'
import { DbArcLengthDimension } from './arcLengthDimension.ts'

export default feature({ classes: [DbArcLengthDimension] })
