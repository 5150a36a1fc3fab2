/*
 * Registers the detector class and the messages for symbol names.
 */
import { feature } from '#common/feature.ts'
import { DbSensation } from './sensation.ts'
import { symbolNames } from './symbolNames.ts'

export default feature({ customClasses: [DbSensation], messages: symbolNames })
