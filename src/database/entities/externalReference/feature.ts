/*
 * Makes a feature of the single entity class `DbExternalReference`, for registration.
 */
import { feature } from '#common/feature.ts'
import { DbExternalReference } from './externalReference.ts'

export default feature({ classes: [DbExternalReference] })
