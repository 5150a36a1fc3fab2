/*
 * Bundles the annotation class into a feature for drawings to use.
 */
import { feature } from '#common/feature.ts'
import { DbAnnotation } from './annotation.ts'

export default feature({ classes: [DbAnnotation] })
