/*
 * Registers both angular dimension classes, with no messages of their own.
 */
import { feature } from '#common/feature.ts'
import { DbAngularDimension, DbPointAngularDimension } from './angularDimension.ts'

export default feature({ classes: [DbAngularDimension, DbPointAngularDimension] })
