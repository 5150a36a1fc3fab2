/*
 * Makes a feature of the single entity class `DbFace`, for registration.
 */
import { feature } from '#common/feature.ts'
import { DbFace } from './face.ts'

export default feature({ classes: [DbFace] })
