/*
 * Hands the construction line class to whatever drawing loads this feature.
 */
import { feature } from '#common/feature.ts'
import { DbXLine } from './xline.ts'

export default feature({ classes: [DbXLine] })
