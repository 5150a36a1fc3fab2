/*
 * Makes a feature of the single entity class `DbEmpty`, for registration.
 */
import { feature } from '#common/feature.ts'
import { DbEmpty } from './empty.ts'

export default feature({ classes: [DbEmpty] })
